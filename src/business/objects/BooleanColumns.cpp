#include "business/objects/BooleanColumns.h"

#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "platform/values/Value.h"

BooleanColumns::BooleanColumns(const QString &table, const QStringList &columns)
{
    const TroDicoTable *declared = GetAppDatabase().GetDictionary().FindTable(table);
    for (qsizetype position = 0; declared && position < columns.size(); ++position) {
        const TroDicoColumn *column = declared->ColumnByName(columns[position]);
        if (column && column->DataType() == dtBoolean)
            positions_ << position;
    }
}

void BooleanColumns::makeNullFalse(QVariantList &values) const
{
    for (const qsizetype position : positions_) {
        if (isNothing(values[position]))
            values[position] = false;
    }
}
