#pragma once

#include "business/objects/BooleanColumns.h"

class TAppObjDB;

/// Writes rows of one table for a document, as statements prepared once; with `ooSQLBatch` it adds their
/// texts to the document's batch instead. A statement that fails throws.
class RowWriter {
public:
    RowWriter(TAppObjDB &document, QString table, QString keyColumn, QStringList columns);

    /// `values` are those of `columns`.
    void insert(QVariantList values);
    /// False, with an error in the document's list, when the row has gone or doesn't meet `condition`.
    bool update(int key, QVariantList values, const QString &condition = {});
    void remove(int key);

private:
    QString conditionOn(int key) const;

    TAppObjDB &document_;
    QString table_;
    QString keyColumn_;
    QStringList columns_;
    BooleanColumns booleans_;
    QString insert_;
    QString update_;
};
