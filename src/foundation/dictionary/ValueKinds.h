#pragma once

#include "foundation/dictionary/DictionaryTypes.h"

/// What decides how the values of a column are written, compared and shown.
enum class ValueKind { Text, Memo, Number, Date, Boolean, Binary };

/// The one list of which types are numbers, dates and so on.
ValueKind valueKindOf(TroDicoDataType type);

inline bool isNumeric(TroDicoDataType type)
{
    return valueKindOf(type) == ValueKind::Number;
}
