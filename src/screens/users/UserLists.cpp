#include "screens/users/UserLists.h"

#include "business/records/StoredReferences.h"
#include "platform/values/Collation.h"

DefaultColumns TfrmNDLUser::defaultColumns() const
{
    return {.shown = {"utID", "utNom", "utugID", "utConnecte", "utBloque"},
            .order = "utNom",
            .hidden = {"utConnecte"}};
}

bool TfrmNDLUser::CanDelete() const
{
    return TfrmNDList::CanDelete() && !valueAs<bool>(currentValue("utConnecte")) &&
           !sameText(valueAs<QString>(GetKey()), QString(TAppUser::AdministratorCode));
}

DefaultColumns TfrmNDLUserGroup::defaultColumns() const
{
    return {.shown = {"ugNom", "ugAdminist"}, .order = "ugNom"};
}

bool TfrmNDLUserGroup::CanDelete() const
{
    return TfrmNDList::CanDelete() && !groupsInUse_.contains(valueAs<QString>(GetKey()), Qt::CaseInsensitive);
}

void TfrmNDLUserGroup::OpenList()
{
    readGroupsInUse();
    TfrmNDList::OpenList();
}

void TfrmNDLUserGroup::WMDataChanged(const WM_DATACHANGED &message)
{
    TfrmNDList::WMDataChanged(message);
    readGroupsInUse();
}

void TfrmNDLUserGroup::readGroupsInUse()
{
    groupsInUse_ = userGroupsInUse();
}
