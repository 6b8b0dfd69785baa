#include "main_window/frame/MainMenus.h"

#include "foundation/installation/PictureLibrary.h"
#include "printing/catalogue/PrintScreenIds.h"
#include "screens/windows/RelatedScreens.h"

namespace {

using namespace DocType;
using namespace RecordType;
using namespace Screen;

constexpr int NewRecord = ScreenEntry::NewRecord;

// clang-format off
constexpr ScreenEntry Screens[] = {
    {"actDataClient", "ContactClient", QT_TR_NOOP("Clients/Prospects"), listOf(Customer), Picture::Client},
    {"actDataFournisseur", "ContactFournisseur", QT_TR_NOOP("Fournisseurs"), listOf(Supplier), Picture::Fournisseur},
    {"actDataContactTiers", "ContactDataTiers", QT_TR_NOOP("Contacts tiers"), listOf(Contact), Picture::Contact},
    {"actDataRepresentant", "DataRepresentant", QT_TR_NOOP("Représentants"), listOf(Representative), Picture::Representant},
    {"actDataFamilleClient", "DataFamilleClient", QT_TR_NOOP("Familles client/prospect"), listOf(CustomerFamily), Picture::FamilleClients},
    {"actDataFamilleFourn", "DataFamilleFourn", QT_TR_NOOP("Familles fournisseur"), listOf(SupplierFamily), Picture::FamilleFournisseur},
    {"actDataArticle", "DataArticle", QT_TR_NOOP("Articles"), listOf(Article), Picture::Article},
    {"actDataFamilleArticle", "DataFamArt", QT_TR_NOOP("Familles d'articles"), listOf(ArticleFamily), Picture::FamilleArticles},
    {"actDataUnite", "DataUnite", QT_TR_NOOP("Unités"), listOf(Unit)},
    {"actDataLocalisation", "DataLocalisation", QT_TR_NOOP("Localisations"), listOf(Location), Picture::Localisation},
    {"actDataListMvtStock", "DataLstMvtStk", QT_TR_NOOP("Mouvements de stock"), listOf(StockMove), Picture::MouvementStock},
    {"actDataCivilite", "DataCivilite", QT_TR_NOOP("Civilités"), listOf(Title)},
    {"actDataModeReg", "DataModeReg", QT_TR_NOOP("Modes de Règlement"), listOf(PaymentTerms), Picture::ModeReglement},
    {"actDataBanque", "DataBanque", QT_TR_NOOP("Banques"), listOf(Bank), Picture::Banque},
    {"actDataCP", "DataCP", QT_TR_NOOP("Codes Postaux"), listOf(PostCode)},
    {"actDataDepartement", "DataDepartement", QT_TR_NOOP("Départements"), listOf(Province)},
    {"actDataPays", "DataPays", QT_TR_NOOP("Les pays"), listOf(Country)},
    {"actDataUser", "DataUser", QT_TR_NOOP("Ut&ilisateurs"), listOf(ProductUser)},
    {"actDataUserGroup", "DataUserGroup", QT_TR_NOOP("&Groupes d'utilisateurs"), listOf(UserGroup)},
    {"actBatchPceVte", "FactPceVte", QT_TR_NOOP("Documents de vente"), SalesDocuments, Picture::PceVte},
    {"actBatchPceVteDev", "FactPceVteDev", QT_TR_NOOP("Devis"), SalesDocuments, Picture::PceVteDev, SalesQuote},
    {"actBatchPceVteFac", "FactPceVteFac", QT_TR_NOOP("Factures"), SalesDocuments, Picture::PceVteFac, SalesInvoice},
    {"actBatchPceVteAvo", "FactPceVteAvo", QT_TR_NOOP("Avoirs"), SalesDocuments, Picture::PceVteAvo, SalesCreditNote},
    {"actBatchPceVteDevN", "FactPceVteDevN", QT_TR_NOOP("Nouveau devis"), SalesQuote, Picture::PceVteDevN, NewRecord},
    {"actBatchPceVteFacN", "FactPceVteFacN", QT_TR_NOOP("Nouvelle facture"), SalesInvoice, Picture::PceVteFacN, NewRecord},
    {"actBatchPceVteAvoN", "FactPceVteAvoN", QT_TR_NOOP("Nouvel avoir"), SalesCreditNote, Picture::PceVteAvoN, NewRecord},
    {"actBatchPceAch", "FactPceAch", QT_TR_NOOP("Documents d'achat"), PurchaseDocuments, Picture::PceAch},
    {"actBatchPceStk", "BatchPceStk", QT_TR_NOOP("Documents de stock"), StockDocuments, Picture::PceStk},
    {"actBatchFactPerio", "BatchFactPerio", QT_TR_NOOP("Factures Périodiques"), listOf(PeriodicInvoice), Picture::OpFactuPeriodique},
    {"actBatchEcheancierClt", "EcheancierClt", QT_TR_NOOP("Echéancier"), listOf(CustomerDueDate), Picture::Echeancier},
    {"actBatchReglementClt", "ReglementClt", QT_TR_NOOP("Règlements"), listOf(CustomerPayment), Picture::Reglement},
    {"actBatchNewReglementClt", "NewReglementClt", QT_TR_NOOP("Nouveau règlement"), CustomerPayment, Picture::ReglementN, NewRecord},
    {"actBatchRemiseCSB19", "BatchRemiseCSB19", QT_TR_NOOP("Norme CSB19"), listOf(Remittance), Picture::RemiseBanque},
    {"actBatchEcheancierFrn", "EcheancierFrn", QT_TR_NOOP("Echéancier"), listOf(SupplierDueDate), Picture::Echeancier},
    {"actBatchReglementFrn", "ReglementFrn", QT_TR_NOOP("Paiements"), listOf(SupplierPayment), Picture::Paiement},
    {"actBatchNewReglementFrn", "NewReglementFrn", QT_TR_NOOP("Nouveau paiement"), SupplierPayment, Picture::PaiementN, NewRecord},
    {"actToolsHomePage", "ToolsHomePage", QT_TR_NOOP("Tableau de bord"), Home, Picture::TableauxDeBord},
    {"actBatchStatistiques", "StatsStatistiques", QT_TR_NOOP("Statistiques"), Statistics, Picture::Stat},
    {"actToolsEventLog", "ToolsEvenement", QT_TR_NOOP("Journal des évènements"), listOf(Event)},
};

constexpr ReportEntry Reports[] = {
    {"actReportClientsListe", "ReportClientsListe", QT_TR_NOOP("Liste"), Customer},
    {"actReportClientsEtiquettes", "ReportClientsEtiquettes", QT_TR_NOOP("Etiquettes"), print_screens::CustomerLabels},
    {"actReportClientsCourriers", "ReportClientsCourriers", QT_TR_NOOP("Courriers"), print_screens::CustomerLetters},
    {"actReportClientsEncours", "ReportClientsEncours", QT_TR_NOOP("Encours"), print_screens::CustomerOutstanding},
    {"actReportClientsReleve", "ReportClientsReleve", QT_TR_NOOP("Relevés"), print_screens::CustomerStatements},
    {"actReportClientsHisto", "ReportClientsHisto", QT_TR_NOOP("Historique"), print_screens::CustomerHistory},
    {"actReportProspectsListe", "ReportProspectsListe", QT_TR_NOOP("Prospects"), Prospect, Picture::Prospect},
    {"actReportFrnsListe", "ReportFrnsListe", QT_TR_NOOP("Liste"), Supplier},
    {"actReportFrnsEtiquettes", "ReportFrnsEtiquettes", QT_TR_NOOP("Etiquettes"), print_screens::SupplierLabels},
    {"actReportFrnsCourriers", "ReportFrnsCourriers", QT_TR_NOOP("Courriers"), print_screens::SupplierLetters},
    {"actReportFrnsEncours", "ReportFrnsEncours", QT_TR_NOOP("Encours"), print_screens::SupplierOutstanding},
    {"actReportFrnsReleve", "ReportFrnsReleve", QT_TR_NOOP("Relevés"), print_screens::SupplierStatements},
    {"actReportFrnsHisto", "ReportFrnsHisto", QT_TR_NOOP("Historique"), print_screens::SupplierHistory},
    {"actReportContactsClient", "ReportContactsClient", QT_TR_NOOP("Clients"), CustomerContact},
    {"actReportContactsProspect", "ReportContactsProspect", QT_TR_NOOP("Prospects"), ProspectContact},
    {"actReportContactsFournisseur", "ReportContactsFournisseur", QT_TR_NOOP("Fournisseurs"), SupplierContact},
    {"actReportPceVteDev", "ReportPceVteDev", QT_TR_NOOP("Devis"), SalesQuote},
    {"actReportPceVteCom", "ReportPceVteCom", QT_TR_NOOP("Commandes"), SalesOrder},
    {"actReportPceVteBL", "ReportPceVteBL", QT_TR_NOOP("Bons de livraison"), SalesDeliveryNote},
    {"actReportPceVteBR", "ReportPceVteBR", QT_TR_NOOP("Bons de retour"), SalesReturnNote},
    {"actReportPceVteFac", "ReportPceVteFac", QT_TR_NOOP("Factures"), SalesInvoice},
    {"actReportPceVteFacRectif", "ReportPceVteFacRectif", QT_TR_NOOP("Factures rectificatives"), SalesCorrective},
    {"actReportPceVteAvo", "ReportPceVteAvo", QT_TR_NOOP("Avoirs"), SalesCreditNote},
    {"actReportPceVteFacAc", "ReportPceVteFacAc", QT_TR_NOOP("Factures d'acompte"), DepositInvoice},
    {"actReportPceVteAvoAc", "ReportPceVteAvoAc", QT_TR_NOOP("Avoirs d'acompte"), DepositCreditNote},
    {"actReportFactPerio", "ReportFactPerio", QT_TR_NOOP("Factures périodiques"), PeriodicInvoice},
    {"actReportRelanceDevis", "ReportRelanceDevis", QT_TR_NOOP("Relance devis"), print_screens::QuoteReminders},
    {"actReportPceVtePlanningLivr", "ReportPceVtePlanningLivr", QT_TR_NOOP("Planning des livraisons"), print_screens::SalesPlanning},
    {"actReportPceAchDev", "ReportPceAchDev", QT_TR_NOOP("Demande de prix"), PurchaseQuote},
    {"actReportPceAchCom", "ReportPceAchCom", QT_TR_NOOP("Commandes"), PurchaseOrder},
    {"actReportPceAchBL", "ReportPceAchBL", QT_TR_NOOP("Bons de réception"), PurchaseDeliveryNote},
    {"actReportPceAchBR", "ReportPceAchBR", QT_TR_NOOP("Bons de retour"), PurchaseReturnNote},
    {"actReportPceAchFac", "ReportPceAchFac", QT_TR_NOOP("Factures"), PurchaseInvoice},
    {"actReportPceAchFacRectif", "ReportPceAchFacRectif", QT_TR_NOOP("Factures rectificatives"), PurchaseCorrective},
    {"actReportPceAchAvo", "ReportPceAchAvo", QT_TR_NOOP("Avoirs"), PurchaseCreditNote},
    {"actReportPceAchPlanningLivr", "ReportPceAchPlanningLivr", QT_TR_NOOP("Planning des réceptions"), print_screens::PurchasePlanning},
    {"actReportPceStkEnt", "ReportPceStkEnt", QT_TR_NOOP("Bons d'entrée"), StockEntry},
    {"actReportPceStkSor", "ReportPceStkSor", QT_TR_NOOP("Bons de sortie"), StockExit},
    {"actReportFeuilleInventaire", "ReportFeuilleInventaire", QT_TR_NOOP("Feuille d'inventaire"), print_screens::InventorySheet},
    {"actReportDossierExpertDocs", "ReportDossierExpertDocs", QT_TR_NOOP("Documents"), print_screens::AccountantsDocuments},
    {"actReportDossierExpertRglts", "ReportDossierExpertRglts", QT_TR_NOOP("Règlements"), print_screens::AccountantsPayments},
    {"actReportRegltClient", "ReportRgltClient", QT_TR_NOOP("Clients"), CustomerPayment, Picture::Reglement},
    {"actReportRelance", "ReportRelance", QT_TR_NOOP("Relances"), print_screens::PaymentReminders},
    {"actReportRegltFourn", "ReportRgltFourn", QT_TR_NOOP("Fournisseurs"), SupplierPayment},
    {"actReportEcheancier", "ReportEcheancier", QT_TR_NOOP("Client"), print_screens::CustomerDueDates, Picture::Echeancier},
    {"actReportEcheancierFourn", "ReportEcheancierFourn", QT_TR_NOOP("Fournisseur"), print_screens::SupplierDueDates},
    {"actReportRemiseBancaire", "ReportRemBankClient", QT_TR_NOOP("Client"), print_screens::CustomerRemittances},
    {"actReportRemiseBancaireFourn", "ReportRemBankFourn", QT_TR_NOOP("Fournisseur"), print_screens::SupplierRemittances},
    {"actReportJournalVente", "ReportJournalVente", QT_TR_NOOP("Ventes"), print_screens::SalesJournal, Picture::PceVte},
    {"actReportJournalAchat", "ReportJournalAch", QT_TR_NOOP("Achats"), print_screens::PurchaseJournal},
    {"actReportRemiseCSB19", "ReportRemiseCSB19", QT_TR_NOOP("Norme CSB19"), Remittance, Picture::RemiseBanque},
    {"actReportStatClient", "ReportStatClients", QT_TR_NOOP("Clients"), print_screens::CustomerStatistics},
    {"actReportStatFrn", "ReportStatFrns", QT_TR_NOOP("Fournisseurs"), print_screens::SupplierStatistics},
    {"actReportStatArticles", "ReportStatArticles", QT_TR_NOOP("Articles"), print_screens::ArticleStatistics},
    {"actReportDonneesArticleMouvements", "ReportDonneesArticleMouvements", QT_TR_NOOP("Mouvements de stock"), StockMove},
    {"actReportDonneesArticleTarifs", "ReportDonneesArticleTarifs", QT_TR_NOOP("Tarifs"), Article},
    {"actReportDonneesArticleBesoins", "ReportDonneesArticleBesoins", QT_TR_NOOP("Besoins"), print_screens::ArticleRequirements},
    {"actReportDonneesArticleEtiquettes", "ReportDonneesArticleEtiquettes", QT_TR_NOOP("Etiquettes"), print_screens::ArticleLabels},
    {"actReportDonneesArticleHistorique", "ReportDonneesArticleHistorique", QT_TR_NOOP("Historique"), print_screens::ArticleHistory},
    {"actReportDonneesFamilleArticle", "ReportDonneesFamilleArticle", QT_TR_NOOP("Familles d'articles"), ArticleFamily},
    {"actReportDonneesUnites", "ReportDonneesUnites", QT_TR_NOOP("Unités"), Unit},
    {"actReportDonneesLocalisation", "ReportDonneesLocalisation", QT_TR_NOOP("Localisations"), Location},
    {"actReportDonneesCivilite", "ReportDonneesCivilite", QT_TR_NOOP("Civilités"), Title},
    {"actReportDonneesRepresentant", "ReportDonneesRepresentant", QT_TR_NOOP("Représentant"), Representative},
    {"actReportDonneesFamilleClient", "ReportDonneesFamilleClient", QT_TR_NOOP("Familles clients/prospects"), CustomerFamily},
    {"actReportDonneesModeReg", "ReportDonneesModeReg", QT_TR_NOOP("Modes de règlement"), PaymentTerms},
    {"actReportDonneesBanque", "ReportDonneesBanque", QT_TR_NOOP("Banques"), Bank},
    {"actReportDonneesCP", "ReportDonneesCP", QT_TR_NOOP("Codes postaux"), PostCode},
    {"actReportDonneesDepartements", "ReportDonneesDepartements", QT_TR_NOOP("Départements"), Province},
    {"actReportDonneesPays", "ReportDonneesPays", QT_TR_NOOP("Les pays"), Country},
};
// clang-format on

} // namespace

std::span<const ScreenEntry> screenEntries()
{
    return Screens;
}

std::span<const ReportEntry> reportEntries()
{
    return Reports;
}
