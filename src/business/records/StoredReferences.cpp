#include "business/records/StoredReferences.h"

#include "foundation/company/Database.h"
#include "platform/values/Value.h"

namespace {

QStringList textsOf(const QString &sql)
{
    QStringList texts;
    for (const QVariantList &row : GetAppDatabase().rows(sql))
        texts << valueAs<QString>(row[0]);
    return texts;
}

} // namespace

QStringList storedTitles()
{
    return textsOf("SELECT ciLibelle FROM Civilite");
}

bool countryExists(TAppDatabase &database, const QString &code)
{
    return !database.rows("SELECT paID FROM Pays WHERE paID=?", {code}).isEmpty();
}

QStringList userGroupsInUse()
{
    return textsOf("SELECT DISTINCT utugID FROM Utilisat");
}
