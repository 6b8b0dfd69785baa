#include "settlements/due_dates/OpenDueDates.h"

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Value.h"

namespace {

std::optional<OpenDueDate> oldestUnsettled(const QString &fromAndWhere, const QVariant &value)
{
    const QString sql = "SELECT " + SQLTop(1) + " ehID, ehTypePaie" + fromAndWhere +
                        " AND ehSoldee=" + SQLBoolToStr(false) + " ORDER BY ehDate, ehID";
    const QVariantList row = GetAppDatabase().rows(sql, {value}).value(0);
    if (row.isEmpty())
        return std::nullopt;
    return OpenDueDate{.key = valueAs<int>(row[0]), .means = valueAs<QString>(row[1])};
}

} // namespace

std::optional<OpenDueDate> oldestOpenDueDate(const TradeSide &side, const QString &partyCode)
{
    return oldestUnsettled(side.dueDatesOf("?"), partyCode);
}

std::optional<OpenDueDate> oldestOwedDueDate(const TradeSide &side, int documentKey)
{
    return oldestUnsettled(" FROM Echeance WHERE ehIDDoc=? AND ehSoldeDu>0 AND ehType=" +
                               SQLBoolToStr(side.isPurchases),
                           documentKey);
}
