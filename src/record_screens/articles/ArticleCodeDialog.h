#pragma once

#include "screens/windows/Dialog.h"

class TEEdit;

/// Asks for the new code of an article. Checking and changing it are the caller's.
class TfrmRecode : public TfrmDialog {
public:
    static constexpr TextId CaptionText{10444};

    explicit TfrmRecode(QString code) : code_(std::move(code)) {}

    QString newCode() const;

protected:
    void CreateControls() override;

private:
    QString code_;
    TEEdit *newCode_ = nullptr;
};

/// Nothing when the user cancels.
std::optional<QString> askNewArticleCode(const QString &code);
