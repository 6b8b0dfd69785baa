// Copying one company into another.

#include "foundation/company/Database.h"
#include "foundation/dictionary/FrameworkSchema.h"
#include "foundation/dictionary/SchemaConnector.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/tools/SqlText.h"
#include "platform/messages/Prompts.h"

#include <QScopeGuard>

namespace {

constexpr TextId UpdatingStructure{668};
constexpr TextId Emptying{670};
constexpr TextId CopyingRows{24800};

/// A lock row belongs to a running program, not to the company.
QList<const TroDicoTable *> tablesOfData(const TAppDictionary &dictionary)
{
    QList<const TroDicoTable *> tables;
    for (const TroDicoTable *table : dictionary.Tables()) {
        if (!roClasses::sameName(table->Name(), u"AppLock"))
            tables << table;
    }
    return tables;
}

/// Throws `EAbort` when `onRow` cancels.
void copyTable(const TroDicoTable &table, TAppDatabase &source, TAppDatabase &target,
               const TAppDatabase::CopyRowHandler &onRow)
{
    const QString name = SQLQuotedName(table.Name());
    QStringList columns;
    for (const QString &column : table.Columns().GetNames())
        columns << SQLQuotedName(column);
    const QString insert = QString("INSERT INTO %1 (%2) VALUES (%3)")
                               .arg(name, columns.join(", "), QStringList(columns.size(), "?").join(", "));

    const int total = valueAs<int>(source.value("SELECT COUNT(*) FROM " + name));
    Rows rows = source.query(QString("SELECT %1 FROM %2").arg(columns.join(", "), name));
    for (int row = 1; rows.next(); ++row) {
        target.execute(insert, rows.values());
        if (onRow && !onRow(table.Name(), row, total))
            throw EAbort();
    }
}

/// While the result lives nobody can save into a file, so that all its tables are read at one moment.
std::optional<Rows> holdStill(TAppDatabase &database)
{
    if (database.GetConnection().engine() != Connection::Engine::File)
        return std::nullopt;
    Rows unfinishedRead = database.query("SELECT aiVersion FROM AppInfo");
    unfinishedRead.next();
    return unfinishedRead;
}

} // namespace

bool TAppDatabase::EmptyAllTables()
{
    const auto emptyAll = [this] {
        for (const TroDicoTable *table : tablesOfData(GetDictionary()))
            execute(GetSQLDelete(SQLQuotedName(table->Name())));
    };
    return attempt([&] { transaction(emptyAll); });
}

bool TAppDatabase::takeUserObjectsOf(TAppDatabase &source)
{
    GetDictionary().RemoveUserObjects();
    GetDictionary().MergeUserObjects(source.GetDictionary());
    return attempt([this] {
        GetConnector().SyncDatabaseDictionary();
        GetConnector().UpdateDatabase(umApplyUserColumns);
    });
}

bool TAppDatabase::CopyDatabase(TAppDatabase &source, const CopyRowHandler &onRow,
                                const CopyProgressHandler &onProgress)
{
    CHECK_INVARIANT(&source != this && source.GetConnected());
    TextId step{};
    const auto report = [&](bool active, bool failed) {
        if (onProgress)
            onProgress(LoadText(step), active, failed);
    };
    const auto perform = [&](TextId next, const std::function<bool()> &work) {
        step = next;
        report(true, false);
        if (!work())
            throw *lastError_;
        report(false, false);
    };

    // The user columns change in the transaction of the rows, and once the tables are empty: no value can be
    // lost to them, nor stand in their way.
    const auto refill = [&] {
        const std::optional<Rows> stillness = holdStill(source);
        perform(Emptying, [this] { return EmptyAllTables(); });
        perform(UpdatingStructure, [&] { return takeUserObjectsOf(source); });
        step = CopyingRows;
        for (const TroDicoTable *table : tablesOfData(GetDictionary()))
            copyTable(*table, source, *this, onRow);
        if (!clearSessionFlags(everybody))
            throw *lastError_;
    };
    // However it ends, the dictionary follows what the database then holds.
    const auto followDatabase = qScopeGuard([this] {
        GetDictionary().RemoveUserObjects();
        guarded([this] { readStructure(); });
    });
    step = Emptying;
    try {
        transaction(refill);
        return true;
    } catch (const EAbort &) {
        return false;
    } catch (const Error &error) {
        report(false, true);
        const auto *failure = dynamic_cast<const DatabaseError *>(&error);
        if (!failure || failure->kind() != DatabaseError::Cancelled)
            showError(error.message());
        return false;
    }
}
