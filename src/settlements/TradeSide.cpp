#include "settlements/TradeSide.h"

#include "foundation/tools/SqlText.h"

QString TradeSide::dueDatesOf(const QString &code) const
{
    return QString(" FROM %1 INNER JOIN Echeance ON ehIDDoc=%2ID WHERE %2TiersID=%3 AND ehType=%4")
        .arg(documentTable, documentPrefix, code, SQLBoolToStr(isPurchases));
}

const TradeSide &salesSide()
{
    static const TradeSide side{DocFamily::Sales, "Client", "cl", "PceVenEnt", "ve", "C", false};
    return side;
}

const TradeSide &purchaseSide()
{
    static const TradeSide side{DocFamily::Purchases, "Fournisseur", "fo", "PceAchEnt", "ae", "F", true};
    return side;
}

const TradeSide &sideOfType(const QString &typeCode)
{
    return typeCode == purchaseSide().paymentType ? purchaseSide() : salesSide();
}
