#pragma once

#include "foundation/dictionary/DictionaryColumns.h"
#include "foundation/tools/TextTools.h"

/// What is shown for a stored value of a column with a closed list, whatever the case of the value.
/// `fallback` when it isn't in the list or there is no column.
inline QString valueCaption(const TroDicoColumn *column, const QString &value, const QString &fallback = {})
{
    return column
               ? ListToStrings(column->DisplayValues()).value(IndexInList(column->Values(), value), fallback)
               : fallback;
}
