#pragma once

#include "foundation/data_sets/ListTypes.h"
#include "foundation/dictionary/DictionaryTypes.h"
#include "platform/database/StoredSchema.h"

#include <QHash>
#include <QObject>
#include <QVariant>

#include <functional>
#include <memory>

class Rows;
class RowSource;
struct ListQuery;

/// A column of a data set. Opening gives the name and type; a list template adds the rest from the
/// dictionary.
struct DataField {
    QString name;
    ColumnType type = ColumnType::Unknown;
    TListSummaryType summary = lstNone;

    QString displayLabel{}; ///< the name, unless the dictionary has a caption
    QString displayFormat{};
    QString editFormat{};
    QString editMask{};
    QString customConstraint{};
    QString defaultExpression{};
    int displayWidth = 0; ///< in characters; 0 when unknown
    TAlignment alignment = taLeftJustify;
    bool memo = false; ///< a long text
    bool readOnly = false;
    bool required = false;
    bool visible = true;
    bool secret = false; ///< always reads as Null

    bool isNumber() const
    {
        return type == ColumnType::Integer || type == ColumnType::Real || type == ColumnType::Money;
    }
};

/// Adjacent rows that agree in the grouping fields up to `level`.
struct RowGroup {
    int level = 0;
    QVariant value;
    int firstRow = 0;
    int rowCount = 0;
    QVariantList summaries{}; ///< read with `TEADODataSet::summary`
};

/// The read-only rows that grids, look-ups, exports and print screens see. It needs no window and leaves no
/// read open between two calls.
///
/// A list that has its key column reads its first keys, further keys as rows are asked for, and the rows by
/// key, a page at a time, keeping only the last few pages. A row that has been asked for keeps its record,
/// while its values are those of the moment of the fetch; a record that was deleted meanwhile keeps its key
/// and is otherwise Null. Any other statement has its rows copied on opening.
///
/// A long list isn't counted before somebody needs to know: `rowCount` does it, and so does whatever reaches
/// behind the first rows. What only shows rows makes do with `rowsFound` until `counted` comes.
///
/// When later keys show that a colleague has added, moved or removed records, the list catches up between two
/// events: the rows *move*, and the current one goes with its record. `next`, `prior` and `locate` catch up
/// at once. Whoever goes through all rows begins with `first` or `readAllKeys`, and then no row moves.
///
/// Rows and fields count from 0. Whatever reads rows may throw `DatabaseError`, `value` too. A closed data
/// set has neither rows nor fields.
class TEADODataSet : public QObject {
    Q_OBJECT

public:
    /// Starts a read, as `Connection::query` does.
    using Reader = std::function<Rows(const QString &sql, const QVariantList &values)>;

    /// `TAppDatabase::CreateDataSet` makes one on a company. Without a reader it can only show rows that are
    /// given to it.
    explicit TEADODataSet(Reader reader = {}, QObject *owner = nullptr);
    ~TEADODataSet() override;

    // Each opening replaces the rows and fields and makes the first row current. One that fails throws and
    // leaves the data set closed.

    void open(const QString &sql);
    /// `describe` may complete the fields before anybody sees them.
    void open(const ListQuery &query, const std::function<void(DataField &)> &describe = {});
    /// Rows that come from somewhere else than the database.
    void open(QList<DataField> fields, QList<QVariantList> rows, int keyField = -1);
    void close();
    bool isOpen() const { return source_ != nullptr; }

    const QList<DataField> &fields() const { return fields_; }
    /// Whatever the case of the name; -1 when there is none.
    int indexOfField(const QString &name) const;
    /// Like `indexOfField`, but a missing field throws.
    int requireField(const QString &name) const;
    /// For captions, formats and the like. The change lasts until the next opening; a new summary reaches the
    /// groups with the next grouping.
    DataField &field(const QString &name);

    int rowCount() const;
    bool isEmpty() const { return rowsFound() == 0; }
    bool isCounted() const;
    /// Reads nothing. Less than `rowCount` while a long list isn't counted.
    int rowsFound() const;
    /// Null for a row or field that doesn't exist.
    QVariant value(int row, int field) const;
    QVariantList values(int row) const;
    /// The number of rows whose values are in memory.
    int rowsHeld() const;

    /// The field that holds the key of the list's master table; -1 when there is none.
    int keyField() const { return keyField_; }
    /// Never fetches a page of rows. Null without a key field or such a row.
    QVariant key(int row) const;
    /// A look-up, whatever the case of a code or the type of a number; -1 when no row has that key.
    int rowOfKey(const QVariant &key) const;
    /// Whether the records of these rows are settled, so that a selection of them names records.
    bool knowsKeys(int firstRow, int lastRow) const;
    /// Settles the records of all rows until the next opening; the rows may move. It shows its progress, and
    /// Cancel throws `EAbort`. After any failure the list is as it was.
    void readAllKeys();
    /// The first row that has the value in that field; -1 when there is none. Several fields are named
    /// "a;b" and take a `QVariantList`, which may stop short. For anything but the key field it walks through
    /// the rows.
    int find(const QString &fieldNames, const QVariant &value) const;

    // The current row: `for (rows.first(); !rows.atEnd(); rows.next()) … rows.value("clNom")`

    /// -1 when there are no rows.
    int currentRow() const { return currentRow_; }
    /// Goes to the nearest row that exists.
    void setCurrentRow(int row);
    /// Begins a walk through all rows, and so does `readAllKeys`.
    void first();
    void last();
    void next();
    void prior();
    /// There are no rows, or `next` was called on the last one, or `last` was called. The last row stays
    /// current.
    bool atEnd() const { return isEmpty() || atEnd_; }
    /// The same for `prior` and `first`; also true after opening.
    bool atBeginning() const { return isEmpty() || atBeginning_; }
    /// Makes the row that `find` gives current; false, without moving, when there is none.
    bool locate(const QString &fieldNames, const QVariant &value);
    /// Of the current row.
    QVariant value(const QString &fieldName) const { return value(currentRow_, requireField(fieldName)); }

    /// The field's `summary` over all rows: a count is an integer, anything else of the field's own type (an
    /// average of integers is real). Null when the field has none, or is no number and should be added up.
    /// The first call after opening asks the database, once for all fields.
    QVariant summary(int field) const;
    /// The same over one of `groups`, without any read.
    QVariant summary(int field, const RowGroup &group) const;

    /// Sorts the rows by these fields first, the outermost leading, and divides them into groups. It holds
    /// for later openings too, where names that are no field are passed over. An open data set is arranged
    /// at once and keeps its current key. It takes all keys; who cancels their reading ends the grouping.
    void setGrouping(const QStringList &fieldNames);
    const QStringList &grouping() const { return grouping_; }
    /// Each group followed by those inside it; empty without grouping.
    const QList<RowGroup> &groups() const { return groups_; }

signals:
    /// Around every opening, closing and regrouping.
    void aboutToReset();
    void reset();
    /// Around the reset by which the rows move. Their keys tell where they went.
    void aboutToMoveRows();
    void rowsMoved();
    /// Also after each reset.
    void currentRowChanged(int row);
    /// The rows of a long list have been counted after its opening.
    void counted();

private:
    void replaceRows(const std::function<void()> &read);
    void arrange();
    void groupBy(const QStringList &fieldNames);
    void forget();
    bool isOutdated() const;
    void keysWereRead();
    void catchUpSoon();
    int currentRowIn(RowSource &moved) const;
    void moveRows(bool allKeys);
    void step(int rows);
    bool hasRow(int row) const;

    Reader reader_;
    std::unique_ptr<RowSource> source_;
    QList<DataField> fields_;
    int keyField_ = -1;
    QList<int> descendingFields_;
    QStringList grouping_;
    QList<RowGroup> groups_;
    QList<int> groupSummaryFields_;

    int currentRow_ = -1;
    bool atBeginning_ = true;
    bool atEnd_ = false;

    bool awaitsCount_ = false;
    bool catchingUp_ = false;
    mutable QVariantList totals_;
};
