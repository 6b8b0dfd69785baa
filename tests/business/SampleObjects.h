#pragma once

// Bare business objects on the product's tables, without any rule of their own.

#include "business/Registration.h"
#include "business/objects/MasterDetailObject.h"
#include "foundation/Registration.h"
#include "tests/foundation/TestCompany.h"

namespace sample {

class Customer : public TAppObjDB {
public:
    using TAppObjDB::TAppObjDB;

protected:
    void BindTable() override
    {
        TableName = "Client";
        KeyFields = "clID";
        EditCounterField = "clEditCntr";
        addMaintainedColumns({"clSolde"});
    }
    void DeclareFields() override
    {
        TAppObjDB::DeclareFields();
        GetFields().AddLookupField("country", {"clpaID", "Pays", "paID", "paPays"});
    }
    bool InitNewRecord() override
    {
        field("clType").SetAsString("C");
        field("clTypeCompta").SetAsString("F");
        return true;
    }
};

/// Payment terms whose instalments keep their position in `meJour`.
class Terms : public TAppObjDBMD {
public:
    using TAppObjDBMD::TAppObjDBMD;

    TTreeListCom &lines() const { return *Details().GetItem(0).TreeList; }
    TNodeCom *add(int lineDays)
    {
        TNodeCom *line = AddLine(lines());
        line->SetValue(days, lineDays);
        return line;
    }

    TreeColumn *days = nullptr;
    TreeColumn *percent = nullptr;
    TreeColumn *date = nullptr;

protected:
    void BindTable() override
    {
        TableName = "ModeReg";
        KeyFields = "mrID";
        EditCounterField = "mrEditCntr";
    }
    bool InitNewRecord() override
    {
        field("mrMoyenPmnt").SetAsString("ESP");
        return true;
    }
    void DeclareDetails() override
    {
        Details().AddDetail({.table = "ModeRegEch", .keyColumn = "meID", .linkColumn = "memrID"});
    }
    void DeclareLineColumns(TTreeListCom &) override
    {
        days = AddLineColumn<TEIntColumn>("meNbrJ");
        percent = AddLineColumn<TECurrencyColumn>("mePercent");
        date = AddLineColumn<TreeDateColumn>("meCreaDate");
    }
    bool LoadDetails() override
    {
        const QList<QVariantList> rows = GetDatabase().rows(
            "SELECT meID, meJour, meNbrJ, mePercent FROM ModeRegEch WHERE memrID=? ORDER BY meJour",
            {GetKeyValue()});
        lines().Clear();
        for (const QVariantList &row : rows) {
            TNodeCom *line = lines().Add();
            line->SetId(valueAs<int>(row[0]));
            line->StoredPosition = valueAs<int>(row[1]);
            line->SetValue(days, row[2]);
            line->SetValue(percent, row[3]);
        }
        return true;
    }
    void CollectLineValues(TTreeListCom &, TNodeCom &line) override
    {
        AddLineValue("meID", line.GetId());
        AddLineValue("memrID", GetKeyValue());
        AddLineValue("meJour", line.Index());
        for (const TreeColumn *column : {days, percent, date})
            AddLineColumnValue(line, column);
    }
};

inline void registerRooms()
{
    registerFoundation();
    registerBusiness();
}

template <class Object>
std::unique_ptr<Object> loaded(const QVariant &key)
{
    auto object = create<Object>();
    object->SetKeyValue(key);
    CHECK_INVARIANT(object->Refresh());
    return object;
}

template <class Object>
std::unique_ptr<Object> appended(const QVariant &key)
{
    auto object = create<Object>();
    CHECK_INVARIANT(object->Append());
    object->SetKeyValue(key);
    return object;
}

/// The rows of a query: "1 30, 2 60".
inline QString selected(const QString &sql)
{
    QStringList lines;
    for (const QVariantList &row : GetAppDatabase().rows(sql)) {
        QStringList texts;
        for (const QVariant &value : row)
            texts << (isNull(value) ? "NULL" : comparableText(value));
        lines << texts.join(' ');
    }
    return lines.join(", ");
}

inline int lockCount()
{
    return GetAppDatabase().SelectInteger("SELECT COUNT(*) FROM AppLock");
}

} // namespace sample
