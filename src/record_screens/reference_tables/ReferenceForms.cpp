#include "record_screens/reference_tables/ReferenceForms.h"

#include "business/company/ProductParameters.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "platform/Translation.h"
#include "record_screens/FormParts.h"
#include "screens/windows/ScreenRegistry.h"

using namespace Form;

namespace {

constexpr int BankAccountsFilter = 5;
constexpr int BankJournalsFilter = 3;

} // namespace

void TfrmNDFReference::CreateControls()
{
    TfrmNDForm::CreateControls();
    AddColumnsPage(columnsPage());
}

ColumnsPage TfrmNDFCP::columnsPage() const
{
    return {.notesColumn = "cpNotes",
            .excluded = {"cpID"},
            .lookups = {{"cppaID", "paPays"}, {"cpdpID", "dpDep"}}};
}

void TfrmNDFCP::CreateControls()
{
    TfrmNDFReference::CreateControls();
    AddLockedFields({"cpCode"});
}

QVariantList TfrmNDFCP::GetPrintParamValues() const
{
    const QVariant code = objectAs().field("cpCode").Value();
    return {code, code};
}

void TfrmNDFBqe::CreateControls()
{
    constexpr int Short = 6, AccountNumber = 14, Iban = 32;
    TfrmNDForm::CreateControls();
    for (const char *name : {"bqIBAN", "bqBIC"})
        objectAs().field(name).CharCase = ecUpperCase;
    addPage(Page{::tr("Détail"), field("bqID"), field("bqNom"),
                 field("bqPrincipale").caption(::tr("Banque principale"))});
    accountsPage_ =
        addPage(Page{::tr("Comptes"), accountingLookup("bqCompte", Screen::Account, BankAccountsFilter),
                     accountingLookup("bqJournal", Screen::Journal, BankJournalsFilter)});
    addPage(Page{::tr("Coordonnées Bancaires"),
                 Row{field("bqAgenceRIB").width(Short), field("bqGuichetRIB").width(Short)},
                 Row{field("bqCleRIB").width(Short), field("bqCpteRIB").width(AccountNumber)},
                 field("bqIBAN").width(Iban), field("bqBIC"),
                 Group{::tr("Norme CSB19"), field("bqSuffixe").caption(::tr("Sufijo"))}});
    AddNotesPage("bqNotes");
    showAccountsPage();
}

void TfrmNDFBqe::ApplyOptions()
{
    TfrmNDForm::ApplyOptions();
    if (accountsPage_)
        showAccountsPage();
}

void TfrmNDFBqe::showAccountsPage()
{
    pacForm->setTabVisible(pacForm->indexOf(accountsPage_), GetAppParamsVy().isOn("soModifCpte"));
}

void registerReferenceForms()
{
    RegisterNavigatorClass<TfrmNDFUnite, TfrmNDFDep, TfrmNDFFamA, TfrmNDFPays, TfrmNDFCP,
                           TfrmNDFLocalisationVy, TfrmNDFCiv, TfrmNDFFamilleClient, TfrmNDFFamilleFourn,
                           TfrmNDFBqe>();
}
