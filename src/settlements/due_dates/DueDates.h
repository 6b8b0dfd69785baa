#pragma once

// Due dates and allocations in memory. They know what the tables hold of them, and so what a save must write;
// the schedule (Schedule.h) loads, changes and saves them.

#include "settlements/due_dates/DueDateRules.h"

#include <memory>
#include <optional>
#include <vector>

/// The key of a row that has never been written.
inline constexpr int NotStored = -1;
/// In place of the key of a document, a payment or a due date: there is none.
inline constexpr int NoKey = -2;

/// What the table holds of a due date.
struct EcheanceRecord {
    int ehID = NotStored;
    int ehIDDoc = NoKey;
    bool ehType = false;    ///< owed to a supplier
    bool ehAcompte = false; ///< the document's deposit
    QDate ehDate = {};
    Currency ehMontant = {};
    Currency ehSoldeDu = {}; ///< still open
    bool ehSoldee = false;   ///< paid, or written off with something still open
    QString ehTypePaie = Means::Cheque;
    QString ehModePmnt = DueRule::Cash;
    int ehNbrJ = 0;
    int ehJour = 0;
    bool ehMoisCpt = false;
    QString thirdParty = {}; ///< whose balance holds it: that of its document

    /// What it adds to that balance: what was left open when it was written off isn't owed.
    Currency shareOfBalance() const { return ehSoldee ? ehMontant - ehSoldeDu : ehMontant; }

    bool operator==(const EcheanceRecord &) const = default;
};

/// One amount of a document that falls due on one day. Within a schedule, change it through the schedule.
struct TEcheance : EcheanceRecord {
    std::optional<EcheanceRecord> stored = {}; ///< as last loaded or saved
    int number = 0;                            ///< tells it from all others of its collection, stored or not
    QString documentNumber = {};
    bool DateAuto = true;      ///< the date follows the rule; cleared when it is set by hand
    bool KeepDate = false;     ///< `RecalcDate` leaves it
    bool SoldeeForced = false; ///< written off by hand: `ehSoldee` no longer follows the amounts

    bool Modified() const { return !stored || *stored != *this; }
    /// By all payments, now and as loaded.
    Currency MontantAffecte() const { return ehMontant - ehSoldeDu; }
    Currency AffecteOrigin() const { return stored ? stored->ehMontant - stored->ehSoldeDu : Currency(); }

    /// When one of them changes, the due date is settled exactly when nothing is open of an amount that isn't
    /// 0, unless `SoldeeForced`. That ends when more becomes open than was written off.
    void setAmounts(Currency amount, Currency open);
    /// Taken only with `DateAuto`, and when it is a date.
    void proposeDate(QDate date);
    void RecalcDate(QDate baseDate);
    void SetSoldee(bool settled) { ehSoldee = SoldeeForced = settled; }
};

/// Due dates in order: `for (TEcheance *due : echeances)`. A pointer stays valid while its due date is here.
class TEcheances {
public:
    int Count() const { return int(order_.size()); }
    /// These four give null when there is none.
    TEcheance *GetItem(int index) const { return order_.value(index); }
    TEcheance *findByID(int ehID) const;
    TEcheance *findByNumber(int number) const;
    TEcheance *FindAcompte() const;
    int indexOf(const TEcheance *due) const { return int(order_.indexOf(due)); }
    auto begin() const { return order_.begin(); }
    auto end() const { return order_.end(); }

    /// Adds a copy, as a due date that has never been stored.
    TEcheance &Add(const TEcheance &model);
    /// A stored one goes to `Deleted`.
    void DeleteItem(TEcheance &due);
    /// As they are stored; the next save deletes them.
    QList<EcheanceRecord> Deleted;

    Currency TotalMontant() const;
    void RecalcDates(QDate baseDate);

    QList<TEcheance> values() const;
    /// Becomes `values`. Those that bear the number of a present due date take its place and address; those
    /// without a number get one.
    void replace(const QList<TEcheance> &values);

private:
    std::vector<std::unique_ptr<TEcheance>> owned_;
    QList<TEcheance *> order_;
    int lastNumber_ = 0;
};

/// The part of one payment that goes to one due date; negative for a credit note.
struct TEchReg {
    int egID = NotStored;
    int egehID = NoKey;
    int egrgID = NoKey;
    Currency egMontant = {};
    bool Modified = false;
};

/// Allocations, and what their removals leave for the next save to do.
class TEchRegs : public QList<TEchReg> {
public:
    using QList::QList;

    QList<int> DeletedIDs;
    QList<int> RegsToUpdate; ///< the payments that have lost a stored allocation

    /// Leaves one allocation of that payment to that due date, or none for an amount of 0.
    void allocate(int rgID, int ehID, Currency amount);
    /// Those of all payments; false when there were none.
    bool DeleteForEcheance(int ehID);

    Currency sumForEcheance(int ehID) const;
    /// What the payments other than `rgID` have allocated to a due date.
    Currency SumOthers(int rgID, int ehID) const;
    /// With their signs.
    Currency SumForReglement(int rgID) const;
    QList<TEchReg> ofReglement(int rgID) const;

private:
    void DeleteItem(qsizetype index);
};
