#pragma once

#include "screens/windows/Dialog.h"

class TEImageEdit;
class TFormatDevices;

/// Asks with which model, and in which format, a report is mailed.
class TfrmMailInfo : public TfrmDialog {
public:
    static constexpr TextId CaptionText{499};
    static constexpr int HelpContext = 42;

    /// `models` gives its items and the one that is proposed. What `remark` says of the report stands above.
    TfrmMailInfo(const TEImageEdit &models, const TFormatDevices &formats, const QString &formatKey,
                 const QString &remark)
        : models_(models), formats_(formats), proposedKey_(formatKey), remark_(remark)
    {
    }

    QString ModelFile() const;
    QString FormatKey() const;

protected:
    void CreateControls() override;

private:
    const TEImageEdit &models_;
    const TFormatDevices &formats_;
    const QString proposedKey_;
    const QString remark_;
    TEImageEdit *model_ = nullptr;
    TEImageEdit *format_ = nullptr;
};
