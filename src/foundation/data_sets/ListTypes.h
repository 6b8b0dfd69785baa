#pragma once

#include <QObject>

/// The enumerations of list, filter and order templates. Saved templates hold them by name.
namespace ListTypes {
Q_NAMESPACE

enum TListSummaryType { lstNone, lstSum, lstMin, lstMax, lstCount, lstAvg };
Q_ENUM_NS(TListSummaryType)

enum TListFixedType { lftNone, lftLeft, lftRight };
Q_ENUM_NS(TListFixedType)

enum TOrderSortOrder { soNone, soAscending, soDescending };
Q_ENUM_NS(TOrderSortOrder)

enum TFilterOperator {
    foNone,
    foEqual,
    foNotEqual,
    foGreater,
    foGreaterOrEqual,
    foLess,
    foLessOrEqual,
    foLike,
    foNotLike,
    foBeginWith,
    foNotBeginWith,
    foEndWith,
    foNotEndWith,
    foBetween,
    foNotBetween,
    foIsNull,
    foIsNotNull,
    foIsTrue,
    foIsFalse,
    foIn
};
Q_ENUM_NS(TFilterOperator)

enum TFilterBooleanOperator { boAnd, boOr };
Q_ENUM_NS(TFilterBooleanOperator)

} // namespace ListTypes

using namespace ListTypes;
