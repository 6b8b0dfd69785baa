#pragma once

#include "foundation/dictionary/SchemaDeclarations.h"

/// The framework's tables and a small schema for lists: growers in towns in regions, and their trees.
class OrchardDictionary : public TAppDictionary {
public:
    using TAppDictionary::TAppDictionary;

protected:
    void DeclareTables() override
    {
        using namespace schema;
        constexpr int NameCaption = 646;
        // clang-format off
        static constexpr Row Region[] = {
            Column{"reID",    varChar(3),  NoCaption, NotNull},
            Column{"Nom",     varChar(30), NameCaption},
            PrimaryIndex{"reID"},
        };
        static constexpr Row Town[] = {
            Column{"toID",    varChar(3),  NoCaption, NotNull},
            Column{"Nom",     varChar(30), NameCaption},
            Column{"toreID",  varChar(3),  NoCaption},
            PrimaryIndex{"toID"},
            Key{"toreID", "Region", "reID"},
        };
        static constexpr Row Grower[] = {
            Column{"grID",    varChar(10),      NoCaption, NotNull},
            Column{"Nom",     varChar(30),      NameCaption},
            Column{"grtoID",  varChar(3),       NoCaption},
            Column{"grHeir",  varChar(10),      NoCaption, Hidden},
            Column{"grOwes",  dtCurrency,       NoCaption},
            Column{"grHands", dtInteger,        NoCaption},
            Column{"grSince", dtTimeStamp,      NoCaption},
            Column{"grOwner", dtBoolean,        NoCaption},
            Column{"grNote",  Memo,             NoCaption, RichText},
            Column{"grNoteC", Memo,             NoCaption},
            Column{"grPhoto", dtLongVarBinary,  NoCaption},
            Column{"grPin",   varChar(10),      NoCaption, Secret},
            AuditColumns,
            PrimaryIndex{"grID"},
            Key{"grtoID", "Town", "toID"},
            Key{"grHeir", "Grower", "grID"},
            Key{"grID", "Tree", "trgrID"},
        };
        static constexpr Row Tree[] = {
            Column{"trgrID",  varChar(10), NoCaption, NotNull},
            Column{"trKind",  varChar(10), NoCaption, NotNull},
            PrimaryIndex{"trgrID trKind"},
        };
        static constexpr Table Tables[] = {
            {"Region", "re", NoCaption, Region},
            {"Town",   "to", NoCaption, Town},
            {"Grower", "gr", NoCaption, Grower},
            {"Tree",   "tr", NoCaption, Tree},
        };
        // clang-format on
        TAppDictionary::DeclareTables();
        declare(*this, Tables);
    }
};

inline constexpr char TownName[] = "\\Grower.grtoID\\Town.Nom";
inline constexpr char RegionName[] = "\\Grower.grtoID\\Town.toreID\\Region.Nom";
inline constexpr char TreeKind[] = "\\Grower.grID\\Tree.trKind";
