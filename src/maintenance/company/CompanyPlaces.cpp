#include "maintenance/company/CompanyPlaces.h"

#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "platform/files/Sharing.h"
#include "platform/values/Collation.h"

bool isSameDatabase(const CompanyDatabase &a, const CompanyDatabase &b)
{
    if (a.IsAccess != b.IsAccess)
        return false;
    if (!a.IsAccess)
        return sameText(a.DatabaseName, b.DatabaseName) &&
               (sameText(a.server.server, b.server.server) ||
                (!a.server.address.isEmpty() && sameText(a.server.address, b.server.address)));
    return isOneFile(a.DatabaseName, b.DatabaseName);
}

QString linkedFolderOf(const QString &companyFile)
{
    const QString all = GetAppOptions().PathLinkedFile(), file = fileNameOf(companyFile);
    const QString name = file.left(file.lastIndexOf('.'));
    const bool namesAFolder = name.trimmed().count('.') < name.trimmed().size();
    return namesAFolder && !all.isEmpty() ? JoinPath(all, name) : QString();
}
