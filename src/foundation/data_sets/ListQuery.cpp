#include "foundation/data_sets/ListQuery.h"

#include "foundation/tools/SqlText.h"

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
