#include "report_models/Letterhead.h"

namespace Stationery {

namespace {

constexpr auto SenderScript = R"(hayLogotipo = GetDocAssocieImageName(Empresa['soLogo']) !== '';
provinciaPropia = Empresa['sopaID'] === 'ES' ? GetProvince(Empresa['soCP']) : '';
)";

constexpr auto AccountScript = R"(cuentaPropia = function () {
    const cuenta = con('IBAN ', GetIBAN(Banco['bqIBAN']).replace(/^IBAN\s*/, ''))
        || unir(' ', Banco['bqAgenceRIB'], Banco['bqGuichetRIB'], Banco['bqCleRIB'], Banco['bqCpteRIB']);
    return cuenta && unir('\n', cuenta, unir(' · ', Banco['bqNom'], con('BIC ', Banco['bqBIC'])));
};
)";

} // namespace

void letterhead(TEpReport &report, ReportBand &head, const QString &title, bool withAddressee)
{
    report.OnStart += SenderScript;
    auto &logo = put<TEpDBImage>(head, "Logotipo", {0, 0, 64, 22});
    logo.DataPipeline = "JITDossier";
    logo.DataField = "soLogo";
    logo.Center = false;

    // Without a logo the name takes its place.
    paragraph(head, "Rotulo", {0, 1, 88, 24}, "hayLogotipo ? '' : Empresa['soNom']", {15, Accent, true})
        .CollapseWhenEmpty = false;
    label(head, "Titulo", {90, 0, 86, 9}, title, Style{title.size() > 20 ? 17. : 21., Accent, true}.right());

    const Box room = withAddressee ? Box{0, Window.top, 88, Window.height} : Box{0, 26, 88, 22};
    const double top = withAddressee ? 4.5 : 0;
    TEpRegion &company = region(head, "Emisor", room);
    paragraph(company, "NombreDelEmisor", {0, top, 88, 4.8}, "Empresa['soNom']", Line.bold());
    paragraph(company, "SenasDelEmisor", {0, top + 4.8, 88, room.height - top - 4.8},
              "unir('\\n', unir(', ', Empresa['soAdresse1'], Empresa['soAdresse2']),\n"
              "    poblacion(Empresa['soCP'], Empresa['soVille'], provinciaPropia),\n"
              "    unir(' · ', con('NIF ', Empresa['soSIRET']), con('NIF-IVA ', Empresa['soNII'])),\n"
              "    unir(' · ', con('Tel. ', Empresa['soTel'] || Empresa['soMobile']), Empresa['soMail']), "
              "Empresa['soWeb'])");
}

void addressee(ReportBand &head, const QString &heading, const QString &name, const QString &address)
{
    TEpRegion &window = region(head, "Destinatario", Window);
    paragraph(window, "NombreDelDestinatario", {0, 4.5, Window.width, 4.8}, name, Line.bold());
    paragraph(window, "SenasDelDestinatario", {0, 9.3, Window.width, Window.height - 9.3}, address, Line);
    label(window, "TituloDelDestinatario", {0, 0, Window.width, 3.6}, heading, Heading);
}

QString addressScript(const QString &prefix, const QString &contactColumn)
{
    const QString attention =
        contactColumn.isEmpty() ? QString() : "con('A la atención de ', @" + contactColumn + "), ";
    return QString("unir('\\n', %2@%1Adr1, @%1Adr2,\n"
                   "    poblacion(@%1CP, @%1Ville, @dpDep),\n"
                   "    @%1paID === Empresa['sopaID'] ? '' : @%1Pays.toUpperCase())")
        .arg(prefix, attention);
}

ViewTable provinceOf(const QString &prefix)
{
    return {.TableName = "Departement",
            .Condition = QString("dpID = SUBSTRING(%1CP, 1, 2) AND %1paID = 'ES'").arg(prefix)};
}

void ownBank(TEpReport &report)
{
    ReportDataView &bank = view(report, "Banco", {{.TableName = "Banque"}},
                                "bqNom bqIBAN bqBIC bqAgenceRIB bqGuichetRIB bqCleRIB bqCpteRIB");
    calculate(bank, "Preferencia", "CASE WHEN bqPrincipale <> 0 THEN 0 ELSE 1 END", ViewField::Integer);
    bank.Order = {{"Preferencia"}, {"bqID", "Banque"}};
    report.OnStart += AccountScript;
}

} // namespace Stationery
