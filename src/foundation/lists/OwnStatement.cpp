#include "foundation/lists/OwnStatement.h"

#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/data_sets/ListQuery.h"
#include "foundation/lists/ListTemplate.h"
#include "platform/Translation.h"
#include "platform/database/ReadingGuard.h"
#include "platform/database/ValueLimit.h"

namespace {
constexpr qint64 RoomForRows = 1'000'000'000;
constexpr int LongestValue = 1'000'000;
} // namespace

void openOwnStatement(TEADODataSet &dataSet, const TListTemplate &list, TAppDatabase &database)
{
    ReadingGuard guard(database.GetConnection(), tr("Lecture de la liste"), RoomForRows);
    const ValueLimit limit(LongestValue);
    try {
        guard.watch(
            [&] { dataSet.open(list.query(), [&](DataField &field) { list.describeField(field); }); });
        for (const TListColumn *column : list.Columns())
            dataSet.requireField(column->FieldAlias());
    } catch (const EAbort &) {
        dataSet.close();
        throw DatabaseError(DatabaseError::Cancelled);
    } catch (...) {
        dataSet.close();
        throw;
    }
}
