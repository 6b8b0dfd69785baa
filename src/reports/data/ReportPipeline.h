#pragma once

#include "platform/values/Value.h"

#include <QHash>

#include <functional>

class ReportPipeline;

struct PipelineField {
    QString Name;
    QString Alias; ///< what the user sees; empty: the name
    QString DisplayFormat;
    VarType Type = varString;

    const QString &shownName() const { return Alias.isEmpty() ? Name : Alias; }
};

/// The rows from `first` up to, but not including, `end`.
struct RowRange {
    int first = 0;
    int end = 0;

    bool isEmpty() const { return end <= first; }
};

struct BoundField {
    const ReportPipeline &pipeline;
    int index;

    const PipelineField &info() const;
    /// In the current row; Null when there is none.
    QVariant value() const;
    QVariant valueAt(int row) const;
};

/// Rows as components and scripts see them: numbered from 0, readable in any order, one of them current.
///
/// A detail pipeline holds the rows of all its masters, those of each master together. Whenever the master
/// moves, `rows()` becomes that master's part and the first of them is current.
class ReportPipeline {
public:
    virtual ~ReportPipeline() = default;

    QString Name;     ///< by which components refer to it
    QString UserName; ///< by which scripts do
    QList<PipelineField> Fields;

    /// By name, else by alias, whatever the case; -1 when there is none.
    int indexOf(const QString &field) const;
    /// The same, but throws.
    BoundField field(const QString &name) const;

    virtual QVariant valueAt(int row, int field) const = 0;
    virtual const ReportPipeline *master() const { return nullptr; }
    /// The rows that belong to a row of the master; without a master, all.
    virtual RowRange rowsOf(int masterRow) const = 0;

    RowRange rows() const { return rowsOf(master() ? master()->currentRow() : -1); }
    /// -1 when `rows()` is empty.
    int currentRow() const;
    void moveTo(int row);

private:
    mutable QHash<QString, int> indexes_;
    int chosenRow_ = -1;
    int masterRowWhenChosen_ = -1;
};

/// A pipeline whose values are asked of the program when they are needed.
class CallbackPipeline : public ReportPipeline {
public:
    QString DataSetName;
    int RecordCount = 0;
    std::function<QVariant(const QString &fieldName, int record)> OnGetFieldValue;

    QVariant valueAt(int row, int field) const override;
    RowRange rowsOf(int) const override { return {0, RecordCount}; }
};

/// A value as it is printed. `format` is a pattern for numbers or for dates, and other values ignore it.
QString printedText(const QVariant &value, const QString &format);
