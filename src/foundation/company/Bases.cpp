#include "foundation/company/Bases.h"

#include "foundation/company/Database.h"
#include "platform/values/Value.h"

QList<CompanyBase> basesOf(TAppDatabase &database)
{
    QList<CompanyBase> bases;
    for (const QVariantList &row : database.rows("SELECT abID, abNom FROM AppBases ORDER BY abNom"))
        bases << CompanyBase{valueAs<int>(row[0]), valueAs<QString>(row[1])};
    return bases;
}

QString currentBaseName(TAppDatabase &database)
{
    return database.SelectString("SELECT abNom FROM AppBases WHERE abID=?", {database.CurrentBaseID});
}
