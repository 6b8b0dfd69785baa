#include "documents/kinds/StockDocuments.h"
#include "foundation/company/Database.h"
#include "platform/values/Clock.h"
#include "tests/documents/StockShop.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

namespace {

struct Goods {
    QString article;
    double quantity;
    Currency price = {};
};

TVyNodePce &addLine(TVyPce &document, const Goods &goods)
{
    TVyNodePce &line = *document.appendLine();
    line.SetValue(document.pl().arID, goods.article);
    line.SetValue(document.pl().Qte, goods.quantity);
    line.SetValue(document.pl().PA, goods.price);
    return line;
}

template <class Kind = TVyPceStockEnt>
std::unique_ptr<Kind> typed(const QList<Goods> &lines)
{
    auto document = create<Kind>();
    document->setOption(ooSilent);
    document->Append();
    for (const Goods &goods : lines)
        addLine(*document, goods);
    return document;
}

template <class Kind = TVyPceStockEnt>
std::unique_ptr<Kind> saved(const QList<Goods> &lines)
{
    auto document = typed<Kind>(lines);
    Shop::save(*document);
    return document;
}

/// Counters may move in a save that fails.
const QStringList LocksAndCounters{"AppLock", "Societe"};

struct Store : StockShop {
    Store()
    {
        article("NAIL", {{"arPR", 5}});
        article("BOLT");
        article("WORK", {{"arSuiviStk", false}});
    }
    QString moves() const { return select("SELECT smID, smarID, smQte FROM StockMvmts ORDER BY smID"); }
};

} // namespace

class StockDocumentTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }

    void entriesAndExitsAreNumberedAndMoveStock()
    {
        Store store;
        auto entry = typed({{"NAIL", 10, 5}, {"NAIL", 10, 7}, {"WORK", 3, "1.005"_eur}, {"BOLT", 0, 1}});
        entry->setOption(ooSilent, false);
        QVERIFY(entry->Post());
        QCOMPARE(scriptedPrompts().takeShown().join('|'),
                 "Se ha guardado el documento: Entrada de almacén n.º EN00000001.");
        saved<TVyPceStockSor>({{"NAIL", 4}});

        QCOMPARE(store.stockOf("NAIL"), "16 worth 96 at 6");
        QCOMPARE(store.moves(), "0,NAIL,10|1,NAIL,10|2,NAIL,-4");
        QCOMPARE(store.select("SELECT seType, seNumero, seOrdre FROM PceStkEnt"),
                 "43,EN00000001,0|44,SA00000001,1");
        QCOMPARE(store.select("SELECT COUNT(*) FROM AppLock"), "0");

        const auto loaded = Shop::open<TVyPceStockEnt>(entry->key());
        QCOMPARE(loaded->pe().Date.date(), today());
        QCOMPARE(loaded->Lines().Count(), 4 + 40);
        QCOMPARE(loaded->Lines().Item(2)->GetAsCurrency(loaded->pl().MontHT), "3.02"_eur);
        QVERIFY(!loaded->IsModified());
    }

    void theMovesFollowEachChangeOfALine()
    {
        Store store;
        const auto entry = saved({{"NAIL", 5, 2}});
        const auto after = [&](const TreeColumn *column, const QVariant &value) {
            entry->Lines().Item(0)->SetValue(column, value);
            Shop::save(*entry);
            return store.moves();
        };
        const LineColumns &pl = entry->pl();
        QCOMPARE(after(pl.Qte, 8), "0,NAIL,8");
        QCOMPARE(after(pl.PA, 3), "0,NAIL,8");
        QCOMPARE(store.stockOf("NAIL"), "8 worth 24 at 3");
        QCOMPARE(after(pl.Qte, 0), "");
        QCOMPARE(after(pl.Qte, 2), "1,NAIL,2");
        QCOMPARE(after(pl.arID, "BOLT"), "2,BOLT,2");
        QCOMPARE(after(pl.arID, "WORK"), "");
        QCOMPARE(after(pl.arID, "NAIL"), "3,NAIL,2");

        // The article is no longer tracked, and the line learns of it.
        store.db().execute("UPDATE Article SET arSuiviStk=0 WHERE arID='NAIL'");
        entry->RefreshSuiviStk();
        addLine(*entry, {"BOLT", 6});
        Shop::save(*entry);
        QCOMPARE(store.moves(), "4,BOLT,6");

        entry->DeleteLine(entry->Lines().Item(1));
        Shop::save(*entry);
        QCOMPARE(store.moves(), "");
        QCOMPARE(store.select("SELECT slarID FROM PceStkLig"), "NAIL");
    }

    void aNewDateRevaluesUnderTheStockLocks()
    {
        Store store;
        saved({{"NAIL", 10, 5}});
        const auto dear = saved({{"NAIL", 10, 7}});
        saved<TVyPceStockSor>({{"NAIL", 10}});
        QCOMPARE(store.stockOf("NAIL"), "10 worth 60 at 6");

        const auto colleague = store.colleague();
        store.db().setLockRetryPause({});
        QVERIFY(colleague->LockRecord("Article", {"NAIL"}));
        dear->pe().Date.set(today().addDays(1));
        QVERIFY(!dear->Post());
        QCOMPARE(dear->GetErrorCount(), 1);

        QVERIFY(colleague->UnlockRecord("Article", {"NAIL"}));
        QVERIFY(dear->Post());
        QCOMPARE(store.stockOf("NAIL"), "10 worth 70 at 7");
        QCOMPARE(store.select("SELECT COUNT(*) FROM AppLock"), "0");
    }

    void aRefusedLockIsToldOnceAndWastesNoNumber()
    {
        Store store;
        const auto colleague = store.colleague();
        store.db().setLockRetryPause({});
        QVERIFY(colleague->LockRecord("StockDepots", {}));
        const auto entry = typed({{"NAIL", 1}});
        entry->setOption(ooSilent, false);
        QVERIFY(!entry->Post());
        QCOMPARE(scriptedPrompts().takeShown().size(), 2); // who holds it, and what couldn't be done
        QCOMPARE(entry->numberToCome(), "EN00000001");
        QCOMPARE(entry->Lines().Count(), 41);
        QCOMPARE(store.select("SELECT COUNT(*) FROM AppLock"), "1");
    }

    void noNumberIsGivenTwice()
    {
        Store store;
        const auto first = typed({{"NAIL", 1}}), second = typed({{"NAIL", 1}});
        second->pe().Numero.set(QString("EN00000001"));
        QVERIFY(second->Validate());
        QVERIFY(first->Post());
        QVERIFY(!second->Write());
        QVERIFY(second->GetErrors().text().contains("EN00000001"));

        Shop::save(*second, {{"seNumero", "EN00000002"}});
        QVERIFY(!typed({})->Post()); // the counter's next one is taken
        second->pe().Numero.set(QString("EN00000001"));
        QVERIFY(!second->Post());
        QVERIFY(first->CheckNumeroOfType("EN00000001", DocType::StockExit));
        QVERIFY(!first->CheckNumeroOfType("EN00000001", DocType::StockEntry));
    }

    void aNumberThatOutgrowsItsFieldIsNotCut()
    {
        Store store;
        store.setParameter("acPiece_43", QString("ENT2026-99"));
        saved({{"NAIL", 1}});
        const auto next = typed({{"NAIL", 1}});
        QVERIFY(!next->Post());
        QVERIFY(next->GetErrors().text().contains("ENT2026-100"));
        QCOMPARE(next->numberToCome(), "ENT2026-100");
        QCOMPARE(store.select("SELECT seNumero FROM PceStkEnt"), "ENT2026-99");

        store.setParameter("acPiece_43", QString("EN2026-100"));
        Shop::save(*next);
        QCOMPARE(next->pe().Numero.text(), "EN2026-100");
    }

    void eachStatementMayFail()
    {
        Store store;
        const auto entry = typed({{"NAIL", 5, 2}, {"BOLT", 3, 1}, {"NAIL", 1, 2}});
        QCOMPARE(failEachStatement(
                     store.db(), [&] { return entry->Post(); }, LocksAndCounters),
                 "");
        QCOMPARE(entry->pe().Numero.text(), "EN00000001");
        QCOMPARE(store.onHand("NAIL"), 6);

        entry->Lines().Item(0)->SetValue(entry->pl().Qte, 8);
        entry->DeleteLine(entry->Lines().Item(1));
        entry->Lines().Item(1)->SetValue(entry->pl().arID, QString("BOLT"));
        addLine(*entry, {"BOLT", 2});
        entry->pe().Date.set(today().addDays(-3));
        QCOMPARE(failEachStatement(
                     store.db(), [&] { return entry->Post(); }, LocksAndCounters),
                 "");
        QCOMPARE(store.onHand("NAIL"), 8);
        QCOMPARE(store.onHand("BOLT"), 3);
        QCOMPARE(store.disagreements(), QStringList());

        QCOMPARE(failEachStatement(store.db(), [&] { return entry->Delete(); }), "");
        QCOMPARE(store.moves() + store.select("SELECT slID FROM PceStkLig"), "");
    }

    void aCallersRollbackTakesEverythingBack()
    {
        Store store;
        const auto entry = typed({{"NAIL", 5}});
        {
            const Transaction undone(store.db().GetConnection());
            QVERIFY(entry->Post());
        }
        QCOMPARE(entry->State(), osInsert);
        saved({{"BOLT", 1}}); // takes the number, the line id and the move id
        QVERIFY(entry->Post());
        QCOMPARE(entry->pe().Numero.text(), "EN00000002");

        entry->Lines().Item(0)->SetValue(entry->pl().Qte, 0);
        {
            const Transaction undone(store.db().GetConnection());
            QVERIFY(entry->Post());
        }
        QVERIFY(entry->Post());
        QCOMPARE(store.moves(), "0,BOLT,1");
    }

    void aDeleteUndoesWhatIsStored()
    {
        Store store;
        const auto stale = saved({{"NAIL", 5}});
        const auto other = Shop::open<TVyPceStockEnt>(stale->key());
        addLine(*other, {"BOLT", 2});
        Shop::save(*other);
        QVERIFY(stale->Delete());
        QCOMPARE(store.moves(), "");
        QCOMPARE(stale->State(), osNone);
    }

    void aLoadNeverKeepsFormerLines()
    {
        Store store;
        const int empty = saved({})->key();
        const auto entry = saved({{"NAIL", 5}});
        const int full = entry->key();
        addLine(*entry, {"BOLT", 1});
        QVERIFY(entry->Cancel());
        QCOMPARE(entry->GetLastLine()->Index(), 0);

        entry->SetKeyValue(empty);
        QVERIFY(entry->Refresh());
        QVERIFY(!entry->GetLastLine());

        StatementProbe probe(store.db().GetConnection());
        probe.failOn("FROM PceStkLig");
        entry->SetKeyValue(full);
        QVERIFY(!entry->Refresh());
        QVERIFY(!entry->Edit());
    }

    void linesKeepTheirOrderAndItsGaps()
    {
        Store store;
        const auto entry = saved({{"NAIL", 1}, {"NAIL", 2}, {"NAIL", 3}, {"NAIL", 4}});
        entry->DeleteLine(entry->Lines().Item(2));
        entry->InsertPageBreak(entry->Lines().Item(1));
        entry->appendLine()->SetValue(entry->pl().LibCom, QString("Fin"));
        Shop::save(*entry);
        QCOMPARE(store.select("SELECT slOrdre, slType, slQte FROM PceStkLig ORDER BY slOrdre"),
                 "0,A,1|1,P,0|2,A,2|3,A,4|4,T,0");
        QVERIFY(!typed({{"NAIL", -1}})->Post());
    }

    void aBatchIsLeftToTheCaller()
    {
        Store store;
        const auto entry = typed({{"WORK", 2}});
        entry->setOption(ooSQLBatch);
        QVERIFY(entry->Post());
        QCOMPARE(store.select("SELECT COUNT(*) FROM PceStkEnt"), "0");
        QVERIFY(entry->runBatch());
        QCOMPARE(store.select("SELECT seNumero, slQte FROM PceStkEnt JOIN PceStkLig ON slseID=seID"),
                 "EN00000001,2");
    }

    void aShortageOnlyWarnsAndCountsAllLines()
    {
        Store store;
        saved({{"NAIL", 5}});
        const auto exit = typed<TVyPceStockSor>({{"NAIL", 3}});
        exit->setOption(ooSilent, false);
        exit->CheckStockShortage(true);
        QCOMPARE(scriptedPrompts().takeShown(), {"Hay existencias suficientes de todos los artículos."});

        exit->Lines().SetFocusedNode(exit->Lines().Item(1));
        addLine(*exit, {"nail", 3});
        exit->Lines().SetFocusedNode(exit->Lines().Item(2));
        const QStringList shown = scriptedPrompts().takeShown();
        QCOMPARE(shown.size(), 1);
        QVERIFY2(shown[0].startsWith("Cantidad necesaria: 6 del artículo NAIL"), qPrintable(shown[0]));
        QVERIFY(exit->Post());
        QCOMPARE(store.onHand("NAIL"), -1);

        // What it has taken already isn't missing a second time.
        QVERIFY(exit->Edit());
        exit->DeleteLine(exit->Lines().lines().first());
        exit->Lines().lines().first()->SetValue(exit->pl().Qte, 5);
        scriptedPrompts().takeShown();
        exit->CheckStockShortage(true);
        QCOMPARE(scriptedPrompts().takeShown(), {"Hay existencias suficientes de todos los artículos."});
        exit->Cancel();
    }

    void aCopyAndARegenerationMakeMovesOfTheirOwn()
    {
        Store store;
        const int entry = saved({{"NAIL", 5, 2}, {"BOLT", 1}})->key();
        TVyPceStock::DuplicatePceStock(entry, DocType::StockEntry);
        TVyPceStock::DuplicatePceStock(entry, DocType::StockEntry, DocType::StockExit, today().addDays(2));
        QCOMPARE(store.select("SELECT seNumero FROM PceStkEnt ORDER BY seDate, seID"),
                 "EN00000001|EN00000002|SA00000001");
        QCOMPARE(store.stockOf("NAIL"), "5 worth 10 at 2");

        store.db().execute("DELETE FROM StockMvmts WHERE smpeID=?", {entry});
        QVERIFY(TVyPceWithStock::RegenerateStockMoves(entry, DocType::StockEntry));
        QCOMPARE(store.stockOf("NAIL"), "5 worth 10 at 2");
    }

    void theBooksNoticeALineWithoutItsMove()
    {
        Store store;
        saved({{"NAIL", 5}});
        store.db().execute("UPDATE PceStkLig SET slQte=6");
        QCOMPARE(store.disagreements().size(), 1);
        store.db().execute("UPDATE PceStkLig SET slQte=5");
    }
};

TARVOS_TEST(StockDocumentTest)
#include "StockDocumentTest.moc"
