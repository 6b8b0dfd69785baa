#pragma once

#include "documents/trade/BilledGoods.h"
#include "documents/trade/StoredDocuments.h"
#include "foundation/options/ProductOptions.h"
#include "platform/values/Clock.h"
#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

#include <QRandomGenerator>

#include <span>

/// A column of a document's lines, added up by article.
inline QHash<QString, double> sumsOf(const StoredDocuments &documents, const QString &column, int key)
{
    QHash<QString, double> sums;
    for (const QVariantList &row : documents.lineRows("vlarID," + column, "veID=?", {key}))
        sums[valueAs<QString>(row[0]).toUpper()] += valueAs<double>(row[1]);
    return sums;
}

/// A trader who keeps a book of his own: what each third party has of each article, what of it has been
/// billed, and what that costs. He corrects, splits and returns his papers in every way, and answers what is
/// true. In the end he bills whatever no bill has. A story is one of sales or one of purchases.
class HonestTrader {
public:
    explicit HonestTrader(int seed) : random_(seed), sale_(seed % 3 != 0)
    {
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        for (const char *party : {"ANA", "BEA"})
            sale_ ? shop.customer(party) : shop.supplier(party);
        shop.article("NAIL");
        shop.article("ROPE");
    }

    TradeShop shop;

    struct Operation {
        const char *name;
        bool (HonestTrader::*run)();
        int weight;
    };
    static std::span<const Operation> operations()
    {
        using Trader = HonestTrader;
        static constexpr Operation All[] = {
            {"sell", &Trader::sell, 6},
            {"deliver", &Trader::deliver, 5},
            {"bill a note", &Trader::billNote, 3},
            {"bill all notes", &Trader::groupNotes, 1},
            {"bill an order", &Trader::billOrder, 2},
            {"split", &Trader::split, 10},
            {"exchange lines", &Trader::exchange, 2},
            {"delete a line to bill it later", &Trader::leaveForLater, 4},
            {"bill what was left", &Trader::billLater, 4},
            {"correct a quantity", &Trader::correct, 4},
            {"return before the bill", &Trader::returnNote, 1},
            {"credit", &Trader::credit, 2},
            {"delete a bill", &Trader::deleteBill, 2},
            {"delete a note", &Trader::deleteNote, 1},
            {"save an order twice", &Trader::saveOrderTwice, 2},
        };
        return All;
    }

    const Operation &next()
    {
        QList<const Operation *> urn;
        for (const Operation &operation : operations())
            urn.insert(urn.size(), operation.weight, &operation);
        return *oneOf(urn);
    }

    /// Whether it was done. Afterwards `wrong` tells what disagrees.
    bool run(const Operation &operation)
    {
        setClock(now().addSecs(60));
        wrong.clear();
        expectedBills_.clear();
        billsNotes_ = meansSameGoods_ = false;
        scriptedPrompts().reset();
        scriptedPrompts().answerTo = [this](const QString &question) { return answer(question); };

        const Book before = paperBook();
        const Goods loose = looseGoods(before);
        const bool done = (this->*operation.run)();
        check(before, loose);
        return done;
    }

    /// Bills what no bill has yet.
    bool finish()
    {
        billsNotes_ = true;
        while (groupNotes()) {
        }
        for (const auto &[account, quantity] : looseGoods(paperBook()).asKeyValueRange()) {
            if (quantity > Tolerance)
                bill(account, quantity);
        }
        const Book paper = paperBook();
        for (const auto &[account, has] : std::as_const(has_).asKeyValueRange())
            compare(account, "has been billed", paper.billed.value(account), has);
        if (groupNotes())
            wrong << "a note is billed once more";
        return true;
    }

    QStringList wrong;

private:
    using enum DocRole;
    using Account = std::pair<QString, QString>; ///< third party and article
    using Goods = QMap<Account, double>;
    using Document = TradeShop::Document;
    static constexpr double Tolerance = 1e-6;

    // Chance

    int below(qsizetype limit) { return random_.bounded(int(limit)); }
    template <class T>
    T oneOf(const QList<T> &choices)
    {
        return choices[below(choices.size())];
    }
    Item item() { return {oneOf<QString>({"NAIL", "ROPE"}), double(1 + below(10)), 10}; }

    // Papers

    const TradeSide &side() const { return sale_ ? salesSide() : purchaseSide(); }
    StoredDocuments stored() const { return StoredDocuments(side()); }
    int typeOf(DocRole role) const
    {
        return findDocumentKind(sale_ ? DocFamily::Sales : DocFamily::Purchases, role)->type;
    }
    Document begin(DocRole role, const QString &party) { return audible(shop.draft(typeOf(role), party)); }
    static Document audible(Document document)
    {
        document->setOption(ooSilent, false);
        return document;
    }

    /// One of the latest that can still be changed.
    std::optional<Doc> any(const QList<DocRole> &roles, const QString &condition = "veID>0")
    {
        QStringList types;
        for (const DocRole role : roles)
            types << QString::number(typeOf(role));
        const QList<QVariantList> rows = stored().rows(
            "veType,veID",
            QString("veTrans=0 AND veType IN (%1) AND veIDPrec NOT IN (SELECT veID FROM PceVenEnt WHERE "
                    "veType=%2 AND veTrans<>0) AND %3 ORDER BY veID")
                .arg(types.join(','), QString::number(typeOf(Order)), condition),
            {});
        if (rows.isEmpty())
            return std::nullopt;
        const QVariantList chosen = oneOf(rows.last(std::min<qsizetype>(rows.size(), 8)));
        return Doc{valueAs<int>(chosen[0]), valueAs<int>(chosen[1])};
    }
    /// Null when there is none, or none that has lines.
    Document edit(const std::optional<Doc> &chosen)
    {
        Document document = chosen ? audible(shop.reopen(*chosen)) : nullptr;
        return document && document->Edit() && !document->Lines().articleLines().isEmpty()
                   ? std::move(document)
                   : nullptr;
    }
    bool save(TVyPceAchVte &document)
    {
        const bool saved = document.Post();
        if (!saved)
            wrong << "a save is refused: " + document.GetErrors().text();
        return saved;
    }
    static QString partyOf(const TVyPceAchVte &document) { return document.pe().TiersID.text(); }
    static QString articleOf(const TVyNodePce &line) { return line.state().article; }

    // Operations

    bool sell()
    {
        const DocRole role = oneOf<DocRole>({DeliveryNote, Invoice, Order, Order});
        const auto document = begin(role, oneOf<QString>({"ANA", "BEA"}));
        for (int lines = 1 + below(3); lines > 0; --lines) {
            const Item sold = item();
            shop.addLine(*document, sold);
            if (role != Order)
                move(partyOf(*document), sold.article, sold.quantity, role == Invoice ? sold.quantity : 0);
        }
        return save(*document);
    }

    bool deliver()
    {
        const auto order = any({Order}, "veLivree IN ('N','P')");
        if (!order)
            return false;
        const auto delivery = startDelivery(*order, {});
        const DocRole role = oneOf<DocRole>({DeliveryNote, DeliveryNote, Invoice});
        delivery->DeliveryType = typeOf(role);
        double delivered = 0;
        for (TVyNodePce *line : delivery->Lines().articleLines()) {
            const double part = below(int(line->state().remaining) + 1);
            line->SetQteALivrer(part);
            move(partyOf(*delivery), articleOf(*line), part, role == Invoice ? part : 0);
            delivered += part;
        }
        return delivered > 0 && save(*delivery);
    }

    bool billNote()
    {
        const auto note = any({DeliveryNote});
        billsNotes_ = true;
        return note && turn(*note, typeOf(Invoice), {.date = today()}).key >= 0;
    }

    bool groupNotes()
    {
        billsNotes_ = true;
        return !TVyPceAchVte::RegrouperBL({.sale = sale_, .invoiceDate = today()}).isEmpty();
    }

    bool billOrder()
    {
        const auto order = any({Order});
        if (!order)
            return false;
        const auto document = shop.reopen(*order);
        const bool onlyRest = below(3) == 0 && shop.headerOf(*order, "veLivree") == "P";
        const auto made = turn(*order, typeOf(Invoice),
                               {.date = today(), .options = onlyRest ? toOnlyRemaining : toBillExcess});
        billsNotes_ = true;
        for (const TVyNodePce *line : document->Lines().articleLines()) {
            if (made.key >= 0)
                move(partyOf(*document), articleOf(*line), line->state().remaining, 0);
        }
        return made.key >= 0;
    }

    /// A line goes to another paper of the same third party, with the keyboard or the mouse, and either of
    /// the two is saved first.
    bool split()
    {
        const auto source = edit(any({DeliveryNote, Invoice}));
        if (!source)
            return false;
        TVyNodePce *line = oneOf(source->Lines().articleLines());
        const QString party = partyOf(*source), article = articleOf(*line);
        const LineState goods = line->state();
        const bool fromBill = source->kind().is(Invoice);
        if (isOnBill(*line))
            return false;
        const bool toBill = goods.movedByNotes != 0 || below(3) == 0 ? fromBill : below(2) == 0;
        if (toBill && !fromBill && isBilledOnOpenNote(party))
            return false;

        const DocRole role = toBill ? Invoice : DeliveryNote;
        Document target;
        if (below(3) == 0)
            target = edit(any({role}, QString("veTiersID='%1' AND veID<>%2").arg(party).arg(source->key())));
        const bool isNew = !target;
        if (isNew)
            target = begin(role, party);

        moveLine(*line, *target, LineMove(below(3)));
        move(party, article, 0, (toBill ? goods.quantity : 0) - (fromBill ? goods.quantity : 0));
        // An invoice that has become a delivery may also have goods of its own, which its order never
        // counted.
        const int order = source->pe().IDPrec.integer(-1);
        const bool isCounted =
            order < 0 || sumsOf(stored(), "vlQteLivre", order).value(article) >= goods.quantity;
        const QString awaited = goodsOnOrder();
        const bool saved = (below(2) == 0 || save(*source)) && save(*target);
        if (isNew && isCounted && goodsOnOrder() != awaited)
            wrong << "an order awaits something else than before";
        expectNothingUnbilled();
        return saved;
    }

    /// Between two bills. To save one is to save both.
    bool exchange()
    {
        const auto one = edit(any({Invoice}));
        const auto other =
            one ? edit(any({Invoice},
                           QString("veTiersID='%1' AND veID<>%2").arg(partyOf(*one)).arg(one->key())))
                : nullptr;
        if (!other)
            return false;
        const auto cut = [this](TVyPceAchVte &document) {
            document.Lines().ClearSelection();
            oneOf(document.Lines().articleLines())->SetSelected(true);
            return document.CutSelection();
        };
        const auto fromOne = cut(*one), fromOther = cut(*other);
        one->PasteLines(fromOther.get(), one->Lines().Item(0), PasteMode::Copy);
        other->PasteLines(fromOne.get(), other->Lines().Item(0), PasteMode::Copy);
        const bool saved = save(*one);
        if (other->State() != osBrowse)
            wrong << "the other bill is not saved";
        expectNothingUnbilled();
        return saved;
    }
    void expectNothingUnbilled()
    {
        if (!scriptedPrompts().shown.filter("ninguna factura").isEmpty())
            wrong << "goods are said to be on no bill";
    }

    bool leaveForLater()
    {
        const auto document = edit(any({Invoice}));
        TVyNodePce *line = document ? oneOf(document->Lines().articleLines()) : nullptr;
        if (!line || line->state().movedByNotes != line->state().quantity)
            return false;
        move(partyOf(*document), articleOf(*line), 0, -line->state().quantity);
        document->DeleteLine(line);
        return save(*document);
    }

    bool billLater()
    {
        for (const auto &[account, quantity] : looseGoods(paperBook()).asKeyValueRange()) {
            if (quantity > Tolerance)
                return bill(account, 1 + below(int(quantity)));
        }
        return false;
    }
    bool bill(const Account &account, double quantity)
    {
        meansSameGoods_ = true;
        Document document =
            below(2) == 0 ? edit(any({Invoice}, "veTiersID='" + account.first + '\'')) : nullptr;
        if (!document)
            document = begin(Invoice, account.first);
        shop.addLine(*document, {account.second, quantity, 10});
        move(account.first, account.second, 0, quantity);
        return save(*document);
    }

    /// More or less goods have changed hands.
    bool correct()
    {
        const auto document = edit(any({DeliveryNote, Invoice}));
        if (!document || isBilledOnOpenNote(partyOf(*document)))
            return false;
        TVyNodePce *line = oneOf(document->Lines().articleLines());
        if (isOnBill(*line))
            return false;
        const double before = line->state().quantity, now = item().quantity;
        line->SetValue(document->pl().Qte, now);
        move(partyOf(*document), articleOf(*line), now - before,
             document->kind().is(Invoice) ? now - before : 0);
        return save(*document);
    }

    bool returnNote()
    {
        const auto note = any({DeliveryNote}, "veIDPrec=-1");
        return note &&
               takeBack(*note, [&] { return turn(*note, typeOf(ReturnNote), {.date = today()}).key >= 0; });
    }
    bool deleteNote()
    {
        const auto note = any({DeliveryNote});
        return note && takeBack(*note, [&] { return audible(shop.reopen(*note))->Delete(); });
    }
    bool takeBack(Doc note, const std::function<bool()> &work)
    {
        const auto document = shop.reopen(note);
        if (isBilledOnOpenNote(partyOf(*document)) || !work())
            return false;
        for (const TVyNodePce *line : document->Lines().articleLines())
            move(partyOf(*document), articleOf(*line), -line->state().quantity, 0);
        return true;
    }

    bool credit()
    {
        const auto invoice = any({Invoice});
        return invoice && takeOffBill(*invoice, true, [&] {
                   return turn(*invoice, typeOf(CreditNote), {.date = today()}).key >= 0;
               });
    }
    bool deleteBill()
    {
        const auto invoice = any({Invoice});
        return invoice &&
               takeOffBill(*invoice, false, [&] { return audible(shop.reopen(*invoice))->Delete(); });
    }
    /// What notes have delivered comes back only when it is returned.
    bool takeOffBill(Doc invoice, bool returnsAll, const std::function<bool()> &work)
    {
        const auto document = shop.reopen(invoice);
        if (!work())
            return false;
        for (const TVyNodePce *line : document->Lines().articleLines()) {
            const LineState goods = line->state();
            move(partyOf(*document), goods.article,
                 returnsAll ? -goods.quantity : goods.movedByNotes - goods.quantity, -goods.quantity);
        }
        return true;
    }

    /// A mistyped quantity is put right in the same window.
    bool saveOrderTwice()
    {
        const auto order = any({Order}, "veLivree='P'");
        const auto document = edit(order);
        if (!document)
            return false;
        const QString before = shop.linesOf(*order, "vlQteRest") + shop.headerOf(*order, "veLivree");
        QList<std::pair<TVyNodePce *, double>> quantities;
        for (TVyNodePce *line : document->Lines().articleLines()) {
            quantities.emplaceBack(line, line->state().quantity);
            line->SetValue(document->pl().Qte, line->state().delivered);
        }
        if (!save(*document) || !document->Edit())
            return false;
        for (const auto &[line, quantity] : std::as_const(quantities))
            line->SetValue(document->pl().Qte, quantity);
        const bool saved = save(*document);
        if (shop.linesOf(*order, "vlQteRest") + shop.headerOf(*order, "veLivree") != before)
            wrong << "the order awaits something else than before";
        return saved;
    }

    QString goodsOnOrder() const { return shop.ordersOf("NAIL") + shop.ordersOf("ROPE"); }

    // His answers

    Answer answer(const QString &question)
    {
        const std::pair<const char *, bool> answers[] = {
            {"esa misma mercancía", meansSameGoods_}, {"todavía no se ha guardado sin ellas", true},
            {"que todavía las contiene", true},       {"por segunda vez", false},
            {"¿Se ha devuelto todo?", true},
        };
        // What was left for later can hide as much that stands on a bill and on an open note.
        if (question.contains("Otras facturas ya incluyen") &&
            looseGoods(paperBook()).values().count(0) == has_.size())
            wrong << "an open note is said to be billed: " + question;
        for (const auto &[words, yes] : answers) {
            if (question.contains(words))
                return yes ? Answer::Yes : Answer::No;
        }
        wrong << "he is asked without a reason: " + question;
        return Answer::No;
    }

    // His book against the papers and the stock

    struct Book {
        Goods billed;
        Goods onOpenNotes;
    };
    Book paperBook() const
    {
        Book book;
        for (const QVariantList &row :
             stored().lineRows("veType,veTrans,veTiersID,vlarID,SUM(vlQte)",
                               "vlarID<>'' GROUP BY veType,veTrans,veTiersID,vlarID", {})) {
            const int type = valueAs<int>(row[0]);
            const Account account{valueAs<QString>(row[2]), valueAs<QString>(row[3])};
            if (type == typeOf(Invoice) || type == typeOf(CreditNote))
                book.billed[account] += valueAs<double>(row[4]);
            else if (type == typeOf(DeliveryNote) && !valueAs<bool>(row[1]))
                book.onOpenNotes[account] += valueAs<double>(row[4]);
        }
        return book;
    }

    /// What third parties have, and no paper is going to bill. Below zero, a note is open again though its
    /// goods are on a bill.
    Goods looseGoods(const Book &paper) const
    {
        Goods loose;
        for (const auto &[account, has] : has_.asKeyValueRange())
            loose[account] = has - paper.billed.value(account) - paper.onOpenNotes.value(account);
        return loose;
    }
    bool isBilledOnOpenNote(const QString &party) const
    {
        const Goods loose = looseGoods(paperBook());
        return std::any_of(loose.keyValueBegin(), loose.keyValueEnd(), [&](const auto &account) {
            return account.first.first == party && account.second < -Tolerance;
        });
    }

    /// What a bill has of an open note stays there.
    bool isOnBill(const TVyNodePce &noteLine) const
    {
        return !billedGoods(side(), "vlID=?", {noteLine.GetId()}).isEmpty();
    }

    void move(const QString &party, const QString &article, double delivered, double billed)
    {
        has_[{party, article}] += delivered;
        expectedBills_[{party, article}] += billed;
    }

    void compare(const Account &account, const char *what, double found, double expected)
    {
        if (std::abs(found - expected) > Tolerance)
            wrong << QString("%1 %2 %3 %4 instead of %5")
                         .arg(account.first, what)
                         .arg(found)
                         .arg(account.second)
                         .arg(expected);
    }

    void check(const Book &before, const Goods &looseBefore)
    {
        const QString shown = scriptedPrompts().shown.join('\n');
        const Book paper = paperBook();
        const Goods loose = looseGoods(paper);
        QMap<QString, double> stock, bills;
        for (const auto &[account, has] : std::as_const(has_).asKeyValueRange()) {
            const double billed = paper.billed.value(account);
            stock[account.second] += sale_ ? -has : has;
            bills[account.first] += billed;
            if (!billsNotes_)
                compare(account, "is billed", billed,
                        before.billed.value(account) + expectedBills_.value(account));
            else if (billed > has + Tolerance)
                compare(account, "has been billed", billed, has);
            if (loose[account] > std::max(0.0, looseBefore.value(account)) + Tolerance &&
                !shown.contains(account.second + ": "))
                wrong << account.first + " keeps goods that no paper bills, and nobody says so";
        }
        for (const auto &[article, quantity] : std::as_const(stock).asKeyValueRange())
            compare({"the stock", article}, "is", shop.onHand(article), quantity);
        for (const auto &[party, quantity] : std::as_const(bills).asKeyValueRange()) {
            const Currency owed = sale_ ? shop.owedBy(party) : shop.owedTo(party);
            if (const auto expected = "12.10"_eur.times(quantity); owed != expected)
                wrong << QString("%1 owes %2 instead of %3").arg(party, owed.toString(), expected.toString());
        }
        wrong << shop.disagreements();
        if (!wrong.isEmpty())
            wrong << "Shown: " + shown;
    }

    QRandomGenerator random_;
    bool sale_;
    Goods has_;
    Goods expectedBills_;         ///< what the running operation adds to the bills
    bool billsNotes_ = false;     ///< it bills whatever the notes have left to bill
    bool meansSameGoods_ = false; ///< what it types has been delivered already
};
