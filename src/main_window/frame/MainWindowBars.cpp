// Where the product's commands stand in the menus, the tool bar and the side bar.

#include "controls/panels/NavigationBar.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/options/ProductOptions.h"
#include "main_window/frame/MainMenus.h"
#include "main_window/frame/MainWindow.h"
#include "screens/frame/OutsidePrograms.h"
#include "widgets/bars/Bars.h"

namespace {

constexpr TextId ReferenceData{10001};
constexpr TextId BatchCategory{10002};
constexpr TextId ReportCategory{10003};
constexpr TextId Articles{10004};
constexpr TextId Customers{10005};
constexpr TextId Suppliers{10006};
constexpr TextId Contacts{10008};
constexpr TextId AccountantsFile{10009};
constexpr TextId DataMenu{10010};
constexpr TextId ReportMenu{10011};
constexpr TextId Statistics{10012};
constexpr TextId BatchMenu{10013};
constexpr TextId ApplicationBar{10014};
constexpr TextId PurchaseDocuments{10021};
constexpr TextId Payments{10022};
constexpr TextId DueDates{10023};
constexpr TextId BankRemittances{10025};
constexpr TextId SalesDocuments{10028};
constexpr TextId StockDocuments{10029};
constexpr TextId Journals{10030};

constexpr std::pair<const char *, const char *> Favourites[] = {
    {"nbiFactPceVteDevN", "actBatchPceVteDevN"}, {"nbiFactPceVteFacN", "actBatchPceVteFacN"},
    {"nbiFactPceVte", "actBatchPceVte"},         {"nbiFactPceAch", "actBatchPceAch"},
    {"nbiFactPceStk", "actBatchPceStk"},         {"nbiFactPerio", "actBatchFactPerio"},
    {"nbiReglementClt", "actBatchReglementClt"}, {"nbiContactClt", "actDataClient"},
    {"nbiDataArticle", "actDataArticle"},        {"nbiContactFrn", "actDataFournisseur"},
    {"nbiReglementFrn", "actBatchReglementFrn"},
};

} // namespace

void TfrmMDIVy::BuildBars()
{
    TfrmMDIDB::BuildBars();
    sideBarWasVisible_ = GetAppOptions().SideBarIsVisible();
}

void TfrmMDIVy::BuildBarCategories()
{
    TfrmMDIDB::BuildBarCategories();
    dataCategory_ = bars().addCategory({LoadText(ReferenceData)});
    batchCategory_ = bars().addCategory({LoadText(BatchCategory)});
    reportCategory_ = bars().addCategory({LoadText(ReportCategory)});
}

void TfrmMDIVy::BuildBarButtons()
{
    TfrmMDIDB::BuildBarButtons();
    for (const ScreenEntry &entry : screenEntries()) {
        const QString name = entry.action;
        const int inCategory = name.startsWith("actData")    ? dataCategory_
                               : name.startsWith("actBatch") ? batchCategory_
                                                             : category.tools;
        NewBarButton(entry.button, inCategory, name);
    }
    for (const ReportEntry &entry : reportEntries())
        NewBarButton(entry.button, reportCategory_, entry.action);

    NewBarButton("FileCopy", category.file);
    NewBarButton("ViewGroupPanel", category.view);
    NewBarButton("ContactHistoriqueClient", dataCategory_, "actDataHistoriqueClient");
    NewBarButton("ContactHistoriqueFourn", dataCategory_, "actDataHistoriqueFourn");
    NewBarButton("ReapproAuto", batchCategory_, "actBatchReapproAuto");
    NewBarButton("BatchEcrCpta", batchCategory_);
    for (const char *name :
         {"ToolsExport", "ToolsImport", "ToolsDBManager", "ToolsEpuration", "ToolsMailingClt"})
        NewBarButton(name, category.tools);
    for (const char *name : {"WebCreateSite", "WebGotoSite", "WebAdminSite", "WebSendData", "WebReceiveData"})
        NewBarButton(name, category.web).setVisible(GetAppVars().Features.testFlag(Feature::WebShop));

    // Groups would lead nowhere: the form of a user offers none.
    for (const char *name : {"ToolsEpuration", "ToolsArchiving", "DataUserGroup"})
        barItem(name).setVisible(false);
    for (const char *name : {"ReportPceVteFacAc", "ReportPceVteAvoAc"})
        barItem(name).setVisible(GetAppOptionsVy().DepositsEnabled());
    for (const char *name : {"HelpUpdate", "HelpOptionsUpdate"})
        barItem(name).setVisible(updaterIsUsed());
    barItem("ToolsEvenement").setVisible(GetAppVars().HasArchiving());
}

void TfrmMDIVy::CreateMenus()
{
    TfrmMDIDB::CreateMenus();
    createDataMenu();
    createBatchMenu();
    createReportMenu();
    extendFrameMenus();
}

void TfrmMDIVy::createDataMenu()
{
    // clang-format off
    NewSubMenu("Data", LoadText(DataMenu), {
        "ContactClient", "DataFamilleClient", "ContactHistoriqueClient",
        "ContactFournisseur", "DataFamilleFourn", "ContactHistoriqueFourn", "ContactDataTiers", "DataRepresentant",
        "|DataArticle", "DataFamArt", "DataUnite", "DataLocalisation",
        "|DataLstMvtStk",
        "|DataCivilite",
        "|DataModeReg", "DataBanque",
        "|DataCP", "DataDepartement", "DataPays",
        "|DataUser", "DataUserGroup"});
    // clang-format on
}

void TfrmMDIVy::createBatchMenu()
{
    // clang-format off
    NewSubMenu("bsiBatchClt", LoadText(Customers),
        {"ReglementClt", "NewReglementClt", "EcheancierClt", "BatchRemiseCSB19"}, Picture::Client);
    NewSubMenu("bsiBatchFrn", LoadText(Suppliers),
        {"ReglementFrn", "NewReglementFrn", "EcheancierFrn"}, Picture::Fournisseur);
    NewSubMenu("Batch", LoadText(BatchMenu), {
        "FactPceVte",
        "|FactPceVteDev", "FactPceVteDevN",
        "|FactPceVteFac", "FactPceVteFacN",
        "|BatchFactPerio",
        "|FactPceVteAvo", "FactPceVteAvoN",
        "|FactPceAch", "ReapproAuto",
        "|BatchPceStk",
        "|bsiBatchClt",
        "|bsiBatchFrn",
        "|ToolsHomePage", "StatsStatistiques",
        "|BatchEcrCpta"});
    // clang-format on
}

void TfrmMDIVy::createReportMenu()
{
    // clang-format off
    NewSubMenu("ReportPceVte", LoadText(SalesDocuments), {
        "ReportPceVteDev", "ReportPceVteCom", "ReportPceVteBL", "ReportPceVteBR", "ReportPceVteFac",
        "ReportPceVteFacRectif", "ReportPceVteAvo", "ReportPceVteFacAc", "ReportPceVteAvoAc",
        "|ReportFactPerio",
        "|ReportRelanceDevis", "ReportPceVtePlanningLivr"}, Picture::PceVte);
    NewSubMenu("ReportPceAch", LoadText(PurchaseDocuments), {
        "ReportPceAchDev", "ReportPceAchCom", "ReportPceAchBL", "ReportPceAchBR", "ReportPceAchFac",
        "ReportPceAchFacRectif", "ReportPceAchAvo", "ReportPceAchPlanningLivr"}, Picture::PceAch);
    NewSubMenu("ReportPceStk", LoadText(StockDocuments),
        {"ReportPceStkEnt", "ReportPceStkSor", "ReportFeuilleInventaire"}, Picture::PceStk);
    NewSubMenu("ReportDossierExpert", LoadText(AccountantsFile),
        {"ReportDossierExpertDocs", "ReportDossierExpertRglts"});
    NewSubMenu("ReportRglAchVte", LoadText(Payments),
        {"ReportRgltClient", "ReportRelance", "ReportRgltFourn"}, Picture::Reglement);
    NewSubMenu("ReportEchAchVte", LoadText(DueDates),
        {"ReportEcheancier", "ReportEcheancierFourn"}, Picture::Echeancier);
    NewSubMenu("ReportRBqeAchVte", LoadText(BankRemittances), {"ReportRemBankClient", "ReportRemBankFourn"}, Picture::Banque);
    NewSubMenu("ReportJrnAchVte", LoadText(Journals), {"ReportJournalVente", "ReportJournalAch"});
    NewSubMenu("ReportStat", LoadText(Statistics), {"ReportStatClients", "ReportStatFrns", "ReportStatArticles"}, Picture::Stat);
    NewSubMenu("ReportClients", LoadText(Customers), {
        "ReportClientsListe", "ReportClientsEtiquettes", "ReportClientsCourriers", "ReportClientsEncours",
        "ReportClientsReleve", "|ReportClientsHisto"}, Picture::Client);
    NewSubMenu("ReportFrns", LoadText(Suppliers), {
        "ReportFrnsListe", "ReportFrnsEtiquettes", "ReportFrnsCourriers", "ReportFrnsEncours",
        "ReportFrnsReleve", "|ReportFrnsHisto"}, Picture::Fournisseur);
    NewSubMenu("ReportContacts", LoadText(Contacts),
        {"ReportContactsClient", "ReportContactsProspect", "ReportContactsFournisseur"}, Picture::Contact);
    NewSubMenu("ReportDonneesArticles", LoadText(Articles), {
        "ReportDonneesArticleMouvements", "ReportDonneesArticleTarifs", "ReportDonneesArticleBesoins",
        "ReportDonneesArticleEtiquettes", "ReportDonneesArticleHistorique"}, Picture::Article);
    NewSubMenu("ReportDonnees", LoadText(ReferenceData), {
        "ReportDonneesFamilleArticle", "ReportDonneesUnites", "ReportDonneesLocalisation",
        "|ReportDonneesCivilite", "ReportDonneesRepresentant", "ReportDonneesFamilleClient",
        "|ReportDonneesModeReg", "ReportDonneesBanque",
        "|ReportDonneesCP", "ReportDonneesDepartements", "ReportDonneesPays"});
    NewSubMenu("Report", LoadText(ReportMenu), {
        "ReportPceVte", "ReportPceAch",
        "|ReportPceStk",
        "|ReportDossierExpert", "ReportRglAchVte", "ReportEchAchVte", "ReportRBqeAchVte", "ReportJrnAchVte",
        "|ReportRemiseCSB19",
        "|ReportStat",
        "|ReportClients", "ReportProspectsListe", "ReportFrns",
        "|ReportContacts",
        "|ReportDonneesArticles", "ReportDonnees"});
    // clang-format on
}

void TfrmMDIVy::extendFrameMenus()
{
    InsertItemLink(subMenu("File"), "FileCopy", "FileOpen");
    InsertItemLink(subMenu("View"), "|ViewGroupPanel", "ViewStatusBar");

    BarSubMenu &tools = subMenu("Tools");
    InsertItemLink(tools, "|ToolsMailingClt", "ToolsRestore");
    InsertItemLink(tools, "|ToolsImport", "ToolsMailingClt");
    InsertItemLink(tools, "ToolsExport", "ToolsImport");
    InsertItemLink(tools, "|ToolsDBManager", "ToolsUserFields");
    InsertItemLink(tools, "|ToolsEvenement", "ToolsDBManager");

    AddItemLinks(subMenu("Web"),
                 {"|WebCreateSite", "WebGotoSite", "WebAdminSite", "WebSendData", "WebReceiveData"});
}

void TfrmMDIVy::CreateMenuBar()
{
    TfrmMDIDB::CreateMenuBar();
    Bar &menus = *bars().findBar("Menus");
    InsertItemLink(menus, "Data", "View");
    InsertItemLink(menus, "Batch", "Data");
    InsertItemLink(menus, "Report", "Batch");

    Bar &shortcuts = bars().addToolBar("Application", LoadText(ApplicationBar), *this);
    AddItemLinks(shortcuts, {"FactPceVteDevN", "FactPceVteFacN", "FactPceVte", "FactPceAch", "|BatchPceStk",
                             "|ReglementClt", "|ContactClient", "DataArticle"});
    shortcuts.setVisible(false);
}

void TfrmMDIVy::BuildNavBar()
{
    TfrmMDIDB::BuildNavBar();
    SideBarGroup &favourites = *sideBar().findGroup("nbgFavoris");
    for (const auto &[item, actionName] : Favourites)
        NewSideBarItem(item, favourites, action(actionName));
}

void TfrmMDIVy::RebuildFrame()
{
    TfrmMDIDB::RebuildFrame();
    // The tool bar takes over the shortcuts of a side bar that has just gone.
    const bool isVisible = GetAppOptions().SideBarIsVisible();
    if (std::exchange(sideBarWasVisible_, isVisible) && !isVisible)
        bars().findBar("Application")->setVisible(true);
}
