#include "documents/trade/CreditPayments.h"

#include "documents/trade/DocumentSteps.h"
#include "documents/trade/PaidState.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "settlements/TradeSide.h"
#include "settlements/due_dates/DueDateRules.h"
#include "settlements/due_dates/Schedule.h"
#include "settlements/payments/ProductPayments.h"

namespace {

constexpr char AllocationsOfDocument[] =
    " FROM EchReg INNER JOIN Echeance ON ehID=egehID WHERE ehIDDoc=? AND ehType=?";

std::unique_ptr<TReglement> createPayment(const TradeSide &side)
{
    std::unique_ptr<TReglement> payment;
    if (side.isPurchases)
        payment = create<TVyReglementFournisseur>();
    else
        payment = create<TVyReglementClient>();
    payment->setOption(ooSilent);
    payment->setOption(ooAutoLookups, false);
    payment->SetSkipLinkedRefresh(true);
    payment->NoTiersLock = payment->NoEcheanceLock = true;
    payment->GetEcheancier().NoLock = payment->GetEcheancier().Silent = true;
    return payment;
}

std::unique_ptr<TReglement> openPayment(const TradeSide &side, const QVariant &key)
{
    std::unique_ptr<TReglement> payment = createPayment(side);
    payment->SetKeyValue(key);
    require(payment->Refresh(), *payment);
    return payment;
}

void allocate(TReglement &payment, int dueDate, Currency amount)
{
    TEcheancier &schedule = payment.GetEcheancier();
    const bool allocated = schedule.AllocateByID(dueDate, amount);
    require(allocated, payment, schedule.lastError());
}

/// The due dates of a document that aren't settled.
struct OpenDueDates {
    OpenDueDates(const TradeSide &side, int document)
    {
        for (Rows due = GetAppDatabase().query("SELECT ehID,ehSoldeDu FROM Echeance WHERE ehIDDoc=? AND "
                                               "ehType=? AND ehSoldee=? ORDER BY ehDate,ehID",
                                               {document, side.isPurchases, false});
             due.next();) {
            amounts.emplaceBack(int(due.integer(0)), due.money(1));
            total += due.money(1);
        }
    }

    /// Earliest first. `amount` has the sign of `total`, and doesn't exceed it.
    void settle(TReglement &payment, Currency amount) const
    {
        for (const auto &[dueDate, open] : amounts) {
            const Currency share =
                std::clamp(open, std::min(amount, Currency()), std::max(amount, Currency()));
            if (!share.isZero())
                allocate(payment, dueDate, share);
            amount -= share;
        }
    }

    QList<std::pair<int, Currency>> amounts;
    Currency total;
};

} // namespace

int cancelledBy(const TVyPceAchVte &document)
{
    const TpeFields &pe = document.pe();
    const bool cancels = document.kind().isCreditNote() && pe.IDFactRect.integer(NoDocument) == NoDocument;
    return cancels ? pe.IDPrec.integer(NoDocument) : NoDocument;
}

std::optional<CreditPartner> creditPartnerOf(const TVyPceAchVte &document)
{
    using enum DocRole;
    const auto find = [&](const QString &condition,
                          const QVariantList &values) -> std::optional<CreditPartner> {
        const auto found =
            StoredDocuments(document.side()).rows("veID,veNumero,veTiersID", condition, values);
        if (found.isEmpty())
            return std::nullopt;
        const QVariantList &row = found.first();
        return CreditPartner{valueAs<int>(row[0]), valueAs<QString>(row[1]), valueAs<QString>(row[2])};
    };

    const TpeFields &pe = document.pe();
    if (document.State() == osInsert)
        return std::nullopt;
    if (const int cancelled = cancelledBy(document); cancelled != NoDocument)
        return find("veID=? AND veType=?", {cancelled, typeOfRole(document, Invoice)});
    const int creditNote = typeOfRole(document, CreditNote);
    // Both come from the corrected invoice.
    if (document.kind().is(Corrective))
        return find("veIDPrec=? AND veType=? AND veIDFactRect=?",
                    {pe.IDPrec.value(), creditNote, document.key()});
    if (document.kind().is(Invoice) && valueAs<bool>(pe.Trans.loaded()))
        return find("veIDPrec=? AND veType=?", {document.key(), creditNote});
    return std::nullopt;
}

bool netDocuments(const TradeSide &side, const QString &party, int invoice, int creditNote)
{
    OpenDueDates owed(side, invoice), credited(side, creditNote);
    if (owed.total < credited.total)
        std::swap(owed, credited);
    const Currency amount = std::min(owed.total, -credited.total);
    if (amount <= 0)
        return false;

    const std::unique_ptr<TReglement> payment = createPayment(side);
    require(payment->Append(), *payment);
    payment->field("rgTiersID").SetAsString(party);
    payment->SetTypeReg(Means::CreditNote);
    // The credit comes first: it is what pays.
    credited.settle(*payment, -amount);
    owed.settle(*payment, amount);
    require(payment->IsCompensation() && payment->Post(), *payment);
    for (const int document : {invoice, creditNote})
        refreshPaidState(side, document);
    return true;
}

bool isSettledByCreditAlone(const TradeSide &side, int document)
{
    const QString sql =
        QString("SELECT COUNT(*) FROM Reglement WHERE rgMontant<>0 AND rgID IN (SELECT egrgID%1)")
            .arg(AllocationsOfDocument);
    return valueAs<int>(GetAppDatabase().value(sql, {document, side.isPurchases})) == 0;
}

void undoNetting(const TradeSide &side, int invoice, int creditNote)
{
    const QString sql = QString("SELECT rgID FROM Reglement WHERE rgMontant=0 AND rgID IN (SELECT egrgID%1) "
                                "AND rgID IN (SELECT egrgID%1)")
                            .arg(AllocationsOfDocument);
    for (const QVariantList &row :
         GetAppDatabase().rows(sql, {invoice, side.isPurchases, creditNote, side.isPurchases})) {
        const QList<QVariantList> documents = GetAppDatabase().rows(
            "SELECT DISTINCT ehIDDoc FROM EchReg INNER JOIN Echeance ON ehID=egehID WHERE egrgID=?", row);
        const std::unique_ptr<TReglement> payment = openPayment(side, row.first());
        require(payment->Delete(), *payment);
        for (const QVariantList &document : documents)
            refreshPaidState(side, valueAs<int>(document.first()));
    }
}

bool moveDepositPayments(const TradeSide &side, int from, int to)
{
    TAppDatabase &database = GetAppDatabase();
    const QList<QVariantList> allocations =
        database.rows(QString("SELECT egrgID,egehID,egMontant%1 AND ehAcompte=?").arg(AllocationsOfDocument),
                      {from, side.isPurchases, true});
    if (allocations.isEmpty())
        return false;

    const int newDueDate =
        valueAs<int>(database.value("SELECT ehID FROM Echeance WHERE ehIDDoc=? AND ehType=? AND ehAcompte=?",
                                    {to, side.isPurchases, true}),
                     NoKey);
    for (const QVariantList &allocation : allocations) {
        const std::unique_ptr<TReglement> payment = openPayment(side, allocation[0]);
        require(payment->Edit(), *payment);
        allocate(*payment, valueAs<int>(allocation[1]), 0);
        allocate(*payment, newDueDate, valueAs<Currency>(allocation[2]));
        require(payment->Post(), *payment);
    }
    refreshPaidState(side, to);
    return true;
}
