#pragma once

// Commands of the command line: "/NAME -key=value -key=value /OTHER …".

#include "platform/Create.h"
#include "platform/messages/ErrorList.h"

class TCommand;
class TCommandsList;

enum TCommandKind { ckOrdinary = 0, ckSilent = 2, ckSilentBatch = 4 };

struct CommandClass : ClassInfo {
    template <class T>
    explicit CommandClass(Type<T> type)
        : ClassInfo(type), Name(T::Name), IsUnattended(T::IsUnattended), Kind(T::Kind), create(type)
    {
    }
    QString Name;
    bool IsUnattended;
    TCommandKind Kind;
    Factory<TCommand, TCommandsList &> create;
};

/// One parameter of a command.
struct TKeyValuePair {
    QString Alias; ///< its key on the command line
    QString Value;
};

/// A subclass gives the facts `Name` and `IsUnattended` (its messages may go to the report file), and may
/// hide `Kind`: after a silent command, which runs without any window, the program ends.
class TCommand : public Creatable {
public:
    using Class = CommandClass;
    static constexpr TCommandKind Kind = ckOrdinary;

    explicit TCommand(TCommandsList &parent);
    ~TCommand() override;

    /// Problems go to the `Errors` of its parent. False stops the run.
    virtual bool Execute() { return true; }
    /// False when no parameter has that key, whatever its case.
    bool SetParam(const QString &key, const QString &value);
    /// They run after it, if it succeeded.
    TCommandsList &GetSubCommands();

    bool SubCommandsOk = true;

protected:
    void opening() override;
    /// Calls `declare` for each member that is a parameter.
    virtual void DeclareParams() {}
    /// Throws for an empty alias.
    void declare(TKeyValuePair &parameter, const QString &alias);
    virtual void BeforeSubCommands() { SubCommandsOk = true; }
    virtual void AfterSubCommands() {}

    TCommandsList &parent;

private:
    friend class TCommandsList;

    QList<TKeyValuePair *> parameters_;
    std::unique_ptr<TCommandsList> subCommands_;
};

/// Owns commands, runs them in order and collects their messages.
class TCommandsList {
public:
    TAppErrors Errors;

    TCommand &Add(const CommandClass &type);
    bool isEmpty() const { return commands_.empty(); }
    bool HasKind(TCommandKind kind) const;
    bool NeedsUser() const;

    /// Stops at the first that fails; what it throws joins `Errors`.
    bool ExecuteAll(bool clearErrors);
    /// Shows the messages, or appends them to `ReportFile` when there is no window and none is needed.
    void ReportErrors() const;
    static QString ReportFile();

private:
    bool run(TCommand &command);

    std::vector<std::unique_ptr<TCommand>> commands_;
};

class TCommandClassesList {
public:
    void RegisterClass(const CommandClass &type);
    /// Whatever its case; null when there is none.
    const CommandClass *FindByName(const QString &name) const;

private:
    QList<const CommandClass *> classes_;
};
TCommandClassesList &GetCommandClasses();

/// Appends the commands that `tokens` name. False for no tokens, and at an unknown name: the commands before
/// it stay. Tokens that are neither a command nor one of its parameters are skipped.
bool ParseTokens(const QStringList &tokens, TCommandsList &commands);

/// Removes what the installer recorded about this version.
class TCommandUninstall : public TCommand {
public:
    static constexpr char Name[] = "UNINSTALL";
    static constexpr bool IsUnattended = true;
    static constexpr TCommandKind Kind = ckSilent;

    using TCommand::TCommand;
    bool Execute() override;
};
