#pragma once

#include "migration/engine/Drives.h"

#include <QHash>
#include <QStringList>

#include <functional>
#include <optional>

struct FilePair;
struct WalkRules;

enum class MigrationEvent {
    Item,       ///< a folder is about to be copied
    Done,       ///< that folder is finished
    Error,      ///< the run stops, or can't start
    Warning,    ///< during a run: what became of that folder instead
    LeftBehind, ///< something in that folder that Tarvos won't have; the run goes on
};

struct NamedFolder {
    QString name; ///< "PathData"
    QString folder;
};
using NamedFolders = QList<NamedFolder>;

/// Copies the folders of the older product into those of Tarvos, and gives its company files the new
/// extension. It converts no database.
///
/// Sources and option files are only read. However a run ends, each target is the old file or the whole new
/// one, and another run completes the work. It tells through `OnEvent` and asks through `Prompts`.
class TAppMigration {
public:
    /// What a missing key of [From] or [To] reads as.
    static inline const QString Missing = "ERROR";

    TAppMigration();
    virtual ~TAppMigration() = default;

    std::function<void(const QString &text, MigrationEvent kind)> OnEvent = [](auto &&...) {};
    /// Asked often during a run, also inside a file. False stops it.
    std::function<bool()> KeepGoing = [] { return true; };
    std::function<qint64(const QString &path)> FreeBytes = DriveFreeBytes;

    bool Running = false;
    QStringList IgnoreFiles;
    QStringList IgnoreFileExts;
    NamedFolders SourcePaths;
    NamedFolders DestPaths;
    QHash<QString, QString> Messages;

    // Of each product: the extension of its company files, its name, its option file and its data folder.
    // Once located, the option file is a full name, or the data folder when there is no such file.
    QString SrcFileExt, SrcFileInf, SrcFileIni, SrcPathDat;
    QString DstFileExt, DstFileInf, DstFileIni, DstPathDat;

    /// Takes the four folders from an option file, or from below a folder; any other name changes nothing.
    /// Throws for a file that can't be read as an option file.
    virtual void ReadPaths(const QString &fileName, NamedFolders &paths) const;
    /// Ends with `LocateOptionFiles`.
    virtual void LoadSettings(const QString &settingsFile);
    /// Each tells its failure, the source's as a warning and the destination's as an error, and throws it.
    virtual void ReadSource();
    virtual void ReadDestination();
    /// Finds and reads both. It tells what fails and doesn't throw it.
    virtual void LocateOptionFiles();

    /// True when it reached its end; otherwise an error has said why not.
    bool Run();

private:
    enum class Side { Source, Destination };
    void LocateOptionFile(Side side);
    void readOrTell(const QString &fileName, NamedFolders &paths, MigrationEvent failure);

    // The run (MigrationRun.cpp). What stops it is thrown.
    void CheckSpace() const;
    void copyFolder(const NamedFolder &source);
    void CopyTree(const QString &source, const QString &destination);
    void copyPlainFile(const FilePair &files);
    std::optional<QString> RewriteDocument(const FilePair &files);
    bool mayWrite(const FilePair &files) const;
    QString destinationOf(const NamedFolder &source) const;
    WalkRules walkRules() const;
    void pause() const;
    [[noreturn]] void cannotCreate(const QString &folder) const;
    [[noreturn]] void abort() const;
};
