#include "documents/trade/UnbilledGoods.h"

#include "documents/arithmetic/Quantities.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/StoredDocuments.h"
#include "settlements/LockGroup.h"
#include "settlements/TradeSide.h"

namespace {

/// Of one article, in a bill that was made of notes.
struct NotesOfBill {
    double moved = 0;
    double held = 0;
    QStringList numbers;
};

QString isAmong(const QVariantList &articles)
{
    return " AND vlarID IN (" + QStringList(articles.size(), "?").join(',') + ')';
}

} // namespace

QHash<QString, UnbilledGoods> unbilledGoods(const TVyPceAchVte &bill, const QHash<QString, double> &held)
{
    using enum DocRole;
    const bool credits = bill.kind().is(CreditNote);
    const double sign = credits ? -1 : 1; // as a credit note's lines are stored
    const StoredDocuments documents(bill.side());
    const QVariantList bills{bill.pe().TiersID.text(), typeOfRole(bill, credits ? CreditNote : Invoice)};
    QVariantList articles;
    for (const QString &article : held.keys()) {
        if (!article.isEmpty())
            articles << article;
    }
    if (articles.isEmpty())
        return {};

    QHash<QString, QMap<int, NotesOfBill>> found;
    QSet<int> keys;
    for (const QVariantList &row :
         documents.lineRows("vlarID,veIDNext,veNumero,SUM(vlQte)",
                            "veTiersID=? AND veType=? AND veIDNext IN "
                            "(SELECT veID FROM PceVenEnt WHERE veTiersID=? AND veType=?)" +
                                isAmong(articles) + " GROUP BY vlarID,veIDNext,veNumero",
                            QVariantList{bills[0], typeOfRole(bill, credits ? ReturnNote : DeliveryNote)} +
                                bills + articles)) {
        const int key = valueAs<int>(row[1]);
        NotesOfBill &notes = found[valueAs<QString>(row[0]).toUpper()][key];
        notes.moved += valueAs<double>(row[3]);
        notes.numbers << valueAs<QString>(row[2]);
        keys << key;
    }
    if (found.isEmpty())
        return {};
    for (const QVariantList &row : documents.lineRows(
             "vlarID,veID,SUM(vlQteBL)",
             SQLKeyIn("veID", keys.values()) + isAmong(articles) + " GROUP BY vlarID,veID", articles)) {
        const auto bill = found.find(valueAs<QString>(row[0]).toUpper());
        if (bill != found.end() && bill->contains(valueAs<int>(row[1])))
            (*bill)[valueAs<int>(row[1])].held = sign * valueAs<double>(row[2]);
    }

    // Mostly each bill still holds what its notes have moved, and the others needn't be read.
    QHash<QString, UnbilledGoods> unbilled;
    QVariantList doubtful;
    for (const auto &[article, notesByBill] : std::as_const(found).asKeyValueRange()) {
        UnbilledGoods goods{.quantity = -held[article]};
        bool differs = false;
        for (const auto &[key, notes] : notesByBill.asKeyValueRange()) {
            const double missing = cleaned(notes.moved - (key == bill.key() ? held[article] : notes.held));
            differs = differs || missing != 0;
            goods.quantity += notes.moved;
            if (missing > 0)
                goods.notes << notes.numbers;
        }
        if (differs) {
            unbilled.insert(article, goods);
            doubtful << article;
        }
    }
    if (doubtful.isEmpty())
        return {};
    for (const QVariantList &row :
         documents.lineRows("vlarID,SUM(vlQteBL)",
                            "veTiersID=? AND veType=? AND veID<>?" + isAmong(doubtful) + " GROUP BY vlarID",
                            bills + QVariantList{bill.key()} + doubtful))
        unbilled[valueAs<QString>(row[0]).toUpper()].quantity -= sign * valueAs<double>(row[1]);
    for (UnbilledGoods &goods : unbilled)
        goods.quantity = cleaned(goods.quantity);
    return unbilled;
}
