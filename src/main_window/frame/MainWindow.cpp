#include "main_window/frame/MainWindow.h"

#include "accounting/transfer/Delivery.h"
#include "business/company/ProductParameters.h"
#include "document_screens/payments/SettlementScreens.h"
#include "documents/periodic/DueInvoices.h"
#include "foundation/company/DatabaseLocation.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/OwnCompanies.h"
#include "foundation/options/ProductOptions.h"
#include "foundation/rights/UserRights.h"
#include "foundation/tools/SqlText.h"
#include "main_window/frame/MainMenus.h"
#include "maintenance/company/CompanyPlaces.h"
#include "maintenance/company/ReferenceData.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"
#include "printing/catalogue/OpenPrintScreen.h"
#include "printing/catalogue/PrintScreenIds.h"
#include "screens/frame/HelpPages.h"
#include "screens/startup/WelcomeDialog.h"
#include "screens/windows/ScreenRegistry.h"

#include <QApplication>
#include <QDir>
#include <QScopeGuard>

namespace {

constexpr TextId WindowsStillOpen{12400};

/// With the shop's password in the address, so only for those who may read it in the options.
void openShopLink(QString TAppVars::*link)
{
    if (!CheckUserRight(Right::Options, RightBit::Access, false))
        return;
    TAppVars &vars = GetAppVars();
    vars.SiteName = GetAppParamsVy().text("soSiteName");
    vars.SitePassword = GetAppParamsVy().text("soSitePassword");
    // Every link of the maker would carry them, even from another company.
    const auto forget = qScopeGuard([&vars] { vars.SiteName = vars.SitePassword = {}; });
    openWebLink(vars.*link);
}

/// The company file goes last, so that a copy that broke off is made again.
void installDemoCompany()
{
    const QString file = demoCompanyFile();
    const QString shipped = shippedDemoFile();
    if (FileExistsQuiet(file) || !FileExistsQuiet(shipped))
        return;
    ForceFolders(folderOf(file));
    if (const QString database = withExtension(file, ".mdb"); !FileExistsQuiet(database))
        writeFile(database, readFile(withExtension(shipped, ".mdb")));
    writeFile(file, readFile(shipped));
}

/// Into the documents folder of the open company. A letter that the user has changed there stays.
void installSampleLetters()
{
    const QDir shipped(JoinPath(folderOf(shippedDemoFile()), "Docs"));
    for (const QString &name : shipped.entryList(QDir::Files)) {
        if (const QString copy = JoinPath(GetAppParams().GetDocsFolder(), name); !FileExistsQuiet(copy))
            writeFile(copy, readFile(shipped.filePath(name)));
    }
}

/// Whoever has copied the company file without its database takes it for a copy of the company, and would
/// practise in the real one. The file that bears its database's name is the company itself.
void tellOfSharedData(const QString &companyFile)
{
    const CompanyDatabase database = databaseOf(GetAppDatabaseADO());
    if (database.IsAccess && isSameFile(withExtension(companyFile, ".mdb"), database.DatabaseName))
        return;
    const QString other = companySharingDatabase(companyFile, database);
    if (other.isEmpty() || isSameFile(other, companyFile))
        return;
    QString text = Format(QObject::tr("« %s » n'est pas une copie à part : il ouvre les mêmes données que "
                                      "« %s », et ce que vous faites ici s'y retrouve."),
                          fileNameOf(companyFile), QDir::toNativeSeparators(other));
    if (database.IsAccess)
        text += "\n\n" + QObject::tr("Pour vous exercer, restaurez une sauvegarde dans un autre répertoire.");
    showInformation(text);
}

} // namespace

void TfrmMDIVy::InitFrame()
{
    ShowContextualGroup = true;
    TfrmMDIDB::InitFrame();
    connect(&FetchTimer, &QTimer::timeout, this, [this] {
        FetchTimer.stop();
        whenFree(this, [this] { PollWebOrders(); });
    });
    FetchTimer.start(std::chrono::seconds(1));
}

void TfrmMDIVy::PollWebOrders()
{
    const auto again = qScopeGuard([this] { FetchTimer.start(); });
    // A dialog may be editing the options, or fetching the orders itself.
    if (IsFileOpen() && !QApplication::activeModalWidget())
        webOrders_.tick();
}

// Actions

void TfrmMDIVy::CreateActions()
{
    TfrmMDIDB::CreateActions();
    for (const ScreenEntry &entry : screenEntries()) {
        const bool appends = entry.start == ScreenEntry::NewRecord;
        const OpenRequest request{.filterId = appends ? -1 : entry.start, .append = appends};
        newAction({entry.action, tr(entry.caption), entry.imageIndex,
                   [&entry, request] { OpenNavigator(entry.screenId, request); }, whileFileIsOpen()});
    }
    for (const ReportEntry &entry : reportEntries()) {
        newAction({entry.action, tr(entry.caption), entry.imageIndex,
                   [&entry] { ShowPrintScreen(entry.printId); }, whileFileIsOpen()});
    }
    newAction({"actBatchEcrCpta", tr("Transfert en comptabilité"), -1, [this] { transferToAccounting(); },
               whileFileIsOpen()});
    createWizardActions();
    createShopActions();
}

void TfrmMDIVy::createWizardActions()
{
    const MainCommands &commands = mainCommands();
    newCommand("actFileCopy", tr("Dupliquer..."), commands.copyFile);
    newCommand("actToolsImport", tr("Import"), commands.importData);
    newCommand("actToolsExport", tr("Export"), commands.exportData);
    newCommand("actToolsDBManager", tr("Maintenance"), commands.repair, false);
    newCommand("actToolsEpuration", tr("Epuration dossier"), commands.purge, false);
    newCommand("actToolsMailingClt", tr("Mailing clients/prospects"), commands.customerMailing)
        .SetImageIndex(Picture::Mailing);
    newCommand("actBatchReapproAuto", tr("Réapprovisionnement automatique"), commands.restocking)
        .SetImageIndex(Picture::Reception);
    newCommand("actDataHistoriqueClient", tr("Historique client"), commands.customerHistory)
        .SetImageIndex(Picture::HistoriqueClients);
    newCommand("actDataHistoriqueFourn", tr("Historique fournisseur"), commands.supplierHistory)
        .SetImageIndex(Picture::HistoriqueFournisseur);
}

void TfrmMDIVy::createShopActions()
{
    newAction({"actWebCreateSite", tr("Créer un site"), -1, [] { openShopLink(&TAppVars::LinkCreateSite); },
               whileFileIsOpen()});
    newAction({"actWebAdminSite", tr("Administrer votre site"), -1,
               [] { openShopLink(&TAppVars::LinkAdminSite); }, whileFileIsOpen()});
    newAction({"actWebGotoSite", tr("Consulter votre site"), -1,
               [] { openWebLink(GetAppParamsVy().GetSiteAddress()); }, whileFileIsOpen()});
    newCommand("actWebSendData", tr("Envoi des données (Articles, Clients...)"),
               mainCommands().sendToWebShop);
    newCommand("actWebReceiveData", tr("Télécharger les commandes..."), mainCommands().receiveWebOrders);
}

void TfrmMDIVy::transferToAccounting()
{
    if (CloseAllWindows())
        ShowPrintScreen(print_screens::AccountingTransfer);
    else
        showWarning(LoadText(WindowsStillOpen));
}

// The company

bool TfrmMDIVy::DoOpenFile(const QString &name)
{
    const bool isNew = !recentFiles().contains(QFileInfo(name).absoluteFilePath(), Qt::CaseInsensitive);
    if (!TfrmMDIDB::DoOpenFile(name))
        return false;
    if (isNew)
        guarded([&] { tellOfSharedData(name); });
    guarded(accounting::finishPendingDelivery);
    openFirstScreens();
    return true;
}

void TfrmMDIVy::openFirstScreens()
{
    if (GetAppOptionsVy().ShowHomePage())
        OpenNavigator(Screen::Home);
    if (GetAppOptionsVy().ShowFactPerio() && aPeriodicInvoiceIsDue())
        OpenNavigator(Screen::listOf(RecordType::PeriodicInvoice));
}

void TfrmMDIVy::DoCloseFile()
{
    webOrders_.cancel();
    TfrmMDIDB::DoCloseFile();
}

void TfrmMDIVy::DatabaseClosed()
{
    webOrders_.cancel();
    TfrmMDIDB::DatabaseClosed();
    for (const MainCommands::Run &release : std::as_const(mainCommands().afterCompanyClosed))
        guarded(release);
}

void TfrmMDIVy::RegisterDatabaseAdds(TDatabaseAdds &adds)
{
    TfrmMDIDB::RegisterDatabaseAdds(adds);
    declareReferenceData(adds);
}

bool TfrmMDIVy::DoNewFile()
{
    if (!mainCommands().newFile())
        return false;
    openFirstScreens();
    return true;
}

void TfrmMDIVy::runCommand(const MainCommands::Run &command)
{
    const bool hadNothing = IsFileOpen() && childNavigators().isEmpty();
    command();
    // The company's tools close all windows, and open the company again past the main window.
    if (!hadNothing && IsFileOpen() && childNavigators().isEmpty())
        openFirstScreens();
}

void TfrmMDIVy::DoDeleteFile()
{
    runCommand(mainCommands().deleteFile);
}

bool TfrmMDIVy::Backup()
{
    runCommand([this] { BackupOnClose(GetFileName()); });
    return true;
}

bool TfrmMDIVy::BackupOnClose(const QString &fileName)
{
    mainCommands().backup(fileName);
    return true;
}

bool TfrmMDIVy::Restore()
{
    runCommand(mainCommands().restore);
    return true;
}

void TfrmMDIVy::ExecuteWelcomeChoice(int choice)
{
    if (choice == WelcomeChoice::Discover)
        return showHelpContents();
    if (choice != WelcomeChoice::Convert && choice != WelcomeChoice::Open)
        return;

    CloseFile(true);
    if (IsFileOpen())
        return;
    if (choice == WelcomeChoice::Open)
        return openOwnCompany();
    installDemoCompany();
    OpenFile(demoCompanyFile());
    if (IsFileOpen())
        installSampleLetters();
}

void TfrmMDIVy::openOwnCompany()
{
    const QStringList files = ownCompanies();
    if (files.isEmpty())
        return NewFile();
    // One that was moved has to be shown.
    OpenFile(isStillThere(files.first()) ? files.first() : QString());
}
