#include "migration/engine/FileCopy.h"

#include "foundation/installation/Paths.h"
#include "platform/Translation.h"
#include "platform/database/DatabaseError.h"
#include "platform/database/DatabaseFile.h"
#include "platform/database/Presence.h"
#include "platform/values/Format.h"

#include <filesystem>

#include <unistd.h>

namespace {

constexpr qint64 PieceSize = 1 << 20;

[[noreturn]] void cannotRead(const QFile &file)
{
    throw Error(Format(tr("Impossible de lire le fichier « %s » : %s"), file.fileName(), file.errorString()));
}

[[noreturn]] void cannotWrite(const QString &fileName, const QString &reason)
{
    throw Error(Format(tr("Impossible d'écrire le fichier « %s » : %s"), fileName, reason));
}

/// By its extension too, since a crash may have left it without its header.
bool isDatabase(const QString &fileName)
{
    if (fileName.endsWith(".mdb", Qt::CaseInsensitive))
        return true;
    QFile file(fileName);
    return FileExistsQuiet(fileName) && file.open(QIODevice::ReadOnly) &&
           file.read(16).startsWith("SQLite format 3");
}

QString journalOf(const QString &database)
{
    return DatabaseFile::sideFiles(database).first();
}

/// A copy that is complete and on the disk, and only waits for `finish()` to give it its name.
class ReadyCopy : public AtomicFile {
public:
    ReadyCopy(const FilePair &files, const std::function<void()> &pause)
        : AtomicFile(files.target, {.ownerOnly = files.isPrivate()})
    {
        QFile source(files.source);
        if (!source.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
            cannotRead(source);
        QByteArray piece(PieceSize, Qt::Uninitialized);
        while (const qint64 size = source.read(piece.data(), PieceSize)) {
            if (size < 0)
                cannotRead(source);
            if (write(piece.constData(), size) != size)
                cannotWrite(fileName(), errorString());
            pause();
        }
        if (!flush())
            cannotWrite(fileName(), errorString());
        // With today's date, an old report model would pass for newer than the one that Tarvos ships.
        setFileTime(source.fileTime(FileModificationTime), FileModificationTime);
        if (::fsync(handle()) != 0 && errno != EINVAL)
            cannotWrite(fileName(), qt_error_string(errno));
    }
};

void refuseOpen(const QString &database)
{
    if (DatabaseFile::isInUse(database))
        throw DatabaseError(DatabaseError::InUse, database);
}

void removeIfThere(const QString &fileName)
{
    if (QFile file(fileName); file.exists() && !file.remove())
        cannotWrite(fileName, file.errorString());
}

void copyDatabase(const FilePair &files, const std::function<void()> &pause)
{
    refuseOpen(files.source);
    const Presence alone(files.target, Presence::Exclusive);
    const FilePair journals{journalOf(files.source), journalOf(files.target)};
    ReadyCopy database(files, pause);
    std::optional<ReadyCopy> journal;
    if (QFile::exists(journals.source))
        journal.emplace(journals, pause);
    // Whoever has opened it meanwhile may have changed a part that was copied already.
    refuseOpen(files.source);

    // Two files can't change in one step. An instant without a database does no harm; one in which it lacks
    // its journal, or has another's, would damage it.
    if (journal || QFile::exists(journals.target)) {
        removeIfThere(QFileInfo(files.target).canonicalFilePath());
        removeIfThere(journals.target);
    }
    if (journal)
        journal->finish();
    database.finish();
}

} // namespace

bool FilePair::isOneFile() const
{
    std::error_code oneIsMissing;
    return std::filesystem::equivalent(source.toStdU16String(), target.toStdU16String(), oneIsMissing);
}

bool FilePair::isSideFile() const
{
    const QString ending = source.mid(source.lastIndexOf('-'));
    const auto isItsEnding = [&](const QString &sideFile) { return sideFile.endsWith(ending); };
    return !ending.contains('/') && std::ranges::any_of(DatabaseFile::sideFiles(source), isItsEnding) &&
           (isDatabase(source.chopped(ending.size())) || isDatabase(target.chopped(ending.size())));
}

bool FilePair::isPrivate() const
{
    return !QFile::permissions(source).testAnyFlags(QFile::ReadGroup | QFile::ReadOther);
}

void copyFile(const FilePair &files, const std::function<void()> &pause)
{
    if (isDatabase(files.source) || isDatabase(files.target))
        copyDatabase(files, pause);
    else
        ReadyCopy(files, pause).finish();
}
