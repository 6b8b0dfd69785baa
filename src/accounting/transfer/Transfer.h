#pragma once

// The two runs that turn a period into accounting entries. Neither throws: each tells the user how it ended,
// shows its progress, and can be cancelled.

#include "accounting/conversion/Selection.h"

namespace accounting {

enum class Outcome {
    Done,
    Failed,         ///< or cancelled
    JournalMissing, ///< the options must name the journals first
};

/// What the transfers before this period have passed over, of the kinds that are selected; one text each.
QStringList leftBehind(const Selection &selection);

/// Writes the entries in that format and marks their documents and payments, for a user who is alone in the
/// company, which stays locked meanwhile.
///
/// Whatever ends it, either the previous files stand and nothing is marked, or exactly what is in the new
/// files is marked and these are delivered or owed (see `Delivery`).
Outcome runTransfer(const Selection &selection, int formatId, const QString &fileName);

/// The entries in the company's preview tables, for a report to read. Nothing is marked.
///
/// All users share these tables, so they belong to this object from a successful `fill` until `release`; that
/// holds up other previews, but no save.
class TransferPreview {
public:
    TransferPreview() = default;
    ~TransferPreview() { release(); }
    Q_DISABLE_COPY_MOVE(TransferPreview)

    /// `Done` when there is at least one line to print.
    Outcome fill(const Selection &selection);
    void release();

private:
    bool holdsTables_ = false;
};

} // namespace accounting
