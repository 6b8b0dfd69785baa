#include "foundation/company/UserFieldChanges.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "maintenance/backup/Restore.h"
#include "maintenance/backup/RunLog.h"
#include "tests/maintenance/MaintenanceShop.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

#include <QProcess>

#include <csignal>

namespace {

const UserFieldEntry Grade{.name = "NIVEL",
                           .description = "\"Nivel\" = año",
                           .length = 2,
                           .values = {{"A", "Alta"}, {}, {"B", "Baja"}}};

const UserField &add(UserFieldChanges &changes, const UserFieldEntry &entry, const QString &table = "Client")
{
    const UserField &field = changes.add(table);
    changes.change(field, entry);
    return field;
}

void saveField(const UserFieldEntry &entry)
{
    UserFieldChanges changes(GetAppDatabase());
    add(changes, entry);
    CHECK_INVARIANT(changes.save());
}

/// Drops the grade, and gives the sales headers a field that every row takes a value for.
void replaceGrade(UserFieldChanges &changes)
{
    changes.remove(*changes.fieldsOf("Client").first());
    add(changes, {.name = "BULTOS", .type = dtInteger, .minimum = 1}, "PceVenEnt");
}

const TroDicoColumn &column(const QString &name)
{
    const TroDicoColumn *found = GetAppDatabase().GetDictionary().FindColumn("Client", name);
    CHECK_INVARIANT(found);
    return *found;
}

/// Customer EVA has the grade A.
struct GradedShop : MaintenanceShop {
    GradedShop()
    {
        saveField(Grade);
        customer("EVA", {{"XXNIVEL", "A"}});
    }
    QString grade() const { return select("SELECT XXNIVEL FROM Client WHERE clID='EVA'"); }
    QStringList state() const { return content() << db().GetDictionary().GetUserColumnsText(); }
};

} // namespace

class UserFieldsTest : public QObject {
    Q_OBJECT

public:
    /// Dies at the first statement that holds the given text.
    static int child(const QStringList &arguments)
    {
        MaintenanceShop::registerClasses();
        CHECK_INVARIANT(GetAppDatabase().Open(arguments[0]));
        UserFieldChanges changes(GetAppDatabase());
        replaceGrade(changes);
        GetAppDatabase().Logout();
        GetAppDatabase().GetConnection().onStatement = [&](const QString &sql) {
            if (sql.contains(arguments[1]))
                raise(SIGKILL);
        };
        return changes.save();
    }

private slots:
    void entriesAreChecked()
    {
        const ProductCompany company;
        UserFieldChanges changes(company.db());
        QCOMPARE(changes.tables().size(), 22);
        const UserField &first = changes.add("Client"), &second = changes.add("Client");
        QCOMPARE(first.column + second.column, "XXFIELD1XXFIELD2");
        changes.change(first, {"AÑO 1"});
        QCOMPARE(first.column, "XXAnO1");

        const std::pair<UserFieldEntry, int> refused[] = {
            {{"ANO1"}, 936},
            {{"--"}, 938},
            {{.name = "A", .values = {{"A", " "}}}, 934},
            {{.name = "A", .values = {{"", "Alta"}}}, 935},
            {{.name = "A", .length = 2, .values = {{"ABC", "Uno"}, {"abd", "Dos"}}}, 937},
            {{.name = "A", .values = {{"A;B", "Alta"}}}, 23801},
            {{.name = "A", .values = {{"A", "Alta; o no"}}}, 23801},
            {{.name = "A", .type = dtInteger, .minimum = 10, .maximum = 9}, 23802},
        };
        for (const auto &[entry, text] : refused) {
            QCOMPARE(errorOf([&] { changes.change(second, entry); }), LoadText(TextId{text}));
            QCOMPARE(second.column, "XXFIELD2");
        }
        changes.remove(first);
        changes.remove(second);
        QVERIFY(!changes.isModified());
    }

    void recordsObeyTheirFields()
    {
        const GradedShop shop;
        saveField({.name = "CUOTA", .type = dtCurrency, .decimals = 3, .minimum = 10});
        shop.db().Close();
        shop.reopen();
        QCOMPARE(column("XXNIVEL").Values() + column("XXNIVEL").DisplayValues(), ";A;B;;Alta;Baja;");
        QCOMPARE(column("XXNIVEL").Description(), Grade.description);
        QCOMPARE(column("XXCUOTA").EditFormat() + ' ' + column("XXCUOTA").DisplayFormat(), "0.000 #,##0.000");
        shop.customer("NEW");
        QCOMPARE(shop.select("SELECT XXCUOTA FROM Client WHERE clID IN ('EVA','NEW')"), "10|10");
        QVERIFY(errorOf([&] { shop.customer("LOW", {{"XXCUOTA", 9}}); }).contains("10"));
        QVERIFY(!errorOf([&] { shop.customer("BAD", {{"XXNIVEL", "C"}}); }).isEmpty());

        const UserFieldChanges changes(shop.db());
        QCOMPARE(changes.codesInUse(*changes.fieldsOf("Client").first()), QStringList{"A"});
    }

    void aFieldThatIsAddedAgainStartsEmpty()
    {
        const GradedShop shop;
        UserFieldChanges changes(shop.db());
        changes.remove(*changes.fieldsOf("Client").first());
        add(changes, Grade);
        QVERIFY(changes.save());
        QCOMPARE(shop.grade(), "-");

        shop.db().execute("UPDATE Client SET XXNIVEL='B'");
        saveField({"OTRO"});
        QCOMPARE(shop.grade(), "B");
    }

    void aStoredFieldKeepsItsNameTypeAndData()
    {
        const GradedShop shop;
        shop.db().execute("ALTER TABLE Client ADD xxPeso_Neto DOUBLE");
        shop.db().execute("UPDATE Client SET xxPeso_Neto=1.5");
        shop.db().Close();
        shop.reopen();
        UserFieldChanges changes(shop.db());
        changes.change(*changes.fieldsOf("Client").last(), {"PESO", "Peso"});
        QVERIFY(changes.save());
        QCOMPARE(column("xxPeso_Neto").Description(), "Peso");
        QCOMPARE(shop.select("SELECT DISTINCT xxPeso_Neto FROM Client"), "1.5");
    }

    void aSaveThatFailsChangesNothing()
    {
        const GradedShop shop;
        const QStringList before = shop.state();
        UserFieldChanges changes(shop.db());
        replaceGrade(changes);
        int step = 1;
        for (;; ++step) {
            bool saved = false;
            {
                StatementProbe probe(shop.db().GetConnection());
                probe.failAt(step);
                saved = changes.save();
            }
            if (saved)
                break;
            QVERIFY2(shop.state() == before && changes.isModified(), qPrintable(QString::number(step)));
            QVERIFY(!scriptedPrompts().takeShown().isEmpty());
        }
        QVERIFY(step > 5);
        QVERIFY(!errorOf([&] { shop.grade(); }).isEmpty());
        QCOMPARE(shop.select("SELECT DISTINCT XXBULTOS FROM PceVenEnt"), "1");
        QCOMPARE(shop.db().value("SELECT aiUserDico FROM AppInfo"),
                 shop.db().GetDictionary().GetUserColumnsText());
    }

    void aSaveCountsOnceItIsCommitted()
    {
        const GradedShop shop;
        UserFieldChanges changes(shop.db());
        changes.remove(*changes.fieldsOf("Client").first());
        add(changes, Grade);
        {
            StatementProbe probe(shop.db().GetConnection());
            probe.failOn("UPDATE AppInfo");
            QVERIFY(!changes.save());
        }
        QCOMPARE(shop.grade(), "A");

        bool written = false, committed = false;
        shop.db().GetConnection().onStatement = [&](const QString &sql) {
            if (committed)
                throw DatabaseError(DatabaseError::Other, "failure after the commit");
            written = written || sql.contains("UPDATE AppInfo");
            committed = written && sql == u"COMMIT";
        };
        const bool saved = changes.save();
        shop.db().GetConnection().onStatement = nullptr;
        QVERIFY(scriptedPrompts().takeShown().join(' ').contains("after the commit"));
        shop.db().Close();
        shop.reopen();
        QCOMPARE(shop.grade(), "-");
        QVERIFY(saved && !changes.isModified());
    }

    void aFullDiskChangesNothing()
    {
        const GradedShop shop;
        shop.db().CompactDatabase();
        const QStringList before = shop.state();
        UserFieldChanges changes(shop.db());
        replaceGrade(changes);
        add(changes, {"LARGO", QString(100'000, 'x')});
        shop.db().execute("PRAGMA max_page_count = 1");
        QVERIFY(!changes.save());
        QVERIFY(scriptedPrompts().takeShown().join(' ').contains("lleno"));
        QCOMPARE(shop.state(), before);
        shop.db().execute("PRAGMA max_page_count = 100000");
        QVERIFY(changes.save());
    }

    void aProcessThatDiesChangesNothing()
    {
        const GradedShop shop;
        const QStringList before = shop.state();
        for (const char *statement : {" ADD ", "SET \"XXBULTOS", "UPDATE AppInfo"}) {
            shop.db().Close();
            const auto process = startChild({shop.fileName(), statement});
            QVERIFY(process->waitForFinished(60'000));
            QVERIFY2(process->exitStatus() == QProcess::CrashExit, statement);
            shop.reopen();
            QCOMPARE(shop.state(), before);
        }
    }

    void fieldsSurviveAnUpgradeAndABackup()
    {
        const GradedShop shop;
        shop.db().execute("UPDATE AppInfo SET aiVersion='1.0191'");
        shop.db().Close();
        scriptedPrompts().answers = {Answer::Yes};
        shop.reopen();
        QCOMPARE(shop.db().Version, shop.db().GetDictionary().Version());

        shop.backUp();
        RunLog log;
        QVERIFY(runRestore({.archiveFile = shop.archive(), .dataFolder = shop.path("otra")}, log));
        QVERIFY(shop.db().Open(shop.path("otra/Empresa.egd")));
        QCOMPARE(shop.grade(), "A");
        QCOMPARE(column("XXNIVEL").DisplayValues(), ";Alta;Baja;");
    }
};

TARVOS_TEST(UserFieldsTest)
#include "UserFieldsTest.moc"
