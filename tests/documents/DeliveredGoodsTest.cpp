// Goods that a note has moved move once, whatever becomes of the lines that bill them.

#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

using namespace DocType;

namespace {

/// A note of five nails has become a bill, which is open in a window. In another one a further bill of the
/// same third party has been begun.
struct Desk {
    Desk(const TradeShop &shop, const QString &nail, int noteType, int billType)
        : shop(shop), nail(nail), type(billType), first(openBillOf(noteType)), second(begin())
    {
    }

    TradeShop::Document begin()
    {
        auto bill = shop.draft(type, "ANA");
        bill->setOption(ooSilent, false);
        return bill;
    }
    TVyNodePce &nails(TVyPceAchVte &bill) const { return *bill.Lines().articleLines().first(); }
    std::unique_ptr<TTreeListCom> cut() const
    {
        select();
        return first->CutSelection();
    }
    std::unique_ptr<TTreeListCom> copies(bool dragged) const
    {
        select();
        return first->Lines().CopySelectionTo(dragged);
    }
    void remove() const { first->DeleteLine(&nails(*first)); }
    static void paste(TVyPceAchVte &bill, const std::unique_ptr<TTreeListCom> &lines)
    {
        bill.PasteLines(lines.get(), bill.Lines().Item(0), PasteMode::Copy);
    }
    void type_(TVyPceAchVte &bill, double quantity) const { shop.addLine(bill, {nail, quantity}); }
    void retype(const QString &article) const
    {
        nails(*first).SetValue(first->pl().arID, article);
        nails(*first).SetValue(first->pl().Qte, 5);
    }
    void save(TVyPceAchVte &bill) const { QVERIFY2(bill.Post(), qPrintable(bill.GetErrors().text())); }

    const TradeShop &shop;
    QString nail;
    int type;
    TradeShop::Document first, second;

private:
    TradeShop::Document openBillOf(int noteType)
    {
        auto bill = shop.reopen(turn(shop.enter(noteType, "ANA", {{nail, 5}}), type));
        bill->setOption(ooSilent, false);
        return bill;
    }
    void select() const
    {
        first->Lines().ClearSelection();
        nails(*first).SetSelected(true);
    }
};

struct Story {
    const char *name;
    double moved; ///< nails in all
    void (*happens)(Desk &);
    QList<Answer> answers = {};
    bool ofAllKinds = false; ///< also of purchases and credit notes
};

const Story Stories[] = {
    {"typed over", 3,
     [](Desk &d) {
         d.nails(*d.first).SetValue(d.first->pl().Qte, 3);
         d.save(*d.first);
     }},
    {"deleted and typed again",
     5,
     [](Desk &d) {
         d.remove();
         d.type_(*d.first, 5);
         d.save(*d.first);
     },
     {},
     true},
    {"less typed again", 3,
     [](Desk &d) {
         d.type_(*d.first, 3);
         d.remove();
         d.save(*d.first);
     }},
    {"typed again as two lines", 5,
     [](Desk &d) {
         d.remove();
         d.type_(*d.first, 2);
         d.type_(*d.first, 3);
         d.save(*d.first);
     }},
    {"copied before it goes", 5,
     [](Desk &d) {
         d.paste(*d.first, d.copies(false));
         d.first->DeleteLine(d.first->Lines().articleLines().last());
         d.save(*d.first);
     }},
    {"added to another line", 7,
     [](Desk &d) {
         d.type_(*d.first, 2);
         d.save(*d.first);
         d.remove();
         d.nails(*d.first).SetValue(d.first->pl().Qte, 7);
         d.save(*d.first);
     }},
    {"only deleted", 5,
     [](Desk &d) {
         d.type_(*d.first, 2);
         d.save(*d.first);
         d.first->DeleteLine(d.first->Lines().articleLines().last());
         d.remove();
         d.save(*d.first);
     }},
    {"cut, saved and pasted back", 5,
     [](Desk &d) {
         const auto lines = d.cut();
         d.save(*d.first);
         d.paste(*d.first, lines);
         d.save(*d.first);
     }},
    {"retyped, saved and typed back",
     5,
     [](Desk &d) {
         d.retype("SCREW");
         d.save(*d.first);
         d.retype(d.nail);
         d.save(*d.first);
     },
     {Answer::Yes}},
    {"the same nails typed after a save",
     5,
     [](Desk &d) {
         d.remove();
         d.save(*d.first);
         d.type_(*d.first, 5);
         d.save(*d.first);
     },
     {Answer::Yes},
     true},
    {"other nails typed after a save",
     10,
     [](Desk &d) {
         d.remove();
         d.save(*d.first);
         d.type_(*d.first, 5);
         d.save(*d.first);
     },
     {Answer::No}},
    {"nobody is asked in silence", 10,
     [](Desk &d) {
         d.first->setOption(ooSilent);
         d.remove();
         d.save(*d.first);
         d.type_(*d.first, 5);
         d.save(*d.first);
     }},

    {"cut into the other bill",
     5,
     [](Desk &d) {
         d.paste(*d.second, d.cut());
         d.save(*d.first);
         d.save(*d.second);
     },
     {},
     true},
    {"typed again in the other bill", 5,
     [](Desk &d) {
         d.paste(*d.second, d.cut());
         d.save(*d.first);
         d.second->DeleteLine(&d.nails(*d.second));
         d.type_(*d.second, 5);
         {
             const Transaction undone(d.shop.db().GetConnection());
             d.save(*d.second);
         }
         d.save(*d.second);
     }},
    {"half of it is typed again", 5,
     [](Desk &d) {
         d.paste(*d.second, d.cut());
         d.nails(*d.second).SetValue(d.second->pl().Qte, 2);
         d.type_(*d.first, 3);
         d.save(*d.first);
         d.save(*d.second);
     }},
    {"the other bill is saved first",
     5,
     [](Desk &d) {
         d.paste(*d.second, d.cut());
         d.save(*d.second);
         QCOMPARE(d.first->State(), osBrowse);
     },
     {Answer::Yes}},
    {"and may not save the first",
     5,
     [](Desk &d) {
         d.paste(*d.second, d.cut());
         QVERIFY(!d.second->Post());
         d.second->setOption(ooSilent);
         QVERIFY(!d.second->Post());
     },
     {Answer::No}},
    {"the first bill keeps it after all",
     10,
     [](Desk &d) {
         d.paste(*d.second, d.cut());
         d.first->Cancel();
         d.save(*d.second);
     },
     {Answer::No}},
    {"the window of the first is closed", 10,
     [](Desk &d) {
         d.paste(*d.second, d.cut());
         d.first.reset();
         d.save(*d.second);
     }},
    {"pasted twice", 10,
     [](Desk &d) {
         const auto lines = d.cut();
         d.save(*d.first);
         d.paste(*d.second, lines);
         d.paste(*d.second, lines);
         d.save(*d.second);
     }},
    {"pasted into two bills", 10,
     [](Desk &d) {
         const auto lines = d.cut();
         const auto third = d.begin();
         d.save(*d.first);
         d.paste(*d.second, lines);
         d.save(*d.second);
         d.second.reset();
         d.paste(*third, lines);
         d.save(*third);
     }},
    {"the wrong bill is cancelled, and further nails sold", 10,
     [](Desk &d) {
         d.paste(*d.second, d.cut());
         d.save(*d.first);
         d.second->Cancel();
         QVERIFY(d.second->Append());
         d.second->pe().TiersID.set("ANA");
         d.type_(*d.second, 5);
         d.save(*d.second);
     }},
    {"pasted into a stored bill, cancelled, and further nails sold there", 10,
     [](Desk &d) {
         d.shop.addLine(*d.second, {"SCREW", 1});
         d.save(*d.second);
         d.paste(*d.second, d.cut());
         d.save(*d.first);
         d.second->Cancel();
         d.type_(*d.second, 5);
         d.save(*d.second);
     }},
    {"pasted into the wrong bill, and dragged on", 5,
     [](Desk &d) {
         const auto third = d.begin();
         d.paste(*d.second, d.cut());
         d.save(*d.first);
         d.second->Lines().ClearSelection();
         d.nails(*d.second).SetSelected(true);
         const auto dragged = d.second->Lines().CopySelectionTo(true);
         third->PasteLines(dragged.get(), third->Lines().Item(0), PasteMode::Move);
         d.save(*third);
     }},
    {"the second bill keeps it after all", 10,
     [](Desk &d) {
         const auto lines = d.cut();
         const auto third = d.begin();
         d.save(*d.first);
         d.paste(*d.second, lines);
         d.save(*d.second);
         d.second->DeleteLine(&d.nails(*d.second));
         {
             const Transaction undone(d.shop.db().GetConnection());
             d.save(*d.second);
         }
         d.second->Cancel();
         d.paste(*third, lines);
         d.save(*third);
     }},
    {"the second bill loses it", 5,
     [](Desk &d) {
         const auto lines = d.cut();
         const auto third = d.begin();
         d.save(*d.first);
         d.paste(*d.second, lines);
         d.save(*d.second);
         d.second->DeleteLine(&d.nails(*d.second));
         d.save(*d.second);
         d.paste(*third, lines);
         d.save(*third);
     }},
    {"the wrong bill is given up", 5,
     [](Desk &d) {
         const auto lines = d.cut();
         d.save(*d.first);
         d.paste(*d.second, lines);
         d.second = d.begin();
         d.paste(*d.second, lines);
         d.save(*d.second);
     }},
    {"dragged, then deleted", 5,
     [](Desk &d) {
         d.paste(*d.second, d.copies(true));
         d.remove();
         d.save(*d.first);
         d.save(*d.second);
     }},
    {"dragged, to be deleted",
     5,
     [](Desk &d) {
         d.paste(*d.second, d.copies(true));
         d.save(*d.second);
         QVERIFY(d.first->Lines().articleLines().isEmpty());
     },
     {Answer::Yes}},
    {"dragged as a model",
     10,
     [](Desk &d) {
         d.paste(*d.second, d.copies(true));
         d.save(*d.second);
     },
     {Answer::No}},
};

/// What is done to an order of ten nails, of which six have been delivered.
constexpr struct {
    const char *name;
    void (*happens)(TVyPceAchVte &, const QString &nail);
    const char *lines; ///< quantity, delivered and remaining; null when the save is refused
} OrderStories[] = {
    {"deleted", [](auto &order, auto &) { order.DeleteLine(order.Lines().Item(0)); }, nullptr},
    {"another article",
     [](auto &order, auto &) { order.Lines().Item(0)->SetValue(order.pl().arID, "SCREW"); }, nullptr},
    {"typed again",
     [](auto &order, auto &nail) {
         order.DeleteLine(order.Lines().Item(0));
         TradeShop::addLine(order, {nail, 10});
     },
     "10,6,4"},
    {"typed again as two lines",
     [](auto &order, auto &nail) {
         order.DeleteLine(order.Lines().Item(0));
         TradeShop::addLine(order, {nail, 5});
         TradeShop::addLine(order, {nail, 5});
     },
     "5,5,0|5,1,4"},
    {"less than was delivered",
     [](auto &order, auto &nail) {
         TradeShop::addLine(order, {nail, 4});
         order.DeleteLine(order.Lines().Item(0));
     },
     "4,6,0"},
};

} // namespace

class DeliveredGoodsTest : public QObject {
    Q_OBJECT

    std::optional<TradeShop> shop;

    /// Each story has an article of its own.
    QString newNail() const
    {
        static int count = 0;
        return shop->article(QString("NAIL%1").arg(++count));
    }

private slots:
    void initTestCase()
    {
        scriptedPrompts().unplannedFails = true;
        shop.emplace();
        shop->debtor("ANA");
        shop->supplier("ANA");
        shop->article("SCREW");
    }
    void cleanupTestCase() { shop.reset(); }

    void aBillOfFiveDeliveredNails_data()
    {
        QTest::addColumn<int>("story");
        QTest::addColumn<int>("noteType");
        QTest::addColumn<int>("billType");
        for (size_t story = 0; story < std::size(Stories); ++story) {
            const char *name = Stories[story].name;
            QTest::addRow("%s", name) << int(story) << int(SalesDeliveryNote) << int(SalesInvoice);
            if (!Stories[story].ofAllKinds)
                continue;
            QTest::addRow("%s, purchase", name)
                << int(story) << int(PurchaseDeliveryNote) << int(PurchaseInvoice);
            QTest::addRow("%s, returned", name) << int(story) << int(SalesReturnNote) << int(SalesCreditNote);
            QTest::addRow("%s, returned purchase", name)
                << int(story) << int(PurchaseReturnNote) << int(PurchaseCreditNote);
        }
    }
    void aBillOfFiveDeliveredNails()
    {
        QFETCH(int, noteType);
        QFETCH(int, billType);
        QFETCH(int, story);
        Desk desk(*shop, newNail(), noteType, billType);
        scriptedPrompts().reset();
        scriptedPrompts().answers = Stories[story].answers;
        Stories[story].happens(desk);
        QCOMPARE(std::abs(shop->onHand(desk.nail)), Stories[story].moved);
        QVERIFY(scriptedPrompts().answers.isEmpty());
    }

    /// Its notes name no bill, so there is nothing that they could have delivered beyond it.
    void aBillOfAnOrderNeedsNoAnswer()
    {
        const QString nail = newNail();
        const Doc order = shop->order("ANA", {{nail, 5}});
        deliverPart(order, {5});
        const auto bill = shop->reopen(turn(order, SalesInvoice));
        bill->setOption(ooSilent, false);
        bill->DeleteLine(bill->Lines().articleLines().first());
        shop->addLine(*bill, {nail, 3});
        scriptedPrompts().reset();
        QVERIFY(bill->Post());
        QCOMPARE(scriptedPrompts().shown, QStringList());
        QCOMPARE(shop->onHand(nail), -3);
    }

    void anOrderKeepsWhatItHasDelivered_data()
    {
        QTest::addColumn<int>("story");
        QTest::addColumn<int>("type");
        for (size_t story = 0; story < std::size(OrderStories); ++story) {
            QTest::addRow("%s", OrderStories[story].name) << int(story) << int(SalesOrder);
            QTest::addRow("%s, purchase", OrderStories[story].name) << int(story) << int(PurchaseOrder);
        }
    }
    void anOrderKeepsWhatItHasDelivered()
    {
        QFETCH(int, story);
        QFETCH(int, type);
        const auto &[name, happens, lines] = OrderStories[story];
        const QString nail = newNail();
        const Doc order = shop->enter(type, "ANA", {{nail, 10}});
        QVERIFY(deliverPart(order, {6}).key >= 0);

        const auto document = shop->reopen(order);
        happens(*document, nail);
        QCOMPARE(document->Post(), lines != nullptr);
        QCOMPARE(document->GetErrors().text().contains(nail), lines == nullptr);
        QCOMPARE(shop->linesOf(order, "vlQte,vlQteLivre,vlQteRest"), lines ? lines : "10,6,4");
    }
};

TARVOS_TEST(DeliveredGoodsTest)
#include "DeliveredGoodsTest.moc"
