#include "business/Province.h"

#include "foundation/AppDB.h"

QString GetProvinceFromCP(const QString &postCode)
{
    constexpr int CodeLength = 2;
    if (postCode.size() < CodeLength)
        return {};
    return GetAppDatabase().SelectString("SELECT dpDep FROM Departement WHERE dpID=?",
                                         {postCode.left(CodeLength)});
}
