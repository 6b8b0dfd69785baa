#include "foundation/options/CommandLine.h"

#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/installation/VersionInfo.h"
#include "foundation/options/Options.h"
#include "platform/Translation.h"
#include "platform/files/CodePage.h"
#include "platform/files/Files.h"
#include "platform/messages/Broadcast.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"

#include <QSettings>

namespace {

constexpr TextId CommandMessagesTitle{2132};

} // namespace

TCommand::TCommand(TCommandsList &parentList) : parent(parentList) {}
TCommand::~TCommand() = default;

void TCommand::opening()
{
    Creatable::opening();
    DeclareParams();
}

void TCommand::declare(TKeyValuePair &parameter, const QString &alias)
{
    CHECK_INVARIANT(!alias.isEmpty());
    parameter.Alias = alias;
    parameters_ << &parameter;
}

bool TCommand::SetParam(const QString &key, const QString &value)
{
    for (TKeyValuePair *parameter : std::as_const(parameters_)) {
        if (parameter->Alias.compare(key, Qt::CaseInsensitive) == 0) {
            parameter->Value = value;
            return true;
        }
    }
    return false;
}

TCommandsList &TCommand::GetSubCommands()
{
    if (!subCommands_)
        subCommands_ = std::make_unique<TCommandsList>();
    return *subCommands_;
}

TCommand &TCommandsList::Add(const CommandClass &type)
{
    return *commands_.emplace_back(type.create(*this));
}

bool TCommandsList::HasKind(TCommandKind kind) const
{
    return std::ranges::any_of(commands_, [kind](auto &command) { return classOf(*command).Kind == kind; });
}

bool TCommandsList::NeedsUser() const
{
    return std::ranges::any_of(commands_, [](auto &command) { return !classOf(*command).IsUnattended; });
}

bool TCommandsList::ExecuteAll(bool clearErrors)
{
    if (clearErrors)
        Errors.clear();
    try {
        return std::ranges::all_of(commands_, [this](auto &command) { return run(*command); });
    } catch (const EAbort &) {
        return false;
    } catch (...) {
        Errors.AddError(currentErrorText());
        return false;
    }
}

bool TCommandsList::run(TCommand &command)
{
    if (!command.Execute())
        return false;
    TCommandsList &subCommands = command.GetSubCommands();
    if (subCommands.isEmpty())
        return true;

    command.BeforeSubCommands();
    const bool done = subCommands.ExecuteAll(false);
    if (!done)
        command.SubCommandsOk = false;
    command.AfterSubCommands();
    Errors << subCommands.Errors;
    return done;
}

QString TCommandsList::ReportFile()
{
    const QString folder = GetAppOptions().PathBackup();
    return JoinPath(ForceFolders(folder) ? folder : QString(), "CmdLineReport.txt");
}

void TCommandsList::ReportErrors() const
{
    if (Errors.isEmpty())
        return;
    if (NeedsUser() || Mailbox::isOpen(Mailbox::mainWindow())) {
        showErrorList(Errors, {.title = LoadText(CommandMessagesTitle), .okOnly = true});
        return;
    }
    const QString file = ReportFile();
    QString report = FileExistsQuiet(file) ? decodeText(readFile(file)) : QString();
    report += "\n********** Rapport du " + formatDate(today()) + " **********\n" + Errors.text() + '\n';
    writeFile(file, report.toUtf8());
}

void TCommandClassesList::RegisterClass(const CommandClass &type)
{
    if (!classes_.contains(&type))
        classes_ << &type;
}

const CommandClass *TCommandClassesList::FindByName(const QString &name) const
{
    for (const CommandClass *type : classes_) {
        if (type->Name.compare(name, Qt::CaseInsensitive) == 0)
            return type;
    }
    return nullptr;
}

TCommandClassesList &GetCommandClasses()
{
    static TCommandClassesList classes;
    return classes;
}

bool ParseTokens(const QStringList &tokens, TCommandsList &commands)
{
    TCommand *current = nullptr;
    for (const QString &token : tokens) {
        if (token.size() > 1 && token.startsWith('/')) {
            const CommandClass *type = GetCommandClasses().FindByName(token.mid(1));
            if (!type)
                return false;
            current = &commands.Add(*type);
        } else if (current && token.startsWith('-') && token.contains('=')) {
            current->SetParam(token.section('=', 0, 0).mid(1), token.section('=', 1));
        }
    }
    return !tokens.isEmpty();
}

bool TCommandUninstall::Execute()
{
    const auto &helper = GetAppWebClientHelperClass();
    if (!helper || helper->GetProductID().isEmpty())
        return false;

    const auto products = machineSettings("Products");
    products->beginGroup(helper->GetProductID() + '/' + VersionToStr(TVersionInfo().GetFileVersion()));
    if (products->allKeys().isEmpty())
        return true;
    products->remove({});
    products->sync();
    if (products->status() == QSettings::NoError)
        return true;
    parent.Errors.AddError(tr("L'inscription du logiciel n'a pas pu être supprimée."));
    return false;
}
