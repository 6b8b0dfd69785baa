#pragma once

#include "platform/values/Value.h"

class TroCustomDictionary;

struct TPrnTableItem {
    QString TableName;
    QString TableAlias;
};

struct TPrnFieldItem {
    QString TableName;
    QString FieldName;
    QString FieldAlias;
    QString DataType; ///< "dtString", "dtCurrency"…; empty for a type that reports don't know
    VarType valueType = varString;
    bool isLongText = false;
};

/// A key of the first table, which a data view follows as a left outer join. Several columns are separated by
/// commas.
struct TPrnJoinItem {
    QString TableName1;
    QString TableName2;
    QString FieldNames1;
    QString FieldNames2;
};

/// What the author of a model may read of a company, under the names that he knows: all that its dictionary
/// held when this was made, user columns included, but no secret and no disabled table.
class ReportDictionary {
public:
    explicit ReportDictionary(const TroCustomDictionary &source);

    const TroCustomDictionary &source() const { return source_; }
    const QList<TPrnTableItem> &Tables() const { return tables_; }
    const QList<TPrnJoinItem> &Joins() const { return joins_; }
    QList<TPrnFieldItem> fieldsOf(const QString &table) const { return fields_.value(table.toUpper()); }

    // Each gives the name itself for what it doesn't know.
    QString aliasOf(const QString &table) const;
    QString aliasOf(const QString &table, const QString &field) const;

private:
    const TroCustomDictionary &source_;
    QList<TPrnTableItem> tables_;
    QHash<QString, QList<TPrnFieldItem>> fields_;
    QList<TPrnJoinItem> joins_;
};
