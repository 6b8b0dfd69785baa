#include "foundation/data_sets/ListQuery.h"

#include "foundation/tools/SqlText.h"
#include "platform/values/Collation.h"
#include "platform/values/Value.h"

QList<ListQuery::Order> ListQuery::totalOrder() const
{
    // The key goes the way of the last term, so that an index is read straight through.
    const Order byKey{.expression = keyExpression(),
                      .descending = !order.isEmpty() && order.last().descending};
    QList<Order> total;
    for (const Order &term : order + QList{byKey}) {
        const auto repeats = [&](const Order &earlier) {
            return sameText(earlier.expression, term.expression);
        };
        if (std::ranges::none_of(total, repeats))
            total << term;
        if (sameText(term.expression, keyExpression()))
            break;
    }
    return total;
}

QString ListQuery::fromFor(const QString &sql) const
{
    if (master.isEmpty())
        return from;
    QString opening, joined;
    for (auto join = joins.rbegin(); join != joins.rend(); ++join) {
        if ((sql + joined).contains(join->alias + u'.')) {
            opening += u'(';
            joined.prepend(join->text + u')');
        }
    }
    return "FROM " + opening + master + joined;
}

QString ListQuery::select(const QStringList &expressions, const QString &further, const QString &ending) const
{
    QStringList conditions;
    for (const QString &each : {condition, further}) {
        if (!each.isEmpty())
            conditions << u'(' + each + u')';
    }
    const QString what = expressions.join(", ");
    const QString where = conditions.isEmpty() ? QString() : " WHERE " + conditions.join(" AND ");
    const QString rest = where + ending;
    return "SELECT " + what + u' ' + fromFor(what + rest) + rest;
}

QString keyText(const QVariant &key)
{
    QString text = comparableText(key);
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text.at(i) >= u'a' && text.at(i) <= u'z')
            text[i] = text.at(i).toUpper();
    }
    return text;
}

QString orderList(const QList<ListQuery::Order> &order)
{
    QStringList seen;
    QStringList terms;
    for (const ListQuery::Order &term : order) {
        if (seen.contains(term.expression, Qt::CaseInsensitive))
            continue;
        seen << term.expression;
        terms << (term.text ? SQLCollated(term.expression) : term.expression) +
                     (term.descending ? " DESC" : " ASC");
    }
    return terms.join(", ");
}
