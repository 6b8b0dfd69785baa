#pragma once

// The numbered texts of the language library.

#include "platform/values/Value.h"

/// The number of a text. Code names it where it is used: `constexpr TextId OptionsDamaged{551};`
/// One that several files use is declared once, in the `SharedTexts.h` of the earliest of their rooms.
enum class TextId : int {};

/// Empty when the library or the text is missing; at most 1,023 characters. A worker thread may call it once
/// the main thread has.
QString LoadText(TextId id);

/// The text with its places filled (see `formatValues`). When they don't suit the values, the user is told
/// and the result is empty.
QString formatTextValues(TextId id, const QVariantList &values);

template <class... Values>
QString FormatText(TextId id, const Values &...values)
{
    return formatTextValues(id, {toValue(values)...});
}
