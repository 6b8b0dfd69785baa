#include "settlements/third_parties/StoredParties.h"

#include "foundation/company/Database.h"

std::optional<StoredParty> storedParty(const TradeSide &side, const QString &code)
{
    const QString type = side.isPurchases ? "'F'" : "clType";
    const QString sql = side.sql("SELECT clNom," + type + " FROM Client WHERE clID=?");
    const QVariantList row = GetAppDatabase().rows(sql, {code}).value(0);
    if (row.isEmpty())
        return std::nullopt;
    return StoredParty{.name = valueAs<QString>(row[0]), .typeCode = valueAs<QString>(row[1])};
}

QString storedPartyName(const TradeSide &side, const QString &code)
{
    return storedParty(side, code).value_or(StoredParty()).name;
}

QString storedContactType(const QVariant &key)
{
    return valueAs<QString>(GetAppDatabase().value("SELECT coType FROM Contact WHERE coID=?", {key}));
}
