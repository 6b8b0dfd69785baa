// A transformation. The target is built, and the user is asked, under the lock of the source and before the
// transaction, which only writes.

#include "business/company/QuoteStates.h"
#include "documents/arithmetic/Quantities.h"
#include "documents/kinds/CorrectiveInvoices.h"
#include "documents/kinds/OrderDeliveries.h"
#include "documents/trade/CancelledDeposits.h"
#include "documents/trade/CreditPayments.h"
#include "documents/trade/DeliveredGoods.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/Purging.h"
#include "documents/trade/RemittedDebits.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/transfer/Repetitions.h"
#include "documents/transfer/TransformationSteps.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "settlements/TradeSide.h"

namespace {

constexpr TextId NotTransformed{11008};
constexpr TextId GoOnThoughBlocked{11052};

bool mayBecome(const TVyPceAchVte &source, const DocumentKind &target)
{
    using enum DocRole;
    const bool transformed = source.pe().Trans.isOn();
    if (target.family != source.GetFamily() ||
        !TVyPceAchVte::CanTransfer(source.GetStoredType(), transformed))
        return false;
    if (transformed)
        return target.isReturn();
    if (target.is(Corrective))
        return source.kind().is(Invoice);
    return !(source.kind().isOrder() && target.is(DeliveryNote) &&
             TVyPceAchVteComm::IsEtatLivre(source.pe().Livree.text()));
}

bool isStored(const TransferRequest &request)
{
    const TradeSide &side = TVyPceAchVte::IsTypeVente(request.sourceType) ? salesSide() : purchaseSide();
    return !StoredDocuments(side).row("veID", valueAs<int>(request.sourceKey)).isEmpty();
}

bool isBlocked(const QString &customer)
{
    return valueAs<bool>(GetAppDatabase().value("SELECT clBloque FROM Client WHERE clID=?", {customer}));
}

bool goesOnThoughBlocked()
{
    return !Uninterrupted::isActive() && ask({.text = LoadText(GoOnThoughBlocked),
                                              .kind = MessageKind::Warning,
                                              .buttons = Answer::Yes | Answer::No,
                                              .defaultAnswer = Answer::No,
                                              .title = {}}) == Answer::Yes;
}

bool isBillOfNote(const TVyPceAchVte &source, const TVyPceAchVte &target)
{
    using enum DocRole;
    return (source.kind().is(DeliveryNote) && target.kind().is(Invoice)) ||
           (source.kind().is(ReturnNote) && target.kind().is(CreditNote));
}

QList<int> openNotesOf(const TVyPceAchVte &order)
{
    QList<int> notes;
    for (const QVariantList &row : StoredDocuments(order.side())
                                       .rows("veID", "veIDPrec=? AND veType=? AND veTrans=?",
                                             {order.key(), typeOfRole(order, DocRole::DeliveryNote), false}))
        notes << valueAs<int>(row[0]);
    return notes;
}

/// Those whose goods `bill` is about to bill.
QList<int> notesBilledBy(const TVyPceAchVte &bill, const TVyPceAchVte &source, TransferOptions options)
{
    if (isBillOfNote(source, bill))
        return {source.key()};
    const bool billsDelivered =
        source.kind().isOrder() && bill.kind().is(DocRole::Invoice) && !options.testFlag(toOnlyRemaining);
    return billsDelivered ? openNotesOf(source) : QList<int>();
}

/// The invoice of an order closes the notes whose goods it holds, as that of grouped notes does. What they
/// have moved beyond the order is told: it can be added to an invoice, unless one has it already.
void closeNotes(const TVyPceAchVte &order, const TVyPceAchVte &invoice, const GoodsByArticle &billedElsewhere)
{
    const StoredDocuments documents(order.side());
    GoodsByArticle missing;
    for (const int note : openNotesOf(order)) {
        if (!invoiceHoldingNote(order.side(), note))
            continue;
        closeNote(order.side(), note, {invoice.key(), {}});
        for (const auto &[article, quantity] : documents.quantities("vlQte", note).asKeyValueRange())
            missing[article] += quantity;
    }
    for (const auto &[article, held] : documents.quantities("vlQteBL", invoice.key()).asKeyValueRange())
        missing[article] -= held;
    for (const auto &[article, held] : billedElsewhere.asKeyValueRange())
        missing[article] -= held;

    QStringList described;
    for (const auto &[article, quantity] : std::as_const(missing).asKeyValueRange()) {
        if (cleaned(quantity) > 0)
            described << describeGoods(article, quantity);
    }
    if (!described.isEmpty() && !invoice.hasOption(ooSilent))
        GetAppDatabase().GetConnection().afterCommit([text = described.join(", ")] {
            showInformation(Format(tr("Les bons de la commande ont aussi déplacé ces marchandises, que sa "
                                      "facture ne contient pas : %s. Pour les facturer, ajoutez-les à une "
                                      "facture."),
                                   text));
        });
}

/// Null when nothing has been made.
std::unique_ptr<TVyPceAchVte> transform(const TransferRequest &request)
{
    const std::unique_ptr<TVyPceAchVte> source = lockSource(request);
    if (!source)
        return nullptr;
    if (auto *order = dynamic_cast<TVyPceAchVteCommLivr *>(source.get());
        order && !TVyPceAchVte::IsTypeFact(request.targetType))
        order->LivrerReste();

    std::unique_ptr<TVyPceAchVte> target = source->CreateTarget(request);
    if (!target)
        return nullptr;
    const QList<int> notes = notesBilledBy(*target, *source, request.options);
    const auto billedElsewhere = notes.isEmpty() ? GoodsByArticle() : leaveOutWhatIsBilled(*target, notes);
    if (!billedElsewhere || !target->confirmSave())
        return nullptr;

    const bool cancels = source->kind().is(DocRole::Invoice) && target->kind().isCreditNote();
    const bool debitedAnyway = cancels && source->IsVente() && isAtBank(source->key());

    const BusyCursor busy;
    source->setOption(ooSilent);
    GetAppDatabase().transaction([&] {
        source->FinishTransfer(*target);
        if (source->kind().isOrder() && target->kind().is(DocRole::Invoice))
            closeNotes(*source, *target, *billedElsewhere);
        // Nobody is to be asked for the money of what is cancelled.
        if (cancels)
            netDocuments(source->side(), source->pe().TiersID.text(), source->key(), target->key());
    });
    if (target->kind().is(DocRole::DepositCreditNote))
        warnOfCreditedDeposit(*source, *target);
    if (debitedAnyway)
        showWarning(Format(tr("La facture %s a déjà été transmise à la banque, qui la prélèvera malgré son "
                              "avoir. Ce qu'elle prélève sera dû au client."),
                           source->pe().Numero.text()));
    return target;
}

} // namespace

std::unique_ptr<TVyPceAchVte> lockSource(const TransferRequest &request)
{
    const DocumentKind *target = findDocumentKind(request.targetType);
    std::unique_ptr<TVyPceAchVte> source = lockDocument(request.sourceType, request.sourceKey, false);
    if (!target)
        return nullptr;
    // Somebody else may have transformed or deleted it while the user was asked what to make of it.
    if (source ? !mayBecome(*source, *target) : !isStored(request)) {
        showInformation(tr("Cette pièce ne peut plus être transformée."));
        return nullptr;
    }
    if (!source)
        return nullptr;
    if (source->IsVente() && isBlocked(source->pe().TiersID.text()) && !goesOnThoughBlocked())
        return nullptr;
    if (!acceptsRepetition(*source, request))
        return nullptr;
    return source;
}

QVariant runTransformation(const std::function<QVariant()> &work)
{
    try {
        return work();
    } catch (const Error &error) {
        if (!error.message().isEmpty())
            showError(error.message());
        showInformation(LoadText(NotTransformed));
        return nullValue();
    }
}

// The transformation

bool TVyPceAchVte::CanTransfer(int type, bool transformed)
{
    using enum DocRole;
    const DocumentKind *kind = findDocumentKind(type);
    return kind && !kind->is(CreditNote, DepositCreditNote) &&
           (!transformed || kind->is(DeliveryNote, ReturnNote));
}

QVariant TVyPceAchVte::Transfer(const TransferRequest &request)
{
    if (IsTypeFactRectif(request.targetType))
        return TVyPceAchVteFactRectif::Transfer(request);

    std::unique_ptr<TVyPceAchVte> target;
    const QVariant key = runTransformation([&] {
        target = transform(request);
        return target ? target->GetKeyValue() : nullValue();
    });
    if (target && request.onCreated)
        request.onCreated(*target);
    return key;
}

void TVyPceAchVte::FinishTransfer(TVyPceAchVte &target)
{
    postTarget(target);

    // Were an invoiced note to name its return instead, the delete of that return would open it for billing.
    const StoredDocuments documents(side());
    const int next = pe().IDNext.integer(NoDocument);
    if (pe().Trans.isOn() &&
        (next == PurgedDocument || IsTypeFact(valueAs<int>(documents.value("veType", next)))))
        return;

    StoredDocuments::Changes marks{{"veTrans", true}, {"veIDNext", target.key()}};
    if (kind().is(DocRole::Quote) && pe().Etat)
        marks.emplaceBack("veEtat", int(TransformedQuote));
    require(documents.mark(key(), marks, "veTrans=?", {pe().Trans.isOn()}), *this);
}
