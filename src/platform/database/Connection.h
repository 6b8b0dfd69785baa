#pragma once

#include "platform/database/DatabaseError.h"
#include "platform/database/StoredSchema.h"
#include "platform/values/Currency.h"

#include <QDateTime>
#include <QVariant>

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class Cursor;
class Driver;
class Uninterrupted;

/// The rows of a query, read forward: `for (Rows rows = db.query(sql); rows.next();) …`
///
/// A read holds up every other user's save until its last row was passed or the object ends, so never keep
/// one between two events (see `Connection::snapshot`). Once the connection is closed, `next` fails.
class Rows {
public:
    explicit Rows(std::unique_ptr<Cursor> cursor);
    Rows(Rows &&) noexcept;
    Rows &operator=(Rows &&) noexcept;
    ~Rows();

    /// Moves to the next row, at first to the first one; false after the last.
    bool next();

    int columnCount() const;
    QString name(int column) const;
    QStringList names() const;
    /// The position of a column, whatever the case of its name; -1 when there is none.
    int indexOf(QStringView name) const;
    /// The declared type; `Unknown` for a computed column of the file engine.
    ColumnType type(int column) const;

    /// Null, or by the column's type: bool, int, qlonglong, double, Currency, QDateTime, QString, QByteArray.
    /// The file engine doesn't know that a computed column is money: `money` or `valueAs<Currency>` make it
    /// exact.
    QVariant value(int column) const;
    QVariantList values() const;

    /// The typed readers give false, 0, an empty text or an invalid date for Null.
    bool isNull(int column) const;
    bool boolean(int column) const;
    qint64 integer(int column) const;
    double real(int column) const;
    Currency money(int column) const;
    QString text(int column) const;
    QDateTime dateTime(int column) const;

private:
    int checked(int column) const;

    std::unique_ptr<Cursor> cursor_;
};

/// The link to one company database, a SQLite file or a SQL Server; both behave the same from above.
///
/// Every failure throws `DatabaseError`, and a statement that failed has changed nothing. A call takes one
/// statement, written with the builders of foundation/tools/SqlText.h; each `?` in it takes the next of
/// `values` (Empty, Null and an invalid date are NULL; an empty text is an empty text). Statements of one
/// shape are prepared once. Main thread only.
///
/// States: closed; open; in a transaction of `depth()` levels; and in a *lost* transaction, one that the
/// engine ended by itself (a full disk, a dropped link). Then everything fails with `TransactionLost` until
/// the outermost level is rolled back, so that the second half of a save is never written alone. An ordinary
/// refusal ends nothing.
class Connection {
public:
    enum class Engine { File, Server };

    Connection();
    ~Connection();
    Q_DISABLE_COPY_MOVE(Connection)

    /// Opens the database that the string names (platform/database/ConnectionString.h), closing any other
    /// first. A file must exist: platform/database/DatabaseFile.h makes, copies, compacts and removes files.
    void open(const QString &connectionString);
    /// Rolls back what is still open. The connection string, the waiting times and the handlers stay.
    void close();
    /// Closes and opens the same database again, as after a dropped link; refused inside a transaction.
    /// While it hasn't succeeded, statements fail with `LinkLost`, so that it is tried again.
    void reopen();
    bool isOpen() const;

    /// Of the database opened last. The string may hold a password: never show or log it.
    const QString &connectionString() const { return connectionString_; }
    Engine engine() const { return engine_; }
    /// The file of the file engine; empty for a server.
    QString fileName() const;

    /// Keeps everybody else from opening the file, or lets them in again; fails with `InUse` while another
    /// connection has it open. May be called inside a transaction. Does nothing on a server.
    void setExclusive(bool exclusive);
    bool isExclusive() const;
    /// Whether another connection has the file open now. Nobody is kept out by the question, and on a server
    /// it has no answer but false.
    bool areOthersIn() const;

    /// Runs a statement and returns the number of rows that it inserted, changed or deleted.
    qint64 execute(const QString &sql, const QVariantList &values = {});
    /// Starts a read. The file engine refuses a statement that would write.
    Rows query(const QString &sql, const QVariantList &values = {});
    /// Like `query`, but the rows are first copied aside, so they may be read at leisure without holding
    /// anybody up.
    Rows snapshot(const QString &sql, const QVariantList &values = {});
    /// The first column of the first row; Null when there is no row.
    QVariant value(const QString &sql, const QVariantList &values = {});
    /// All rows at once.
    QList<QVariantList> rows(const QString &sql, const QVariantList &values = {});

    /// The tables and views as they are now, without those of the engine itself.
    Schema schema();

    /// Opens a writing transaction, or a savepoint inside one. Prefer the guard `Transaction`.
    /// A transaction is an `Uninterrupted` period (platform/messages/Prompts.h): messages wait for its end.
    void begin();
    /// Ends the innermost level and keeps its work. When that fails, the level is rolled back before the
    /// error is thrown.
    void commit();
    /// Ends the innermost level and undoes its work, nothing else. Never fails; does nothing outside a
    /// transaction.
    void rollback() noexcept;
    int depth() const { return int(levels_.size()); }
    bool inTransaction() const { return !levels_.empty(); }

    /// Runs `action` after the outermost commit, in order of registration, or never when its level is rolled
    /// back. Outside a transaction it runs at once. What it throws is shown to the user and doesn't make the
    /// commit fail.
    void afterCommit(std::function<void()> action);
    /// Runs `action` when the current level or one around it has been rolled back, newest first. That level
    /// is closed by then, so the action may run statements or register again. Outside a transaction it is
    /// dropped.
    void onRollback(std::function<void()> action);

    /// How long a statement may work before it fails with `TimedOut`: 180 s at first, 0 for ever. The file
    /// engine stops reads only.
    void setTimeout(std::chrono::seconds timeout) { limits_.timeout = timeout; }
    std::chrono::seconds timeout() const { return limits_.timeout; }
    /// How long somebody else's save is waited for before the failure `Busy`: 10 s at first.
    void setBusyWait(std::chrono::milliseconds wait) { limits_.busyWait = wait; }
    /// `cancelled` is asked now and then during a long read of a file; true ends the read with `Cancelled`.
    /// It must not use the connection. An empty function switches the question off.
    void setCancelCheck(std::function<bool()> cancelled) { limits_.cancelled = std::move(cancelled); }

    /// The failure of the last `open`, statement, `begin` or `commit`; nothing when it succeeded.
    const std::optional<DatabaseError> &lastError() const { return lastError_; }

    /// Told of every statement before it runs, also of the outermost "BEGIN" and "COMMIT". A `DatabaseError`
    /// that it throws is that statement's failure. Tests use it through tests/platform/StatementProbe.h.
    std::function<void(const QString &sql)> onStatement;
    /// Runs after every rollback, once all its `onRollback` actions have. The lock table puts its rows right.
    std::function<void()> afterRollback;

    struct Limits {
        std::chrono::seconds timeout{180};
        std::chrono::milliseconds busyWait{10'000};
        std::function<bool()> cancelled;
    };

private:
    struct Level {
        std::vector<std::function<void()>> afterCommit;
        std::vector<std::function<void()>> onRollback;
        std::unique_ptr<Uninterrupted> quiet;
    };

    template <class Work>
    auto attempt(const QString &sql, Work work);
    void replaceLink() noexcept;
    Level closeLevel();

    QString connectionString_;
    Engine engine_ = Engine::File;
    Limits limits_;
    std::unique_ptr<Driver> driver_;
    std::vector<Level> levels_;
    bool lost_ = false;
    bool awaitingLink_ = false;
    std::optional<DatabaseError> lastError_;
};

/// One level of a transaction, rolled back at the end of its scope unless it was committed.
///
///     Transaction transaction(connection);
///     …
///     transaction.commit();
class Transaction {
public:
    explicit Transaction(Connection &connection);
    ~Transaction();
    Q_DISABLE_COPY_MOVE(Transaction)

    void commit();
    /// Also rolls back the levels that were left open inside this one.
    void rollback() noexcept;

private:
    Connection &connection_;
    int depth_; ///< 0 once ended
};
