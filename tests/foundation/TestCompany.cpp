#include "tests/foundation/TestCompany.h"

#include "foundation/ProcessWide.h"
#include "foundation/installation/Paths.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Value.h"
#include "tests/platform/StatementProbe.h"
#include "tests/support/Test.h"

#include <QScopedValueRollback>

namespace {

void require(bool done, const QString &what)
{
    if (!done)
        throw Error(what + " failed: " + scriptedPrompts().shown.join(" | "));
}

bool isBookkeeping(const QString &sql)
{
    return sql.contains("AppLock") || sql.contains("UtilLog");
}

bool writesData(const QString &sql)
{
    return sql != u"BEGIN" && sql != u"COMMIT" && !isBookkeeping(sql) && !IsSingleSelect(sql);
}

QString firstDifference(const QStringList &before, const QStringList &after)
{
    const auto [was, is] = std::ranges::mismatch(before, after);
    return QString("was «%1», is «%2»").arg(was == before.end() ? "" : *was, is == after.end() ? "" : *is);
}

} // namespace

TestCompany::TestCompany()
{
    FreeAppDatabase();
    make(db(), fileName());
    open(db(), fileName());
    scriptedPrompts().reset();
}

TestCompany::~TestCompany()
{
    FreeAppDatabase();
    endProcessWideObjects();
}

void TestCompany::make(TAppDatabaseADO &database, const QString &fileName)
{
    const QScopedValueRollback state(database.State, dbCreating);
    const QScopedValueRollback noCheck(database.CheckVersion, false);
    const QScopedValueRollback noLogin(database.OnLogin, {});
    database.SetFileName(fileName);
    database.SetDatabaseName(withExtension(fileName, ".mdb"));
    require(database.CreateDatabase() && database.Open(), "Creating the database");
    database.SaveToFile();
    require(database.UpgradeDatabase(ukNewFile), "Creating the tables");
    database.CheckDefaultData();
    database.Close();
}

void TestCompany::open(TAppDatabase &database, const QString &fileName, const QString &userCode)
{
    database.setLockRetryPause({});
    database.OnLogin = [userCode](TAppDatabase &opened) {
        return opened.Login({.userCode = userCode}, loTryGiven | loNoDialog);
    };
    require(database.Open(fileName), "Opening the company");
}

void TestCompany::addUser(const QString &userCode) const
{
    if (db().rows("SELECT utID FROM Utilisat WHERE utID=?", {userCode}).isEmpty())
        db().execute("INSERT INTO Utilisat (utID, utNom) VALUES (?, ?)", {userCode, "Usuario " + userCode});
}

std::unique_ptr<TAppDatabase> TestCompany::colleague(const QString &userCode) const
{
    addUser(userCode);
    auto database = GetAppDatabaseClass()();
    open(*database, fileName(), userCode);
    return database;
}

QStringList contentOf(TAppDatabase &database, const QStringList &ignoredTables)
{
    Connection &connection = database.GetConnection();
    QStringList lines;
    for (const Schema::Table &table : connection.schema().tables) {
        if (ignoredTables.contains(table.name, Qt::CaseInsensitive))
            continue;
        for (Rows rows = connection.query("SELECT * FROM " + SQLQuotedName(table.name)); rows.next();) {
            QString line = table.name + ':';
            for (int column = 0; column < rows.columnCount(); ++column) {
                if (!rows.isNull(column))
                    line += ' ' + rows.name(column) + '=' + comparableText(rows.value(column));
            }
            lines << line;
        }
    }
    lines.sort();
    return lines;
}

QString failEachStatement(TAppDatabase &database, const std::function<bool()> &operation,
                          const QStringList &ignoredTables)
{
    Connection &connection = database.GetConnection();
    const QStringList before = contentOf(database, ignoredTables);
    const int depth = connection.depth();

    for (int n = 1;; ++n) {
        bool done = false;
        bool wroteAfterwards = false;
        bool uncommitted = false;
        QString error;
        QString step; // the statement that failed; for a commit, the one before it
        {
            StatementProbe probe(connection);
            probe.failAt(n);
            connection.onStatement = [&, note = connection.onStatement](const QString &sql) {
                // An operation that gets over a failed lock row mustn't get through before its later steps
                // have had their turn.
                const bool stores = writesData(sql) || (sql == u"COMMIT" && uncommitted);
                if (stores && probe.hasFailed() && isBookkeeping(step))
                    throw DatabaseError(DatabaseError::Other, "second failure forced by the test");
                uncommitted = sql != u"BEGIN" && sql != u"COMMIT" && connection.inTransaction() &&
                              (uncommitted || stores);

                if (probe.hasFailed())
                    wroteAfterwards = wroteAfterwards || writesData(sql);
                else if (sql != u"COMMIT")
                    step = sql;
                note(sql);
            };
            error = errorOf([&] { done = operation(); });
            if (!probe.hasFailed()) {
                if (!done)
                    return QString("It fails by itself, at attempt %1: %2")
                        .arg(n)
                        .arg(error.isEmpty() ? scriptedPrompts().shown.join(" | ") : error);
                return n == 1 ? "It runs no statement" : "";
            }
        }

        const QString when = QString("When step %1 fails (%2), ").arg(n).arg(step.left(200));
        if (connection.depth() != depth)
            return when + "a transaction stays open";
        if (done) {
            const bool harmless = step == "BEGIN" ? !wroteAfterwards : isBookkeeping(step);
            return harmless ? "" : when + "it reports success";
        }
        if (const QStringList after = contentOf(database, ignoredTables); after != before)
            return when + "the company changes: " + firstDifference(before, after);
        scriptedPrompts().takeShown();
    }
}
