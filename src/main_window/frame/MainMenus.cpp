#include "main_window/frame/MainMenus.h"

#include "foundation/installation/PictureLibrary.h"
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
    {"actReportClientsListe", "ReportClientsListe", QT_TR_NOOP("Liste"), 20},
    {"actReportClientsEtiquettes", "ReportClientsEtiquettes", QT_TR_NOOP("Etiquettes"), 2005},
    {"actReportClientsCourriers", "ReportClientsCourriers", QT_TR_NOOP("Courriers"), 2006},
    {"actReportClientsEncours", "ReportClientsEncours", QT_TR_NOOP("Encours"), 2007},
    {"actReportClientsReleve", "ReportClientsReleve", QT_TR_NOOP("Relevés"), 2008},
    {"actReportClientsHisto", "ReportClientsHisto", QT_TR_NOOP("Historique"), 2009},
    {"actReportProspectsListe", "ReportProspectsListe", QT_TR_NOOP("Prospects"), 21, Picture::Prospect},
    {"actReportFrnsListe", "ReportFrnsListe", QT_TR_NOOP("Liste"), 22},
    {"actReportFrnsEtiquettes", "ReportFrnsEtiquettes", QT_TR_NOOP("Etiquettes"), 2010},
    {"actReportFrnsCourriers", "ReportFrnsCourriers", QT_TR_NOOP("Courriers"), 2011},
    {"actReportFrnsEncours", "ReportFrnsEncours", QT_TR_NOOP("Encours"), 2029},
    {"actReportFrnsReleve", "ReportFrnsReleve", QT_TR_NOOP("Relevés"), 2030},
    {"actReportFrnsHisto", "ReportFrnsHisto", QT_TR_NOOP("Historique"), 2028},
    {"actReportContactsClient", "ReportContactsClient", QT_TR_NOOP("Clients"), 26},
    {"actReportContactsProspect", "ReportContactsProspect", QT_TR_NOOP("Prospects"), 27},
    {"actReportContactsFournisseur", "ReportContactsFournisseur", QT_TR_NOOP("Fournisseurs"), 28},
    {"actReportPceVteDev", "ReportPceVteDev", QT_TR_NOOP("Devis"), 10},
    {"actReportPceVteCom", "ReportPceVteCom", QT_TR_NOOP("Commandes"), 39},
    {"actReportPceVteBL", "ReportPceVteBL", QT_TR_NOOP("Bons de livraison"), 41},
    {"actReportPceVteBR", "ReportPceVteBR", QT_TR_NOOP("Bons de retour"), 42},
    {"actReportPceVteFac", "ReportPceVteFac", QT_TR_NOOP("Factures"), 11},
    {"actReportPceVteFacRectif", "ReportPceVteFacRectif", QT_TR_NOOP("Factures rectificatives"), 63},
    {"actReportPceVteAvo", "ReportPceVteAvo", QT_TR_NOOP("Avoirs"), 12},
    {"actReportPceVteFacAc", "ReportPceVteFacAc", QT_TR_NOOP("Factures d'acompte"), 37},
    {"actReportPceVteAvoAc", "ReportPceVteAvoAc", QT_TR_NOOP("Avoirs d'acompte"), 38},
    {"actReportFactPerio", "ReportFactPerio", QT_TR_NOOP("Factures périodiques"), 61},
    {"actReportRelanceDevis", "ReportRelanceDevis", QT_TR_NOOP("Relance devis"), 2016},
    {"actReportPceVtePlanningLivr", "ReportPceVtePlanningLivr", QT_TR_NOOP("Planning des livraisons"), 2023},
    {"actReportPceAchDev", "ReportPceAchDev", QT_TR_NOOP("Demande de prix"), 52},
    {"actReportPceAchCom", "ReportPceAchCom", QT_TR_NOOP("Commandes"), 53},
    {"actReportPceAchBL", "ReportPceAchBL", QT_TR_NOOP("Bons de réception"), 54},
    {"actReportPceAchBR", "ReportPceAchBR", QT_TR_NOOP("Bons de retour"), 55},
    {"actReportPceAchFac", "ReportPceAchFac", QT_TR_NOOP("Factures"), 56},
    {"actReportPceAchFacRectif", "ReportPceAchFacRectif", QT_TR_NOOP("Factures rectificatives"), 64},
    {"actReportPceAchAvo", "ReportPceAchAvo", QT_TR_NOOP("Avoirs"), 57},
    {"actReportPceAchPlanningLivr", "ReportPceAchPlanningLivr", QT_TR_NOOP("Planning des réceptions"), 2024},
    {"actReportPceStkEnt", "ReportPceStkEnt", QT_TR_NOOP("Bons d'entrée"), 43},
    {"actReportPceStkSor", "ReportPceStkSor", QT_TR_NOOP("Bons de sortie"), 44},
    {"actReportFeuilleInventaire", "ReportFeuilleInventaire", QT_TR_NOOP("Feuille d'inventaire"), 2022},
    {"actReportDossierExpertDocs", "ReportDossierExpertDocs", QT_TR_NOOP("Documents"), 2018},
    {"actReportDossierExpertRglts", "ReportDossierExpertRglts", QT_TR_NOOP("Règlements"), 2019},
    {"actReportRegltClient", "ReportRgltClient", QT_TR_NOOP("Clients"), 32, Picture::Reglement},
    {"actReportRelance", "ReportRelance", QT_TR_NOOP("Relances"), 2012},
    {"actReportRegltFourn", "ReportRgltFourn", QT_TR_NOOP("Fournisseurs"), 33},
    {"actReportEcheancier", "ReportEcheancier", QT_TR_NOOP("Client"), 2000, Picture::Echeancier},
    {"actReportEcheancierFourn", "ReportEcheancierFourn", QT_TR_NOOP("Fournisseur"), 2001},
    {"actReportRemiseBancaire", "ReportRemBankClient", QT_TR_NOOP("Client"), 2020},
    {"actReportRemiseBancaireFourn", "ReportRemBankFourn", QT_TR_NOOP("Fournisseur"), 2026},
    {"actReportJournalVente", "ReportJournalVente", QT_TR_NOOP("Ventes"), 2013, Picture::PceVte},
    {"actReportJournalAchat", "ReportJournalAch", QT_TR_NOOP("Achats"), 2027},
    {"actReportRemiseCSB19", "ReportRemiseCSB19", QT_TR_NOOP("Norme CSB19"), 62, Picture::RemiseBanque},
    {"actReportStatClient", "ReportStatClients", QT_TR_NOOP("Clients"), 2014},
    {"actReportStatFrn", "ReportStatFrns", QT_TR_NOOP("Fournisseurs"), 2025},
    {"actReportStatArticles", "ReportStatArticles", QT_TR_NOOP("Articles"), 2015},
    {"actReportDonneesArticleMouvements", "ReportDonneesArticleMouvements", QT_TR_NOOP("Mouvements de stock"), 45},
    {"actReportDonneesArticleTarifs", "ReportDonneesArticleTarifs", QT_TR_NOOP("Tarifs"), 19},
    {"actReportDonneesArticleBesoins", "ReportDonneesArticleBesoins", QT_TR_NOOP("Besoins"), 2021},
    {"actReportDonneesArticleEtiquettes", "ReportDonneesArticleEtiquettes", QT_TR_NOOP("Etiquettes"), 2003},
    {"actReportDonneesArticleHistorique", "ReportDonneesArticleHistorique", QT_TR_NOOP("Historique"), 2004},
    {"actReportDonneesFamilleArticle", "ReportDonneesFamilleArticle", QT_TR_NOOP("Familles d'articles"), 16},
    {"actReportDonneesUnites", "ReportDonneesUnites", QT_TR_NOOP("Unités"), 15},
    {"actReportDonneesLocalisation", "ReportDonneesLocalisation", QT_TR_NOOP("Localisations"), 66},
    {"actReportDonneesCivilite", "ReportDonneesCivilite", QT_TR_NOOP("Civilités"), 24},
    {"actReportDonneesRepresentant", "ReportDonneesRepresentant", QT_TR_NOOP("Représentant"), 46},
    {"actReportDonneesFamilleClient", "ReportDonneesFamilleClient", QT_TR_NOOP("Familles clients/prospects"), 25},
    {"actReportDonneesModeReg", "ReportDonneesModeReg", QT_TR_NOOP("Modes de règlement"), 18},
    {"actReportDonneesBanque", "ReportDonneesBanque", QT_TR_NOOP("Banques"), 29},
    {"actReportDonneesCP", "ReportDonneesCP", QT_TR_NOOP("Codes postaux"), 13},
    {"actReportDonneesDepartements", "ReportDonneesDepartements", QT_TR_NOOP("Départements"), 14},
    {"actReportDonneesPays", "ReportDonneesPays", QT_TR_NOOP("Les pays"), 17},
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
