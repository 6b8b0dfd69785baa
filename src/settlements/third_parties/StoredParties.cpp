#include "settlements/third_parties/StoredParties.h"

#include "foundation/company/Database.h"

std::optional<StoredParty> storedParty(const TradeSide &side, const QString &code)
{
    const QString sql = QString("SELECT %1Nom,%2 FROM %3 WHERE %1ID=?")
                            .arg(side.partyPrefix, side.isPurchases ? "'F'" : "clType", side.partyTable);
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
