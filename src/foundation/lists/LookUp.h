#pragma once

#include "platform/values/Value.h"

/// `wanted` of the row of `table` whose column `known` has that value; Null when there is none, or when
/// `text` is no value of that column. Throws `DatabaseError`.
QVariant valueOfRow(const QString &table, const QString &wanted, const QString &known, const QString &text);
