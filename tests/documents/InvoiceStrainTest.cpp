#include "documents/Registration.h"
#include "foundation/options/ProductOptions.h"
#include "tests/documents/TradeShop.h"
#include "tests/support/Test.h"

#include <QDeadlineTimer>
#include <QFile>
#include <QProcess>

#include <iostream>

using namespace std::chrono_literals;

namespace {

const Items ThreeLines{{"NAIL", 2, 10}, {"BOLT", 1, 30}, {"NAIL", 5, 10}};
constexpr int Patience = 120'000;

/// One workstation that invoices until the file `stop` appears. It prints "saved" and the number, or
/// "refused".
void invoiceUntil(const QString &stop, std::optional<int> freezeAt)
{
    int saved = 0;
    GetAppDatabase().GetConnection().onStatement = [&](const QString &sql) {
        if (saved == freezeAt && sql.startsWith("INSERT INTO Echeance")) {
            std::cout << "frozen" << std::endl;
            std::cin.get();
        }
    };
    while (!QFile::exists(stop)) {
        const auto invoice = TradeShop::draft(DocType::SalesInvoice, "ANA", ThreeLines);
        while (!invoice->Post())
            std::cout << "refused" << std::endl;
        ++saved;
        std::cout << "saved " << qPrintable(invoice->pe().Numero.text()) << std::endl;
    }
    GetAppDatabase().GetConnection().onStatement = nullptr;
}

struct Workstation {
    std::shared_ptr<QProcess> process;
    QStringList numbers = {};

    /// Reads what it has printed, and on until a line that begins so; false when none comes.
    bool readUntil(const QByteArray &beginning)
    {
        while (process->canReadLine() || process->waitForReadyRead(Patience)) {
            if (process->canReadLine() && read().startsWith(beginning))
                return true;
        }
        return false;
    }
    void catchUp()
    {
        while (process->canReadLine() || (process->waitForReadyRead(0) && process->canReadLine()))
            read();
    }

private:
    QByteArray read()
    {
        const QByteArray line = process->readLine().trimmed();
        if (line.startsWith("saved "))
            numbers << line.mid(6);
        return line;
    }
};

} // namespace

class InvoiceStrainTest : public QObject {
    Q_OBJECT

public:
    static int child(const QStringList &arguments)
    {
        const ShopOpening opening;
        registerDocuments();
        TestCompany::open(GetAppDatabase(), arguments[0], arguments[1]);
        GetAppDatabase().setLockRetryPause(20ms);
        invoiceUntil(arguments[2], arguments[1] == u"VIC" ? std::optional(10) : std::nullopt);
        FreeAppDatabase();
        return 0;
    }

private:
    std::optional<TradeShop> shop;

    /// Counters move before the transaction, and stay moved.
    QString failEachStatementOf(const std::function<bool()> &operation)
    {
        int attempts = 0;
        const QString fault =
            failEachStatement(shop->db(), [&] { return ++attempts, operation(); }, {"AppLock", "Societe"});
        return fault.isEmpty() && attempts < 60 ? QString("It got through at attempt %1").arg(attempts)
                                                : fault;
    }

private slots:
    void initTestCase() { scriptedPrompts().unplannedFails = true; }
    void init()
    {
        shop.emplace();
        GetAppOptionsVy().SetShowMessRuptureArt(false);
        shop->customer("ANA", {{"clmrID", shop->terms("T2", {30, 60})}});
        shop->article("NAIL");
        shop->article("BOLT");
    }
    void cleanup() { shop.reset(); }

    void eachStatementOfANewInvoiceFails()
    {
        shop->prospect("PEP");
        const Doc deposit = shop->deposit("ANA", 21);
        scriptedPrompts().answers = {Answer::Yes}; // the prospect becomes a customer
        for (const QString party : {"ANA", "PEP"}) {
            const auto invoice = shop->draft(DocType::SalesInvoice, party, ThreeLines);
            QVERIFY(party == u"PEP" || invoice->AddAcompte(deposit.key));
            QCOMPARE(failEachStatementOf([&] { return invoice->Post(); }), "");
        }
        QCOMPARE(shop->select("SELECT veNumero,veNetPayer FROM PceVenEnt WHERE veType=11"),
                 "FA00000001,100|FA00000002,121");
        QCOMPARE(shop->onHand("NAIL"), -14);
    }

    void aFullDiskIsToldAsSuchAndBlamesNobody()
    {
        const auto invoice = shop->draft(DocType::SalesInvoice, "ANA", ThreeLines);
        invoice->setOption(ooSilent, false);
        Connection &connection = shop->db().GetConnection();
        const auto makeRoom = qScopeGuard([&] { connection.onStatement = nullptr; });
        // The disk fills up at the first row written, then at the second, until the invoice fits.
        for (int room = 0;; ++room) {
            connection.onStatement = [left = room](const QString &sql) mutable {
                if (sql.startsWith("INSERT") && left-- <= 0)
                    throw DatabaseError(DatabaseError::DiskFull);
            };
            scriptedPrompts().reset();
            if (invoice->Post())
                break;
            const QString shown = scriptedPrompts().shown.join('|');
            QVERIFY2(shown.contains("está lleno") && !shown.contains("usuario") && !shown.contains("INSERT"),
                     qPrintable(shown));
        }
        QCOMPARE(shop->select("SELECT veNumero FROM PceVenEnt"), "FA00000001");
    }

    void eachStatementOfAChangeFails()
    {
        const Doc stored = shop->credit("ANA", ThreeLines);
        const auto note = shop->reopen(stored);
        shop->set(*note, {{"veTiersID", shop->customer("BEA")}, {"veDate", toValue(QDate(2010, 3, 20))}});
        note->DeleteLine(note->Lines().Item(1));
        note->Lines().Item(0)->SetValue(note->pl().Qte, 4);
        shop->addLine(*note, {"BOLT", 1, 10});
        QCOMPARE(failEachStatementOf([&] { return note->Post(); }), "");
        QCOMPARE(shop->linesOf(stored, "vlQte"), "-4|-5|-1");
        QCOMPARE(shop->dueDatesOf(stored), "-121 on 20/03/2010");
        QCOMPARE(shop->owedBy("BEA"), Currency(-121));
    }

    void eachStatementOfADeleteFails()
    {
        const Doc deposit = shop->deposit("ANA", 21), quote = shop->quote("ANA", ThreeLines);
        const auto invoice = shop->draft(DocType::SalesInvoice, "ANA", ThreeLines, {{"veIDPrec", quote.key}});
        QVERIFY(invoice->AddAcompte(deposit.key));
        const Doc stored = shop->post(*invoice);
        shop->db().execute("UPDATE PceVenEnt SET veTrans=-1,veIDNext=? WHERE veID=?",
                           {stored.key, quote.key});
        shop->pay(stored, 60);
        invoice->setOption(ooAutoLookups, false); // a label that can't be read is rightly no failure

        QCOMPARE(failEachStatementOf([&] { return invoice->Delete(); }), "");
        QCOMPARE(shop->headerOf(stored, "veID"), "");
        QCOMPARE(shop->headerOf(quote, "veIDNext"), "-1");
        QCOMPARE(shop->owedBy("ANA"), Currency(21 - 60));
    }

    void aSaveThatItsCallerRollsBackIsRepeated()
    {
        const Doc deposit = shop->deposit("ANA", 21);
        const auto invoice = shop->draft(DocType::SalesInvoice, "ANA", ThreeLines);
        QVERIFY(invoice->AddAcompte(deposit.key));
        {
            const Transaction abandoned(shop->db().GetConnection());
            QVERIFY(invoice->Post());
        }
        shop->invoice("ANA", ThreeLines);
        const Doc stored = shop->post(*invoice);
        QCOMPARE(shop->headerOf(stored, "veNumero"), "FA00000002");
        QCOMPARE(shop->dueDatesOf(stored), "50 on 14/04/2010, 50 on 14/05/2010");
        QCOMPARE(shop->headerOf(deposit, "veLinkAcFact"), QString::number(stored.key));
    }

    void fourWorkstationsInvoiceAndOneIsKilled()
    {
        const QString stop = shop->path("stop");
        QList<Workstation> stations;
        for (const QString user : {"UNO", "DOS", "TRE", "VIC"})
            shop->addUser(user);
        for (const QString user : {"UNO", "DOS", "TRE", "VIC"})
            stations << Workstation{startChild({shop->fileName(), user, stop})};
        Workstation victim = stations.takeLast();
        QVERIFY(victim.readUntil("frozen"));
        victim.process->kill();
        QVERIFY(victim.process->waitForFinished(Patience));

        // Whatever the dead one had locked, the others go on by themselves.
        const int beforeTheCrash = shop->select("SELECT COUNT(*) FROM PceVenEnt").toInt();
        for (Workstation &station : stations)
            station.catchUp();
        for (const QDeadlineTimer end(2s); !end.hasExpired();) {
            for (Workstation &station : stations)
                QVERIFY(station.readUntil("saved"));
        }
        QVERIFY(QFile(stop).open(QFile::WriteOnly));
        QStringList numbers = victim.numbers;
        for (Workstation &station : stations) {
            QVERIFY(station.process->state() == QProcess::NotRunning ||
                    station.process->waitForFinished(Patience));
            QVERIFY(station.process->exitStatus() == QProcess::NormalExit &&
                    station.process->exitCode() == 0);
            station.catchUp();
            numbers << station.numbers;
        }

        numbers.sort();
        const int count = int(numbers.size());
        QVERIFY(count > beforeTheCrash);
        QCOMPARE(shop->select("SELECT DISTINCT veNumero FROM PceVenEnt ORDER BY 1"), numbers.join('|'));
        QCOMPARE(shop->select("SELECT COUNT(*) FROM PceVenLig"), QString::number(3 * count));
        QCOMPARE(shop->onHand("NAIL"), -7 * count);
        QCOMPARE(shop->owedBy("ANA"), Currency(121 * count));
    }
};

TARVOS_TEST(InvoiceStrainTest)
#include "InvoiceStrainTest.moc"
