// The connector's comparison of the two dictionaries, and the script that it writes.

#include "foundation/dictionary/EngineConnector.h"
#include "foundation/dictionary/ValueKinds.h"
#include "foundation/tools/SqlText.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <cmath>

namespace {

std::optional<bool> booleanOf(const QString &text)
{
    const QString upper = text.toUpper();
    if (upper == u"0" || upper == u"FALSE" || upper == u"F")
        return false;
    if (upper == u"1" || upper == u"-1" || upper == u"TRUE" || upper == u"T")
        return true;
    return std::nullopt;
}

/// The literal that a default stands for in a column of `type`, the same for all its spellings; none when it
/// isn't a value of that type.
std::optional<QString> literalOf(const QString &text, TroDicoDataType type)
{
    if (type == dtBoolean) {
        const std::optional<bool> flag = booleanOf(text);
        return flag ? std::optional(SQLBoolToStr(*flag)) : std::nullopt;
    }
    if (isNumeric(type)) {
        if (bool whole = false; text.toLongLong(&whole), whole)
            return SQLIntToStr(text.toLongLong());
        const std::optional<double> number = convertValue<double>(text);
        return number && std::isfinite(*number) ? std::optional(generalFloatText(*number)) : std::nullopt;
    }
    if (valueKindOf(type) == ValueKind::Date) {
        const std::optional<QDateTime> moment = convertValue<QDateTime>(text);
        return moment ? std::optional(SQLDateTimeToStr(*moment)) : std::nullopt;
    }
    return SQLTextLiteral(text);
}

/// Whether the columns of `other` come first in it, so that it finds whatever the other finds.
bool beginsLike(const TroDicoIndex &index, const TroDicoIndex &other)
{
    const auto isSame = [](const TroDicoIndexColumn *a, const TroDicoIndexColumn *b) {
        return sameText(a->Name(), b->Name()) && a->SortOrder() == b->SortOrder();
    };
    const auto &wanted = other.Columns();
    return wanted.Count() <= index.Columns().Count() &&
           std::equal(wanted.begin(), wanted.end(), index.Columns().begin(), isSame);
}

/// What fills a column that allows no Null and has no default; empty for a type without such a value.
QString zeroOf(TroDicoDataType type)
{
    if (isNumeric(type) || type == dtBoolean)
        return "0";
    return type == dtChar || type == dtGUID || type == dtVarChar || type == dtLongVarChar ? "''" : "";
}

/// A file keeps Null out of a Boolean by itself; a server has to be given a default.
bool isServersBoolean(const TroCustomDicoConnectorADO &connector, const TroDicoColumn &column)
{
    return column.DataType() == dtBoolean && connector.IsSQLServer();
}

bool defaultsDiffer(const TroDicoColumn &wanted, const TroDicoColumn &found)
{
    const TroDicoDataType type = wanted.DataType();
    // Where Null can't be stored the database gets the type's zero although nothing is declared.
    const auto meaning = [&](const QString &text) {
        if (text.isEmpty())
            return found.Nullable() ? QString() : zeroOf(type);
        return literalOf(text, type).value_or(text);
    };
    const bool isFalseUnlessDeclared = type == dtBoolean && wanted.DefaultExpression().isEmpty();
    return !sameText(meaning(isFalseUnlessDeclared ? zeroOf(type) : wanted.DefaultExpression()),
                     meaning(found.DefaultExpression()));
}

QString described(const QString &comment, const QString &description)
{
    return description.isEmpty() ? comment : comment + " (" + description.simplified() + ')';
}

/// The lines between the brackets of a statement.
QStringList indented(QStringList items)
{
    for (qsizetype i = 0; i < items.size(); ++i)
        items[i] = "   " + items[i] + (i + 1 < items.size() ? "," : "");
    return items;
}

template <class Collection>
auto lastToFirst(const Collection &collection)
{
    QList items(collection.begin(), collection.end());
    std::ranges::reverse(items);
    return items;
}

Error missingColumn(const QString &builder, const QString &table, const QString &column)
{
    return Error(builder + " : Table " + table + " or Column " + column + " does not exists");
}

} // namespace

QString TroCustomDicoConnectorADO::QuoteName(const QString &name) const
{
    const UseSQLDialect ours(dialect());
    return SQLQuotedName(name);
}

QStringList TroCustomDicoConnectorADO::statement(const QString &comment, const QStringList &lines) const
{
    return QStringList{"-- " + comment} + lines + QStringList{ExecMarker()};
}

QString TroCustomDicoConnectorADO::GetColumnDesc(const TroDicoColumn &column) const
{
    const TroDicoConnType *type = FindProviderType(column.DataType());
    if (!type)
        throw Error("GetColumnDesc : Type not found");
    const QString name = type->Name;
    switch (column.DataType()) {
    case dtBinary:
    case dtChar:
    case dtVarChar: return name + '(' + QString::number(column.Size()) + ')';
    case dtCurrency:
    case dtDecimal:
    case dtNumeric:
        return type->FixedPrecScale
                   ? name
                   : QString("%1(%2,%3)").arg(name).arg(column.Size()).arg(column.Precision());
    default: return name;
    }
}

QString TroCustomDicoConnectorADO::GetDefaultValueSQL(const TroDicoColumn &column) const
{
    if (column.DefaultExpression().isEmpty())
        return zeroOf(column.DataType());
    const UseSQLDialect ours(dialect());
    const std::optional<QString> literal = literalOf(column.DefaultExpression(), column.DataType());
    if (!literal) {
        throw Error(Format(tr("La valeur par défaut « %s » ne convient pas au champ %s."),
                           column.DefaultExpression(), column.Name()));
    }
    return *literal;
}

/// The default that a new or altered column is given; empty when it needs none or none can be written.
QString TroCustomDicoConnectorADO::defaultClause(const TroDicoColumn &column) const
{
    const bool needed =
        !column.DefaultExpression().isEmpty() || !column.Nullable() || isServersBoolean(*this, column);
    const QString value = needed ? GetDefaultValueSQL(column) : QString();
    return value.isEmpty() ? value : " DEFAULT " + value;
}

bool TroCustomDicoConnectorADO::storedAlike(const TroDicoColumn &wanted, const TroDicoColumn &found) const
{
    // A server's texts of more than 256 characters are read back as long ones.
    const bool wideText = wanted.DataType() == dtVarChar && found.DataType() == dtLongVarChar &&
                          found.Size() > 256 && found.Size() <= 8000;
    return wideText || FindProviderType(wanted.DataType()) == FindProviderType(found.DataType());
}

bool TroCustomDicoConnectorADO::nullabilityDiffers(const TroDicoColumn &wanted,
                                                   const TroDicoColumn &found) const
{
    const TroDicoConnType *type = FindProviderType(found.DataType());
    return wanted.Nullable() != found.Nullable() && (!type || type->Nullable);
}

bool TroCustomDicoConnectorADO::ColumnDiffers(const QString &table, const QString &column) const
{
    const TroDicoColumn *wanted = declared().FindColumn(table, column);
    const TroDicoColumn *found = live().FindColumn(table, column);
    if (!wanted || !found)
        return true;
    return !storedAlike(*wanted, *found) ||
           (wanted->DataType() == dtVarChar && wanted->Size() != found->Size()) ||
           nullabilityDiffers(*wanted, *found) || defaultsDiffer(*wanted, *found);
}

bool TroCustomDicoConnectorADO::IndexDiffers(const QString &table, const QString &index) const
{
    const auto indexIn = [&](const TroCustomDictionary &dictionary) {
        const TroDicoTable *owner = dictionary.FindTable(table);
        return owner ? owner->IndexByName(index) : nullptr;
    };
    const TroDicoIndex *wanted = indexIn(declared());
    const TroDicoIndex *found = indexIn(live());
    if (!wanted || !found || wanted->Primary() != found->Primary() || wanted->Unique() != found->Unique() ||
        wanted->Filter() != found->Filter() || wanted->Columns().Count() != found->Columns().Count())
        return true;
    return std::ranges::any_of(wanted->Columns(), [&](const TroDicoIndexColumn *column) {
        const TroDicoIndexColumn *twin = found->ColumnByName(column->Name());
        // A constraint is written without the order of its columns.
        return !twin || (twin->SortOrder() != column->SortOrder() && !wanted->Unique()) ||
               ColumnDiffers(table, column->Name());
    });
}

QStringList TroCustomDicoConnectorADO::BuildCreateTable(const QString &name) const
{
    const TroDicoTable *table = declared().FindTable(name);
    if (!table)
        throw Error("Table " + name + " not found");
    if (table->Columns().Count() == 0)
        throw Error("Table " + name + " has no column");

    QStringList columns;
    for (const TroDicoColumn *column : table->Columns()) {
        const bool hasDefault = !column->DefaultExpression().isEmpty() || isServersBoolean(*this, *column);
        columns << QuoteName(column->Name()) + ' ' + GetColumnDesc(*column) +
                       (hasDefault ? defaultClause(*column) : QString()) +
                       (column->Nullable() ? "" : " NOT NULL");
    }
    return statement(described("Creation of table " + name, table->Description()),
                     QStringList{"CREATE TABLE " + QuoteName(name) + " ("} << indented(columns) << ")") +
           BuildCreateIndexes(name);
}

QStringList TroCustomDicoConnectorADO::BuildCreateIndexes(const QString &name) const
{
    const TroDicoTable *table = declared().FindTable(name);
    if (!table)
        throw Error("BuildCreateIndex : Table " + name + " does not exists");
    QStringList script;
    for (const TroDicoIndex *index : table->Indexes())
        script += BuildCreateIndex(name, index->Name());
    return script;
}

QStringList TroCustomDicoConnectorADO::BuildCreateIndex(const QString &table, const QString &name) const
{
    const TroDicoTable *owner = declared().FindTable(table);
    const TroDicoIndex *index = owner ? owner->IndexByName(name) : nullptr;
    if (!index)
        return {};

    QStringList columns;
    for (const TroDicoIndexColumn *column : index->Columns())
        columns << QuoteName(column->Name()) +
                       (column->SortOrder() == TroDicoSortOrder::soDescending && !index->Unique() ? " DESC"
                                                                                                  : "");
    const QString head = index->Unique()
                             ? "ALTER TABLE " + QuoteName(table) + " ADD CONSTRAINT " + QuoteName(name) +
                                   (index->Primary() ? " PRIMARY KEY (" : " UNIQUE (")
                             : "CREATE INDEX " + QuoteName(name) + " ON " + QuoteName(table) + " (";
    return statement(
        described((index->Primary() ? "Create index " : "Add contraint ") + name, index->Description()),
        QStringList{head} << indented(columns) << ")");
}

QStringList TroCustomDicoConnectorADO::BuildAddColumn(const QString &table, const QString &name) const
{
    const TroDicoColumn *column = declared().FindColumn(table, name);
    if (!column)
        throw missingColumn("BuildAddColumn", table, name);
    return addColumn(table, name, *column);
}

QStringList TroCustomDicoConnectorADO::addColumn(const QString &table, const QString &name,
                                                 const TroDicoColumn &column) const
{
    const QString path = table + '.' + name;
    const QString alter = "ALTER TABLE " + QuoteName(table);
    const QString definition = QuoteName(name) + ' ' + GetColumnDesc(column);
    const QString byDefault = defaultClause(column);

    QStringList script = statement(described("Adding column " + path, column.Description()),
                                   {alter + " ADD " + definition + byDefault});
    if (!byDefault.isEmpty()) {
        script += statement(
            "Updating the new column to the default value before the adding Not Null " + path,
            {"UPDATE " + QuoteName(table) + " SET " + QuoteName(name) + '=' + GetDefaultValueSQL(column)});
    }
    if (column.Nullable())
        return script;
    return script + (IsSQLServer() ? statement("Adding Not Null " + path,
                                               {alter + " ALTER COLUMN " + definition + " NOT NULL"})
                                   : alterColumn(table, name, column));
}

QStringList TroCustomDicoConnectorADO::BuildAlterColumn(const QString &table, const QString &name) const
{
    const TroDicoColumn *column = declared().FindColumn(table, name);
    if (!column)
        throw missingColumn("BuildAlterColumn", table, name);
    return alterColumn(table, name, *column);
}

QStringList TroCustomDicoConnectorADO::alterColumn(const QString &table, const QString &name,
                                                   const TroDicoColumn &column) const
{
    const QString path = table + '.' + name;
    const QString alter = "ALTER TABLE " + QuoteName(table);
    const QString byDefault = defaultClause(column);

    QStringList script = BuildDropDefaultConstraint(table, name);
    if (isServersBoolean(*this, column)) {
        script +=
            statement("Replacing Null " + path, {"UPDATE " + QuoteName(table) + " SET " + QuoteName(name) +
                                                 "=0 WHERE " + QuoteName(name) + " IS NULL"});
    }
    script += statement(described("Altering column " + path, column.Description()),
                        {alter + " ALTER COLUMN " + QuoteName(name) + ' ' + GetColumnDesc(column) +
                         (IsSQLServer() ? QString() : byDefault) + (column.Nullable() ? "" : " NOT NULL")});
    if (IsSQLServer() && !byDefault.isEmpty()) {
        const QString constraint = QuoteName("DF__" + table + "__" + name + "__Vel");
        script += statement("Add constraint " + path, {alter + " ADD CONSTRAINT " + constraint + byDefault +
                                                       " FOR " + QuoteName(name)});
    }
    return script;
}

QStringList TroCustomDicoConnectorADO::BuildDropDefaultConstraint(const QString &table,
                                                                  const QString &column) const
{
    const QString constraint = IsSQLServer() ? defaultConstraintName(table, column) : QString();
    if (constraint.isEmpty())
        return {};
    return statement("Drop constraint " + table + '.' + column + ' ' + constraint,
                     {"ALTER TABLE " + QuoteName(table) + " DROP CONSTRAINT " + QuoteName(constraint)});
}

QStringList TroCustomDicoConnectorADO::BuildDropColumn(const QString &table, const QString &column) const
{
    if (!declared().FindTable(table))
        throw Error("BuildDropColumn : Table " + table + " does not exists");
    return BuildDropDefaultConstraint(table, column) +
           statement("Dropping column " + column,
                     {"ALTER TABLE " + QuoteName(table) + " DROP COLUMN " + QuoteName(column)});
}

QStringList TroCustomDicoConnectorADO::BuildDropIndex(const QString &table, const QString &index,
                                                      bool isConstraint) const
{
    const QString sql = isConstraint
                            ? "ALTER TABLE " + QuoteName(table) + " DROP CONSTRAINT " + QuoteName(index)
                        : IsSQLServer() ? "DROP INDEX " + QuoteName(table) + '.' + QuoteName(index)
                                        : "DROP INDEX " + QuoteName(index) + " ON " + QuoteName(table);
    return statement("Dropping index " + index, {sql});
}

QStringList TroCustomDicoConnectorADO::BuildDropTable(const QString &table) const
{
    return statement("Dropping table " + table, {"DROP TABLE " + QuoteName(table)});
}

QStringList TroCustomDicoConnectorADO::RebuildColumnForNullableChange(const QString &table,
                                                                      const TroDicoColumn &column) const
{
    const QString &name = column.Name();
    const QString temporary = name + "µ§";
    const auto copy = [&](const QString &from, const QString &to) {
        return "UPDATE " + QuoteName(table) + " SET " + QuoteName(to) + '=' + QuoteName(from) +
               (column.Nullable() ? QString() : " WHERE " + QuoteName(from) + " IS NOT NULL");
    };
    // A column without a default can't be filled before the values arrive, but needs no second one either.
    if (!column.Nullable() && defaultClause(column).isEmpty())
        return alterColumn(table, name, column);

    return QStringList{"-- Nullable change, create a temp column " + table + '.' + temporary}
           << addColumn(table, temporary, column)
           << statement("Copy old column info to the temp column " + table + '.' + temporary,
                        {copy(name, temporary)})
           << BuildDropColumn(table, name) << addColumn(table, name, column)
           << statement("Copy old column info to the new column " + table + '.' + name,
                        {copy(temporary, name)})
           << "-- delete old temp column " + table + '.' + name << BuildDropColumn(table, temporary);
}

bool TroCustomDicoConnectorADO::mustDropIndex(const QString &table, const TroDicoIndex &liveIndex) const
{
    const TroDicoIndexes &declaredIndexes = declared().FindTable(table)->Indexes();
    if (!liveIndex.isSpeedIndex() || declaredIndexes.Find(liveIndex.Name()))
        return IndexDiffers(table, liveIndex.Name());
    // Somebody's own speed index stays, unless a declared one does its work too, or it is in the way of a
    // change to one of its columns.
    const auto doesItsWork = [&](const TroDicoIndex *index) { return beginsLike(*index, liveIndex); };
    return std::ranges::any_of(declaredIndexes, doesItsWork) ||
           std::ranges::any_of(liveIndex.Columns(), [&](const TroDicoIndexColumn *column) {
               return ColumnDiffers(table, column->Name());
           });
}

QStringList TroCustomDicoConnectorADO::dropsFor(TroDicoTable &liveTable, UpdateMode mode)
{
    const QString &name = liveTable.Name();
    TroDicoTable *table = declared().FindTable(name);
    if (!table && !declared().IsUserTableName(name))
        return BuildDropTable(name);
    if (!table) {
        declared().Tables().Add(name)->Assign(liveTable);
        return {};
    }

    // First, so that an index over a column that stays is not taken for changed.
    for (const TroDicoColumn *found : liveTable.Columns()) {
        if (mode == umKeepUserColumns && declared().IsUserColumnName(found->Name()) &&
            !table->ColumnByName(found->Name()))
            table->Columns().Add(found->Name())->Assign(*found);
    }

    QStringList script;
    for (const TroDicoIndex *index : lastToFirst(liveTable.Indexes())) {
        if (mustDropIndex(name, *index))
            script += BuildDropIndex(name, index->Name(), index->Unique());
    }
    for (const TroDicoColumn *found : lastToFirst(liveTable.Columns())) {
        const TroDicoColumn *wanted = table->ColumnByName(found->Name());
        const bool renewed = wanted && mode == umApplyUserColumns && wanted->IsUserColumn() &&
                             (!storedAlike(*wanted, *found) ||
                              RenewedColumns.contains(name + '.' + found->Name(), Qt::CaseInsensitive));
        if (!wanted || renewed)
            script += BuildDropColumn(name, found->Name());
        if (renewed)
            liveTable.Columns().Delete(found->Index());
    }
    return script;
}

QStringList TroCustomDicoConnectorADO::changesFor(const TroDicoTable &table) const
{
    const QString &name = table.Name();
    const TroDicoTable *liveTable = live().FindTable(name);
    if (!liveTable)
        return BuildCreateTable(name);

    QStringList script;
    for (const TroDicoColumn *column : table.Columns()) {
        const TroDicoColumn *found = liveTable->ColumnByName(column->Name());
        if (!found)
            script += BuildAddColumn(name, column->Name());
        else if (nullabilityDiffers(*column, *found) && !IsSQLServer())
            script += RebuildColumnForNullableChange(name, *column);
        else if (ColumnDiffers(name, column->Name()))
            script += BuildAlterColumn(name, column->Name());
    }
    for (const TroDicoIndex *index : table.Indexes()) {
        if (IndexDiffers(name, index->Name()))
            script += BuildCreateIndex(name, index->Name());
    }
    return script;
}

QStringList TroCustomDicoConnectorADO::BuildUpdateScript(UpdateMode mode)
{
    CheckDictionary();
    if (live().IsEmpty())
        SyncDatabaseDictionary();

    QStringList script;
    for (TroDicoTable *liveTable : lastToFirst(live().Tables()))
        script += dropsFor(*liveTable, mode);
    for (const TroDicoTable *table : declared().Tables())
        script += changesFor(*table);
    return script;
}
