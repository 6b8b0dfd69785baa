#include "foundation/Registration.h"
#include "foundation/company/SoleUse.h"
#include "foundation/installation/DesktopServices.h"
#include "platform/database/SessionClaim.h"
#include "platform/values/Clock.h"
#include "tests/foundation/SmallDictionary.h"
#include "tests/foundation/TestCompany.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

#include <QProcess>

using namespace std::chrono_literals;

namespace {

QStringList lockRows(TAppDatabase &database)
{
    QStringList found;
    for (const QVariantList &row :
         database.rows("SELECT lkID, lkUtilisat, lkCompteur FROM AppLock ORDER BY lkID"))
        found << valueAs<QString>(row[0]) + ' ' + valueAs<QString>(row[1]) + ' ' + valueAs<QString>(row[2]);
    return found;
}

QString counter(TAppDatabase &database)
{
    return database.SelectString("SELECT soValue FROM Societe WHERE soField='acPiece'");
}

void setCounter(TAppDatabase &database, const QVariant &value)
{
    database.execute("INSERT INTO Societe (soField, soValue, soUser, soWks) VALUES ('acPiece', ?, '', '')",
                     {value});
}

void say(const QString &line)
{
    std::puts(qPrintable(line));
    std::fflush(stdout);
}

} // namespace

class DatabaseLocksTest : public QObject {
    Q_OBJECT

public:
    /// Arguments: the task, the company file, the user; for "edit" also the customer.
    static int child(const QStringList &arguments)
    {
        registerClasses();
        TAppDatabase &db = GetAppDatabase();
        TestCompany::open(db, arguments[1], arguments[2]);
        if (arguments[0] == "edit" || arguments[0] == "maintain") {
            const bool locked = arguments[0] == "maintain" ? db.LockApplication()
                                                           : db.LockRecord("Client", {arguments.value(3)});
            say(locked ? "locked" : "refused");
            std::getchar();
            return 0;
        }

        say("ready");
        std::getchar();
        for (int n = 0; arguments[0] == "countForEver" || n < NumbersEach; ++n) {
            const QString code = db.GetNextCounter("Piece", "FA1");
            if (code.isEmpty() && db.lastError()->kind() != DatabaseError::Busy)
                return 1;
            if (!code.isEmpty())
                say(code);
        }
        FreeAppDatabase();
        return 0;
    }

private:
    static constexpr int NumbersEach = 150;

    /// A program that holds a lock, until it is killed or its input is closed.
    static std::shared_ptr<QProcess> holder(const TestCompany &company, const QString &user,
                                            const QString &task = "edit", const QString &customer = "C1")
    {
        company.addUser(user);
        auto program = startChild({task, company.fileName(), user, customer});
        CHECK_INVARIANT(program->waitForReadyRead(-1) && program->readLine().trimmed() == "locked");
        return program;
    }
    static void kill(QProcess &program)
    {
        program.kill();
        QVERIFY(program.waitForFinished(-1));
    }
    static void leave(QProcess &program)
    {
        program.closeWriteChannel();
        QVERIFY(program.waitForFinished(-1) && program.exitCode() == 0);
    }

    static void registerClasses()
    {
        registerFoundation();
        SetAppDictionaryClass<SmallDictionary>();
    }

private slots:
    void initTestCase() { registerClasses(); }
    void cleanup() { setClock({}); }

    void aRecordHasOneHolderWhoAloneReleasesIt()
    {
        TestCompany company;
        auto &ana = company.db();
        const auto bea = company.colleague();
        setClock(wallTime({2024, 3, 5}, {10, 0}));
        QVERIFY(bea->LockRecord("Client", {"C1", nullValue(), 7}));

        setClock(wallTime({2024, 3, 5}, {11, 3, 25}));
        StatementProbe probe(ana.GetConnection());
        QVERIFY(!ana.LockRecord("Client", {"c1", 7}));
        QVERIFY(!ana.lastFailed());
        QCOMPARE(probe.countContaining("INSERT"), 3);
        QCOMPARE(ana.LockInfo.User, "BEA");
        QCOMPARE(ana.LockInfo.Machine, GetComputerNameText());
        const QString refusal = scriptedPrompts().takeShown().value(0);
        QVERIFY2(refusal.contains("63 m 25 s") && refusal.contains("Usuario BEA"), qPrintable(refusal));
        // Bea is at work, so nobody is advised to take her locks away.
        QVERIFY2(!refusal.contains("Eliminar los bloqueos"), qPrintable(refusal));
        QVERIFY(!ana.UnlockRecord("Client", {"C1", 7}));
        QCOMPARE(lockRows(ana), QStringList{"Client¤C1¤7¤ BEA 1"});

        ana.execute("UPDATE AppLock SET lkMachine='ALMACEN'");
        QVERIFY(!ana.LockRecord("Client", {"C1", 7}));
        QVERIFY(scriptedPrompts().takeShown().value(0).contains("Usuario BEA, en el equipo ALMACEN"));

        // A repair gave the lock away: its former holder must not take it from the new one.
        QVERIFY(ana.removeLockRows("BEA"));
        QVERIFY(ana.LockRecord("Client", {"C1", 7}));
        QVERIFY(!bea->UnlockRecord("Client", {"C1", 7}));
        QCOMPARE(lockRows(ana), QStringList{"Client¤C1¤7¤ ADM 1"});
        QVERIFY(ana.UnlockRecord("Client", {"C1", 7}));
        QCOMPARE(lockRows(ana), QStringList());

        QVERIFY(!ana.Lock(QString(31, 'x')));
    }

    void aCountedLockOfThreeRefusesTheFourth()
    {
        TestCompany company;
        auto &ana = company.db();
        const auto bea = company.colleague();
        const LockRequest three{.maxCount = 3, .useSystemLock = true};
        QVERIFY(ana.Lock("Caja", three) && bea->Lock("Caja", three) && bea->Lock("Caja", three));
        QVERIFY(!ana.Lock("Caja", three));
        QCOMPARE(ana.LockInfo.Count, 3);

        QVERIFY(ana.Unlock("Caja"));
        QVERIFY(!ana.Unlock("Caja"));
        QCOMPARE(lockRows(ana), QStringList{"Caja ADM 2"});
        QVERIFY(ana.Lock("Caja", three));
        QVERIFY(bea->Unlock("Caja") && bea->Unlock("Caja") && ana.Unlock("Caja"));
        QCOMPARE(lockRows(ana), QStringList());
    }

    void locksOutlastRollbacks_data()
    {
        // "(" begins, ")" commits, "]" rolls back; a capital locks, a small letter unlocks.
        QTest::addColumn<QString>("steps");
        QTest::addColumn<QString>("held");
        QTest::newRow("taken inside") << "(A]"
                                      << "A";
        QTest::newRow("given back inside") << "A(a]"
                                           << "";
        QTest::newRow("taken and given back") << "(Aa]"
                                              << "";
        QTest::newRow("given back and taken again") << "A(aA]"
                                                    << "A";
        QTest::newRow("inner rollback") << "B(C(Ab])"
                                        << "AC";
        QTest::newRow("inner commit") << "B((Ab)]"
                                      << "A";
        QTest::newRow("two rollbacks") << "B(C(Abc]]"
                                       << "A";
    }
    void locksOutlastRollbacks()
    {
        QFETCH(QString, steps);
        QFETCH(QString, held);
        TestCompany company;
        auto &db = company.db();
        QDateTime moment = now();
        for (const QChar step : steps) {
            setClock(moment = moment.addSecs(1));
            QVERIFY(step == '('      ? db.StartTransaction()
                    : step == ')'    ? db.Commit()
                    : step == ']'    ? db.Rollback()
                    : step.isUpper() ? db.Lock(step)
                                     : db.Unlock(step));
        }
        QCOMPARE(lockRows(db).join("").remove(" ADM 1"), held);
        for (const QChar id : held)
            QVERIFY(db.Unlock(id));
        QCOMPARE(lockRows(db), QStringList());
    }

    void aBusyFileIsNobodysLock()
    {
        TestCompany company;
        auto &ana = company.db();
        const auto bea = company.colleague();
        QVERIFY(ana.Lock("Mine"));
        ana.GetConnection().setBusyWait(0ms);

        QVERIFY(bea->StartTransaction());
        QVERIFY(!ana.LockRecord("Client", {"C1"}));
        QVERIFY(ana.lastFailed());
        QVERIFY(!ana.Unlock("Mine"));
        QCOMPARE(ana.GetNextCounter("Piece", "1"), "");
        QVERIFY(bea->Commit());
        QCOMPARE(scriptedPrompts().shown, QStringList{ana.LastErrorText()});
        QCOMPARE(ana.lastError()->kind(), DatabaseError::Busy);

        // What couldn't be given back goes with the next lock.
        QVERIFY(ana.Lock("Next"));
        QCOMPARE(lockRows(ana), QStringList{"Next ADM 1"});
    }

    void recordsAreLockedAsAGroup()
    {
        TestCompany company;
        auto &ana = company.db();
        const auto bea = company.colleague();
        for (const char *code : {"C1", "C2", "C3"})
            ana.InsertRecord("Client", {"clID"}, {code}, true);

        QString group;
        QVERIFY(ana.LockRecords("Client", "clID='none'", group, true));
        QCOMPARE(group, "");
        QVERIFY(!ana.LockRecords("Client", "noSuchColumn=1", group, true));
        QVERIFY(ana.lastFailed());

        QVERIFY(bea->LockRecord("Client", {"C3"}));
        QVERIFY(!ana.LockRecords("Client", {}, group, true));
        QCOMPARE(lockRows(ana), QStringList{"Client¤C3¤ BEA 1"});
        bea->Close();

        QCOMPARE(failEachStatement(ana, [&] { return ana.LockRecords("Client", {}, group, true); }, {}), "");
        QCOMPARE(lockRows(ana).size(), 3);
        QCOMPARE(group.size(), 38);
        QVERIFY(ana.UnlockGroup(group));
        QCOMPARE(lockRows(ana), QStringList());
    }

    void theApplicationLockKeepsEverybodyOut()
    {
        TestCompany company;
        auto &db = company.db();
        QVERIFY(db.LockApplication());
        db.Close();
        QVERIFY(!db.Open());
        QCOMPARE(db.LockInfo.User, "ADM");
        QCOMPARE(scriptedPrompts().takeShown().size(), 1);

        db.IgnoreApplicationLock = true;
        QVERIFY(db.Open());
        QVERIFY(db.UnlockApplication());

        QVERIFY(db.LockSystem());
        QVERIFY(db.GetConnection().inTransaction());
        QVERIFY(db.UnlockSystem());
        QVERIFY(!db.GetConnection().inTransaction());
        QCOMPARE(lockRows(db), QStringList());
    }

    void aloneMeansAlone()
    {
        TestCompany company;
        auto &db = company.db();
        const auto refusal = [&] {
            const SoleUse alone(db);
            return alone ? QString() : alone.refusal(TextId{915});
        };
        const auto isRefusedFor = [&](const QString &reason) { return refusal().contains(reason); };
        {
            const auto bea = company.colleague("BEA");
            QVERIFY(isRefusedFor("Usuario BEA (BEA), en el equipo " + GetComputerNameText()));
            QVERIFY(bea->LockApplication());
            QVERIFY(isRefusedFor("Estos datos están bloqueados"));
            QVERIFY(bea->UnlockApplication());
        }
        {
            const auto administratorAgain = company.colleague("ADM");
            QVERIFY(isRefusedFor("(ADM), en otro programa"));
        }
        {
            Connection atItsLogIn;
            atItsLogIn.open(db.GetConnection().connectionString());
            QVERIFY(isRefusedFor("un programa que espera en su ventana de acceso"));
        }
        db.execute("UPDATE Utilisat SET utConnecte=-1, utMachine='OTHER'"); // left by a crash
        {
            const SoleUse alone(db);
            QVERIFY(alone);
            QVERIFY(!errorOf([&] { company.colleague("EVA"); }).isEmpty());
        }
        QVERIFY(company.colleague("EVA"));
        QCOMPARE(lockRows(db), QStringList());
    }

    void aLockLivesAsLongAsItsHolder_data()
    {
        QTest::addColumn<QString>("user"); // ADM is also at work in the test itself
        QTest::addColumn<QString>("events");
        QTest::addColumn<bool>("isFree");
        QTest::newRow("at work") << "BEA"
                                 << "" << false;
        QTest::newRow("crashed and away") << "BEA"
                                          << "killed" << true;
        QTest::newRow("crashed and back") << "BEA"
                                          << "killed, back" << true;
        QTest::newRow("the second administrator, when the first leaves") << "ADM"
                                                                         << "first leaves" << false;
        QTest::newRow("the second administrator, when a third comes and goes") << "ADM"
                                                                               << "back, gone" << false;
        QTest::newRow("the second administrator crashed, the first at work") << "ADM"
                                                                             << "killed" << true;
        QTest::newRow("the second administrator crashed and back") << "ADM"
                                                                   << "killed, back" << true;
        QTest::newRow("a lock that was taken in another's name") << "BEA"
                                                                 << "killed, unprovable" << false;
    }
    void aLockLivesAsLongAsItsHolder()
    {
        QFETCH(QString, user);
        QFETCH(QString, events);
        QFETCH(bool, isFree);
        TestCompany company;
        const auto eva = company.colleague("EVA");
        const auto other = holder(company, "LEO", "edit", "C2");
        const auto editor = holder(company, user);
        if (events.contains("unprovable"))
            eva->execute("UPDATE AppLock SET lkAppli=lkAppli || ' (0)'");
        if (events.contains("killed"))
            kill(*editor);
        auto back = events.contains("back") ? company.colleague(user) : nullptr;
        if (events.contains("gone"))
            back.reset();
        if (events.contains("first leaves"))
            company.db().Close();

        // What is undone must not bring the dead one's lock back.
        QVERIFY(eva->StartTransaction());
        QCOMPARE(eva->LockRecord("Client", {"C1"}), isFree);
        QVERIFY(eva->Rollback());
        QCOMPARE(lockRows(*eva), QStringList({isFree ? "Client¤C1¤ EVA 1" : "Client¤C1¤ " + user + " 1",
                                              "Client¤C2¤ LEO 1"}));
    }

    void ofTwoAdministratorsTheLastTakesTheMark()
    {
        TestCompany company;
        const auto eva = company.colleague("EVA");
        const auto second = holder(company, "ADM");
        company.db().Close();
        QVERIFY(othersAtWork(*eva).join('|').contains("ADM"));
        leave(*second);
        QCOMPARE(othersAtWork(*eva), QStringList());
        QCOMPARE(eva->CountConnectedUsers(), 1);
    }

    void aSessionKeepsItsNumberWhenItsLinkIsRestored()
    {
        TestCompany company;
        const QString file = company.db().GetConnection().fileName();
        auto first = std::make_unique<SessionClaim>(file, "BEA");
        SessionClaim second(file, "BEA");
        first.reset();
        second.renew();
        QVERIFY(SessionClaim::isAlive(file, "BEA", 1));
        QVERIFY(!SessionClaim::isAlive(file, "BEA", 0));
    }

    void aCompactionEndsNoSession()
    {
        TestCompany company;
        QVERIFY(company.db().LockRecord("Client", {"C1"}));
        QVERIFY(company.db().CompactDatabase());
        QVERIFY(!company.colleague("EVA")->LockRecord("Client", {"C1"}));
    }

    void aKilledProcessIsCleanedUpAfter()
    {
        TestCompany company;
        auto &db = company.db();
        const auto editor = holder(company, "BEA");
        QVERIFY(errorOf([&] { company.colleague("BEA"); }).contains("ya está conectado"));
        kill(*editor);

        QVERIFY(db.Lock("Mine"));
        QVERIFY(db.removeLockRows("") && db.clearSessionFlags(""));
        QCOMPARE(lockRows(db).size(), 2);
        QCOMPARE(db.CountConnectedUsers(), 2);
        QVERIFY(db.clearSessionFlags("BEA") && db.removeLockRows("BEA"));
        QCOMPARE(db.GetRowsAffected(), 1);
        QCOMPARE(db.CountConnectedUsers(), 1);
        QVERIFY(company.colleague("BEA")->LockRecord("Client", {"C1"}));

        QVERIFY(db.removeLockRows(TAppDatabase::everybody) && db.clearSessionFlags(TAppDatabase::everybody));
        QCOMPARE(lockRows(db), QStringList());
        QCOMPARE(db.CountConnectedUsers(), 0);
    }

    void afterACrashTheOpeningOffersToUnlock_data()
    {
        QTest::addColumn<QString>("state");
        QTest::addColumn<bool>("colleagueIsIn");
        QTest::addColumn<bool>("agrees");
        QTest::addColumn<bool>("asked");
        QTest::addColumn<bool>("cleared");
        const auto row = [](const char *name, const char *state, bool in, bool agrees, bool asked,
                            bool cleared) {
            QTest::newRow(name) << state << in << agrees << asked << cleared;
        };
        row("agreed", "", false, true, true, true);
        row("declined", "", false, false, true, false);
        row("somebody is in", "", true, true, false, false);
        row("of another computer", "UPDATE AppLock SET lkMachine='OTHER'", false, true, true, true);
        row("a newer company", "UPDATE AppInfo SET aiLevel=aiLevel+1", false, true, false, false);
    }
    void afterACrashTheOpeningOffersToUnlock()
    {
        QFETCH(QString, state);
        QFETCH(bool, colleagueIsIn);
        QFETCH(bool, agrees);
        QFETCH(bool, asked);
        QFETCH(bool, cleared);
        TestCompany company;
        auto &db = company.db();
        kill(*holder(company, "BEA"));
        if (!state.isEmpty())
            db.execute(state);
        const auto colleague = colleagueIsIn ? company.colleague("EVA") : nullptr;
        const QString connectionString = db.GetConnection().connectionString();
        db.Close();

        scriptedPrompts().answers = {agrees ? Answer::Yes : Answer::No};
        db.Open();
        QCOMPARE(scriptedPrompts().shown.join('|').contains("¿Desea desbloquearla"), asked);
        Connection other;
        other.open(connectionString);
        QCOMPARE(other.rows("SELECT lkID FROM AppLock").isEmpty(), cleared);
        QCOMPARE(other.rows("SELECT utID FROM Utilisat WHERE utID='BEA' AND utConnecte<>0").isEmpty(),
                 cleared);
    }

    void ofTwoWhoStartAfterACrashBothGetIn()
    {
        TestCompany company;
        auto &db = company.db();
        kill(*holder(company, "BEA", "maintain"));
        company.addUser("EVA");
        db.Close();

        // Eva comes while Ana is still being asked.
        struct : ScriptedPrompts {
            std::function<void()> meanwhile;
            Answer show(const Message &message) override
            {
                if (const auto work = std::exchange(meanwhile, nullptr))
                    work();
                return ScriptedPrompts::show(message);
            }
        } ana;
        std::unique_ptr<TAppDatabase> eva;
        ana.answers = {Answer::Yes};
        ana.meanwhile = [&] { eva = company.colleague("EVA"); };
        const QScopeGuard restore([before = installPrompts(&ana)] { installPrompts(before); });
        QVERIFY(db.Open());
        QVERIFY(eva && eva->GetConnected());
        QVERIFY2(ana.shown.size() == 1 && ana.shown[0].contains("¿Desea desbloquearla"),
                 qPrintable(ana.shown.join('|')));
    }

    void whoeverIsKeptOutReadsWhoIsIn()
    {
        TestCompany company;
        auto &db = company.db();
        const auto bea = company.colleague("BEA");
        db.Close();
        const auto refusal = [&] {
            const bool opened = db.Open();
            return opened ? "opened" : scriptedPrompts().takeShown().join('|');
        };
        {
            const SoleUse alone(*bea);
            QVERIFY(alone);
            const QString shown = refusal();
            QVERIFY2(shown.contains("Usuario BEA (BEA), en el equipo " + GetComputerNameText()),
                     qPrintable(shown));
            const QString told = errorOf([&] { requireNobodyIn(company.databaseFile()); });
            QVERIFY2(told.contains("Usuario BEA (BEA)"), qPrintable(told));
        }
        QVERIFY(bea->LockApplication());
        const QString shown = refusal();
        QVERIFY2(shown.contains("Usuario BEA"), qPrintable(shown));
    }

    void theAdministratorsOwnCrashDoesNotHoldUpAnUpgrade()
    {
        TestCompany company;
        auto &db = company.db();
        QVERIFY(db.Logout());
        db.execute("UPDATE Utilisat SET utConnecte=?", {true});
        db.execute("UPDATE AppInfo SET aiVersion='0.5'");
        db.Close();
        db.UpgradeWithoutQuestion = true;
        QVERIFY(db.Open());
        QCOMPARE(scriptedPrompts().shown, QStringList());
    }

    void countersHandOutAndTakeBack_data()
    {
        QTest::addColumn<QVariant>("stored");
        QTest::addColumn<int>("step");
        QTest::addColumn<QString>("code");
        QTest::addColumn<QString>("next");
        QTest::newRow("keeps zeros") << QVariant("FA000123") << 1 << "FA000123"
                                     << "FA000124";
        QTest::newRow("grows") << QVariant("FA999") << 1 << "FA999"
                               << "FA1000";
        QTest::newRow("no digits") << QVariant("ABC") << 1 << "ABC"
                                   << "ABC1";
        QTest::newRow("a block") << QVariant("10") << 3 << "10"
                                 << "13";
        QTest::newRow("no row") << QVariant() << 1 << "1"
                                << "2";
        QTest::newRow("Null") << nullValue() << 1 << "1"
                              << "2";
        QTest::newRow("empty") << QVariant("") << 1 << "1"
                               << "2";
    }
    void countersHandOutAndTakeBack()
    {
        QFETCH(QVariant, stored);
        QFETCH(int, step);
        QFETCH(QString, code);
        QFETCH(QString, next);
        TestCompany company;
        auto &db = company.db();
        if (!isEmpty(stored))
            setCounter(db, stored);

        QString taken;
        QCOMPARE(
            failEachStatement(db, [&] { return !(taken = db.GetNextCounter("Piece", "1", step)).isEmpty(); }),
            "");
        QCOMPARE(taken, code);
        QCOMPARE(counter(db), next);

        QCOMPARE(db.GetNextCounter("acPiece", "1"), next);
        QCOMPARE(db.ReleaseCounter("Piece", code, step), "");
        QCOMPARE(db.ReleaseCounter("Piece", next), next);
        QCOMPARE(db.ReleaseCounter("Piece", code, step), code);
        QCOMPARE(counter(db), code);
    }

    void aCounterThatMovedMeanwhileIsReadAgain()
    {
        TestCompany company;
        auto &db = company.db();
        setCounter(db, "FA1");
        // As on a server, where a transaction doesn't keep others from writing between the read and the
        // update.
        bool overtaken = false;
        db.GetConnection().onStatement = [&](const QString &sql) {
            if (sql.startsWith("UPDATE") && !std::exchange(overtaken, true))
                db.GetConnection().execute("UPDATE Societe SET soValue='FA2'");
        };
        const QString code = db.GetNextCounter("Piece", "1");
        db.GetConnection().onStatement = nullptr;
        QCOMPARE(code, "FA2");
        QCOMPARE(counter(db), "FA3");
    }

    void aCodeThatWasRolledBackIsNotTakenFromItsNextOwner()
    {
        TestCompany company;
        auto &ana = company.db();
        QVERIFY(ana.StartTransaction());
        QCOMPARE(ana.GetNextCounter("Piece", "FA1"), "FA1");
        QVERIFY(ana.Rollback());
        QCOMPARE(company.colleague()->GetNextCounter("Piece", "FA1"), "FA1");
        QCOMPARE(ana.ReleaseCounter("Piece", "FA1"), "");
        QCOMPARE(counter(ana), "FA2");
    }

    void eightProcessesNeverShareANumber()
    {
        constexpr int Killed = 2;
        constexpr int Patience = 120'000;
        TestCompany company;
        QList<std::shared_ptr<QProcess>> workers;
        for (int i = 0; i < 8; ++i) {
            const QString user = QString("U%1").arg(i);
            company.addUser(user);
            workers << startChild({i < Killed ? "countForEver" : "count", company.fileName(), user});
        }
        for (const auto &worker : workers) {
            QVERIFY(worker->waitForReadyRead(Patience));
            QCOMPARE(worker->readLine().trimmed(), "ready");
        }
        for (const auto &worker : workers) {
            worker->write("\n");
            QVERIFY(worker->waitForBytesWritten());
        }

        QStringList codes;
        for (int i = 0; i < workers.size(); ++i) {
            QProcess &worker = *workers[i];
            if (i < Killed) {
                while (worker.bytesAvailable() < 100 * (i + 1))
                    QVERIFY(worker.waitForReadyRead(Patience));
                worker.kill();
            }
            QVERIFY(worker.state() == QProcess::NotRunning || worker.waitForFinished(Patience));
            QVERIFY(i < Killed || (worker.exitStatus() == QProcess::NormalExit && worker.exitCode() == 0));
            const QStringList own = QString(worker.readAll()).split('\n', Qt::SkipEmptyParts);
            QVERIFY(!own.isEmpty());
            codes << own;
        }

        const qsizetype handedOut = codes.size();
        codes << company.db().GetNextCounter("Piece", "FA1");
        QCOMPARE(codes.removeDuplicates(), 0);
        // Only a process that died between taking a number and telling it leaves a gap.
        const qsizetype gaps = codes.last().mid(2).toInt() - 1 - handedOut;
        QVERIFY2(gaps >= 0 && gaps <= Killed, qPrintable(QString::number(gaps)));
        QCOMPARE(lockRows(company.db()), QStringList());
    }
};

TARVOS_TEST(DatabaseLocksTest)
#include "DatabaseLocksTest.moc"
