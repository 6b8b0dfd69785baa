#include "migration/engine/Migration.h"

#include "foundation/installation/Paths.h"
#include "migration/engine/AssociatedProgram.h"
#include "migration/engine/ComponentProperties.h"
#include "platform/Error.h"
#include "platform/files/CodePage.h"
#include "platform/files/IniFile.h"
#include "platform/values/Format.h"

namespace {

constexpr std::pair<const char *, const char *> DefaultMessages[] = {
    {"ErrNoSrc", "Erreur : SrcFileExt manquant dans le .ini."},
    {"ErrNoDst", "Erreur : DstFileExt manquant dans le .ini."},
    {"ErrNoSrcIni", "Erreur : SrcFileIni manquant dans le .ini."},
    {"ErrNoDstIni", "Erreur : DstFileIni manquant dans le .ini."},
    {"IniNotFound", "Fichier %s non trouvé"},
    {"NotFound", "Fichier ou répertoire introuvable :"},
    {"NotDefined", "Fichier ou répertoire non défini dans le migration.ini."},
    {"CannotCreateDir", "Création impossible du répertoire %s. Vérifier vos droits."},
    {"FileExists", "Le fichiers %s existe déjà. Voulez-vous l'écraser ?"},
    {"Abort", "Opération interrompue."},
    {"WrongFileIniFormat", "Le fichier %s n'a pas un format correct."},
    {"NotEnougthSpace",
     "Espace insuffisant sur le lecteur %s. Nécessaire: %s Octet(s). Disponible: %s Octet(s)."},
    {"DefaultPathNameSoft", "Vel\\"},
};

NamedFolders usualFoldersIn(const QString &dataFolder)
{
    NamedFolders folders;
    for (const QString name : {"Report", "Template", "LinkedFile", "Data"})
        folders << NamedFolder{"Path" + name, JoinPath(dataFolder, name)};
    return folders;
}

/// Nothing for a text that is no option file's.
std::optional<NamedFolders> foldersOfOptions(const QString &options, const QString &ownFolder)
{
    if (!options.section('\n', 0, 0).contains("object"))
        return std::nullopt;
    NamedFolders folders = usualFoldersIn(ownFolder);
    try {
        for (auto &[name, folder] : folders) {
            if (const QString given = GetComponentProperty(name, options); !given.isEmpty())
                folder = withForwardSlashes(given);
        }
    } catch (const Error &) {
        return std::nullopt; // the caller's message names the file
    }
    return folders;
}

void setFolder(NamedFolders &folders, const NamedFolder &wanted)
{
    const auto old = std::ranges::find_if(folders, [&](const NamedFolder &candidate) {
        return candidate.name.compare(wanted.name, Qt::CaseInsensitive) == 0;
    });
    (old == folders.end() ? folders.emplace_back() : *old) = wanted;
}

QStringList valuesOf(const IniFile &settings, const QString &section)
{
    QStringList values;
    for (const QString &key : settings.keys(section))
        values << settings.value(section, key);
    return values;
}

NamedFolders defaultFolders(const IniFile &settings, const QString &section, const QString &dataFolder)
{
    NamedFolders folders;
    for (const QString &name : settings.keys(section)) {
        const QString folder = withForwardSlashes(settings.value(section, name));
        const bool isRelative = !folder.isEmpty() && !folder.startsWith('/') && !IsDriveOnly(folder.left(2));
        folders << NamedFolder{name, isRelative ? JoinPath(dataFolder, folder) : folder};
    }
    return folders;
}

/// Empty when there is none.
QString optionFileBeside(const QString &program)
{
    return program.isEmpty() ? QString()
                             : FirstExistingFile({findIgnoringCase(withExtension(program, ".INI"))});
}

} // namespace

TAppMigration::TAppMigration()
{
    for (const auto &[key, text] : DefaultMessages)
        Messages[key] = text;
}

void TAppMigration::LoadSettings(const QString &settingsFile)
{
    const IniFile settings = IniFile::load(settingsFile);
    for (const auto &[key, text] : DefaultMessages)
        Messages[key] = settings.value("AppMigStrings", key, text);
    const QString makersFolder = JoinPath(GetCommonAppDataFolder(), Messages["DefaultPathNameSoft"]);

    SrcFileExt = settings.value("From", "SrcFileExt", Missing);
    SrcFileInf = settings.value("From", "SrcFileInf", Missing);
    SrcFileIni = settings.value("From", "SrcFileIni", Missing);
    SrcPathDat = JoinPath(makersFolder, settings.value("From", "SrcPathDat", withExtension(SrcFileIni, {})));
    DstFileExt = settings.value("To", "DstFileExt", Missing);
    DstFileInf = settings.value("To", "DstFileInf", Missing);
    DstFileIni = settings.value("To", "DstFileIni", Missing);
    DstPathDat = JoinPath(makersFolder, settings.value("To", "DstPathDat", withExtension(DstFileIni, {})));

    IgnoreFiles = valuesOf(settings, "IgnoreFile");
    IgnoreFileExts = valuesOf(settings, "IgnoreFileExt");
    SourcePaths = defaultFolders(settings, SrcFileExt, SrcPathDat);
    DestPaths = defaultFolders(settings, DstFileExt, DstPathDat);
    LocateOptionFiles();
}

void TAppMigration::LocateOptionFiles()
{
    LocateOptionFile(Side::Source);
    LocateOptionFile(Side::Destination);
    for (const auto read : {&TAppMigration::ReadSource, &TAppMigration::ReadDestination}) {
        try {
            (this->*read)();
        } catch (const Error &) {
            // It has been told, and the user may still choose another source.
        }
    }
}

void TAppMigration::LocateOptionFile(Side side)
{
    const bool isSource = side == Side::Source;
    QString &optionFile = isSource ? SrcFileIni : DstFileIni;
    const QString &dataFolder = isSource ? SrcPathDat : DstPathDat;
    const QString name = optionFile;

    optionFile = optionFileBeside(associatedProgram(isSource ? SrcFileExt : DstFileExt));
    if (!optionFile.isEmpty())
        return;
    if (name == Missing) {
        optionFile = Missing;
        return OnEvent(Messages[isSource ? "ErrNoSrcIni" : "ErrNoDstIni"], MigrationEvent::Error);
    }
    // The older product's names may come in any case; Tarvos looks for its own just as they are written.
    const QString usual = JoinPath(dataFolder, name);
    optionFile = isSource ? findIgnoringCase(usual) : usual;
    if (FileExistsQuiet(optionFile))
        return;
    optionFile = dataFolder;
    if (isSource)
        OnEvent(Format(Messages["IniNotFound"], name), MigrationEvent::Warning);
}

void TAppMigration::ReadSource()
{
    readOrTell(findIgnoringCase(SrcFileIni), SourcePaths, MigrationEvent::Warning);
}

void TAppMigration::ReadDestination()
{
    readOrTell(DstFileIni, DestPaths, MigrationEvent::Error);
}

void TAppMigration::readOrTell(const QString &fileName, NamedFolders &paths, MigrationEvent failure)
{
    try {
        ReadPaths(fileName, paths);
    } catch (const Error &error) {
        OnEvent(error.message(), failure);
        throw;
    }
}

void TAppMigration::ReadPaths(const QString &fileName, NamedFolders &paths) const
{
    if (FileExistsQuiet(fileName)) {
        const auto folders = foldersOfOptions(decodeText(readFile(fileName)), folderOf(fileName));
        if (!folders)
            throw Error(Format(Messages["WrongFileIniFormat"], fileName));
        paths = *folders;
    } else if (FolderExists(fileName)) {
        for (const NamedFolder &folder : usualFoldersIn(fileName))
            setFolder(paths, folder);
    }
}
