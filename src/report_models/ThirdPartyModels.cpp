// Customers, prospects, suppliers, contacts and representatives: lists, cards, labels and letters.

#include "printing/catalogue/PrintScreenTable.h"
#include "report_models/Letterhead.h"
#include "report_models/Models.h"
#include "report_models/Sheets.h"

using namespace Stationery;

namespace {

struct Parties {
    int screen;
    Side side;
    const char *listTitle;
    const char *cardTitle;
};

constexpr Parties AllParties[] = {
    {RecordType::Customer, Sales, "Clientes", "Ficha de cliente"},
    {RecordType::Prospect, Sales, "Clientes potenciales", "Ficha de cliente potencial"},
    {print_screens::AllThirdParties, Sales, "Clientes y clientes potenciales", "Ficha de cliente"},
    {RecordType::Supplier, Purchases, "Proveedores", "Ficha de proveedor"},
};

Cell phone(const QString &fixed, const QString &mobile)
{
    return text("Teléfono", QString("COALESCE(NULLIF(%1, ''), %2)").arg(fixed, mobile), 27);
}

Cell address(const QString &caption, const QString &prefix)
{
    return script(caption,
                  QString("unir('\\n', @%1Adr1, @%1Adr2, unir(' ', @%1CP, @%1Ville), @%1Pays)").arg(prefix));
}

void describePartyList(TEpReport &report, const Parties &parties)
{
    QList<Cell> cells{partyCode("clID"),        text("Nombre", "clNom"),
                      line("NIF", "clCIF", 23), text("Población", spaced({"clCP", "clVille"}), 42),
                      phone("clTel", "clMob"),  text("Correo electrónico", "clMail", 54)};
    if (parties.screen == print_screens::AllThirdParties)
        cells << words("Tipo", "clType", 27);
    else if (parties.screen != RecordType::Prospect)
        cells << money("Saldo", "clSolde").summed();
    describeList(report, parties.listTitle,
                 {{Rows(report, "Terceros", parties.side, {from("Client")}, "clID"), cells}}, WidePageWidth);
}

void describePartyCard(TEpReport &report, const Parties &parties)
{
    const Side side = parties.side;
    QList tables{from("Client"), maybe("FamCli", "fcID", "clfcID"), maybe("ModeReg", "mrID", "clmrID")};
    QList terms{text("Familia", "fcLib"), text("Forma de pago", "mrLibelle"),
                quantity("Descuento (%)", "clRemise").sparse(),
                quantity("Pronto pago (%)", "clDPP").sparse()};
    QList taxes{line("NIF", "clCIF"), line("NIF-IVA", "clNII"), words("Régimen de IVA", "clTypeCompta"),
                line("Cuenta contable", "clCompte")};
    if (side.isSales) {
        tables << maybe("Representant", "rpID", "clrpID");
        terms << text("Representante", "rpNom") << words("Tipo", "clType");
        taxes << line("Recargo de equiv.", "clRE");
    } else {
        terms << count("Días de entrega", "foDelais").sparse();
    }
    const Rows party(report, "Terceros", side, tables, "clID");
    Rows contacts(report, "Contactos", side, {from("Contact")}, "coNom");
    contacts.where("coType", ViewCriterion::InList, side.word("C,P", "F"))
        .detailOf(party, "coTiersID", "clID");

    describeCards(
        report, parties.cardTitle,
        {.rows = party,
         .key = "clID",
         .name = "@clNom",
         .sections = {{"Señas",
                       {address("Dirección", "cl"), address("Dirección de entrega", "clLivr"),
                        text("Teléfono", "clTel"), text("Móvil", "clMob"),
                        text("Correo electrónico", "clMail"), text("Fax", "clFax"), text("Web", "clWeb"),
                        text("Tratamiento", "clCivilite")}},
                      {"Datos fiscales", taxes},
                      {"Condiciones", terms},
                      {"Banco y saldo",
                       {text("Banco", "clNomBnq"),
                        script("Cuenta",
                               "GetIBAN(@clIBAN) || unir(' ', @clAgence, @clGuichet, @clCleRIB, @clCpteRIB)"),
                        money("Saldo", "clSolde"), money("Riesgo máximo", "clEncoursM").sparse()}}},
         .notes = "clNotesC",
         .tables = {{.rows = contacts,
                     .cells = {text("Nombre", "coNom"), text("Cargo", "coFonction", 40),
                               phone("coTel", "coMob"), text("Correo electrónico", "coMail", 56)},
                     .heading = "Contactos",
                     .total = {}}}});
}

void describeLabels(TEpReport &report, Side side)
{
    const Rows parties = addressees(report, side);
    ReportBand &sticker = labelSheet(report, parties);
    // One text, so that a long name takes its room from the foot and no label ever grows.
    TEpMemo &lines = paragraph(sticker, "Senas", LabelRoom,
                               parties.script("unir('\\n', @clNom, " + addressScript("cl", {}) + ')'));
    lines.OnPrint += "\nconst lineas = this.Text.split('\\n').reduce((suma, linea) => suma + "
                     "Math.ceil(linea.length / 30), 0);"
                     "\nthis.Font.Size = lineas > 9 ? 6 : lineas > 6 ? 7.5 : 9.5;";
    lines.Stretch = lines.CollapseWhenEmpty = false;
}

void describeLetter(TEpReport &report, Side side)
{
    Letter letter(report, {}, addressees(report, side));
    letter.say("Saludo", "Estimados señores:");
    letter.say("Texto", side.word("Les escribimos para agradecerles la confianza que depositan en nosotros.",
                                  "Les escribimos para agradecerles su colaboración.") +
                            "\n\nQuedamos a su disposición para cualquier consulta.");
    letter.sign();
}

/// A customer and a supplier may have the same code.
Rows contactRows(TEpReport &report)
{
    return {report,
            "Contactos",
            Sales,
            {from("Contact"), maybe("Client", "clID", "coTiersID", "coType <> 'F'"),
             maybe("Fournisseur", "foID", "coTiersID", "coType = 'F'")},
            "coID"};
}

void describeContactList(TEpReport &report)
{
    describeList(report, "Contactos",
                 {{contactRows(report),
                   {text("Código", "coID", 18), text("Nombre", "coNom"), text("Cargo", "coFonction", 34),
                    text("Empresa", "COALESCE(clNom, foNom)", 56), words("Tipo", "coType", 27),
                    phone("coTel", "coMob"), text("Correo electrónico", "coMail", 56)}}},
                 WidePageWidth);
}

void describeContactCard(TEpReport &report)
{
    describeCards(report, "Ficha de contacto",
                  {.rows = contactRows(report),
                   .key = "coID",
                   .name = "unir(' ', @coCivilite, @coNom)",
                   .sections = {{"Empresa",
                                 {text("Empresa", "COALESCE(clNom, foNom)"), words("Tipo", "coType"),
                                  text("Cargo", "coFonction")}},
                                {"Señas",
                                 {address("Dirección", "co"), text("Correo electrónico", "coMail"),
                                  text("Teléfono", "coTel"), text("Móvil", "coMob"), text("Fax", "coFax")}}},
                   .notes = "coNotesC"});
}

Rows salesOf(TEpReport &report, const Rows &representatives, const QString &order)
{
    return Rows(report, "Ventas", Sales, {from("PceVenEnt")}, order)
        .where("veType", ViewCriterion::InList, "{turnover}")
        .detailOf(representatives, "verpID", "rpID");
}

void describeRepresentativeList(TEpReport &report)
{
    const Rows representatives(report, "Representantes", Sales, {from("Representant")}, "rpID");
    const Rows sales = salesOf(report, representatives, {});
    describeList(report, "Representantes",
                 {{representatives,
                   {partyCode("rpID"), text("Nombre", "rpNom"), phone("rpTel", "rpTelPo"),
                    quantity("% com.", "rpTauxCom", 16), count("Facturas", "COUNT(veID)").of(sales).summed(),
                    money("Ventas", "SUM(veMontHTNet)").of(sales).summed(),
                    money("Margen", "SUM(veMargeHT)").of(sales).summed()}}});
}

void describeRepresentativeCard(TEpReport &report)
{
    const Rows representatives(report, "Representantes", Sales, {from("Representant")}, "rpID");
    describeCards(report, "Ficha de representante",
                  {.rows = representatives,
                   .key = "rpID",
                   .name = "@rpNom",
                   .sections = {{"Señas",
                                 {script("Dirección",
                                         "unir('\\n', @rpAdresse1, @rpAdresse2, unir(' ', @rpCp, @rpVille))"),
                                  text("Correo electrónico", "rpMail"), text("Teléfono", "rpTel"),
                                  text("Móvil", "rpTelPo")}},
                                {"Condiciones",
                                 {line("NIF", "rpCIF"), quantity("Comisión (%)", "rpTauxCom"),
                                  quantity("IRPF (%)", "rpTauxIRPF").sparse()}}},
                   .notes = "rpNotesC",
                   .tables = {{.rows = salesOf(report, representatives, "veDate veNumero"),
                               .cells = {date("Fecha", "veDate"), documentNumber(), line("Cliente", "veNom"),
                                         money("Ventas", "veMontHTNet").summed(),
                                         money("Margen", "veMargeHT").summed()},
                               .heading = "Ventas, sin impuestos"}}});
}

} // namespace

QList<ShippedModel> thirdPartyModels()
{
    using namespace print_screens;
    // The four screens of contacts share one folder.
    QList<ShippedModel> models{
        {RecordType::Contact, ListModel, describeContactList},
        {RecordType::Contact, CardModel, describeContactCard},
        {RecordType::Representative, ListModel, describeRepresentativeList},
        {RecordType::Representative, CardModel, describeRepresentativeCard},
        {CustomerLabels, "Etiquetas de 70 x 37 mm", describing(describeLabels, Sales)},
        {SupplierLabels, "Etiquetas de 70 x 37 mm", describing(describeLabels, Purchases)},
        {CustomerLetters, "Carta", describing(describeLetter, Sales)},
        {SupplierLetters, "Carta", describing(describeLetter, Purchases)},
    };
    for (const Parties &parties : AllParties)
        models << ShippedModel{parties.screen, ListModel, describing(describePartyList, parties)}
               << ShippedModel{parties.screen, CardModel, describing(describePartyCard, parties)};
    return models;
}
