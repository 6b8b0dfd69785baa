#pragma once

#include "foundation/company/DatabaseLocation.h"

#include <QTemporaryDir>

/// A new company in a temporary folder, open in `GetAppDatabase()` with the administrator logged in.
///
/// It is made as the program makes one, by the database and dictionary classes that are registered: call your
/// room's registration first (counters need the product's tables). Locks that are refused don't wait. At its
/// end all process-wide objects end, so that the next test starts afresh.
class TestCompany {
public:
    TestCompany();
    ~TestCompany();
    Q_DISABLE_COPY_MOVE(TestCompany)

    TAppDatabaseADO &db() const { return GetAppDatabaseADO(); }
    /// A file in the company's folder.
    QString path(const QString &name) const { return folder_.filePath(name); }
    QString fileName() const { return path("Empresa.egd"); }
    QString databaseFile() const { return path("Empresa.mdb"); }

    /// Adds a user without a password, unless he exists.
    void addUser(const QString &userCode) const;
    /// A second workstation on this company, at which that user is logged in.
    std::unique_ptr<TAppDatabase> colleague(const QString &userCode = "BEA") const;

    /// Makes a further company through `database` and leaves it closed. Both throw on failure.
    static void make(TAppDatabaseADO &database, const QString &fileName);
    /// Opens a company and logs a user in who has no password: for a child process, with `GetAppDatabase()`.
    static void open(TAppDatabase &database, const QString &fileName, const QString &userCode = "ADM");

private:
    QTemporaryDir folder_;
};

/// Every row of every table as a line of text, in an order that doesn't depend on how they were written.
QStringList contentOf(TAppDatabase &database, const QStringList &ignoredTables = {"AppLock"});

/// Makes the first statement of `operation` fail, then the second, until it gets through. After each failure
/// it must have returned false or thrown, and the company must be as before. Gives what went wrong, else an
/// empty text; the operation has then been done once.
///
///     QCOMPARE(failEachStatement(company.db(), [&] { return invoice.Post(); }), "");
///
/// The one failure that an operation may overlook is that of a lock row or of the log of sessions.
QString failEachStatement(TAppDatabase &database, const std::function<bool()> &operation,
                          const QStringList &ignoredTables = {"AppLock"});
