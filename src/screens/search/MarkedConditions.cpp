#include "screens/search/MarkedConditions.h"

#include "platform/values/Value.h"

#include <QDateTime>

bool MarkedConditions::clear()
{
    TFilterPredicates &predicates = filter_.Predicates();
    const int before = predicates.Count();
    for (int index = before - 1; index >= 0; --index) {
        const TFilterPredicate &predicate = *predicates.GetItem(index);
        if (predicate.System() && predicate.Expression3() == mark_)
            predicates.Delete(index);
    }
    return predicates.Count() != before;
}

void MarkedConditions::add(const QString &column, TFilterOperator comparison, const QString &value)
{
    filter_.Predicates().AddPredicate(column, value, comparison, mark_)->SetSystem(true);
}

void MarkedConditions::addRange(const QString &column, const QString &from, const QString &to)
{
    if (!from.isEmpty())
        add(column, foGreaterOrEqual, from);
    if (!to.isEmpty())
        add(column, foLessOrEqual, to);
}

void MarkedConditions::addRange(const QString &column, QDate from, QDate to)
{
    addRange(column, filterText(toValue(from)), filterText(toValue(to)));
}

void MarkedConditions::addAnyOf(const QString &column, const QStringList &values)
{
    if (values.isEmpty())
        return;
    TFilterPredicate &group = *filter_.Predicates().addGroup(boAnd, true);
    group.SetExpression3(mark_);
    for (const QString &value : values)
        group.GroupPredicates().AddPredicate(column, value, foEqual, {}, boOr)->SetSystem(true);
}

QString filterText(const QVariant &value)
{
    return varType(value) == varDate ? valueAs<QDate>(value).toString("dd/MM/yyyy") : valueAs<QString>(value);
}
