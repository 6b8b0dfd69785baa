#pragma once

// In this product each user has rights of his own: his form offers no group.

#include "business/RecordTypes.h"
#include "business/records/UserRecords.h"
#include "screens/users/UserForms.h"
#include "screens/users/UserLists.h"

class TUserVy : public TUser {
public:
    static constexpr int NavigatorType = RecordType::ProductUser;
    using TUser::TUser;
};

class TUserGroupVy : public TUserGroup {
public:
    static constexpr int NavigatorType = RecordType::ProductUserGroup;
    using TUserGroup::TUserGroup;
};

class TfrmNDFUserVy : public TfrmNDFUser {
public:
    static constexpr int FormId = RecordType::ProductUser;

protected:
    bool offersGroups() const override { return false; }
};

class TfrmNDLUserVy : public TfrmNDLUser {
public:
    static constexpr int FormId = Screen::listOf(RecordType::ProductUser);

protected:
    DefaultColumns defaultColumns() const override
    {
        return {.shown = {"utID", "utNom", "utConnecte"}, .order = "utNom", .hidden = {"utConnecte"}};
    }
};
