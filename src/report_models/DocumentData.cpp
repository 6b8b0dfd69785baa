// The data views of the documents.

#include "report_models/DocumentModel.h"

#include "report_models/Letterhead.h"

using namespace Stationery;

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
        return ViewTable{.TableName = named(table),
                         .Fields = named(key),
                         .JoinTable = named("PceVenEnt"),
                         .JoinFields = named(link)};
    };
    QList<ViewTable> tables{{.TableName = named("PceVenEnt")}};
    QString columns = "veID veNumero veDate ";
    if (isStock()) {
        tables << joined("Depots", "deID", "sedeID");
        columns += "deNom";
    } else {
        ViewTable province = provinceOf("ve");
        province.Condition = named(province.Condition);
        tables << joined("Client", "clID", "veTiersID") << joined("ModeReg", "mrID", "vemrID") << province;
        columns +=
            "veTiersID veNom veContact veAdr1 veAdr2 veCP veVille vepaID vePays veReference veDateLivr "
            "veLivrContact veLivrAdr1 veLivrAdr2 veLivrCP veLivrVille veIDFactRect veIDPrec "
            "veMontHT veRemise veRemiseHT veDPP veDPPHT vePortHT veMontHTNet veTVA veIRPF veIRPFMt "
            "veMontTTC veNetPayer clCIF clNII clTypeCompta clIBAN clCpteRIB mrLibelle dpDep " +
            overVatPositions("vetvID{n} veTxTva{n} veMontHT{n} veMontTVA{n} ", {});
    }
    if (isSales())
        columns += "veValidite " + overVatPositions("veTxRE{n} veMontRE{n} ", {});

    ReportDataView &document = view(report_, "Documento", tables, named(columns));
    document.Order = {{named("veNumero"), named("PceVenEnt")}};
    report_.DataPipeline = document.objectName();
    if (isStock())
        return;

    // The taxes of a reverse-charge position are shown, but not charged.
    const auto charged = [this](const QString &tax) {
        return overVatPositions("CASE WHEN veTvaDom{n} <> 0 THEN 0 ELSE COALESCE(" + tax + "{n}, 0) END",
                                " + ");
    };
    calculate(document, "IvaCobrado", charged("veMontTVA"));
    calculate(document, "RecargoCobrado", isSales() ? charged("veMontRE") : "0");
    calculate(document, "TiposInvertidos",
              overVatPositions("CASE WHEN veTvaDom{n} <> 0 THEN 1 ELSE 0 END", " + "), ViewField::Integer);
    calculate(document, "TiposDeIva", overVatPositions("CASE WHEN veMontHT{n} <> 0 THEN 1 ELSE 0 END", " + "),
              ViewField::Integer);
    calculate(document, "MenosDescuento", named("0 - veRemiseHT"));
    calculate(document, "MenosProntoPago", named("0 - veDPPHT"));
    calculate(document, "MenosRetencion", named("0 - veIRPFMt"));
    calculate(document, "MenosAnticipos", named("0 - COALESCE(veAcompte, 0) - COALESCE(veAcomptePr, 0)"));
}

void DocumentModel::addLineViews()
{
    const auto ofLines = [this](const QString &name, const QString &columns) -> ReportDataView & {
        ReportDataView &lines =
            view(report_, name, {{.TableName = named("PceVenLig")}}, named("vlveID " + columns));
        lines.Master = "Documento";
        lines.Links = {{named("vlveID"), named("veID")}};
        return lines;
    };
    // A supplier knows the article by his own code.
    const QString code =
        kind_.family == DocFamily::Purchases ? "COALESCE(NULLIF(alRefFrn, ''), alarID)" : named("vlarID");

    ReportDataView &lines = ofLines("Lineas", "vlType vlLibCom vlQte vlUnite vlMontHT " + priceColumn() +
                                                  (isStock() ? "" : " vlRemise vltvID"));
    calculate(lines, "CodigoDelArticulo", code, ViewField::Text);
    calculate(lines, "ImporteSumable", named("CASE WHEN vlType = 'A' THEN vlMontHT ELSE 0 END"));
    lines.Order = {{named("vlOrdre"), named("PceVenLig")}};

    ReportDataView &used = ofLines("ColumnasUsadas", {});
    calculate(used, "Codigos", "COUNT(NULLIF(" + code + ", ''))", ViewField::Integer);
    calculate(used, "Unidades", named("COUNT(NULLIF(vlUnite, ''))"), ViewField::Integer);
    if (isStock())
        calculate(used, "Importes", named("COUNT(NULLIF(vlMontHT, 0))"), ViewField::Integer);
    else
        calculate(used, "Descuentos", named("COUNT(NULLIF(vlRemise, 0))"), ViewField::Integer);
    used.Criteria = {{named("PceVenLig"), named("vlType"), ViewCriterion::Equal, "A"}};
}

void DocumentModel::addPaymentViews()
{
    ReportDataView &dueDates =
        view(report_, "Vencimientos", {{.TableName = "Echeance"}}, "ehIDDoc ehDate ehMontant ehTypePaie");
    dueDates.Criteria = {{"Echeance", "ehType", ViewCriterion::Equal, !isSales()}};
    dueDates.Order = {{"ehDate", "Echeance"}, {"ehID", "Echeance"}};
    dueDates.Master = "Documento";
    dueDates.Links = {{"ehIDDoc", named("veID")}};
    if (isSales())
        ownBank(report_);
}

void DocumentModel::addRelatedViews()
{
    const auto related = [this](const QString &name, const QString &link, const QString &masterLink,
                                const QString &columns, const QString &types) {
        ReportDataView &others =
            view(report_, name, {{.TableName = named("PceVenEnt"), .Unrestricted = true}},
                 named(link + " veNumero veDate " + columns));
        others.Criteria = {{named("PceVenEnt"), named("veType"), ViewCriterion::InList, types}};
        others.Order = {{named("veDate"), named("PceVenEnt")}, {named("veNumero"), named("PceVenEnt")}};
        others.Master = "Documento";
        others.Links = {{named(link), named(masterLink)}};
    };
    const QString invoices = typeList(kind_.family, &DocumentKind::isInvoice);

    if (takesDeposits())
        related("Anticipos", kind_.depositLink, "veID", "veMontHTNet veTVA",
                typeList(kind_.family, &DocumentKind::isDeposit));
    if (kind_.is(DocRole::Corrective))
        related("Rectificada", "veIDFactRect", "veID", {}, invoices);
    if (kind_.is(DocRole::CreditNote))
        related("Rectificada", "veID", "veIDPrec", {}, invoices);
}
