#pragma once

#include "platform/values/Currency.h"

#include <QDate>
#include <QHash>

#include <list>

class TVyRemiseCSB19;

/// A due date as a remittance would take it.
struct TSelectedEcheance {
    int ehID;
    QDate date;
    QString documentNumber;
    QString customerName;
    Currency amount; ///< what is open, in whole cents
};

/// The open direct debits in state "N" that fall due between the two days, by date. An empty day sets no
/// limit.
QList<TSelectedEcheance> collectableDueDates(QDate from, QDate to);

/// The due dates that are to go into a remittance. Each is read under its lock, and locked from its selection
/// until the remittance is saved, cancelled or loaded again.
///
/// It takes a customer's due date with something open that no remittance holds: one in state "N", or a direct
/// debit that was left in state "S". A remittance whose file has been written takes none.
class TSelectedEcheances {
public:
    explicit TSelectedEcheances(TVyRemiseCSB19 &remittance);
    ~TSelectedEcheances() { ClearAll(); }
    Q_DISABLE_COPY_MOVE(TSelectedEcheances)

    /// Null when it is refused; of a refused lock the user is told. A failure of the database throws.
    const TSelectedEcheance *AddEcheance(int ehID);
    /// Adds those that it can, and tells of the first refused lock only.
    void addAll(const QList<int> &dueDates);
    void RemoveEcheance(int ehID);
    void ClearAll();

    const TSelectedEcheance *FindEcheance(int ehID) const;
    int Count() const { return int(items_.size()); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }
    Currency total() const;

    /// The due date as it is stored now, if the remittance may take it.
    std::optional<TSelectedEcheance> eligible(int ehID) const;

private:
    bool mayGrow();
    /// False when the lock is refused.
    bool lockAndAdd(int ehID, bool tellConflict);

    TVyRemiseCSB19 &remittance_;
    const QString lockGroup_;
    std::list<TSelectedEcheance> items_;
    QHash<int, std::list<TSelectedEcheance>::iterator> byKey_;
};
