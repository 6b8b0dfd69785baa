#include "foundation/options/PendingCommands.h"

#include "foundation/ProcessWide.h"
#include "platform/messages/Broadcast.h"

void TAppTreatCommand::ParseCommandLine(const QStringList &arguments)
{
    auto commands = std::make_unique<TCommandsList>();
    ParseTokens(arguments, *commands);
    if (!commands->isEmpty())
        pending_.push_back(std::move(commands));
}

bool TAppTreatCommand::ReceiveCommandLine(const QStringList &arguments)
{
    auto commands = std::make_unique<TCommandsList>();
    if (!ParseTokens(arguments, *commands))
        return false;
    if (!commands->isEmpty()) {
        pending_.push_back(std::move(commands));
        SendMessageToMainForm(WM_RUNCMDS{});
    }
    return true;
}

bool TAppTreatCommand::HasCommands(bool silentOnly) const
{
    return std::ranges::any_of(pending_, [silentOnly](auto &commands) {
        return !silentOnly || commands->HasKind(ckSilent) || commands->HasKind(ckSilentBatch);
    });
}

bool TAppTreatCommand::ExecuteCommands()
{
    bool allDone = true;
    while (!pending_.empty()) {
        // Taken out first: another command line may arrive while one of these shows a dialog.
        const std::unique_ptr<TCommandsList> commands = std::move(pending_.front());
        pending_.pop_front();
        allDone &= commands->ExecuteAll(true);
        if (commands->Errors.HasErrors())
            commands->ReportErrors();
    }
    return allDone;
}

TAppTreatCommand &GetCommandWindow()
{
    return ProcessWide<TAppTreatCommand>::get();
}
