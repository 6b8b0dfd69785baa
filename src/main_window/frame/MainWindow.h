#pragma once

#include "screens/frame/CompanyFrame.h"
#include "webshop/link/OrderPolling.h"

#include <QTimer>

/// The product's main window. Its screens and reports are opened by number (MainMenus.h) and its wizards
/// through `mainCommands()`.
class TfrmMDIVy : public TfrmMDIDB {
public:
    bool Backup() override;
    bool BackupOnClose(const QString &fileName) override;
    bool Restore() override;
    void ExecuteWelcomeChoice(int choice) override;

protected:
    void InitFrame() override;
    void CreateActions() override;
    void BuildBars() override;
    void BuildBarCategories() override;
    void BuildBarButtons() override;
    void CreateMenus() override;
    void CreateMenuBar() override;
    void RebuildFrame() override;
    void BuildNavBar() override;

    void RegisterDatabaseAdds(TDatabaseAdds &adds) override;
    bool DoNewFile() override;
    bool DoOpenFile(const QString &name) override;
    void DoCloseFile() override;
    void DoDeleteFile() override;
    void DatabaseClosed() override;
    void runCommand(const MainCommands::Run &command) override;

private:
    void openFirstScreens();
    void createWizardActions();
    void createShopActions();
    void createDataMenu();
    void createBatchMenu();
    void createReportMenu();
    void extendFrameMenus();
    void transferToAccounting();
    void openOwnCompany();
    void PollWebOrders();

    QTimer FetchTimer;
    WebOrderPolling webOrders_;

    int dataCategory_ = -1;
    int batchCategory_ = -1;
    int reportCategory_ = -1;
    bool sideBarWasVisible_ = false;
};
