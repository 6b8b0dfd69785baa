#pragma once

// What makes a sound column set, filter or sort order, for those who edit one.

#include "foundation/data_sets/ListTypes.h"

class TFilterPredicate;
class TFilterPredicates;
class TListColumn;
class TListTemplate;
class TroDicoColumn;

/// The captions along a path: "Representante, Representantes -> Nombre".
QString describePath(const QString &path, const QString &masterTable);

// Column sets

/// A list always reads these, whether or not it shows them.
bool isMasterKey(const TListColumn &column);
/// Those that are missing.
void addHiddenKeyColumns(TListTemplate &columnSet);
/// Adds the column, or shows it if it is there and hidden.
void showColumn(TListTemplate &columnSet, const QString &path);
/// A key of the master table stays, hidden and without a part in groups, sums and order.
void dropColumn(TListTemplate &columnSet, const QString &path);
/// The shown columns that group the rows are numbered 1, 2… without a gap, each number once.
bool hasValidGroupIndexes(const TListTemplate &columnSet);

// Filters

bool takesValue(TFilterOperator comparison);
bool takesRange(TFilterOperator comparison);
/// Those that the user can choose for a condition on that column; never none.
QList<TFilterOperator> offeredOperators(const TroDicoColumn &column);

/// Both keep as much of the condition as still makes sense. A value that its field can't hold becomes the
/// first of its list, today or 0; one that the operator doesn't take is emptied.
void setConditionField(TFilterPredicate &condition, const QString &path);
void setConditionOperator(TFilterPredicate &condition, TFilterOperator comparison);
/// Also those that hold nothing but empty groups.
void removeEmptyGroups(TFilterPredicates &predicates);
