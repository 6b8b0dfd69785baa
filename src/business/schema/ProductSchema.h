#pragma once

#include "foundation/dictionary/FrameworkSchema.h"

/// The stored format of a company: the framework's schema and the product's categories and tables,
/// which are written out in `business/schema/`. Names that begin with "XX" are left to the users.
///
/// A change to a table reaches existing companies only when `Version` rises with it. `Level` stays: raising
/// it runs old conversions again.
class TAppDictionaryVy : public TAppDictionary {
public:
    using TAppDictionary::TAppDictionary;

protected:
    void BuildSettings() override;
    void DeclareColumnCategories() override;
    void DeclareTables() override;
};

/// Adds the rich-text column `name` and, with a "C" after that name, its plain twin.
void AddRtfColumn(TroDicoTable &table, const QString &name);
/// Adds the columns, indexes and keys that customers and suppliers have in common.
void AddTiersColumns(TroDicoTable &table);

// The rest of the interface, which nothing in the program calls.

/// The column of an address field such as "Adr1". Only customers and suppliers have a delivery
/// address; elsewhere `delivery` changes nothing.
QString TiersColumnName(const TroDicoTable &table, const QString &field, bool delivery);
