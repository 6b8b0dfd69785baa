#pragma once

#include "screens/windows/Dialog.h"

class TERadioManager;

/// Asks which kind of record is to be made.
class TfrmChoiceForInsert : public TfrmDialog {
public:
    struct Kind {
        QString caption;
        int kind = -1;
    };

    TfrmChoiceForInsert(QString caption, QList<Kind> kinds);

    /// The kind that the user confirms; -1 when he cancels. The first is proposed unless `proposed` is one.
    static int ask(const QString &caption, const QList<Kind> &kinds, int proposed = -1);

    /// -1 when none is chosen.
    int GetChoice() const;
    /// Does nothing for a kind that isn't offered.
    void SetChoice(int kind);
    QString GetCaption() const override { return caption_; }

protected:
    void CreateControls() override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QString caption_;
    QList<Kind> kinds_;
    TERadioManager *choice_ = nullptr;
};
