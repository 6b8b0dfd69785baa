#include "platform/database/Connection.h"

#include "platform/Translation.h"
#include "platform/database/ConnectionString.h"
#include "platform/database/Driver.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Value.h"

#include <ranges>

Rows::Rows(std::unique_ptr<Cursor> cursor) : cursor_(std::move(cursor)) {}
Rows::Rows(Rows &&) noexcept = default;
Rows &Rows::operator=(Rows &&) noexcept = default;
Rows::~Rows() = default;

bool Rows::next()
{
    return cursor_->next();
}

int Rows::columnCount() const
{
    return cursor_->columnCount();
}

int Rows::checked(int column) const
{
    CHECK_INVARIANT(column >= 0 && column < columnCount());
    return column;
}

QString Rows::name(int column) const
{
    return cursor_->name(checked(column));
}

QStringList Rows::names() const
{
    QStringList names;
    for (int column = 0; column < columnCount(); ++column)
        names << name(column);
    return names;
}

int Rows::indexOf(QStringView wanted) const
{
    for (int column = 0; column < columnCount(); ++column) {
        if (wanted.compare(name(column), Qt::CaseInsensitive) == 0)
            return column;
    }
    return -1;
}

ColumnType Rows::type(int column) const
{
    return cursor_->type(checked(column));
}

QVariant Rows::value(int column) const
{
    return cursor_->value(checked(column));
}

QVariantList Rows::values() const
{
    const int count = columnCount();
    QVariantList values;
    values.reserve(count);
    for (int column = 0; column < count; ++column)
        values.append(cursor_->value(column));
    return values;
}

bool Rows::isNull(int column) const
{
    return cursor_->isNull(checked(column));
}

bool Rows::boolean(int column) const
{
    return valueAs<bool>(value(column));
}

qint64 Rows::integer(int column) const
{
    return cursor_->integer(checked(column));
}

double Rows::real(int column) const
{
    return valueAs<double>(value(column));
}

Currency Rows::money(int column) const
{
    return valueAs<Currency>(value(column));
}

QString Rows::text(int column) const
{
    return cursor_->text(checked(column));
}

QDateTime Rows::dateTime(int column) const
{
    return cursor_->dateTime(checked(column));
}

Connection::Connection() = default;

Connection::~Connection()
{
    close();
}

/// Names the failure that ended the transaction, which its statement's caller may have passed over.
static DatabaseError lostThrough(const std::optional<DatabaseError> &cause)
{
    if (cause && cause->kind() == DatabaseError::TransactionLost)
        return *cause;
    return DatabaseError(DatabaseError::TransactionLost, cause ? cause->message() : QString());
}

/// The one way to the engine: refuses work in a lost transaction, and notes what fails.
template <class Work>
auto Connection::attempt(const QString &sql, Work work)
{
    const std::optional<DatabaseError> previous = std::exchange(lastError_, std::nullopt);
    try {
        if (!driver_)
            throw DatabaseError(awaitingLink_ ? DatabaseError::LinkLost : DatabaseError::Closed);
        if (inTransaction() && (lost_ || !driver_->transactionAlive()))
            throw lostThrough(previous);
        if (onStatement && !sql.isEmpty())
            onStatement(sql);
        return work(*driver_);
    } catch (const DatabaseError &error) {
        lost_ |= inTransaction() && error.kind() == DatabaseError::LinkLost;
        lastError_ = error;
        throw;
    }
}

void Connection::open(const QString &connectionString)
{
    close();
    connectionString_ = connectionString;
    lastError_.reset();
    try {
        const ConnectionSettings settings(connectionString_);
        const QString provider = settings.value("Provider");
        const bool isServer = provider.compare(ServerProvider, Qt::CaseInsensitive) == 0;
        if (!isServer && provider.compare(FileProvider, Qt::CaseInsensitive) != 0)
            throw DatabaseError(DatabaseError::Other,
                                tr("Ce type de base de données n'est pas pris en charge."));
        engine_ = isServer ? Engine::Server : Engine::File;
        driver_ = isServer ? openOdbc(settings, limits_) : openSqlite(settings, limits_);
    } catch (const DatabaseError &error) {
        lastError_ = error;
        throw;
    }
}

void Connection::close()
{
    while (inTransaction())
        rollback();
    driver_.reset();
    awaitingLink_ = false;
}

void Connection::reopen()
{
    if (inTransaction())
        throw DatabaseError(DatabaseError::TransactionLost);
    const auto note = qScopeGuard([this] { awaitingLink_ = !isOpen(); });
    open(QString(connectionString_));
}

bool Connection::isOpen() const
{
    return driver_ != nullptr;
}

QString Connection::fileName() const
{
    return engine_ == Engine::File ? ConnectionSettings(connectionString_).value("Data Source") : QString();
}

void Connection::setExclusive(bool exclusive)
{
    if (exclusive)
        attempt({}, [](Driver &driver) { driver.setExclusive(true); });
    else if (driver_)
        driver_->setExclusive(false);
}

bool Connection::isExclusive() const
{
    return driver_ && driver_->isExclusive();
}

bool Connection::areOthersIn() const
{
    return driver_ && driver_->areOthersIn();
}

qint64 Connection::execute(const QString &sql, const QVariantList &values)
{
    return attempt(sql, [&](Driver &driver) { return driver.execute(sql, values); });
}

Rows Connection::query(const QString &sql, const QVariantList &values)
{
    return attempt(sql, [&](Driver &driver) { return Rows(driver.query(sql, values)); });
}

Rows Connection::snapshot(const QString &sql, const QVariantList &values)
{
    return attempt(sql, [&](Driver &driver) { return Rows(driver.snapshot(sql, values)); });
}

QVariant Connection::value(const QString &sql, const QVariantList &values)
{
    return attempt(sql, [&](Driver &driver) {
        Rows rows(driver.query(sql, values));
        return rows.next() ? rows.value(0) : nullValue();
    });
}

QList<QVariantList> Connection::rows(const QString &sql, const QVariantList &values)
{
    return attempt(sql, [&](Driver &driver) {
        QList<QVariantList> all;
        for (Rows rows(driver.query(sql, values)); rows.next();)
            all.append(rows.values());
        return all;
    });
}

Schema Connection::schema()
{
    return attempt({}, [](Driver &driver) { return driver.schema(); });
}

void Connection::begin()
{
    attempt(depth() == 0 ? u"BEGIN"_qs : QString(), [this](Driver &driver) { driver.begin(depth() + 1); });
    levels_.emplace_back().quiet = std::make_unique<Uninterrupted>();
}

Connection::Level Connection::closeLevel()
{
    Level level = std::move(levels_.back());
    levels_.pop_back();
    lost_ = lost_ && inTransaction();
    return level;
}

void Connection::commit()
{
    CHECK_INVARIANT(inTransaction());
    try {
        attempt(depth() == 1 ? u"COMMIT"_qs : QString(), [this](Driver &driver) { driver.commit(depth()); });
    } catch (...) {
        rollback();
        throw;
    }

    Level level = closeLevel();
    if (inTransaction()) {
        std::ranges::move(level.afterCommit, std::back_inserter(levels_.back().afterCommit));
        std::ranges::move(level.onRollback, std::back_inserter(levels_.back().onRollback));
    } else {
        level.quiet.reset();
        for (const auto &action : level.afterCommit)
            guarded(action);
    }
}

void Connection::rollback() noexcept
{
    if (!inTransaction())
        return;
    // The caller is about to report the failure that led here, whatever the actions below run.
    const std::optional<DatabaseError> cause = lastError_;
    bool undone = true;
    try {
        if (driver_)
            driver_->rollback(depth());
    } catch (const DatabaseError &) {
        // Work that can't be undone must never be committed: the levels around it fail, and without any the
        // link is given up, which makes the engine undo it.
        undone = false;
        lost_ = true;
    }
    Level level = closeLevel();
    if (!undone && !inTransaction())
        replaceLink();
    for (const auto &action : level.onRollback | std::views::reverse)
        guarded(action);
    if (afterRollback)
        guarded(afterRollback);
    level.quiet.reset();
    lastError_ = cause;
}

void Connection::replaceLink() noexcept
{
    try {
        reopen();
    } catch (const DatabaseError &) {
        // The next statement reports the lost link.
    }
}

void Connection::afterCommit(std::function<void()> action)
{
    if (inTransaction())
        levels_.back().afterCommit.push_back(std::move(action));
    else
        guarded(action);
}

void Connection::onRollback(std::function<void()> action)
{
    if (inTransaction())
        levels_.back().onRollback.push_back(std::move(action));
}

Transaction::Transaction(Connection &connection) : connection_(connection), depth_(connection.depth() + 1)
{
    connection_.begin();
}

Transaction::~Transaction()
{
    rollback();
}

void Transaction::commit()
{
    CHECK_INVARIANT(depth_ > 0 && depth_ == connection_.depth());
    depth_ = 0;
    connection_.commit();
}

void Transaction::rollback() noexcept
{
    const int depth = std::exchange(depth_, 0);
    while (depth > 0 && connection_.depth() >= depth)
        connection_.rollback();
}
