#include "reports/data/DataView.h"

#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

const ReportDataView *directMaster(const ReportDataView &view)
{
    if (!view.isDetail())
        return nullptr;
    if (const auto *report = qobject_cast<const ReportObject *>(view.parent()))
        for (const ReportDataView *other : report->parts<ReportDataView>())
            if (sameText(other->objectName(), view.Master))
                return other;
    throw ModelError(view,
                     Format(ReportDataView::tr("la source de données « %s » n'existe pas."), view.Master));
}

} // namespace

VarType ViewField::resultType() const
{
    constexpr VarType types[] = {varCurrency, varInt64, varDouble, varString, varDate, varBoolean};
    return types[ResultKind];
}

const ReportDataView *ReportDataView::master() const
{
    QList<const ReportDataView *> chain;
    for (const ReportDataView *view = this; view; view = directMaster(*view)) {
        if (chain.contains(view))
            throw ModelError(*view, tr("la source de données dépend d'elle-même."));
        chain << view;
    }
    return chain.value(1);
}

void ReportDataView::restrict(const ViewCriterion &criterion)
{
    for (const ViewTable &table : std::as_const(Tables)) {
        if (!table.Unrestricted && sameText(table.TableName, criterion.Table)) {
            Restrictions << criterion;
            Restrictions.last().Table = table.name();
        }
    }
}

void ReportDataView::sortBy(const QString &tableName, const QStringList &fields, bool descending)
{
    const auto table = std::ranges::find_if(std::as_const(Tables), [&](const ViewTable &t) {
        return !t.Unrestricted && sameText(t.TableName, tableName);
    });
    if (table == Tables.cend() || FixedOrder)
        return;
    Order.removeIf([&](const ViewOrder &order) {
        return sameText(order.Table, table->name()) || (order.Table.isEmpty() && Tables.size() == 1);
    });
    for (qsizetype i = 0; i < fields.size(); ++i)
        Order.insert(i, {fields[i], table->name(), descending});
}
