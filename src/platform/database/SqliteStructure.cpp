#include "platform/database/SqliteStructure.h"

#include "platform/database/FileDialect.h"
#include "platform/database/SqliteFile.h"
#include "platform/values/Collation.h"

#include <QRegularExpression>

namespace {

/// Stands for the name of a primary key that was declared without one.
constexpr QLatin1String UnnamedKey("PrimaryKey");

QString quoted(const QString &name)
{
    return sqlQuoted(name, '"');
}

DatabaseError missing(const char *what, const QString &name)
{
    return DatabaseError(DatabaseError::Other, QString("no such %1: %2").arg(what, name));
}

/// Takes tokens from the front of a statement.
class Reader {
public:
    explicit Reader(SqlTokens tokens) : rest_(tokens) {}

    /// Takes these words if they come next.
    bool take(std::initializer_list<QStringView> words)
    {
        const auto same = [](QStringView word, const SqlToken &token) { return token.is(word); };
        if (words.size() > rest_.size() || !std::equal(words.begin(), words.end(), rest_.begin(), same))
            return false;
        rest_ = rest_.subspan(words.size());
        return true;
    }

    QString name()
    {
        if (rest_.empty())
            throw DatabaseError(DatabaseError::Other, "incomplete statement");
        return std::exchange(rest_, rest_.subspan(1)).front().unquoted();
    }

    /// The items between the brackets that come next; none when no bracket does.
    QList<SqlTokens> list()
    {
        const size_t end = rest_.empty() || !rest_.front().is('(') ? rest_.size() : closingBracket(rest_, 0);
        if (end == rest_.size())
            return {};
        QList<SqlTokens> items;
        for (size_t start = 1, at = 1; at <= end; ++at) {
            if (rest_[at].is('(')) {
                at = closingBracket(rest_, at);
            } else if (at == end || rest_[at].is(',')) {
                items << rest_.subspan(start, at - start);
                start = at + 1;
            }
        }
        rest_ = rest_.subspan(end + 1);
        return items;
    }

    SqlTokens rest() const { return rest_; }

private:
    SqlTokens rest_;
};

struct DeclaredType {
    QString name;
    int size = 0;
    int scale = 0;
};

DeclaredType parseType(const QString &declared)
{
    static const QRegularExpression pattern(R"(^(\w*)[^(]*(?:\(\s*(\d+)\s*(?:,\s*(\d+))?)?)");
    const QRegularExpressionMatch match = pattern.match(declared);
    return {match.captured(1).toUpper(), match.captured(2).toInt(), match.captured(3).toInt()};
}

bool isConstraint(SqlTokens item)
{
    const auto begins = [item](QStringView word) { return !item.empty() && item.front().is(word); };
    return begins(u"CONSTRAINT") || begins(u"PRIMARY") || begins(u"UNIQUE") || begins(u"CHECK") ||
           begins(u"FOREIGN");
}

QString translated(SqlTokens tokens)
{
    return tokens.empty() ? QString() : ' ' + translateFileDialect(tokens).sql;
}

/// A column as it is declared to SQLite.
QString storedColumn(SqlTokens definition)
{
    Reader reader(definition);
    const QString name = quoted(reader.name());
    const SqlTokens afterName = reader.rest();
    if (afterName.empty())
        return name;
    reader.name();
    reader.list();
    QString type = textOf(afterName.first(afterName.size() - reader.rest().size())).toString();
    const DeclaredType declared = parseType(type);

    QString rules;
    switch (columnTypeOf(type)) {
    case ColumnType::Text:
        rules = " COLLATE NOCASE";
        if (declared.size > 0)
            rules += " CHECK (length(" + name + ") <= " + QString::number(declared.size) + ')';
        break;
    case ColumnType::Money:
        // Without REAL a whole amount would be kept, and divided, as an integer.
        type += " REAL";
        rules = " CHECK (abs(" + name + ") < 1e11)";
        break;
    case ColumnType::DateTime: rules = " CHECK (length(" + name + ") = 19)"; break;
    case ColumnType::Boolean:
        rules = " NOT NULL ON CONFLICT REPLACE";
        if (std::ranges::none_of(reader.rest(), [](const SqlToken &token) { return token.is(u"DEFAULT"); }))
            rules += " DEFAULT 0";
        break;
    case ColumnType::Integer:
        // A key of the very type INTEGER would number itself instead of refusing Null.
        if (declared.name == u"INTEGER")
            type = "INT";
        break;
    default: break;
    }
    return name + ' ' + type + translated(reader.rest()) + rules;
}

/// The columns and constraints of an existing table, each in the words in which it is stored.
class TableDefinition {
public:
    TableDefinition(SqliteFile &file, const QString &table) : file_(file)
    {
        const auto rows = file.run(
            "SELECT name, sql FROM sqlite_master WHERE type = 'table' AND name = ? COLLATE NOCASE", {table});
        if (rows.isEmpty())
            throw missing("table", table);
        name_ = rows[0][0];
        const std::vector<SqlToken> tokens = tokenizeSql(rows[0][1]);
        Reader reader(
            {std::ranges::find_if(tokens, [](auto &token) { return token.is('('); }), tokens.end()});
        for (const SqlTokens item : reader.list())
            items_ << parseItem(item);
        options_ = textOf(reader.rest()).toString();
    }

    QString primaryKeyName() const
    {
        const auto key = std::ranges::find_if(items_, [](const Item &item) { return item.isKey; });
        return key == items_.end() || key->isColumn ? UnnamedKey : key->name;
    }

    void addConstraint(const QString &name, const QString &text)
    {
        items_ << Item{.name = name, .text = "CONSTRAINT " + quoted(name) + ' ' + text};
    }

    void dropConstraint(const QString &name)
    {
        static const QRegularExpression keyClause(R"(\sPRIMARY\s+KEY\b)",
                                                  QRegularExpression::CaseInsensitiveOption);
        bool found =
            items_.removeIf([&](const Item &item) { return !item.isColumn && sameText(item.name, name); });
        for (Item &item : items_) {
            if (item.isColumn && item.isKey && name == UnnamedKey) {
                item.text.remove(keyClause);
                found = true;
            }
        }
        if (!found)
            throw missing("constraint", name);
    }

    void replaceColumn(SqlTokens definition)
    {
        const QString name = Reader(definition).name();
        const auto column = std::ranges::find_if(
            items_, [&](const Item &item) { return item.isColumn && sameText(item.name, name); });
        if (column == items_.end())
            throw missing("column", name);
        column->text = storedColumn(definition) + (column->isKey ? " PRIMARY KEY" : "");
    }

    /// Makes the table anew from this definition, with its rows, indexes and triggers.
    void rebuild()
    {
        const auto dependents = file_.run("SELECT sql FROM sqlite_master WHERE type IN ('index', 'trigger') "
                                          "AND tbl_name = ? COLLATE NOCASE AND sql IS NOT NULL",
                                          {name_});
        const QString table = quoted(name_);
        if (file_.run("SELECT 1 FROM " + table + " LIMIT 1").isEmpty()) {
            // Renaming has the whole schema parsed again, which a new company would pay for every table.
            file_.run("DROP TABLE " + table);
            create(table);
        } else {
            const QString successor = quoted(name_ + " (new)");
            create(successor);
            file_.run("INSERT INTO " + successor + " SELECT * FROM " + table);
            file_.run("DROP TABLE " + table);
            // The newer way of renaming refuses views whose table is missing for the moment.
            file_.run("PRAGMA legacy_alter_table = ON");
            file_.run("ALTER TABLE " + successor + " RENAME TO " + table);
            file_.run("PRAGMA legacy_alter_table = OFF");
        }
        for (const QStringList &dependent : dependents)
            file_.run(dependent[0]);
    }

private:
    struct Item {
        QString name;
        QString text;
        bool isColumn = false;
        bool isKey = false;
    };

    static Item parseItem(SqlTokens tokens)
    {
        Item item{.name = {},
                  .text = textOf(tokens).toString(),
                  .isColumn = !isConstraint(tokens),
                  .isKey = std::ranges::any_of(tokens, [](auto &token) { return token.is(u"PRIMARY"); })};
        if (Reader reader(tokens); item.isColumn || reader.take({u"CONSTRAINT"}))
            item.name = reader.name();
        else if (item.isKey)
            item.name = UnnamedKey;
        return item;
    }

    void create(const QString &quotedName)
    {
        QStringList texts;
        for (const Item &item : std::as_const(items_))
            texts << item.text;
        file_.run("CREATE TABLE " + quotedName + " (\n  " + texts.join(",\n  ") + "\n) " + options_);
    }

    SqliteFile &file_;
    QString name_;
    QList<Item> items_;
    QString options_;
};

/// Several steps that take effect together, and see one state of the file, inside a transaction or outside.
template <class Steps>
void together(SqliteFile &file, const char *begin, Steps steps)
{
    const bool nested = file.inTransaction();
    file.run(nested ? "SAVEPOINT structure" : begin);
    try {
        steps();
        file.run(nested ? "RELEASE structure" : "COMMIT");
    } catch (...) {
        if (file.inTransaction()) {
            file.run(nested ? "ROLLBACK TO structure" : "ROLLBACK");
            if (nested)
                file.run("RELEASE structure");
        }
        throw;
    }
}

void createIndex(SqliteFile &file, const QString &table, const QString &index, bool unique, SqlTokens columns)
{
    file.run((unique ? "CREATE UNIQUE INDEX " : "CREATE INDEX ") + quoted(table + '.' + index) + " ON " +
             quoted(table) + translated(columns));
}

/// False when the table has no such index.
bool dropIndex(SqliteFile &file, const QString &table, const QString &index)
{
    const auto found = file.run("SELECT name FROM pragma_index_list(?) WHERE name COLLATE NOCASE IN (?, ?)",
                                {table, table + '.' + index, index});
    if (!found.isEmpty())
        file.run("DROP INDEX " + quoted(found[0][0]));
    return !found.isEmpty();
}

void addConstraint(SqliteFile &file, const QString &table, Reader reader)
{
    const QString name = reader.name();
    if (reader.take({u"UNIQUE"}))
        return createIndex(file, table, name, true, reader.rest());

    TableDefinition definition(file, table);
    definition.addConstraint(name, translated(reader.rest()).trimmed());
    if (reader.take({u"PRIMARY", u"KEY"})) {
        // SQLite alone would let a key be Null, any number of times.
        QStringList given;
        for (const SqlTokens column : reader.list())
            given << quoted(Reader(column).name()) + " IS NOT NULL";
        definition.addConstraint(name, "CHECK (" + given.join(" AND ") + ')');
    }
    definition.rebuild();
}

void dropConstraint(SqliteFile &file, const QString &table, const QString &name)
{
    if (dropIndex(file, table, name))
        return;
    TableDefinition definition(file, table);
    definition.dropConstraint(name);
    definition.rebuild();
}

void alterColumn(SqliteFile &file, const QString &table, SqlTokens column)
{
    TableDefinition definition(file, table);
    definition.replaceColumn(column);
    definition.rebuild();
}

bool alterTable(SqliteFile &file, Reader reader)
{
    const QString table = reader.name();
    const auto change = [&file](auto steps) { together(file, "BEGIN IMMEDIATE", steps); };
    if (reader.take({u"ADD", u"CONSTRAINT"}))
        change([&] { addConstraint(file, table, reader); });
    else if (reader.take({u"DROP", u"CONSTRAINT"}))
        change([&] { dropConstraint(file, table, reader.name()); });
    else if (reader.take({u"ALTER", u"COLUMN"}))
        change([&] { alterColumn(file, table, reader.rest()); });
    else if (reader.take({u"ADD", u"COLUMN"}) || reader.take({u"ADD"}))
        file.run("ALTER TABLE " + quoted(table) + " ADD " + storedColumn(reader.rest()));
    else
        return false;
    return true;
}

bool createTable(SqliteFile &file, SqlTokens statement, Reader reader)
{
    reader.take({u"IF", u"NOT", u"EXISTS"});
    reader.name();
    const QString head = textOf(statement.first(statement.size() - reader.rest().size())).toString();
    QStringList items;
    for (const SqlTokens item : reader.list())
        items << (isConstraint(item) ? translated(item).trimmed() : storedColumn(item));
    if (items.isEmpty())
        return false;
    file.run(head + " (\n  " + items.join(",\n  ") + "\n)" + translated(reader.rest()));
    return true;
}

QList<Schema::Column> readColumns(SqliteFile &file, const QString &table)
{
    QList<Schema::Column> columns;
    for (const QStringList &row : file.run(
             "SELECT name, type, \"notnull\", dflt_value FROM pragma_table_info(?) ORDER BY cid", {table})) {
        const DeclaredType type = parseType(row[1]);
        columns << Schema::Column{row[0],     type.name,      type.size,
                                  type.scale, row[2] == u"0", plainDefault(row[3])};
    }
    return columns;
}

QString indexFilter(const QString &createIndex)
{
    const std::vector<SqlToken> tokens = tokenizeSql(createIndex);
    const auto where = std::ranges::find_if(tokens, [](auto &token) { return token.is(u"WHERE"); });
    return where == tokens.end() ? QString() : textOf({where + 1, tokens.end()}).toString();
}

QList<Schema::Index> readIndexes(SqliteFile &file, const QString &table)
{
    QList<Schema::Index> indexes;
    // What is unique by a clause of the table itself (origin u) was made elsewhere and has no name to be
    // dropped by.
    for (const QStringList &row :
         file.run("SELECT i.name, i.origin, i.\"unique\", m.sql FROM pragma_index_list(?) i "
                  "LEFT JOIN sqlite_master m ON m.name = i.name WHERE i.origin <> 'u' "
                  "ORDER BY i.origin <> 'pk', m.rowid",
                  {table})) {
        Schema::Index index{row[0], row[1] == u"pk", row[2] == u"1", indexFilter(row[3]), {}};
        if (index.primary)
            index.name = TableDefinition(file, table).primaryKeyName();
        else if (index.name.startsWith(table + '.', Qt::CaseInsensitive))
            index.name.remove(0, table.size() + 1);
        for (const QStringList &column : file.run(
                 "SELECT name, \"desc\" FROM pragma_index_xinfo(?) WHERE key AND cid >= 0 ORDER BY seqno",
                 {row[0]}))
            index.columns << Schema::IndexColumn{column[0], column[1] == u"1"};
        indexes << index;
    }
    return indexes;
}

} // namespace

ColumnType columnTypeOf(const QString &declaredType)
{
    using enum ColumnType;
    static const QHash<QString, ColumnType> types = {
        {"BIT", Boolean},    {"BOOLEAN", Boolean}, {"TINYINT", Integer},   {"SMALLINT", Integer},
        {"INT", Integer},    {"INTEGER", Integer}, {"BIGINT", Integer},    {"REAL", Real},
        {"DOUBLE", Real},    {"FLOAT", Real},      {"DECIMAL", Real},      {"NUMERIC", Real},
        {"CURRENCY", Money}, {"MONEY", Money},     {"DATETIME", DateTime}, {"TIME", DateTime},
        {"CHAR", Text},      {"VARCHAR", Text},    {"LONGTEXT", Text},     {"TEXT", Text},
        {"GUID", Text},      {"BINARY", Binary},   {"LONGBLOB", Binary},   {"BLOB", Binary},
    };
    const auto end = std::ranges::find_if_not(declaredType, [](QChar c) { return c.isLetter(); });
    return types.value(declaredType.first(end - declaredType.begin()).toUpper(), Unknown);
}

bool changeStructure(SqliteFile &file, SqlTokens statement)
{
    Reader reader(statement);
    if (reader.take({u"ALTER", u"TABLE"}))
        return alterTable(file, reader);
    if (reader.take({u"CREATE", u"TABLE"}) || reader.take({u"CREATE", u"TEMP", u"TABLE"}))
        return createTable(file, statement, reader);

    const bool drop = reader.take({u"DROP", u"INDEX"});
    const bool unique = reader.take({u"CREATE", u"UNIQUE", u"INDEX"});
    if (!drop && !unique && !reader.take({u"CREATE", u"INDEX"}))
        return false;
    const QString index = reader.name();
    if (!reader.take({u"ON"}))
        return false;
    const QString table = reader.name();
    if (!drop)
        createIndex(file, table, index, unique, reader.rest());
    else if (!dropIndex(file, table, index))
        throw missing("index", index);
    return true;
}

Schema readStructure(SqliteFile &file)
{
    Schema schema;
    together(file, "BEGIN", [&] {
        for (const QStringList &row :
             file.run("SELECT name, type FROM sqlite_master WHERE type IN ('table', 'view') "
                      "AND name NOT GLOB 'sqlite_*' ORDER BY name COLLATE NOCASE")) {
            if (row[1] == u"view")
                schema.views << row[0];
            else
                schema.tables << Schema::Table{row[0], readColumns(file, row[0]), readIndexes(file, row[0])};
        }
    });
    return schema;
}
