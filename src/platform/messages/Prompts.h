#pragma once

// Everything that the program tells or asks its user. The program installs the `Prompts` with dialogs,
// silent commands and tests their own; all other code calls the free functions below.
//
// During an `Uninterrupted` period (a database transaction is one) messages wait for its end, a question is
// a bug, and work that starts by itself waits in the queue of `whenFree`.

#include "platform/messages/ErrorList.h"

#include <QFlags>

#include <functional>
#include <optional>

class QObject;

enum class MessageKind { Information, Warning, Error, Question };

enum class Answer {
    None = 0,
    Ok = 1,
    Yes = 2,
    YesToAll = 4,
    Retry = 8,
    Ignore = 16,
    No = 32,
    NoToAll = 64,
    Cancel = 128
};
Q_DECLARE_FLAGS(Answers, Answer)
Q_DECLARE_OPERATORS_FOR_FLAGS(Answers)

struct Message {
    QString text;
    MessageKind kind = MessageKind::Question;
    Answers buttons = Answer::Ok;
    Answer defaultAnswer = Answer::None; ///< none: the first of the buttons
    QString title;                       ///< empty: the usual one of the kind

    Answer answerByDefault() const;
};

struct ErrorListOptions {
    QString title;
    bool okOnly = false; ///< the list only informs; otherwise the user may go on when it holds no error
};

struct ErrorListAnswer {
    bool accepted = false;
};

struct FileChoice {
    enum Purpose { Open, Save, Folder } purpose = Open;
    QString title;
    QString path;   ///< the folder or file proposed
    QString filter; ///< "Texts (*.txt);;All (*)"
    QString defaultSuffix;
};

struct TextRequest {
    QString title;
    QString label;
    QString text;
    bool secret = false;
};

struct Progress {
    QString text;
    qint64 position = 0;
    qint64 maximum = 0;
    bool canCancel = false;
};

/// The base logs what it is told, and declines whatever it is asked.
class Prompts {
public:
    virtual ~Prompts() = default;

    virtual Answer show(const Message &message);
    virtual ErrorListAnswer showErrors(const TAppErrors &errors, const ErrorListOptions &options);
    /// Empty when cancelled.
    virtual QString chooseFile(const FileChoice &) { return {}; }
    virtual std::optional<QString> askText(const TextRequest &) { return std::nullopt; }
    /// False from the moment the user cancels until `hideProgress`.
    virtual bool showProgress(const Progress &) { return true; }
    virtual void hideProgress() {}
    virtual void setBusy(bool) {}
};

/// `prompts` stays the caller's; none puts the base back. Returns those installed before.
Prompts *installPrompts(Prompts *prompts);
Prompts &prompts();

void showInformation(const QString &text, const QString &title = {});
void showWarning(const QString &text, const QString &title = {});
void showError(const QString &text, const QString &title = {});

Answer ask(const Message &message);
/// A question with Yes and No.
bool confirm(const QString &text, Answer defaultAnswer = Answer::Yes);
QString chooseFile(const FileChoice &choice);
std::optional<QString> askText(const TextRequest &request);

/// A list that leaves no choice (it holds an error, or only informs) is a message; any other is a question.
ErrorListAnswer showErrorList(const TAppErrors &errors, const ErrorListOptions &options = {});

/// Shows progress for as long as it lives. Of nested ones, the outermost hides it.
class ProgressScope {
public:
    ProgressScope();
    ~ProgressScope();
    Q_DISABLE_COPY_MOVE(ProgressScope)

    /// False once the user has cancelled.
    bool show(const Progress &progress) const { return prompts().showProgress(progress); }
};

/// Shows the busy cursor for as long as it lives. Can be nested.
class BusyCursor {
public:
    BusyCursor();
    ~BusyCursor();
    Q_DISABLE_COPY_MOVE(BusyCursor)
};

/// A period of this thread in which nobody is asked anything and nothing starts by itself. Can be nested.
class Uninterrupted {
public:
    Uninterrupted();
    ~Uninterrupted();
    Q_DISABLE_COPY_MOVE(Uninterrupted)

    static bool isActive();
};

/// Runs `work`, guarded: now, or from the event loop once the uninterrupted period is over, if `context`
/// still lives then. For timers, refreshes and answers from the network.
void whenFree(QObject *context, std::function<void()> work);
