#pragma once

#include "foundation/dictionary/FrameworkSchema.h"

#include <span>
#include <variant>

/// The form in which schemas are written: constant tables with one line for each column, index,
/// key or category.
///
///     constexpr Row Unite[] = {
///         Column{"unID", "UniteID", 10180, NotNull},
///         Column{"unLib", varChar(30), 10181},
///         AuditColumns,
///         PrimaryIndex{"unID"},
///     };
///
/// Captions are numbers of texts. In rows that several tables share, "*" in a name stands for the
/// prefix of the table.
namespace schema {

/// A column's category by name, or its data type.
struct ColumnType {
    constexpr ColumnType(const char *categoryName) : category(categoryName) {}
    constexpr ColumnType(TroDicoDataType type, int length = 0) : dataType(type), size(length) {}

    const char *category = nullptr;
    TroDicoDataType dataType = dtUnknownType;
    int size = 0;
};

constexpr ColumnType varChar(int length)
{
    return {dtVarChar, length};
}
inline constexpr ColumnType Memo = dtLongVarChar;

/// A closed list of values, what is shown for them, and their pictures.
struct Choices {
    const char *values = "";
    int captions = 0; ///< one text that lists them all
    const char *images = "";
    std::span<const int> captionEach = {}; ///< in place of `captions`: a text for each value
    int valuesText = 0;                    ///< in place of `values`: a text that lists them
};

enum Flag : unsigned {
    Plain = 0,
    NotNull = 1 << 0,
    Secret = 1 << 1,
    // Of columns
    AutoUnique = 1 << 2,
    Primary = 1 << 3,
    Hidden = 1 << 4,
    RichText = 1 << 5, ///< its plain twin is the column of the same name followed by "C"
    Numbered = 1 << 6, ///< the number that ends its name also ends its caption
    // Of categories
    UpperCase = 1 << 7,
    RightAligned = 1 << 8,
    Money = 1 << 9,       ///< with four decimals
    OwnDefault = 1 << 10, ///< its columns may have another default
};

inline constexpr int NoCaption = 0;

struct Column {
    const char *name;
    ColumnType type;
    int caption;
    unsigned flags = Plain;
    const char *byDefault = ""; ///< "True" and "False" become the literals of the SQL dialect
    const Choices *choices = nullptr;
};

// The columns of an index are separated by blanks.

struct PrimaryIndex {
    const char *columns;
    const char *name = "*PK";
};

struct Index {
    const char *name;
    const char *columns;
};

struct UniqueIndex {
    const char *name;
    const char *columns;
};

/// Only serves speed; named by `SpeedIndexPrefix` and its columns.
struct SpeedIndex {
    const char *columns;
};

struct Key {
    const char *column;
    const char *relatedTable;
    const char *relatedColumn;
};

/// Whatever takes code, such as a group of standard columns.
struct Step {
    void (*run)(TroDicoTable &);
};

using Row = std::variant<Column, PrimaryIndex, Index, UniqueIndex, SpeedIndex, Key, Step>;
using Rows = std::span<const Row>;

inline constexpr Step AuditColumns{[](TroDicoTable &table) { AddAuditColumns(table); }};
inline constexpr Step EditCounter{[](TroDicoTable &table) { AddEditCounterColumn(table); }};

struct Table {
    const char *name;
    const char *prefix;
    int caption;
    Rows rows;
    TroDicoTableOptions options = {};
};

inline constexpr char Digits[] = "0123456789";

struct Category {
    const char *name;
    ColumnType type;
    unsigned flags = Plain;
    const char *byDefault = "";
    /// "." and "/" stand for the user's decimal and date separators.
    const char *validChars = "";
    const char *displayFormat = "";
    const char *editFormat = "";
    const char *min = "";
    const char *max = "";
    const Choices *choices = nullptr;
};

void declare(TroCustomDictionary &dictionary, std::span<const Category> categories);
void declare(TroCustomDictionary &dictionary, std::span<const Table> tables);
void declare(TroDicoTable &table, Rows rows);

} // namespace schema
