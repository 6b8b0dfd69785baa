#include "platform/database/ConcealedColumns.h"
#include "platform/database/ConnectionString.h"
#include "platform/database/Driver.h"
#include "platform/database/FileDialect.h"
#include "platform/database/Presence.h"
#include "platform/database/SqliteFile.h"
#include "platform/database/SqliteStructure.h"
#include "platform/database/ValueLimit.h"
#include "platform/values/Value.h"

#include <QCache>
#include <QDir>
#include <QFileInfo>
#include <QScopeGuard>

#include <sqlite3.h>

#include <cmath>

namespace {

constexpr int CachedStatements = 500;

struct ResultColumn {
    QString name;
    ColumnType type;
};

/// A prepared statement with what is kept between its runs.
class Prepared {
public:
    explicit Prepared(SqliteStatement statement)
        : statement_(std::move(statement)), texts_(size_t(sqlite3_bind_parameter_count(get())))
    {
    }

    sqlite3_stmt *get() const { return statement_.get(); }

    void bind(const QVariantList &values)
    {
        if (size_t(values.size()) != texts_.size())
            throw DatabaseError(DatabaseError::Other, "the values don't match the parameters in number");
        for (int i = 0; i < values.size(); ++i) {
            if (bind(i + 1, values[i], texts_[size_t(i)]) != SQLITE_OK)
                throw DatabaseError(DatabaseError::Refused, QString("value %1").arg(i + 1));
        }
    }

    /// Valid after a step, which prepares the statement again when the schema has changed.
    const QList<ResultColumn> &columns()
    {
        const int generation = sqlite3_stmt_status(get(), SQLITE_STMTSTATUS_REPREPARE, false);
        if (std::exchange(generation_, generation) != generation) {
            columns_.clear();
            for (int i = 0; i < sqlite3_column_count(get()); ++i)
                columns_ << ResultColumn{sqlite3_column_name(get(), i),
                                         columnTypeOf(sqlite3_column_decltype(get(), i))};
        }
        return columns_;
    }

    /// A cursor reads from it, so that the same query inside its loop needs another one.
    bool inUse = false;

private:
    int bind(int at, const QVariant &value, QByteArray &kept)
    {
        switch (varType(value)) {
        case varEmpty:
        case varNull: return sqlite3_bind_null(get(), at);
        case varString:
            kept = value.toString().toUtf8();
            return sqlite3_bind_text64(get(), at, kept.constData(), kept.size(), SQLITE_STATIC, SQLITE_UTF8);
        case varBytes:
            kept = value.toByteArray();
            return sqlite3_bind_blob64(get(), at, kept.constData(), kept.size(), SQLITE_STATIC);
        case varBoolean: return sqlite3_bind_int(get(), at, value.toBool() ? -1 : 0);
        case varByte:
        case varSmallint:
        case varInteger:
        case varInt64: return sqlite3_bind_int64(get(), at, value.toLongLong());
        case varSingle:
        case varDouble:
            return std::isfinite(value.toDouble()) ? sqlite3_bind_double(get(), at, value.toDouble())
                                                   : SQLITE_MISMATCH;
        case varCurrency: return sqlite3_bind_double(get(), at, value.value<Currency>().toDouble());
        case varDate: {
            const StoredMoment text = storedMoment(valueAs<QDateTime>(value));
            return sqlite3_bind_text(get(), at, text.data(), text.size(), SQLITE_TRANSIENT);
        }
        default: return SQLITE_MISMATCH;
        }
    }

    SqliteStatement statement_;
    std::vector<QByteArray> texts_; ///< what the parameters point to
    QList<ResultColumn> columns_;
    int generation_ = -1;
};

using SharedPrepared = std::shared_ptr<Prepared>;

class SqliteCursor : public Cursor {
public:
    /// Takes the first step at once, so that a query fails where it is made.
    SqliteCursor(const std::shared_ptr<SqliteFile> &file, SharedPrepared prepared)
        : file_(file), prepared_(std::move(prepared)), statement_(prepared_->get()),
          state_(file->stepRead(statement_) ? BeforeFirst : Ended), columns_(prepared_->columns())
    {
        prepared_->inUse = true;
    }

    ~SqliteCursor() override
    {
        sqlite3_reset(statement_);
        prepared_->inUse = false;
    }

    bool next() override
    {
        const std::shared_ptr<SqliteFile> file = file_.lock();
        if (!file)
            throw DatabaseError(DatabaseError::Closed);
        // Also when the step throws: a further one would begin the rows again.
        const State before = std::exchange(state_, Ended);
        if (before == BeforeFirst || (before == OnRow && file->stepRead(statement_)))
            state_ = OnRow;
        return state_ == OnRow;
    }

    int columnCount() const override { return int(columns_.size()); }
    QString name(int column) const override { return columns_[column].name; }
    ColumnType type(int column) const override { return columns_[column].type; }

    QVariant value(int column) const override
    {
        switch (sqlite3_column_type(statement_, column)) {
        case SQLITE_NULL: return nullValue();
        case SQLITE_BLOB: return bytes(column);
        case SQLITE_TEXT: return textValue(column);
        case SQLITE_INTEGER: return numberValue(column, true);
        default: return numberValue(column, false);
        }
    }

    bool isNull(int column) const override { return sqlite3_column_type(statement_, column) == SQLITE_NULL; }

    qint64 integer(int column) const override
    {
        return type(column) == ColumnType::Integer ? sqlite3_column_int64(statement_, column)
                                                   : Cursor::integer(column);
    }

    QString text(int column) const override
    {
        return type(column) == ColumnType::Text ? sqliteText(statement_, column) : Cursor::text(column);
    }

    QDateTime dateTime(int column) const override { return readMoment(utf8(column)); }

    /// The rows that are still to come, copied to a private temporary database.
    std::unique_ptr<Cursor> copyAside()
    {
        const auto aside = std::make_shared<SqliteFile>(QString(), SqliteFile::New);
        QStringList names;
        for (int i = 0; i < columnCount(); ++i)
            names << "c" + QString::number(i);
        aside->run("BEGIN");
        aside->run("CREATE TABLE copy (" + names.join(',') + ')');
        const SqliteStatement insert =
            aside->prepare("INSERT INTO copy VALUES (" + QStringList(columnCount(), "?").join(',') + ')');
        while (next()) {
            for (int i = 0; i < columnCount(); ++i) {
                if (sqlite3_bind_value(insert.get(), i + 1, sqlite3_column_value(statement_, i)) != SQLITE_OK)
                    throw aside->error();
            }
            aside->step(insert.get());
        }
        aside->run("COMMIT");

        auto copy = std::make_unique<SqliteCursor>(
            aside, std::make_shared<Prepared>(aside->prepare("SELECT * FROM copy ORDER BY rowid")));
        copy->ownFile_ = aside;
        copy->columns_ = columns_;
        return copy;
    }

private:
    enum State { BeforeFirst, OnRow, Ended };

    std::string_view utf8(int column) const
    {
        const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(statement_, column));
        return {text, size_t(sqlite3_column_bytes(statement_, column))};
    }

    QByteArray bytes(int column) const
    {
        const auto *data = static_cast<const char *>(sqlite3_column_blob(statement_, column));
        return {data, sqlite3_column_bytes(statement_, column)};
    }

    QVariant textValue(int column) const
    {
        const std::string_view text = utf8(column);
        // A computed date, such as MAX(veDate), is known by its form alone.
        if (type(column) == ColumnType::DateTime ||
            (type(column) == ColumnType::Unknown && text.size() == sizeof(StoredMoment))) {
            if (const QDateTime moment = readMoment(text); moment.isValid())
                return moment;
        }
        return QString::fromUtf8(text.data(), qsizetype(text.size()));
    }

    QVariant numberValue(int column, bool isWhole) const
    {
        if (type(column) == ColumnType::Boolean)
            return sqlite3_column_double(statement_, column) != 0;
        if (type(column) == ColumnType::Money)
            return QVariant::fromValue(Currency::fromDouble(sqlite3_column_double(statement_, column)));
        if (type(column) == ColumnType::Real || !isWhole)
            return sqlite3_column_double(statement_, column);
        return wholeNumber(sqlite3_column_int64(statement_, column));
    }

    std::shared_ptr<SqliteFile> ownFile_;
    std::weak_ptr<SqliteFile> file_;
    SharedPrepared prepared_;
    sqlite3_stmt *statement_;
    State state_;
    QList<ResultColumn> columns_;
};

QString existingFile(const QString &fileName)
{
    if (!QFileInfo(fileName).isFile())
        throw DatabaseError(DatabaseError::Missing, QDir::toNativeSeparators(fileName));
    return fileName;
}

/// The statement's literals, with the caller's values in the places of his parameters.
QVariantList merged(QVariantList literals, const QVariantList &values)
{
    auto value = values.begin();
    for (QVariant &literal : literals) {
        if (literal.isValid())
            continue;
        if (value == values.end())
            throw DatabaseError(DatabaseError::Other, "a parameter has no value");
        literal = *value++;
    }
    if (value != values.end())
        throw DatabaseError(DatabaseError::Other, "a value has no parameter");
    return literals;
}

/// SQLite's authorizer, which it asks about each column while it prepares a statement.
int concealColumns(void *, int action, const char *table, const char *column, const char *, const char *)
{
    const bool concealed = action == SQLITE_READ && ConcealedColumns::current()->conceals(table, column);
    return concealed ? SQLITE_IGNORE : SQLITE_OK;
}

class SqliteDriver : public Driver {
public:
    SqliteDriver(const QString &fileName, Presence::Use use, const Connection::Limits &limits)
        : presence_(std::in_place, existingFile(fileName), use),
          file_(std::make_shared<SqliteFile>(fileName, SqliteFile::Existing, limits))
    {
    }

    /// Only reads, and leaves no trace of itself.
    SqliteDriver(const QString &fileName, const Connection::Limits &limits)
        : file_(std::make_shared<SqliteFile>(existingFile(fileName), SqliteFile::ReadOnly, limits))
    {
    }

    qint64 execute(const QString &sql, const QVariantList &values) override
    {
        limitValues();
        SharedPrepared prepared = knownAndBound(sql, values);
        if (!prepared) {
            const std::vector<SqlToken> tokens = tokenizeSql(sql);
            if (changeStructure(*file_, singleStatement(tokens)))
                return 0;
            prepared = translateAndBind(sql, tokens, values);
        }
        // The count of changes outlasts statements that change no row, such as DROP TABLE.
        const qint64 changesBefore = sqlite3_total_changes64(file_->handle());
        while (file_->step(prepared->get())) {
        }
        return sqlite3_total_changes64(file_->handle()) == changesBefore ? 0
                                                                         : sqlite3_changes64(file_->handle());
    }

    std::unique_ptr<Cursor> query(const QString &sql, const QVariantList &values) override
    {
        return read(sql, values);
    }

    std::unique_ptr<Cursor> snapshot(const QString &sql, const QVariantList &values) override
    {
        return read(sql, values)->copyAside();
    }

    Schema schema() override { return readStructure(*file_); }

    // Savepoints nest like the levels, so they can share a name.
    void begin(int level) override
    {
        execute(level == 1 ? u"BEGIN IMMEDIATE"_qs : u"SAVEPOINT level"_qs, {});
    }
    void commit(int level) override { execute(level == 1 ? u"COMMIT"_qs : u"RELEASE level"_qs, {}); }

    void rollback(int level) override
    {
        if (!transactionAlive())
            return;
        execute(level == 1 ? u"ROLLBACK"_qs : u"ROLLBACK TO level"_qs, {});
        if (level > 1)
            commit(level);
    }

    bool transactionAlive() const override { return file_->inTransaction(); }

    void setExclusive(bool exclusive) override
    {
        CHECK_INVARIANT(presence_);
        presence_->change(exclusive ? Presence::Exclusive : Presence::Shared);
    }
    bool isExclusive() const override { return presence_ && presence_->use() == Presence::Exclusive; }
    bool areOthersIn() const override { return presence_ && presence_->areOthersIn(); }

private:
    void limitValues() const
    {
        sqlite3_limit(file_->handle(), SQLITE_LIMIT_LENGTH, ValueLimit::current());
        sqlite3_limit(file_->handle(), SQLITE_LIMIT_LIKE_PATTERN_LENGTH, ValueLimit::longestPattern());
    }

    std::unique_ptr<SqliteCursor> read(const QString &sql, const QVariantList &values)
    {
        limitValues();
        if (ConcealedColumns::current())
            return readConcealing(sql, values);
        SharedPrepared prepared = knownAndBound(sql, values);
        if (!prepared)
            prepared = translateAndBind(sql, tokenizeSql(sql), values);
        return cursorOn(std::move(prepared));
    }

    /// Past the cache, where the same text may lie prepared without the authorizer. That stays for the first
    /// step, which may prepare the statement again.
    std::unique_ptr<SqliteCursor> readConcealing(const QString &sql, const QVariantList &values)
    {
        sqlite3_set_authorizer(file_->handle(), concealColumns, nullptr);
        const auto lift = qScopeGuard([this] { sqlite3_set_authorizer(file_->handle(), nullptr, nullptr); });
        Translation translation = translateFileDialect(tokenizeSql(sql));
        auto prepared = std::make_shared<Prepared>(file_->prepare(translation.sql));
        prepared->bind(merged(std::move(translation.literals), values));
        return cursorOn(std::move(prepared));
    }

    std::unique_ptr<SqliteCursor> cursorOn(SharedPrepared prepared) const
    {
        if (!sqlite3_stmt_readonly(prepared->get()) || sqlite3_column_count(prepared->get()) == 0)
            throw DatabaseError(DatabaseError::Other, "a query may only read");
        return std::make_unique<SqliteCursor>(file_, std::move(prepared));
    }

    struct Known {
        SharedPrepared prepared;
        QVariantList literals; ///< empty when the caller's values are all that it needs
    };

    const Known *known(const QString &key) const
    {
        const Known *found = cache_.object(key);
        return found && !found->prepared->inUse ? found : nullptr;
    }

    SharedPrepared knownAndBound(const QString &sql, const QVariantList &values) const
    {
        const Known *found = known(sql);
        if (!found)
            return nullptr;
        found->prepared->bind(found->literals.isEmpty() ? values : merged(found->literals, values));
        return found->prepared;
    }

    /// A statement with literals is kept under its shape. One that has parameters, or no literals, is found
    /// again by its very text.
    SharedPrepared translateAndBind(const QString &sql, SqlTokens tokens, const QVariantList &values)
    {
        Translation translation = translateFileDialect(tokens);
        const QString &key = translation.hasLiterals ? translation.sql : sql;
        const Known *found = known(key);
        const SharedPrepared prepared =
            found ? found->prepared : std::make_shared<Prepared>(file_->prepare(translation.sql));
        // Some pragmas act while they are prepared.
        if (!found && !tokens.front().is(u"PRAGMA"))
            cache_.insert(key, new Known{prepared, {}});
        if (translation.hasLiterals && !values.isEmpty())
            cache_.insert(sql, new Known{prepared, translation.literals});
        prepared->bind(merged(std::move(translation.literals), values));
        return prepared;
    }

    std::optional<Presence> presence_;
    std::shared_ptr<SqliteFile> file_;
    QCache<QString, Known> cache_{CachedStatements};
};

} // namespace

std::unique_ptr<Driver> openSqlite(const ConnectionSettings &settings, const Connection::Limits &limits)
{
    if (settings.value("Mode") == u"1")
        return std::make_unique<SqliteDriver>(settings.value("Data Source"), limits);
    const Presence::Use use = settings.value("Mode") == u"12" ? Presence::Exclusive : Presence::Shared;
    return std::make_unique<SqliteDriver>(settings.value("Data Source"), use, limits);
}
