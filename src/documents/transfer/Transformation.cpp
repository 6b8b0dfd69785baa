// A transformation. The target is built, and the user is asked, under the lock of the source and before the
// transaction, which only writes.

#include "business/company/QuoteStates.h"
#include "documents/kinds/CorrectiveInvoices.h"
#include "documents/kinds/OrderDeliveries.h"
#include "documents/trade/CancelledDeposits.h"
#include "documents/trade/CreditPayments.h"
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
    target->BilledNotes = notesBilledBy(*target, *source, request.options);
    // Whoever bills a note once more has agreed to it already.
    const QList<NoteGoods> billed =
        source->pe().Trans.isOn() ? QList<NoteGoods>() : goodsOnOtherBills(*target);
    const bool leavesOut = !billed.isEmpty() && (request.silent || !agreesToBillAgain(billed));
    if ((leavesOut && !leaveOutWhatIsBilled(*target, !request.silent)) || !target->confirmSave())
        return nullptr;

    const bool cancels = source->kind().is(DocRole::Invoice) && target->kind().isCreditNote();
    const bool debitedAnyway = cancels && source->IsVente() && isAtBank(source->key());

    const BusyCursor busy;
    source->setOption(ooSilent);
    GetAppDatabase().transaction([&] {
        source->FinishTransfer(*target);
        if (source->kind().isOrder() && target->kind().is(DocRole::Invoice))
            tellWhatOnlyNotesSay(*target);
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
    if (!pe().Trans.isOn() && target.BilledNotes.contains(key()))
        return; // its save has closed this note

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
