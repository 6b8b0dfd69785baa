#include "tests/documents/GoodsLedger.h"

#include "documents/DocumentKinds.h"
#include "foundation/company/Database.h"
#include "foundation/tools/ValueTools.h"

namespace {

constexpr double Tolerance = 1e-6;

DocRole roleOf(int type)
{
    return findDocumentKind(type)->role;
}

bool isBill(int type)
{
    return findDocumentKind(type)->flags.testFlag(kfInvoice);
}

/// How the lines of one article have changed in one bill.
struct Change {
    double kept = 0;  ///< of what notes have moved
    double lost = 0;  ///< the same, of lines that have gone
    double added = 0; ///< to lines that are new or have grown
    bool hasNewLines = false;
};

} // namespace

GoodsLedger::Side GoodsLedger::read(bool purchases, const QString &moved) const
{
    const DocFamily family = purchases ? DocFamily::Purchases : DocFamily::Sales;
    Side side;
    for (const QVariantList &row :
         books_.rows(onSide(family, "SELECT veID,veType,veIDPrec,veIDNext FROM PceVenEnt")))
        side.documents.insert(valueAs<int>(row[0]),
                              {valueAs<int>(row[1]), valueAs<int>(row[2], -1), valueAs<int>(row[3], -1)});
    for (const QVariantList &row :
         books_.rows(onSide(family, "SELECT vlID,vlveID,vlarID,vlQte," + moved +
                                        " FROM PceVenLig WHERE vlType='A' AND vlSuiviStk<>0"))) {
        const int document = valueAs<int>(row[1]);
        const int sign = roleOf(side.documents[document].type) == DocRole::CreditNote ? -1 : 1;
        side.lines.insert(valueAs<int>(row[0]),
                          {document, valueAs<QString>(row[2]).toUpper(), sign * valueAs<double>(row[3]),
                           sign * valueAs<double>(row[4])});
    }
    return side;
}

GoodsLedger::Quantities GoodsLedger::quantitiesOf(const Side &side,
                                                  const std::function<bool(const Document &)> &chosen)
{
    Quantities quantities;
    for (const Line &line : side.lines) {
        if (chosen(side.documents[line.document]))
            quantities[line.article] += line.quantity;
    }
    return quantities;
}

GoodsLedger::Quantities GoodsLedger::movedByNotesOf(const Side &side, int bill)
{
    const bool credits = roleOf(side.documents[bill].type) == DocRole::CreditNote;
    return quantitiesOf(side, [=](const Document &note) {
        return note.successor == bill &&
               roleOf(note.type) == (credits ? DocRole::ReturnNote : DocRole::DeliveryNote);
    });
}

/// It was made of notes, or of an order that has had some.
GoodsLedger::Quantities GoodsLedger::movedForOrder(const Side &side, int order)
{
    return quantitiesOf(side, [=](const Document &note) {
        return note.source == order && roleOf(note.type) == DocRole::DeliveryNote;
    });
}

GoodsLedger::Quantities GoodsLedger::movedForNewBill(const Side &side, int bill)
{
    const int order = side.documents[bill].source;
    if (!side.documents.contains(order) || roleOf(side.documents[order].type) != DocRole::Order)
        return movedByNotesOf(side, bill);
    Quantities moved = movedForOrder(side, order);
    for (auto &&[article, quantity] : moved.asKeyValueRange())
        quantity = std::max(0.0, quantity - side.notOrdered.value({order, article}));
    return moved;
}

/// An order counts only what it asks for. An article that it gets later has been delivered for itself until
/// then.
void GoodsLedger::noteWhatIsNotOrdered(Side &side)
{
    for (const auto &[key, document] : std::as_const(side.documents).asKeyValueRange()) {
        if (roleOf(document.type) != DocRole::Order)
            continue;
        QSet<QString> ordered;
        for (const Line &line : std::as_const(side.lines)) {
            if (line.document == key)
                ordered << line.article;
        }
        for (const auto &[article, quantity] : movedForOrder(side, key).asKeyValueRange()) {
            if (!ordered.contains(article))
                side.notOrdered[{key, article}] = quantity;
        }
    }
}

QMap<int, GoodsLedger::Quantities> GoodsLedger::movedOfBills(const Side &before, const Side &now)
{
    QMap<int, QMap<QString, Change>> changes;
    for (const auto &[id, line] : before.lines.asKeyValueRange()) {
        if (!now.documents.contains(line.document) || !isBill(now.documents[line.document].type))
            continue;
        const auto present = now.lines.constFind(id);
        const bool goesOn = present != now.lines.constEnd() && present->article == line.article;
        Change &change = changes[line.document][line.article];
        (goesOn ? change.kept : change.lost) += line.moved;
        change.added += goesOn ? std::max(0.0, present->quantity - line.quantity) : 0;
    }
    for (const auto &[id, line] : now.lines.asKeyValueRange()) {
        const auto former = before.lines.constFind(id);
        if (!isBill(now.documents[line.document].type) ||
            (former != before.lines.constEnd() && former->article == line.article))
            continue;
        Change &change = changes[line.document][line.article];
        change.added += line.quantity;
        change.hasNewLines = true;
    }

    // Within a bill the goods pass to whatever has been added; the rest may have gone with a line to another.
    QMap<int, Quantities> moved, leaving;
    for (const auto &[bill, articles] : changes.asKeyValueRange()) {
        for (const auto &[article, change] : articles.asKeyValueRange()) {
            moved[bill][article] = change.kept + (change.added > 0 ? change.lost : 0);
            if (change.added == 0 && change.lost != 0)
                leaving[now.documents[bill].type][article] += change.lost;
        }
    }
    for (const auto &[bill, articles] : changes.asKeyValueRange()) {
        for (const auto &[article, change] : articles.asKeyValueRange()) {
            if (change.hasNewLines)
                moved[bill][article] += leaving[now.documents[bill].type].take(article);
        }
    }
    for (const int bill : changes.keys()) {
        if (before.documents.contains(bill))
            continue;
        for (const auto &[article, byNotes] : movedForNewBill(now, bill).asKeyValueRange())
            moved[bill][article] = std::max(moved[bill].value(article), byNotes);
    }
    return moved;
}

QStringList GoodsLedger::follow()
{
    QStringList wrong;
    Quantities stock;
    for (const bool purchases : {false, true}) {
        Side now = read(purchases, "0"), stored = read(purchases, "vlQteBL");
        now.notOrdered = sides_[purchases].notOrdered;
        const QMap<int, Quantities> moved = movedOfBills(sides_[purchases], now);
        QMap<int, Quantities> remembered;
        for (const Line &line : now.lines) {
            const DocumentKind &kind = *findDocumentKind(now.documents[line.document].type);
            stock[line.article] += kind.isOrder() ? 0 : kind.stockSign() * line.quantity;
        }
        for (const Line &line : stored.lines)
            remembered[line.document][line.article] += line.moved;
        for (const auto &[bill, articles] : moved.asKeyValueRange()) {
            for (const auto &[article, quantity] : articles.asKeyValueRange()) {
                stock[article] -= findDocumentKind(now.documents[bill].type)->stockSign() * quantity;
                if (std::abs(remembered[bill][article] - quantity) > Tolerance)
                    wrong << QString("bill %1 holds %2 delivered %3 instead of %4")
                                 .arg(bill)
                                 .arg(remembered[bill][article])
                                 .arg(article)
                                 .arg(quantity);
            }
        }
        noteWhatIsNotOrdered(now);
        stored.notOrdered = now.notOrdered;
        sides_[purchases] = stored;
    }
    for (const QVariantList &row : books_.rows("SELECT arID,arStkReel FROM Article")) {
        const QString article = valueAs<QString>(row[0]).toUpper();
        if (std::abs(valueAs<double>(row[1]) - stock.value(article)) > Tolerance)
            wrong << QString("%1 %2 are in stock instead of %3")
                         .arg(valueAs<double>(row[1]))
                         .arg(article)
                         .arg(stock.value(article));
    }
    return wrong;
}
