#include "documents/base/StoredHeader.h"

#include "foundation/company/Database.h"

QVariantList storedHeader(DocFamily family, const QStringList &names, const QVariant &key)
{
    const DocumentTables &tables = tablesOf(family);
    const QString sql = "SELECT %1" + names.join(",%1") + " FROM %2 WHERE %1ID=?";
    return GetAppDatabase().rows(sql.arg(tables.headerPrefix, tables.header), {key}).value(0);
}
