#include "documents/statistics/History.h"

#include "business/company/ProductParameters.h"
#include "documents/DocumentKinds.h"
#include "documents/statistics/Statistics.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/data_sets/ListQuery.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/ValueTools.h"
#include "settlements/TradeSide.h"

namespace {

/// Written for sales; `query` turns it to its side.
class HistoryStatement {
public:
    HistoryStatement(const TradeSide &side, const HistoryCriteria &criteria)
        : side_(side), criteria_(criteria), filter_(criteria.filter)
    {
    }

    ListQuery query() const
    {
        ListQuery query{.statement = {}, .columns = columns(), .keyColumn = 0, .fetchByKey = true};
        query.from = "FROM " + sql(tables());
        query.condition = sql(conditions().join(" AND "));
        query.order = {{.expression = sql("veDate"), .descending = true},
                       {.expression = sql("veID"), .descending = true}};
        if (criteria_.detailed)
            query.order.append({.expression = sql("vlOrdre")});

        QStringList selected;
        for (ListQuery::Column &column : query.columns) {
            column.expression = sql(column.expression);
            selected << column.expression + " AS " + column.name;
        }
        query.statement = "SELECT " + selected.join(", ") + ' ' + query.from + " WHERE " + query.condition +
                          " ORDER BY " + orderList(query.order);
        return query;
    }

private:
    QString sql(const QString &text) const { return side_.sql(text); }

    /// The key comes first.
    QList<ListQuery::Column> columns() const
    {
        QList<ListQuery::Column> columns = {{"IDDoc", "veID"},      {"TypeDoc", "veType"},
                                            {"NumDoc", "veNumero"}, {"DateDoc", "veDate"},
                                            {"TiersID", "clID"},    {"TiersNom", "clNom"}};
        const bool detailed = criteria_.detailed;
        if (detailed) {
            columns.prepend({"IDLigne", "vlID"});
            if (!filter_.thirdPartyFamily.isEmpty())
                columns.append({{"IDFamTiers", "fcID"}, {"LibFamTiers", "fcLib"}});
            columns.append({{"CodeArt", "arID"}, {"LibArt", "arLib"}});
            if (!filter_.articleFamily.isEmpty())
                columns.append({{"IDFamArt", "faID"}, {"LibFamArt", "faLib"}});
            columns << ListQuery::Column{"Qte", "vlQte"};
        }
        columns << ListQuery::Column{"MontantHT", detailed ? "vlMontHTNet" : "veMontHTNet"};
        if (!side_.isPurchases)
            columns << ListQuery::Column{"MargeHT", detailed ? LineMargin : "veMargeHT"};
        return columns;
    }

    QString articleJoins() const
    {
        return " INNER JOIN Article ON arID=vlarID" +
               QString(filter_.articleFamily.isEmpty() ? "" : " INNER JOIN FamArt ON faID=arfaID");
    }

    QString tables() const
    {
        QString tables = criteria_.detailed ? "PceVenEnt INNER" : "PceVenEnt LEFT";
        tables += " JOIN Client ON clID=veTiersID";
        if (!filter_.thirdPartyFamily.isEmpty())
            tables += " INNER JOIN FamCli ON fcID=clfcID";
        if (criteria_.detailed)
            tables += " INNER JOIN PceVenLig ON vlveID=veID" + articleJoins();
        return tables;
    }

    static QStringList equal(const QString &column, const QString &code)
    {
        return code.isEmpty() ? QStringList() : QStringList(column + '=' + SQLQuotedStr(code));
    }

    QStringList conditions() const
    {
        constexpr int NoSuchType = -241065;
        QStringList types;
        for (const int type : criteria_.types.isEmpty() ? QList{NoSuchType} : criteria_.types)
            types << SQLIntToStr(type);

        QStringList conditions{criteria_.period.conditionOn("veDate"), "veType IN (" + types.join(',') + ')'};
        conditions << equal("veTiersID", filter_.thirdParty) << equal("fcID", filter_.thirdPartyFamily);
        const QStringList ofLine = equal("vlarID", filter_.article) + equal("faID", filter_.articleFamily);
        if (criteria_.detailed || ofLine.isEmpty())
            return conditions + ofLine;
        return conditions << "EXISTS (SELECT 1 FROM PceVenLig" + articleJoins() + " WHERE vlveID=veID AND " +
                                 ofLine.join(" AND ") + ')';
    }

    const TradeSide &side_;
    const HistoryCriteria &criteria_;
    const HistoryFilter &filter_;
};

} // namespace

void openHistory(TEADODataSet &rows, const TradeSide &side, const HistoryCriteria &criteria)
{
    rows.open(HistoryStatement(side, criteria).query(), [&](DataField &field) {
        const bool isQuantity = field.name == "Qte";
        if (!isQuantity && field.name != "MontantHT" && field.name != "MargeHT")
            return;
        field.type = isQuantity ? ColumnType::Real : ColumnType::Money;
        field.displayFormat = GroupedNumberFormat({}, GetAppParamsVy().GetMoneyDecimals());
        field.summary = isQuantity && criteria.filter.article.isEmpty() ? lstNone : lstSum;
    });
}

QString nameInHistory(const TradeSide &side, QString HistoryFilter::*member, const QString &code)
{
    static constexpr std::pair<QString HistoryFilter::*, const char *> Statements[] = {
        {&HistoryFilter::thirdParty, "SELECT clNom FROM Client WHERE clID=?"},
        {&HistoryFilter::thirdPartyFamily, "SELECT fcLib FROM FamCli WHERE fcID=?"},
        {&HistoryFilter::article, "SELECT arLib FROM Article WHERE arID=?"},
        {&HistoryFilter::articleFamily, "SELECT faLib FROM FamArt WHERE faID=?"},
    };
    for (const auto &[named, statement] : Statements) {
        if (named == member && !code.isEmpty())
            return GetAppDatabase().SelectString(side.sql(statement), {code});
    }
    return {};
}
