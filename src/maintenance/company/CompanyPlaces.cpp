#include "maintenance/company/CompanyPlaces.h"

#include "foundation/company/DatabaseLocation.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "foundation/options/OwnCompanies.h"
#include "platform/database/Connection.h"
#include "platform/files/Sharing.h"
#include "platform/values/Collation.h"
#include "platform/values/Value.h"

#include <QDir>

namespace {

/// Where the file itself lies, be it a link or not.
QString placeOf(const QString &file)
{
    const QFileInfo info(findIgnoringCase(file));
    return info.dir().canonicalPath() + '/' + info.fileName();
}

/// What the main window's title calls the company. Empty when it can't be read, or lies on a server.
QString titleOf(const QString &companyFile)
{
    try {
        const CompanyDatabase database = namedDatabase(companyFile);
        if (!database.IsAccess || !FileExistsQuiet(database.DatabaseName))
            return {};
        Connection connection;
        connection.open(connectionStringFor(FileSource{.fileName = findIgnoringCase(database.DatabaseName)}));
        return valueAs<QString>(connection.value("SELECT soValue FROM Societe WHERE soField=?", {"soNom"}));
    } catch (const Error &) {
        return {}; // a damaged one is known by its file
    }
}

/// Those that exist, the open one first, then the recent ones.
QStringList knownCompanies(const QString &companyFile)
{
    const TAppOptions &options = GetAppOptions();
    QStringList files = QStringList(openCompanyFile()) + options.MRUList();
    for (const QString &folder : {options.PathData(), folderOf(companyFile)}) {
        for (const QFileInfo &entry :
             QDir(folder).entryInfoList({"*." + GetAppVars().DataFileExt}, QDir::Files))
            files << entry.filePath();
    }
    files << QFileInfo(companyFile).canonicalFilePath();
    files.removeIf([](const QString &file) { return !FileExistsQuiet(file); });
    return files;
}

QStringList otherCompanies(const QString &companyFile)
{
    QStringList files = knownCompanies(companyFile);
    // A link to this company goes with it.
    files.removeIf([place = placeOf(companyFile)](const QString &file) {
        return placeOf(file) == place || QFileInfo(findIgnoringCase(file)).canonicalFilePath() == place;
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

QString companyLookingLike(const QString &companyFile)
{
    const QStringList known = ownCompanies() + knownCompanies(companyFile);
    const QString title = titleOf(companyFile);
    const auto found = std::ranges::find_if(known, [&](const QString &file) {
        return FileExistsQuiet(file) && (sameText(fileNameOf(file), fileNameOf(companyFile)) ||
                                         (!title.isEmpty() && titleOf(file) == title));
    });
    return found == known.end() || isSameFile(*found, companyFile) ? QString() : *found;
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
