#include "documents/transfer/Repetitions.h"

#include "documents/arithmetic/Quantities.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/Purging.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "settlements/LockGroup.h"
#include "settlements/TradeSide.h"

namespace {

QStringList numbersOf(const TVyPceAchVte &source, const QString &condition, const QVariantList &values)
{
    QStringList numbers;
    for (const QVariantList &row :
         StoredDocuments(source.side()).rows("veNumero", condition + " ORDER BY veID", values))
        numbers << valueAs<QString>(row.first());
    return numbers;
}

/// In place of the number of an invoice that has been purged.
QString purgedNumber()
{
    return tr("(épurée)");
}

/// Those of its notes, and those that were themselves a delivery.
QStringList invoicesOfDeliveries(const TVyPceAchVte &order)
{
    const int invoice = typeOfRole(order, DocRole::Invoice), note = typeOfRole(order, DocRole::DeliveryNote);
    const bool somePurged =
        !numbersOf(order, "veIDNext=? AND (veID=? OR veIDPrec=?)", {PurgedDocument, order.key(), order.key()})
             .isEmpty();
    return (somePurged ? QStringList(purgedNumber()) : QStringList()) +
           numbersOf(order,
                     "veID IN (SELECT veIDNext FROM PceVenEnt WHERE veIDPrec=? AND veType=?) AND veType=?",
                     {order.key(), note, invoice}) +
           numbersOf(order, "veIDPrec=? AND veType=?", {order.key(), invoice});
}

QStringList returnsOf(const TVyPceAchVte &note)
{
    return numbersOf(
        note, "veIDPrec=? AND veType IN (?,?)",
        {note.key(), typeOfRole(note, DocRole::ReturnNote), typeOfRole(note, DocRole::CreditNote)});
}

// Goods of open notes that a bill holds all the same

struct HeldGoods {
    HoldingBill holder;
    QString article;
    double quantity;
};

GoodsByArticle goodsOf(const QList<QVariantList> &rows)
{
    GoodsByArticle goods;
    for (const QVariantList &row : rows)
        goods[valueAs<QString>(row[0]).toUpper()] += valueAs<double>(row[1]);
    return goods;
}

/// The bill of a whole order, and one whose notes have been purged, rightly hold more than the notes that
/// name them.
bool holdsOnlyWhatNotesTell(const StoredDocuments &documents, int bill, int source)
{
    const QVariantList origin = documents.row("veType,veIDNext", source);
    const DocumentKind *kind = findDocumentKind(valueAs<int>(origin.value(0)));
    return source != PurgedDocument &&
           !(kind && kind->isOrder() && valueAs<int>(origin[1], NoDocument) == bill);
}

GoodsByArticle heldBeyondOwnNotes(const StoredDocuments &documents, int bill, int noteType)
{
    GoodsByArticle goods = documents.quantities("vlQteBL", bill);
    for (const auto &[article, moved] :
         documents.quantities("vlQte", "veIDNext=? AND veType=?", {bill, noteType}).asKeyValueRange())
        goods[article] -= moved;
    return goods;
}

/// What bills of the same third party hold beyond what their own notes have moved, in lines that have come
/// there since these notes were made, or that no note can have brought. Only of the articles in `moved`; the
/// latest come first.
QList<HeldGoods> goodsFromOtherBills(const TVyPceAchVte &bill, const QList<int> &notes,
                                     const GoodsByArticle &moved, int noteType)
{
    const StoredDocuments documents(bill.side());
    const QVariant firstLine =
        documents.lineRows("MIN(vlID)", SQLKeyIn("veID", notes), {}).value(0).value(0, nullValue());
    QList<HeldGoods> held;
    QHash<int, GoodsByArticle> beyondNotes;
    for (const QVariantList &row : documents.lineRows(
             "veID,veNumero,veIDPrec,vlarID,SUM(vlQteBL)",
             "veTiersID=? AND veType=? AND vlQteBL<>0 AND (vlID>? OR veIDPrec=-1 OR "
             "veIDPrec IN (SELECT veID FROM PceVenEnt WHERE veType=?)) "
             "GROUP BY veID,veNumero,veIDPrec,vlarID ORDER BY veID DESC",
             {bill.pe().TiersID.text(), bill.GetStoredType(), firstLine, typeOfRole(bill, DocRole::Order)})) {
        const int key = valueAs<int>(row[0]);
        const QString article = valueAs<QString>(row[3]).toUpper();
        if (!moved.contains(article))
            continue;
        if (!beyondNotes.contains(key))
            beyondNotes[key] = heldBeyondOwnNotes(documents, key, noteType);
        const double quantity = std::min(std::abs(valueAs<double>(row[4])), beyondNotes[key].value(article));
        if (cleaned(quantity) > 0 && holdsOnlyWhatNotesTell(documents, key, valueAs<int>(row[2], NoDocument)))
            held << HeldGoods{{key, valueAs<QString>(row[1])}, article, quantity};
    }
    return held;
}

/// How much more of an article the bills of a third party hold than the notes that they were made of. When a
/// line has moved between two of them that are both there, it is nothing.
double heldBeyondNotes(const TVyPceAchVte &bill, const QString &article, int noteType)
{
    const StoredDocuments documents(bill.side());
    const QVariantList bills{bill.pe().TiersID.text(), bill.GetStoredType()};
    const auto sumOf = [&](const QString &column, const QString &condition, const QVariantList &values) {
        return valueAs<double>(
            documents
                .lineRows("SUM(" + column + ")", "vlarID=? AND " + condition, QVariantList{article} + values)
                .value(0)
                .value(0));
    };
    return std::abs(sumOf("vlQteBL", "veTiersID=? AND veType=?", bills)) -
           sumOf("vlQte",
                 "veTiersID=? AND veType=? AND veIDNext IN "
                 "(SELECT veID FROM PceVenEnt WHERE veTiersID=? AND veType=?)",
                 QVariantList{bills[0], noteType} + bills);
}

/// What of the goods of `notes`, which are open and which `bill` is about to hold, other bills hold already.
QList<HeldGoods> heldOfNotes(const TVyPceAchVte &bill, const QList<int> &notes)
{
    using enum DocRole;
    const int noteType = typeOfRole(bill, bill.kind().is(CreditNote) ? ReturnNote : DeliveryNote);
    GoodsByArticle moved =
        goodsOf(StoredDocuments(bill.side())
                    .lineRows("vlarID,SUM(vlQte)", SQLKeyIn("veID", notes) + " GROUP BY vlarID", {}));
    GoodsByArticle billed;
    for (const TVyNodePce *line : bill.Lines().articleLines())
        billed[line->state().article.toUpper()] += line->state().movedByNotes;
    for (const auto &[article, quantity] : moved.asKeyValueRange())
        quantity = std::min(quantity, billed.value(article));
    QList<HeldGoods> held = goodsFromOtherBills(bill, notes, moved, noteType);
    for (HeldGoods &goods : held) {
        double &left = moved[goods.article];
        left = left > 0 ? std::min(left, heldBeyondNotes(bill, goods.article, noteType)) : 0;
        goods.quantity = cleaned(std::min(goods.quantity, std::max(left, 0.0)));
        left -= goods.quantity;
    }
    held.removeIf([](const HeldGoods &goods) { return goods.quantity <= 0; });
    return held;
}

/// Gives how much it has found.
double takeOut(TVyPceAchVte &bill, const HeldGoods &goods)
{
    const LineColumns &pl = bill.pl();
    double left = goods.quantity;
    for (TVyNodePce *line : bill.Lines().articleLines()) {
        const double quantity = line->GetAsFloat(pl.Qte), moved = line->GetAsFloat(pl.QteBL),
                     part = std::min({quantity, moved, left});
        if (part <= 0 || !sameText(line->GetAsString(pl.arID), goods.article))
            continue;
        left = cleaned(left - part);
        if (part == quantity) {
            bill.DeleteLine(line);
        } else {
            line->SetValue(pl.Qte, cleaned(quantity - part));
            line->store(pl.QteBL, cleaned(moved - part));
        }
    }
    return cleaned(goods.quantity - left);
}

// The question

/// Of the notes that were made into `invoice`.
QStringList returnsOfNotesOf(const TVyPceAchVte &invoice)
{
    return numbersOf(
        invoice, "veIDPrec IN (SELECT veID FROM PceVenEnt WHERE veIDNext=?) AND veType IN (?,?)",
        {invoice.key(), typeOfRole(invoice, DocRole::ReturnNote), typeOfRole(invoice, DocRole::CreditNote)});
}

/// Empty when there is nothing to ask.
QString questionAbout(const TVyPceAchVte &source, const TransferRequest &request)
{
    using enum DocRole;
    const DocumentKind &from = source.kind(), &to = *findDocumentKind(request.targetType);
    const auto naming = [&](const QString &question, const QString &others) {
        return others.isEmpty() ? QString() : Format(question, source.pe().Numero.text(), others);
    };
    if (from.isOrder() && to.is(Invoice) && !request.options.testFlag(toOnlyRemaining))
        return naming(
            tr("Des livraisons de la commande %s sont déjà facturées : %s. Voulez-vous les facturer "
               "une seconde fois ?"),
            invoicesOfDeliveries(source).join(", "));
    if (from.is(DeliveryNote) && to.is(Invoice)) {
        const std::optional<HoldingBill> holder = invoiceHoldingNote(source.side(), source.key());
        return naming(
            tr("Le bon %s est déjà compris dans la facture %s de sa commande. Voulez-vous le facturer "
               "une seconde fois ?"),
            holder ? holder->number : QString());
    }
    if (from.is(DeliveryNote) && to.isReturn() && !source.pe().Trans.isOn())
        return Format(
            tr("Le bon %s n'est pas encore facturé, et ne pourra plus l'être une fois rendu. Si une "
               "partie reste, il suffit de corriger sa quantité dans le bon. Tout est-il rendu ?"),
            source.pe().Numero.text());
    if (from.is(Invoice) && to.is(CreditNote))
        return naming(tr("Une partie de la facture %s est déjà rendue ou créditée : %s. Voulez-vous la "
                         "créditer en entier ?"),
                      returnsOfNotesOf(source).join(", "));
    if (from.is(DeliveryNote, ReturnNote) && to.isReturn())
        return naming(tr("Le bon %s a déjà un retour ou un avoir : %s. Voulez-vous en faire un autre ?"),
                      returnsOf(source).join(", "));
    return {};
}

} // namespace

std::optional<HoldingBill> invoiceHoldingNote(const TradeSide &side, int note)
{
    const StoredDocuments documents(side);
    const QVariantList order =
        documents
            .rows("veID,veIDNext,veTrans", "veID=(SELECT veIDPrec FROM PceVenEnt WHERE veID=?) AND veType=?",
                  {note, findDocumentKind(side.family, DocRole::Order)->type})
            .value(0);
    const int invoice = valueAs<int>(order.value(1), NoDocument);
    if (invoice == NoDocument)
        return std::nullopt;
    // Its lines are gone, so it may have held any note of the order that it billed whole.
    if (invoice == PurgedDocument)
        return valueAs<bool>(order[2]) ? std::optional(HoldingBill{invoice, purgedNumber()}) : std::nullopt;

    // The rest of a closed order moves no stock either, when it is billed: only more than that was delivered.
    const auto unmoved = documents.quantities("vlQteBL", invoice),
               rest = documents.quantities("vlQteRest", valueAs<int>(order[0]));
    const bool holdsDelivered =
        std::ranges::any_of(documents.quantities("vlQte", note).keys(), [&](const QString &article) {
            return cleaned(unmoved.value(article) - rest.value(article)) > 0;
        });
    if (!holdsDelivered)
        return std::nullopt;
    return HoldingBill{invoice, valueAs<QString>(documents.value("veNumero", invoice))};
}

void closeNote(const TradeSide &side, int note, const HoldingBill &bill)
{
    StoredDocuments(side).mark(note, {{"veTrans", true}, {"veIDNext", bill.key}}, "veTrans=?", {false});
}

std::optional<GoodsByArticle> leaveOutWhatIsBilled(TVyPceAchVte &bill, const QList<int> &notes)
{
    const QList<HeldGoods> held = heldOfNotes(bill, notes);
    QStringList described;
    for (const HeldGoods &goods : held)
        described << Format(tr("%s : %g, dans la facture %s"), goods.article, goods.quantity,
                            goods.holder.number);
    if (described.isEmpty() ||
        agreesToRepeat(tr("D'autres factures contiennent déjà des marchandises de ces bons. Voulez-vous les "
                          "facturer une seconde fois ? Sinon, seul le reste est facturé.") +
                       "\n\n" + described.join('\n')))
        return GoodsByArticle();
    GoodsByArticle leftOut;
    for (const HeldGoods &goods : held)
        leftOut[goods.article] += takeOut(bill, goods);
    if (!bill.Lines().articleLines().isEmpty())
        return leftOut;
    GetAppDatabase().transaction([&] {
        for (const int note : notes)
            closeNote(bill.side(), note, held.first().holder);
    });
    return std::nullopt;
}

bool acceptsRepetition(const TVyPceAchVte &source, const TransferRequest &request)
{
    const QString question = questionAbout(source, request);
    return question.isEmpty() || (!request.silent && agreesToRepeat(question));
}

bool agreesToRepeat(const QString &question)
{
    return !Uninterrupted::isActive() && confirm(question, Answer::No);
}
