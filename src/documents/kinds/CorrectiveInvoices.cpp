#include "documents/kinds/CorrectiveInvoices.h"

#include "business/company/ProductParameters.h"
#include "documents/trade/CancelledDeposits.h"
#include "documents/trade/CreditPayments.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/RemittedDebits.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/transfer/TransformationSteps.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "settlements/due_dates/DueDateRules.h"
#include "settlements/due_dates/Schedule.h"

namespace {

constexpr TextId Corrected{11010};
constexpr TextId DepositPaymentMoved{11042};
constexpr TextId ModelOfPeriodicInvoice{11839};
constexpr TextId InvoiceKeepsDeposits{26100};
constexpr TextId DepositsAreFreed{26101};

bool isPeriodicModel(const TransferRequest &request)
{
    return request.targetType == DocType::SalesCorrective &&
           valueAs<int>(GetAppDatabase().value("SELECT COUNT(*) FROM FactPerio WHERE fpveID=?",
                                               {request.sourceKey})) > 0;
}

/// `NoDocument` unlinks.
void linkToCorrective(TVyPceAchVte &document, int corrective)
{
    document.pe().Trans.set(corrective != NoDocument);
    document.pe().IDNext.set(corrective);
    document.pe().IDFactRect.set(corrective);
}

/// What keeps deposits from leaving or joining an invoice.
enum class DepositBar {
    None,
    /// Its entry holds the deposits that it deducted when it was transferred, and is never made again: the
    /// accounts would deduct them twice, or never.
    InAccounts,
    /// Its VAT, which has been declared, would change.
    OfEarlierMonth,
};

DepositBar barToDepositMove(const TVyPceAchVte &invoice, const TVyPceAchVte &from, QDate correction)
{
    const auto monthOf = [](QDate date) { return std::pair(date.year(), date.month()); };
    if (from.Acomptes().deposits().isEmpty())
        return DepositBar::None;
    if (invoice.pe().TransCpta.isOn())
        return DepositBar::InAccounts;
    return monthOf(invoice.pe().Date.date()) < monthOf(correction) ? DepositBar::OfEarlierMonth
                                                                   : DepositBar::None;
}

QString noticeOfKeptDeposits(DepositBar bar, const QString &invoice)
{
    return bar == DepositBar::InAccounts
               ? FormatText(InvoiceKeepsDeposits, invoice)
               : Format(::tr("La facture %s est d'un mois antérieur à sa rectification, et garde donc ses "
                             "acomptes : ce qui a été déclaré ne change pas. La facture rectificative ne les "
                             "déduit pas : leur montant est sur l'avoir, qui lui est déjà affecté."),
                        invoice);
}

QString noticeOfFreedDeposits(DepositBar bar, const QString &invoice)
{
    return bar == DepositBar::InAccounts
               ? FormatText(DepositsAreFreed, invoice)
               : Format(
                     ::tr("La facture %s est d'un mois antérieur à sa rectification, et ne reçoit donc pas "
                          "les acomptes de la facture rectificative : ce qui a été déclaré ne change pas. "
                          "Ils sont libres pour une autre facture."),
                     invoice);
}

/// A sale deducts deposit documents, a purchase amounts.
void deductSameDeposits(const TVyPceAchVte &from, TVyPceAchVte &to)
{
    {
        const auto held = to.holdSchedule();
        if (!from.IsVente())
            to.setDepositAmounts(from.pe().Acompte.money(), from.pe().AcomptePr.money());
        for (const Deposit &deposit : from.Acomptes().deposits())
            require(to.AddAcompte(deposit.key, true), to);
    }
    to.updateSchedule();
}

/// What the due dates of an invoice lack of what is left to pay.
Currency unscheduledOf(const TVyPceAchVte &invoice)
{
    Currency rest = invoice.pe().NetPayer.money();
    for (const TEcheance *due : invoice.GetEcheancier().Echeances())
        rest -= due->ehAcompte ? Currency() : due->ehMontant;
    return rest;
}

/// What they were worth gets a due date of its own: spread over the others, it would cost those their
/// payments.
void dropDeposits(TVyPceAchVte &invoice)
{
    {
        const auto held = invoice.holdSchedule();
        if (!invoice.IsVente())
            invoice.setDepositAmounts(0, 0);
        for (const Deposit &deposit : invoice.Acomptes().deposits())
            require(invoice.RemoveAcompte(deposit.key), invoice);

        TEcheancier &schedule = invoice.GetEcheancier();
        QDate last = invoice.pe().Date.date();
        for (const TEcheance *due : schedule.Echeances())
            last = std::max(last, due->ehDate);
        if (const Currency rest = unscheduledOf(invoice); !rest.isZero())
            require(schedule.NewEcheance(Means::Cheque, rest, last), invoice, schedule.lastError());
    }
    invoice.updateSchedule();
}

/// Null when something has been paid, or written off, of every due date.
const TEcheance *newestUntouched(const TEcheancier &schedule)
{
    const TEcheance *newest = nullptr;
    for (const TEcheance *due : schedule.Echeances()) {
        const bool untouched =
            !due->ehAcompte && !due->ehSoldee && !due->ehMontant.isZero() && due->ehSoldeDu == due->ehMontant;
        if (untouched && (!newest || due->ehID > newest->ehID))
            newest = due;
    }
    return newest;
}

/// Undoes `dropDeposits`. The corrective invoice may deduct other deposits by now: the difference then goes
/// to the due dates that are unpaid, as far as it can.
void giveDepositsBack(const TVyPceAchVte &corrective, TVyPceAchVte &invoice)
{
    {
        const auto held = invoice.holdSchedule();
        deductSameDeposits(corrective, invoice);

        TEcheancier &schedule = invoice.GetEcheancier();
        for (Currency rest; !(rest = unscheduledOf(invoice)).isZero();) {
            const TEcheance *due = newestUntouched(schedule);
            if (!due)
                break;
            const Currency amount = due->ehMontant + rest;
            const auto change = [amount](TEcheance &changed) { changed.setAmounts(amount, amount); };
            if (amount.isZero() || !SameSign(amount, due->ehMontant))
                schedule.DeleteEcheance(*due);
            else
                schedule.editEcheance(*due, change);
            require(unscheduledOf(invoice) != rest, invoice, schedule.lastError());
        }
    }
    invoice.updateSchedule();
}

/// Saves `to`, which deducts the same deposits as `from`, and gives it what has been paid of them. False when
/// nothing has.
bool TransferSettlements(TVyPceAchVte &from, TVyPceAchVte &to)
{
    require(to.Post(), to);
    if (from.IsVente() || !moveDepositPayments(from.side(), from.key(), to.key()))
        return false;
    require(from.GetEcheancier().Reload(), from);
    return true;
}

/// The three documents of a correction, before anything is written.
struct Correction {
    std::unique_ptr<TVyPceAchVte> invoice, creditNote, corrective;
    bool leavesRemittance = false;
    DepositBar depositBar = DepositBar::None;

    /// False when the invoice can't be corrected, or the user gives up.
    bool prepare(TransferRequest request)
    {
        invoice = lockSource(request);
        if (!invoice)
            return false;
        // The corrective invoice gets due dates of its own, which are in no remittance.
        if (invoice->IsVente() &&
            !acceptsSecondDebit(secondDebitWarnings(invoice->key()),
                                tr("Voulez-vous rectifier la facture malgré tout ?"), request.silent))
            return false;
        leavesRemittance = invoice->IsVente() && awaitsDebit(invoice->key());
        const int correctiveType =
            std::exchange(request.targetType, typeOfRole(*invoice, DocRole::CreditNote));
        request.silent = true;
        creditNote = invoice->CreateTarget(request);

        corrective = TVyPceAchVte::startCopy({.targetType = correctiveType,
                                              .source = invoice.get(),
                                              .date = request.date,
                                              .number = request.number,
                                              .silent = true});
        require(bool(corrective), *invoice);
        invoice->AddSourceRefLine(*corrective, false);
        {
            const auto held = corrective->holdSchedule();
            corrective->Prix().RecalcAll(false);
        }
        depositBar = barToDepositMove(*invoice, *invoice, corrective->pe().Date.date());
        if (depositBar == DepositBar::None)
            deductSameDeposits(*invoice, *corrective);
        else
            corrective->updateSchedule();
        warnOfCancelledDeposits(*corrective);
        return creditNote->confirmSave() && corrective->confirmSave();
    }

    /// True when the payment of a deposit has moved.
    bool write()
    {
        // The goods come back before they leave again.
        linkToCorrective(*creditNote, corrective->key());
        postTarget(*creditNote);
        const bool paymentMoved = TransferSettlements(*invoice, *corrective);

        if (depositBar == DepositBar::None)
            dropDeposits(*invoice);
        linkToCorrective(*invoice, corrective->key());
        require(invoice->Post(), *invoice);

        netDocuments(invoice->side(), invoice->pe().TiersID.text(), invoice->key(), creditNote->key());
        // What had been paid of the invoice has been paid of its successor.
        netDocuments(invoice->side(), invoice->pe().TiersID.text(), corrective->key(), creditNote->key());
        return paymentMoved;
    }
};

} // namespace

QVariant TVyPceAchVteFactRectif::Transfer(const TransferRequest &request)
{
    Correction correction;
    bool paymentMoved = false;
    const QVariant key = runTransformation([&] {
        if (isPeriodicModel(request))
            return showError(LoadText(ModelOfPeriodicInvoice)), nullValue();
        if (!correction.prepare(request))
            return nullValue();
        const BusyCursor busy;
        GetDatabase().transaction([&] { paymentMoved = correction.write(); });
        return correction.corrective->GetKeyValue();
    });
    if (isNothing(key))
        return key;

    if (paymentMoved)
        showInformation(LoadText(DepositPaymentMoved));
    if (correction.depositBar != DepositBar::None)
        showInformation(noticeOfKeptDeposits(correction.depositBar, correction.invoice->pe().Numero.text()));
    if (correction.leavesRemittance)
        showWarning(::tr("La facture rectifiée ne sera pas prélevée par sa remise, et la facture "
                         "rectificative n'est dans aucune. Mettez-la dans une nouvelle remise."));
    showInformation(FormatText(Corrected, correction.corrective->pe().Numero.text()));
    if (request.onCreated)
        request.onCreated(*correction.creditNote);
    return key;
}

void TVyPceAchVteFactRectif::AfterLoadHeader()
{
    TVyPceAchVte::AfterLoadHeader();
    if (!GetAppParamsVy().isOn("cpUnLockDocTransfCpta") && !GetAvoirTransfere().isEmpty())
        makeReadOnly();
}

bool TVyPceAchVteFactRectif::DeleteRelated()
{
    return (hasOption(ooPurge) || succeeds([this] { return restoreInvoice(), true; })) &&
           TVyPceAchVte::DeleteRelated();
}

void TVyPceAchVteFactRectif::restoreInvoice()
{
    const StoredDocuments documents(side());
    const auto linked = [&](DocRole role) {
        const QVariant found =
            documents.first("veID", "veIDFactRect=? AND veType=?", {key(), typeOfRole(*this, role)});
        if (isNothing(found))
            throw Error(::tr("La facture rectifiée ou son avoir est introuvable."));
        return valueAs<int>(found);
    };
    const auto lock = [this](DocRole role, int documentKey) {
        std::unique_ptr<TVyPceAchVte> document = lockDocument(typeOfRole(*this, role), documentKey, true);
        if (!document)
            throw Error(::tr("La facture rectifiée ou son avoir ne peut pas être modifié pour le moment."));
        return document;
    };
    const int invoiceKey = linked(DocRole::Invoice), creditKey = linked(DocRole::CreditNote);

    undoNetting(side(), invoiceKey, creditKey);
    undoNetting(side(), key(), creditKey);
    require(GetEcheancier().Reload(), *this);

    documents.mark(creditKey, {{"veIDFactRect", NoDocument}});
    const std::unique_ptr<TVyPceAchVte> creditNote = lock(DocRole::CreditNote, creditKey);
    require(creditNote->Delete(), *creditNote);

    const std::unique_ptr<TVyPceAchVte> invoice = lock(DocRole::Invoice, invoiceKey);
    linkToCorrective(*invoice, NoDocument);
    if (const DepositBar bar = barToDepositMove(*invoice, *this, pe().Date.date()); bar != DepositBar::None)
        GetDatabase().GetConnection().afterCommit(
            [notice = noticeOfFreedDeposits(bar, invoice->pe().Numero.text())] { showWarning(notice); });
    else
        giveDepositsBack(*this, *invoice);
    TransferSettlements(*this, *invoice);
}

void TVyPceVteFactRectif::BindTable()
{
    TVyPceAchVteFactRectif::BindTable();
    AddDeleteCheck({"fpveID", "FactPerio"});
}
