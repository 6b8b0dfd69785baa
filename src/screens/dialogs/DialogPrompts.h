#pragma once

#include "platform/messages/Prompts.h"

/// The prompts of the program when somebody sits before it: each is a modal dialog over the active window.
class DialogPrompts : public Prompts {
public:
    Answer show(const Message &message) override;
    ErrorListAnswer showErrors(const TAppErrors &errors, const ErrorListOptions &options) override;
    /// Opens only a file that exists, and asks before it lets one be replaced.
    QString chooseFile(const FileChoice &choice) override;
    std::optional<QString> askText(const TextRequest &request) override;
    bool showProgress(const Progress &progress) override;
    void hideProgress() override;
    void setBusy(bool busy) override;
};
