#pragma once

// The categories in which users file their records: a tree for each list, in the table AppCategor. A record
// holds the id of its category in a column of its own table, which all lists of that table share.
//
// An id is that of the parent followed by two digits in base 36, so a category and all below it begin alike.
// The root has the empty id and no row. Whatever fails throws, and has then changed nothing.

#include <QStringList>
#include <QVariant>

class TAppObjDB;
struct ObjDataClass;

struct RecordCategory {
    QString id = {};
    QString parentId = {};
    QString name = {};
    QString description = {};
};

/// All of them, by name.
QList<RecordCategory> categoriesOf(int listId);

/// False where the id of a child would no longer fit its column.
bool takesSubCategories(const QString &id);
/// The one after the highest that the parent has; empty when that is the last.
QString NewCategoryId(int listId, const QString &parentId);
/// Stores it under a new id, which it returns. Two users who add at once get two.
QString AppendCategory(int listId, const RecordCategory &category);
/// Its name and description.
void UpdateCategory(int listId, const RecordCategory &category);

/// Empty when it can be deleted.
QString whyCategoryStays(int listId, const QString &id);
/// Moves its records to its parent first. Refused when it has sub-categories, and with `EAbort`, after the
/// holder has been named, when one of the records is locked.
void DeleteCategory(int listId, const QString &id, const ObjDataClass &recordClass);

/// A record that was left alone, since somebody was working on it.
struct HeldRecord {
    QVariant key;
    QString user;
};

/// Files the records under that category, or under none for the root, in one transaction. It shows its
/// progress; Cancel keeps those that are done.
QList<HeldRecord> fileRecords(const TAppObjDB &sample, const QVariantList &keys, int listId,
                              const QString &categoryId);
