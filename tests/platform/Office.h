#pragma once

#include <QString>

/// Whether LibreOffice is installed; tests that need it are skipped without it.
bool hasOffice();

/// Lets LibreOffice open `path` and save it into the current folder through `filter`, such as "txt:Text".
bool convertWithOffice(const QString &path, const QString &filter);

/// Lets a Spanish LibreOffice open the text `path`, whose fields are separated by ";", and save it again as
/// it proposes, in UTF-8. Its first `codes` columns are read as texts.
bool saveWithSpanishOffice(const QString &path, int codes);

/// Writes each sheet, as shown, to "<name>-<sheet>.csv": UTF-8, fields separated by "|".
inline const QString AllSheetsAsCsv =
    "csv:Text - txt - csv (StarCalc):124,34,76,1,,1033,false,true,true,false,false,-1";
