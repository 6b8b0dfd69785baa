#pragma once

// The lists of customers and prospects, suppliers and representatives. Moving from row to row asks the
// database nothing.

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "record_screens/third_parties/KindList.h"

inline constexpr int ThirdPartyListHelp = 1302;

/// Customers and prospects together. Its commands follow the kind of the current row.
class TfrmNDLClient : public KindList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Customer);
    static constexpr int RightsType = Right::Customers;
    static constexpr int WindowImage = Picture::Client;
    static constexpr int HelpContext = ThirdPartyListHelp;

    /// Names what the active tab shows.
    QString GetCaption() const override;

protected:
    const Kinds &kinds() const override;
    DefaultColumns defaultColumns() const override;
    void BuildActions() override;
    void ApplyFilterTab() override;
    void RowChanged() override;

private:
    void addActionFor(bool prospects, ActionSpec spec);
    void convertProspect();

    bool onProspect_ = false;
};

class TfrmNDLProspect : public TfrmNDLClient {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Prospect);
    static constexpr int WindowImage = Picture::Prospect;
};

class TfrmNDLFournisseur : public TfrmNDList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Supplier);
    static constexpr int RightsType = Right::Suppliers;
    static constexpr int WindowImage = Picture::Fournisseur;
    static constexpr int HelpContext = ThirdPartyListHelp;

    QString GetCaption() const override;

protected:
    DefaultColumns defaultColumns() const override;
    void BuildActions() override;

private:
    void OpenContacts();
};

class TfrmNDLRepresentant : public TfrmNDList {
public:
    static constexpr int FormId = Screen::listOf(RecordType::Representative);
    static constexpr int RightsType = Right::ReferenceTables;
    static constexpr int WindowImage = Picture::Representant;
    static constexpr int HelpContext = ThirdPartyListHelp;

    QString GetCaption() const override;

protected:
    DefaultColumns defaultColumns() const override { return {.shown = {"rpID", "rpNom"}, .order = "rpNom"}; }
};
