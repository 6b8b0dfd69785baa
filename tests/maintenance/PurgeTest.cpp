#include "documents/periodic/PeriodicInvoice.h"
#include "maintenance/company/ProductRepairs.h"
#include "maintenance/purge/ProductPurge.h"
#include "tests/documents/RandomTrader.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/platform/StatementProbe.h"

#include <QProcess>

using namespace DocType;

namespace {

const QDate EndOf2020(2020, 12, 31);
const QList<int> AllPlugins{0, 1, 2, 3, 4, 5, 6};
enum PluginNumber { Correctives, CreditNotes, Invoices, Quotes, DepositCredits, Deposits, Payments };

struct Lines : Steps {
    void begin(const QString &text) override { lines << text; }
    void end(bool succeeded) override { failures += !succeeded; }
    void reword(const QString &text) override { lines.last() = text; }
    void add(int, const QString &text) override { notes << text; }
    bool keepGoing() override { return callsLeft-- != 0; }

    QStringList lines, notes;
    int failures = 0;
    int callsLeft = -1;
};

struct Unheard : TaskProgress {
    void showStatus(const QString &) override {}
    void showPosition(int, int) override {}
};

/// Of the open company, whether transferred to accounting or not, and quotes of every state.
bool purge(const QList<int> &numbers, Steps &steps, QDate limit = EndOf2020)
{
    TEpurationVy engine(steps);
    engine.FileName = GetAppDatabase().FileName();
    engine.quotes().States = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
    for (const auto &plugin : engine.Plugins()) {
        plugin->Selected = numbers.contains(plugin->Number);
        if (auto *documents = dynamic_cast<TEpurationPluginDocVenCompta *>(plugin.get()))
            documents->OnlyTransferred = false;
        if (auto *payments = dynamic_cast<TEpurationPluginFinReglement *>(plugin.get()))
            payments->OnlyTransferred = false;
    }
    return engine.Execute(limit);
}

bool purge(const QList<int> &numbers, QDate limit = EndOf2020)
{
    Steps unheard;
    return purge(numbers, unheard, limit);
}

void goTo(int year)
{
    setClock(wallTime({year, 6, 1}));
}

QString balancesAndStock(const TradeShop &shop)
{
    return shop.select("SELECT clID,clSolde FROM Client ORDER BY 1") + '\n' +
           shop.select("SELECT foID,foSolde FROM Fournisseur ORDER BY 1") + '\n' +
           shop.select("SELECT arID,arStkReel,arValStock,arPump,arStkVirtuel FROM Article ORDER BY 1");
}

/// In 2019, with 100 nails in stock.
struct OldShop : TradeShop {
    OldShop()
    {
        goTo(2019);
        article("NAIL");
        customer("ANA");
        purchase(supplier("ACME"), {{"NAIL", 100, 4}});
    }

    bool has(Doc document) const { return !headerOf(document, "veID").isEmpty(); }
    QString salesTypes() const { return select("SELECT veType FROM PceVenEnt ORDER BY veID"); }
    static Doc deducting(int type, Doc deposit)
    {
        const Document document = draft(type, "ANA", {{"NAIL", 10, 10}});
        CHECK_INVARIANT(document->AddAcompte(deposit.key));
        return post(*document);
    }
    /// An invoice, its payment, and a corrected invoice.
    void trade() const
    {
        pay(invoice("ANA", {{"NAIL", 3, 10}}), 20);
        CHECK_INVARIANT(turn(invoice("ANA", {{"NAIL", 2, 10}}), SalesCorrective).key >= 0);
    }
};

} // namespace

class PurgeTest : public QObject {
    Q_OBJECT

public:
    /// "work" and "look" stay in the company; "die" purges it until so many statements have run.
    static int child(const QStringList &arguments)
    {
        MaintenanceShop::registerClasses();
        if (arguments[0] != "die")
            return MaintenanceShop::visit(arguments[0], arguments[1]);
        TestCompany::open(GetAppDatabase(), arguments[1]);
        MaintenanceShop::dieAtStatement(arguments[2].toInt());
        const bool ran = purge(AllPlugins);
        GetAppDatabase().GetConnection().onStatement = {};
        FreeAppDatabase();
        return ran ? 0 : 1;
    }

private slots:
    void aPurgedNumberIsNotGivenAgain()
    {
        OldShop shop;
        goTo(2026);
        const Doc kept = shop.invoice("ANA", {{"NAIL", 1, 4}});
        goTo(2019);
        scriptedPrompts().answers = {Answer::Yes}; // a number later than that of 2026
        const Doc purged = shop.invoice("ANA", {{"NAIL", 1, 4}});
        const QString number = shop.headerOf(purged, "veNumero");
        goTo(2026);

        QVERIFY(purge({Invoices}));
        QVERIFY(shop.has(kept) && !shop.has(purged));
        Unheard progress;
        QVERIFY(recalcCounters(shop.db(), progress));

        QVERIFY(shop.headerOf(shop.invoice("ANA", {{"NAIL", 1, 4}}), "veNumero") > number);
    }

    void balanceAndStockStay()
    {
        OldShop shop;
        shop.pay(shop.invoice("ANA", {{"NAIL", 25, 4}}), 100);
        const Doc lastMoment = shop.invoice("ANA", {{"NAIL", 5, 0}});
        shop.db().execute("UPDATE PceVenEnt SET veDate=? WHERE veID=?",
                          {wallTime(EndOf2020).addSecs(23 * 3600), lastMoment.key});
        goTo(2026);
        shop.purchase("ACME", {{"NAIL", 10, 9}});
        shop.invoice("ANA", {{"NAIL", 15, "13.3333"_eur}});
        // No form would save her any more.
        shop.db().execute("UPDATE Client SET clNom='', clpaID='ZZ'");
        QCOMPARE(shop.owedBy("ANA"), 263);
        const QString before = balancesAndStock(shop);

        Lines heard;
        QVERIFY(purge({Invoices, Payments}, heard));
        QCOMPARE(heard.lines, (QStringList{LoadText(TextId{10911}), "Facturas: se han eliminado 2 de 2",
                                           "Cobros de clientes: se ha eliminado 1 de 1",
                                           FormatText(TextId{10910}, 1, 1)}));
        QCOMPARE(shop.select("SELECT clSolde,clSoldeInit FROM Client"), "263,21");
        QCOMPARE(shop.onHand("NAIL"), 65);
        QCOMPARE(shop.select("SELECT smQte FROM StockMvmts WHERE smpeID=-1 ORDER BY smID"), "-25|-5");

        Unheard progress;
        RecalcCustomerBalance(shop.db(), nullptr, {});
        shop.db().execute("UPDATE StockMvmts SET smStkQteDep=0, smVal=0");
        QVERIFY(regenerateStock(shop.db(), progress));
        QCOMPARE(balancesAndStock(shop), before);
    }

    void anArticleWithNothingButPurgedMovesIsRegeneratedToo()
    {
        OldShop shop;
        shop.credit("ANA", {{shop.article("BOLT"), 7, 1}});
        QVERIFY(purge({CreditNotes}));
        Unheard progress;
        QVERIFY(regenerateStock(shop.db(), progress));
        QCOMPARE(shop.onHand("BOLT"), 7);

        QVERIFY(shop.open<TVyArticle>("BOLT")->Delete());
        shop.article("BOLT");
        QVERIFY(regenerateStock(shop.db(), progress));
        QCOMPARE(shop.onHand("BOLT"), 0);
    }

    void theNextArticleOfACodeInheritsNoGoodsThatWereSold()
    {
        OldShop shop;
        shop.invoice("ANA", {{"NAIL", 100, 10}});
        QVERIFY(purge({Invoices}));
        QVERIFY(shop.open<TVyArticle>("NAIL")->Delete());
        shop.article("NAIL");
        QCOMPARE(shop.onHand("NAIL"), 0);
    }

    void theOptionsSayWhatGoes()
    {
        OldShop shop;
        const Doc transferred = shop.invoice("ANA", {{"NAIL"}}), kept = shop.invoice("ANA", {{"NAIL"}});
        const Doc pending = shop.quote("ANA", {{"NAIL"}}), refused = shop.quote("ANA", {{"NAIL"}});
        const int inAccounts = shop.payment("ANA", 5);
        shop.payment("ANA", 6);
        shop.payment("ACME", 7, {}, purchaseSide());
        shop.db().execute("UPDATE PceVenEnt SET veTransCpta=? WHERE veID=?", {true, transferred.key});
        shop.db().execute("UPDATE PceVenEnt SET veEtat=7 WHERE veID=?", {refused.key});
        shop.db().execute("UPDATE Reglement SET rgTrans=? WHERE rgID=? OR rgType='F'", {true, inAccounts});

        Steps steps;
        TEpurationVy engine(steps);
        engine.FileName = shop.fileName();
        engine.quotes().States = {7};
        for (const auto &plugin : engine.Plugins())
            plugin->Selected = true;
        QVERIFY(engine.Execute(EndOf2020));
        QVERIFY(!shop.has(transferred) && shop.has(kept) && shop.has(pending) && !shop.has(refused));
        QCOMPARE(shop.select("SELECT rgMontant FROM Reglement ORDER BY rgID"), "6|7");
        QCOMPARE(shop.select("SELECT COUNT(*) FROM PceAchEnt"), "1");
    }

    void nothingIsBilledAgain()
    {
        OldShop shop;
        const Items nails{{"NAIL", 4, 10}};
        const Doc quote = shop.quote("ANA", nails), order = shop.order("ANA", nails),
                  note = shop.deliver("ANA", nails), half = shop.order("ANA", nails);
        const Doc credited = shop.invoice("ANA", nails);
        for (const Doc source : {quote, order, note})
            QVERIFY(turn(source, SalesInvoice).key >= 0);
        QVERIFY(deliverPart(half, {2}, SalesInvoice).key >= 0);
        QVERIFY(turn(credited, SalesCreditNote).key >= 0);
        const QString states = "SELECT veTrans,veEtat,veLivree FROM PceVenEnt WHERE veType IN (10,39,41)";
        const QString before = shop.select(states);

        QVERIFY(purge({CreditNotes}));
        QCOMPARE(shop.headerOf(credited, "veTrans,veIDNext"), "True,-2");
        QVERIFY(!shop.reopen(credited)->Delete());
        QVERIFY(purge({Invoices}));
        QCOMPARE(shop.salesTypes(), "10|39|41|39");
        QCOMPARE(shop.select(states), before);
        QCOMPARE(shop.select("SELECT DISTINCT veIDNext FROM PceVenEnt"), "-2");

        QVERIFY(!shop.reopen(note)->Delete());
        const Doc returned = turn(note, SalesReturnNote);
        QVERIFY(returned.key >= 0 && shop.reopen(returned)->Delete());
        for (const Doc source : {order, note, half})
            QCOMPARE(turn(source, SalesInvoice).key, -1);
    }

    void aDeductedDepositIsSpent()
    {
        OldShop shop;
        const Doc direct = shop.deposit("ANA", 20), ordered = shop.deposit("ANA", 30),
                  awaited = shop.deposit("ANA", 40), recent = shop.deposit("ANA", 50);
        shop.deducting(SalesInvoice, direct);
        const Doc order = shop.deducting(SalesOrder, ordered);
        QVERIFY(turn(order, SalesInvoice).key >= 0);
        shop.deducting(SalesOrder, awaited);
        goTo(2026);
        shop.deducting(SalesInvoice, recent);
        const Currency owed = shop.owedBy("ANA");

        QVERIFY(purge({Invoices}));
        QVERIFY(!shop.draft(SalesInvoice, "ANA", {{"NAIL"}})->AddAcompte(direct.key));
        QVERIFY(purge({Deposits}));
        QVERIFY(!shop.has(direct) && !shop.has(ordered) && shop.has(awaited) && shop.has(recent));
        QCOMPARE(shop.headerOf(order, "veAcompte+veAcomptePr"), "0");
        QCOMPARE(shop.owedBy("ANA"), owed);
    }

    void aDepositStaysCancelledWithoutItsCreditNote()
    {
        OldShop shop;
        const Doc deposit = shop.deposit("ANA", 20);
        QVERIFY(turn(deposit, DepositCreditNote).key >= 0);
        QVERIFY(purge({DepositCredits}));
        scriptedPrompts().reset();
        QVERIFY(shop.draft(SalesInvoice, "ANA", {{"NAIL", 10, 10}})->AddAcompte(deposit.key));
        QVERIFY(scriptedPrompts().shown.join(' ').contains(shop.headerOf(deposit, "veNumero")));
    }

    void aCorrectiveInvoiceGoesAlone()
    {
        OldShop shop;
        const Doc invoice = shop.invoice("ANA", {{"NAIL", 10, 10}});
        shop.pay(invoice, 21);
        QVERIFY(turn(invoice, SalesCorrective).key >= 0);
        shop.db().execute("UPDATE PceVenEnt SET veTransCpta=?", {true});
        const QString before = balancesAndStock(shop);
        scriptedPrompts().reset();

        for (const auto &[plugin, left] :
             {std::pair(Correctives, "11|12"), {CreditNotes, "11"}, {Invoices, ""}}) {
            QVERIFY(purge({plugin}));
            QCOMPARE(shop.salesTypes(), left);
            QCOMPARE(shop.select("SELECT veID FROM PceVenEnt WHERE veIDFactRect<>-2 OR veTrans=0"), "");
            if (shop.has(invoice))
                QCOMPARE(shop.headerOf(invoice, "veDocPaye"), "PA");
            QCOMPARE(balancesAndStock(shop), before);
            QCOMPARE(shop.disagreements(), QStringList());
        }
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }

    void aCreditThatPaidForAnotherCustomerKeepsBothBalances()
    {
        OldShop shop;
        const Doc credit = shop.credit("ANA", {{"NAIL", 1, 100}}),
                  invoice = shop.invoice("ANA", {{"NAIL", 1, 100}});
        shop.payment("ANA", 0, shop.dueDateKeysOf(credit) + shop.dueDateKeysOf(invoice));
        // The repair of allocations knows such companies.
        shop.db().execute("UPDATE PceVenEnt SET veTiersID=? WHERE veID=?",
                          {shop.customer("BEA"), invoice.key});
        RecalcCustomerBalance(shop.db(), nullptr, {});
        QVERIFY(purge({CreditNotes}));
        QCOMPARE(shop.owedBy("BEA"), 121);
    }

    void whatStillCountsIsRefused()
    {
        OldShop shop;
        shop.remittingBank("3");
        shop.remit(shop.directDebits(shop.debtor("BEA"), {50}));
        const Doc old = shop.invoice("ANA", {{"NAIL", 10, 10}});
        const Doc later =
            shop.enter(SalesInvoice, "ANA", {{"NAIL", 1, 100}}, {{"veDate", toValue(QDate(2021, 1, 1))}});
        shop.pay(later, 121);
        goTo(2026);
        shop.pay(old, 60);

        Lines heard;
        QVERIFY(purge({Invoices, Payments}, heard));
        QCOMPARE(heard.lines.mid(1, 2), (QStringList{"Facturas: se ha eliminado 1 de 2",
                                                     "Cobros de clientes: se han eliminado 0 de 1"}));
        QCOMPARE(heard.failures, 2);
        QVERIFY2(heard.notes.join('|').contains("remesa"), qPrintable(heard.notes.join('|')));
        QCOMPARE(shop.select("SELECT rgMontant,rgAffected FROM Reglement ORDER BY rgID"), "121,121|60,0");
        QCOMPARE(shop.select("SELECT clSolde,clSoldeInit FROM Client WHERE clID='ANA'"), "61,121");
    }

    void theModelsOfPeriodicInvoicesStay()
    {
        OldShop shop;
        const Items rent{{"NAIL", 1, 10}};
        const Doc models[] = {shop.invoice("ANA", rent), turn(shop.invoice("ANA", rent), SalesCorrective)};
        for (const Doc model : models)
            shop.add<TVyFactPerio>({{"fpveID", model.key},
                                    {"fpDateDebut", toValue(QDate(2026, 1, 1))},
                                    {"fpTypeFreq", 2},
                                    {"fpNumJour", 31}});
        goTo(2026);

        QVERIFY(purge(AllPlugins));
        for (const Doc model : models)
            QVERIFY(shop.has(model) && !shop.reopen(model)->Delete());
        QList<int> billed;
        QVERIFY(TVyFactPerio::GenerateInvoices({.upTo = QDate(2026, 1, 31)}, billed));
        QCOMPARE(billed.size(), 2);
    }

    void anyTradeCanBePurged_data() { addStories(2); }

    void anyTradeCanBePurged()
    {
        QFETCH(int, seed);
        random_trade::Trader trader(seed);
        const TradeShop &shop = trader.shop;
        const auto trade = [&](int operations) {
            while (operations-- > 0)
                (trader.*random_trade::nextOperation(trader).run)();
        };
        trade(150);
        const QDate limit = today();
        trade(30);
        trader.closeWindow();
        const QString before = balancesAndStock(shop), count = "SELECT COUNT(*) FROM PceVenEnt";
        const int documents = shop.select(count).toInt();
        const QString openAmounts = "SELECT ehIDDoc,ROUND(SUM(ehSoldeDu),4) FROM Echeance WHERE ehType=0 AND "
                                    "ehSoldee=0 AND ehSoldeDu<>0 GROUP BY 1";
        const QStringList owed = shop.select(openAmounts).split('|') << "";

        for (const int plugin : AllPlugins) {
            QVERIFY(purge({plugin}, limit));
            QCOMPARE(shop.disagreements(), QStringList());
            QCOMPARE(balancesAndStock(shop), before);
            for (const QString &amount : shop.select(openAmounts).split('|'))
                QVERIFY2(owed.contains(amount), qPrintable(amount));
        }
        // A rare story has nothing to purge, but not those that always run.
        QVERIFY(seed > 2 || shop.select(count).toInt() < documents);
        for (const QString link : {"veIDPrec", "veIDNext", "veIDFactRect"})
            QCOMPARE(
                shop.select(
                    QString(
                        "SELECT veID FROM PceVenEnt WHERE %1>=0 AND %1 NOT IN (SELECT veID FROM PceVenEnt)")
                        .arg(link)),
                "");
        Unheard progress;
        QVERIFY(regenerateStock(shop.db(), progress));
        QCOMPARE(balancesAndStock(shop), before);
        trade(60);
    }

    void nobodyElseMayBeIn()
    {
        MaintenanceShop shop;
        shop.addUser("BEA");
        for (const char *visit : {"work", "look"}) {
            const auto colleague = startChild({visit, shop.fileName()});
            QVERIFY(colleague->waitForReadyRead(-1));
            const QStringList before = contentOf(shop.db(), {});
            QVERIFY(!purge(AllPlugins) && wasShown(3830));
            QCOMPARE(contentOf(shop.db(), {}), before);
            colleague->closeWriteChannel();
            QVERIFY(colleague->waitForFinished(-1));
        }
    }

    void aSecondRunFinishesTheWork_data()
    {
        QTest::addColumn<QString>("mishap");
        QTest::addColumn<int>("stride");
        QTest::newRow("failure") << "failure" << (qEnvironmentVariableIsSet("TARVOS_STORIES") ? 1 : 7);
        QTest::newRow("cancel") << "cancel" << 1;
        QTest::newRow("kill") << "kill" << 41;
    }

    void aSecondRunFinishesTheWork()
    {
        QFETCH(QString, mishap);
        QFETCH(int, stride);
        OldShop shop;
        shop.trade();
        for (int n = 0; mishap == "cancel" && n < 12; ++n)
            shop.invoice("ANA", {{"NAIL", 1, 10}});
        const QString before = balancesAndStock(shop), start = shop.path("start.mdb");
        const auto open = [&] {
            scriptedPrompts().answers = {Answer::Yes}; // to remove the locks of the dead
            shop.db().OnLogin = [](TAppDatabase &opened) { return opened.Login({}); };
            QVERIFY(shop.db().Open(shop.fileName()));
        };
        shop.db().Close();
        QVERIFY(QFile::copy(shop.databaseFile(), start));

        bool struck = true;
        for (int n = 1; struck; n += stride) {
            shop.db().Close();
            QVERIFY(QFile::remove(shop.databaseFile()) && QFile::copy(start, shop.databaseFile()));
            if (mishap == "kill") {
                const auto victim = startChild({"die", shop.fileName(), QString::number(n)});
                QVERIFY(victim->waitForFinished(-1));
                struck = victim->exitStatus() == QProcess::CrashExit;
            }
            open();
            if (mishap != "kill") {
                StatementProbe probe(shop.db().GetConnection());
                Lines heard;
                mishap == "failure" ? probe.failAt(n) : void(heard.callsLeft = n - 1);
                purge(AllPlugins, heard);
                struck = probe.hasFailed() || (mishap == "cancel" && heard.callsLeft < 0);
            }
            QVERIFY(struck || n > 8);
            QCOMPARE(balancesAndStock(shop), before);
            QCOMPARE(shop.disagreements(), QStringList());

            QVERIFY(purge(AllPlugins));
            QCOMPARE(shop.salesTypes() + shop.select("SELECT rgID FROM Reglement"), "");
            QCOMPARE(shop.select("SELECT clSolde-clSoldeInit FROM Client"), "0");
            QCOMPARE(balancesAndStock(shop), before);
        }
    }
};

TARVOS_TEST(PurgeTest)
#include "PurgeTest.moc"
