#pragma once

#include "platform/database/Connection.h"

#include <QElapsedTimer>

struct sqlite3;
struct sqlite3_stmt;

struct FinalizeStatement {
    void operator()(sqlite3_stmt *statement) const;
};
using SqliteStatement = std::unique_ptr<sqlite3_stmt, FinalizeStatement>;

/// One handle of the SQLite library, set up as every company file is used. It takes SQLite's own SQL, waits
/// for other users and turns result codes into `DatabaseError`s.
class SqliteFile {
public:
    enum Opening { Existing, New, ReadOnly };

    /// Refuses a file that is no database of ours, unless it is `ReadOnly`, and leaves it as it is. A `New`
    /// one without a name is private and ends with the handle.
    SqliteFile(const QString &fileName, Opening opening, const Connection::Limits &limits = defaultLimits());
    ~SqliteFile();
    Q_DISABLE_COPY_MOVE(SqliteFile)

    sqlite3 *handle() const { return handle_.get(); }
    bool isReadOnly() const;
    bool inTransaction() const;

    SqliteStatement prepare(const QString &sql);
    /// True for a row. The statement is reset after its last row and after a failure.
    bool step(sqlite3_stmt *statement);
    /// The same for a read, which may be cancelled and may time out.
    bool stepRead(sqlite3_stmt *statement);
    /// Runs a statement with texts for its parameters, and returns its rows as texts.
    QList<QStringList> run(const QString &sql, const QStringList &parameters = {});

    /// The failure of the last call on the handle.
    DatabaseError error() const;

    /// For the collation, at each comparison: the library sorts for seconds without asking whether to stop.
    /// After true the order no longer matters, since the read fails.
    bool givesUpSorting();

private:
    struct Close {
        void operator()(sqlite3 *handle) const;
    };

    static const Connection::Limits &defaultLimits();
    void claim();
    DatabaseError::Kind kindOf(int code) const;
    bool keepWaiting(int attempts);
    bool mustStop();

    QString fileName_;
    const Connection::Limits &limits_;
    std::unique_ptr<sqlite3, Close> handle_;
    QElapsedTimer waiting_;
    QElapsedTimer working_;
    bool reading_ = false;
    bool checking_ = false;
    bool sortGivenUp_ = false;
    unsigned comparisons_ = 0;
    DatabaseError::Kind stopReason_ = DatabaseError::Cancelled;
};

/// Whether the file begins as an Access database does, which this program can't open.
bool isOfOlderEngine(const QString &fileName);

/// A column of the current row; empty for Null.
QString sqliteText(sqlite3_stmt *statement, int column);

/// Registers the collation SPANISH, and a LIKE that ignores case and accents. With the handle's `file`, a
/// sort can be cancelled.
void registerSpanishComparison(sqlite3 *handle, SqliteFile *file = nullptr);
