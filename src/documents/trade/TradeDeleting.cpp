// What keeps a sales or purchase document from being deleted, and what its delete takes back. The checks ask
// the tables, since the object may be older than they are. A purge takes back nothing but the due dates.

#include "business/company/ProductParameters.h"
#include "business/company/QuoteStates.h"
#include "business/records/WebShopLog.h"
#include "documents/SharedTexts.h"
#include "documents/arithmetic/Quantities.h"
#include "documents/trade/BilledGoods.h"
#include "documents/trade/Chronology.h"
#include "documents/trade/CorrectedDelivery.h"
#include "documents/trade/DeliveredGoods.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/Purging.h"
#include "documents/trade/RemittedDebits.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "settlements/due_dates/Schedule.h"
#include "settlements/payments/PurgedCredits.h"

namespace {

constexpr TextId DeleteThoughRemitted{11013};
constexpr TextId DeleteThoughCreditTransferred{11014};
constexpr TextId TransferredToAccounting{11019};
constexpr TextId DeleteThoughTransferred{11030};
constexpr TextId DepositIsAttached{11617};
constexpr TextId HasSuccessor{11834};
constexpr TextId SourcesStayClosed{11835};

/// Its delete would take back goods and amounts that the purged document has billed or credited for good.
bool hasPurgedSuccessor(const TVyPceAchVte &document)
{
    return !document.kind().is(DocRole::Quote) && !document.kind().isOrder() &&
           valueAs<int>(StoredDocuments(document.side()).value("veIDNext", document.key())) == PurgedDocument;
}

/// What the delete of a bill leaves on none, and the notes that it opens with more goods than the bill had.
void tellReleasedGoods(TVyPceAchVte &bill)
{
    const TradeSide &side = bill.side();
    tellUnbilled(bill, sumOf(billedGoods(side, "vfveID=? AND COALESCE(veIDNext,-1)<>vfveID", {bill.key()})));

    const StoredDocuments documents(side);
    const QString isNote = "veIDNext=? AND veType IN (?,?)";
    const QVariantList values{bill.key(), typeOfRole(bill, DocRole::DeliveryNote),
                              typeOfRole(bill, DocRole::ReturnNote)};
    QStringList notes;
    for (const QVariantList &note : documents.rows("veNumero", isNote + " ORDER BY veID", values))
        notes << valueAs<QString>(note[0]);
    GoodsByArticle more;
    for (const QVariantList &row :
         documents.lineRows("vlarID,SUM(vlQte)", isNote + " GROUP BY vlarID", values))
        more[valueAs<QString>(row[0]).toUpper()] += valueAs<double>(row[1]);
    for (const TVyNodePce *line : bill.Lines().articleLines())
        more[line->state().article.toUpper()] -= line->state().quantity;
    if (notes.isEmpty() || std::ranges::none_of(more, [](double quantity) { return cleaned(quantity) > 0; }))
        return;
    bill.GetErrors().AddError(
        Format(::tr("De nouveau à facturer : %s. Les marchandises qui avaient été retirées "
                    "de la pièce supprimée le sont aussi, sauf celles qui sont déjà dans "
                    "une autre facture."),
               notes.join(", ")),
        ekInformation);
}

/// The first delivery of an order has its carriage and its deposits, and the later ones don't get them any
/// more.
void tellLostCharges(TVyPceAchVte &delivery)
{
    const TpeFields &fields = delivery.pe();
    const Currency charges = fields.PortHT.money() + fields.Acompte.money() + fields.AcomptePr.money();
    if (charges.isZero() || !delivery.HasIDPrec())
        return;
    const StoredDocuments documents(delivery.side());
    const QVariant order = documents.first(
        "veNumero",
        "veID=? AND veType=? AND veTrans=? AND EXISTS (SELECT 1 FROM PceVenEnt O "
        "WHERE O.veIDPrec=PceVenEnt.veID AND O.veID<>?)",
        {fields.IDPrec.integer(), typeOfRole(delivery, DocRole::Order), false, delivery.key()});
    if (!isNothing(order))
        delivery.GetErrors().AddError(
            Format(
                ::tr("Cette pièce portait les frais de port ou les acomptes de la commande %s. Ajoutez-les "
                     "à une autre de ses livraisons."),
                valueAs<QString>(order)),
            ekWarning);
}

} // namespace

// The delete

bool TVyPceAchVte::DoDelete()
{
    // The delete works on the stored due dates; after a failure, so does whatever comes next.
    const bool deleted = TVyPceWithStock::DoDelete();
    if (deleted)
        deposits_->startAfresh(NoKey);
    else if (!inEditOrInsert())
        schedule_->Cancel();
    return deleted;
}

bool TVyPceAchVte::CanDelete()
{
    return succeeds([this] {
        if (!passesDeleteChecks() || !TVyPceWithStock::CanDelete() || IsAcompteLinked() || HasFactRectif() ||
            hasSuccessor() || wasInvoiced())
            return false;
        if (hasOption(ooPurge))
            return !IsFactAvo() || CheckRemittedDueDates();
        if (hasPurgedSuccessor(*this))
            return refuse(::tr("Cette pièce a été transformée en une autre, épurée depuis, et ne peut plus "
                               "être supprimée."));
        if (isOfInvoicedOrder())
            return false;
        if (const GoodsByArticle billed = sumOf(billedGoods(side(), "veID=?", {key()})); !billed.isEmpty())
            return refuse(refusalToTakeOff(billed));
        return !IsFactAvo() || (CheckTransferredToCpta() && CheckRemittedDueDates());
    });
}

/// The one transaction: a step that fails takes all of them back.
bool TVyPceAchVte::DeleteRelated()
{
    return succeeds([this] {
        if (!LockTiersRecord())
            return false;
        if (const QString webNumber = header("veWebNumero").text(); !webNumber.isEmpty())
            rememberDeletedWebOrder(webNumber, header("veCreaDate").value());
        if (hasOption(ooPurge)) {
            leaveStockMoves(*this);
            leaveLinks(*this);
            if (IsPceAcompte())
                leaveOrderAndNote(key());
            writeOffWhatItsCreditPaid(side(), key());
            deleteDueDates();
            return true;
        }
        for (const QString &declared : possiblyDeclared(side(), {key()}))
            logChronologyWarning(side(), Format(::tr("Supprimé, peut-être déjà déclaré : %s."), declared));
        tellLostCharges(*this);
        if (!TVyPceWithStock::DeleteRelated()) // the stock
            return false;
        deleteDueDates();
        releaseDeposits();
        if (const std::optional<DeliveryCorrection> correction = correctionByDelete(*this)) {
            if (!lockForSave(TableName, {correction->order},
                             FormatText(Text::DocumentInUse, correction->orderNumber)))
                return false;
            // The order's save takes the locks of the same articles. Until the commit nobody else can.
            GetDatabase().UnlockGroup(lockGroup());
            followInOrder(*this, *correction);
        }
        tellReleasedGoods(*this);
        forgetBilledGoods(*this);
        return ReleaseSourceDocs() && reopenCreditedInvoice();
    });
}

// What refuses it. Each adds its message.

bool TVyPceAchVte::IsAcompteLinked()
{
    if (!IsPceAcompte() || (hasOption(ooPurge) && isSpentDeposit(key())))
        return false;
    const std::optional<Deposit> deposit = Deposit::read(key());
    return deposit && !deposit->isFreeFor(NoDocument) && !refuse(LoadText(DepositIsAttached));
}

/// Whether there is a document that meets `condition`, in which `?` is the key of this one.
bool TVyPceAchVte::isHeldBy(const QString &condition)
{
    const auto others = StoredDocuments(side()).rows("veNumero", condition + " ORDER BY veID", {key()});
    if (!others.isEmpty())
        refuse(FormatText(HasSuccessor, valueAs<QString>(others.first().first())));
    return !others.isEmpty();
}

bool TVyPceAchVte::HasFactRectif()
{
    return IsFactAvo() && isHeldBy("veID=(SELECT veIDFactRect FROM PceVenEnt WHERE veID=?)");
}

bool TVyPceAchVte::hasSuccessor()
{
    return GetAppVars().HasArchiving() && isHeldBy("veIDPrec=?");
}

/// An invoice of several notes names only the last one as its source.
bool TVyPceAchVte::wasInvoiced()
{
    return kind().is(DocRole::DeliveryNote, DocRole::ReturnNote) &&
           isHeldBy(QString("veID=(SELECT veIDNext FROM PceVenEnt WHERE veID=?) AND veType=%1")
                        .arg(findDocumentKind(GetFamily(), DocRole::Invoice)->type));
}

/// The invoice of an order has billed what its deliveries had brought.
bool TVyPceAchVte::isOfInvoicedOrder()
{
    if (!kind().is(DocRole::DeliveryNote, DocRole::Invoice))
        return false;
    const QVariant order = StoredDocuments(side()).first(
        "veNumero", "veID=(SELECT veIDPrec FROM PceVenEnt WHERE veID=?) AND veType=? AND veTrans=?",
        {key(), findDocumentKind(GetFamily(), DocRole::Order)->type, true});
    return !isNothing(order) &&
           !refuse(Format(::tr("Cette pièce vient de la commande %s, déjà facturée, et ne peut pas être "
                               "supprimée. Pour l'annuler, transformez-la en bon de retour ou en avoir."),
                          valueAs<QString>(order)));
}

bool TVyPceAchVte::CheckTransferredToCpta()
{
    const StoredDocuments documents(side());
    if (valueAs<bool>(documents.value("veTransCpta", key())) && !hasOption(ooSilent) &&
        !GetAppParamsVy().isOn("cpUnLockDocTransfCpta")) {
        const auto number = valueAs<QString>(documents.value("veNumero", key()));
        return GetAppVars().HasArchiving() ? refuse(FormatText(TransferredToAccounting, number))
                                           : userAgrees(FormatText(DeleteThoughTransferred, number));
    }
    const QString creditNote = kind().is(DocRole::Corrective) ? GetAvoirTransfere() : QString();
    return creditNote.isEmpty() || userAgrees(FormatText(DeleteThoughCreditTransferred, creditNote));
}

QString TVyPceAchVte::GetAvoirTransfere() const
{
    const int creditNote = findDocumentKind(GetFamily(), DocRole::CreditNote)->type;
    return valueAs<QString>(StoredDocuments(side()).first(
        "veNumero", "veType=? AND veIDFactRect=? AND veTransCpta<>?", {creditNote, key(), false}));
}

bool TVyPceAchVte::CheckRemittedDueDates()
{
    if (remittancesOfDueDates().isEmpty())
        return true;
    const auto number = valueAs<QString>(StoredDocuments(side()).value("veNumero", key()));
    if (hasOption(ooSilent))
        return refuse(Format(::tr("La pièce %s a des échéances dans une remise."), number));
    return userAgrees(FormatText(DeleteThoughRemitted, number));
}

// What it takes back

/// They leave their remittances and their payments, and the balance follows.
void TVyPceAchVte::deleteDueDates()
{
    if (schedule_->Echeances().Count() == 0)
        return;
    handOverToSchedule();
    schedule_->SpentCreditStays = hasOption(ooPurge);
    schedule_->NoConfirm = true; // the question before the delete has named them
    if (!schedule_->ClearEcheances())
        throw Error(dueDatesFailure());
    const OpenedBesideReceipt opened(*this);
    saveSchedule();
    opened.tell();
}

QList<int> TVyPceAchVte::sourceTypes() const
{
    using enum DocRole;
    QList<DocRole> roles;
    if (kind().isOrder() || kind().isInvoice())
        roles << Quote;
    if (kind().isTurnover())
        roles << DeliveryNote << ReturnNote;

    QList<int> types;
    for (const DocRole role : std::as_const(roles))
        types << findDocumentKind(GetFamily(), role)->type;
    return types;
}

bool TVyPceAchVte::ReleaseSourceDocs()
{
    const QList<int> types = sourceTypes();
    return reopenSources(types.isEmpty() ? QString() : " AND " + SQLKeyIn("veType", types));
}

bool TVyPceAchVte::reopenCreditedInvoice()
{
    return !kind().is(DocRole::CreditNote) ||
           reopenSources(
               QString(" AND veType=%1").arg(findDocumentKind(GetFamily(), DocRole::Invoice)->type));
}

/// Of the documents that were turned into this one, those that meet the further `condition`.
bool TVyPceAchVte::reopenSources(const QString &condition)
{
    const StoredDocuments documents(side());
    TAppErrors obstacles;
    for (const QVariantList &source :
         documents.rows("veID,veType,veNumero", "veIDNext=?" + condition, {key()})) {
        using enum DocRole;
        const int sourceKey = valueAs<int>(source[0]);
        const DocumentKind *sourceKind = findDocumentKind(valueAs<int>(source[1]));
        if (!sourceKind || !sourceKind->is(Quote, DepositInvoice, DeliveryNote, ReturnNote, Invoice))
            return refuse(LoadText(SourcesStayClosed));
        if (!GetDatabase().Lock(TAppDatabase::BuildLockID(TableName, {sourceKey}), {.group = lockGroup()})) {
            obstacles.AddError(FormatText(Text::DocumentInUse, valueAs<QString>(source[2])), ekInformation);
            continue;
        }
        StoredDocuments::Changes reopened{{"veIDNext", NoDocument}, {"veTrans", false}};
        if (sourceKind->type == DocType::SalesQuote)
            reopened.emplaceBack("veEtat", int(PendingQuote));
        documents.mark(sourceKey, reopened);
    }
    if (obstacles.isEmpty())
        return true;
    refuse(LoadText(SourcesStayClosed));
    GetErrors() << obstacles;
    return false;
}
