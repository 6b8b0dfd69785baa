#include "document_screens/payments/RemittanceList.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/DateEdits.h"
#include "controls/grids/ListGrid.h"
#include "document_screens/payments/SettlementScreens.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/Dialog.h"
#include "settlements/remittances/Remittance.h"
#include "settlements/remittances/RemittanceEntries.h"

#include <QDir>
#include <QRegularExpression>

namespace {

constexpr char BankName[] = "\\CSB19.csbqID\\Banque.bqNom";

constexpr TextId BankCaption{12121};
constexpr TextId ViewRemittance{12177};
constexpr TextId CreatePayments{12178};
constexpr TextId FileCaption{12179};
constexpr TextId ChargeDateCaption{12180};
constexpr TextId SettingsName{12182};
constexpr TextId FileRequired{12183};
constexpr TextId DateRequired{12184};

/// Asks how the file of a remittance is to be written.
class TfrmGenerer : public TfrmDialog {
public:
    static constexpr TextId CaptionText{12181};

    TfrmGenerer(int remittanceID, QString folder) : remittanceID_(remittanceID), folder_(std::move(folder)) {}

    QDate chargeDate() const { return date_->Date(); }
    QString fileName() const
    {
        return QDir(folder_).absoluteFilePath(QDir::fromNativeSeparators(file_->text().trimmed()));
    }
    bool createPayments() const { return payments_->isChecked(); }
    /// Whether the user was told that the file has been written before.
    bool isCopy() const { return isCopy_; }

protected:
    void CreateControls() override
    {
        constexpr int PathWidth = 70;
        isCopy_ = readRemittanceEntries(remittanceID_).written;
        using namespace Form;
        addContent(Stack{
            note(tr("Le fichier de cette remise a déjà été généré. La copie reprend, avec leurs montants, "
                    "les échéances qui y sont encore : ne la remettez pas une seconde fois à la banque."))
                .when(isCopy_),
            make(LoadText(ChargeDateCaption), date_).named("chargeDate").dateSense(DateSense::Nearest),
            make(LoadText(FileCaption), file_).named("fileName").width(PathWidth).stretch(),
            make(LoadText(CreatePayments), payments_).named("createPayments")});
        addOkCancel();

        payments_->setChecked(!isCopy_);
        payments_->setEnabled(!isCopy_);
        date_->SetDate(TVyRemiseCSB19::GetRemiseDate(remittanceID_));
        file_->Dialog.Filter = tr("Tous les fichiers (*.*)|*.*");
        file_->Dialog.InitialDir = folder_;
        file_->SetText(QDir::toNativeSeparators(JoinPath(folder_, proposedName())));
    }

    bool CanAccept() override
    {
        if (!chargeDate().isValid())
            throw Error(LoadText(DateRequired));
        if (file_->text().trimmed().isEmpty())
            throw Error(LoadText(FileRequired));
        return true;
    }

private:
    QString proposedName() const
    {
        // A bank's code is free text, and must not lead into another folder.
        const QString bank =
            TVyRemiseCSB19::GetRemiseBanque(remittanceID_).replace(QRegularExpression("[/\\\\:]"), "_");
        return bank + chargeDate().toString("ddMMyyyy") + ".C19";
    }

    const int remittanceID_;
    const QString folder_;
    bool isCopy_ = false;
    TEDateEdit *date_ = nullptr;
    TEFileSaveEdit *file_ = nullptr;
    TECheckBox *payments_ = nullptr;
};

} // namespace

TFormPropertiesCSB19::TFormPropertiesCSB19()
{
    SetPathCSB19(GetAppOptions().GetPathExport());
}

bool GenerateRemittanceFile(TVyRemiseCSB19 *remittance, int remittanceID, WindowId caller)
{
    const int key = remittance ? remittance->id() : remittanceID;
    // The first file changes the books; a copy doesn't.
    if (!readRemittanceEntries(key).written && !CheckUserRight(Right::Remittances, RightBit::Modify, false))
        return false;

    const QString settingsFile =
        JoinPath(GetAppOptions().GetPathFormat(), LoadText(SettingsName) + '.' + GetAppVars().DataFileExt);
    // A failure of the settings is shown, and stops nothing.
    TFormPropertiesCSB19 settings;
    if (FileExistsQuiet(settingsFile))
        guarded([&] { settings.LoadFromFile(settingsFile); });

    const auto dialog = create<TfrmGenerer>(key, settings.PathCSB19());
    if (dialog->ShowModal() != mrOk)
        return false;
    const bool written =
        TVyRemiseCSB19::Generate(remittance, remittanceID, dialog->createPayments(), dialog->fileName(),
                                 dialog->chargeDate(), !dialog->isCopy());
    // The books may also have changed when only the naming of the file failed.
    SendMessageToAllForms(WM_DATACHANGED{caller, RecordType::Remittance});
    screensOf(salesSide()).announcePayments(caller);
    if (written) {
        settings.SetPathCSB19(QFileInfo(dialog->fileName()).absolutePath());
        guarded([&] { settings.SaveToFile(settingsFile); });
    }
    return written;
}

DefaultColumns TfrmNDLRemiseCSB19::defaultColumns() const
{
    return {.shown = {"csID", "csDate", "csMontant", BankName}, .order = "csDate", .direction = soDescending};
}

void TfrmNDLRemiseCSB19::BuildColumns()
{
    TfrmNDList::BuildColumns();
    // Its own caption is "name", which here would seem to be that of the remittance.
    const TListColumn *bank = ListTemplate() ? ListTemplate()->FindColumn(BankName) : nullptr;
    QList<GridColumn> columns = Grid().Columns();
    for (GridColumn &column : columns) {
        if (bank && column.FieldName == bank->FieldAlias())
            column.Caption = LoadText(BankCaption);
    }
    Grid().SetColumns(columns);
}

void TfrmNDLRemiseCSB19::BuildActions()
{
    TfrmNDList::BuildActions();
    ActionList().Find("actEdit")->setText(LoadText(ViewRemittance));
    const auto generate = [this] {
        GenerateRemittanceFile(nullptr, valueAs<int>(GetKey()), Handle());
        Refresh();
    };
    AddAction({"actGenerer", tr("Générer CSB19"), Picture::TransfertDoc, generate,
               enabledWhen([this] { return !isNothing(GetKey()); })});
}

bool TfrmNDLRemiseCSB19::DoDelete()
{
    const bool deleted = TfrmNDList::DoDelete();
    // Of several, some may have gone before one was refused.
    screensOf(salesSide()).announcePayments(Handle());
    return deleted;
}

void TfrmNDLRemiseCSB19::WMDataChanged(const WM_DATACHANGED &message)
{
    // Every change of a remittance is told so too.
    if (screensOf(salesSide()).isOfBalances(message))
        refreshWhenSeen();
}
