#include "maintenance/company/CompanyPlaces.h"

#include "foundation/company/DatabaseLocation.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/files/Sharing.h"
#include "platform/values/Collation.h"

#include <QDir>

namespace {

/// Where the file itself lies, be it a link or not.
QString placeOf(const QString &file)
{
    const QFileInfo info(findIgnoringCase(file));
    return info.dir().canonicalPath() + '/' + info.fileName();
}

QStringList otherCompanies(const QString &companyFile)
{
    const TAppOptions &options = GetAppOptions();
    QStringList files = QStringList(openCompanyFile()) + options.MRUList();
    files << QFileInfo(companyFile).canonicalFilePath();
    for (const QString &folder : {options.PathData(), folderOf(companyFile)}) {
        for (const QFileInfo &entry :
             QDir(folder).entryInfoList({"*." + GetAppVars().DataFileExt}, QDir::Files))
            files << entry.filePath();
    }
    // A link to this company goes with it.
    files.removeIf([place = placeOf(companyFile)](const QString &file) {
        return !FileExistsQuiet(file) || placeOf(file) == place ||
               QFileInfo(findIgnoringCase(file)).canonicalFilePath() == place;
    });
    return files;
}

/// One that lies beside the company file counts too, unless the user has said that it is another: a company
/// that was moved with its database names the former folder until it is opened.
bool mayUse(const QString &companyFile, const CompanyDatabase &database)
{
    const auto company = create<TAppDatabaseADO>();
    company->SetFileName(companyFile);
    company->TAppDatabase::LoadFromFile();
    const CompanyDatabase named = databaseOf(*company);
    const CompanyDatabase beside{
        .DatabaseName = JoinPath(folderOf(placeOf(companyFile)), fileNameOf(named.DatabaseName))};
    return isSameDatabase(named, database) || (named.IsAccess && isSameDatabase(beside, database) &&
                                               !isOneFile(beside.DatabaseName, company->IgnoredDatabase()));
}

} // namespace

QString companySharingDatabase(const QString &companyFile, const CompanyDatabase &database)
{
    const QStringList others = otherCompanies(companyFile);
    const auto found = std::ranges::find_if(others, [&](const QString &other) {
        try {
            return mayUse(other, database);
        } catch (const Error &) {
            return false; // a damaged company file names none
        }
    });
    return found == others.end() ? QString() : *found;
}

QString companySharingFiles(const QString &companyFile)
{
    const QStringList others = otherCompanies(companyFile);
    const auto found =
        std::ranges::find_if(others, [folder = linkedFolderOf(companyFile)](const QString &other) {
            return sameText(linkedFolderOf(other), folder);
        });
    return found == others.end() ? QString() : *found;
}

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
