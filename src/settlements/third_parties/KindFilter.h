#pragma once

#include "foundation/lists/ListTemplate.h"

/// Adds a condition of the program's own: the list shows only the rows that hold `typeCode` in `column`.
inline void restrictListTo(TListTemplate &list, const QString &column, const QString &typeCode)
{
    TFilterPredicate *predicate = list.Filter().Predicates().AddPredicate(column, typeCode);
    predicate->SetSystem(true);
    predicate->SetTag(-1);
}
