#include "platform/database/SqliteFile.h"

#include "platform/Translation.h"
#include "platform/values/Format.h"

#include <QDir>
#include <QFileInfo>
#include <QRandomGenerator>
#include <QScopedValueRollback>
#include <QThread>

#include <sqlite3.h>

namespace {

/// "Tarv", in the header of our files.
constexpr int ApplicationId = 0x54617276;
/// Every company has it, of whatever version.
constexpr char FindVersionColumn[] =
    "SELECT 1 FROM pragma_table_info('AppInfo') WHERE name = 'aiVersion' COLLATE NOCASE";
constexpr int InstructionsBetweenChecks = 20'000;
constexpr unsigned ComparisonsBetweenChecks = 4096;

bool isOutOfSpace(int systemError)
{
    return systemError == ENOSPC || systemError == EDQUOT || systemError == EFBIG;
}

/// Whose program died in the middle of a save that this user can't undo, since he may not write its journal.
QString ownerOfAbandonedSave(int code, sqlite3 *handle)
{
    const char *database = sqlite3_db_filename(handle, "main");
    if ((code != SQLITE_CANTOPEN && code != SQLITE_READONLY_ROLLBACK) || !database || !*database)
        return {};
    QFile journal(QFile::decodeName(sqlite3_filename_journal(database)));
    const bool isMine = !journal.exists() || journal.open(QIODevice::ReadWrite | QIODevice::ExistingOnly);
    if (isMine)
        return {};
    // A shared folder may know people whom this computer doesn't.
    const QFileInfo info(journal);
    return info.owner().isEmpty() ? QString::number(info.ownerId()) : info.owner();
}

/// The engine names a broken rule in English and SQL: `CHECK constraint failed: abs("total") < 1e11`.
QString refusedColumns(const QString &words)
{
    if (words == "string or blob too big")
        return tr("Un texte est trop long.");
    const QString rule = words.section(": ", 1), column = rule.section('"', 1, 1);
    if (rule.startsWith("abs("))
        return tr("Le montant est trop grand.");
    return rule.isEmpty() ? words : '(' + (column.isEmpty() ? rule : column) + ')';
}

} // namespace

void FinalizeStatement::operator()(sqlite3_stmt *statement) const
{
    sqlite3_finalize(statement);
}

void SqliteFile::Close::operator()(sqlite3 *handle) const
{
    // A statement may outlive the handle, but not its lock on the file.
    for (sqlite3_stmt *statement = nullptr; (statement = sqlite3_next_stmt(handle, statement));)
        sqlite3_reset(statement);
    sqlite3_close_v2(handle);
}

const Connection::Limits &SqliteFile::defaultLimits()
{
    static const Connection::Limits limits;
    return limits;
}

SqliteFile::SqliteFile(const QString &fileName, Opening opening, const Connection::Limits &limits)
    : fileName_(fileName), limits_(limits)
{
    // What undoes a savepoint goes to a temporary file beyond 64 kB, which each invoice of a batch would
    // pass. The library takes this setting only before its first use; without it, it is merely slower. It
    // writes what it has kept in one piece, and takes a piece of 128 kB or more for a full disk.
    [[maybe_unused]] static const int configured = sqlite3_config(SQLITE_CONFIG_STMTJRNL_SPILL, 124 << 10);

    // An absolute path can't be taken for ":memory:" or for an address.
    const QByteArray path = fileName.isEmpty() ? "" : QFile::encodeName(QDir().absoluteFilePath(fileName));
    const int flags = (opening == ReadOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE) |
                      SQLITE_OPEN_NOMUTEX | (opening == New ? SQLITE_OPEN_CREATE : 0);
    sqlite3 *opened = nullptr;
    const int result = sqlite3_open_v2(path.constData(), &opened, flags, nullptr);
    handle_.reset(opened);
    if (result != SQLITE_OK)
        throw DatabaseError(DatabaseError::Missing, QDir::toNativeSeparators(fileName), result);

    sqlite3_busy_handler(
        opened,
        [](void *self, int attempts) -> int {
            return static_cast<SqliteFile *>(self)->keepWaiting(attempts);
        },
        this);
    sqlite3_progress_handler(
        opened, InstructionsBetweenChecks,
        [](void *self) -> int { return static_cast<SqliteFile *>(self)->mustStop(); }, this);
    // A misspelt name in double quotes is an error, not a text.
    sqlite3_db_config(opened, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
    sqlite3_db_config(opened, SQLITE_DBCONFIG_DQS_DDL, 0, nullptr);
    // It takes an address from the statement, and calls it later.
    sqlite3_db_config(opened, SQLITE_DBCONFIG_ENABLE_FTS3_TOKENIZER, 0, nullptr);
    registerSpanishComparison(opened, this);
    if (fileName.isEmpty() || opening == ReadOnly)
        return;

    claim();
    // EXTRA is FULL, and also waits until the journal's removal, which is the commit, has reached the disk.
    run("PRAGMA synchronous = EXTRA");
    run("PRAGMA cache_size = -32000");
    // Another tool may have left the file in a mode that keeps saved work in a second file.
    if (!isReadOnly())
        run("PRAGMA journal_mode = DELETE");
}

SqliteFile::~SqliteFile() = default;

void SqliteFile::claim()
{
    const bool hadLog = QFile::exists(sqlite3_filename_wal(sqlite3_db_filename(handle(), "main")));
    const int id = run("PRAGMA application_id").first().first().toInt();
    const bool isBlank = run("PRAGMA page_count").first().first() == u"0";
    // A company that was rescued with other tools has lost its mark.
    const bool isOurs = id == ApplicationId || (id == 0 && (isBlank || !run(FindVersionColumn).isEmpty()));
    if (!isOurs) {
        // Closing would otherwise move the other program's log into its file.
        sqlite3_db_config(handle(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, int(hadLog), nullptr);
        throw DatabaseError(DatabaseError::NotOurs, QDir::toNativeSeparators(fileName_));
    }
    if (isBlank && !isReadOnly())
        run(QString("PRAGMA application_id = %1").arg(ApplicationId));
}

bool SqliteFile::isReadOnly() const
{
    return sqlite3_db_readonly(handle(), "main") != 0;
}

bool SqliteFile::inTransaction() const
{
    return !sqlite3_get_autocommit(handle());
}

SqliteStatement SqliteFile::prepare(const QString &sql)
{
    const QByteArray text = sql.toUtf8();
    if (text.contains('\0'))
        throw DatabaseError(DatabaseError::Other, "a statement holds the character 0");
    sqlite3_stmt *statement = nullptr;
    if (sqlite3_prepare_v2(handle(), text.constData(), int(text.size()) + 1, &statement, nullptr) !=
        SQLITE_OK)
        throw error();
    return SqliteStatement(statement);
}

bool SqliteFile::step(sqlite3_stmt *statement)
{
    const int result = sqlite3_step(statement);
    if (result == SQLITE_ROW)
        return true;
    if (result != SQLITE_DONE) {
        const DatabaseError failure = error();
        sqlite3_reset(statement);
        throw failure;
    }
    sqlite3_reset(statement);
    return false;
}

bool SqliteFile::stepRead(sqlite3_stmt *statement)
{
    const QScopedValueRollback reading(reading_, true);
    const QScopedValueRollback sorting(sortGivenUp_, false);
    working_.invalidate();
    const bool hasRow = step(statement);
    if (sortGivenUp_) {
        sqlite3_reset(statement);
        throw DatabaseError(stopReason_, QDir::toNativeSeparators(fileName_), SQLITE_INTERRUPT);
    }
    return hasRow;
}

bool SqliteFile::givesUpSorting()
{
    if (!sortGivenUp_ && ++comparisons_ % ComparisonsBetweenChecks == 0)
        sortGivenUp_ = mustStop();
    return sortGivenUp_;
}

QList<QStringList> SqliteFile::run(const QString &sql, const QStringList &parameters)
{
    const SqliteStatement statement = prepare(sql);
    for (int i = 0; i < parameters.size(); ++i)
        sqlite3_bind_text(statement.get(), i + 1, parameters[i].toUtf8().constData(), -1, SQLITE_TRANSIENT);

    QList<QStringList> rows;
    while (step(statement.get())) {
        QStringList &row = rows.emplace_back();
        for (int column = 0; column < sqlite3_column_count(statement.get()); ++column)
            row << sqliteText(statement.get(), column);
    }
    return rows;
}

bool SqliteFile::keepWaiting(int attempts)
{
    if (attempts == 0)
        waiting_.start();
    if (waiting_.elapsed() >= limits_.busyWait.count())
        return false;
    // Short uneven naps: with growing ones, whoever has waited longest would be the least likely to get a
    // turn.
    QThread::usleep(QRandomGenerator::global()->bounded(200, 3000));
    return true;
}

bool SqliteFile::mustStop()
{
    // Stopping a write would end the whole transaction.
    if (!reading_)
        return false;
    if (sortGivenUp_)
        return true;
    if (!working_.isValid())
        working_.start();
    const bool late =
        limits_.timeout.count() > 0 && std::chrono::milliseconds(working_.elapsed()) >= limits_.timeout;
    stopReason_ = late ? DatabaseError::TimedOut : DatabaseError::Cancelled;
    // A check that shows progress lets events run; should one of them read, it is not asked about in turn.
    if (checking_)
        return late;
    const QScopedValueRollback checking(checking_, true);
    try {
        return late || (limits_.cancelled && limits_.cancelled());
    } catch (...) {
        // Nothing may be thrown through the library; a check that fails cancels the read.
        return true;
    }
}

DatabaseError::Kind SqliteFile::kindOf(int code) const
{
    // After a failed commit only the file itself remembers what the system said.
    int fileError = 0;
    sqlite3_file_control(handle(), "main", SQLITE_FCNTL_LAST_ERRNO, &fileError);
    const bool outOfSpace = isOutOfSpace(sqlite3_system_errno(handle())) || isOutOfSpace(fileError);
    switch (code) {
    case SQLITE_CONSTRAINT_PRIMARYKEY:
    case SQLITE_CONSTRAINT_UNIQUE: return DatabaseError::Duplicate;
    case SQLITE_READONLY_DBMOVED: return DatabaseError::Missing;
    }
    switch (code & 0xFF) {
    case SQLITE_CONSTRAINT:
    case SQLITE_MISMATCH:
    case SQLITE_TOOBIG: return DatabaseError::Refused;
    case SQLITE_BUSY: return DatabaseError::Busy;
    case SQLITE_PERM:
    case SQLITE_READONLY: return DatabaseError::ReadOnly;
    case SQLITE_FULL: return DatabaseError::DiskFull;
    case SQLITE_CANTOPEN: return outOfSpace ? DatabaseError::DiskFull : DatabaseError::Missing;
    case SQLITE_IOERR: return outOfSpace ? DatabaseError::DiskFull : DatabaseError::LinkLost;
    case SQLITE_NOTADB: return DatabaseError::NotOurs;
    case SQLITE_CORRUPT: return DatabaseError::Damaged;
    case SQLITE_INTERRUPT: return stopReason_;
    }
    return DatabaseError::Other;
}

DatabaseError SqliteFile::error() const
{
    const int code = sqlite3_extended_errcode(handle());
    if (const QString owner = ownerOfAbandonedSave(code, handle()); !owner.isEmpty())
        return DatabaseError(DatabaseError::Other,
                             Format(tr("Le programme de « %s » s'est arrêté pendant un enregistrement, que "
                                       "lui seul peut annuler. Il doit d'abord ouvrir ce dossier : %s"),
                                    owner, QDir::toNativeSeparators(fileName_)),
                             code);
    const DatabaseError::Kind kind = kindOf(code);
    const QString words = QString::fromUtf8(sqlite3_errmsg(handle()));
    const bool aboutValue = kind == DatabaseError::Duplicate || kind == DatabaseError::Refused;
    QString detail = aboutValue                     ? refusedColumns(words)
                     : kind == DatabaseError::Other ? words
                                                    : QDir::toNativeSeparators(fileName_);
    if (kind == DatabaseError::NotOurs && isOfOlderEngine(fileName_))
        detail += '\n' + tr("C'est une base de données Access, un format que ce programme ne lit pas.");
    return DatabaseError(kind, detail, code, kind == DatabaseError::LinkLost ? "3043" : "");
}

bool isOfOlderEngine(const QString &fileName)
{
    QFile file(fileName);
    const QByteArray header = file.open(QIODevice::ReadOnly) ? file.read(32) : QByteArray();
    return header.contains("Standard Jet DB") || header.contains("Standard ACE DB");
}

QString sqliteText(sqlite3_stmt *statement, int column)
{
    const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(statement, column));
    return QString::fromUtf8(text, sqlite3_column_bytes(statement, column));
}
