#pragma once

// The business objects of the small tables that other records refer to.

#include "business/RecordTypes.h"
#include "business/objects/TableObject.h"

/// A record that can't be deleted while one of its delete checks finds a row; the refusal is shown.
class ReferenceRecord : public TAppObjDB {
public:
    using TAppObjDB::TAppObjDB;

protected:
    void bind(const QString &tableName, const QString &keyField);
    /// Refuses the save when another record holds the same text in that column.
    void requireUnique(const QString &column);
    bool DoDelete() override;
};

/// A record that names a country, which must exist; "fldLibel" shows its name.
class RecordWithCountry : public ReferenceRecord {
public:
    using ReferenceRecord::ReferenceRecord;

protected:
    void DeclareFields() override;
    void DoFieldChange(TAppObjField *changed) override;

private:
    QString countryColumn() const;
};

/// A post code.
class TVyCP : public RecordWithCountry {
public:
    static constexpr int NavigatorType = RecordType::PostCode;
    using RecordWithCountry::RecordWithCountry;

protected:
    void BindTable() override;
};

/// A province.
class TVyDepartement : public RecordWithCountry {
public:
    static constexpr int NavigatorType = RecordType::Province;
    using RecordWithCountry::RecordWithCountry;

protected:
    void BindTable() override;
};

class TVyUnite : public ReferenceRecord {
public:
    static constexpr int NavigatorType = RecordType::Unit;
    using ReferenceRecord::ReferenceRecord;

protected:
    void BindTable() override;
    void DeclareFields() override;
};

/// A new family tracks stock.
class TVyFamilleArticle : public ReferenceRecord {
public:
    static constexpr int NavigatorType = RecordType::ArticleFamily;
    using ReferenceRecord::ReferenceRecord;

protected:
    void BindTable() override;
    bool InitNewRecord() override;
};

/// A country. No two have the same name, and the company's own can't be deleted.
class TVyPays : public ReferenceRecord {
public:
    static constexpr int NavigatorType = RecordType::Country;
    using ReferenceRecord::ReferenceRecord;

protected:
    void BindTable() override;
    bool DoValidate() override;
    bool DoDelete() override;
};

/// A form of address.
class TVyCivilite : public ReferenceRecord {
public:
    static constexpr int NavigatorType = RecordType::Title;
    using ReferenceRecord::ReferenceRecord;

protected:
    void BindTable() override;
    bool DoValidate() override;
};

class TVyFamilleClient : public ReferenceRecord {
public:
    static constexpr int NavigatorType = RecordType::CustomerFamily;
    using ReferenceRecord::ReferenceRecord;

protected:
    void BindTable() override;
};

/// A bank account of the company. At most one is the main account; wrong check digits are only warnings.
class TVyBanque : public ReferenceRecord {
public:
    static constexpr int NavigatorType = RecordType::Bank;
    using ReferenceRecord::ReferenceRecord;

protected:
    void BindTable() override;
    bool InitNewRecord() override;
    void DoAssignTo(TAppObjData &destination) override;
    void DoFieldChange(TAppObjField *changed) override;
    bool DoValidate() override;

private:
    /// Why this can't be the main account that it is marked as; empty when it can, or isn't marked.
    QString objectionToMainAccount() const;
    void checkBankDetails();
};

/// A stock move.
class TVyMvtStock : public ReferenceRecord {
public:
    static constexpr int NavigatorType = RecordType::StockMove;
    using ReferenceRecord::ReferenceRecord;

protected:
    void BindTable() override;
};

class TVyFamilleFourn : public ReferenceRecord {
public:
    static constexpr int NavigatorType = RecordType::SupplierFamily;
    using ReferenceRecord::ReferenceRecord;

protected:
    void BindTable() override;
};

/// A place inside a depot.
class TLocalisation : public ReferenceRecord {
public:
    using ReferenceRecord::ReferenceRecord;

protected:
    void BindTable() override;
};

class TVyLocalisation : public TLocalisation {
public:
    static constexpr int NavigatorType = RecordType::Location;
    using TLocalisation::TLocalisation;

protected:
    void BindTable() override;
};

/// An entry of the log of events.
class TVyEvenement : public ReferenceRecord {
public:
    static constexpr int NavigatorType = RecordType::Event;
    using ReferenceRecord::ReferenceRecord;

protected:
    void BindTable() override;
};

void registerReferenceRecords();
