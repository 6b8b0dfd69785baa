#pragma once

#include "foundation/dictionary/Dictionary.h"

/// The schema that every company database has, whatever the product: categories of records, users
/// and their groups, the log-in log, locks, the version row and, with `doMultiBases`, the bases.
/// The product derives from it and adds its own.
class TAppDictionary : public TroCustomDictionary {
public:
    using TroCustomDictionary::TroCustomDictionary;

protected:
    void DeclareColumnCategories() override;
    void DeclareTables() override;
};

// The standard columns. An empty prefix stands for that of the table.

/// Adds the counter by which a save notices that somebody else has changed the record.
void AddEditCounterColumn(TroDicoTable &table, const QString &prefix = {});
/// Adds the dates and users of creation and of the last change.
void AddAuditColumns(TroDicoTable &table, const QString &prefix = {});
/// Makes the table one that several company bases share, and adds the column that tells them apart.
TroDicoColumn *AddBaseIDColumn(TroDicoTable &table, const QString &prefix = {});
