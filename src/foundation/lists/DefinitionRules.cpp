#include "foundation/lists/DefinitionRules.h"

#include "foundation/dictionary/DictionaryTables.h"
#include "foundation/lists/ListTemplate.h"
#include "foundation/lists/PathColumns.h"
#include "foundation/tools/TextTools.h"
#include "foundation/tools/ValueTools.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Regional.h"

namespace {

bool hasValueList(const TroDicoColumn &column)
{
    return !column.Values().isEmpty() && !column.DisplayValues().isEmpty();
}

QString fittedValue(const TroDicoColumn &column, const QString &value)
{
    if (hasValueList(column)) {
        const QStringList codes = ListToStrings(column.Values());
        return codes.contains(value) ? value : codes.value(0);
    }
    switch (valueKindOf(column)) {
    case ValueKind::Date:
        return DateToStorageText(parseDate(value, DateOrder::DayMonthYear, u'/').value_or(today()));
    // It may have been typed in another region.
    case ValueKind::Number: return parseFloat(value, '.') || parseFloat(value, ',') ? value : "0";
    default: return value;
    }
}

} // namespace

QString describePath(const QString &path, const QString &masterTable)
{
    QStringList steps;
    for (QString rest = path; !rest.isEmpty(); rest = parentPath(rest)) {
        if (const TroDicoColumn *column = findPathColumn(rest)) {
            const TroDicoTable &table = *column->GetTable();
            steps.prepend(sameText(table.Name(), masterTable)
                              ? column->GetCaption()
                              : table.GetCaption() + " -> " + column->GetCaption());
        }
    }
    return steps.join(", ");
}

bool isMasterKey(const TListColumn &column)
{
    return column.Level() == 0 && column.IsKeyField();
}

void addHiddenKeyColumns(TListTemplate &columnSet)
{
    const TroDicoIndex *primary = requireTable(columnSet.MasterTable()).primaryIndex();
    for (const QString &name : primary ? primary->Columns().GetNames() : QStringList()) {
        if (!columnSet.FindColumn(name))
            columnSet.Columns().Add(name)->SetVisible(false);
    }
}

void showColumn(TListTemplate &columnSet, const QString &path)
{
    TListColumn *column = columnSet.FindColumn(path);
    (column ? column : columnSet.Columns().Add(path))->SetVisible(true);
}

void dropColumn(TListTemplate &columnSet, const QString &path)
{
    if (const TListColumn *column = columnSet.FindColumn(path))
        columnSet.Columns().Delete(column->Index());
    addHiddenKeyColumns(columnSet);
}

bool hasValidGroupIndexes(const TListTemplate &columnSet)
{
    QList<int> indexes;
    for (const TListColumn *column : columnSet.Columns()) {
        if (column->Visible() && column->GroupIndex() > 0)
            indexes << column->GroupIndex();
    }
    std::ranges::sort(indexes);
    int expected = 0;
    return std::ranges::all_of(indexes, [&](int index) { return index == ++expected; });
}

bool takesValue(TFilterOperator comparison)
{
    return !QList{foNone, foIsNull, foIsNotNull, foIsTrue, foIsFalse}.contains(comparison);
}

bool takesRange(TFilterOperator comparison)
{
    return comparison == foBetween || comparison == foNotBetween;
}

QList<TFilterOperator> offeredOperators(const TroDicoColumn &column)
{
    const QList ordered{foEqual,       foNotEqual, foGreater,    foGreaterOrEqual, foLess,
                        foLessOrEqual, foBetween,  foNotBetween, foIsNull,         foIsNotNull};
    if (hasValueList(column))
        return ordered;
    switch (valueKindOf(column)) {
    case ValueKind::Text:
    case ValueKind::Memo: return ordered + QList{foLike, foNotLike, foBeginWith, foNotBeginWith};
    case ValueKind::Number:
    case ValueKind::Date: return ordered;
    case ValueKind::Boolean: return {foIsTrue, foIsFalse};
    case ValueKind::Binary: break;
    }
    return {foIsNull, foIsNotNull};
}

void setConditionField(TFilterPredicate &condition, const QString &path)
{
    const QList<TFilterOperator> offered = offeredOperators(requirePathColumn(path));
    condition.SetExpression1(path);
    setConditionOperator(condition,
                         offered.contains(condition.Operator()) ? condition.Operator() : offered.first());
}

void setConditionOperator(TFilterPredicate &condition, TFilterOperator comparison)
{
    const TroDicoColumn &column = requirePathColumn(condition.Expression1());
    condition.SetOperator(comparison);
    condition.SetExpression2(takesValue(comparison) ? fittedValue(column, condition.Expression2())
                                                    : QString());
    condition.SetExpression3(takesRange(comparison) ? fittedValue(column, condition.Expression3())
                                                    : QString());
}

void removeEmptyGroups(TFilterPredicates &predicates)
{
    for (int index = predicates.Count() - 1; index >= 0; --index) {
        TFilterPredicate &predicate = *predicates.GetItem(index);
        removeEmptyGroups(predicate.GroupPredicates());
        if (predicate.IsGroup() && predicate.GroupPredicates().Count() == 0)
            predicates.Delete(index);
    }
}
