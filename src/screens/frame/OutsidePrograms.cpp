#include "screens/frame/OutsidePrograms.h"

#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"

#include <QDir>
#include <QTimer>

namespace {

constexpr TextId UpdaterMissing{454};
constexpr std::chrono::minutes UpdaterDelay{2};

struct KnownProgram {
    const char *name;
    TextId caption;
    int imageIndex;
    const char *key; ///< the maker's identifier, or the name of the program's file
    bool isMakers;
};

constexpr KnownProgram KnownPrograms[] = {
    {"VelCompta", TextId{390}, Picture::Accounting, "Compta", true},
    {"VelPaye", TextId{391}, Picture::Payroll, "Paye", true},
    {"MSWord", TextId{394}, Picture::OfficeWordProcessor, "winword.exe", false},
    {"MSExcel", TextId{395}, Picture::OfficeSpreadsheet, "excel.exe", false},
    {"MSAccess", TextId{396}, Picture::OfficeDatabase, "MSAccess.exe", false},
    {"MSFrontpage", TextId{397}, Picture::OfficeWebEditor, "frontpg.exe", false},
    {"MSOutlook", TextId{398}, Picture::OfficeMail, "outlook.exe", false},
    {"MSPPoint", TextId{399}, Picture::OfficePresentation, "powerpnt.exe", false},
};

QString updaterFile()
{
    return updaterIsUsed() ? TAppWebClientHelper::GetClientPath() : QString();
}

} // namespace

QList<OutsideProgram> installedPrograms()
{
    QList<OutsideProgram> programs;
    for (const KnownProgram &known : KnownPrograms) {
        const QString file =
            known.isMakers ? GetLatestApplicationPath(known.key) : GetAppPathsEntry(known.key);
        if (FileExistsQuiet(file))
            programs << OutsideProgram{known.name, LoadText(known.caption), file, known.imageIndex,
                                       known.isMakers};
    }
    return programs;
}

QString calculatorProgram()
{
    for (const char *name : {"gnome-calculator", "kcalc", "mate-calc", "galculator", "xcalc", "calc.exe"}) {
        if (const QString file = GetAppPathsEntry(name); !file.isEmpty())
            return file;
    }
    return {};
}

void startProgram(const QString &file, const QString &parameters)
{
    if (!ShellOpenFile(file, parameters))
        showError(tr("Impossible d'ouvrir « %1 ».").arg(QDir::toNativeSeparators(file)));
}

bool updaterIsUsed()
{
    return GetAppWebClientHelperClass() && GetAppWebClientHelperClass()->IsUpdaterAvailable();
}

void runUpdater(const QString &parameters)
{
    if (const QString file = updaterFile(); !file.isEmpty())
        startProgram(file, parameters);
    else
        showError(LoadText(UpdaterMissing));
}

void scheduleUpdater(QObject &owner)
{
    if (updaterFile().isEmpty())
        return;
    QTimer::singleShot(UpdaterDelay, &owner, [] {
        if (const QString file = updaterFile(); !file.isEmpty())
            ShellOpenFile(file, "/Update");
    });
}
