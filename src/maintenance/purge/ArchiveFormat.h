#pragma once

// What the files of an archive hold. None of it depends on the regional settings.

#include <QVariant>

class TroDicoColumn;
class TroDicoTable;
class TroCustomDictionary;

/// In the order of the dictionary.
QList<const TroDicoTable *> archivedTables(const TroCustomDictionary &dictionary);
/// All but the rich texts that have a plain twin.
QList<const TroDicoColumn *> archivedColumns(const TroDicoTable &table);
QString tableFileName(const TroDicoTable &table);

/// Adds `"A1";"";"12.5";` and CR LF, in UTF-8; nothing inside a value is escaped. Rich text becomes plain, a
/// date is `31/12/2026 14:05:09`, and yes and no are 1 and 0.
void appendTableLine(QByteArray &text, const QVariantList &values);

/// The names in the archive of the description and of its style sheet with that extension.
QString descriptionFileName();
QString styleFileName(const QString &extension);
QByteArray descriptionOf(const QList<const TroDicoTable *> &tables);
