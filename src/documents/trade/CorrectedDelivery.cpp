#include "documents/trade/CorrectedDelivery.h"

#include "documents/base/Quantities.h"
#include "documents/trade/StoredDocuments.h"
#include "documents/trade/TransferSteps.h"
#include "foundation/company/Database.h"
#include "platform/Translation.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

namespace {

const TreeColumn *priceColumn(const TVyPce &document)
{
    return document.IsVente() ? document.pl().PV : document.pl().PA;
}

CorrectedGoods goodsOf(const TVyNodePce &line)
{
    const LineColumns &pl = line.GetPce()->pl();
    return {.article = line.GetAsString(pl.arID),
            .designation = line.GetAsString(pl.LibCom),
            .price = line.GetAsCurrency(priceColumn(*line.GetPce())),
            .added = line.GetAsFloat(pl.Qte)};
}

/// By the ids of their lines.
QMap<int, CorrectedGoods> storedGoods(const TVyPceAchVte &delivery)
{
    const DocumentTables &tables = tablesOf(delivery.GetFamily());
    const QString sql =
        QString("SELECT %1ID,%1arID,%1LibCom,%2,%1Qte FROM %3 WHERE %1%4ID=? AND %1Type='A'")
            .arg(tables.linePrefix, priceColumn(delivery)->Name(), tables.lines, tables.headerPrefix);
    QMap<int, CorrectedGoods> goods;
    for (const QVariantList &row : GetAppDatabase().rows(sql, {delivery.key()}))
        goods.insert(valueAs<int>(row[0]), {.article = valueAs<QString>(row[1]),
                                            .designation = valueAs<QString>(row[2]),
                                            .price = valueAs<Currency>(row[3]),
                                            .added = valueAs<double>(row[4])});
    return goods;
}

/// What has gone comes first, so that the same goods typed again find their place free.
QList<CorrectedGoods> correctedGoods(const TVyPceAchVte &delivery)
{
    QMap<int, CorrectedGoods> stored = storedGoods(delivery);
    QList<CorrectedGoods> changes;
    for (const TVyNodePce *line : delivery.Lines().articleLines()) {
        CorrectedGoods now = goodsOf(*line);
        if (const auto before = stored.find(line->GetId());
            before != stored.end() && sameText(before->article, now.article)) {
            const double added = now.added - before->added;
            now = stored.take(line->GetId());
            now.added = added;
        }
        changes << now;
    }
    for (CorrectedGoods &gone : stored) {
        gone.added = -gone.added;
        changes << gone;
    }
    changes.removeIf([](const CorrectedGoods &goods) { return cleaned(goods.added) == 0; });
    std::ranges::stable_sort(changes, {}, &CorrectedGoods::added);
    return changes;
}

/// The lines that have ordered them, the most similar first.
QList<TVyNodePce *> linesThatOrder(const CorrectedGoods &goods, const TVyPce &order)
{
    QList<TVyNodePce *> lines = order.Lines().articleLines();
    lines.removeIf([&](const TVyNodePce *line) {
        const CorrectedGoods ordered = goodsOf(*line);
        return !sameText(ordered.article, goods.article) ||
               (goods.article.isEmpty() && ordered.designation != goods.designation);
    });
    std::ranges::stable_sort(lines, std::greater(), [&](const TVyNodePce *line) {
        const CorrectedGoods ordered = goodsOf(*line);
        return int(ordered.price == goods.price) + int(ordered.designation == goods.designation);
    });
    return lines;
}

/// As much of `change` as brings `delivered` to `limit`.
double partUpTo(double limit, double delivered, double change)
{
    const double gap = limit - delivered;
    return gap * change <= 0 ? 0 : std::abs(gap) < std::abs(change) ? gap : change;
}

void count(CorrectedGoods goods, const TVyPce &order)
{
    const QList<TVyNodePce *> lines = linesThatOrder(goods, order);
    const auto add = [&](TVyNodePce &line, double quantity) {
        line.SetQteALivrer(cleaned(line.QteALivrer() + quantity));
        goods.added = cleaned(goods.added - quantity);
    };
    const auto addUpTo = [&](const auto &limitOf) {
        for (TVyNodePce *line : lines)
            add(*line, partUpTo(limitOf(*line), line->GetAsFloat(order.pl().QteLivre), goods.added));
    };
    const auto ordered = [&](const TVyNodePce &line) { return line.GetAsFloat(order.pl().Qte); };
    addUpTo(ordered);
    addUpTo([](const TVyNodePce &) { return 0.0; });
    // What is left was delivered beyond the order. An order that counted too little can't go below nothing.
    if (!lines.isEmpty() && (ordered(*lines.first()) < 0) == (goods.added < 0))
        add(*lines.first(), goods.added);
}

} // namespace

std::optional<DeliveryCorrection> correctionOf(const TVyPceAchVte &delivery)
{
    if (delivery.State() != osEdit || !delivery.HasIDPrec() ||
        !delivery.kind().is(DocRole::DeliveryNote, DocRole::Invoice))
        return std::nullopt;
    enum { Key, Number, Invoiced, Next };
    const QVariantList order =
        StoredDocuments(delivery.side())
            .rows("veID,veNumero,veTrans,veIDNext", "veID=? AND veType=?",
                  {delivery.pe().IDPrec.integer(), typeOfRole(delivery, DocRole::Order)})
            .value(0);
    // The invoice into which it was turned isn't one of its deliveries.
    if (order.isEmpty() || valueAs<int>(order[Next]) == delivery.key())
        return std::nullopt;

    DeliveryCorrection correction{.order = valueAs<int>(order[Key]),
                                  .orderNumber = valueAs<QString>(order[Number]),
                                  .orderIsInvoiced = valueAs<bool>(order[Invoiced]),
                                  .goods = correctedGoods(delivery)};
    return correction.goods.isEmpty() ? std::nullopt : std::optional(correction);
}

QString refusalOf(const DeliveryCorrection &correction)
{
    return Format(::tr("Cette pièce vient de la commande %s, déjà facturée : ses articles et ses quantités "
                       "ne peuvent plus changer. Pour reprendre des marchandises, transformez-la en bon de "
                       "retour ou en avoir."),
                  correction.orderNumber);
}

void followInOrder(const TVyPceAchVte &delivery, const DeliveryCorrection &correction)
{
    if (correction.orderIsInvoiced)
        throw Error(refusalOf(correction));
    const std::unique_ptr<TVyPce> order = TVyPce::LoadPce(typeOfRole(delivery, DocRole::Order),
                                                          correction.order, {.lock = false, .silent = true});
    if (!order)
        throw Error(Format(::tr("La commande %s n'a pas pu être lue."), correction.orderNumber));
    for (const CorrectedGoods &goods : correction.goods)
        count(goods, *order);
    require(order->Post(), *order);
}
