#include "business/company/Province.h"

#include "foundation/company/Database.h"

QString GetProvinceFromCP(const QString &postCode)
{
    constexpr int CodeLength = 2;
    if (postCode.size() < CodeLength)
        return {};
    return GetAppDatabase().SelectString("SELECT dpDep FROM Departement WHERE dpID=?",
                                         {postCode.left(CodeLength)});
}
