#pragma once

// What the transfer of a period passes over, and nobody would miss: a record that is typed once its month has
// been transferred, a payment without a bank.

#include "accounting/conversion/Selection.h"

#include <QStringList>

#include <optional>

struct TradeSide;

namespace accounting {

/// The untransferred documents or payments of a side that are dated before the period, since the month of
/// the first one that has been transferred, or since `lookedForSince`: the first day from which a transfer
/// has looked for them, in vain perhaps. None when the period has no start, or no transfer has.
std::optional<Selection> documentsLeftBehind(const TradeSide &side, const Selection &selection,
                                             QDate lookedForSince);
std::optional<Selection> paymentsLeftBehind(const TradeSide &side, const Selection &selection,
                                            QDate lookedForSince);

/// One text for each document or payment that a selection takes, by date.
QStringList describeDocuments(const TradeSide &side, const Selection &selection);
QStringList describePayments(const TradeSide &side, const Selection &selection);

/// Tells of the documents that the accounts have once already, since they were changed after their transfer.
/// Empty when there are none, like the next.
QString noticeOfChangedDocuments(const TradeSide &side, const Selection &selection);
/// Tells how many payments have no bank, and so no entry.
QString noticeOfPaymentsWithoutBank(const TradeSide &side, const Selection &selection);

/// At most a dozen of `lines`, and how many more there are.
QString listed(const QStringList &lines);

} // namespace accounting
