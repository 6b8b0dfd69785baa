#pragma once

#include <QDate>

#include <functional>

namespace accounting {

/// Which documents and payments are to be transferred.
struct Selection {
    QDate from = {}; ///< invalid: no limit
    QDate to = {};   ///< the whole of this day belongs to it
    bool sales = true;
    bool purchases = true;
    bool customerPayments = true;
    bool supplierPayments = true;
    bool alsoTransferred = false;
    bool alsoLeftBehind = false; ///< what earlier transfers have passed over (transfer/LeftBehind.h)

    /// " AND veDate>=… AND veDate<…"; empty without a period.
    QString periodCondition(const QString &dateColumn) const;
};

/// Told now and then, while no read is open, how far a long work has got. It may throw to end that work.
using Advance = std::function<void(qint64 done, qint64 total)>;

} // namespace accounting
