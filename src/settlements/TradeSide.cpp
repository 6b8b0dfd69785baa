#include "settlements/TradeSide.h"

#include "foundation/tools/SqlText.h"

QString TradeSide::dueDatesOf(const QString &code) const
{
    return sql(" FROM PceVenEnt INNER JOIN Echeance ON ehIDDoc=veID WHERE veTiersID=" + code +
               " AND ehType=" + SQLBoolToStr(isPurchases));
}

const TradeSide &salesSide()
{
    static const TradeSide side{DocFamily::Sales, "Client", "PceVenEnt", "C", false};
    return side;
}

const TradeSide &purchaseSide()
{
    static const TradeSide side{DocFamily::Purchases, "Fournisseur", "PceAchEnt", "F", true};
    return side;
}

const TradeSide &sideOfType(const QString &typeCode)
{
    return typeCode == purchaseSide().paymentType ? purchaseSide() : salesSide();
}
