#include "settlements/payments/PaymentTotals.h"

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Value.h"
#include "settlements/TradeSide.h"

namespace {

constexpr qint64 KeysPerStep = 4000;

} // namespace

PaymentTotalsReading::PaymentTotalsReading(const TradeSide &side, const QString &thirdParty)
    : thirdParty_(thirdParty)
{
    const QString dueOfSide = "ehType=" + SQLBoolToStr(side.isPurchases);
    const QString paidOfSide = "rgType=" + SQLTextLiteral(side.paymentType);
    const QString dueOfParty =
        dueOfSide + side.sql(" AND ehIDDoc IN (SELECT veID FROM PceVenEnt WHERE veTiersID=?)");
    const QString paidOfParty = paidOfSide + " AND rgTiersID=?";
    const QString &due = thirdParty.isEmpty() ? dueOfSide : dueOfParty;
    const QString &paid = thirdParty.isEmpty() ? paidOfSide : paidOfParty;
    pending_ = {
        {&sums_.dueDates.total, "ehMontant", "Echeance", "ehID", {}, due},
        {&sums_.dueDates.allocated, "egMontant", "EchReg", "egID", " LEFT JOIN Echeance ON ehID=egehID", due},
        {&sums_.payments.total, "rgMontant", "Reglement", "rgID", {}, paid},
        {&sums_.payments.allocated, "rgAffected", "Reglement", "rgID", {}, paid}};
}

std::optional<TEchRegInfos> PaymentTotalsReading::step()
{
    if (!pending_.isEmpty() &&
        (thirdParty_.isEmpty() ? addStretch(pending_.first()) : addAll(pending_.first())))
        pending_.removeFirst();
    return pending_.isEmpty() ? std::optional(sums_) : std::nullopt;
}

bool PaymentTotalsReading::addAll(const Sum &sum)
{
    *sum.total = valueAs<Currency>(GetAppDatabase().value(
        "SELECT " + SQLSum(sum.amount) + " FROM " + sum.table + sum.join + " WHERE " + sum.condition,
        {thirdParty_}));
    return true;
}

bool PaymentTotalsReading::addStretch(Sum &sum)
{
    TAppDatabase &database = GetAppDatabase();
    const QVariant first =
        database.value(QString("SELECT MIN(%1) FROM %2 WHERE %1>=?").arg(sum.key, sum.table), {sum.nextKey});
    if (isNothing(first))
        return true;
    // The condition stands in the sum, so that no index tempts the planner away from the stretch of keys.
    const qint64 end = valueAs<qint64>(first) + KeysPerStep;
    const QString amount = SQLSum("CASE WHEN " + sum.condition + " THEN " + sum.amount + " ELSE 0 END");
    *sum.total += valueAs<Currency>(database.value(
        QString("SELECT %1 FROM %2 WHERE %3>=? AND %3<?").arg(amount, sum.table + sum.join, sum.key),
        {first, end}));
    sum.nextKey = end;
    return false;
}
