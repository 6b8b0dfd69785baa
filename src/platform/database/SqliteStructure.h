#pragma once

#include "platform/database/SqlTokens.h"
#include "platform/database/StoredSchema.h"

class SqliteFile;

/// The structure of a company file: how declarations are stored, changed and read back.
///
/// A column gets the rules of its type when it is declared: a text ignores case and keeps to its length,
/// money to its range, a moment to its 19 characters, and a Boolean is never Null (that becomes its default,
/// or false). An index is stored as "table.index", because its name need only be unique within its table.
/// None of this takes anything that other SQLite tools lack.

/// Runs CREATE TABLE, CREATE INDEX, DROP INDEX … ON … and ALTER TABLE with ADD, ALTER COLUMN or DROP
/// CONSTRAINT, whole or not at all. False for any other statement, which SQLite understands as it is.
bool changeStructure(SqliteFile &file, SqlTokens statement);

Schema readStructure(SqliteFile &file);

/// What a column of a declared type holds.
ColumnType columnTypeOf(const QString &declaredType);
