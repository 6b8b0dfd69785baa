#include "foundation/lists/PredicateSql.h"

#include "foundation/dictionary/DictionaryTables.h"
#include "foundation/lists/FieldPath.h"
#include "foundation/lists/FilterTemplate.h"
#include "foundation/lists/ListAliases.h"
#include "foundation/lists/PathColumns.h"
#include "foundation/tools/SqlRanges.h"
#include "foundation/tools/SqlText.h"
#include "foundation/tools/TextTools.h"
#include "foundation/tools/ValueTools.h"
#include "platform/values/Clock.h"
#include "platform/values/Collation.h"
#include "platform/values/Regional.h"

#include <algorithm>

namespace {

QString NumberLiteral(const QString &text)
{
    QString number = CleanNumberText(text, "0");
    return parseFloat(number) ? number.replace(regional().decimalSeparator, u'.') : "0";
}

QDate dayOf(const QString &text)
{
    return parseDate(text, DateOrder::DayMonthYear, u'/').value_or(today());
}

QString DateLiteral(const QString &text)
{
    return SQLDateToStr(dayOf(text));
}

QString literal(const QString &text, ValueKind kind)
{
    switch (kind) {
    case ValueKind::Number: return NumberLiteral(text);
    case ValueKind::Date: return DateLiteral(text);
    case ValueKind::Boolean: return SQLBoolToStr(convertValue<bool>(text).value_or(StorageTextToBool(text)));
    default: return SQLTextLiteral(text);
    }
}

QString literalList(const QString &list, ValueKind kind)
{
    QStringList literals;
    for (const QString &item : ListToStrings(list))
        literals << literal(item, kind);
    return u'(' + (literals.isEmpty() ? "NULL" : literals.join(u',')) + u')';
}

/// Rich text is searched in its plain twin.
QString QualifyPredicateField(const QString &path, const TroDicoColumn &column)
{
    const QString &twin = column.FieldNameRtfAsClear();
    const bool hasTwin = column.TypeRtf() && column.GetTable()->ColumnByName(twin);
    return hasTwin ? pathWithoutField(path) + u'.' + twin.toUpper() : path;
}

/// No index serves the people's comparison, so equality does without it for codes, and for ASCII texts, where
/// the column's own gives the same answer.
bool equalsAsPeopleDo(const TroDicoColumn &column, const QString &text)
{
    return std::ranges::any_of(text, [](QChar c) { return c.unicode() > 127; }) && !isKeyOrLink(column);
}

/// The audit dates do, although they are shown as days.
bool holdsTimeOfDay(const TroDicoColumn &column)
{
    const QString prefix = column.GetTable()->Prefix();
    const QStringList names{prefix + CreaDateSuffix, prefix + ModiDateSuffix, "lgDateLog"};
    return sameText(column.ColumnCategoryName(), u"DateTime") ||
           names.contains(column.Name(), Qt::CaseInsensitive);
}

/// A date stands for its whole day. Empty for an operator that compares with no date.
QString dayComparison(const QString &field, const TFilterPredicate &predicate)
{
    const auto end = [](const QString &day) {
        return SQLDateTimeToStr(QDateTime(dayOf(day), QTime(23, 59, 59), Qt::UTC));
    };
    const auto days = [&](const QString &first, const QString &last) {
        return " BETWEEN " + DateLiteral(first) + " AND " + end(last);
    };
    const QString &day = predicate.Expression2();
    switch (predicate.Operator()) {
    case foEqual: return field + days(day, day);
    case foNotEqual: return field + " NOT" + days(day, day);
    case foGreater: return field + " > " + end(day);
    case foGreaterOrEqual: return field + " >= " + DateLiteral(day);
    case foLess: return field + " < " + DateLiteral(day);
    case foLessOrEqual: return field + " <= " + end(day);
    case foBetween: return field + days(day, predicate.Expression3());
    case foNotBetween: return field + " NOT" + days(day, predicate.Expression3());
    case foIn: return SQLDateOnly(field) + " IN " + literalList(day, ValueKind::Date);
    default: return {};
    }
}

QString comparison(const TFilterPredicate &predicate, const TListAliases &aliases)
{
    const TroDicoColumn &column = requirePathColumn(predicate.Expression1());
    if (column.Secret())
        throwUnknownColumn(predicate.Expression1());

    const ValueKind kind = valueKindOf(column);
    const QString &text = predicate.Expression2();
    const QString field = aliases.FieldReference(QualifyPredicateField(predicate.Expression1(), column));
    if (kind == ValueKind::Date && holdsTimeOfDay(column)) {
        if (const QString byDay = dayComparison(field, predicate); !byDay.isEmpty())
            return byDay;
    }
    const QString forPeople = kind == ValueKind::Text ? SQLCollated(field) : field;
    const QString &equated = equalsAsPeopleDo(column, text) ? forPeople : field;
    // Codes are compared as they are sorted, and an index leads to the few between two of them.
    const QString &ordered = holdsCodes(column) ? field : forPeople;

    // They are stored in capitals, and their comparison takes no "ñ" for "Ñ".
    const auto typed = [&](const QString &value) {
        return kind == ValueKind::Text && holdsCodes(column) ? value.toUpper() : value;
    };
    const auto like = [&](const char *sign, LikeMatch match) {
        return field + sign + SQLLikePattern(kind == ValueKind::Number ? NumberLiteral(text) : text, match);
    };
    const auto compare = [&](const QString &left, const char *sign) {
        return left + sign + literal(typed(text), kind);
    };
    const auto between = [&](const char *sign) {
        return compare(ordered, sign) + " AND " + literal(typed(predicate.Expression3()), kind);
    };

    const bool memo = kind == ValueKind::Memo;
    switch (predicate.Operator()) {
    case foEqual: return memo ? like(" LIKE ", LikeMatch::Whole) : compare(equated, " = ");
    case foNotEqual: return memo ? like(" NOT LIKE ", LikeMatch::Whole) : compare(equated, " <> ");
    case foGreater: return compare(ordered, " > ");
    case foGreaterOrEqual: return compare(ordered, " >= ");
    case foLess: return compare(ordered, " < ");
    case foLessOrEqual: return compare(ordered, " <= ");
    case foLike: return like(" LIKE ", LikeMatch::Anywhere);
    case foNotLike: return like(" NOT LIKE ", LikeMatch::Anywhere);
    case foBeginWith:
        return kind == ValueKind::Text && holdsCodes(column) && leadsAnIndex(column)
                   ? SQLBeginsWith({column.GetTable()->Name(), column.Name(), field}, text)
                   : like(" LIKE ", LikeMatch::Beginning);
    case foNotBeginWith: return like(" NOT LIKE ", LikeMatch::Beginning);
    case foEndWith: return like(" LIKE ", LikeMatch::End);
    case foNotEndWith: return like(" NOT LIKE ", LikeMatch::End);
    case foBetween: return between(" BETWEEN ");
    case foNotBetween: return between(" NOT BETWEEN ");
    case foIsNull: return field + " IS NULL";
    case foIsNotNull: return field + " IS NOT NULL";
    case foIsTrue: return field + " <>" + SQLBoolToStr(false);
    case foIsFalse: return field + " =" + SQLBoolToStr(false);
    case foIn: return equated + " IN " + literalList(typed(text), kind);
    case foNone: break;
    }
    return {};
}

} // namespace

QString BuildPredicatesSQL(const TFilterPredicates &predicates, bool system, const TListAliases &aliases,
                           const std::function<bool(const QString &path)> &isLeftOut)
{
    QString sql;
    for (const TFilterPredicate *predicate : predicates) {
        if (predicate->System() != system)
            continue;
        const bool group = predicate->IsGroup();
        if (!group && isLeftOut && isLeftOut(predicate->Expression1()))
            continue;
        const QString condition =
            group ? BuildPredicatesSQL(predicate->GroupPredicates(), system, aliases, isLeftOut)
                  : comparison(*predicate, aliases);
        if (condition.isEmpty())
            continue;
        if (!sql.isEmpty())
            sql += QString(predicate->BooleanOperator() == boOr ? " OR " : " AND ") + (group ? " " : "");
        if (predicate->Negation())
            sql += "NOT";
        sql += group || predicate->Negation() ? u'(' + condition + u')' : condition;
    }
    return sql;
}
