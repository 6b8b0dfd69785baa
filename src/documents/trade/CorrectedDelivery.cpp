#include "documents/trade/CorrectedDelivery.h"

#include "documents/arithmetic/Quantities.h"
#include "documents/base/LineOrigin.h"
#include "documents/trade/DeliveredGoods.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

/// Of a document on the side of `delivery`, by the ids of its lines.
QMap<int, Goods> storedGoods(const TVyPceAchVte &delivery, int document)
{
    const QString sql = "SELECT vlID,vlarID,vlLibCom," + priceColumn(delivery.side()) +
                        ",vlQte FROM PceVenLig WHERE vlveID=? AND vlType='A'";
    QMap<int, Goods> goods;
    for (const QVariantList &row : GetAppDatabase().rows(delivery.side().sql(sql), {document}))
        goods.insert(valueAs<int>(row[0]), {.article = valueAs<QString>(row[1]),
                                            .designation = valueAs<QString>(row[2]),
                                            .price = valueAs<Currency>(row[3]),
                                            .quantity = valueAs<double>(row[4])});
    return goods;
}

/// Of a document that becomes a delivery just now: it had sold its own goods for themselves.
QList<Goods> goodsOfNewLines(const TVyPceAchVte &delivery)
{
    QList<Goods> goods;
    for (const TVyNodePce *line : delivery.Lines().articleLines()) {
        if (line->isNew())
            goods << goodsOf(*line);
    }
    return goods;
}

/// What has gone comes first, so that the same goods typed again find their place free.
QList<Goods> correctedGoods(const TVyPceAchVte &delivery)
{
    const HeaderField source = delivery.pe().IDPrec;
    if (valueAs<int>(source.loaded(), NoDocument) != source.integer(NoDocument))
        return goodsOfNewLines(delivery);
    QMap<int, Goods> stored = storedGoods(delivery, delivery.key());
    QList<Goods> changes;
    for (const TVyNodePce *line : delivery.Lines().articleLines()) {
        Goods now = goodsOf(*line);
        if (const auto before = stored.find(line->GetId());
            before != stored.end() && sameText(before->article, now.article)) {
            const double added = now.quantity - before->quantity;
            now = stored.take(line->GetId());
            now.quantity = added;
        }
        changes << now;
    }
    for (Goods &gone : stored) {
        gone.quantity = -gone.quantity;
        changes << gone;
    }
    changes.removeIf([](const Goods &goods) { return cleaned(goods.quantity) == 0; });
    std::ranges::stable_sort(changes, {}, &Goods::quantity);
    return changes;
}

/// The lines that have ordered them, the most similar first.
QList<TVyNodePce *> linesThatOrder(const Goods &goods, const TVyPce &order)
{
    QList<TVyNodePce *> lines = order.Lines().articleLines();
    lines.removeIf([&](const TVyNodePce *line) { return !isSameGoods(goodsOf(*line), goods); });
    std::ranges::stable_sort(lines, std::greater(),
                             [&](const TVyNodePce *line) { return likeness(goodsOf(*line), goods); });
    return lines;
}

void count(Goods goods, const TVyPce &order)
{
    const QList<TVyNodePce *> lines = linesThatOrder(goods, order);
    const auto add = [&](TVyNodePce &line, double quantity) {
        line.SetQteALivrer(cleaned(line.QteALivrer() + quantity));
        goods.quantity = cleaned(goods.quantity - quantity);
    };
    const auto addUpTo = [&](const auto &limitOf) {
        for (TVyNodePce *line : lines)
            add(*line, fitting(goods.quantity, limitOf(*line) - line->GetAsFloat(order.pl().QteLivre)));
    };
    const auto ordered = [&](const TVyNodePce &line) { return line.GetAsFloat(order.pl().Qte); };
    addUpTo(ordered);
    addUpTo([](const TVyNodePce &) { return 0.0; });
    // What is left was delivered beyond the order. An order that counted too little can't go below nothing.
    if (!lines.isEmpty() && (ordered(*lines.first()) < 0) == (goods.quantity < 0))
        add(*lines.first(), goods.quantity);
}

bool isAmong(const QMap<int, Goods> &ordered, const Goods &goods)
{
    return std::ranges::any_of(ordered, [&](const auto &line) { return isSameGoods(line, goods); });
}

/// Whether a delivery has lost the line that stands here now.
bool isPasted(const TVyNodePce *line)
{
    return line->isNew() && line->Origin && !line->Origin->isBilledByCopy();
}

/// The order of the same third party whose delivery a pasted line comes from, as key and number. Empty once
/// that is invoiced.
QVariantList orderBehind(const TVyNodePce &line, const TVyPceAchVte &document)
{
    return !isPasted(&line) ? QVariantList()
                            : StoredDocuments(document.side())
                                  .rows("veID,veNumero",
                                        "veID=(SELECT veIDPrec FROM PceVenEnt WHERE veID=?) AND veType=? AND "
                                        "veTiersID=? AND veTrans=?",
                                        {line.Origin->documentKey, typeOfRole(document, DocRole::Order),
                                         document.pe().TiersID.text(), false})
                                  .value(0);
}

void tellAwaited(TVyPceAchVte &document, const QString &order, const QStringList &goods)
{
    if (!goods.isEmpty())
        document.GetErrors().AddError(
            Format(::tr("La commande %s attend de nouveau des marchandises : %s"), order, goods.join(", ")),
            ekInformation);
}

/// The order that counts `delivery`, with the corrected `goods`; nothing when there is none, or it doesn't
/// mind.
std::optional<DeliveryCorrection> correctionWith(const TVyPceAchVte &delivery, int orderKey,
                                                 const QList<Goods> &goods)
{
    enum { Number, Invoiced, Next };
    const QVariantList order = StoredDocuments(delivery.side())
                                   .rows("veNumero,veTrans,veIDNext", "veID=? AND veType=?",
                                         {orderKey, typeOfRole(delivery, DocRole::Order)})
                                   .value(0);
    // The invoice into which it was turned isn't one of its deliveries.
    if (order.isEmpty() || valueAs<int>(order[Next]) == delivery.key())
        return std::nullopt;

    DeliveryCorrection correction{.order = orderKey,
                                  .orderNumber = valueAs<QString>(order[Number]),
                                  .orderIsInvoiced = valueAs<bool>(order[Invoiced]),
                                  .goods = goods};
    if (correction.orderIsInvoiced && !goods.isEmpty()) {
        // Its invoice has nothing to do with what it has never ordered.
        const QMap<int, Goods> ordered = storedGoods(delivery, orderKey);
        correction.goods.removeIf([&](const Goods &changed) { return !isAmong(ordered, changed); });
    }
    return correction.goods.isEmpty() ? std::nullopt : std::optional(correction);
}

/// What is about to reach the order again with another delivery, into which its lines have moved.
QHash<QString, double> goodsOnTheirWay(const TVyPceAchVte &delivery, int order)
{
    QHash<QString, double> goods;
    for (const auto &record : std::as_const(delivery.Lines().DeletedNodes())) {
        const auto &removed = static_cast<const TDeletedNodePce &>(*record);
        const auto joins = [&](const QPointer<TVyPce> &target) {
            return target && target != &delivery && removed.Origin->isTakenBy(*target) &&
                   sameText(target->pe().TiersID.text(), delivery.pe().TiersID.text()) &&
                   QList{NoDocument, order}.contains(target->pe().IDPrec.integer(NoDocument));
        };
        if (removed.Origin && std::ranges::any_of(removed.Origin->targets, joins))
            goods[removed.Loaded.article.toUpper()] += removed.Loaded.quantity;
    }
    return goods;
}

} // namespace

void joinOrder(TVyPceAchVte &document)
{
    const QList<TVyNodePce *> lines = document.Lines().articleLines();
    if (!document.kind().is(DocRole::DeliveryNote, DocRole::Invoice) ||
        valueAs<int>(document.pe().IDPrec.loaded(), NoDocument) != NoDocument ||
        std::ranges::none_of(lines, isPasted))
        return;
    QVariantList order;
    for (const TVyNodePce *line : lines)
        order = order.isEmpty() ? orderBehind(*line, document) : order;
    document.pe().IDPrec.set(valueAs<int>(order.value(0), NoDocument));
    if (order.isEmpty())
        return;

    // The order would count all goods of its articles, also those that are sold here for themselves.
    const QMap<int, Goods> ordered = storedGoods(document, valueAs<int>(order[0]));
    QStringList brought;
    bool hasOthers = false;
    for (const TVyNodePce *line : lines) {
        if (!isAmong(ordered, goodsOf(*line)))
            continue;
        if (orderBehind(*line, document) == order)
            brought << describeGoods(line->state().article, line->state().quantity);
        else
            hasOthers = true;
    }
    if (hasOthers) {
        document.pe().IDPrec.set(NoDocument);
        tellAwaited(document, valueAs<QString>(order[1]), brought);
    }
}

std::optional<DeliveryCorrection> correctionOf(const TVyPceAchVte &delivery)
{
    // A new delivery was made by its order, which counts it already, or has taken over lines of another one.
    const bool isOwn =
        delivery.State() == osEdit ||
        (delivery.State() == osInsert && std::ranges::any_of(delivery.Lines().articleLines(), isPasted));
    if (!isOwn || !delivery.HasIDPrec() || !delivery.kind().is(DocRole::DeliveryNote, DocRole::Invoice))
        return std::nullopt;
    return correctionWith(delivery, delivery.pe().IDPrec.integer(), correctedGoods(delivery));
}

std::optional<DeliveryCorrection> correctionByDelete(const TVyPceAchVte &delivery)
{
    if (!delivery.HasIDPrec() || !delivery.kind().is(DocRole::DeliveryNote, DocRole::Invoice))
        return std::nullopt;
    QList<Goods> goods = storedGoods(delivery, delivery.key()).values();
    for (Goods &gone : goods)
        gone.quantity = -gone.quantity;
    // What had come back comes first: the order can't count less than nothing in between.
    std::ranges::stable_partition(goods, [](const Goods &gone) { return gone.quantity > 0; });
    return correctionWith(delivery, delivery.pe().IDPrec.integer(), goods);
}

QString refusalOf(const DeliveryCorrection &correction)
{
    return Format(::tr("Cette pièce vient de la commande %s, déjà facturée : ses articles et ses quantités "
                       "ne peuvent plus changer. Pour reprendre des marchandises, transformez-la en bon de "
                       "retour ou en avoir."),
                  correction.orderNumber);
}

void followInOrder(TVyPceAchVte &delivery, const DeliveryCorrection &correction)
{
    if (correction.orderIsInvoiced)
        throw Error(refusalOf(correction));
    const std::unique_ptr<TVyPce> order = TVyPce::LoadPce(typeOfRole(delivery, DocRole::Order),
                                                          correction.order, {.lock = false, .silent = true});
    if (!order)
        throw Error(Format(::tr("La commande %s n'a pas pu être lue."), correction.orderNumber));
    for (const Goods &goods : correction.goods)
        count(goods, *order);

    QHash<QString, double> onTheirWay = goodsOnTheirWay(delivery, correction.order);
    QStringList awaited;
    for (const TVyNodePce *line : order->Lines().articleLines()) {
        const QString article = line->GetAsString(order->pl().arID);
        const double more = line->state().remaining - line->Loaded.remaining;
        double &moving = onTheirWay[article.toUpper()];
        const double part = std::min(std::max(more, 0.0), moving);
        moving -= part;
        if (const double missing = cleaned(more - part); missing > 0)
            awaited << describeGoods(article, missing);
    }
    require(order->Post(), *order);
    tellAwaited(delivery, correction.orderNumber, awaited);
}
