#pragma once

#include "foundation/rights/ProductRights.h"
#include "maintenance/backup/Backup.h"
#include "maintenance/company/CompanyFile.h"
#include "maintenance/wizards/WizardParts.h"
#include "screens/windows/WizardDialog.h"

class TECheckBox;
class TEComboBox;
class TEFileOpenEdit;
class TEFileSaveEdit;
class TEMemo;

/// The wizard that gathers a `BackupPlan` and runs it. When it ends, the company that was open at its
/// creation is open again.
class TfrmWsBackupODBC : public TfrmWizard {
public:
    static constexpr int RightsType = Right::Backup;
    static constexpr int HelpContext = 440;

    /// An empty name stands for the open company, or else the last one.
    explicit TfrmWsBackupODBC(QString fileName = {}) : proposedFile_(std::move(fileName)) {}
    QString GetCaption() const override;

protected:
    void CreateControls() override;
    void closing() override;

private:
    void addDatabasePage();
    void addServerPages();
    void addDestinationPage();
    Form::Item onlineControls();

    QString companyFile() const;
    bool isOnServer() const;
    bool goesOnline() const;

    WizardPage *nextPage(WizardPage *proposed);
    bool checkDatabasePage();
    bool checkDestinationPage();
    void proposeDestinations();
    void proposeOnlineTexts();
    bool isFree() const;
    void finish();

    QString proposedFile_;
    QString ReopenFile;
    QString LastReadFile;
    CompanyDatabase company_;
    QList<RemovableDrive> drives_;
    bool ran_ = false;
    bool sending_ = false; ///< the archive is written, so Cancel asks nothing

    WizardPage *PageDatabase = nullptr;
    WizardPage *PageSQL = nullptr;
    WizardPage *PageSQLUser = nullptr;
    WizardPage *PageDestination = nullptr;
    BackupPartBoxes parts_;
    TEFileOpenEdit *ecbDBFileName = nullptr;
    TEEdit *edtSQLServeur = nullptr;
    ServerFolderPage serverFolder_;
    TEEdit *edtSQLLogin = nullptr;
    TEEdit *edtSQLPwd = nullptr;
    TECheckBox *chkDestRemovable = nullptr;
    TEComboBox *cboRemovable = nullptr;
    TECheckBox *chkDestHardDrive = nullptr;
    TEFileSaveEdit *ecbZipFileName = nullptr;
    TECheckBox *chkDestInternet = nullptr;
    TEEdit *edtSaveTitle = nullptr;
    TEMemo *memSaveDesc = nullptr;
    TEEdit *edtSavePasswordPartenaire = nullptr;
    RunPanel *runPanel_ = nullptr;
};

/// Always true.
bool ShowBackupWizard(const QString &fileName);
