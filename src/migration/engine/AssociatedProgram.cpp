#include "migration/engine/AssociatedProgram.h"

#include "platform/files/IniFile.h"

#include <QFileInfo>
#include <QMimeDatabase>
#include <QProcess>
#include <QStandardPaths>

namespace {

constexpr int PatienceInMilliseconds = 5000;

/// The file of the desktop's default entry for that type.
QString desktopEntryFor(const QMimeType &type)
{
    QProcess query;
    query.start("xdg-mime", {"query", "default", type.name()});
    if (!query.waitForFinished(PatienceInMilliseconds))
        return {};
    QString name = QString::fromLocal8Bit(query.readAllStandardOutput()).trimmed();
    while (!name.isEmpty()) {
        const QString file = QStandardPaths::locate(QStandardPaths::ApplicationsLocation, name);
        // An entry in a sub-folder is named with "-" for each "/".
        const qsizetype dash = name.indexOf('-');
        if (!file.isEmpty() || dash < 0)
            return file;
        name[dash] = '/';
    }
    return {};
}

/// Also of "env LANG=es program %f".
QString programOf(const QString &command)
{
    for (const QString &word : QProcess::splitCommand(command)) {
        const bool setsVariable = word.contains('=') && !word.startsWith('/');
        if (!setsVariable && QFileInfo(word).fileName() != u"env")
            return QFileInfo(word).isAbsolute() ? word : QStandardPaths::findExecutable(word);
    }
    return {};
}

} // namespace

QString associatedProgram(const QString &extension)
{
    const QMimeType type =
        QMimeDatabase().mimeTypeForFile("company" + extension, QMimeDatabase::MatchExtension);
    const QString entry = type.isDefault() ? QString() : desktopEntryFor(type);
    if (!QFileInfo(entry).isReadable())
        return {};
    const QFileInfo program(programOf(IniFile::load(entry).value("Desktop Entry", "Exec")));
    // A program keeps its files beside itself, not beside a link to it.
    return program.exists() ? program.canonicalFilePath() : program.filePath();
}
