// The small tables, the users and the log of events.

#include "printing/catalogue/PrintScreenTable.h"
#include "report_models/Models.h"
#include "report_models/Sheets.h"

using namespace Stationery;

namespace {

struct Reference {
    int screen;
    QString title;
    QList<ViewTable> tables;
    QString order;
    QList<Cell> cells;
};

Cell code(const QString &column)
{
    return line("Código", column, 22);
}

QList<Reference> references()
{
    using namespace RecordType;
    // clang-format off
    return {
        {PostCode, "Códigos postales", {from("CodePost"), maybe("Departement", "dpID", "cpdpID"), maybe("Pays", "paID", "cppaID")}, "cpID",
         {code("cpCode"), text("Población", "cpVille"), text("Provincia", "dpDep", 46), text("País", "paPays", 36)}},
        {Province, "Provincias", {from("Departement"), maybe("Pays", "paID", "dppaID")}, "dpID",
         {code("dpID"), text("Provincia", "dpDep"), line("Prefijo", "dpIndic", 22).as("0").sparse(), text("País", "paPays", 50)}},
        {Country, "Países", {from("Pays")}, "paID", {code("paID"), text("País", "paPays")}},
        {Unit, "Unidades", {from("Unite")}, "unID", {code("unID"), text("Unidad", "unLib"), count("Decimales", "unDecimal", 22)}},
        {Title, "Tratamientos", {from("Civilite")}, "ciID", {code("ciID"), text("Tratamiento", "ciLibelle")}},
        {Location, "Ubicaciones", {from("Localisation")}, "loID", {code("loID"), text("Ubicación", "loLib")}},
        {ArticleFamily, "Familias de artículos", {from("FamArt"), maybe("Article", "arfaID", "faID")}, "faID",
         {code("faID"), text("Familia", "faLib"), line("Control de stock", "faSuiviStk", 42), count("Artículos", "COUNT(arID)", 22)}},
        {CustomerFamily, "Familias de clientes", {from("FamCli"), maybe("Client", "clfcID", "fcID")}, "fcID",
         {code("fcID"), text("Familia", "fcLib"), count("Clientes", "COUNT(clID)")}},
        {SupplierFamily, "Familias de proveedores", {from("FamFour"), maybe("Fournisseur", "foffID", "ffID")}, "ffID",
         {code("ffID"), text("Familia", "ffLib"), count("Proveedores", "COUNT(foID)", 26)}},
        {PaymentTerms, "Formas de pago", {from("ModeReg"), maybe("ModeRegEch", "memrID", "mrID")}, "mrID",
         {code("mrID"), text("Forma de pago", "mrLibelle"), count("Plazos", "COUNT(meID)"),
          count("Días al primero", "MIN(meNbrJ)", 29), count("Días al último", "MAX(meNbrJ)", 27)}},
        {Bank, "Bancos", {from("Banque")}, "bqID",
         {line("Código", "bqID", 16), text("Nombre", "bqNom"), script("Cuenta", BankAccount, 58), line("BIC", "bqBIC", 27), line("Principal", "bqPrincipale", 19)}},
        {ProductUser, "Usuarios", {from("Utilisat"), maybe("UtilGrou", "ugID", "utugID")}, "utID",
         {code("utID"), text("Nombre", "utNom"), text("Grupo", "ugNom", 56), line("Bloqueado", "utBloque", 23)}},
        {Event, "Registro de eventos", {from("Log")}, "leDate leID",
         {line("Fecha y hora", "leDate", 33), words("Tipo", "leType", 36), text("Descripción", "leDescription")}},
    };
    // clang-format on
}

void describeReference(TEpReport &report, const Reference &reference)
{
    describeList(report, reference.title,
                 {{Rows(report, "Registros", Sales, reference.tables, reference.order), reference.cells}});
}

void describeBankCard(TEpReport &report)
{
    describeCards(
        report, "Ficha de banco",
        {.rows = Rows(report, "Bancos", Sales, {from("Banque")}, "bqID"),
         .key = "bqID",
         .name = "@bqNom",
         .sections = {{"Cuenta",
                       {script("Cuenta", BankAccount), line("BIC", "bqBIC"),
                        line("Banco principal", "bqPrincipale"), line("Sufijo de remesas", "bqSuffixe")}},
                      {"Contabilidad", {line("Cuenta contable", "bqCompte"), line("Diario", "bqJournal")}}},
         .notes = "bqNotesC"});
}

void describeTermsCard(TEpReport &report)
{
    const Rows terms(report, "Formas", Sales, {from("ModeReg")}, "mrID");
    Rows instalments(report, "Plazos", Sales, {from("ModeRegEch")}, "meNbrJ meID");
    describeCards(report, "Ficha de forma de pago",
                  {.rows = terms,
                   .key = "mrID",
                   .name = "@mrLibelle",
                   .sections = {},
                   .notes = "mrNotesC",
                   .tables = {{.rows = instalments.detailOf(terms, "memrID", "mrID"),
                               .cells = {words("Medio de pago", "meMoyenPmnt"),
                                         script("Vencimiento", "GetPaiementLe(@meModePmnt)", 56),
                                         count("Días", "meNbrJ"), count("Día del mes", "meJour", 24).sparse(),
                                         quantity("Porcentaje", "mePercent", 24).summed()},
                               .heading = "Plazos"}}});
}

} // namespace

QList<ShippedModel> referenceModels()
{
    QList<ShippedModel> models{{RecordType::Bank, CardModel, describeBankCard},
                               {RecordType::PaymentTerms, CardModel, describeTermsCard}};
    for (const Reference &reference : references())
        models << ShippedModel{reference.screen, ListModel, describing(describeReference, reference)};
    return models;
}
