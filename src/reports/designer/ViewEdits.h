#pragma once

// The edits of data views, and the words in which the user sees their tables and columns.

#include "reports/designer/ModelEditor.h"

/// What criteria, order and expressions of a view can name: a column of one of its tables, or one of its
/// calculated fields.
struct ViewTerm {
    QString table; ///< its name in the view; empty for a calculated field
    QString name;
    QString alias;
    QString caption; ///< the alias, made unique among the view's terms
    VarType type = varString;
    bool isLongText = false;

    bool isNumber() const;
};

QList<ViewTerm> termsOf(const ReportDataView &view, const ReportDictionary &dictionary);
/// What the view means by these names. For names that mean nothing, a term that holds just them.
ViewTerm findTerm(const QList<ViewTerm> &terms, const ReportDataView &view, const QString &table,
                  const QString &name);
/// Null when the view has no field for that column.
const ViewField *fieldShowing(const ReportDataView &view, const ViewTerm &column);
/// With a number for a table that is there twice.
QString tableCaption(const ViewTable &table);

/// The user writes `[Saldo] * 2` for `Client.clSolde * 2`.
QString shownExpression(const QString &stored, const QList<ViewTerm> &terms);
QString storedExpression(const QString &shown, const QList<ViewTerm> &terms);

/// Every key that leads from a table of the view to another, then every key that leads to one of them.
QList<ViewTable> proposedJoins(const ReportDataView &view, const ReportDictionary &dictionary);

/// Null when there is none.
ReportDataView *findView(const TEpReport &report, const QString &name);
/// Whether equal rows are one, so that another field would change the rows.
bool isGrouped(const ReportDataView &view);
/// Why it can't be read; empty when nothing is known against it.
QString faultOf(const ReportDataView &view, const ReportDictionary &dictionary);

/// Throws unless the database accepts the expression over the view's tables. It reads no row.
void checkCalculatedField(const ReportDataView &view, const ViewField &field,
                          const ReportEnvironment &company);

/// Over that table, and named after it. It becomes the source of a report that has none.
ReportDataView &addView(ModelEditor &editor, const QString &table);
/// A report or sub-report that walked its rows is left without a source.
void removeView(ModelEditor &editor, ReportDataView &view);
/// One step. Scripts and charts follow the aliases that `change` gives.
void editView(ModelEditor &editor, ReportDataView &view, const std::function<void()> &change);

// Changes for `editView`

void joinTable(ReportDataView &view, ViewTable table, const ReportDictionary &dictionary);
/// Takes its fields, criteria and order along.
void removeTable(ReportDataView &view, qsizetype position, const ReportDictionary &dictionary);
/// The name of the field that shows that column, which is added unless it is there.
QString includeColumn(ReportDataView &view, const ViewTerm &column);
/// Without a position it is added. A new field gets a name, and an alias that another has gets a number.
void storeField(ReportDataView &view, ViewField field, std::optional<qsizetype> position = {});
/// By the key between their first tables, where there is one; both views get its columns. An empty name
/// ends the link.
void linkToMaster(ReportDataView &view, const QString &master, const ReportDictionary &dictionary);
/// Makes the field the sort key that follows those of `outerGroups` groups.
void sortForGroup(ReportDataView &view, const QString &field, qsizetype outerGroups);

/// The places that would miss the table. Throws when the view can't do without it.
QStringList usesOfTable(const ReportDataView &view, qsizetype position, const ReportDictionary &dictionary);
