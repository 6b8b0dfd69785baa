#include "screens/startup/TipsDialog.h"

#include "controls/edits/CheckAndRadio.h"
#include "controls/panels/PlainControls.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/files/IniFile.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/Dialog.h"

#include <QBoxLayout>
#include <QDir>

namespace {

constexpr TextId TipsFileMissing{736};
constexpr char Section[] = "Tips";

class TfrmDTips : public TfrmDialog {
public:
    TfrmDTips(IniFile tips, TipsState state) : tips_(std::move(tips)), state_(state) {}

    QString GetCaption() const override { return tr("Astuce du jour"); }
    TipsState state() const { return {chkShowNextTime->isChecked(), state_.lastTip}; }

protected:
    void CreateControls() override
    {
        auto *imgTips = new QLabel;
        imgTips->setPixmap(loadResIcon(PictureName::Tips256).pixmap(48));
        imgTips->setAlignment(Qt::AlignTop);
        auto *lblCaption = new TELabel(tr("Le saviez-vous ?"));
        QFont heading = font();
        heading.setPointSizeF(heading.pointSizeF() * 1.4);
        heading.setBold(true);
        lblCaption->setFont(heading);
        lblTipText = new TELabel;
        lblTipText->setObjectName("lblTipText");
        lblTipText->setWordWrap(true);
        lblTipText->setAlignment(Qt::AlignTop);
        lblTipText->setMinimumSize(fontMetrics().horizontalAdvance('0') * 56,
                                   fontMetrics().lineSpacing() * 6);

        auto *panel = new QWidget;
        panel->setBackgroundRole(QPalette::Base);
        panel->setAutoFillBackground(true);
        const int margin = 2 * Form::margin(*this);
        auto *grid = new QGridLayout(panel);
        grid->setContentsMargins(margin, margin, margin, margin);
        grid->setSpacing(margin / 2);
        grid->addWidget(imgTips, 0, 0, 2, 1);
        grid->addWidget(lblCaption, 0, 1);
        grid->addWidget(lblTipText, 1, 1);
        bodyLayout().addWidget(panel);

        chkShowNextTime = new QCheckBox(tr("Afficher les astuces au prochain démarrage"));
        chkShowNextTime->setChecked(state_.showNextTime);
        buttonsLayout().insertWidget(0, chkShowNextTime);
        addButton(tr("&Suivante"), [this] { showNextTip(); })->setObjectName("cmdNext");
        TEButton *cmdClose = addButton(tr("Fermer"), [this] { accept(); });
        cmdClose->setDefault(true);
        ActiveControl = cmdClose;
        showNextTip();
    }

private:
    void showNextTip()
    {
        const QStringList numbers = tips_.keys(Section);
        if (numbers.isEmpty()) {
            state_.lastTip = -1;
            return;
        }
        const QString &next =
            numbers[(numbers.indexOf(QString::number(state_.lastTip)) + 1) % numbers.size()];
        state_.lastTip = next.toInt();
        lblTipText->setText(tips_.value(Section, next).replace("\\n", "\n"));
    }

    IniFile tips_;
    TipsState state_;
    TELabel *lblTipText = nullptr;
    QCheckBox *chkShowNextTime = nullptr;
};

} // namespace

TipsState TipOfTheDay(const QString &tipsFile, TipsState state)
{
    const QString file = tipsFile.isEmpty() ? withExtension(programFile(), ".tip") : tipsFile;
    if (!FileExistsQuiet(file))
        showWarning(FormatText(TipsFileMissing, QDir::toNativeSeparators(file)));
    const auto dialog = create<TfrmDTips>(IniFile::load(file), state);
    dialog->ShowModal();
    return dialog->state();
}
