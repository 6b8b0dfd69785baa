#pragma once

#include "platform/values/Currency.h"

#include <QStringList>

struct TradeSide;

/// The values of `veDocPaye`.
namespace PaidState {
inline constexpr QLatin1String NotApplicable{"NN"};
inline constexpr QLatin1String Unpaid{"NP"};
inline constexpr QLatin1String PartlyPaid{"PP"};
inline constexpr QLatin1String Paid{"PA"};
} // namespace PaidState

/// What the due dates of a document add up to.
class DueTotals {
public:
    void add(Currency amount, Currency stillOpen, bool settled);
    /// A document without due dates counts as paid; one from which a deposit is deducted, as partly paid at
    /// least.
    QString paidState(bool depositDeducted) const;

private:
    Currency open_;
    Currency unsettled_;
    Currency settled_;
};

/// What has been paid of these stored documents, and waits to be allocated once they have gone:
/// "FA12: 1.210,00 €" each.
QStringList paidAmounts(const TradeSide &side, const QList<int> &documents);

/// Brings the paid state of a stored document in line with its stored due dates. It takes no lock, and leaves
/// the mark of the transfer to accounting alone. False when the document has gone; throws `DatabaseError`.
bool refreshPaidState(const TradeSide &side, int documentKey);
