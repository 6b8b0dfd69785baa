#include "document_screens/accounting/TransferScreen.h"

#include "accounting/SharedTexts.h"
#include "accounting/formats/FileFormat.h"
#include "accounting/transfer/LeftBehind.h"
#include "business/SharedTexts.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/pickers/PeriodPicker.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "printing/window/CriteriaPanel.h"
#include "screens/options/OptionsDialog.h"
#include "screens/windows/RefusedEntries.h"
#include "screens/windows/ScreenRegistry.h"
#include "widgets/HelpContext.h"

#include <QDir>

using namespace accounting;

namespace {

constexpr TextId AlsoTransferred{43};
constexpr TextId DestinationHeading{3328};
constexpr TextId FormatCaption{3329};
constexpr TextId FileCaption{3330};
constexpr TextId AllFiles{3332};
constexpr TextId SourcesHeading{3333};
constexpr TextId Sales{3334};
constexpr TextId Purchases{3335};
constexpr TextId CustomerPayments{3336};
constexpr TextId SupplierPayments{3337};
constexpr TextId TransferCommand{3338};
constexpr TextId OptionsHeading{3339};
constexpr TextId AboutTransferringAgain{3343};
constexpr TextId OtherWindowsAreOpen{10806};

constexpr int CriteriaHelp = 351;

bool takesLeftBehindAlong(const Selection &selection)
{
    const QStringList records = leftBehind(selection);
    return !records.isEmpty() &&
           confirm(tr("Antérieurs à cette période, et dans aucun transfert :") + "\n\n" + listed(records) +
                       "\n\n" + tr("Les transférer aussi, à leur propre date ?"),
                   Answer::No);
}

bool succeeded(Outcome outcome)
{
    if (outcome == Outcome::JournalMissing)
        ShowOptionsDialog(OptionsPage::Accounting);
    return outcome == Outcome::Done;
}

} // namespace

void TfrmDTransfCptaVy::InitCategory()
{
    TfrmNPrint::InitCategory();
    Category = LoadText(Text::AccountingFolder);
}

void TfrmDTransfCptaVy::CreateControls()
{
    TfrmNPrint::CreateControls();
    for (const char *bound : {"DateDu", "DateAu"})
        findChild<TEDateEdit *>(bound)->Completion.sense = DateSense::Past;
    SetPeriodCode(Period::PreviousMonth);
    setHelpContext(GetTabPanel(), CriteriaHelp);
    addCommand(*InitAction(ActionList(), {"actTransfert", LoadText(TransferCommand), Picture::Validate,
                                          [this] { Execute(); }, enabledWhen([this] { return CanClose(); })}),
               true);
}

void TfrmDTransfCptaVy::BuildCriteria()
{
    TfrmNPrint::BuildCriteria();
    addDestination();
    addSources();
    AddSeparator(LoadText(OptionsHeading));
    alsoTransferred_ = AddCheckBox(LoadText(AlsoTransferred), false);
    alsoTransferred_->setObjectName("DejaTransferes");
    applySettings();
}

void TfrmDTransfCptaVy::addDestination()
{
    AddSeparator(LoadText(DestinationHeading));
    format_ = AddImageEdit(LoadText(FormatCaption));
    format_->setObjectName("TransType");
    for (const auto &format : GetComptaFileFormats())
        format_->AddItem(QString::number(format->GetFormatId()), format->GetName());

    file_ = new TEFileSaveEdit;
    file_->setObjectName("FileName");
    GetTabPanel().addLong(LoadText(FileCaption), file_);
}

void TfrmDTransfCptaVy::addSources()
{
    const auto box = [this](const char *name, TextId caption) {
        auto *made = new TECheckBox(LoadText(caption));
        made->setObjectName(name);
        connect(made, &QCheckBox::stateChanged, this, guardedSlot([this, made] { criterionEdited(made); }));
        return made;
    };
    sales_ = box("Vente", Sales);
    purchases_ = box("Achat", Purchases);
    customerPayments_ = box("RemiseVte", CustomerPayments);
    supplierPayments_ = box("RemiseAch", SupplierPayments);

    AddSeparator(LoadText(SourcesHeading));
    GetTabPanel().addPair(sales_, purchases_);
    GetTabPanel().addPair(customerPayments_, supplierPayments_);
}

void TfrmDTransfCptaVy::applySettings()
{
    const TFormPropertiesDCompta &saved = settings();
    sales_->setChecked(saved.Vente());
    purchases_->setChecked(saved.Achat());
    customerPayments_->setChecked(saved.RemiseVte());
    supplierPayments_->setChecked(saved.RemiseAch());
    format_->SetItemIndex(std::max(0, int(format_->Values().indexOf(QString::number(saved.TransType())))));
    proposeFileName();
    if (!saved.FileName().isEmpty())
        file_->SetText(saved.FileName());
}

void TfrmDTransfCptaVy::SaveFormProperties()
{
    if (alsoTransferred_) {
        TFormPropertiesDCompta &saved = settings();
        saved.SetFileName(file_->text());
        saved.SetTransType(formatId());
        saved.SetVente(sales_->isChecked());
        saved.SetAchat(purchases_->isChecked());
        saved.SetRemiseVte(customerPayments_->isChecked());
        saved.SetRemiseAch(supplierPayments_->isChecked());
    }
    TfrmNPrint::SaveFormProperties();
}

void TfrmDTransfCptaVy::CriterionChanged(QObject *control)
{
    if (!control)
        return;
    if (control == format_)
        proposeFileName();
    if (control == alsoTransferred_ && alsoTransferred_->isChecked() && GetAppVars().HasArchiving())
        showWarning(LoadText(AboutTransferringAgain), LoadText(Text::InformationTitle));
}

void TfrmDTransfCptaVy::proposeFileName()
{
    const TComptaFileFormat *format = FindComptaFileFormat(formatId());
    if (!format)
        return;
    const QString name = format->GetDefaultFileName();
    file_->SetText(QDir::toNativeSeparators(JoinPath(GetAppOptions().GetPathExport(), name)));
    file_->Dialog.DefaultExt = extensionOf(name);
    file_->Dialog.Filter = QString("%1 (*%2)|*%2|%3 (*.*)|*.*")
                               .arg(LoadText(FileCaption), extensionOf(name), LoadText(AllFiles));
}

int TfrmDTransfCptaVy::formatId() const
{
    return format_->Value().toInt();
}

Selection TfrmDTransfCptaVy::selection() const
{
    return {.from = DateDu(),
            .to = DateAu(),
            .sales = sales_->isChecked(),
            .purchases = purchases_->isChecked(),
            .customerPayments = customerPayments_->isChecked(),
            .supplierPayments = supplierPayments_->isChecked(),
            .alsoTransferred = alsoTransferred_->isChecked()};
}

bool TfrmDTransfCptaVy::Execute()
{
    if (std::ranges::any_of(childNavigators(),
                            [this](const TfrmNavigator *window) { return window != this; })) {
        showWarning(LoadText(OtherWindowsAreOpen));
        return false;
    }
    if (!confirmRefusals(*this, tr("Continuer ainsi ?"), &GetTabPanel()))
        return false;
    Selection chosen = selection();
    if (!guarded([&] { chosen.alsoLeftBehind = takesLeftBehindAlong(chosen); }))
        return false;
    // The pages of an earlier preview show what is about to be marked.
    criterionEdited(nullptr);
    return succeeded(runTransfer(chosen, formatId(), file_->text()));
}

bool TfrmDTransfCptaVy::LoadModel()
{
    // The model comes first, so that nobody waits for the tables while the user reads that it is damaged.
    return TfrmNPrint::LoadModel() && succeeded(preview_.fill(selection()));
}
