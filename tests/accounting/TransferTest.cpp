#include "accounting/transfer/Transfer.h"
#include "accounting/Registration.h"
#include "accounting/chart/Chart.h"
#include "accounting/formats/ExportFormats.h"
#include "accounting/transfer/Delivery.h"
#include "platform/files/Files.h"
#include "tests/accounting/BookkeepingShop.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <csignal>
#include <fcntl.h>
#include <sys/resource.h>

using namespace accounting;

namespace {

/// Asked before each file of a transfer takes its name; false refuses that.
std::function<bool(const QString &place)> beforeRenaming;
/// Runs in the middle of the second file of `WatchedFormat`.
std::function<void(RecordWriter &)> inSecondFile;

class WatchedFormat : public TComptaFileFormatIslaSoft {
    QList<File> files() const override
    {
        QList<File> all = TComptaFileFormatIslaSoft::files();
        all[1].write = [](const TComptaInfo &, RecordWriter &out) {
            (out << "begun").flush();
            inSecondFile(out);
        };
        return all;
    }
};

/// Cancels at the n-th report of progress.
struct ImpatientUser : ScriptedPrompts {
    int reportsLeft = 0;
    bool showProgress(const Progress &) override { return --reportsLeft > 0; }
};

/// Notes what it has to read while nobody else can open the company.
struct Reader : ScriptedPrompts {
    QStringList keptOthersOut;
    Answer show(const Message &message) override
    {
        look(message.text);
        return ScriptedPrompts::show(message);
    }
    ErrorListAnswer showErrors(const TAppErrors &errors, const ErrorListOptions &options) override
    {
        look(errors.text());
        return ScriptedPrompts::showErrors(errors, options);
    }
    void look(const QString &text)
    {
        if (GetAppDatabase().GetConnection().isExclusive())
            keptOthersOut << text;
    }
};

const Selection March{.from = {2010, 3, 1}, .to = {2010, 3, 31}};
using Files = QMap<QString, QByteArray>;

/// March has two invoices, a payment with bank and one without; April has an invoice. An older export stands.
class Office : public BookkeepingShop {
public:
    Office()
    {
        invoice("ANA", {goods(100)});
        const Doc late = invoice("ANA", {goods(200)});
        db().execute("UPDATE PceVenEnt SET veDate='2010-03-31 18:30:00' WHERE veID=?", {late.key});
        enter(DocType::SalesInvoice, "ANA", {goods(300)}, {{"veDate", toValue(QDate(2010, 4, 1))}});
        banked("ANA", 50);
        banked("ANA", 60, "");
        QDir().mkpath(path("out"));
        for (const QString &name : old.keys())
            writeFile(path("out/" + name), old[name]);
        scriptedPrompts().reset();
    }
    ~Office() { beforeRenaming = nullptr; }

    const Files old{
        {"EXTRA01.CSV", "old"}, {"EFECT01.CSV", "old"}, {"PLANC01.CSV", "old"}, {"IVA0101.CSV", "old"}};

    QString target() const { return path("out/EXTRA01.CSV"); }
    bool transfer(const Selection &selection = March) const
    {
        return runTransfer(selection, IslaSoft, target()) == Outcome::Done;
    }

    Files exported(const QString &pattern = "*") const
    {
        Files files;
        for (const QFileInfo &file : QDir(path("out")).entryInfoList({pattern}, QDir::Files | QDir::Hidden))
            files[file.fileName()] = readFile(file.filePath());
        return files;
    }
    /// Of the documents and of the payments.
    QString marks() const
    {
        return select("SELECT veTransCpta<>0 FROM PceVenEnt ORDER BY veID") + ' ' +
               select("SELECT COALESCE(rgTrans,0)<>0 FROM Reglement ORDER BY rgID");
    }
    int notes() const
    {
        return select("SELECT COUNT(*) FROM Societe WHERE soField LIKE 'cpLivraison%'").toInt();
    }

    /// "untouched" or "delivered" when files and marks agree and no lock is left.
    QString state(const QString &pattern = "*") const
    {
        const Files files = exported(pattern);
        const bool isFree = select("SELECT COUNT(*) FROM AppLock") == u"0" && notes() == 0;
        const bool lookedForAny =
            select("SELECT soField FROM Societe WHERE soField LIKE 'cpTransfDepuis%'") != u"";
        if (isFree && files == old && marks() == u"0|0|0 0|0" && !lookedForAny)
            return "untouched";
        if (isFree && files.keys() == old.keys() && files.keys("old").isEmpty() &&
            files["EXTRA01.CSV"].count('\n') == 8 && marks() == u"1|1|0 1|0")
            return "delivered";
        return marks() + ' ' + files.keys().join(',') + (isFree ? "" : " with a lock or a note");
    }
};

} // namespace

/// Takes the place of the library's function in this program.
extern "C" int rename(const char *from, const char *to) noexcept
{
    if (beforeRenaming && QByteArray(from).endsWith(".tmp") && !beforeRenaming(QFile::decodeName(to)))
        return errno = EACCES, -1;
    return renameat(AT_FDCWD, from, AT_FDCWD, to);
}

class TransferTest : public QObject {
    Q_OBJECT

public:
    /// Transfers March in that company to that file, and is killed at that moment.
    static int child(const QStringList &arguments)
    {
        const BookkeepingShop registersTheRooms;
        FreeAppDatabase();
        TestCompany::open(GetAppDatabase(), arguments[0]);
        const auto dieAt = [moment = arguments[2]](const QString &now) {
            return moment != now || raise(SIGKILL);
        };

        if (arguments[2] == u"second file")
            RegisterComptaFileFormat(std::make_unique<WatchedFormat>());
        inSecondFile = [&](RecordWriter &) { dieAt("second file"); };
        beforeRenaming = [&](const QString &place) { return dieAt(QFileInfo(place).fileName()); };
        bool isNoted = false;
        GetAppDatabase().GetConnection().onStatement = [&](const QString &sql) {
            isNoted |= sql.startsWith("INSERT INTO Societe");
            if (isNoted)
                dieAt(sql.left(6));
        };
        runTransfer(March, IslaSoft, arguments[1]);
        return 0;
    }

private slots:
    void whatIsDeliveredIsMarkedAndNotTakenAgain()
    {
        const Office office;
        const QString counters =
            "SELECT SUM(veEditCntr)+(SELECT SUM(rgEditCntr) FROM Reglement) FROM PceVenEnt";
        const int edits = office.select(counters).toInt();
        QVERIFY(office.transfer());
        QVERIFY(wasShown(3028));
        QCOMPARE(office.state(), "delivered");
        QCOMPARE(office.select(counters).toInt(), edits + 3);

        const Files first = office.exported();
        QVERIFY(office.transfer());
        QVERIFY(wasShown(3312));
        QCOMPARE(office.exported(), first);

        QFile::remove(office.target());
        QVERIFY(office.transfer({.from = March.from, .to = March.to, .alsoTransferred = true}));
        QCOMPARE(office.exported(), first);
    }

    void whatItsMonthPassedOverIsNamedAndTakenAlong()
    {
        const Office office;
        const Selection april{.from = {2010, 4, 1}, .to = {2010, 4, 30}};
        QCOMPARE(leftBehind(april), QStringList()); // its history began before the first transfer
        QVERIFY(office.transfer());
        const QString toldOfMarch = scriptedPrompts().takeShown().join('\n');
        QVERIFY2(toldOfMarch.contains("en efectivo: 1, por 60,00 € en total"), qPrintable(toldOfMarch));
        QCOMPARE(leftBehind(april), QStringList());

        const QDate march2(2010, 3, 2);                         // before all that has been transferred
        scriptedPrompts().answers = {Answer::Yes, Answer::Yes}; // both break the order of the series
        office.enter(DocType::SalesInvoice, "ANA", {goods(100)}, {{"veDate", toValue(march2)}});
        office.db().execute("UPDATE Reglement SET rgbqID='B1'");
        office.setParameter("cpUnLockDocTransfCpta", true);
        const auto changed = TradeShop::reopen(Doc{DocType::SalesInvoice, 1});
        TradeShop::addLine(*changed, goods(1));
        TradeShop::post(*changed);

        QCOMPARE(leftBehind({.to = april.to}), QStringList()); // without a start, all of it is selected
        const QString named = leftBehind(april).join('\n');
        QCOMPARE(named.count('\n'), 2);
        for (const QString part :
             {"02/03/2010, ANA", "(traspasada, y cambiada después)", "Cobro del 15/03/2010"})
            QVERIFY2(named.contains(asHere(part)), qPrintable(named));
        const QString changedNumber = changed->pe().Numero.text();

        // Nothing that has been transferred comes again, even with a whole month before the period.
        Selection both = april;
        both.alsoLeftBehind = true;
        QVERIFY(office.transfer(both));
        const QString told = scriptedPrompts().takeShown().join('\n');
        QVERIFY2(told.contains("Se cambiaron después de traspasarlas: " + changedNumber + '.'),
                 qPrintable(told));
        // Two invoices and a payment of March, and the invoice of April.
        QCOMPARE(office.exported("EXTRA01.CSV").first().count('\n'), 3 + 3 + 2 + 3);
        QCOMPARE(office.marks(), "1|1|1|1 1|1");
        QCOMPARE(leftBehind({.from = {2010, 5, 1}}), QStringList());
    }

    void theFirstPurchaseOfAllMayComeLate_data()
    {
        const Selection april{.from = {2010, 4, 1}, .to = {2010, 4, 30}};
        Selection onlySales = March;
        onlySales.purchases = false;
        QTest::addColumn<QList<Selection>>("transfers");
        QTest::addColumn<QDate>("date");
        QTest::addColumn<bool>("isNamed");
        QTest::newRow("its month had none") << QList{March} << QDate(2010, 3, 2) << true;
        QTest::newRow("purchases aren't transferred") << QList{onlySales} << QDate(2010, 3, 2) << false;
        QTest::newRow("nor were they then") << QList{onlySales, april} << QDate(2010, 3, 2) << false;
        QTest::newRow("all until that day") << QList{Selection{.to = March.to}} << QDate(2009, 5, 2) << true;
        QTest::newRow("months in another order") << QList{april, March} << QDate(2010, 3, 2) << true;
        QTest::newRow("a slip in the year")
            << QList<Selection>{March, {.from = {2001, 3, 1}, .to = {2001, 3, 31}}} << QDate(2009, 5, 2)
            << false;
    }

    void theFirstPurchaseOfAllMayComeLate()
    {
        QFETCH(QList<Selection>, transfers);
        QFETCH(QDate, date);
        const Office office;
        for (const Selection &selection : std::as_const(transfers))
            QVERIFY(office.transfer(selection));
        office.enter(DocType::PurchaseInvoice, "ACME", {goods(70)}, {{"veDate", toValue(date)}});
        QTEST(leftBehind({.from = {2010, 5, 1}}).join('\n').contains("ACME"), "isNamed");
    }

    void anEntryWithoutLinesIsMarked()
    {
        const BookkeepingShop shop;
        const Doc cancelled = shop.invoice("ANA", {goods(10), {"NAIL", -1, 10}});
        QCOMPARE(runTransfer({}, IslaSoft, shop.path("a.csv")), Outcome::Done);
        QVERIFY(wasShown(3312) && !QFile::exists(shop.path("a.csv")));
        QCOMPARE(shop.select("SELECT veID FROM PceVenEnt WHERE veTransCpta<>0"),
                 QString::number(cancelled.key));
    }

    void aRefusalTellsItsReasonAndChangesNothing()
    {
        const Office office;
        const auto refused = [&](const QString &target, int text, int format = IslaSoft) {
            return runTransfer(March, format, target) == Outcome::Failed && wasShown(text) &&
                   office.state() == u"untouched";
        };
        QVERIFY(refused(" ", 24500));
        QVERIFY(refused(office.path("out/comptes.txt"), 24501, Librato));
        QVERIFY(refused(office.fileName(), 24502));
        QVERIFY(refused(office.path("out/../Empresa.mdb"), 24502));
        QVERIFY(refused(office.path("out"), 3026));
        QVERIFY(refused(office.target() + "/below/a.csv", 3027));
        {
            const auto colleague = office.colleague();
            QVERIFY(refused(office.target(), 10800));
        }
        {
            // A program that waits at its log-in, where nobody is marked.
            Connection waiting;
            waiting.open(office.db().GetConnection().connectionString());
            QVERIFY(refused(office.target(), 10800));
        }
        // The mark that a crash has left keeps nobody from it.
        office.db().execute("UPDATE Utilisat SET utConnecte=-1");

        // Somebody who only paid is named too.
        office.banked(office.customer("BEA"), 10);
        QCOMPARE(runTransfer(March, Librato, office.target()), Outcome::Failed);
        QCOMPARE(scriptedPrompts().takeShown(),
                 QStringList{"Falta el tipo de identificación fiscal en la ficha de BEA BEA."});
        office.db().clearSessionFlags("BEA");

        office.setParameter("cpJrlBqe", QString());
        QCOMPARE(runTransfer({.sales = false, .purchases = false, .supplierPayments = false}, IslaSoft,
                             office.target()),
                 Outcome::JournalMissing);
        QVERIFY(wasShown(10801));
        QCOMPARE(office.exported(), office.old);
        QCOMPARE(office.marks(), "0|0|0 0|0|0");
    }

    void nobodyIsKeptOutWhileAMessageIsRead()
    {
        const Office office;
        Reader user;
        const QScopeGuard restore([before = installPrompts(&user)] { installPrompts(before); });
        QVERIFY(office.transfer());
        office.banked(office.customer("BEA"), 10);
        QCOMPARE(runTransfer(March, Librato, office.target()), Outcome::Failed);
        beforeRenaming = [](const QString &) { return false; };
        QVERIFY(!office.transfer({.from = March.from, .to = March.to, .alsoTransferred = true}));
        beforeRenaming = nullptr;
        QVERIFY(office.transfer()); // it first ends the other one, and says so
        office.setParameter("cpJrlVte", QString());
        QCOMPARE(runTransfer(March, IslaSoft, office.target()), Outcome::JournalMissing);
        QCOMPARE(user.shown.size(), 6);
        QCOMPARE(user.keptOthersOut, QStringList());
    }

    void eachStatementMayFail()
    {
        const Office office;
        for (int n = 1;; ++n) {
            StatementProbe probe(office.db().GetConnection());
            probe.failAt(n);
            const bool done = office.transfer();
            const bool noted =
                probe.statements().last().contains("AppLock") && probe.countContaining("DELETE FROM Societe");
            QVERIFY(probe.hasFailed() && !done && !scriptedPrompts().takeShown().isEmpty());
            // Once the marks are committed there is no way back, and the files have their names.
            if (noted) {
                QVERIFY(n > 15);
                break;
            }
            QCOMPARE(office.state(), "untouched");
        }
        finishPendingDelivery();
        QCOMPARE(office.state(), "delivered");
    }

    void cancelIsObeyedUpToTheCommit()
    {
        const Office office;
        ImpatientUser user;
        const QScopeGuard restore([before = installPrompts(&user)] { installPrompts(before); });
        int patience = 1;
        for (; user.reportsLeft = patience, !office.transfer(); ++patience) {
            QCOMPARE(office.state(), "untouched");
            QCOMPARE(user.shown, QStringList());
        }
        QVERIFY(patience > 10);
        QCOMPARE(office.state(), "delivered");
    }

    void aFullDiskLeavesTheOldFiles()
    {
        const Office office;
        RegisterComptaFileFormat(std::make_unique<WatchedFormat>());
        constexpr int Room = 20 << 20;
        inSecondFile = [](RecordWriter &out) { out << QByteArray(Room, 'x'); };
        rlimit before{};
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit full{Room, before.rlim_max};
        signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &full);
        const bool done = office.transfer();
        setrlimit(RLIMIT_FSIZE, &before);

        QVERIFY(!done && scriptedPrompts().shown.join(' ').contains("EFECT01.CSV»"));
        QCOMPARE(office.state(), "untouched");
    }

    void aKilledTransferIsUndoneOrFinished_data()
    {
        QTest::addColumn<QString>("moment");
        QTest::addColumn<QString>("state");
        QTest::newRow("in the second file") << "second file"
                                            << "untouched";
        QTest::newRow("before the commit") << "COMMIT"
                                           << "untouched";
        QTest::newRow("after the commit") << "IVA0101.CSV"
                                          << "delivered";
        QTest::newRow("before the last renaming") << "EXTRA01.CSV"
                                                  << "delivered";
        QTest::newRow("before the note goes") << "DELETE"
                                              << "delivered";
    }

    void aKilledTransferIsUndoneOrFinished()
    {
        QFETCH(QString, moment);
        QFETCH(QString, state);
        const Office office;
        office.db().Close();
        const auto process = startChild({office.fileName(), office.target(), moment});
        QVERIFY(process->waitForFinished(120'000) && process->exitStatus() == QProcess::CrashExit);
        if (moment == u"EXTRA01.CSV")
            QCOMPARE(office.exported().keys("old"), QStringList{"EXTRA01.CSV"});

        TestCompany::open(office.db(), office.fileName());
        finishPendingDelivery();
        QCOMPARE(wasShown(24504), state == u"delivered");
        QCOMPARE(office.state("*.CSV"), state);
        // The next run also clears away what the dead one had written.
        QVERIFY(office.transfer());
        QCOMPARE(office.state(), "delivered");
    }

    void filesThatCannotTakeTheirNamesStayOwed()
    {
        const Office office;
        writeFile(office.target() + ".0123456789abcdef.tmp", "of another company");
        beforeRenaming = [](const QString &place) { return !place.endsWith("EFECT01.CSV"); };
        QVERIFY(!office.transfer());
        const QString waiting = office.exported("EFECT01.CSV.*").firstKey();
        QVERIFY(scriptedPrompts().takeShown().join(' ').contains(office.path("out/" + waiting)));

        // No new transfer begins while they wait.
        QVERIFY(!office.transfer({}));
        QCOMPARE(office.marks(), "1|1|0 1|0");

        beforeRenaming = nullptr;
        QVERIFY(office.transfer());
        QVERIFY(wasShown(24504));
        QCOMPARE(office.state("*.CSV"), "delivered");
        QCOMPARE(office.exported("*.tmp").values(), QByteArrayList{"of another company"});
    }

    void filesThatAreGoneAreNoLongerOwed()
    {
        const Office office;
        // Longer than one row of the note.
        const QString folder = office.path(QString(150, u'a') + "/año; " + QString(150, u'b'));
        beforeRenaming = [](const QString &) { return false; };
        QCOMPARE(runTransfer(March, Sp, folder + "/d.txt"), Outcome::Failed);
        QDir(folder).removeRecursively();
        QDir().mkpath(folder);
        writeFile(folder + "/d.txt", "an older export");

        scriptedPrompts().reset();
        finishPendingDelivery();
        QVERIFY(scriptedPrompts().shown.join(' ').contains(folder + "/d.txt\n" + folder + "/XSubCta.txt"));
        QVERIFY(wasShown(24505));
        QCOMPARE(office.notes(), 0);
    }

    void aPreviewKeepsItsTablesButHoldsUpNoSave()
    {
        const Office office;
        const auto colleague = office.colleague();
        const QString lock = TAppDatabase::BuildLockID("CptaEcr", {});
        TransferPreview preview;
        QCOMPARE(preview.fill(March), Outcome::Done);
        QVERIFY(!colleague->Lock(lock));
        QCOMPARE(colleague->execute("UPDATE Client SET clTel='1'"), 1);

        preview.release();
        QVERIFY(colleague->Lock(lock));
        QCOMPARE(preview.fill({}), Outcome::Failed);
        QVERIFY(!scriptedPrompts().takeShown().isEmpty() && colleague->Unlock(lock));
        QCOMPARE(office.select("SELECT COUNT(*) FROM CptaEcr"), "8");

        StatementProbe probe(office.db().GetConnection());
        probe.failOn("DELETE FROM CptaCptes");
        QCOMPARE(preview.fill({}), Outcome::Failed);
        QVERIFY(scriptedPrompts().takeShown().join(' ').contains("forced"));
        QCOMPARE(office.state(), "untouched");
    }

    void aChartThatIsNotWholeCountsAsNone()
    {
        const BookkeepingShop shop;
        const QString file = provideChart(shop);
        const QByteArray whole = readFile(file);
        QCOMPARE(findInChartOfAccounts("4300001"), ChartAnswer::Found);
        QCOMPARE(findInChartOfAccounts("4300002"), ChartAnswer::Missing);

        QFile::remove(file);
        const QByteArray withoutJournals = readFile(provideChart(shop, {"DROP TABLE Codejal"}));
        for (const QByteArray &bytes :
             {QByteArray(), QByteArray("no database"), whole.left(5000), withoutJournals,
              QByteArray(whole).replace(2 * 4096, 8, "damaged!")}) {
            FreeCptDatabase();
            writeFile(file, bytes);
            QCOMPARE(findInChartOfAccounts("4300001"), ChartAnswer::Inactive);
            QCOMPARE(readFile(file), bytes);
            QCOMPARE(QDir(shop.path("Libros")).entryList(QDir::Files | QDir::Hidden),
                     QStringList{"Cpta.dic"});
        }
        QFile::remove(file);
        QCOMPARE(findInChartOfAccounts("4300001"), ChartAnswer::Inactive);
        QVERIFY(!QFile::exists(file));
    }
};

TARVOS_TEST(TransferTest)
#include "TransferTest.moc"
