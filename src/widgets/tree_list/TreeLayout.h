#pragma once

// The layout of a list's columns in an ini text: a section with the header's height, and one for each column
// with its place, width, visibility and whether the user may customise it.

class IniFile;
class QString;
class RowList;

void saveLayout(const RowList &list, IniFile &ini, const QString &section);
/// Columns that the text doesn't know keep their look and go to the end. Throws, and changes nothing, when
/// the text holds no such layout.
void loadLayout(RowList &list, const IniFile &ini, const QString &section);
