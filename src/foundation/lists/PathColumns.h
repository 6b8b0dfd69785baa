#pragma once

#include "foundation/dictionary/ValueKinds.h"

#include <QString>

class TroDicoColumn;
class TroDicoTable;

// What the dictionary of the program's database says about field paths.

/// The column of the path's last segment; null when its table or field is unknown.
TroDicoColumn *findPathColumn(const QString &path);
/// The same, but what is unknown throws.
TroDicoColumn &requirePathColumn(const QString &path);
TroDicoTable &requireTable(const QString &name);
[[noreturn]] void throwUnknownColumn(const QString &path);

ValueKind valueKindOf(const TroDicoColumn &column);

bool isKeyOrLink(const TroDicoColumn &column);
/// Keys, links to keys and what is kept in capitals, such as document numbers. They are ordered by their
/// stored comparison, which an index can serve.
bool holdsCodes(const TroDicoColumn &column);
bool leadsAnIndex(const TroDicoColumn &column);
