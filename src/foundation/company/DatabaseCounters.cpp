// Counters: rows of Societe that hold the next code to hand out.

#include "foundation/company/Database.h"
#include "foundation/tools/TextTools.h"
#include "platform/values/Value.h"

namespace {

/// A round is lost only when somebody else got a code in it.
constexpr int MostRounds = 100;

QString counterRow(const QString &name)
{
    return name.startsWith("ac") ? name : "ac" + name;
}

QString markOf(const QString &row, const QString &code)
{
    return (row + '=' + code).toUpper();
}

bool sameCode(const QString &a, const QString &b)
{
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

/// False when the row is no longer as it was `read`.
bool replaceCounter(TAppDatabase &database, const QString &row, const QList<QVariantList> &read,
                    const QString &next)
{
    if (!read.isEmpty()) {
        const QVariant &old = read.first().first();
        return isNothing(old)
                   ? database.execute("UPDATE Societe SET soValue=? WHERE soField=? AND soValue IS NULL",
                                      {next, row}) > 0
                   : database.execute("UPDATE Societe SET soValue=? WHERE soField=? AND soValue=?",
                                      {next, row, old}) > 0;
    }
    try {
        database.execute("INSERT INTO Societe (soField, soValue, soUser, soWks) VALUES (?, ?, '', '')",
                         {row, next});
        return true;
    } catch (const DatabaseError &error) {
        if (error.kind() != DatabaseError::Duplicate)
            throw;
        return false;
    }
}

} // namespace

bool TAppDatabase::moveCounter(const QString &row, const CounterMove &move)
{
    bool moved = false;
    const auto tryUntilMoved = [&] {
        for (int round = 0; round < MostRounds; ++round) {
            const auto read = rows("SELECT soValue FROM Societe WHERE soField=?", {row});
            const auto next = move(read.isEmpty() ? QString() : valueAs<QString>(read.first().first()));
            moved = next && replaceCounter(*this, row, read, *next);
            if (moved || !next)
                return;
        }
        throw DatabaseError(DatabaseError::Busy);
    };
    // On a file the transaction spares all rounds but the first; a statement in it is also never repeated
    // after a dropped link, when nobody knows whether it ran.
    return attempt([&] { connection_.inTransaction() ? tryUntilMoved() : transaction(tryUntilMoved); }) &&
           moved;
}

QString TAppDatabase::GetNextCounter(const QString &name, const QString &defaultCode, int step)
{
    CHECK_INVARIANT(step > 0);
    const QString row = counterRow(name);
    QString code;
    const bool moved = moveCounter(row, [&](const QString &current) {
        code = current.isEmpty() ? defaultCode : current;
        QString next = code;
        if (!IncrementNumericSuffix(next, step))
            throw DatabaseError(DatabaseError::Refused, row);
        return next;
    });
    if (!moved)
        return {};

    // After a rollback the code may go to somebody else, from whom a late `ReleaseCounter` must not take it.
    const QString mark = markOf(row, code);
    codesRolledBack_.remove(mark);
    connection_.onRollback([this, mark] { codesRolledBack_.insert(mark); });
    return code;
}

QString TAppDatabase::ReleaseCounter(const QString &name, const QString &code, int step)
{
    const QString row = counterRow(name);
    lastFailed_ = false;
    if (code.isEmpty() || codesRolledBack_.remove(markOf(row, code)))
        return {};

    QString released;
    const bool moved = moveCounter(row, [&](const QString &current) -> std::optional<QString> {
        // Counting down keeps the zeros, so FA1000 gives FA0999; it was FA999 that led there.
        QString following = code;
        if (current.isEmpty() || !IncrementNumericSuffix(following, step) || !sameCode(following, current))
            return std::nullopt;
        released = current;
        if (!DecrementNumericSuffix(released, step) || !sameCode(released, code))
            released = code;
        return released;
    });
    return moved ? released : QString();
}
