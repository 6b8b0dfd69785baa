#pragma once

#include "business/RecordTypes.h"
#include "business/objects/TableObject.h"
#include "settlements/third_parties/PostalAddress.h"

struct TradeSide;

/// A person at a customer, a prospect or a supplier. It belongs to at most one third party, of its own type.
///
/// Saving a contact that has moved is one transaction with both third parties: the former one loses it as its
/// main and delivery contact, and the new one takes it as its main contact if it has none. This base class
/// serves a stored contact of any type.
class TVyContactTiers : public TAppObjDB {
public:
    using TAppObjDB::TAppObjDB;
    static constexpr int NavigatorType = RecordType::Contact;

    /// Cleared while the third party is being edited elsewhere: it is then neither checked nor written.
    bool MaintainTiers = true;
    /// The new third party is saving this contact, and writes its own row.
    bool SavedFromTiers = false;

    // Of the class; all empty in this base.
    virtual QString GetTiersType() const { return {}; }
    QString GetTiersCaption() const;
    QString GetTiersPrefix() const;
    QString GetTiersTable() const;

    bool HasValidTiers() const;
    int CountTiers() const;
    void UpdateIsMain() { Recalc(); }

    void PrepareListTemplate(TListTemplate &list) override;

protected:
    void BindTable() override;
    void DeclareFields() override;
    bool DoLoad() override;
    bool InitNewRecord() override;
    void DoFieldChange(TAppObjField *field) override;
    void DoCalcFields() override;
    bool DoValidate() override;
    bool DoWrite() override;
    bool DoDelete() override;

private:
    /// Of the record, else of the class.
    QString tiersType() const;
    const TradeSide &side() const;
    QString tiersCode() const;
    void tiersChanged();
    bool updateThirdParties();

    std::optional<PostalAddress> address_;
    bool undoingTiers_ = false;
};

class TVyContactClientProspect : public TVyContactTiers {
public:
    using TVyContactTiers::TVyContactTiers;
};

class TVyContactClient : public TVyContactClientProspect {
public:
    using TVyContactClientProspect::TVyContactClientProspect;
    static constexpr int NavigatorType = RecordType::CustomerContact;

    QString GetTiersType() const override { return "C"; }
    QString GetObjectCaption() const override;
};

class TVyContactProspect : public TVyContactClientProspect {
public:
    using TVyContactClientProspect::TVyContactClientProspect;
    static constexpr int NavigatorType = RecordType::ProspectContact;

    QString GetTiersType() const override { return "P"; }
    QString GetObjectCaption() const override;
};

class TVyContactFournisseur : public TVyContactTiers {
public:
    using TVyContactTiers::TVyContactTiers;
    static constexpr int NavigatorType = RecordType::SupplierContact;

    QString GetTiersType() const override { return "F"; }
    QString GetObjectCaption() const override;
};

/// "Customer", "Prospect" or "Supplier" for a contact's type; empty for any other.
QString tiersCaptionOfType(const QString &typeCode);
