// The data views of the documents.

#include "report_models/DocumentModel.h"

#include "report_models/Letterhead.h"

using namespace Stationery;

QString DocumentModel::named(QString text) const
{
    return text.replace("{h}", tables_.headerPrefix)
        .replace("{l}", tables_.linePrefix)
        .replace("{t}", isSales() ? "cl" : "fo");
}

QString DocumentModel::overVatPositions(const QString &text, const QString &separator) const
{
    QStringList parts;
    for (int position = 0; position < VatPositions; ++position)
        parts << named(text).replace("{n}", QString::number(position));
    return parts.join(separator);
}

void DocumentModel::addDocumentView()
{
    const auto joined = [this](const char *table, const char *key, const char *link) {
        return ViewTable{
            .TableName = table, .Fields = named(key), .JoinTable = tables_.header, .JoinFields = named(link)};
    };
    QList<ViewTable> tables{{.TableName = tables_.header}};
    QString columns = "{h}ID {h}Numero {h}Date ";
    if (isStock()) {
        tables << joined("Depots", "deID", "sedeID");
        columns += "deNom";
    } else {
        tables << joined(isSales() ? "Client" : "Fournisseur", "{t}ID", "{h}TiersID")
               << joined("ModeReg", "mrID", "{h}mrID") << provinceOf(tables_.headerPrefix);
        columns +=
            "{h}TiersID {h}Nom {h}Contact {h}Adr1 {h}Adr2 {h}CP {h}Ville {h}paID {h}Pays {h}Reference "
            "{h}DateLivr "
            "{h}LivrContact {h}LivrAdr1 {h}LivrAdr2 {h}LivrCP {h}LivrVille {h}IDFactRect {h}IDPrec "
            "{h}MontHT {h}Remise {h}RemiseHT {h}DPP {h}DPPHT {h}PortHT {h}MontHTNet {h}TVA {h}IRPF {h}IRPFMt "
            "{h}MontTTC {h}NetPayer {t}CIF {t}NII {t}TypeCompta {t}IBAN {t}CpteRIB mrLibelle dpDep " +
            overVatPositions("{h}tvID{n} {h}TxTva{n} {h}MontHT{n} {h}MontTVA{n} ", {});
    }
    if (isSales())
        columns += "veValidite " + overVatPositions("veTxRE{n} veMontRE{n} ", {});

    ReportDataView &document = view(report_, "Documento", tables, named(columns));
    document.Order = {{named("{h}Numero"), tables_.header}};
    report_.DataPipeline = document.objectName();
    if (isStock())
        return;

    // The taxes of a reverse-charge position are shown, but not charged.
    const auto charged = [this](const QString &tax) {
        return overVatPositions("CASE WHEN {h}TvaDom{n} <> 0 THEN 0 ELSE COALESCE(" + tax + "{n}, 0) END",
                                " + ");
    };
    calculate(document, "IvaCobrado", charged("{h}MontTVA"));
    calculate(document, "RecargoCobrado", isSales() ? charged("veMontRE") : "0");
    calculate(document, "TiposInvertidos",
              overVatPositions("CASE WHEN {h}TvaDom{n} <> 0 THEN 1 ELSE 0 END", " + "), ViewField::Integer);
    calculate(document, "TiposDeIva",
              overVatPositions("CASE WHEN {h}MontHT{n} <> 0 THEN 1 ELSE 0 END", " + "), ViewField::Integer);
    calculate(document, "MenosDescuento", named("0 - {h}RemiseHT"));
    calculate(document, "MenosProntoPago", named("0 - {h}DPPHT"));
    calculate(document, "MenosRetencion", named("0 - {h}IRPFMt"));
    calculate(document, "MenosAnticipos", named("0 - COALESCE({h}Acompte, 0) - COALESCE({h}AcomptePr, 0)"));
}

void DocumentModel::addLineViews()
{
    const auto ofLines = [this](const QString &name, const QString &columns) -> ReportDataView & {
        ReportDataView &lines =
            view(report_, name, {{.TableName = tables_.lines}}, named("{l}{h}ID " + columns));
        lines.Master = "Documento";
        lines.Links = {{named("{l}{h}ID"), named("{h}ID")}};
        return lines;
    };
    // A supplier knows the article by his own code.
    const QString code =
        kind_.family == DocFamily::Purchases ? "COALESCE(NULLIF(alRefFrn, ''), alarID)" : named("{l}arID");

    ReportDataView &lines =
        ofLines("Lineas", QString("{l}Type {l}LibCom {l}Qte {l}Unite {l}MontHT ") +
                              (isSales() ? "vlPV " : "{l}PA ") + (isStock() ? "" : "{l}Remise {l}tvID"));
    calculate(lines, "CodigoDelArticulo", code, ViewField::Text);
    calculate(lines, "ImporteSumable", named("CASE WHEN {l}Type = 'A' THEN {l}MontHT ELSE 0 END"));
    lines.Order = {{named("{l}Ordre"), tables_.lines}};

    ReportDataView &used = ofLines("ColumnasUsadas", {});
    calculate(used, "Codigos", "COUNT(NULLIF(" + code + ", ''))", ViewField::Integer);
    calculate(used, "Unidades", named("COUNT(NULLIF({l}Unite, ''))"), ViewField::Integer);
    if (isStock())
        calculate(used, "Importes", named("COUNT(NULLIF({l}MontHT, 0))"), ViewField::Integer);
    else
        calculate(used, "Descuentos", named("COUNT(NULLIF({l}Remise, 0))"), ViewField::Integer);
    used.Criteria = {{tables_.lines, named("{l}Type"), ViewCriterion::Equal, "A"}};
}

void DocumentModel::addPaymentViews()
{
    ReportDataView &dueDates =
        view(report_, "Vencimientos", {{.TableName = "Echeance"}}, "ehIDDoc ehDate ehMontant ehTypePaie");
    dueDates.Criteria = {{"Echeance", "ehType", ViewCriterion::Equal, !isSales()}};
    dueDates.Order = {{"ehDate", "Echeance"}, {"ehID", "Echeance"}};
    dueDates.Master = "Documento";
    dueDates.Links = {{"ehIDDoc", named("{h}ID")}};
    if (isSales())
        ownBank(report_);
}

void DocumentModel::addRelatedViews()
{
    const auto related = [this](const QString &name, const QString &link, const QString &masterLink,
                                const QString &columns, const QString &types) {
        ReportDataView &others = view(report_, name, {{.TableName = tables_.header, .Unrestricted = true}},
                                      named(link + " {h}Numero {h}Date " + columns));
        others.Criteria = {{tables_.header, named("{h}Type"), ViewCriterion::InList, types}};
        others.Order = {{named("{h}Date"), tables_.header}, {named("{h}Numero"), tables_.header}};
        others.Master = "Documento";
        others.Links = {{named(link), named(masterLink)}};
    };
    const QString invoices = typeList(kind_.family, &DocumentKind::isInvoice);

    if (takesDeposits())
        related("Anticipos", kind_.depositLink, "{h}ID", "veMontHTNet veTVA",
                typeList(kind_.family, &DocumentKind::isDeposit));
    if (kind_.is(DocRole::Corrective))
        related("Rectificada", "{h}IDFactRect", "{h}ID", {}, invoices);
    if (kind_.is(DocRole::CreditNote))
        related("Rectificada", "{h}ID", "{h}IDPrec", {}, invoices);
}
