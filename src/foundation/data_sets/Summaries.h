#pragma once

#include "foundation/data_sets/DataSet.h"
#include "platform/values/Currency.h"

/// Whether a field has a summary that its type allows: only numbers can be added up.
bool isSummarised(const DataField &field);

/// The summary of one field over the values that it is shown. Null is passed over, as in SQL.
class Summary {
public:
    explicit Summary(const DataField &field) : kind_(field.summary), type_(field.type) {}

    void add(const QVariant &value);
    /// Takes what the database has summed up instead: the number of values, and their sum or extreme.
    void set(qint64 count, const QVariant &value);
    QVariant result() const;

private:
    TListSummaryType kind_;
    ColumnType type_;
    qint64 count_ = 0;
    Currency money_;
    qint64 integer_ = 0;
    double real_ = 0;
    QVariant extreme_;
};

/// Divides rows into groups and sums each up, in one pass over rows that are sorted by the levels.
class Grouper {
public:
    struct Level {
        int field;
        bool text;
        bool descending;
    };

    Grouper(const QList<DataField> &fields, QList<Level> levels);

    const QList<Level> &levels() const { return levels_; }
    /// The fields of `RowGroup::summaries`; none without levels.
    const QList<int> &summarisedFields() const { return summarised_; }

    /// `row` has a place for every field, but needs values for the levels and the summarised fields only.
    void add(const QVariantList &row);
    QList<RowGroup> finish();

private:
    struct OpenGroup {
        qsizetype index;
        QList<Summary> summaries;
    };

    void closeFrom(qsizetype level);

    QList<Level> levels_;
    QList<int> summarised_;
    QList<Summary> blank_;
    QList<OpenGroup> open_; ///< one for each level
    QList<RowGroup> groups_;
    int rowCount_ = 0;
};
