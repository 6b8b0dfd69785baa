#pragma once

#include "foundation/ProcessWide.h"
#include "foundation/rights/ProductRights.h"
#include "maintenance/backup/Restore.h"
#include "maintenance/wizards/WizardParts.h"
#include "screens/windows/WizardDialog.h"

class TEComboBox;
class TEFileOpenEdit;
class TEFolderEdit;
class TERadioManager;

/// The wizard that gathers a `RestorePlan`, runs it and opens the restored company, or the one of that name
/// that the user prefers. It needs none to be open. When nothing was restored, or only a copy that is put
/// aside, the company that was open at its creation is open again.
class TfrmWsRestoreADO : public TfrmWizard {
public:
    static constexpr int RightsType = Right::Restore;
    static constexpr int HelpContext = 450;

    QString GetCaption() const override;

protected:
    void CreateControls() override;
    void closing() override;
    /// Those whose archives can be restored.
    virtual QStringList AcceptedProducts() const;
    virtual QString defaultServerPassword() const { return {}; }

private:
    void addArchivePages();
    void addFolderPage();
    void addServerPages();

    QString archiveFile() const;
    QString restoreFolder() const;
    /// The company file that the restore writes.
    QString restoredCompany() const;
    ServerSource server() const;
    bool isOnServer() const;

    WizardPage *nextPage(WizardPage *proposed);
    WizardPage *lastQuestionPage() const;
    bool readArchive();
    void showDescriptor();
    void proposeFolder();
    bool mayLeave(const WizardPage *page);
    void prepare(const WizardPage *page);
    void proposeAddress();
    void askServerForItsFolder();

    bool mayStart();
    RestorePlan plan() const;
    /// Whether it restores a company that is there, and so makes no second one.
    bool takesFormerPlace() const;
    void finish();
    void goOnWithRestored();
    /// Asks with which of the two.
    void goOnWithOneOf(const QString &present, const QString &restored);
    /// A copy that was put aside stays so, and its restore moves nobody into it.
    void goOnBesideCopy();
    void openRestored();

    QString companyToReopen_;
    QString proposedFolder_; ///< for a copy beside the company
    BackupDescriptor descriptor_;

    WizardPage *PageZip = nullptr;
    WizardPage *PageSelect = nullptr;
    WizardPage *PageRepData = nullptr;
    WizardPage *PageSQLServer = nullptr;
    WizardPage *PageSQLNet = nullptr;
    WizardPage *PageSQLDestination = nullptr;
    WizardPage *PageSQLRep = nullptr;
    WizardPage *PageProgress = nullptr;
    TEFileOpenEdit *ecbZipFileName = nullptr;
    QLabel *lblDate = nullptr;
    BackupPartBoxes parts_;
    TEEdit *edtDBFileName = nullptr;
    TERadioManager *folderChoice_ = nullptr;
    TEEdit *edtRepOrigine = nullptr;
    TEFolderEdit *ecbRestorePath = nullptr;
    TEPickEdit *cboServersSQL = nullptr;
    TEComboBox *cboSQLNet = nullptr;
    TEEdit *edtAddress = nullptr;
    QLabel *lblAddress = nullptr;
    TEEdit *edtSQLLogin = nullptr;
    TEEdit *edtSQLPwd = nullptr;
    TERadioManager *serverFolderChoice_ = nullptr;
    TEEdit *edtSQLRep = nullptr;
    ServerFolderPage serverFolder_;
    RunPanel *runPanel_ = nullptr;
};

/// Also takes the archives of the maker's older products.
class TfrmWsRestoreADOVy : public TfrmWsRestoreADO {
protected:
    QStringList AcceptedProducts() const override;
    QString defaultServerPassword() const override;
};

template <class Wizard>
void RegisterRestoreWizardClass()
{
    ProcessWide<TfrmWsRestoreADO>::setClass<Wizard>();
}

/// Always true.
bool ShowRestoreWizard();
