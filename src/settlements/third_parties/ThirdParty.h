#pragma once

#include "business/RecordTypes.h"
#include "business/objects/MasterDetailObject.h"
#include "foundation/installation/NumberedTexts.h"
#include "settlements/third_parties/AccountPlan.h"
#include "settlements/third_parties/ContactLists.h"
#include "settlements/third_parties/PartyFigures.h"
#include "settlements/third_parties/PostalAddress.h"

enum class AddressBlock { Main, Delivery };

/// How a kind of third party numbers its records.
struct AutoNumKeys {
    QString counter;
    TextId firstCode;
    QString parameter; ///< switches the numbering on
};

/// What tells customers, prospects, suppliers and representatives apart.
struct TiersKind {
    QString typeCode;
    int number; ///< for the contact picker
    TextId caption = {};
    QString table;
    AutoNumKeys autoNum;
    const TradeSide *side = nullptr;            ///< null for those who don't trade with us
    const ObjDataClass *contactClass = nullptr; ///< likewise
    int webLogKind = 0;                         ///< 0 when the web shop doesn't know the kind
};

/// A customer, prospect, supplier or sales representative.
///
/// - A save or a delete is one transaction with the changes to its contacts and to the web log. A delete only
///   detaches the contacts.
/// - The stored balance belongs to payments and documents (settlements/third_parties/Balances.h). A
///   save moves it by what this object has added to it, and otherwise leaves it alone.
/// - The figures drawn from documents and payments are read once a load, or later by `LoadFigures`; until
///   then they are blank.
class TVyTiersCom : public TAppObjDBMD {
public:
    using TAppObjDBMD::TAppObjDBMD;

    // The kind

    virtual const TiersKind &kind() const = 0;
    QString GetObjectCaption() const override { return LoadText(kind().caption); }
    /// "C", "P", "F" or "R".
    QString GetTypeCode() const { return kind().typeCode; }
    int GetTiersKind() const { return kind().number; }
    const AutoNumKeys &GetAutoNumKeys() const { return kind().autoNum; }
    const ObjDataClass *GetContactClass() const { return kind().contactClass; }
    int GetContactNavigatorType() const { return HasContacts() ? GetContactClass()->NavigatorType : -1; }

    bool IsTradingParty() const { return kind().side != nullptr; }
    bool HasContacts() const { return GetContactClass() != nullptr; }
    bool HasDeliveryAddress() const { return IsTradingParty(); }
    bool HasCountry() const { return IsTradingParty(); }
    bool HasNII() const { return IsTradingParty(); }
    bool HasAccountingType() const { return IsTradingParty(); }
    virtual bool HasBalance() const { return false; }
    /// A prospect has been made a customer, and isn't saved yet.
    virtual bool IsKindChanged() const { return false; }

    // Fields

    const QString &GetPrefix() const { return prefix_; }
    /// "CP" gives "clCP", or "clLivrCP" where there is a delivery address.
    QString ColumnName(const QString &name, AddressBlock block = AddressBlock::Main) const;
    TAppObjField &column(const QString &name, AddressBlock block = AddressBlock::Main) const
    {
        return field(ColumnName(name, block));
    }
    QString code() const { return column("ID").GetAsString(); }

    /// All but the contact.
    void CopyAddressToDelivery();

    // Account and figures

    bool AccountCheckEnabled = false; ///< a typed account is looked up in the chart of accounts
    bool AccountAutoBuild = false;
    /// Whoever loads the record only to read or change its columns saves three queries by clearing this.
    bool loadsFigures = true;
    /// Throws `DatabaseError`.
    void LoadFigures();
    bool hasFigures() const { return isNew() || figures_; }
    /// The balance, the opening balance or the credit limit has changed, and the overrun is up to date.
    std::function<void()> OnBalanceChange;

    static int GetMoneyDecimals();
    static AccountMode GetAccountMode();
    /// Only a new record has its account built.
    void BuildCompte();
    /// By how much the balance passes the credit limit; 0 without a limit.
    virtual Currency overrun() const { return {}; }
    /// As it is shown; empty for a new record, and without figures.
    QString GetOpenBalance(DueAge age) const;

    // Contacts. What is attached or detached here is written by the next save, and dropped by `Cancel`.

    /// The `coType` that a save gives them.
    QString GetContactType() const;
    QString GetMainContact() const { return column("coID").GetAsString(); }
    void SetMainContact(const QString &id) { column("coID").SetAsString(id); }
    bool IsMainContact(const QString &id) const { return sameCode(GetMainContact(), id); }
    QString deliveryContact() const { return column("coID", AddressBlock::Delivery).GetAsString(); }

    /// Attaches an existing contact, after asking the user when it serves elsewhere. False when there is no
    /// such contact of this kind or the record can't be edited; the user's No isn't a failure.
    bool AddContact(const QString &id, bool silent = false);
    /// With `checkStored`, the next save detaches it if it is stored under this third party; otherwise it is
    /// only forgotten.
    void RemoveContact(const QString &id, bool checkStored = true);
    /// Starts afresh from the stored contacts or, without `onLoad`, takes in what others have changed.
    void LoadContacts(bool onLoad = false);
    /// Selects coID, coNom, coFonction, coTiersID, coTel, coFax and coMail of the contacts as they would be
    /// saved, without the delivery contact.
    QString GetContactsSQL();
    /// A refusal is shown.
    bool LockContacts();
    bool UnlockContacts();

    // For the save of a contact, inside its transaction. Each loads the third party of the present key and
    // saves it if need be.

    bool contactHasLeft(const QString &id);
    bool contactHasJoined(const QString &id);

    // The rest of the interface, which nothing in the program calls.

    QString GetPceTable() const { return IsTradingParty() ? kind().side->documentTable : QString(); }
    QString GetPceTablePrefix() const;
    bool IsGoodPayer() const;

protected:
    void closing() override;
    void BindTable() override;
    void DeclareFields() override;
    bool DoLoad() override;
    bool InitNewRecord() override;
    bool RestoreValues() override;
    void DoAssignTo(TAppObjData &destination) override;
    void DoFieldChange(TAppObjField *field) override;
    void DoCalcFields() override;
    bool DoValidate() override;
    bool PrepareWrite() override;
    bool DoDelete() override;

    /// Refuses the delete while rows of `table`, which the text `what` names, refer to this third party.
    void refuseDeleteWhileIn(const QString &table, const QString &column, TextId what);
    /// A new record has none, whatever was loaded before it.
    QString storedText(const TAppObjField &field) const;

private:
    bool isNew() const { return State() == osInsert && !isBusy(bfLoading); }
    bool takeNewCode();
    void tradeFieldChanged(TAppObjField &field);
    void updateTaxIdKind(const TAppObjField *changed);
    void protectTaxIdKind();
    void checkBankDetails();
    void checkTaxNumbers();
    void warn(const QString &text, const QString &columnName);
    void rebaseBalance();
    bool logForWebShop(const QString &action);

    AccountPlan accountPlan() const;
    void CheckAccount();
    void declareFigures();

    enum class ContactRole { Listed, Delivery };
    QString storedContactType() const;
    bool contactExists(const QString &id) const;
    void contactColumnChanged(TAppObjField &field);
    /// Gives the third party under which the contact is stored, empty for none; nothing when the user
    /// declines.
    std::optional<QString> CheckContactChoice(const QString &id, ContactRole role);
    bool confirmChangeOfRole(const QString &id, ContactRole role);
    bool detachContacts();
    bool WriteContactLinks();
    bool WriteContactLink(const TContactList &link);
    void contactsSaved(const TContactLists &links);

    QString prefix_;
    std::vector<PostalAddress> addresses_;
    QString takenCode_; ///< from the counter, for the present new record
    std::optional<PartyFigures> figures_;
    bool checkingAccount_ = false;

    TContactLists contacts_;
    TContactLists storedContacts_; ///< as loaded or last saved
    QString contactBeingSaved_;    ///< it writes its own row
    QString contactLockGroup_;
    bool undoingContactChoice_ = false;
};

/// Customers and prospects share a table. Setting `clType` to "C" makes a prospect a customer, with its code
/// and its contacts; there is no way back once that is saved.
class TVyClientProspect : public TVyTiersCom {
public:
    using TVyTiersCom::TVyTiersCom;

    bool IsKindChanged() const override;
    void PrepareListTemplate(TListTemplate &list) override;

protected:
    void BindTable() override;
    bool InitNewRecord() override;
    void DoFieldChange(TAppObjField *field) override;
};

class TVyClient : public TVyClientProspect {
public:
    using TVyClientProspect::TVyClientProspect;
    static constexpr int NavigatorType = RecordType::Customer;

    const TiersKind &kind() const override;
    bool HasBalance() const override { return true; }
    Currency overrun() const override;
};

class TVyProspect : public TVyClientProspect {
public:
    using TVyClientProspect::TVyClientProspect;
    static constexpr int NavigatorType = RecordType::Prospect;

    const TiersKind &kind() const override;
};

class TVyFournisseur : public TVyTiersCom {
public:
    using TVyTiersCom::TVyTiersCom;
    static constexpr int NavigatorType = RecordType::Supplier;

    const TiersKind &kind() const override;

protected:
    void BindTable() override;
    void DoFieldChange(TAppObjField *field) override;
};

class TVyRepresentant : public TVyTiersCom {
public:
    using TVyTiersCom::TVyTiersCom;
    static constexpr int NavigatorType = RecordType::Representative;

    const TiersKind &kind() const override;
    QString GetObjectCaption() const override { return TAppObjDBMD::GetObjectCaption(); }

protected:
    void BindTable() override;
};

/// A customer for "C", a prospect for "P", else a supplier.
std::unique_ptr<TVyTiersCom> createTradingParty(const QString &typeCode);
