// Statements, transactions and the mending of a dropped link.

#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"
#include "platform/database/SessionClaim.h"
#include "platform/messages/Prompts.h"

#include <QRegularExpression>
#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

constexpr TextId StatementFailed{97};
constexpr TextId LinkNotRestored{101};
constexpr TextId SavingStatus{613};

constexpr int MostReconnections = 3;

/// Any text of a statement may be a password.
QString withoutTexts(QString sql)
{
    static const QRegularExpression text("'[^']*(?:''[^']*)*(?:'|$)");
    return sql.replace(text, "'…'");
}

QVariantList boundValues(const QVariantList &values)
{
    QVariantList bound;
    bound.reserve(values.size());
    for (const QVariant &value : values)
        bound << SQLBoundValue(value);
    return bound;
}

} // namespace

void TAppDatabase::run(const QString &sql, const std::function<void()> &work)
{
    const bool repeatable = !connection_.inTransaction();
    for (int reconnections = 0;; ++reconnections) {
        try {
            if (reconnections > 0 || (repeatable && linkIsDown()))
                reconnect();
            if (!sql.isEmpty())
                lastSQL_ = sql;
            work();
            lastFailed_ = false;
            return;
        } catch (const DatabaseError &error) {
            recordFailure(error, sql);
            if (linkIsDown()) {
                if (reconnections > 0)
                    showError(error.message());
                throw;
            }
            if (error.kind() != DatabaseError::LinkLost || !repeatable)
                throw;
            if (reconnections == MostReconnections) {
                showError(LoadText(LinkNotRestored));
                throw;
            }
        }
    }
}

void TAppDatabase::reconnect()
{
    connection_.reopen();
    if (sessionClaim_)
        sessionClaim_->renew();
    // The handler's own statements may lose the link again.
    if (OnReconnected && !announcingReconnection_) {
        const QScopedValueRollback announcing(announcingReconnection_, true);
        guarded([this] { OnReconnected(*this); });
    }
}

bool TAppDatabase::attempt(const std::function<void()> &work, bool raiseOnError)
{
    try {
        work();
        lastFailed_ = false;
        return true;
    } catch (const DatabaseError &error) {
        // A statement that failed has been recorded already, with its text.
        if (!lastFailed_ || LastErrorText() != error.message())
            recordFailure(error);
        if (raiseOnError)
            throw;
        return false;
    }
}

void TAppDatabase::recordFailure(const DatabaseError &error, const QString &sql)
{
    lastFailed_ = true;
    lastError_ = error;
    failedSQL_ = sql;
}

QString TAppDatabase::LastErrorText() const
{
    return lastError_ ? lastError_->message() : QString();
}

void TAppDatabase::ShowLastError()
{
    constexpr int LongestStatement = 500;
    if (lastError_) {
        showError(FormatText(StatementFailed, LastErrorNumber(), LastErrorText(), LastSQLState(),
                             withoutTexts(failedSQL_).left(LongestStatement)));
    }
}

qint64 TAppDatabase::execute(const QString &sql, const QVariantList &values)
{
    rowsAffected_ = 0;
    run(sql, [&] { rowsAffected_ = connection_.execute(sql, values); });
    return rowsAffected_;
}

Rows TAppDatabase::query(const QString &sql, const QVariantList &values)
{
    std::optional<Rows> result;
    run(sql, [&] { result = connection_.query(sql, values); });
    return std::move(*result);
}

QVariant TAppDatabase::value(const QString &sql, const QVariantList &values)
{
    QVariant result;
    run(sql, [&] { result = connection_.value(sql, values); });
    return result;
}

QList<QVariantList> TAppDatabase::rows(const QString &sql, const QVariantList &values)
{
    QList<QVariantList> result;
    run(sql, [&] { result = connection_.rows(sql, values); });
    return result;
}

void TAppDatabase::transaction(const std::function<void()> &work)
{
    std::optional<Transaction> level;
    run({}, [&] { level.emplace(connection_); });
    work();
    run({}, [&] { level->commit(); });
}

bool TAppDatabase::StartTransaction()
{
    return attempt([this] { run({}, [this] { connection_.begin(); }); });
}

bool TAppDatabase::Commit()
{
    return !connection_.inTransaction() || attempt([this] { run({}, [this] { connection_.commit(); }); });
}

bool TAppDatabase::Rollback()
{
    const bool wasOpen = connection_.inTransaction();
    connection_.rollback();
    return wasOpen;
}

bool TAppDatabase::ExecSQL(const QString &sql, const QVariantList &values, bool raiseOnError,
                           std::chrono::seconds timeOut)
{
    const auto restore =
        qScopeGuard([this, usual = connection_.timeout()] { connection_.setTimeout(usual); });
    connection_.setTimeout(timeOut);
    return attempt([&] { execute(sql, values); }, raiseOnError);
}

bool TAppDatabase::ExecSQLList(const QStringList &statements, bool raiseOnError, bool doSteps)
{
    const auto idle = qScopeGuard([this] {
        stepIndex_ = -1;
        stepCount_ = 0;
        ShowDatabaseStatus({});
    });
    stepIndex_ = 1;
    stepCount_ = int(statements.size());

    const auto runAll = [&] {
        for (const QString &statement : statements) {
            if (statement.trimmed().isEmpty())
                continue;
            if (doSteps)
                DoStep();
            execute(statement);
            ShowDatabaseStatus(FormatText(SavingStatus, progressBar(stepIndex_, stepCount_)));
            ++stepIndex_;
        }
    };
    return attempt([&] { transaction(runAll); }, raiseOnError);
}

void TAppDatabase::DoStep()
{
    if (OnStep)
        OnStep(*this);
}

QVariant TAppDatabase::SelectValue(const QString &sql, const QVariantList &values)
{
    QVariant result = nullValue();
    attempt([&] { result = value(sql, values); });
    return result;
}

int TAppDatabase::SelectInteger(const QString &sql, const QVariantList &values)
{
    const QVariant result = SelectValue(sql, values);
    const VarType type = varType(result);
    const bool isInteger = type == varInteger || type == varInt64 || type == varSmallint || type == varByte;
    return isInteger ? convertValue<int>(result).value_or(0) : 0;
}

QString TAppDatabase::SelectString(const QString &sql, const QVariantList &values)
{
    const QVariant result = SelectValue(sql, values);
    return varType(result) == varString ? valueAs<QString>(result) : QString();
}

bool TAppDatabase::SelectBoolean(const QString &sql, const QVariantList &values)
{
    const QVariant result = SelectValue(sql, values);
    return varType(result) == varBoolean && valueAs<bool>(result);
}

QList<QVariantList> TAppDatabase::SelectRows(const QString &sql, const QVariantList &values)
{
    QList<QVariantList> result;
    attempt([&] { result = rows(sql, values); });
    return result;
}

bool TAppDatabase::LoadObjectFields(const FieldSetter &setField, const QString &sql,
                                    const QVariantList &values)
{
    QStringList names;
    QVariantList row;
    const auto readFirstRow = [&] {
        if (Rows found = connection_.query(sql, values); found.next()) {
            names = found.names();
            row = found.values();
        }
    };
    attempt([&] { run(sql, readFirstRow); });
    for (qsizetype column = 0; column < row.size(); ++column)
        setField(names[column], row[column]);
    return !row.isEmpty();
}

bool TAppDatabase::InsertRecord(const QString &table, const QStringList &fields, const QVariantList &values,
                                bool raiseOnError)
{
    return ExecSQL(GetSQLInsert(table, fields, values), {}, raiseOnError);
}

bool TAppDatabase::UpdateRecords(const QString &table, const QStringList &fields, const QVariantList &values,
                                 const QString &where, bool raiseOnError)
{
    return ExecSQL(GetSQLUpdate(table, fields, values, where), {}, raiseOnError);
}

bool TAppDatabase::DeleteRecords(const QString &table, const QString &where, bool raiseOnError)
{
    return ExecSQL(GetSQLDelete(table, where), {}, raiseOnError);
}

bool TAppDatabase::DoSQLUpdateInsert(const QString &table, const QStringList &fields,
                                     const QVariantList &values, const QStringList &keyFields,
                                     const QVariantList &keyValues, const QList<bool> &increments)
{
    if (keyFields.size() != keyValues.size())
        throw Error("DoSQLUpdateInsert : FieldKeys count differs from ValuesKeys");
    if (InsertRecord(table, fields + keyFields, values + keyValues))
        return true;
    // Only a row that is there already can be updated instead; any other failure stays one.
    if (lastError_->kind() != DatabaseError::Duplicate && lastError_->kind() != DatabaseError::Refused)
        return false;

    QStringList assignments;
    for (qsizetype i = 0; i < fields.size(); ++i)
        assignments << (increments.value(i) ? QString("%1=%1+?") : QString("%1=?")).arg(fields[i]);
    const QString update = QString("UPDATE %1 SET %2 WHERE (%3=?)")
                               .arg(table, assignments.join(", "), keyFields.join("=? AND "));
    if (!ExecSQL(update, boundValues(values + keyValues)))
        return false;
    lastFailed_ = rowsAffected_ == 0;
    return !lastFailed_;
}
