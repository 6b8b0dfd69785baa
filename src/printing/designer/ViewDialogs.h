#pragma once

// What the data tab asks about the parts of a view. None changes it; cancelling gives nothing.

#include "reports/designer/ViewEdits.h"

std::optional<QString> askTable(const ReportDictionary &dictionary);
/// A table to add to the view; or, with `position`, another way to join the one that is there.
std::optional<ViewTable> askJoin(const ReportDataView &view, const ReportDictionary &dictionary,
                                 std::optional<qsizetype> position = {});
/// Among those that no field shows yet.
QList<ViewTerm> askColumns(const ReportDataView &view, const ReportDictionary &dictionary);
/// Of a field that shows a column.
std::optional<ViewField> askColumnField(const ViewField &field);
std::optional<ViewField> askCalculatedField(const ReportDataView &view, const ReportDictionary &dictionary,
                                            const ViewField &field);
std::optional<ViewCriterion> askCriterion(const ReportDataView &view, const ReportDictionary &dictionary,
                                          const ViewCriterion &criterion);
std::optional<ViewOrder> askOrder(const ReportDataView &view, const ReportDictionary &dictionary,
                                  const ViewOrder &order);
std::optional<ViewLink> askLink(const ReportDataView &view, const ViewLink &link);

/// "Código = Documentosdeventa: Cliente"
QString joinCaption(const ViewTable &table, const ReportDataView &view, const ReportDictionary &dictionary);
QString testCaption(ViewCriterion::Test test);
/// How many values a criterion compares with.
int valueCount(ViewCriterion::Test test);
QString shownValue(const QVariant &value);
