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

/// Fills the places of a piece of SQL with the tables and prefixes of one side.
QString onSide(const TradeSide &side, QString sql)
{
    const DocumentTables &tables = tablesOf(side.family);
    return sql.replace("{Headers}", tables.header)
        .replace("{ve}", tables.headerPrefix)
        .replace("{Lines}", tables.lines)
        .replace("{vl}", tables.linePrefix)
        .replace("{Parties}", side.partyTable)
        .replace("{cl}", side.partyPrefix)
        .replace("{Families}", side.isPurchases ? "FamFour" : "FamCli")
        .replace("{fc}", side.isPurchases ? "ff" : "fc");
}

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
        query.condition = conditions().join(" AND ");
        query.order = {{.expression = sql("{ve}Date"), .descending = true},
                       {.expression = sql("{ve}ID"), .descending = true}};
        if (criteria_.detailed)
            query.order.append({.expression = sql("{vl}Ordre")});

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
    QString sql(const QString &pattern) const { return onSide(side_, pattern); }

    /// The key comes first.
    QList<ListQuery::Column> columns() const
    {
        QList<ListQuery::Column> columns = {{"IDDoc", "{ve}ID"},      {"TypeDoc", "{ve}Type"},
                                            {"NumDoc", "{ve}Numero"}, {"DateDoc", "{ve}Date"},
                                            {"TiersID", "{cl}ID"},    {"TiersNom", "{cl}Nom"}};
        const bool detailed = criteria_.detailed;
        if (detailed) {
            columns.prepend({"IDLigne", "{vl}ID"});
            if (!filter_.thirdPartyFamily.isEmpty())
                columns.append({{"IDFamTiers", "{fc}ID"}, {"LibFamTiers", "{fc}Lib"}});
            columns.append({{"CodeArt", "arID"}, {"LibArt", "arLib"}});
            if (!filter_.articleFamily.isEmpty())
                columns.append({{"IDFamArt", "faID"}, {"LibFamArt", "faLib"}});
            columns << ListQuery::Column{"Qte", "{vl}Qte"};
        }
        columns << ListQuery::Column{"MontantHT", detailed ? "{vl}MontHTNet" : "{ve}MontHTNet"};
        if (!side_.isPurchases)
            columns << ListQuery::Column{"MargeHT", detailed ? LineMargin : "veMargeHT"};
        return columns;
    }

    QString articleJoins() const
    {
        return " INNER JOIN Article ON arID={vl}arID" +
               QString(filter_.articleFamily.isEmpty() ? "" : " INNER JOIN FamArt ON faID=arfaID");
    }

    QString tables() const
    {
        QString tables = criteria_.detailed ? "{Headers} INNER" : "{Headers} LEFT";
        tables += " JOIN {Parties} ON {cl}ID={ve}TiersID";
        if (!filter_.thirdPartyFamily.isEmpty())
            tables += " INNER JOIN {Families} ON {fc}ID={cl}{fc}ID";
        if (criteria_.detailed)
            tables += " INNER JOIN {Lines} ON {vl}{ve}ID={ve}ID" + articleJoins();
        return tables;
    }

    /// A code joins the statement only after its places are filled, since it may hold braces.
    QStringList equal(const QString &column, const QString &code) const
    {
        return code.isEmpty() ? QStringList() : QStringList(sql(column) + '=' + SQLQuotedStr(code));
    }

    QStringList conditions() const
    {
        constexpr int NoSuchType = -241065;
        QStringList types;
        for (const int type : criteria_.types.isEmpty() ? QList{NoSuchType} : criteria_.types)
            types << SQLIntToStr(type);

        QStringList conditions{criteria_.period.conditionOn(sql("{ve}Date")),
                               sql("{ve}Type IN (") + types.join(',') + ')'};
        conditions << equal("{ve}TiersID", filter_.thirdParty) << equal("{fc}ID", filter_.thirdPartyFamily);
        const QStringList ofLine = equal("{vl}arID", filter_.article) + equal("faID", filter_.articleFamily);
        if (criteria_.detailed || ofLine.isEmpty())
            return conditions + ofLine;
        return conditions << sql("EXISTS (SELECT 1 FROM {Lines}" + articleJoins() +
                                 " WHERE {vl}{ve}ID={ve}ID AND ") +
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
        {&HistoryFilter::thirdParty, "SELECT {cl}Nom FROM {Parties} WHERE {cl}ID=?"},
        {&HistoryFilter::thirdPartyFamily, "SELECT {fc}Lib FROM {Families} WHERE {fc}ID=?"},
        {&HistoryFilter::article, "SELECT arLib FROM Article WHERE arID=?"},
        {&HistoryFilter::articleFamily, "SELECT faLib FROM FamArt WHERE faID=?"},
    };
    for (const auto &[named, statement] : Statements) {
        if (named == member && !code.isEmpty())
            return GetAppDatabase().SelectString(onSide(side, statement), {code});
    }
    return {};
}
