#include "platform/Translation.h"
#include "platform/database/ConnectionString.h"
#include "platform/database/Driver.h"
#include "platform/database/SqlTokens.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Value.h"

#include <QCache>

#include <sql.h>
#include <sqlext.h>

#include <cmath>
#include <future>
#include <thread>

namespace {

constexpr int CachedStatements = 100;
constexpr std::chrono::seconds LoginTime{15};
constexpr std::chrono::milliseconds TimeBeforeProgress{500}, Beat{50};
/// The driver's number for a text that doesn't fit the server's code page.
constexpr int CharacterNotConverted = 2402;

static_assert(sizeof(SQLWCHAR) == sizeof(QChar));

SQLWCHAR *wide(const QString &text)
{
    return const_cast<SQLWCHAR *>(text.utf16());
}

SQLPOINTER attribute(qint64 number)
{
    return reinterpret_cast<SQLPOINTER>(number); // NOLINT(performance-no-int-to-ptr): ODBC wants it so
}

DatabaseError::Kind kindOf(const QString &state, int native, const QString &text)
{
    switch (native) {
    case 2601:
    case 2627: return DatabaseError::Duplicate;
    case 1205:
    case 1222: return DatabaseError::Busy;
    case 1101:
    case 1105:
    case 9002: return DatabaseError::DiskFull;
    case 3906: return DatabaseError::ReadOnly;
    }
    if (text.contains(u"UNIQUE constraint"))
        return DatabaseError::Duplicate;
    if (state.startsWith(u"22") || state.startsWith(u"23"))
        return DatabaseError::Refused;
    if (state == u"08S01" || state == u"08003" || state == u"08007")
        return DatabaseError::LinkLost;
    return state.startsWith(u"HYT") ? DatabaseError::TimedOut : DatabaseError::Other;
}

class Handle {
public:
    Handle(SQLSMALLINT type, SQLHANDLE parent) : type_(type)
    {
        if (!SQL_SUCCEEDED(SQLAllocHandle(type, parent, &handle_)))
            throw DatabaseError(DatabaseError::LinkLost, {}, -1, "08S01");
    }
    ~Handle() { SQLFreeHandle(type_, handle_); }
    Q_DISABLE_COPY_MOVE(Handle)

    operator SQLHANDLE() const { return handle_; }

    /// Throws for a failure; false when there is no (more) data.
    bool check(SQLRETURN result) const
    {
        if (SQL_SUCCEEDED(result) || result == SQL_NO_DATA)
            return result != SQL_NO_DATA;
        SQLWCHAR state[6] = {};
        SQLWCHAR message[SQL_MAX_MESSAGE_LENGTH * 2] = {};
        SQLINTEGER native = -1;
        SQLGetDiagRecW(type_, handle_, 1, state, &native, message, std::size(message) - 1, nullptr);
        const QString sqlState = QStringView(state).toString();
        // Newer servers quote the value that was too long, which may be a password.
        const QString text = QStringView(message).toString().section("Truncated value", 0, 0);
        throw DatabaseError(kindOf(sqlState, native, text), text, native, sqlState);
    }

private:
    SQLSMALLINT type_;
    SQLHANDLE handle_ = SQL_NULL_HANDLE;
};

/// A value in the form in which the driver reads it when the statement runs.
class Parameter {
public:
    void bind(const Handle &statement, int position, const QVariant &value)
    {
        const Form form = take(value);
        statement.check(SQLBindParameter(statement, SQLUSMALLINT(position), SQL_PARAM_INPUT, form.cType,
                                         form.sqlType, form.size, form.digits, bytes_.data(), bytes_.size(),
                                         &length_));
    }

private:
    struct Form {
        SQLSMALLINT cType;
        SQLSMALLINT sqlType;
        SQLULEN size = 0;
        SQLSMALLINT digits = 0;
    };

    template <class T>
    void keep(const T *data, qsizetype count)
    {
        bytes_ = QByteArray(reinterpret_cast<const char *>(data), count * qsizetype(sizeof(T)));
        length_ = bytes_.size();
    }

    void keep(const auto &single) { keep(&single, 1); }

    Form take(const QVariant &value)
    {
        switch (varType(value)) {
        case varEmpty:
        case varNull: length_ = SQL_NULL_DATA; return {SQL_C_CHAR, SQL_VARCHAR, 1};
        case varString: return takeText(value.toString());
        case varBytes:
            keep(value.toByteArray().constData(), value.toByteArray().size());
            return {SQL_C_BINARY, SQL_LONGVARBINARY, SQLULEN(std::max<SQLLEN>(length_, 1))};
        case varBoolean:
        case varByte:
        case varSmallint:
        case varInteger:
        case varInt64: keep(value.toLongLong()); return {SQL_C_SBIGINT, SQL_BIGINT};
        case varSingle:
        case varDouble:
            if (!std::isfinite(value.toDouble()))
                break;
            keep(value.toDouble());
            return {SQL_C_DOUBLE, SQL_DOUBLE};
        case varCurrency: {
            const QByteArray digits = value.value<Currency>().toString().toLatin1();
            keep(digits.constData(), digits.size());
            return {SQL_C_CHAR, SQL_DECIMAL, 19, 4};
        }
        case varDate: return takeMoment(valueAs<QDateTime>(value));
        default: break;
        }
        throw DatabaseError(DatabaseError::Refused, value.typeName());
    }

    Form takeText(const QString &text)
    {
        // Parameters of one size share one plan on the server.
        constexpr qsizetype Longest = 8000;
        keep(text.utf16(), text.size());
        return {SQL_C_WCHAR, SQLSMALLINT(text.size() > Longest ? SQL_LONGVARCHAR : SQL_VARCHAR),
                SQLULEN(std::max(text.size(), Longest))};
    }

    Form takeMoment(const QDateTime &moment)
    {
        const QDate date = moment.date();
        const QTime time = moment.time();
        keep(SQL_TIMESTAMP_STRUCT{SQLSMALLINT(date.year()), SQLUSMALLINT(date.month()),
                                  SQLUSMALLINT(date.day()), SQLUSMALLINT(time.hour()),
                                  SQLUSMALLINT(time.minute()), SQLUSMALLINT(time.second()), 0});
        return {SQL_C_TYPE_TIMESTAMP, SQL_TYPE_TIMESTAMP, 23, 3};
    }

    QByteArray bytes_;
    SQLLEN length_ = 0;
};

/// All rows of a result, fetched at once: the server is never kept waiting, and the link is free for the next
/// statement.
class OdbcCursor : public Cursor {
public:
    explicit OdbcCursor(const Handle &statement, const std::function<bool()> &cancelled = {})
    {
        const auto closing = qScopeGuard([&] { SQLFreeStmt(statement, SQL_CLOSE); });
        SQLSMALLINT count = 0;
        // A procedure may report counts of rows before its result.
        while (statement.check(SQLNumResultCols(statement, &count)) && count == 0) {
            if (!statement.check(SQLMoreResults(statement)))
                throw DatabaseError(DatabaseError::Other, "a query must have a result");
        }
        for (SQLUSMALLINT column = 1; column <= count; ++column)
            describe(statement, column);
        while (statement.check(SQLFetch(statement))) {
            if (cancelled && cancelled())
                throw DatabaseError(DatabaseError::Cancelled);
            for (SQLUSMALLINT column = 1; column <= count; ++column)
                cells_ << read(statement, column, types_[column - 1]);
        }
    }

    bool next() override { return ++row_ * columnCount() < cells_.size(); }
    int columnCount() const override { return int(names_.size()); }
    QString name(int column) const override { return names_[column]; }
    ColumnType type(int column) const override { return types_[column]; }
    QVariant value(int column) const override
    {
        return cells_.value(row_ * columnCount() + column, nullValue());
    }

private:
    void describe(const Handle &statement, SQLUSMALLINT column)
    {
        SQLWCHAR name[260] = {};
        SQLWCHAR typeName[130] = {};
        SQLSMALLINT type = 0;
        statement.check(SQLDescribeColW(statement, column, name, std::size(name) - 1, nullptr, &type, nullptr,
                                        nullptr, nullptr));
        statement.check(SQLColAttributeW(statement, column, SQL_DESC_TYPE_NAME, typeName,
                                         sizeof(typeName) - 2, nullptr, nullptr));
        names_ << QStringView(name).toString();
        types_ << (QStringView(typeName).contains(u"money", Qt::CaseInsensitive) ? ColumnType::Money
                                                                                 : typeOf(type));
    }

    static ColumnType typeOf(SQLSMALLINT type)
    {
        switch (type) {
        case SQL_BIT: return ColumnType::Boolean;
        case SQL_TINYINT:
        case SQL_SMALLINT:
        case SQL_INTEGER:
        case SQL_BIGINT: return ColumnType::Integer;
        case SQL_REAL:
        case SQL_FLOAT:
        case SQL_DOUBLE:
        case SQL_DECIMAL:
        case SQL_NUMERIC: return ColumnType::Real;
        case SQL_TYPE_DATE:
        case SQL_TYPE_TIMESTAMP: return ColumnType::DateTime;
        case SQL_BINARY:
        case SQL_VARBINARY:
        case SQL_LONGVARBINARY: return ColumnType::Binary;
        default: return ColumnType::Text;
        }
    }

    static QVariant read(const Handle &statement, SQLUSMALLINT column, ColumnType type)
    {
        const auto fixed = [&]<class T>(SQLSMALLINT cType, T value, auto convert) {
            SQLLEN length = 0;
            statement.check(SQLGetData(statement, column, cType, &value, sizeof(T), &length));
            return length == SQL_NULL_DATA ? nullValue() : QVariant(convert(value));
        };
        switch (type) {
        case ColumnType::Boolean: return fixed(SQL_C_SBIGINT, qint64(), [](qint64 bit) { return bit != 0; });
        case ColumnType::Integer: return fixed(SQL_C_SBIGINT, qint64(), wholeNumber);
        case ColumnType::Real: return fixed(SQL_C_DOUBLE, double(), std::identity());
        case ColumnType::Money:
            return fixed(SQL_C_DOUBLE, double(),
                         [](double v) { return QVariant::fromValue(Currency::fromDouble(v)); });
        case ColumnType::DateTime:
            return fixed(SQL_C_TYPE_TIMESTAMP, SQL_TIMESTAMP_STRUCT(), [](const SQL_TIMESTAMP_STRUCT &t) {
                return QDateTime(QDate(t.year, t.month, t.day), QTime(t.hour, t.minute, t.second), Qt::UTC);
            });
        default: return readInPieces(statement, column, type != ColumnType::Binary);
        }
    }

    static QVariant readInPieces(const Handle &statement, SQLUSMALLINT column, bool isText)
    {
        SQLWCHAR piece[4096];
        const SQLLEN room = sizeof(piece) - (isText ? sizeof(SQLWCHAR) : 0);
        QByteArray bytes;
        SQLLEN left = SQL_NO_TOTAL;
        const auto morePieces = [&] { return left == SQL_NO_TOTAL || left > room; };
        while (morePieces() &&
               statement.check(SQLGetData(statement, column, isText ? SQL_C_WCHAR : SQL_C_BINARY, piece,
                                          sizeof(piece), &left))) {
            if (left == SQL_NULL_DATA)
                return nullValue();
            bytes.append(reinterpret_cast<const char *>(piece), morePieces() ? room : left);
        }
        if (isText)
            return QString(reinterpret_cast<const QChar *>(bytes.constData()), bytes.size() / 2);
        return bytes;
    }

    QStringList names_;
    QList<ColumnType> types_;
    QVariantList cells_;
    qsizetype row_ = -1;
};

struct Link {
    Link()
    {
        environment.check(SQLSetEnvAttr(environment, SQL_ATTR_ODBC_VERSION, attribute(SQL_OV_ODBC3), 0));
        connection.emplace(SQL_HANDLE_DBC, environment);
        SQLSetConnectAttrW(*connection, SQL_ATTR_LOGIN_TIMEOUT, attribute(LoginTime.count()), 0);
    }
    ~Link() { SQLDisconnect(*connection); }
    Q_DISABLE_COPY_MOVE(Link)

    Handle environment{SQL_HANDLE_ENV, SQL_NULL_HANDLE};
    std::optional<Handle> connection;
};

/// The driver waits for ever for a server that accepts the connection and then says nothing. It does so in a
/// thread that can be left behind: whoever ends last, that thread or we, frees the handles.
std::shared_ptr<Link> logIn(const QString &odbcString)
{
    const auto link = std::make_shared<Link>();
    std::promise<SQLRETURN> promise;
    std::future<SQLRETURN> answer = promise.get_future();
    std::thread([link, odbcString, promise = std::move(promise)]() mutable {
        promise.set_value(SQLDriverConnectW(*link->connection, nullptr, wide(odbcString), SQL_NTS, nullptr, 0,
                                            nullptr, SQL_DRIVER_NOPROMPT));
    }).detach();

    const Uninterrupted quiet;
    const ProgressScope progress;
    const auto began = std::chrono::steady_clock::now();
    while (answer.wait_for(Beat) != std::future_status::ready) {
        const auto elapsed = std::chrono::steady_clock::now() - began;
        if (elapsed > LoginTime)
            throw DatabaseError(DatabaseError::TimedOut);
        if (elapsed > TimeBeforeProgress &&
            !progress.show({.text = tr("Connexion au serveur..."), .canCancel = true}))
            throw DatabaseError(DatabaseError::Cancelled);
    }
    link->connection->check(answer.get());
    return link;
}

class OdbcDriver : public Driver {
public:
    OdbcDriver(QString odbcString, const Connection::Limits &limits)
        : odbcString_(std::move(odbcString)), limits_(limits), link_(logIn(odbcString_))
    {
        SQLWCHAR product[128] = {};
        SQLGetInfoW(*link_->connection, SQL_DBMS_NAME, product, sizeof(product) - 2, nullptr);
        isSqlServer_ = QStringView(product).contains(u"SQL Server");
    }

    ~OdbcDriver() override { logOut(); }

    qint64 execute(const QString &sql, const QVariantList &values) override
    {
        return run(sql, values, [](const Handle &statement) {
            SQLLEN count = 0;
            SQLRowCount(statement, &count);
            // A backup reports its progress, and its failure, as further results.
            while (statement.check(SQLMoreResults(statement))) {
            }
            return std::max<qint64>(count, 0);
        });
    }

    std::unique_ptr<Cursor> query(const QString &sql, const QVariantList &values) override
    {
        return run(sql, values, [this](const Handle &statement) {
            return std::make_unique<OdbcCursor>(statement, limits_.cancelled);
        });
    }

    std::unique_ptr<Cursor> snapshot(const QString &sql, const QVariantList &values) override
    {
        return query(sql, values);
    }

    Schema schema() override
    {
        const Handle statement(SQL_HANDLE_STMT, *link_->connection);
        statement.check(
            SQLTablesW(statement, nullptr, 0, nullptr, 0, nullptr, 0, wide("TABLE,VIEW"), SQL_NTS));
        Schema schema;
        for (Rows rows = resultOf(statement); rows.next();) {
            const QString name = rows.text(2);
            if (belongsToEngine(rows.text(1), name))
                continue;
            if (rows.text(3) == u"VIEW")
                schema.views << name;
            else
                schema.tables << Schema::Table{name, columnsOf(name), indexesOf(name)};
        }
        return schema;
    }

    // Transactions are statements and not the driver's manual mode, in which a driver silently begins the
    // next transaction when the server has ended one.

    void begin(int level) override
    {
        const QString save = isSqlServer_ ? "SAVE TRANSACTION " : "SAVEPOINT ";
        execute(level == 1 ? "BEGIN TRANSACTION" : save + savepoint(level), {});
        alive_ = true;
    }

    void commit(int level) override
    {
        if (level > 1)
            return;
        execute("COMMIT TRANSACTION", {});
        alive_ = false;
    }

    void rollback(int level) override
    {
        if (level > 1 && alive_)
            execute((isSqlServer_ ? "ROLLBACK TRANSACTION " : "ROLLBACK TO ") + savepoint(level), {});
        if (level > 1)
            return;
        alive_ = false;
        execute(isSqlServer_ ? "IF @@TRANCOUNT > 0 ROLLBACK TRANSACTION" : "ROLLBACK TRANSACTION", {});
    }

    bool transactionAlive() const override { return alive_; }

private:
    /// The server rolls back what is open.
    void logOut()
    {
        alive_ = false;
        cache_.clear();
        SQLDisconnect(*link_->connection);
    }

    /// Runs a statement and gives its handle to `collect`. One with values is prepared once.
    template <class Collect>
    std::invoke_result_t<Collect, const Handle &> run(const QString &sql, const QVariantList &values,
                                                      Collect collect)
    {
        try {
            std::unique_ptr<Handle> statement(values.isEmpty() ? nullptr : cache_.take(sql));
            if (!statement) {
                statement = std::make_unique<Handle>(SQL_HANDLE_STMT, *link_->connection);
                if (!values.isEmpty())
                    statement->check(SQLPrepareW(*statement, wide(sql), SQL_NTS));
            }
            SQLSetStmtAttrW(*statement, SQL_ATTR_QUERY_TIMEOUT, attribute(limits_.timeout.count()), 0);
            std::vector<Parameter> parameters(size_t(values.size()));
            for (int i = 0; i < values.size(); ++i)
                parameters[size_t(i)].bind(*statement, i + 1, values[i]);
            statement->check(values.isEmpty() ? SQLExecDirectW(*statement, wide(sql), SQL_NTS)
                                              : SQLExecute(*statement));
            auto result = collect(*statement);
            if (!values.isEmpty()) {
                SQLFreeStmt(*statement, SQL_RESET_PARAMS);
                cache_.insert(sql, statement.release());
            }
            return result;
        } catch (const DatabaseError &error) {
            if (error.nativeNumber() == CharacterNotConverted) {
                // The driver has stopped in the middle of its message, and nothing makes it take another.
                logOut();
                link_ = logIn(odbcString_);
                throw DatabaseError(DatabaseError::Refused,
                                    tr("Un texte contient un caractère que le serveur ne connaît pas."),
                                    error.nativeNumber(), error.sqlState());
            }
            alive_ = alive_ && survives(error);
            throw;
        }
    }

    /// Asks the server whether the transaction can still be committed after a failure.
    bool survives(const DatabaseError &error) const
    {
        if (error.kind() == DatabaseError::LinkLost || !isSqlServer_)
            return error.kind() != DatabaseError::LinkLost;
        try {
            const Handle statement(SQL_HANDLE_STMT, *link_->connection);
            statement.check(SQLExecDirectW(statement, wide("SELECT XACT_STATE()"), SQL_NTS));
            Rows state = resultOf(statement);
            return state.next() && state.integer(0) == 1;
        } catch (const DatabaseError &) {
            // The first failure is the one to report; without an answer the transaction counts as lost.
            return false;
        }
    }

    static QString savepoint(int level) { return "level" + QString::number(level); }

    static Rows resultOf(const Handle &statement) { return Rows(std::make_unique<OdbcCursor>(statement)); }

    static bool belongsToEngine(const QString &owner, const QString &table)
    {
        return owner == u"sys" || owner == u"INFORMATION_SCHEMA" || table == u"dtproperties" ||
               table == u"sysdiagrams" || table.startsWith(u"MSreplication_") ||
               table.startsWith(u"MSmerge_");
    }

    // The numbers of the columns below are those that ODBC fixes for its catalogue functions.

    QList<Schema::Column> columnsOf(const QString &table)
    {
        const Handle statement(SQL_HANDLE_STMT, *link_->connection);
        statement.check(SQLColumnsW(statement, nullptr, 0, nullptr, 0, wide(table), SQL_NTS, nullptr, 0));
        QList<Schema::Column> columns;
        for (Rows rows = resultOf(statement); rows.next();) {
            // The name was taken as a pattern.
            if (rows.text(2) != table)
                continue;
            const QString typeName = rows.text(5).section('(', 0, 0).section(' ', 0, 0).toUpper();
            columns << Schema::Column{rows.text(3),
                                      typeName,
                                      int(rows.integer(6)),
                                      int(rows.integer(8)),
                                      rows.integer(10) != SQL_NO_NULLS,
                                      plainDefault(rows.text(12))};
        }
        return columns;
    }

    QList<Schema::Index> indexesOf(const QString &table)
    {
        const Handle statement(SQL_HANDLE_STMT, *link_->connection);
        statement.check(SQLPrimaryKeysW(statement, nullptr, 0, nullptr, 0, wide(table), SQL_NTS));
        Rows key = resultOf(statement);
        const QString keyName = key.next() ? key.text(5) : QString();

        statement.check(SQLStatisticsW(statement, nullptr, 0, nullptr, 0, wide(table), SQL_NTS, SQL_INDEX_ALL,
                                       SQL_QUICK));
        QList<Schema::Index> indexes;
        for (Rows rows = resultOf(statement); rows.next();) {
            const QString name = rows.text(5);
            if (rows.integer(6) == SQL_TABLE_STAT)
                continue;
            if (indexes.isEmpty() || indexes.last().name != name)
                indexes << Schema::Index{name, name == keyName, rows.integer(3) == 0, rows.text(12), {}};
            indexes.last().columns << Schema::IndexColumn{rows.text(8), rows.text(9) == u"D"};
        }
        return indexes;
    }

    const QString odbcString_;
    const Connection::Limits &limits_;
    std::shared_ptr<Link> link_;
    QCache<QString, Handle> cache_{CachedStatements};
    bool isSqlServer_ = false;
    bool alive_ = false;
};

} // namespace

std::unique_ptr<Driver> openOdbc(const ConnectionSettings &settings, const Connection::Limits &limits)
{
    return std::make_unique<OdbcDriver>(settings.odbcString(), limits);
}
