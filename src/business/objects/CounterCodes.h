#pragma once

#include <QString>

#include <optional>

class TAppObjField;

/// Why `field` can't take the `code` that a counter gave; nothing when it holds the whole of it. Cut to the
/// length of the field, FAC2026-100 would be the number of an earlier record.
std::optional<QString> reasonAgainstCode(const TAppObjField &field, const QString &code);
