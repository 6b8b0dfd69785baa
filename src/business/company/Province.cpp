#include "business/company/Province.h"

#include "foundation/company/Database.h"
#include "platform/values/Collation.h"
#include "platform/values/Value.h"

QString GetProvinceFromCP(const QString &postCode, const QString &country)
{
    constexpr int CodeLength = 2;
    if (postCode.size() < CodeLength)
        return {};
    const QVariantList province =
        GetAppDatabase()
            .SelectRows("SELECT dpDep,dppaID FROM Departement WHERE dpID=?", {postCode.left(CodeLength)})
            .value(0);
    const auto liesIn = valueAs<QString>(province.value(1));
    const bool abroad = !country.isEmpty() && !liesIn.isEmpty() && !sameText(country, liesIn);
    return abroad ? QString() : valueAs<QString>(province.value(0));
}
