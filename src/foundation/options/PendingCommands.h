#pragma once

#include "foundation/options/CommandLine.h"

#include <deque>

/// To the main window: commands are pending.
struct WM_RUNCMDS {};

/// The commands that wait to be run: those of this start, and those that later starts handed over.
/// Each command line runs once, by itself.
class TAppTreatCommand {
public:
    /// The commands before an unknown one are kept.
    void ParseCommandLine(const QStringList &arguments);
    /// Has the main window run them. When one is unknown, none runs and the result is false.
    bool ReceiveCommandLine(const QStringList &arguments);

    bool HasCommands(bool silentOnly = false) const;
    /// Reports the errors and leaves nothing pending. False when a command failed.
    bool ExecuteCommands();

private:
    std::deque<std::unique_ptr<TCommandsList>> pending_;
};

TAppTreatCommand &GetCommandWindow();
