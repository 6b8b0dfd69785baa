#pragma once

#include "foundation/rights/ProductRights.h"
#include "screens/frame/OptionalData.h"
#include "screens/windows/WizardDialog.h"

class TAppDatabase;
class TAppDatabaseADO;
class TECheckBox;
class TEComboBox;
class TEEdit;
class TEFolderEdit;
class TERadioButton;

/// Creates a company, or writes the company file of a database that exists. It works on a database object of
/// its own; when it ends, the program opens the new company, or else the one that was open before.
///
/// A creation that fails leaves none of its files, and never touches one that was there; one that is killed
/// leaves a draft, which the next creation of that name removes. The pages of the
/// company's identity are the product's.
class TfrmWdFileNewADO : public TfrmWizard {
public:
    static constexpr int RightsType = Right::NewCompany;
    static constexpr int HelpContext = 401;

    explicit TfrmWdFileNewADO(TDatabaseAdds adds);
    ~TfrmWdFileNewADO() override;

    QString GetCaption() const override;
    /// The company file; empty unless the work has succeeded.
    QString createdFile() const;

protected:
    void CreateControls() override;
    void closing() override;

    /// Into the new database, which has its tables. What it throws fails the creation.
    virtual void WriteNewFileData();
    /// False when it didn't start.
    virtual bool RunCreation();
    virtual WizardPage *SelectNextPage(WizardPage *proposed);
    virtual WizardPage *SelectPriorPage(WizardPage *proposed);
    virtual void PageActivated() { FocusPageControl(); }
    virtual void FocusPageControl();
    virtual void FinishClick();

    TAppDatabaseADO &database() const;
    QString companyFile() const;
    bool isNewCompany() const; ///< and not a file for a database that is there

    WizardPage *PageStart = nullptr;
    WizardPage *PageAccess = nullptr;
    WizardPage *PageSociete = nullptr;
    WizardPage *PageSupplement = nullptr;
    WizardPage *PageTerminer = nullptr;

private:
    void addCompanyPage();
    void LoadSupplements();
    void addLastPage();

    QString folder() const;
    QString databaseFile() const;
    bool offersDefaultData() const;
    void proposeFolder();
    bool ensureFolder();
    void GetExistingBase();
    bool nameIsAccepted();
    bool CheckFileData();

    bool DoCreateDataBase();
    void buildDatabase();
    void openDatabase(const QString &file);
    void createTables();
    void abandon();

    const TDatabaseAdds adds_;
    std::unique_ptr<TAppDatabase> database_;
    QString madeFile_; ///< the database that is ours to remove after a failure
    QString previousFile_;
    bool closedPrevious_ = false;

    TEFolderEdit *foeAccessRep = nullptr;
    TERadioButton *radNew = nullptr;
    TERadioButton *radExisting = nullptr;
    TEEdit *edtSociete = nullptr;
    TEComboBox *cboExisting = nullptr;
    QList<TECheckBox *> supplements_;
    TECheckBox *chkShortCut = nullptr;
    QWidget *pnlReady = nullptr;
    WorkList *lvwWorking = nullptr;
};

using NewFileWizardClass = std::function<std::unique_ptr<TfrmWdFileNewADO>(const TDatabaseAdds &)>;
/// The framework's wizard until the product registers its own.
NewFileWizardClass &newFileWizardClass();

/// True when a company was created, or given its file, and is now open. Without the right it shows nothing.
bool ShowNewFileWizard(const TDatabaseAdds &adds);
