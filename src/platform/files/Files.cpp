#include "platform/files/Files.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <QDir>

#include <fcntl.h>
#include <unistd.h>

namespace {

[[noreturn]] void cannotWrite(const QString &path, const QString &reason)
{
    throw Error(
        Format(tr("Impossible d'écrire le fichier « %s » : %s"), QDir::toNativeSeparators(path), reason));
}

[[noreturn]] void cannotWrite(const QFileDevice &file)
{
    cannotWrite(file.fileName(), file.errorString());
}

/// A new name survives a power cut only once its folder is on the disk too.
void syncFolderOf(const QString &path)
{
    const int folder =
        ::open(QFile::encodeName(QFileInfo(path).absolutePath()), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0) {
        ::fsync(folder);
        ::close(folder);
    }
}

/// The system refuses only a write of which nothing fits, so it is the second flush that learns the reason.
bool flushWhole(QFileDevice &file)
{
    return file.flush() || file.flush();
}

} // namespace

QByteArray readFile(const QString &path)
{
    QFile file(path);
    const QByteArray bytes = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    if (!file.isOpen() || file.error() != QFile::NoError)
        throw Error(Format(tr("Impossible de lire le fichier « %s » : %s"), QDir::toNativeSeparators(path),
                           file.errorString()));
    return bytes;
}

void writeFile(const QString &path, QByteArrayView bytes, const WriteOptions &options)
{
    AtomicFile file(path, options);
    if (!bytes.isEmpty())
        file.write(bytes.data(), bytes.size());
    file.finish();
}

AtomicFile::AtomicFile(const QString &path, const WriteOptions &options) : QSaveFile(path), options_(options)
{
    if (!open(QIODevice::WriteOnly) || (options.ownerOnly && !setPermissions(ReadOwner | WriteOwner)))
        cannotWrite(*this);
}

/// Goes on after a write that only partly fitted, which would otherwise pass for a success.
qint64 AtomicFile::writeData(const char *data, qint64 size)
{
    for (qint64 done = 0; done < size;) {
        const qint64 written = QSaveFile::writeData(data + done, size - done);
        if (written <= 0)
            return -1;
        done += written;
    }
    return size;
}

void AtomicFile::finish()
{
    // `commit` alone doesn't notice when the last buffer can't be written.
    const bool failedEarlier = error() != NoError;
    if (!flushWhole(*this) || failedEarlier)
        cannotWrite(*this);
    if (options_.keepBackup && QFile::exists(fileName())) {
        const bool wasPrivate = !QFile::permissions(fileName()).testAnyFlags(ReadGroup | ReadOther);
        writeFile(fileName() + ".bak", readFile(fileName()), {.ownerOnly = options_.ownerOnly || wasPrivate});
    }
    if (!commit())
        cannotWrite(*this);
    syncFolderOf(fileName());
}

void renameOver(const QString &finished, const QString &path)
{
    if (::rename(QFile::encodeName(finished), QFile::encodeName(path)) != 0)
        cannotWrite(path, qt_error_string(errno));
    syncFolderOf(path);
}

QString withForwardSlashes(QString path)
{
    return path.replace('\\', '/');
}

QString findIgnoringCase(const QString &path)
{
    const QString plain = withForwardSlashes(path);
    const QFileInfo wanted(plain);
    if (plain.isEmpty() || wanted.exists() || wanted.path() == plain)
        return plain;
    const QDir folder(findIgnoringCase(wanted.path()));
    for (const QString &name : folder.entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot)) {
        if (sameText(name, wanted.fileName()))
            return folder.filePath(name);
    }
    return plain;
}

QString pathInside(const QString &folder, const QString &name)
{
    const QString clean = QDir::cleanPath(withForwardSlashes(name));
    const bool leaves = clean == ".." || clean.startsWith("../") || QDir::isAbsolutePath(clean);
    if (leaves || clean.isEmpty() || clean == "." || clean.contains(QChar(0)))
        return {};
    return QDir(withForwardSlashes(folder)).filePath(clean);
}
