#pragma once

#include "business/objects/TableObject.h"
#include "foundation/installation/NumberedTexts.h"
#include "settlements/due_dates/Schedule.h"

/// Money received from a customer or paid to a supplier, allocated to due dates through its own schedule.
///
/// The payment, its allocations, the due dates, their documents and the third party's balance are saved, or
/// deleted, in one transaction; after a failure the same object can try again. The third party of a stored
/// payment never changes. While it is edited, it holds the locks of its third party and of its documents.
///
///     payment->Append();
///     payment->field("rgTiersID").SetAsString("ANA");
///     payment->GetEcheancier().AllocateByID(dueDate, "50.00"_eur);   // gives the payment its amount
///     payment->Post();
class TReglement : public TAppObjDB {
public:
    ~TReglement() override;

    const TradeSide &side() const { return side_; }
    /// Made and loaded on first use.
    TEcheancier &GetEcheancier();
    /// Allocates all that is open of a due date; with `makeCurrent` the schedule lists no other. True without
    /// doing anything when there is no schedule yet, or the due date isn't in it.
    bool AllocateEcheance(int ehID, bool makeCurrent = false);
    /// The same for the due date that a new payment is begun for. As long as this is its only allocation, and
    /// nobody has changed it, it follows the amount, but never exceeds what is open.
    bool ProposeEcheance(int ehID, bool makeCurrent);
    /// A payment of 0 that nets invoices against credit notes.
    bool IsCompensation() const { return schedule_ && schedule_->IsCompensation(); }

    bool IsTiersValid(const QString &code) const;
    void SetTypeReg(const QString &meansCode) { field("rgTypeReg").SetAsString(meansCode); }

    /// Whether a payment that is in the accounts may still be changed and deleted.
    virtual bool CanUnlockTransferred() const { return false; }
    bool changesWhatTheAccountsHold() const;
    /// Throws when the stored payment is in the accounts, and no user may delete it.
    void refuseIfTheAccountsKeepIt();
    virtual bool IsInRemise() const { return false; }
    virtual QString GetCurrencySymbol() const { return {}; }

    bool NoTiersLock = false;    ///< the caller holds the third party's lock
    bool NoEcheanceLock = false; ///< and those of the due dates; set it before the schedule is made
    /// The documents are neither locked nor saved again: the caller has them open.
    void SetSkipLinkedRefresh(bool skip);
    QString recordName() const override;

    using Event = std::function<void(TReglement &)>;
    Event OnBanqueChange;
    Event OnMontantChange; ///< only while there is a schedule
    /// Tells the user why, before the former amount comes back. Without it, a message does.
    Event OnMontantRefused;
    Event OnTypeRegChange; ///< after every change of the schedule

    bool LockRecord() override;
    bool UnlockRecord() override;

    // The rest of the interface, which nothing in the program calls.

    /// Of the stored payment when the field is empty.
    QString GetTiersID() const;
    /// 0 when there is no such payment.
    static Currency GetStoredMontant(int rgID);
    /// Whether the accounts want an entry for it.
    bool IsTransferable() const;

protected:
    TReglement(const TradeSide &side, QObject *owner);

    virtual std::unique_ptr<TEcheancier> createEcheancier(const QString &tiersID) const = 0;
    virtual bool RefusesProspects() const { return true; }
    virtual bool ConfirmTransferredChange();

    void closing() override;
    void BindTable() override;
    void DeclareFields() override;
    bool InitNewRecord() override;
    bool DoLoad() override;
    bool RestoreLoadedValues() override;
    void DoFieldChange(TAppObjField *changed) override;
    void DoCalcFields() override;
    bool DoValidate() override;
    bool DoWrite() override;
    bool DoDelete() override;
    void DoAssignTo(TAppObjData &destination) override;

private:
    struct Stored {
        QString tiersID;
        Currency amount;
        QDate date;
        bool transferred;
    };
    struct Allocated {
        int count;
        Currency sum;
    };

    int id() const;
    QString tiers() const { return field("rgTiersID").GetAsString(); }
    Currency amount() const { return field("rgMontant").GetAsCurrency(); }
    /// Nothing when there is no such payment on this side.
    std::optional<Stored> stored() const;
    Stored mustBeStored() const;
    Allocated storedAllocations() const;
    QList<int> allocatedDocuments() const;
    bool isProspect(const QString &code) const;
    QString describe(TextId text, const Stored &payment);

    void makeEcheancier(const QString &tiersID);
    bool reloadEcheancier();
    void echeancierChanged();
    void amountChanged();
    void takeAmountOfAllocations(Currency newAmount);
    bool allocationsForbid(Currency newAmount) const;
    /// False when the allocations are the user's own.
    bool proposalFollows();
    void tiersChanged();
    void putBack(TAppObjField &refused, QVariant value);

    void checkTiers();
    void checkAmount();

    bool lockTiers(const QString &code);
    bool lockLinkedDocuments();
    bool lockEcheancier(const QString &tiersID);
    void unlockRelated();
    /// Runs `work` in a transaction, under the locks of the third party and of the documents, and
    /// reports its failure.
    bool runLocked(const QString &tiersID, const std::function<bool()> &work);
    bool writeAll();
    bool deleteAll();

    const TradeSide &side_;
    struct Proposal {
        int dueDate;
        Currency allocated;
    };

    std::unique_ptr<TEcheancier> schedule_;
    std::optional<Proposal> proposal_;
    QString lockedTiers_;
    LockGroup documentLocks_;
    bool skipLinkedRefresh_ = false;
    bool settingOwnField_ = false;
};

/// One row of the due dates, for what a schedule leaves alone: its state.
class TObjEcheance : public TAppObjDB {
public:
    using TAppObjDB::TAppObjDB;
    /// That it is still in the state that was loaded. Schedules change the rest at any time.
    QString unchangedCondition() const override;

protected:
    void BindTable() override;
};
