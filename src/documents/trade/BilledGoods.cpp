#include "documents/trade/BilledGoods.h"

#include "documents/base/LineOrigin.h"
#include "documents/trade/DocumentSteps.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/company/Database.h"
#include "platform/values/Collation.h"
#include "settlements/LockGroup.h"
#include "settlements/TradeSide.h"

namespace {

constexpr int NoLine = -1;

/// The table with the notes and bills of one side of the trade.
class GoodsTable {
public:
    GoodsTable(TAppDatabase &database, const TradeSide &side) : database_(database), side_(side) {}

    QList<NoteGoods> onBills(const QString &condition, const QVariantList &values = {}) const
    {
        return read("vfQte,vfveID,(SELECT Bill.veNumero FROM PceVenEnt Bill WHERE Bill.veID=vfveID)",
                    "PceVenFact,PceVenLig,PceVenEnt WHERE vfvlID=vlID AND vlveID=veID AND " + condition,
                    values);
    }

    QList<NoteGoods> onNone(const QString &condition, const QVariantList &values = {}) const
    {
        return read("vlQte-COALESCE((SELECT SUM(vfQte) FROM PceVenFact WHERE vfvlID=vlID),0),-1,NULL",
                    "PceVenLig,PceVenEnt WHERE vlveID=veID AND vlType='A' AND " +
                        SQLKeyIn("veType", {typeOf(DocRole::DeliveryNote), typeOf(DocRole::ReturnNote)}) +
                        " AND " + condition,
                    values);
    }

    /// Brings the rows of a bill in step with its stored lines. It may take of what is in `free`, if that is
    /// alike enough, and gives what it doesn't hold any more.
    QList<NoteGoods> follow(int bill, QList<NoteGoods> free, int leastLikeness = RenamedWork) const
    {
        QList<Goods> lines = movedLinesOf(bill);
        // The goods of notes that other bills have closed are the first to go.
        QList<NoteGoods> held =
            onBills("vfveID=? ORDER BY CASE WHEN veIDNext=vfveID THEN 0 ELSE 1 END,vlID", {bill});
        matchGoods(lines, held, RenamedWork, [](const auto &...) {});
        held.removeIf([](const NoteGoods &goods) { return goods.quantity == 0; });
        for (const NoteGoods &lost : std::as_const(held))
            add(lost.line, bill, -lost.quantity);
        if (!held.isEmpty())
            database_.execute(side_.sql("DELETE FROM PceVenFact WHERE vfveID=? AND vfQte=0"), {bill});
        matchGoods(lines, free, leastLikeness,
                   [&](const Goods &, const NoteGoods &taken, double part) { add(taken.line, bill, part); });
        return held;
    }

    /// For companies that had no such table. Mostly a bill has the goods of the notes that name it, or that
    /// were delivered of its order.
    void fill() const
    {
        for (const Bill &bill : incompleteBills())
            follow(bill.key, onNone("veType=? AND veIDNext=?", {bill.noteType, bill.key}));
        for (const Bill &bill : incompleteBills())
            follow(bill.key, onNone("veType=? AND veIDPrec=? AND veIDPrec>=0", {bill.noteType, bill.source}));
        // What else it has can only be guessed: from earlier notes of the same third party, closed ones
        // first. An order's invoice has it of what was never delivered, and a returned note has nothing to
        // bill.
        for (const Bill &bill : incompleteBills()) {
            const QVariant source =
                database_.value(side_.sql("SELECT veType FROM PceVenEnt WHERE veID=?"), {bill.source});
            if (valueAs<int>(source) != typeOf(DocRole::Order))
                follow(bill.key,
                       onNone("veType=? AND veTiersID=? AND vlID<? AND NOT EXISTS (SELECT 1 FROM PceVenEnt "
                              "Other WHERE Other.veID=PceVenEnt.veIDNext AND Other.veType=?) ORDER BY CASE "
                              "WHEN veIDNext>=0 THEN 0 ELSE 1 END,vlID",
                              {bill.noteType, bill.party, bill.lastLine, typeOf(DocRole::ReturnNote)}),
                       SameGoods);
        }
    }

private:
    struct Bill {
        int key;
        int noteType;
        int source;
        QString party;
        int lastLine;
    };

    int typeOf(DocRole role) const { return findDocumentKind(side_.family, role)->type; }

    QList<NoteGoods> read(const QString &quantityAndBill, const QString &from,
                          const QVariantList &values) const
    {
        enum { Line, Note, Number, Article, Designation, Price, Quantity, Bill, BillNumber };
        const QString sql = QString("SELECT vlID,veID,veNumero,vlarID,vlLibCom,%1,%2 FROM %3")
                                .arg(priceColumn(side_), quantityAndBill, from);
        QList<NoteGoods> goods;
        for (const QVariantList &row : database_.rows(side_.sql(sql), values)) {
            const double quantity = cleaned(valueAs<double>(row[Quantity]));
            if (quantity != 0)
                goods << NoteGoods{{valueAs<QString>(row[Article]), valueAs<QString>(row[Designation]),
                                    valueAs<Currency>(row[Price]), quantity},
                                   valueAs<int>(row[Line]),
                                   valueAs<int>(row[Note]),
                                   valueAs<QString>(row[Number]),
                                   valueAs<int>(row[Bill]),
                                   valueAs<QString>(row[BillNumber])};
        }
        return goods;
    }

    /// Of which notes have moved more than the table says.
    QList<Bill> incompleteBills() const
    {
        const int creditNote = typeOf(DocRole::CreditNote);
        const QString sql =
            "SELECT veID,veType,veIDPrec,veTiersID,MAX(vlID) FROM PceVenEnt,PceVenLig WHERE vlveID=veID AND "
            "vlType='A' AND vlQteBL<>0 AND veType IN (?,?) GROUP BY veID,veType,veIDPrec,veTiersID HAVING "
            "SUM(ABS(vlQteBL))-COALESCE((SELECT SUM(ABS(vfQte)) FROM PceVenFact WHERE "
            "vfveID=veID),0)>0.00000001 "
            "ORDER BY veID";
        QList<Bill> bills;
        for (const QVariantList &row : database_.rows(side_.sql(sql), {typeOf(DocRole::Invoice), creditNote}))
            bills << Bill{
                valueAs<int>(row[0]),
                typeOf(valueAs<int>(row[1]) == creditNote ? DocRole::ReturnNote : DocRole::DeliveryNote),
                valueAs<int>(row[2], NoDocument), valueAs<QString>(row[3]), valueAs<int>(row[4])};
        return bills;
    }

    /// With what notes have moved of each, in the sign of the notes.
    QList<Goods> movedLinesOf(int bill) const
    {
        const QString sql = QString("SELECT vlarID,vlLibCom,%1,vlQteBL,veType FROM PceVenLig,PceVenEnt WHERE "
                                    "vlveID=veID AND veID=? AND vlType='A' AND vlQteBL<>0 ORDER BY vlID")
                                .arg(priceColumn(side_));
        QList<Goods> lines;
        for (const QVariantList &row : database_.rows(side_.sql(sql), {bill}))
            lines << Goods{valueAs<QString>(row[0]), valueAs<QString>(row[1]), valueAs<Currency>(row[2]),
                           valueAs<double>(row[3]) *
                               (valueAs<int>(row[4]) == typeOf(DocRole::CreditNote) ? -1 : 1)};
        return lines;
    }

    void add(int noteLine, int bill, double quantity) const
    {
        const auto execute = [&](const char *sql) {
            return database_.execute(side_.sql(sql), {quantity, noteLine, bill});
        };
        if (execute("UPDATE PceVenFact SET vfQte=ROUND(vfQte+?,8) WHERE vfvlID=? AND vfveID=?") == 0)
            execute("INSERT INTO PceVenFact (vfQte,vfvlID,vfveID) VALUES (?,?,?)");
    }

    TAppDatabase &database_;
    const TradeSide &side_;
};

bool holdsGoodsOfNotes(const TVyPceAchVte &bill)
{
    const auto hasMoved = [](const TVyNodePce *line) {
        return line->Loaded.movedByNotes != 0 || line->state().movedByNotes != 0;
    };
    const auto hadMoved = [](const auto &record) {
        return static_cast<const TDeletedNodePce &>(*record).Loaded.movedByNotes != 0;
    };
    return std::ranges::any_of(bill.Lines().lines(), hasMoved) ||
           std::ranges::any_of(bill.Lines().DeletedNodes(), hadMoved);
}

/// A line that has moved to another note is still on the same bills.
void followMovedLines(const TVyPceAchVte &note)
{
    for (const TVyNodePce *line : note.Lines().articleLines()) {
        if (line->isNew() && line->Origin)
            GetAppDatabase().execute(note.side().sql("UPDATE PceVenFact SET vfvlID=? WHERE vfvlID=?"),
                                     {line->GetId(), line->Origin->lineId});
    }
}

} // namespace

QList<NoteGoods> billedGoods(const TradeSide &side, const QString &condition, const QVariantList &values)
{
    return GoodsTable(GetAppDatabase(), side).onBills(condition, values);
}

QList<NoteGoods> unbilledGoods(const TradeSide &side, const QString &condition, const QVariantList &values)
{
    return GoodsTable(GetAppDatabase(), side).onNone(condition, values);
}

GoodsByArticle sumOf(const QList<NoteGoods> &goods)
{
    GoodsByArticle sum;
    for (const NoteGoods &part : goods)
        sum[nameOf(part)] += part.quantity;
    sum.removeIf([](const auto &part) { return cleaned(part.value()) == 0; });
    return sum;
}

QString isPastedInto(const TVyPceAchVte &bill)
{
    QList<int> lines{NoLine};
    for (const TVyNodePce *line : bill.Lines().articleLines()) {
        if (line->isNew() && line->Origin)
            lines << line->Origin->noteLines;
    }
    return SQLKeyIn("vlID", lines);
}

void followBilledGoods(const TVyPceAchVte &document)
{
    if (document.kind().is(DocRole::DeliveryNote, DocRole::ReturnNote))
        return followMovedLines(document);
    if (!document.kind().is(DocRole::Invoice, DocRole::CreditNote) || !holdsGoodsOfNotes(document))
        return;
    const GoodsTable table(GetAppDatabase(), document.side());
    // One condition for both would read all notes of the company.
    const QString pasted = isPastedInto(document);
    const QString named = SQLKeyIn("veID", QList<int>{NoDocument} + document.BilledNotes);
    const QList<NoteGoods> lost =
        table.follow(document.key(), table.onNone(pasted + " ORDER BY vlID") +
                                         table.onNone(named + " AND NOT " + pasted + " ORDER BY vlID"));
    for (const auto &record : std::as_const(document.Lines().DeletedNodes())) {
        const auto &removed = static_cast<const TDeletedNodePce &>(*record);
        QList<int> lines;
        for (const NoteGoods &goods : lost) {
            if (sameText(goods.article, removed.Loaded.article))
                lines << goods.line;
        }
        if (!removed.Origin || lines.isEmpty())
            continue;
        // Of two bills that exchange lines, the other one is saved before this one lets go of them.
        if (removed.Origin->lineId != removed.Id)
            table.follow(removed.Origin->documentKey, table.onNone(SQLKeyIn("vlID", lines)));
        else
            removed.Origin->noteLines = lines;
    }
}

void closeNote(const TradeSide &side, int note, int bill)
{
    StoredDocuments(side).mark(note, {{"veTrans", true}, {"veIDNext", bill}}, "veTrans=?", {false});
}

void closeBilledNotes(const TVyPceAchVte &bill)
{
    for (const int note : bill.BilledNotes) {
        if (!billedGoods(bill.side(), "veID=?", {note}).isEmpty() ||
            unbilledGoods(bill.side(), "veID=?", {note}).isEmpty())
            closeNote(bill.side(), note, bill.key());
    }
}

void forgetBilledGoods(const TVyPceAchVte &document)
{
    GetAppDatabase().execute(document.side().sql("DELETE FROM PceVenFact WHERE vfveID=? OR vfvlID IN "
                                                 "(SELECT vlID FROM PceVenLig WHERE vlveID=?)"),
                             {document.key(), document.key()});
}

void fillBilledGoods(TAppDatabase &database)
{
    for (const TradeSide *side : {&salesSide(), &purchaseSide()}) {
        database.execute(side->sql("DELETE FROM PceVenFact"));
        GoodsTable(database, *side).fill();
    }
}
