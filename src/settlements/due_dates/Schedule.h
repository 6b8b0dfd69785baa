#pragma once

#include "settlements/LockGroup.h"
#include "settlements/TradeSide.h"
#include "settlements/due_dates/DueDates.h"

#include <QObject>

class TModeReg;
class TTreeListEcheancier;

/// The schedule: due dates and their allocations, seen from one document, one payment or one third party. It
/// needs no window, and speaks to its owner through events only.
///
///     of a document      its due dates
///     of a payment       the third party's open due dates, and all that the payment is allocated to
///     of a third party   his open due dates; all of them with `ShowAll`
///
///     unlocked ── Lock, or any change ──▶ locked ── Save, Cancel, Unlock ──▶ unlocked
///
/// Locking loads afresh, so every change is checked against what is stored; a due date that is still there
/// keeps its address, others end. Nothing is written before `Save`, which refuses to write over a due date
/// that has changed since it was loaded: an owner that lets another object change its due dates calls
/// `Reload`. When a transaction around a save is rolled back, the schedule is as before that save and can
/// repeat it.
///
/// What holds in the tables after every commit:
/// - the due dates of an invoice, credit note or corrective invoice add up to its amount to spread (the
///   document checks this before it saves);
/// - an allocation has the sign of its due date, and never exceeds what other payments leave of it;
/// - a due date's open amount is its amount less its allocations;
/// - a payment's allocations, added with their signs, don't exceed it (a payment of 0 may net +100 and -100),
///   and their sum is its allocated amount;
/// - a third party's balance is what its recomputation gives.
///
/// # The dialogue with its owner
///
/// A change of due dates takes these steps, whoever begins it:
///
///     OnBeforeChange   the owner hands over what it holds: amounts, terms, date, third party, key
///     OnCanEdit        it enters Edit, and locks the schedule together with a stored record
///     Lock             loads afresh, unless the locks are held by now. A removal begins here
///     the change       a due date with another amount, date or means loses its allocations
///     OnRemove         if due dates have gone, other than in a generation
///     OnChange
///
/// A document (documents/trade/TradeSchedule.cpp) begins one when its header changes:
///
///     total, deposit   `Recalculate` and `UpdateAcompte`, each only where the due dates don't agree
///     date             `RecalcDates`
///     first due date   `RecalcDates`; the header keeps what was typed
///     terms            `GenerateFromModeReg`
///     third party      Handing him over loads the stored due dates again. They follow a new date or new
///                      terms once more, and lose what the former one has paid.
///     its save         `write`, which hands over once more: the key may be new
///
/// It answers every change by showing the first date, what is paid and what is left to spread. After one by
/// the user (`OnRemove`, or `OnEdited` of the rows) it also drops its terms; after a removal it spreads its
/// total over the other due dates.
///
/// What keeps the two from answering themselves, and what would happen without it:
///
///     changingSchedule_   The document makes the change, not the user, or is being built in steps. A deposit
///                         of the whole total, typed into a purchase, would go back to 0 with the due dates
///                         that it replaces.
///     echoingDueDate_     Header and schedule tell each other the first date. One typed into a row would
///                         date all others anew, which costs them their payments.
///     generating_         The schedule makes due dates itself: no `OnRemove`, and `CanNotify` is false.
///     inAcompte_          It makes or removes the deposit's: `CanNotify` is false. Without these two, an
///                         owner could take either for the user's change. A document wouldn't: its first
///                         flag is raised by then.
///     saving_             A third party handed over by a save loads no due dates. Loading would drop the
///                         changes that are about to be written.
///
/// A payment without allocations looks for a due date of its new amount; one without an amount gets the sum
/// of its allocations. Its `settingOwnField_` tells the second from the first.
class TEcheancier : public QObject {
public:
    /// The `DocumentID` of a schedule that only shows what payment terms would give, and never meets the
    /// tables.
    static constexpr int PreviewDocument = -24101965;

    ~TEcheancier() override;

    // Whose schedule it is. What loads drops all unsaved changes; when it fails, the schedule is empty and
    // unlocked. Given no third party, the present one stays, or is looked up when there is none.

    bool LoadDocument(int documentID, const std::optional<QString> &tiersID = {});
    bool LoadReglement(int reglementID, const std::optional<QString> &tiersID = {});
    /// Becomes the schedule of its third party.
    bool Refresh();
    bool Reload();
    /// Gives the locks back and reloads.
    bool Cancel();

    const TradeSide &side() const { return side_; }
    bool IsFournisseur() const { return side_.isPurchases; }
    const QString &TiersID() const { return tiersID_; }
    /// Another code reloads, and gives the locks back unless they are a document's. The next save moves its
    /// due dates to the balance of the new third party.
    void SetTiersID(const QString &code);
    int DocumentID() const { return documentID_; }
    /// Unsaved due dates follow their document to its new key; otherwise this is `LoadDocument`.
    void SetDocumentID(int documentID);
    int ReglementID() const { return reglementID_; }
    /// Unsaved allocations follow their payment to its new key. Nothing is loaded.
    void SetReglementID(int reglementID);

    // What a document hands over, at the latest in `OnBeforeChange`

    Currency Montant; ///< the amount to spread, negative for a credit note
    Currency Acompte;
    bool IsAvoir = false;
    int JourFixe = 0; ///< replaces the day of the month of the rules that have one
    /// Of a credit note: the document that it cancels. What it no longer pays there is open again.
    int CancelledDocument = NoKey;
    const QVariant &ModeRegID() const { return modeRegID_; }
    void SetModeReg(const QVariant &termsCode) { modeRegID_ = termsCode; }
    QDate BaseDate() const { return baseDate_; }
    /// An empty date is ignored.
    void SetBaseDate(QDate date);

    // Switches

    bool Silent = false; ///< no messages; `lastError` still tells of a refusal
    bool AllowZeroEdit = false;
    bool ShowAll = false;
    int SingleEchID = NoKey; ///< the only due date to load, besides those that the payment is allocated to
    bool NoLock = false;     ///< the caller holds the locks
    bool SkipEchLock = false;
    bool NoDefaultEch = false;
    bool NoConfirm = false; ///< no notice when allocations are removed; ends with the next save
    /// A purge: a credit note stays settled that a lost payment of 0 had joined.
    bool SpentCreditStays = false;
    bool NotifyEnabled = true;       ///< `OnChange` is raised
    bool ForceLinkedRefresh = false; ///< a save refreshes the documents whose due dates have changed
    /// The same, and locking takes all its documents as well. Neither is for a document's own schedule.
    void SetLockLinked(bool lockLinked) { lockLinked_ = lockLinked; }

    // Events. Loading raises none.

    std::function<void()> OnBeforeChange; ///< before every change, and before a save
    std::function<bool()> OnCanEdit;      ///< then this; false forbids the change
    std::function<void()> OnChange;
    std::function<void()> OnRemove; ///< due dates have been removed, other than by a generation
    /// Tells, without taking the focus, which due dates are about to lose allocations. Without it, messages
    /// do.
    std::function<void(const QString &text)> OnLostPayments;
    std::function<Currency()> OnGetMontantReglement;
    std::function<void(Currency)> OnSetMontantReglement;
    /// During `OnChange`, `OnRemove` and the tree list's `OnEdited`: whether the change is the user's own.
    bool CanNotify() const;
    /// During `OnChange`: the due date that has just been allocated to, if any.
    const TEcheance *CurrentItem() const { return echeances_.findByNumber(currentNumber_); }

    // What it holds. The searches give null when there is none.

    const TEcheances &Echeances() const { return echeances_; }
    const TEchRegs &EchRegs() const { return echRegs_; }
    TEcheance *FindEcheance(int ehID) const { return echeances_.findByID(ehID); }
    TEcheance *FindByIndex(int index) const { return echeances_.GetItem(index); }
    TEcheance *FindBySoldeDu(bool includeSettled, Currency open) const;
    Currency GetTotalMontant(bool includeSettled) const;
    /// Of the due dates that aren't settled.
    Currency GetTotalSoldeDu() const;
    int GetCountWithoutAcompte() const;
    /// Why the last load, allocation or save failed. Empty for a refused lock, which the database has shown.
    const QString &lastError() const { return lastError_; }

    // Its rows (ScheduleRows.h)

    TTreeListEcheancier &GetTreeList();
    /// Brings the rows in line, and first the dates when the base date has moved.
    void RefreshView();
    /// Takes what the user is still typing in a cell.
    void commitEditor();

    // Locks and saving

    bool Locked() const { return locked_; }
    /// A refusal is shown, and leaves nothing locked.
    bool Lock();
    /// Unsaved changes will never be written.
    void Unlock();
    bool CanEdit();
    bool BeforeChange();

    /// One transaction: due dates, allocations, the payments that lost one, the third party's balance and the
    /// linked documents. Success unlocks; a failure keeps changes and locks. Unlocked, it has nothing to do.
    /// The row of the schedule's own payment is left to that payment.
    bool Save(bool refresh = true);
    /// The same for an owner that goes on in its own transaction: it throws on failure, and keeps the locks.
    void write(bool refresh);
    /// The documents whose due dates the next save will change.
    QList<int> TouchedDocIDs() const;

    // Changing due dates. Each first passes `BeforeChange`, and does nothing when that refuses. A due date
    // whose amount, date or means is changed loses its allocations, with a notice once a load.

    /// Replaces all due dates by those of `model`, else of the terms for `amount`. A credit note, and terms
    /// that are missing, give one due date of `Montant`; an amount of 0 gives none.
    bool GenerateFromModeReg(QVariant termsCode, const TEcheances *model, Currency amount);
    bool IsModeRegValid(const QVariant &termsCode) const;
    /// After `Montant` has changed: generates when there is nothing to spread it over, else spreads it in the
    /// present proportions, the last due date taking what rounding leaves.
    void Recalculate();
    bool NeedsRegenerate() const;
    /// From `BaseDate`, or from a new one. Dates set by hand stay.
    void RecalcDates(QDate newBaseDate = {});
    /// A cheque due on `BaseDate`, of `Montant` or of 0. None when `Montant` is 0, or with `NoDefaultEch`.
    TEcheance *CreateSingleEcheance(bool withAmount);
    /// A due date for the user to fill in.
    TEcheance *InsertEcheance() { return CreateSingleEcheance(false); }
    TEcheance *NewEcheance(const QString &meansCode, Currency amount, QDate date);
    /// What the tree list does with a cell: `change` gets the due date, bare of allocations.
    bool editEcheance(const TEcheance &due, const std::function<void(TEcheance &)> &change);
    /// These two only need the lock, so that a document that is being deleted can call them.
    bool ClearEcheances(bool regularOnly = false);
    void DeleteEcheance(const TEcheance &due);
    /// -1 stands for the focused row.
    void DeleteEcheanceAt(int index = -1);
    /// Writes off what is open, and takes that back; allocations stay.
    bool SetSoldee(int ehID) { return settleByHand(ehID, true); }
    bool ResetSoldee(int ehID) { return settleByHand(ehID, false); }

    TEcheance *GetAcompteEcheance(bool create);
    /// After `Acompte` has changed: the deposit's due date is made, changed or removed.
    void UpdateAcompte();
    void ReadAcompte();
    void RemoveAcompte();

    // Allocating the payment. A refusal changes nothing, and is shown.

    /// Replaces what the payment gives to a due date; 0 removes it. A payment without an amount takes the sum
    /// of its allocations, and one whose allocations cancel out becomes 0, unless it is in the accounts.
    /// Without a payment, this sets the due date's own amount.
    bool Allocate(const TEcheance &due, Currency amount);
    bool AllocateByID(int ehID, Currency amount);
    bool AllocateByIndex(int index, Currency amount);
    /// As much as the due date needs and the payment has left. False when nothing was allocated.
    bool AutoAllocate(int ehID);
    bool ClearAllocationByID(int ehID) { return AllocateByID(ehID, 0); }
    bool ClearAllAllocations();
    /// The same without asking the owner, for a payment that is being deleted.
    bool ClearEcheancesNetting();

    Currency GetMontantReglement() const;
    /// What the payment has left, plus `extra`.
    Currency GetResteReglement(Currency extra = {}) const;
    Currency GetAllocatedByReglement() const { return echRegs_.SumForReglement(reglementID_); }
    Currency GetAllocatedByOthers(int ehID) const { return echRegs_.SumOthers(reglementID_, ehID); }
    /// What the payment gives to that due date.
    Currency GetMontantRegle(const TEcheance &due) const;
    /// Of the payment; of all payments when there is none.
    int CountAllocations() const;
    /// Whether a further `amount` would make the payment's allocations cancel out.
    bool IsNetZero(Currency amount) const { return (GetAllocatedByReglement() + amount).isZero(); }
    /// A payment of 0 whose allocations cancel out.
    bool IsCompensation() const;

    virtual int GetMontantDecimals() const { return 2; }
    virtual QString GetCurrencySymbol() const { return {}; }

    // The rest of the interface, which nothing in the program calls or sets.

    bool Generating() const { return generating_; }
    /// Counted; `OnChange` and the rows wait for the end of the outermost update.
    void SetUpdating(bool begin);
    std::function<bool()> OnEditAcompte; ///< false keeps the user from editing the deposit's row

    bool ShowErrorList = true;    ///< `AdjustMontants` lists the due dates that lost their allocations
    bool ViewActive = true;       ///< the rows of the tree list follow; `RefreshView` catches up
    bool HoldRecalc = false;      ///< `CanNotify` is false
    bool NoLinkedRefresh = false; ///< `SetLockLinked` only locks
    bool RegenerateWithoutAcompte = false;
    bool RecalcDatesOnRefresh = true;

protected:
    TEcheancier(const TradeSide &side, QString tiersID);

    virtual std::unique_ptr<TModeReg> createModeReg() const = 0;
    virtual void DoAfterGenerate() {}
    /// Null when `Acompte` is 0, which removes the deposit's due date. The schedule is locked.
    TEcheance *CreateAcompteEcheance();

private:
    struct Content;

    bool hasPayment() const { return reglementID_ != NoKey; }
    bool isPreview() const { return documentID_ == PreviewDocument; }
    bool load(int documentID, int reglementID, const std::optional<QString> &tiersID);
    /// Whether `work` ran without an error, which is otherwise refused.
    bool attempt(const std::function<void()> &work);
    bool refuse(const QString &reason);
    void Changed();

    Content content() const;
    void setContent(const Content &content);
    void read();
    void FindTiersID();
    QList<TEcheance> LoadEcheances() const;
    TEchRegs LoadEchRegs(const QList<TEcheance> &dues) const;

    struct Lockable {
        LockGroup *group;
        QList<int> keys;
    };
    QList<Lockable> lockables();
    bool takeLocks();
    bool lockAndRead();

    void restoreOnRollback();
    void saveEcheances();
    void saveEchRegs();
    void updateOtherPayments(const QList<int> &payments) const;
    /// Gives what it couldn't give back.
    Currency giveBack(int payment, Currency unused) const;
    /// What its due dates, as they are stored, add to the balance of each third party.
    QMap<QString, Currency> sharesOfBalances() const;
    /// `before` are the shares from before this save.
    void UpdateTiersSolde(const QMap<QString, Currency> &before);
    void RefreshLinkedDocuments(const QList<int> &documents) const;

    /// The due date of that number once `BeforeChange` has agreed; null when it refuses or the due date is
    /// gone.
    TEcheance *lockedForChange(int number);
    TEcheance &addEcheance(const QString &meansCode, Currency amount, QDate date);
    TEcheance *addDefaultEcheance(Currency amount);
    /// Takes all allocations from a due date, and gives it that amount.
    void reopen(TEcheance &due, Currency amount);
    void remove(TEcheance &due);
    void announceRemoval();
    bool settleByHand(int ehID, bool settled);
    std::unique_ptr<TEcheances> ComputeFromModeReg(const QVariant &termsCode, Currency amount);
    void AdjustMontants();
    void dropAllocationsAndListThem(const QList<TEcheance *> &dues);

    QString objectionTo(const TEcheance &due, Currency amount) const;
    bool SetAllocation(TEcheance &due, Currency amount);
    void applyAllocation(TEcheance &due, Currency amount);
    bool IsReglementTransfere() const;

    const TradeSide &side_;
    QString tiersID_;
    bool changedHands_ = false; ///< since the last save, from one third party to another
    int documentID_ = NoKey;
    int reglementID_ = NoKey;
    QVariant modeRegID_;
    QDate baseDate_;
    bool baseDateMoved_ = false;

    TEcheances echeances_;
    TEchRegs echRegs_;
    quint64 loads_ = 0;
    int currentNumber_ = 0;
    QString lastError_;

    bool locked_ = false;
    bool locksLapsed_ = false; ///< a rollback has brought back changes whose locks were given up
    bool lockLinked_ = false;
    LockGroup allocationLocks_{"EchReg", "egID"};
    LockGroup documentLocks_;
    LockGroup dueDateLocks_{"Echeance", "ehID"};

    int updateCount_ = 0;
    bool changePending_ = false;
    bool generating_ = false;
    bool inAcompte_ = false;
    bool saving_ = false;
    bool askedOnce_ = false;
    bool errorsShown_ = false;

    std::unique_ptr<TTreeListEcheancier> treeList_;
};
