#pragma once

#include "platform/Create.h"

#include <QStringList>

#include <array>
#include <functional>
#include <memory>
#include <vector>

/// The operations that a right can grant; a right's value and a check's mask are sums of them.
namespace RightBit {
inline constexpr int Access = 1; ///< What dialogs ask for. A right that holds it passes every check.
inline constexpr int Create = 2;
inline constexpr int Delete = 4;
inline constexpr int Other = 8; ///< No screen offers it.
inline constexpr int Print = 16;
inline constexpr int Modify = 32;
inline constexpr int View = 64;
inline constexpr int Duplicate = 128;
/// The usual default of a screen's right: 246.
inline constexpr int Screen = Create | Delete | Print | Modify | View | Duplicate;
} // namespace RightBit

/// The rights of the framework; ProductOptions.h adds those of the product.
namespace Right {
inline constexpr int None = -1; ///< Asks for nothing; also the ID of a group.
inline constexpr int CopyCompany = 2;
inline constexpr int Options = 802;
inline constexpr int UserFields = 806;
inline constexpr int DesignReports = 1000;
} // namespace Right

struct TAppUserRight;

/// One level of the tree of rights. A right keeps its address as long as the tree lives.
class TAppUserRights {
public:
    /// Updates the right of that ID, else that of that caption, in this subtree; else appends one.
    TAppUserRight &AddRight(int id, const QString &caption, int defaultValue);

    /// Both search depth first and give null when there is none; captions are compared without case.
    TAppUserRight *FindByID(int id) const;
    TAppUserRight *FindByCaption(const QString &caption) const;
    /// The rights and groups of the whole subtree, depth first.
    QList<TAppUserRight *> all() const;

    int Count() const { return static_cast<int>(items_.size()); }
    TAppUserRight &GetItem(int index) const { return *items_.at(index); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

    // The rest of the interface, which nothing in the program calls.

    /// 0 when there is no such right.
    int GetValueByID(int id) const;

private:
    TAppUserRight *findFirst(const std::function<bool(const TAppUserRight &)> &matches) const;

    std::vector<std::unique_ptr<TAppUserRight>> items_;
};

struct TAppUserRight {
    int ID = Right::None;
    QString Caption;
    int DefaultValue = 0; ///< The operations that the right offers.
    int InitialValue = 0; ///< Only values that differ from it are stored.
    int Value = 0;        ///< The operations that are granted.
    int TriggerMask = 0;  ///< The bits of Value that bring the linked rights with them.
    TAppUserRights SubRights;
    TAppUserRights LinkedRights; ///< Each names another right and holds the bits that it gains.
};

/// A user with his rights: decides what he may do, and turns his rights into the stored text and back.
/// Made by `createAppUser()`; who he is, is for the log-in to say.
class TAppUser : public Creatable {
public:
    static constexpr const char *AdministratorCode = "ADM";

    bool LoggedIn = false;
    QString UserCode;
    QString UserName;
    QString Password; ///< As typed at log-in.
    QString GroupCode;
    std::array<QString, 33> RightNames; ///< The name of each bit, by its index.
    std::function<void(TAppUserRight &)> OnRightChange;

    TAppUserRights &Rights() { return rights_; }
    const TAppUserRights &Rights() const { return rights_; }

    /// Whether one of the operations of `mask` is granted; unless `silent`, a refusal is told to the user.
    /// The administrator, a negative ID and a right that nobody declared always pass.
    bool CheckRight(int id, int mask, bool silent) const;

    /// A line "ID=value" for each right that differs from its initial value.
    QStringList GetRightsText() const;
    /// Replaces all rights: those that `text` doesn't name return to their initial values.
    /// Throws, and changes nothing, when a line holds something else than numbers.
    void SetRightsText(const QString &text);
    void ResetRights();

    void SetRightBitName(int mask, const QString &name);

    /// Whoever may create, modify or print may view; true when that bit had to be added.
    bool ApplyImpliedRights(int id, bool applyLinks);
    void DoRightChange(TAppUserRight &right);

    // The rest of the interface, which nothing in the program calls.

    /// The index of the lowest bit; -1 for 0.
    static int RightBitIndex(int mask);
    /// 0 when no bit has that name.
    int IndexOfRightName(const QString &name) const;
    /// Once right `id` holds a bit of `triggerMask`, right `ids[i]` gains `bits[i]`.
    void SetLinkedRights(int id, int triggerMask, const QList<int> &bits, const QList<int> &ids);
    TAppUserRights *GetLinkedRights(int id) const;

protected:
    void opening() override;
    virtual void DefineRights();

private:
    TAppUserRights rights_;
};

using AppUserClass = std::function<std::unique_ptr<TAppUser>()>;

/// Makes users of the registered class, TAppUser unless the product gave its own.
AppUserClass &GetAppUserClass();
template <class T>
void SetAppUserClass()
{
    GetAppUserClass() = [] { return create<T>(); };
}
inline std::unique_ptr<TAppUser> createAppUser()
{
    return GetAppUserClass()();
}

using UserRightCheck = std::function<bool(int id, int mask, bool silent)>;

/// An open database offers its user's rights to the whole program. Of several, the oldest answers.
void RegisterUserRightCheck(UserRightCheck check, const void *database);
void UnregisterUserRightCheck(const void *database);
/// Whether the current user may do that; true while no database is open.
bool CheckUserRight(int id, int mask, bool silent);
