#include "foundation/options/OwnCompanies.h"

#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/installation/VersionInfo.h"
#include "foundation/options/Options.h"

#include <QFileInfo>

namespace {

bool isDemo(const QString &companyFile)
{
    return companyFile.compare(demoCompanyFile(), Qt::CaseInsensitive) == 0;
}

} // namespace

QString shippedDemoFile()
{
    return JoinPath(programFolder(),
                    "Demo/DovozirevUdadovodariz" + GetVersionCode() + '.' + GetAppVars().DataFileExt);
}

QString demoCompanyFile()
{
    return JoinPath(GetAppOptions().PathData(), fileNameOf(shippedDemoFile()));
}

QStringList ownCompanies()
{
    QStringList files = GetAppOptions().MRUList();
    files.removeIf([](const QString &file) { return isDemo(file); });
    std::ranges::stable_partition(files, std::not_fn(isPutAside));
    return files;
}

bool isPutAside(const QString &companyFile)
{
    return GetAppOptions().MRUAside().contains(QFileInfo(companyFile).absoluteFilePath(),
                                               Qt::CaseInsensitive);
}

void putAside(const QString &companyFile, bool aside)
{
    if (aside == isPutAside(companyFile))
        return;
    TAppOptions &options = GetAppOptions();
    const QString file = QFileInfo(companyFile).absoluteFilePath();
    QStringList files = options.MRUAside();
    files.removeIf([&](const QString &other) { return other.compare(file, Qt::CaseInsensitive) == 0; });
    if (aside)
        files << file;
    options.SetMRUAside(files);
    if (options.SaveOnDestroy)
        options.SaveToFile();
}

bool hasCompaniesBeside(const QString &companyFile)
{
    const QStringList own = ownCompanies();
    const bool isAmongThem = own.contains(QFileInfo(companyFile).absoluteFilePath(), Qt::CaseInsensitive);
    return !isDemo(companyFile) && own.size() > (isAmongThem ? 1 : 0);
}
