#include "foundation/SharedTexts.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/data_sets/ListQuery.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/lists/ListTemplate.h"
#include "platform/messages/Prompts.h"

namespace {

bool openOrTell(TEADODataSet &dataSet, const ListQuery &query,
                const std::function<void(DataField &)> &describe = {})
{
    try {
        dataSet.open(query, describe);
        return true;
    } catch (const DatabaseError &error) {
        showError(FormatText(Text::DataSetFailed, error.message(), query.statement));
        return false;
    }
}

} // namespace

std::unique_ptr<TEADODataSet> TAppDatabase::CreateDataSet(const QString &sql)
{
    auto dataSet = std::make_unique<TEADODataSet>(
        [database = QPointer(this)](const QString &statement, const QVariantList &values) {
            if (!database)
                throw DatabaseError(DatabaseError::Closed);
            return database->query(statement, values);
        });
    if (!sql.isEmpty() && !attempt([&] { dataSet->open(sql); }))
        return nullptr;
    return dataSet;
}

bool TAppDatabase::ReopenDataSet(TEADODataSet &dataSet, const QString &sql)
{
    return openOrTell(dataSet, {sql});
}

bool TAppDatabase::OpenListDataSet(TEADODataSet &dataSet, const TListTemplate &list)
{
    return openOrTell(dataSet, list.query(), [&](DataField &field) { list.describeField(field); });
}
