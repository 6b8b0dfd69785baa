#include "documents/restocking/RestockingNeeds.h"

#include "business/RecordTypes.h"
#include "documents/arithmetic/Quantities.h"
#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"

namespace {

/// A statement whose conditions grow.
struct Selection {
    QString sql;
    QVariantList values;

    void restrict(const QString &column, const CodeRange &range)
    {
        for (const auto &[comparison, bound] : {std::pair(">=", range.first), std::pair("<=", range.last)}) {
            if (!bound.isEmpty()) {
                sql += QString(" AND %1%2?").arg(column, comparison);
                values << bound;
            }
        }
    }
    Rows ofArticles(const RestockingSettings &settings, const QString &order)
    {
        restrict("arID", settings.articles);
        restrict("arfaID", settings.families);
        return GetAppDatabase().query(sql + " ORDER BY " + order, values);
    }
};

/// Coefficients are kept as texts, which anything may have been imported into.
double coefficient(const QString &stored)
{
    const double number = convertValue<double>(stored).value_or(0);
    return number > 0 ? number : 1;
}

TReapproListElements belowMinimum(const RestockingSettings &settings)
{
    const bool realStock = settings.basis == RestockingSettings::RealStock;
    const QString stock = realStock ? "COALESCE(sdStkReel,0)" : "COALESCE(sdStkVirtuel,0)",
                  no = SQLBoolToStr(false);
    // Of an inactive article only what customers have ordered is bought. The virtual stock has deducted that.
    const QString usual = "COALESCE(sdStkMini,0)-" + stock,
                  ofInactive = (realStock ? "sdQteComCli-" : "0-") + stock,
                  lack = "CASE WHEN arSommeil<>" + no + " THEN " + ofInactive + " ELSE " + usual + " END";
    // The first condition spares the look at the article of each depot that lacks nothing.
    Selection depots{"SELECT arID," + lack +
                         ",arUniteCoAc FROM StockDepots JOIN Article ON arID=sdarID WHERE (" + usual +
                         ">0 OR (sdQteComCli>0 AND " + ofInactive + ">0)) AND " + lack +
                         ">0 AND arSuiviStk<>? AND (arSommeil=" + no + " OR sdQteComCli>0)",
                     {false}};

    TReapproListElements elements;
    for (Rows row = depots.ofArticles(settings, "sdarID,sddeID"); row.next();)
        elements.append({row.text(0), row.real(1) / coefficient(row.text(2))});
    return elements;
}

TReapproListElements askedForByCustomers(const RestockingSettings &settings)
{
    struct Demand {
        QString article;
        double saleCoefficient;
        double purchaseCoefficient;
        int decimals;
        double needed = 0;
    };
    Selection lines{"SELECT arID,vlLibCom,vlQte,arUniteCoVe,arUniteCoAc,unDecimal FROM PceVenEnt "
                    "JOIN PceVenLig ON vlveID=veID JOIN Article ON arID=vlarID "
                    "LEFT JOIN Unite ON unID=arUniteVe WHERE veType IN (?,?) AND vlQte>0",
                    {DocType::SalesQuote, DocType::SalesOrder}};
    lines.restrict("veNumero", settings.documents);

    QList<Demand> demands;
    QHash<std::pair<QString, QString>, qsizetype> placeByArticleAndLabel;
    for (Rows row = lines.ofArticles(settings, "veNumero,veID,vlOrdre"); row.next();) {
        const std::pair name(row.text(0), row.text(1));
        if (!placeByArticleAndLabel.contains(name)) {
            placeByArticleAndLabel[name] = demands.size();
            demands.append(
                {name.first, coefficient(row.text(3)), coefficient(row.text(4)), int(row.integer(5))});
        }
        demands[placeByArticleAndLabel[name]].needed += row.real(2);
    }

    TReapproListElements elements;
    for (const Demand &demand : std::as_const(demands)) {
        const double inStockUnits = roundQuantityUp(demand.needed / demand.saleCoefficient, demand.decimals);
        elements.append({demand.article, inStockUnits / demand.purchaseCoefficient});
    }
    return elements;
}

} // namespace

TReapproListElements elementsToOrder(const RestockingSettings &settings)
{
    TReapproListElements elements = settings.basis == RestockingSettings::SalesDocuments
                                        ? askedForByCustomers(settings)
                                        : belowMinimum(settings);
    elements.removeIf(
        [](const TReapproListElement &element) { return roundQuantityUp(element.quantity, 0) <= 0; });
    return elements;
}

bool boundsQuotesOrOrders(const CodeRange &numbers)
{
    return !isNothing(
        GetAppDatabase().value("SELECT a.veType FROM PceVenEnt a JOIN PceVenEnt b ON b.veType=a.veType "
                               "WHERE a.veType IN (?,?) AND a.veNumero=? AND b.veNumero=?",
                               {DocType::SalesQuote, DocType::SalesOrder, numbers.first, numbers.last}));
}
