#include "foundation/company/TableCounts.h"

#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/tools/SqlText.h"

QList<TableCount> countTableRows(TAppDatabase &database)
{
    QList<TableCount> counts;
    for (const TroDicoTable *table : database.GetDictionary().Tables()) {
        const QVariant rows = database.SelectValue("SELECT COUNT(*) FROM " + SQLQuotedName(table->Name()));
        counts << TableCount{table->Name(), table->GetCaption(),
                             database.lastFailed() ? std::nullopt : std::optional(rows.toLongLong())};
    }
    return counts;
}
