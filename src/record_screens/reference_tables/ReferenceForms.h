#pragma once

// The record forms of the small tables. Their rules are those of their business objects.

#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"
#include "screens/windows/RecordForm.h"

/// A form whose pages are made from the columns of its table.
class TfrmNDFReference : public TfrmNDForm {
public:
    static constexpr int RightsType = Right::ReferenceTables;
    static constexpr int WindowImage = Picture::Table;

protected:
    virtual ColumnsPage columnsPage() const = 0;
    void CreateControls() override;
};

class TfrmNDFUnite : public TfrmNDFReference {
public:
    static constexpr int FormId = RecordType::Unit;
    static constexpr TextId CaptionText{10608};
    static constexpr int HelpContext = 1003;

protected:
    ColumnsPage columnsPage() const override { return {.notesColumn = "unNotes"}; }
};

class TfrmNDFDep : public TfrmNDFReference {
public:
    static constexpr int FormId = RecordType::Province;
    static constexpr TextId CaptionText{11361};
    static constexpr int HelpContext = 1001;
    static constexpr int WindowImage = Picture::WebMapMap;

protected:
    ColumnsPage columnsPage() const override
    {
        return {.notesColumn = "dpNotes", .lookups = {{"dppaID", "paPays"}}};
    }
};

class TfrmNDFFamA : public TfrmNDFReference {
public:
    static constexpr int FormId = RecordType::ArticleFamily;
    static constexpr TextId CaptionText{11344};
    static constexpr int HelpContext = 1006;
    static constexpr int WindowImage = Picture::FamilleArticles;

protected:
    ColumnsPage columnsPage() const override
    {
        return {.notesColumn = "faNotes", .excluded = {"faEditCntr"}};
    }
};

class TfrmNDFPays : public TfrmNDFReference {
public:
    static constexpr int FormId = RecordType::Country;
    static constexpr TextId CaptionText{10592};
    static constexpr int HelpContext = 1000;
    static constexpr int WindowImage = Picture::Export;

protected:
    ColumnsPage columnsPage() const override { return {.notesColumn = "paNotes"}; }
};

/// The code of a stored post code can't be changed.
class TfrmNDFCP : public TfrmNDFReference {
public:
    static constexpr int FormId = RecordType::PostCode;
    static constexpr TextId CaptionText{10480};
    static constexpr int HelpContext = 1002;
    static constexpr int WindowImage = Picture::WebMapMap;

protected:
    ColumnsPage columnsPage() const override;
    void CreateControls() override;
    QStringList GetPrintParamNames() const override { return {"CPDu", "CPAu"}; }
    QVariantList GetPrintParamValues() const override;
};

class TfrmNDFLocalisation : public TfrmNDFReference {
public:
    static constexpr TextId CaptionText{3930};
    static constexpr int HelpContext = 490;
    static constexpr int WindowImage = Picture::Localisation;

protected:
    ColumnsPage columnsPage() const override { return {.notesColumn = "loNotes"}; }
};

class TfrmNDFLocalisationVy : public TfrmNDFLocalisation {
public:
    static constexpr int FormId = RecordType::Location;
};

class TfrmNDFCiv : public TfrmNDFReference {
public:
    static constexpr int FormId = RecordType::Title;
    static constexpr TextId CaptionText{11296};
    static constexpr int HelpContext = 1007;

protected:
    ColumnsPage columnsPage() const override { return {.notesColumn = "ciNotes", .excluded = {"ciID"}}; }
};

/// A family of third parties.
class TfrmNDFFamT : public TfrmNDFReference {
public:
    static constexpr int HelpContext = 1009;
};

class TfrmNDFFamilleClient : public TfrmNDFFamT {
public:
    static constexpr int FormId = RecordType::CustomerFamily;
    static constexpr int RightsType = Right::Customers;
    static constexpr TextId CaptionText{10880};
    static constexpr int WindowImage = Picture::FamilleClients;

protected:
    ColumnsPage columnsPage() const override
    {
        return {.notesColumn = "fcNotes", .excluded = {"fcEditCntr"}};
    }
};

class TfrmNDFFamilleFourn : public TfrmNDFFamT {
public:
    static constexpr int FormId = RecordType::SupplierFamily;
    static constexpr int RightsType = Right::Suppliers;
    static constexpr TextId CaptionText{10881};
    static constexpr int WindowImage = Picture::FamilleFournisseur;

protected:
    ColumnsPage columnsPage() const override { return {.notesColumn = "ffNotes"}; }
};

/// A bank account of the company. Its accounting page shows while the company lets accounts be changed.
class TfrmNDFBqe : public TfrmNDForm {
public:
    static constexpr int FormId = RecordType::Bank;
    static constexpr int RightsType = Right::Banks;
    static constexpr TextId CaptionText{10448};
    static constexpr int HelpContext = 1010;
    static constexpr int WindowImage = Picture::Banque;

protected:
    void CreateControls() override;
    void ApplyOptions() override;

private:
    void showAccountsPage();

    QWidget *accountsPage_ = nullptr;
};

void registerReferenceForms();
