#pragma once

#include "foundation/company/Database.h"
#include "foundation/rights/UserRights.h"

/// While it lives, the company's user isn't the administrator but Bea, with these rights: "203=0\n204=64".
class OtherUser {
public:
    explicit OtherUser(const QString &rights)
    {
        user_.UserCode = "BEA";
        user_.SetRightsText(rights);
    }
    ~OtherUser() { user_.UserCode = TAppUser::AdministratorCode; }
    Q_DISABLE_COPY_MOVE(OtherUser)

private:
    TAppUser &user_ = GetAppDatabase().GetAppUser();
};
