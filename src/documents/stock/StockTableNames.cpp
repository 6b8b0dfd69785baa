#include "documents/stock/StockTableNames.h"

void TTablesInfo::opening()
{
    Creatable::opening();
    names_ = InitNames();
}

QString TTablesInfo::sql(const QString &statement) const
{
    if (const auto known = statements_.constFind(statement); known != statements_.constEnd())
        return *known;

    QString result = statement;
    for (const auto &[role, name] : names_.asKeyValueRange())
        result.replace('{' + role + '}', name);
    CHECK_INVARIANT(!result.contains('{'));
    return statements_[statement] = result;
}

const TTablesInfo &GetTablesInfo()
{
    return ProcessWide<TTablesInfo>::get<void>();
}
