// Goods that a note has moved move once, whatever becomes of the lines that bill them.

#include "tests/documents/Transformations.h"
#include "tests/support/Test.h"

using namespace DocType;

namespace {

/// A note of five nails has become a bill, which is open in a window. In another one a further bill of the
/// same third party has been begun.
struct Desk {
    Desk(const TradeShop &shop, const QString &nail, int noteType, int billType)
        : shop(shop), nail(nail), noteType(noteType), type(billType), first(openBillOf(noteType)),
          second(begin())
    {
    }

    TradeShop::Document begin(std::optional<int> otherType = {})
    {
        auto document = shop.draft(otherType.value_or(type), "ANA");
        document->setOption(ooSilent, false);
        return document;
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
    void typeAfterSave(TVyPceAchVte &bill) const
    {
        remove();
        save(*first);
        type_(bill, 5);
        save(bill);
    }
    void copyIntoSecond(bool dragged) const
    {
        paste(*second, copies(dragged));
        save(*second);
    }
    void copyAndRemove(bool dragged) const
    {
        paste(*second, copies(dragged));
        remove();
        save(*first);
        save(*second);
    }
    void save(TVyPceAchVte &bill) const { QVERIFY2(bill.Post(), qPrintable(bill.GetErrors().text())); }

    const TradeShop &shop;
    QString nail;
    int noteType;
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
    {"the same nails typed after a save", 5, [](Desk &d) { d.typeAfterSave(*d.first); }, {Answer::Yes}, true},
    {"other nails typed after a save", 10, [](Desk &d) { d.typeAfterSave(*d.first); }, {Answer::No}},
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
    {"typed again in the other bill",
     5,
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
     },
     {Answer::Yes}},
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
    {"the wrong bill is cancelled, and further nails sold",
     10,
     [](Desk &d) {
         d.paste(*d.second, d.cut());
         d.save(*d.first);
         d.second->Cancel();
         QCoreApplication::processEvents();
         QVERIFY(scriptedPrompts().shown.last().contains("descartadas"));
         QVERIFY(d.second->Append());
         d.second->pe().TiersID.set("ANA");
         d.type_(*d.second, 5);
         d.save(*d.second);
     },
     {Answer::No}},
    {"pasted into a stored bill, cancelled, and further nails sold there",
     10,
     [](Desk &d) {
         d.shop.addLine(*d.second, {"SCREW", 1});
         d.save(*d.second);
         d.paste(*d.second, d.cut());
         d.save(*d.first);
         d.second->Cancel();
         d.type_(*d.second, 5);
         d.save(*d.second);
     },
     {Answer::No}},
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
    {"the second bill keeps it after all",
     10,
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
     },
     {Answer::No}},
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
    {"copied, then deleted", 5, [](Desk &d) { d.copyAndRemove(false); }, {}, true},
    {"copied, deleted once the window has been read again", 5,
     [](Desk &d) {
         d.paste(*d.second, d.copies(false));
         d.remove();
         d.first->Cancel();
         d.remove();
         d.save(*d.first);
         d.save(*d.second);
     }},
    {"copied, to be deleted",
     5,
     [](Desk &d) {
         d.copyIntoSecond(false);
         QVERIFY(d.first->Lines().articleLines().isEmpty());
     },
     {Answer::Yes}},
    {"copied as a model", 10, [](Desk &d) { d.copyIntoSecond(false); }, {Answer::No}},
    {"pasted into the wrong bill, which stays open", 5,
     [](Desk &d) {
         const auto lines = d.cut();
         const auto third = d.begin();
         d.paste(*d.second, lines);
         d.paste(*third, lines);
         d.save(*d.first);
         d.save(*third);
     }},
    {"billed next month", 5, [](Desk &d) { d.typeAfterSave(*d.second); }, {Answer::Yes}, true},
    {"further nails sold next month", 10, [](Desk &d) { d.typeAfterSave(*d.second); }, {Answer::No}},
    {"further nails sold while another bill has the delivered ones", 10,
     [](Desk &d) {
         d.paste(*d.second, d.cut());
         d.save(*d.first);
         d.save(*d.second);
         d.type_(*d.first, 5);
         d.save(*d.first);
     }},
    {"written as two lines, one of which goes", 5,
     [](Desk &d) {
         d.nails(*d.first).SetValue(d.first->pl().Qte, 1);
         d.type_(*d.first, 4);
         d.save(*d.first);
         d.remove();
         d.save(*d.first);
     }},
    {"the second bill is deleted and made again",
     5,
     [](Desk &d) {
         d.paste(*d.second, d.cut());
         d.save(*d.first);
         d.save(*d.second);
         QVERIFY(d.second->Delete());
         const auto third = d.begin();
         d.type_(*third, 5);
         d.save(*third);
     },
     {Answer::Yes},
     true},
    {"the second bill is deleted, and the line pasted again", 5,
     [](Desk &d) {
         const auto lines = d.cut();
         d.paste(*d.second, lines);
         d.save(*d.first);
         d.save(*d.second);
         QVERIFY(d.second->Delete());
         const auto third = d.begin();
         d.paste(*third, lines);
         d.save(*third);
     }},
    {"cut into a note by mistake",
     5,
     [](Desk &d) {
         const auto note = d.begin(d.noteType);
         d.paste(*note, d.cut());
         QVERIFY(!note->Post());
         d.save(*d.first);
         QVERIFY(!note->Post());
     },
     {Answer::No, Answer::No},
     true},
    {"delivered a second time",
     10,
     [](Desk &d) {
         const auto note = d.begin(d.noteType);
         d.paste(*note, d.cut());
         d.save(*d.first);
         d.save(*note);
     },
     {Answer::Yes},
     true},
    {"two bills exchange their lines",
     8,
     [](Desk &d) {
         const auto other = d.shop.reopen(turn(d.shop.enter(d.noteType, "ANA", {{d.nail, 3}}), d.type));
         other->setOption(ooSilent, false);
         d.paste(*other, d.cut());
         other->Lines().ClearSelection();
         other->Lines().articleLines().last()->SetSelected(true);
         d.paste(*d.first, other->CutSelection());
         d.save(*d.first);
         QCOMPARE(other->State(), osBrowse);
         QVERIFY(scriptedPrompts().shown.filter("ninguna factura").isEmpty());
     },
     {Answer::Yes}},
    {"dragged, then deleted", 5, [](Desk &d) { d.copyAndRemove(true); }},
    {"dragged, to be deleted",
     5,
     [](Desk &d) {
         d.copyIntoSecond(true);
         QVERIFY(d.first->Lines().articleLines().isEmpty());
     },
     {Answer::Yes}},
    {"dragged as a model", 10, [](Desk &d) { d.copyIntoSecond(true); }, {Answer::No}},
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

    /// An order of ten nails and two screws has been delivered whole, and the nails move to a second
    /// document.
    void aDeliveryOfAnOrderIsSplit_data()
    {
        QTest::addColumn<int>("firstType");
        QTest::addColumn<int>("secondType");
        QTest::addColumn<int>("way");
        QTest::addColumn<bool>("secondIsSavedFirst");
        for (const auto &[note, invoice] :
             {std::pair(SalesDeliveryNote, SalesInvoice), std::pair(PurchaseDeliveryNote, PurchaseInvoice)}) {
            for (const int first : {note, invoice}) {
                for (const int second : {note, invoice}) {
                    for (int way = 0; way < 3; ++way) {
                        for (const bool secondFirst : {false, true})
                            QTest::addRow("%d to %d, %s%s", first, second,
                                          QList{"cut", "copied", "dragged"}[way],
                                          secondFirst ? ", the second first" : "")
                                << first << second << way << secondFirst;
                    }
                }
            }
        }
    }
    void aDeliveryOfAnOrderIsSplit()
    {
        QFETCH(int, firstType);
        QFETCH(int, secondType);
        QFETCH(int, way);
        QFETCH(bool, secondIsSavedFirst);
        const QString nail = newNail();
        const bool sale = TVyPceAchVte::IsTypeVente(firstType);
        const Doc order = shop->enter(sale ? SalesOrder : PurchaseOrder, "ANA", {{nail, 10}, {"SCREW", 2}});
        const auto first = shop->reopen(deliverPart(order, {10, 2}, firstType));
        const auto second = shop->draft(secondType, "ANA");
        first->setOption(ooSilent, false);
        second->setOption(ooSilent, false);

        first->EnsureEditing(false);
        moveLine(*first->Lines().articleLines().first(), *second, LineMove(way));

        scriptedPrompts().reset();
        if (secondIsSavedFirst)
            scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(secondIsSavedFirst || first->Post());
        QVERIFY(second->Post());
        QCOMPARE(first->State(), osBrowse);
        QVERIFY(!scriptedPrompts().takeShown().join('\n').contains("pendiente"));
        QCOMPARE(shop->linesOf(order, "vlQte,vlQteLivre,vlQteRest"), "10,10,0|2,2,0");
        QCOMPARE(shop->headerOf(order, "veLivree"), "T");
        QCOMPARE(std::abs(shop->onHand(nail)), 10);

        // What it takes off again, the order awaits.
        QVERIFY(second->Delete());
        QVERIFY(scriptedPrompts().takeShown().join('\n').contains(nail + ": 10"));
        QCOMPARE(shop->linesOf(order, "vlQte,vlQteLivre,vlQteRest"), "10,0,10|2,2,0");
        QCOMPARE(shop->headerOf(order, "veLivree"), "P");
        QCOMPARE(shop->onHand(nail), 0);
    }

    /// A line that was cut has gone from its bill, one that was copied is still there.
    void cutAndCopiedLinesAreAskedAboutApart()
    {
        const QString nail = newNail(), bolt = newNail();
        const auto first = shop->reopen(turn(shop->deliver("ANA", {{nail, 5}, {bolt, 3}}), SalesInvoice));
        const auto second = shop->draft(SalesInvoice, "ANA");
        first->EnsureEditing(false);
        const auto paste = [&](int line, bool isCut) {
            first->Lines().ClearSelection();
            first->Lines().articleLines()[line]->SetSelected(true);
            const auto lines = isCut ? first->CutSelection() : first->Lines().CopySelectionTo(false);
            second->PasteLines(lines.get(), second->Lines().Item(0), PasteMode::Copy);
        };
        paste(1, false);
        paste(0, true);
        scriptedPrompts().reset();
        scriptedPrompts().answers = {Answer::No, Answer::Yes};
        QVERIFY(second->Post());
        QVERIFY(scriptedPrompts().answers.isEmpty());
        QCOMPARE(first->State(), osBrowse);
        QCOMPARE(first->Lines().articleLines().size(), 1);
        QCOMPARE(shop->onHand(nail), -5);
        QCOMPARE(shop->onHand(bolt), -6);
    }

    /// An invoice has sold four nails for themselves before two of an order come to it.
    void anOrderDoesNotCountWhatWasSoldApart()
    {
        const QString nail = newNail();
        const Doc order = shop->order("ANA", {{nail, 10}}), sold = shop->invoice("ANA", {{nail, 4}});
        const auto note = shop->reopen(deliverPart(order, {2})), invoice = shop->reopen(sold);
        note->EnsureEditing(false);
        moveLine(*note->Lines().articleLines().first(), *invoice);
        QVERIFY(note->Post());
        scriptedPrompts().reset();
        QVERIFY(invoice->Post());
        QCOMPARE(scriptedPrompts().takeShown().filter(nail + ": 2").size(), 1);
        QCOMPARE(shop->linesOf(order, "vlQteLivre,vlQteRest"), "0,10");
        QVERIFY(invoice->Delete());
        QCOMPARE(shop->linesOf(order, "vlQteLivre,vlQteRest"), "0,10");
        QCOMPARE(shop->onHand(nail), 0);
    }

    void aDeliveryTakesWhatItsInvoicedOrderNeverHad()
    {
        const QString nail = newNail();
        const Doc order = shop->order("ANA", {{nail, 10}});
        const auto delivery = shop->reopen(deliverPart(order, {4}, SalesInvoice));
        QVERIFY(turn(order, SalesInvoice, {.options = toOnlyRemaining}).key >= 0);
        TradeShop::addLine(*delivery, {"", 1, 7}).SetValue(delivery->pl().LibCom, "Portes");
        QVERIFY2(delivery->Post(), qPrintable(delivery->GetErrors().text()));
        TradeShop::addLine(*delivery, {nail, 1});
        delivery->setOption(ooSilent);
        QVERIFY(!delivery->Post());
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
