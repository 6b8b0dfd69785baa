#include "foundation/options/Options.h"

#include "foundation/SharedTexts.h"
#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/tools/TextTools.h"
#include "platform/files/CodePage.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QDir>
#include <QScopedValueRollback>

namespace {

constexpr TextId OptionsDamaged{551};
constexpr TextId BackupDamaged{1965};
constexpr TextId CopyFailed{1966};

const QString ProgramJoker = "$(App)";
const QString DataJoker = "$(AppData)";

QString backupOf(const QString &fileName)
{
    return fileName + ".bak";
}

QString shown(const QString &fileName)
{
    return QDir::toNativeSeparators(fileName);
}

void showDamaged(const QString &fileName)
{
    showError(LoadText(OptionsDamaged) + ": " + shown(fileName));
}

QString withoutEndSeparator(const QString &folder)
{
    return JoinPath(folder, {}).chopped(folder.isEmpty() ? 0 : 1);
}

void replaceFirst(QString &text, const QString &before, const QString &after)
{
    const qsizetype position = before.isEmpty() ? -1 : text.indexOf(before, 0, Qt::CaseInsensitive);
    if (position >= 0)
        text.replace(position, before.size(), after);
}

/// When all hundred numbers are taken, their files are deleted and counting starts again.
QString freeNumberedName(const QString &base, const QString &extension)
{
    constexpr int Numbers = 100;
    const auto numbered = [&](int number) { return Format("%s%.2d%s", base, number, extension); };
    for (int number = 0; number < Numbers; ++number) {
        if (!FileExistsQuiet(numbered(number)))
            return numbered(number);
    }
    for (int number = 0; number < Numbers; ++number)
        QFile::remove(numbered(number));
    return numbered(0);
}

} // namespace

QString TAppOptionsWallPaper::defaultFileName()
{
    return withExtension(programFile(), ".bmp");
}

bool TAppOptionsWallPaper::isStored(QByteArrayView property) const
{
    return property != "FileName" || FileName() != defaultFileName();
}

void TAppOptionsWallPaper::changed()
{
    if (OnChange)
        OnChange();
}

// Birth and death

void TAppOptions::opening()
{
    Creatable::opening();
    const QScopedValueRollback quiet(loading_, true);
    styles_.OnChange = wallPaper_.OnChange = [this] { changed(); };
    StylesLoaded();
    isDebug_ = !FirstExistingFile({"IsDebug", "IsDebug.txt", "IsDebug.ini"}).isEmpty();
    SetDefaultPaths();
    locateFile();
    AfterCreate();
}

void TAppOptions::closing()
{
    if (SaveOnDestroy && modified_)
        SaveToFile();
    Creatable::closing();
}

void TAppOptions::locateFile()
{
    const QString portable = withExtension(programFile(), ".ini");
    const QString name = fileNameOf(portable);
    const QString installed =
        JoinPath(DefaultUserAppDataFolder(), JoinPath("Vel/" + GetAppVarsClass().GetProductFolder(), name));
    optionsFile_ = FirstExistingFile({portable, installed});
    if (optionsFile_.isEmpty())
        optionsFile_ = JoinPath(appDataPath_, name);
    settingsPath_ = withoutEndSeparator(folderOf(optionsFile_));
    installMarkerFile_ = withExtension(programFile(), {}) + "Inst.ini";
}

// Changes

void TAppOptions::SetModified(bool modified)
{
    if (modified == modified_ || loading_)
        return;
    DoChange();
    modified_ = modified;
}

void TAppOptions::DoChange()
{
    if (!loading_ && OnChange)
        OnChange(*this);
}

void TAppOptions::setPassword(QString &scrambled, const QString &password)
{
    if (UnscrambleText(scrambled) == password.trimmed())
        return;
    // Scrambling cuts at the width and needs an even one.
    constexpr int UsualWidth = 10;
    const int evenLength = static_cast<int>(password.size() + password.size() % 2);
    scrambled = ScrambleText(password, std::max(UsualWidth, evenLength));
    changed();
}

// Folders

void TAppOptions::setFolder(QString &member, const QString &folder)
{
    const QString path = withForwardSlashes(folder);
    if (std::exchange(member, path) != path)
        changed();
}

void TAppOptions::SetPathUseDefault(bool useDefault)
{
    if (useDefault == pathUseDefault_)
        return;
    pathUseDefault_ = useDefault;
    if (useDefault)
        SetDefaultPaths();
    changed();
}

void TAppOptions::SetDefaultPaths()
{
    appDataPath_ = withoutEndSeparator(TAppVars::GetAppDataFolder());
    placeFolders(appDataPath_);
}

void TAppOptions::placeFolders(const QString &dataFolder)
{
    SetPathBackup(JoinPath(dataFolder, "Backup"));
    SetPathData(JoinPath(dataFolder, "Data"));
    SetPathHelp(JoinPath(programFolder(), "Help"));
    SetPathReport(JoinPath(dataFolder, "Report"));
    SetPathTemplate(JoinPath(dataFolder, "Template"));
    SetPathLinkedFile(JoinPath(dataFolder, "LinkedFile"));
}

void TAppOptions::followInstallMarker()
{
    QString dataFolder = programFolder();
    if (!FileExistsQuiet(installMarkerFile_)) {
        installMarkerFile_ = JoinPath(settingsPath_, fileNameOf(installMarkerFile_));
        const QString installers = DefaultUserAppDataFolder();
        if (!FileExistsQuiet(installMarkerFile_) || installers.isEmpty() ||
            !installMarkerFile_.contains(installers, Qt::CaseInsensitive))
            return;
        dataFolder = settingsPath_;
    }
    SetPathUseDefault(false);
    placeFolders(dataFolder);
}

QString TAppOptions::GetPathFilter() const
{
    return JoinPath(PathTemplate(), "Filter");
}

QString TAppOptions::GetPathColumn() const
{
    return JoinPath(PathTemplate(), "Column");
}

QString TAppOptions::GetPathFormat() const
{
    return JoinPath(PathTemplate(), "Format");
}

QString TAppOptions::GetPathForm() const
{
    return JoinPath(PathTemplate(), "Form");
}

QString TAppOptions::GetPathGrid() const
{
    return JoinPath(PathTemplate(), "Grid");
}

QString TAppOptions::GetPathOrder() const
{
    return JoinPath(PathTemplate(), "Order");
}

QString TAppOptions::GetPathExport() const
{
    return JoinPath(settingsPath_, "Export");
}

QString TAppOptions::PathWithOutJoker(const QString &path, const QString &dataFolder) const
{
    QString expanded = withForwardSlashes(path);
    replaceFirst(expanded, ProgramJoker, withoutEndSeparator(programFolder()));
    replaceFirst(expanded, DataJoker, withoutEndSeparator(dataFolder.isEmpty() ? appDataPath_ : dataFolder));
    return expanded;
}

QString TAppOptions::PathWithJoker(const QString &path) const
{
    QString shortened = withForwardSlashes(path);
    replaceFirst(shortened, withoutEndSeparator(programFolder()), ProgramJoker);
    replaceFirst(shortened, appDataPath_, DataJoker);
    return shortened;
}

// The file

bool TAppOptions::isStored(QByteArrayView property) const
{
    const bool isFolder = property.startsWith("Path") && property != "PathUseDefault";
    return !isFolder || !pathUseDefault_;
}

void TAppOptions::load(const QByteArray &content)
{
    const QScopedValueRollback quiet(loading_, true);
    readObjectText(decodeText(content), *this);
    StylesLoaded();
    AfterLoad();
}

void TAppOptions::LoadFromStream(QIODevice &stream)
{
    load(stream.readAll());
}

void TAppOptions::SaveToStream(QIODevice &stream) const
{
    const QByteArray content = writeObjectText(*this).toUtf8();
    if (stream.write(content) != content.size())
        throw Error(stream.errorString());
}

void TAppOptions::LoadFromFile(const QString &fileName)
{
    const QString name = fileName.isEmpty() ? optionsFile_ : withForwardSlashes(fileName);
    if (!FileExistsQuiet(name)) {
        if (!FileExistsQuiet(backupOf(name)))
            throw Error(FormatText(Text::FileMissing, "LoadFromFile", shown(name)));
        load(readFile(backupOf(name)));
        return;
    }
    try {
        load(readFile(name));
    } catch (const Error &) {
        recoverFromDamage(name);
    }
    if (pathUseDefault_)
        followInstallMarker();
}

void TAppOptions::recoverFromDamage(const QString &fileName)
{
    failedRead_ = true;
    showDamaged(fileName);
    if (!SaveFaultyCopy(fileName, true))
        showError(FormatText(CopyFailed, shown(fileName)));
    try {
        if (FileExistsQuiet(backupOf(fileName)))
            load(readFile(backupOf(fileName)));
    } catch (const Error &) {
        showError(FormatText(BackupDamaged, shown(backupOf(fileName))));
    }
    // Or every further start would find the same damage.
    SetModified(true);
}

QString TAppOptions::GetLastFile() const
{
    const QStringList files = MRUList();
    const auto found = std::ranges::find_if(
        files, [this](const QString &file) { return !MRUAside().contains(file, Qt::CaseInsensitive); });
    return found == files.end() ? files.value(0) : *found;
}

bool TAppOptions::SaveToFile(const QString &fileName)
{
    const QString name = fileName.isEmpty() ? optionsFile_ : withForwardSlashes(fileName);
    try {
        ForceFolders(folderOf(name));
        saveObjectFile(name, *this, {.keepBackup = !failedRead_, .ownerOnly = true});
    } catch (const Error &error) {
        showError(error.message(), LoadText(Text::ErrorTitle));
        if (!SaveFaultyCopy(name, false))
            showError(FormatText(CopyFailed, shown(name)));
        return false;
    }
    failedRead_ = false;
    QFile::remove(installMarkerFile_);
    return true;
}

bool TAppOptions::SaveFaultyCopy(const QString &fileName, bool afterRead) const
{
    const QString name = fileName.isEmpty() ? optionsFile_ : fileName;
    if (!FileExistsQuiet(name))
        return true;
    try {
        const QString base = folderOf(name) + fileNameOf(name).remove(".ini");
        writeFile(freeNumberedName(base, afterRead ? ".pbl" : ".pbs"), readFile(name), {.ownerOnly = true});
        return true;
    } catch (const Error &error) {
        showError(error.message(), LoadText(Text::ErrorTitle));
        return false;
    }
}

QString TAppOptions::ExpandURL(const QString &urlTemplate) const
{
    const TAppVars &vars = GetAppVars();
    const std::pair<QString, QString> macros[] = {
        {"%ShortName%", vars.ShortName},
        {"%Version%", vars.VersionText},
        {"%SiteName%", vars.SiteName},
        {"%PwdSite%", vars.SitePassword},
        {"%Country%", "ES"},
        {"%LangueID%", "ES"},
    };
    QString url = urlTemplate;
    for (const auto &[macro, value] : macros)
        url.replace(macro, UrlEncode(value), Qt::CaseInsensitive);
    return url;
}

TAppOptions &GetAppOptions(const QString &fileName)
{
    if (TAppOptions *existing = ProcessWide<TAppOptions>::existing())
        return *existing;
    TAppOptions &options = ProcessWide<TAppOptions>::get();
    const QString name = fileName.isEmpty() ? options.OptionsFile() : fileName;
    try {
        if (FileExistsQuiet(name) || FileExistsQuiet(backupOf(name)))
            options.LoadFromFile(name);
    } catch (const Error &) {
        showDamaged(name);
    }
    return options;
}
