#pragma once

#include "foundation/rights/ProductRights.h"
#include "maintenance/company/FileRepair.h"
#include "screens/windows/WizardDialog.h"

class QLabel;
class TECheckListBox;
class TEEdit;
class TEFileOpenEdit;

/// The wizard that gathers a `RepairPlan` and runs it. It needs no company to be open; one that was is open
/// again when it ends.
class TfrmWdFileRepairADO : public TfrmWizard {
public:
    static constexpr int RightsType = Right::Repair;
    static constexpr int HelpContext = 460;

    QString GetCaption() const override;

protected:
    void CreateControls() override;
    void closing() override;

private:
    void fillTasks();
    void clbTaskClickCheck(int index);
    QString companyFile() const;
    QStringList chosenTasks() const;
    WizardPage *nextPage(WizardPage *proposed);
    void askForUsers();
    void finish();

    QString previousFile_;
    QList<RepairListItem> tasks_; ///< parallel to the check list
    QString userToUnlock_;
    QString userToLogOut_;
    bool ran_ = false;

    WizardPage *PageBase = nullptr;
    WizardPage *PageType = nullptr;
    TEFileOpenEdit *foeDossier = nullptr;
    TECheckListBox *clbTask = nullptr;
    QLabel *lblTerminer = nullptr;
    WorkList *lvwWorking = nullptr;
};

/// Asks for the user whose locks are to be removed, or who is to be logged out.
class TfrmSelectUserToUnLock : public TfrmDialog {
public:
    enum Purpose { Unlock, LogOut };

    TfrmSelectUserToUnLock(Purpose purpose, QString proposed)
        : purpose_(purpose), proposed_(std::move(proposed))
    {
    }
    /// Empty when he cancels.
    static QString askUserCode(Purpose purpose, const QString &proposed);
    QString GetCaption() const override;

protected:
    void CreateControls() override;

private:
    Purpose purpose_;
    QString proposed_;
    TEEdit *edtUser = nullptr;
};

/// Always true.
bool ShowFileRepairWizard();
