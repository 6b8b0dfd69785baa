#pragma once

#include "business/RecordTypes.h"
#include "business/objects/TableObject.h"
#include "foundation/rights/UserRights.h"

/// A row that holds rights: a user or a group. `Rights` follows the row when it is loaded, appended or
/// cancelled, and is written with it; whoever changes a right calls `SetModified`.
class TUserCom : public TAppObjDB {
public:
    using TAppObjDB::TAppObjDB;

    const std::unique_ptr<TAppUser> Rights = createAppUser();
    QString InfosField;
    QString NameField;
    /// A user has taken the rights of another group, or a group those of administrators.
    std::function<void(TUserCom &)> OnRightsLoaded;

    /// False, without a message, when the row has gone.
    bool LockRecord() override;

    virtual void LoadRights();
    virtual QString GetPrefix() const = 0;
    virtual bool GetBlocked() const { return false; }
    virtual bool GetConnected() const { return true; }
    virtual bool IsAdministrator() const { return false; }
    virtual QString GetRightsText() const;
    virtual void SetBlocked(bool) {}
    virtual void SetConnected(bool) {}
    virtual void ShowPasswordPlaceholder() {}

    // The rest of the interface, which nothing in the program calls.

    /// Whether the right holds one of the bits. Administrators hold all, and everybody one that doesn't
    /// exist.
    bool HasRight(int rightID, int mask) const;

protected:
    void BindTable() override;
    bool InitNewRecord() override;
    bool DoLoad() override;
    bool DoWrite() override;
    bool RestoreValues() override;
    void DoAssignTo(TAppObjData &destination) override;
    /// Runs a query that counts; a failure becomes a message and gives nothing.
    std::optional<int> count(const QString &sql, const QVariant &value);
    /// Deletes the row unless the query counts something for its key.
    bool deleteUnless(const QString &sql, const QString &refusal);
};

/// Making it a group of administrators gives it every right back. One with members can't be deleted.
class TUserGroup : public TUserCom {
public:
    static constexpr int NavigatorType = RecordType::UserGroup;
    using TUserCom::TUserCom;

    QString GetPrefix() const override { return "ug"; }

protected:
    void BindTable() override;
    void DoFieldChange(TAppObjField *changed) override;
    bool DoValidate() override;
    bool DoDelete() override;
};

/// A user, who has the rights of his group or, without one, his own.
///
/// The stored form of the password never enters the object: the field "utMotDePas" holds the placeholder
/// until a password is typed, and again once that is saved. An untouched password stays as stored; a new user
/// without one, or an emptied field, gets the empty password. Neither the built-in administrator nor a user
/// who is connected can be deleted.
class TUser : public TUserCom {
public:
    static constexpr int NavigatorType = RecordType::User;
    static constexpr const char *PasswordPlaceholder = "¤¤¤¤¤¤¤";
    using TUserCom::TUserCom;

    /// Must equal a typed password exactly.
    QString PasswordConfirmation;

    void LoadRights() override;
    QString GetPrefix() const override { return "ut"; }
    bool GetBlocked() const override { return field("utBloque").GetAsBoolean(); }
    bool GetConnected() const override { return field("utConnecte").GetAsBoolean(); }
    bool isBuiltInAdministrator() const;
    /// The built-in administrator, known by his code, or a stored member of a group of administrators.
    bool IsAdministrator() const override;
    QString GetRightsText() const override;
    void SetBlocked(bool blocked) override { field("utBloque").SetAsBoolean(blocked); }
    void SetConnected(bool connected) override { field("utConnecte").SetAsBoolean(connected); }
    void ShowPasswordPlaceholder() override;

protected:
    void BindTable() override;
    void DeclareFields() override;
    bool DoLoad() override;
    void DoFieldChange(TAppObjField *changed) override;
    bool DoValidate() override;
    bool DoWrite() override;
    bool DoDelete() override;

private:
    TAppObjField &password() const { return field("utMotDePas"); }
    TAppObjField &group() const { return field("utugID"); }
    /// Nothing while the field holds the placeholder.
    std::optional<QString> typedPassword() const;
    void loadGroupRights();
    void writePassword();
};
