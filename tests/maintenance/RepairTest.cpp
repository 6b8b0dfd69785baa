#include "foundation/installation/Paths.h"
#include "maintenance/company/FileRepair.h"
#include "maintenance/company/ProductRepairs.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "tests/documents/Transformations.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/support/Test.h"

#include <QProcess>
#include <QRegularExpression>

using namespace RepairTask;

namespace {

/// Each step as its text and how it ended.
struct Steps : RepairProgress, QStringList {
    void showStatus(const QString &text) override { append(text + " >"); }
    void showPosition(int position, int count) override
    {
        if (!isEmpty() && last().endsWith('>') && (position < 0 || position == count))
            last() = last().chopped(1) + (position < 0 ? "failed" : "done");
    }
    void rename(const QString &text) override { last() = text + " >"; }
};

bool repair(const MaintenanceShop &shop, const QStringList &tasks, const QString &user = {})
{
    Steps steps;
    const bool done = runRepair({shop.fileName(), tasks, user, user}, steps);
    // The opening offers to unlock, which is the repair's work here.
    scriptedPrompts().answers = {Answer::No};
    shop.reopen();
    scriptedPrompts().answers.clear();
    return done;
}

/// All but the numbers of the moves, which are new.
QStringList figuresOf(const MaintenanceShop &shop)
{
    QStringList rows =
        shop.content().replaceInStrings(QRegularExpression(R"( \w*smID=\S+|acStockMvmts.*)"), {});
    rows.sort();
    return rows;
}

} // namespace

class RepairTest : public QObject {
    Q_OBJECT

public:
    /// Edits an invoice until it is killed.
    static int child(const QStringList &arguments)
    {
        MaintenanceShop::registerClasses();
        TestCompany::open(GetAppDatabase(), arguments[0], "BEA");
        const auto invoice = TradeShop::reopen({DocType::SalesInvoice, arguments[1].toInt()});
        QTextStream(stdout) << invoice->Edit() << Qt::endl;
        QTextStream(stdin).readLine();
        return 0;
    }

private slots:
    void aUserGetsBackInAfterACrash()
    {
        MaintenanceShop shop;
        shop.addUser("BEA");
        const auto child = startChild({shop.fileName(), QString::number(shop.firstInvoice.key)});
        QVERIFY(child->waitForReadyRead(-1));
        QCOMPARE(child->readLine(), "1\n");
        QVERIFY(!repair(shop, {LogOutOne}, "BEA")); // she is still at work
        child->kill();
        QVERIFY(child->waitForFinished(-1));

        // Only at her own computer she gets in at once.
        shop.db().execute("UPDATE Utilisat SET utMachine='OTHER' WHERE utID='BEA'");
        QVERIFY(repair(shop, {UnlockOne, LogOutOne})); // no code: nobody
        QVERIFY(!repair(shop, {LogOutOne}, "BAE"));
        QVERIFY(repair(shop, {"Compteurs"}));
        QVERIFY(!errorOf([&] { shop.colleague("BEA"); }).isEmpty());
        QVERIFY(TradeShop::reopen(shop.firstInvoice)->Edit());

        auto eva = shop.colleague("EVA");
        scriptedPrompts().reset();
        QVERIFY(!repair(shop, {"Compteurs"}));
        const QString refusal = scriptedPrompts().takeShown().join('|');
        QVERIFY2(refusal.contains("(EVA), en el equipo") && !refusal.contains("(BEA)") &&
                     refusal.contains("ventana de acceso"),
                 qPrintable(refusal));
        QVERIFY(repair(shop, {UnlockOne, LogOutOne}, "BEA"));
        shop.db().Close();
        TestCompany::open(shop.db(), shop.fileName(), "BEA");
        QVERIFY(TradeShop::reopen(shop.firstInvoice)->Edit());
    }

    void aDamagedCompanyIsNamedAndLeftAsItIs_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<int>("bytesLeft");
        QTest::newRow("database cut off") << "Empresa.mdb" << 20'000;
        QTest::newRow("database emptied") << "Empresa.mdb" << 0;
        QTest::newRow("company file cut off") << "Empresa.egd" << 40;
    }

    void aDamagedCompanyIsNamedAndLeftAsItIs()
    {
        QFETCH(QString, file);
        QFETCH(int, bytesLeft);
        MaintenanceShop shop;
        shop.db().Close();
        const QString path = shop.TestCompany::path(file), old = shop.TestCompany::path("Empresa.OLD");
        const QByteArray sound = readFile(path);
        writeFile(old, "the last good copy");
        writeFile(path, sound.left(bytesLeft));

        scriptedPrompts().reset();
        guarded([&] { shop.reopen(); });
        const QString told = scriptedPrompts().takeShown().join('|');
        const bool opened = shop.db().GetConnected();
        Steps steps;
        const bool repaired = runRepair({shop.fileName(), {Repair}, {}, {}}, steps);
        const QByteArray left = readFile(path);
        writeFile(path, sound);
        shop.reopen();

        QVERIFY(!opened && !repaired);
        QVERIFY2(told.contains(file) && told.contains("restaure una copia", Qt::CaseInsensitive),
                 qPrintable(told));
        QCOMPARE(left, sound.left(bytesLeft));
        QCOMPARE(readFile(old), "the last good copy");
    }

    void theLockOfADeadRepairIsRemoved()
    {
        MaintenanceShop shop;
        QVERIFY(shop.db().LockApplication());
        // By itself the program only removes a lock whose holder is known to have ended.
        shop.db().execute("UPDATE AppLock SET lkAppli=lkAppli || ' (0)'");
        QVERIFY(!repair(shop, {"Compteurs"}));
        QVERIFY(!shop.db().GetConnected());
        QVERIFY(repair(shop, {UnlockAll, LogOutAll, "Compteurs"}));
        QCOMPARE(shop.select("SELECT COUNT(*) FROM AppLock"), "0");
    }

    void aFileIsCompactedOnceOrLeftAsItIs()
    {
        MaintenanceShop shop;
        const QStringList rows = shop.content();
        Steps steps;
        QVERIFY(runRepair({shop.fileName(), {Repair, Compact}}, steps));
        QCOMPARE(QStringList(steps), QStringList("Base de datos: Reparar done"));
        QVERIFY(QFile::exists(withExtension(shop.databaseFile(), ".OLD")));

        const QByteArray sound = readFile(shop.databaseFile());
        writeFile(shop.databaseFile(), sound.first(sound.size() / 2));
        const QStringList files = filesIn(folderOf(shop.fileName()));
        QVERIFY(!runRepair({shop.fileName(), {Repair, UnlockAll}}, steps));
        QCOMPARE(steps.last(), "Base de datos: Reparar failed");
        QCOMPARE(filesIn(folderOf(shop.fileName())), files);

        writeFile(shop.databaseFile(), sound);
        shop.reopen();
        QCOMPARE(shop.content(), rows);
    }

    void whatFailsStopsTheRest()
    {
        MaintenanceShop shop;
        shop.db().execute("UPDATE Client SET clSolde=999");
        GetFileRepairTools().prepend(
            {"Failing", TextId{11177}, TextId{11178}, [](auto &...) { return false; }});
        const bool done = repair(shop, {"Failing", "SoldeClient"});
        GetFileRepairTools().removeFirst();
        QVERIFY(!done && wasShown(11178));
        QCOMPARE(shop.owedBy("ANA"), Currency(999));
        QVERIFY(repair(shop, {"SoldeClient", "SoldeFournisseur"}));
        QCOMPARE(shop.owedBy("ANA"), "22.60"_eur);

        shop.db().execute("ALTER TABLE AppLock RENAME COLUMN lkUtilisat TO lost");
        Steps steps;
        QVERIFY(!runRepair({shop.fileName(), {UnlockOne}, "BEA"}, steps));
        QVERIFY(steps.last().endsWith("failed"));
        Connection file;
        file.open(connectionStringFor(FileSource{shop.databaseFile()}));
        file.execute("ALTER TABLE AppLock RENAME COLUMN lost TO lkUtilisat");
    }

    void aCounterFollowsTheHighestCode_data()
    {
        QTest::addColumn<QString>("before");
        QTest::addColumn<QStringList>("codes");
        QTest::addColumn<QString>("counter");
        QTest::newRow("none") << "" << QStringList() << "";
        QTest::newRow("zeros") << "" << QStringList{"CL0010", "CL0009"} << "CL0011";
        QTest::newRow("carry") << "" << QStringList{"FA00099"} << "FA00100";
        QTest::newRow("as numbers") << "" << QStringList{"FA9", "FA10"} << "FA11";
        QTest::newRow("prefix first") << "" << QStringList{"FA24-003", "FA23-950"} << "FA24-004";
        QTest::newRow("digits alone") << "" << QStringList{"9", "10"} << "11";
        QTest::newRow("typed by hand") << "FA005" << QStringList{"FA007", "ZINC", "ZINC70"} << "FA008";
        QTest::newRow("new series") << "FA26-001" << QStringList{"FA25-950", "ZINC"} << "FA26-001";
    }

    void aCounterFollowsTheHighestCode()
    {
        QFETCH(const QString, before);
        QFETCH(const QStringList, codes);
        QFETCH(const QString, counter);
        const TradeShop shop;
        for (const QString &code : codes)
            shop.enter(DocType::SalesQuote, shop.customer(code), {{shop.article(code), 1, 1}},
                       {{"veNumero", code}});
        shop.db().execute("DELETE FROM Societe WHERE soField LIKE 'ac%'");
        const QStringList counters{"acnClient", "acnArticle", "acPiece_10"};
        for (const QString &name : before.isEmpty() ? QStringList() : counters)
            shop.db().execute("INSERT INTO Societe (soField, soValue, soUser, soWks) VALUES (?, ?, '', '')",
                              {name, before});

        Steps steps;
        QVERIFY(recalcCounters(shop.db(), steps));
        for (const QString &name : counters)
            QCOMPARE(shop.select("SELECT soValue FROM Societe WHERE soField='" + name + "'"), counter);
        QCOMPARE(shop.select("SELECT soValue FROM Societe WHERE soField='acnFournisseur'"), "");
    }

    void workGoesOnAfterTheCountersWereLost()
    {
        MaintenanceShop shop;
        shop.db().execute("DELETE FROM Societe WHERE soField LIKE 'ac%'");
        Steps steps;
        QCOMPARE(failEachStatement(shop.db(), [&] { return recalcCounters(shop.db(), steps); }), "");
        const Doc second = shop.invoice("ANA", {{"NAIL", 1, 20}});
        shop.pay(second, 10);
        QCOMPARE(shop.headerOf(second, "veNumero"), "FA00000002");
    }

    void regeneratingChangesNoFigureOfASoundCompany()
    {
        MaintenanceShop shop;
        shop.enter(DocType::PurchaseDeliveryNote, "ACME", {{"NAIL", 7, "5.55"_eur}},
                   {{"veDate", toValue(today().addDays(-9))}});
        shop.enter(DocType::PurchaseOrder, "ACME", {{"BOLT", 40, 1}});
        shop.enter(DocType::PurchaseQuote, "ACME", {{"BOLT", 50, 1}});
        shop.order("ANA", {{"BOLT", 2, 3}});
        shop.quote("ANA", {{"BOLT", 60, 3}});
        const Doc note = shop.deliver("ANA", {{"NAIL", 2, 20}, {"BOLT", 9, 3}, {"NAIL", 1, 20}});
        shop.credit("ANA", {{"NAIL", 1, 20}});
        shop.deposit("ANA", 10);
        shop.purchase("ACME", {{"BOLT", 10, 2}});
        const Doc order = shop.order("ANA", {{"NAIL", 5, 20}});
        QVERIFY(turn(turn(deliverPart(order, {2}), DocType::SalesInvoice), DocType::SalesCorrective).key >=
                0);
        scriptedPrompts().answers = {Answer::Yes};
        QVERIFY(turn(order, DocType::SalesInvoice, {.options = toCloseOrder}).key >= 0);
        // The goods came and went in the order of the first save.
        const auto dragged = shop.draft(DocType::PurchaseInvoice, "ACME",
                                        {{shop.article("ROPE"), 10, 20}, {"ROPE", -5, 14}, {"ROPE", 0, 1}});
        shop.post(*dragged);
        TVyTreeListPce &lines = dragged->Lines();
        lines.Item(1)->SetSelected(true);
        dragged->PasteLines(lines.CopySelectionTo(true).get(), lines.Item(0), PasteMode::Move);
        lines.Item(2)->SetValue(dragged->pl().Qte, 1);
        shop.post(*dragged);
        QCOMPARE(shop.linesOf({DocType::PurchaseInvoice, dragged->key()}, "vlQte"), "-5|10|1");
        shop.db().execute("UPDATE PceVenEnt SET veTransCpta=? WHERE veType=11", {true});
        // Neither may reach documents that have been issued.
        shop.setParameter("cpUnLockDocTransfCpta", true);
        shop.setParameter("tvTaux3", 25.0);
        const QStringList sound = figuresOf(shop);

        QVERIFY(repair(shop, {"MouvtStock"}));
        QCOMPARE(figuresOf(shop), sound);

        shop.db().execute("DELETE FROM StockMvmts WHERE smpeID=?", {note.key});
        shop.db().execute("UPDATE StockDepots SET sdStkReel=99, sdQteComCli=99");
        shop.db().execute("UPDATE Article SET arValStock=99, arQteComFou=99");
        QVERIFY(repair(shop, {"MouvtStock"}));
        QCOMPARE(figuresOf(shop), sound);
    }

    void aClosedOrderIsNotReplayed()
    {
        MaintenanceShop shop;
        shop.order("ANA", {{"BOLT", 2, 3}});
        const Doc closed = shop.order("ANA", {{"BOLT", 1, 3}});
        shop.db().execute("UPDATE PceVenEnt SET veLivree='S' WHERE veID=?", {closed.key});
        QVERIFY(repair(shop, {"MouvtStock"}));
        QCOMPARE(shop.ordersOf("BOLT"), "2 for customers, 0 from suppliers, 3 virtual");
    }

    void regeneratingIsAllOrNothing()
    {
        MaintenanceShop shop;
        Steps steps;
        QCOMPARE(failEachStatement(shop.db(), [&] { return regenerateStock(shop.db(), steps); }), "");
        QVERIFY(steps.contains(FormatText(TextId{11173}, shop.firstInvoice.key) + " failed"));
    }

    void aStrayAllocationIsWrittenAgain()
    {
        MaintenanceShop shop;
        shop.customer("BEA");
        shop.db().execute("UPDATE Reglement SET rgTiersID='BEA', rgAffected=0");
        QVERIFY2(repair(shop, {"EchClient", "EchFournisseur"}),
                 qPrintable(scriptedPrompts().shown.join('|')));
        QCOMPARE(shop.select("SELECT rgAffected, egMontant FROM Reglement, EchReg"), "50,50");

        shop.db().execute("UPDATE Reglement SET rgTiersID='ANA'");
        QVERIFY(repair(shop, {"SoldeClient"}));
    }
};

TARVOS_TEST(RepairTest)
#include "RepairTest.moc"
