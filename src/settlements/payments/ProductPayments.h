#pragma once

// The product's schedules, payments and due dates, for customers and for suppliers.

#include "business/RecordTypes.h"
#include "settlements/payments/Payment.h"

class TVyEcheancier : public TEcheancier {
public:
    int GetMontantDecimals() const override;
    QString GetCurrencySymbol() const override;

protected:
    using TEcheancier::TEcheancier;
};

class TVyEcheancierClient : public TVyEcheancier {
public:
    explicit TVyEcheancierClient(const QString &tiersID = {}) : TVyEcheancier(salesSide(), tiersID) {}

protected:
    std::unique_ptr<TModeReg> createModeReg() const override;
};

/// A purchase carries its deposit as a due date, which every generation puts back.
class TVyEcheancierFournisseur : public TVyEcheancier {
public:
    explicit TVyEcheancierFournisseur(const QString &tiersID = {}) : TVyEcheancier(purchaseSide(), tiersID) {}

protected:
    std::unique_ptr<TModeReg> createModeReg() const override;
    void DoAfterGenerate() override { CreateAcompteEcheance(); }
};

/// A payment with what the company's parameters say of it, and what its accounting entry needs to know.
class TVyReglement : public TReglement {
public:
    struct BanqueInfo {
        QString account;
        QString journal;
        QString name;
    };

    bool CanUnlockTransferred() const override;
    QString GetCurrencySymbol() const override;

    static int GetAccountLength();

    // The names of the parameters that stand in for a missing account or journal, and what stands in for
    // those
    QString GetTiersAccountKey() const { return "cp" + side().partyTable; }
    QString GetTiersAccountDefault() const { return side().isPurchases ? "400" : "430"; }
    static QString GetFillTiersKey() { return "cpFillTiersWithZeros"; }
    static QString GetCpteBqKey() { return "cpCpteBanque"; }
    static QString GetCpteBqDefault() { return "572"; }
    static QString GetFillBqKey() { return "cpFillBqWithZeros"; }
    static QString GetJrlBqKey() { return "cpJrlBqe"; }

    // The rest of the interface, which nothing in the program calls.

    /// Empty texts without a bank.
    BanqueInfo GetBanqueInfo() const;
    QDate GetEntryDate() const { return field("rgDate").GetAsDate(); }
    QString GetReglementIDText() const { return keyText(); }
    /// The journal of a settled document of that kind; only a sales invoice has one.
    static QString GetDocJournal(int documentKind);
    static bool AccountsLocked();

protected:
    using TReglement::TReglement;
};

class TVyReglementClient : public TVyReglement {
public:
    static constexpr int NavigatorType = RecordType::CustomerPayment;

    explicit TVyReglementClient(QObject *owner = nullptr) : TVyReglement(salesSide(), owner) {}

    /// Whether one of the due dates that it is allocated to is in a remittance.
    bool IsInRemise() const override;

protected:
    std::unique_ptr<TEcheancier> createEcheancier(const QString &tiersID) const override;
};

class TVyReglementFournisseur : public TVyReglement {
public:
    static constexpr int NavigatorType = RecordType::SupplierPayment;

    explicit TVyReglementFournisseur(QObject *owner = nullptr) : TVyReglement(purchaseSide(), owner) {}

protected:
    std::unique_ptr<TEcheancier> createEcheancier(const QString &tiersID) const override;
    bool RefusesProspects() const override { return false; }
};

/// The values of `ehEtat`.
namespace DueState {
inline constexpr char Open[] = "N";
inline constexpr char InRemittance[] = "S";
inline constexpr char Transmitted[] = "T";
inline constexpr char Returned[] = "R";
} // namespace DueState

class TObjEcheanceVyClient : public TObjEcheance {
public:
    static constexpr int NavigatorType = RecordType::CustomerDueDate;

    using TObjEcheance::TObjEcheance;

    /// Deletes those `among` these payments that are allocated to it, or are its customer's and allocated to
    /// nothing; all or none, without locking due dates or customer. Why it failed is in the error list. The
    /// amounts that this object shows are then out of date, and are never written back.
    bool DeleteReglements(const QList<int> &among);
    /// What the user lets go, when he is told each date and amount, of the payments of due dates that have
    /// been to the bank: those of their debits, but nothing that the customers have paid otherwise. Where
    /// there is none, `questionOfAll` asks about all. `silent`: he lets them go unasked.
    static QList<int> paymentsToDelete(const QList<int> &dueDates, const QString &questionOfAll,
                                       bool returned, bool silent = false);

    /// Both ask the user first, then change the state, with the payments that he wants deleted, in one
    /// transaction. Once the bank has been asked for a due date, that is the payment of its debit; without
    /// one, all are. A due date in a remittance stays as it is. His "no" is no failure.
    static bool SwitchToR(int ehID);
    static bool SwitchToT(int ehID);

    // The rest of the interface, which nothing in the program calls.

    bool HasAllocations() const;

private:
    bool deletePayments(const QList<int> &payments);
    static bool switchState(int ehID, const char *command);
};

class TObjEcheanceVyFournisseur : public TObjEcheance {
public:
    static constexpr int NavigatorType = RecordType::SupplierDueDate;

    using TObjEcheance::TObjEcheance;
};
