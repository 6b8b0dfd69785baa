#include "foundation/lists/ListStatement.h"

#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/lists/ListTemplate.h"
#include "foundation/lists/PathColumns.h"
#include "foundation/lists/PredicateSql.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Collation.h"

#include <algorithm>

namespace {

constexpr TextId UnknownParentTable{622};
constexpr TextId NoKeyToTable{623};
constexpr TextId NoParentAlias{624};

constexpr QLatin1String MasterAlias("T0");

struct Aggregate {
    const char *function;
    const char *namePrefix;
};
/// By `TListSummaryType`.
constexpr Aggregate Aggregates[] = {{"", ""},         {"SUM", "SumOf"},     {"MIN", "MinOf"},
                                    {"MAX", "MaxOf"}, {"COUNT", "CountOf"}, {"AVG", "AvgOf"}};

QString clause(const char *keyword, const QString &content)
{
    return content.isEmpty() ? QString() : keyword + content;
}

bool leadsToOneRow(const TroDicoKey &key)
{
    const auto isJoined = [&](const TroDicoIndexColumn *indexed) {
        return std::ranges::any_of(key.Columns(), [&](const TroDicoKeyColumn *column) {
            return sameText(column->RelatedColumnName(), indexed->Name());
        });
    };
    return std::ranges::any_of(requireTable(key.RelatedTableName()).Indexes(),
                               [&](const TroDicoIndex *index) {
                                   return index->Unique() && std::ranges::all_of(index->Columns(), isJoined);
                               });
}

} // namespace

ListStatement::ListStatement(const TListTemplate &list) : list_(list)
{
    aliases_.AddPath(u'\\' + list.MasterTable());
    for (const TListColumn *column : list.Columns())
        aliases_.AddPath(qualified(column->Name()));
    for (const TOrderColumn *column : list.Order().Columns())
        aliases_.AddPath(qualified(column->Name()));
    aliases_.AddFilterPaths(list.Filter().Predicates());
}

QString ListStatement::text() const
{
    return text({.distinct = list_.Columns().Distinct()});
}

ListQuery ListStatement::query() const
{
    const TListColumns &columns = list_.Columns();
    if (columns.Count() == 0 || columns.CountLine() || list_.SummaryMode() != smRows)
        return {text({.distinct = columns.Distinct(), .hideSecrets = true})};

    ListQuery query = tables();
    const QString keyFields = list_.GetKeyFields();
    const TroDicoIndex *primary = requireTable(list_.MasterTable()).primaryIndex();
    for (const TListColumn *column : columns) {
        if (column->FieldAlias() == keyFields && primary->Columns().Count() == 1)
            query.keyColumn = int(query.columns.size());
        query.columns.append({column->FieldAlias(), expressionOf(*column, true)});
    }
    query.condition = condition();
    query.order = BuildOrderBy();

    const bool allKeys = query.keyColumn >= 0 && columns.TopLine() <= 0;
    query.fetchByKey = allKeys && !joinsRepeatRows();
    query.oneRowPerKey = query.keyColumn >= 0 && columns.Distinct();
    // A server refuses DISTINCT on long texts, and with an order by a field that isn't shown.
    query.statement = text({.distinct = columns.Distinct() && !allKeys, .hideSecrets = true});
    return query;
}

QString ListStatement::text(Selection selection) const
{
    const QString select = BuildSelectList(selection);
    if (select.isEmpty())
        return {};
    return select + u' ' + BuildFromClause() + clause(" WHERE ", condition()) +
           clause(" GROUP BY ", groupList()) + clause(" ORDER BY ", orderList(BuildOrderBy()));
}

QString ListStatement::BuildSelectList(Selection selection) const
{
    if (list_.Columns().CountLine())
        return "SELECT COUNT(*)";

    QStringList items;
    for (const TListColumn *column : list_.Columns()) {
        const TListSummaryType summary = list_.SummaryMode() == smRows ? lstNone : column->SummaryType();
        if (summary == lstNone && list_.SummaryMode() == smTotals)
            continue;
        const QString expression = expressionOf(*column, selection.hideSecrets);
        const Aggregate &aggregate = Aggregates[summary];
        const QString item =
            summary == lstNone ? expression : aggregate.function + (u'(' + expression + u')');
        const bool named = list_.SummaryMode() != smRows || !expression.endsWith(u'.' + column->FieldAlias());
        items << (named ? item + " AS " + aggregate.namePrefix + column->FieldAlias() : item);
    }
    if (items.isEmpty())
        return {};
    return (selection.distinct ? "SELECT DISTINCT " : "SELECT ") + SQLTop(list_.Columns().TopLine()) +
           items.join(", ");
}

QString ListStatement::BuildFromClause() const
{
    return tables().from;
}

/// A query that has nothing yet but its tables.
ListQuery ListStatement::tables() const
{
    requireTable(list_.MasterTable());
    ListQuery query;
    query.master = list_.MasterTable() + " AS " + MasterAlias;
    query.from = "FROM " + QString(qsizetype(aliases_.byName().size()) - 1, u'(') + query.master;
    for (const auto &[name, alias] : aliases_.byName()) {
        if (alias.Alias == MasterAlias)
            continue;
        const TroDicoKey &key = keyTo(alias);
        const TListAlias *parent = aliases_.Find(alias.parentName());
        if (!parent)
            throw Error(FormatText(NoParentAlias, alias.parentName()));
        QStringList pairs;
        for (const TroDicoKeyColumn *column : key.Columns())
            pairs << alias.Alias + u'.' + column->RelatedColumnName() + u'=' + parent->Alias + u'.' +
                         column->Name();
        query.joins.append({alias.Alias, " LEFT JOIN " + alias.TableName() + " AS " + alias.Alias + " ON " +
                                             pairs.join(" AND ")});
        query.from += query.joins.last().text + u')';
    }
    return query;
}

QString ListStatement::BaseRestriction() const
{
    TAppDatabase &database = GetAppDatabase();
    const TAppDictionary &dictionary = database.GetDictionary();
    if (!database.MultiBase || !dictionary.IsMultiBasesTable(list_.MasterTable()))
        return {};
    return MasterAlias + u'.' + dictionary.GetTablePrefix(list_.MasterTable()) + BaseIDSuffix + u'=' +
           SQLIntToStr(database.CurrentBaseID);
}

QString ListStatement::condition() const
{
    const TFilterPredicates &predicates = list_.Filter().Predicates();
    QStringList parts;
    const auto isLeftOut = [this](const QString &path) { return list_.withholds(path); };
    for (const QString &part : {BuildPredicatesSQL(predicates, false, aliases_, isLeftOut),
                                BuildPredicatesSQL(predicates, true, aliases_), BaseRestriction()}) {
        if (!part.isEmpty())
            parts << u'(' + part + u')';
    }
    return parts.join(" AND ");
}

QString ListStatement::groupList() const
{
    QStringList fields;
    for (const TListColumn *column : list_.Columns()) {
        if (list_.SummaryMode() == smGroups && column->SummaryType() == lstNone)
            fields << expressionOf(*column, false);
    }
    return fields.join(", ");
}

QList<ListQuery::Order> ListStatement::BuildOrderBy() const
{
    const bool oneRow = list_.Columns().CountLine() || list_.SummaryMode() == smTotals;
    const bool server = GetSQLDialect() == sdSQLServer;
    if ((list_.BuildOptions() & BuildWithoutOrder) || (oneRow && server))
        return {};
    // A server sorts distinct rows only by the very expressions that it selects.
    const bool collate = !server || !list_.Columns().Distinct();

    QList<ListQuery::Order> order;
    for (const TOrderColumn *sorted : list_.Order().Columns()) {
        const QString path = qualified(sorted->Name());
        const TroDicoColumn *column = findPathColumn(path);
        if ((column && column->Secret()) || list_.withholds(path))
            continue;
        order.append({aliases_.FieldReference(path),
                      collate && column && valueKindOf(*column) == ValueKind::Text && !holdsCodes(*column),
                      sorted->SortOrder() != soAscending});
    }
    return order;
}

QString ListStatement::qualified(const QString &name) const
{
    return QualifyFieldPath(name, list_.MasterTable());
}

QString ListStatement::expressionOf(const TListColumn &column, bool hideSecrets) const
{
    const QString path = qualified(column.Name());
    // Also for a secret column, since it refuses an unsound name.
    const QString reference = aliases_.FieldReference(path);
    const TroDicoColumn *declared = hideSecrets ? findPathColumn(path) : nullptr;
    return declared && (declared->Secret() || list_.withholds(path)) ? "NULL" : reference;
}

const TroDicoKey &ListStatement::keyTo(const TListAlias &alias) const
{
    const TroDicoTable *parent = GetAppDatabase().GetDictionary().FindTable(alias.ParentTable());
    if (!parent)
        throw Error(FormatText(UnknownParentTable, alias.ParentTable()));
    for (const TroDicoKey *key : parent->Keys()) {
        if (sameText(key->RelatedTableName(), alias.TableName()) && key->ColumnByName(alias.ParentField()))
            return *key;
    }
    throw Error(FormatText(NoKeyToTable, alias.ParentTable()));
}

bool ListStatement::joinsRepeatRows() const
{
    return std::ranges::any_of(aliases_.byName(), [this](const auto &entry) {
        return entry.second.Alias != MasterAlias && !leadsToOneRow(keyTo(entry.second));
    });
}
