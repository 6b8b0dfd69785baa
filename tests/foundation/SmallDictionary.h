#pragma once

#include "foundation/dictionary/FrameworkSchema.h"

/// The framework's tables, the settings and one table of records: enough for a company without the product.
class SmallDictionary : public TAppDictionary {
public:
    using TAppDictionary::TAppDictionary;

protected:
    void BuildSettings() override
    {
        SetVersion("1.0191");
        SetLevel(20);
        SetUserTablePrefix("XX");
        SetUserColumnPrefix("XX");
        SetUserIndexPrefix("XX");
    }

    void DeclareTables() override
    {
        TAppDictionary::DeclareTables();
        addTable("Societe", {"soField", "soUser", "soWks"}, {"soValue"});
        addTable("Client", {"clID"}, {"clNom"}).Columns().Add("clVisites")->SetDataType(dtInteger);
    }

public:
    static TroDicoColumn &addText(TroDicoTable &table, const QString &name)
    {
        TroDicoColumn *column = table.Columns().Add(name);
        column->SetDataType(dtVarChar);
        column->SetSize(30);
        return *column;
    }

private:
    TroDicoTable &addTable(const QString &name, const QStringList &keys, const QStringList &others)
    {
        TroDicoTable *table = Tables().Add(name);
        TroDicoIndex *primary = table->Indexes().Add(keys.first().left(2) + "PK");
        primary->SetPrimary(true);
        for (const QString &key : keys) {
            addText(*table, key).SetNullable(false);
            primary->Columns().Add(key);
        }
        for (const QString &other : others)
            addText(*table, other);
        return *table;
    }
};
