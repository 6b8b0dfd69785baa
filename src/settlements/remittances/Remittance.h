#pragma once

#include "business/RecordTypes.h"
#include "business/objects/TableObject.h"
#include "settlements/remittances/RemittanceSelection.h"

/// A remittance: customers' due dates that one bank of the company collects by direct debit. It debits what
/// is owed, once, and its file and the books say the same (settlements/remittances/RemittanceEntries.h has
/// the amounts).
///
///     due date "N" ── Post of the selection ──▶ "S" ── Generate ──▶ "T", and paid when that is asked for
///     "S", "T", "R" ── Delete ──▶ "N"
///
/// Saving, generating and deleting are one transaction each; after a failure the same object can try again.
/// `csMontant` is worked out at each of them. While it is edited, generated or deleted, it holds the locks of
/// its due dates and of their customers.
class TVyRemiseCSB19 : public TAppObjDB {
public:
    static constexpr int NavigatorType = RecordType::Remittance;

    using TAppObjDB::TAppObjDB;

    /// The due dates that the next save adds.
    TSelectedEcheances &Selection() { return selection_; }
    /// `Delete` first deletes the payments of its debits; where there is none, all those of its transmitted
    /// due dates. Without it, an object that shows dialogs asks. It is refused when the accounts hold on to
    /// one of them.
    bool DeletePayments = false;

    /// Writes the file of `remittance`, or else of `remittanceID`, and marks what it holds as transmitted.
    /// The first writing fixes the amounts, lets go of the due dates that it leaves out, and makes the
    /// payments; a later one gives the same amounts for the due dates that are left, and changes no state. An
    /// existing file is replaced only when the user agrees, and every failure is shown. `remittance` is left
    /// read-only. Not inside a transaction. With `mustBeFirst` it refuses a remittance whose file somebody
    /// else has written.
    static bool Generate(TVyRemiseCSB19 *remittance, int remittanceID, bool createPayments,
                         const QString &fileName, QDate chargeDate, bool mustBeFirst = false);

    // Taking due dates out. They keep their state, and the totals follow. With `noLocks` the caller holds the
    // remittances' locks. False for a refused lock; a failure of the database throws.

    bool RemoveDocumentEcheances(int documentID, bool noLocks);
    static bool RemoveEcheanceFromRemises(int ehID, bool noLocks);
    /// Asks only when a remittance holds the due date.
    static bool ConfirmRemoveEcheance(int ehID);

    static QString GetRemiseBanque(int remittanceID);
    static QDate GetRemiseDate(int remittanceID);
    static QString GetSocieteValue(const QString &name, const QString &defaultValue = {});

    bool LockRecord() override;
    bool UnlockRecord() override;

    int id() const { return valueAs<int>(GetKeyValue(), -1); }

    // The rest of the interface, which nothing in the program calls.

    /// Whether a payment is allocated to one of its due dates.
    bool HasReglements() const;

protected:
    void closing() override;
    void BindTable() override;
    bool InitNewRecord() override;
    bool DoLoad() override;
    bool RestoreValues() override;
    bool DoValidate() override;
    bool DoWrite() override;
    bool DoDelete() override;

private:
    /// `transactAndReport` for work that throws its refusals.
    bool changeBooks(const std::function<bool()> &work);
    void linkSelection();
    void releaseDueDates(const QList<int> &payments, bool showsProgress);

    TSelectedEcheances selection_{*this};
    QString recordLocks_;
};
