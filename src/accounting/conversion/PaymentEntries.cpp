#include "accounting/conversion/PaymentEntries.h"

#include "foundation/company/Database.h"
#include "foundation/tools/SqlText.h"
#include "settlements/SharedTexts.h"
#include "settlements/payments/ProductPayments.h"

namespace accounting {

namespace {

constexpr TextId Bank{3453};
constexpr TextId CustomerPayment{24402};
constexpr TextId SupplierPayment{24403};

constexpr int PayerLabelLength = 40;
constexpr int PaymentsPerAdvance = 500;

struct StoredPayment {
    int key;
    QString party;
    QDate date;
    Currency amount;
    QString bankCode;
    TVyReglement::BanqueInfo bank;
};

std::vector<StoredPayment> readPayments(const TradeSide &side, const Selection &selection)
{
    const QString sql = "SELECT rgID,rgTiersID,rgDate,rgMontant,rgbqID,bqCompte,bqJournal,bqNom" +
                        paymentsFrom(side, selection) + " ORDER BY rgbqID,rgDate,rgID";
    std::vector<StoredPayment> payments;
    for (Rows row = GetAppDatabase().query(sql); row.next();)
        payments.push_back({.key = int(row.integer(0)),
                            .party = row.text(1),
                            .date = row.dateTime(2).date(),
                            .amount = row.money(3),
                            .bankCode = row.text(4),
                            .bank = {row.text(5), row.text(6), row.text(7)}});
    return payments;
}

/// Books the payments of one side.
class PaymentBooks {
public:
    PaymentBooks(const TradeSide &side, TComptaInfo &ledger) : side_(side), ledger_(ledger) {}

    void TransferToCpta(const StoredPayment &payment)
    {
        const BookingRules &rules = ledger_.Rules;
        const Party party = ledger_.AddTiersAccount(payment.party, side_);
        const QString bank = payment.bank.account.isEmpty() ? rules.bank : payment.bank.account;
        listBank(bank, payment.bank.name);

        TEcritureCpta entry{
            .type = side_.isPurchases ? EntryType::SupplierPayment : EntryType::CustomerPayment,
            .date = payment.date,
            .journal = payment.bank.journal.isEmpty() ? rules.bankJournal : payment.bank.journal,
            .number = QString::number(payment.key)};
        const Sense partySense = side_.isPurchases ? Sense::Debit : Sense::Credit;
        entry.AddLine({.account = party.account,
                       .amount = payment.amount,
                       .sense = partySense,
                       .label = GetLibTransTiers(party),
                       .mergedLabel = mergedLabel_});
        entry.AddLine({.account = bank,
                       .amount = payment.amount,
                       .sense = OppositeSense(partySense),
                       .label = GetLibTransBanque(payment.bankCode),
                       .mergedLabel = mergedLabel_});
        ledger_.AddEntry(std::move(entry), kindName_);
    }

private:
    QString GetLibTransTiers(const Party &party) const
    {
        return QString(ledger_.Rules.payerLabel)
            .replace(u"{3}"_qs, side_.partyTable)
            .replace(u"{4}"_qs, party.title)
            .replace(u"{5}"_qs, party.name)
            .left(PayerLabelLength);
    }

    QString GetLibTransBanque(const QString &bankCode) const
    {
        return QString(ledger_.Rules.bankLabel).replace(u"{6}"_qs, bankWord_).replace(u"{7}"_qs, bankCode);
    }

    void listBank(const QString &number, const QString &bankName)
    {
        TCompte *account = ledger_.Accounts.FindByNumber(number);
        if (!account)
            account = &ledger_.Accounts.AddAccount({.number = number, .ownerKey = bankName});
        if (account->ownerKey != bankName)
            account->ownerKey = SharedAccountName;
        account->kind = AccountKind::Bank;
        account->name = bankWord_;
    }

    const TradeSide &side_;
    TComptaInfo &ledger_;
    const QString bankWord_ = LoadText(Bank);
    const QString kindName_ = LoadText(side_.isPurchases ? SupplierPayment : CustomerPayment);
    const QString mergedLabel_ = LoadText(side_.isPurchases ? Text::Suppliers : Text::Customers);
};

} // namespace

QString paymentsFrom(const TradeSide &side, const Selection &selection, bool withBank)
{
    QString sql = " FROM Reglement LEFT JOIN Banque ON bqID=rgbqID WHERE rgMontant>0 AND rgType";
    sql += (side.isPurchases ? "<>" : "=") + SQLTextLiteral(salesSide().paymentType);
    sql += withBank ? " AND rgbqID<>''" : " AND (rgbqID='' OR rgbqID IS NULL)";
    if (!selection.alsoTransferred)
        sql += " AND (rgTrans=" + SQLBoolToStr(false) + " OR rgTrans IS NULL)";
    return sql + selection.periodCondition("rgDate");
}

QList<int> TransferPaymentsToCpta(const TradeSide &side, const Selection &selection, TComptaInfo &ledger,
                                  const Advance &advance)
{
    const std::vector<StoredPayment> payments = readPayments(side, selection);
    PaymentBooks books(side, ledger);
    QList<int> booked;
    for (const StoredPayment &payment : payments) {
        if (advance && booked.size() % PaymentsPerAdvance == 0)
            advance(booked.size(), std::ssize(payments));
        books.TransferToCpta(payment);
        booked << payment.key;
    }
    return booked;
}

} // namespace accounting
