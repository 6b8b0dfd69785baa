#include "platform/database/DatabaseFile.h"

#include "platform/Translation.h"
#include "platform/database/Presence.h"
#include "platform/database/SqliteFile.h"
#include "platform/files/Sharing.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>
#include <QUuid>

#include <sqlite3.h>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

QByteArray native(const QString &fileName)
{
    return QFile::encodeName(fileName);
}

/// The file itself where the name is a link, since it is replaced by renaming.
QString resolved(const QString &fileName)
{
    const QFileInfo info(fileName);
    return info.exists() ? info.canonicalFilePath() : info.absoluteFilePath();
}

QString journalOf(const QString &fileName)
{
    return resolved(fileName) + "-journal";
}

/// The failure of the last system call.
DatabaseError systemFailure(const QString &fileName)
{
    const int number = errno;
    const bool noRight = number == EACCES || number == EPERM || number == EROFS;
    const auto kind = noRight                                ? DatabaseError::ReadOnly
                      : number == ENOSPC || number == EDQUOT ? DatabaseError::DiskFull
                                                             : DatabaseError::Other;
    return DatabaseError(kind, QDir::toNativeSeparators(fileName) + ": " + qt_error_string(number), number);
}

void deleteFile(const QString &fileName)
{
    if (::unlink(native(fileName).constData()) != 0 && errno != ENOENT)
        throw systemFailure(fileName);
}

bool flushToDisk(const QString &path)
{
    const int descriptor = ::open(native(path).constData(), O_RDONLY | O_CLOEXEC);
    const auto closing = qScopeGuard([descriptor] { ::close(descriptor); });
    return descriptor >= 0 && ::fsync(descriptor) == 0;
}

/// Made here and not by SQLite, which would keep the others of a shared folder from writing. Its journal gets
/// the same rights, without which nobody else could undo the work of a program that crashed.
void makeEmptyFile(const QString &fileName)
{
    const int descriptor =
        ::open(native(fileName).constData(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    if (descriptor < 0)
        throw systemFailure(fileName);
    ::close(descriptor);
    shareWithFolder(fileName);
}

/// A file that is written beside its target and removed unless it takes the target's place. Whoever makes one
/// has the target for himself, so any other that lies there was left by a crash.
class Successor {
public:
    explicit Successor(const QString &target)
        : target_(resolved(target)),
          name_(target_ + '.' + QUuid::createUuid().toString(QUuid::Id128).first(8) + ".tmp")
    {
        removeAbandoned();
        makeEmptyFile(name_);
    }
    ~Successor()
    {
        QFile::remove(journalOf(name_));
        QFile::remove(name_);
    }
    Q_DISABLE_COPY_MOVE(Successor)

    const QString &name() const { return name_; }

    void takePlace()
    {
        inheritRights();
        if (!flushToDisk(name_))
            throw systemFailure(target_);
        settleJournal();
        if (::rename(native(name_).constData(), native(target_).constData()) != 0)
            throw systemFailure(target_);
        // Not every file system can flush a folder, and the file is in its place either way.
        flushToDisk(QFileInfo(target_).path());
    }

private:
    void removeAbandoned() const
    {
        const QFileInfo target(target_);
        const QRegularExpression successor('^' + QRegularExpression::escape(target.fileName()) +
                                           R"(\.[0-9a-f]{8}\.tmp(-journal)?$)");
        for (const QString &name : target.dir().entryList(QDir::Files).filter(successor))
            target.dir().remove(name);
    }

    void inheritRights() const
    {
        struct stat old = {};
        if (::stat(native(target_).constData(), &old) != 0)
            return;
        // Only root may give a file away; everybody else can at least keep its group.
        if (::chown(native(name_).constData(), old.st_uid, old.st_gid) != 0)
            std::ignore = ::chown(native(name_).constData(), uid_t(-1), old.st_gid);
        ::chmod(native(name_).constData(), old.st_mode & 0777);
    }

    /// The journal that a crash left beside the old file would be played into the new one.
    void settleJournal() const
    {
        if (!QFile::exists(journalOf(target_)))
            return;
        try {
            SqliteFile(target_, SqliteFile::Existing);
        } catch (const DatabaseError &) {
            // Opening mends the old file, in case it has to stay; one beyond mending is still to be replaced.
        }
        deleteFile(journalOf(target_));
    }

    QString target_;
    QString name_;
};

void copyPages(SqliteFile &source, const QString &target)
{
    SqliteFile copy(target, SqliteFile::Existing);
    // Within one read, so that others' saves can't make the copy start again.
    source.run("BEGIN");
    source.run("SELECT COUNT(*) FROM sqlite_master");
    sqlite3_backup *backup = sqlite3_backup_init(copy.handle(), "main", source.handle(), "main");
    const bool done = backup && sqlite3_backup_step(backup, -1) == SQLITE_DONE;
    if (sqlite3_backup_finish(backup) != SQLITE_OK || !done)
        throw copy.error();
}

void keepAsOld(const QString &fileName)
{
    const QFileInfo info(fileName);
    const bool isOldItself = info.suffix().compare(u"OLD", Qt::CaseInsensitive) == 0;
    const QString old =
        info.dir().filePath((isOldItself ? info.fileName() : info.completeBaseName()) + ".OLD");
    deleteFile(old);
    // A second name, not a move: at no moment is the company without its file.
    if (::link(native(fileName).constData(), native(old).constData()) != 0 && !QFile::copy(fileName, old))
        throw systemFailure(old);
}

} // namespace

void DatabaseFile::create(const QString &fileName)
{
    if (QFileInfo::exists(fileName))
        throw DatabaseError(DatabaseError::Other,
                            tr("Ce fichier existe déjà :") + ' ' + QDir::toNativeSeparators(fileName));
    makeEmptyFile(fileName);
    auto undo = qScopeGuard([&] { QFile::remove(fileName); });
    deleteFile(journalOf(fileName));
    SqliteFile(fileName, SqliteFile::Existing); // NOLINT(bugprone-unused-raii): opening it is the test
    undo.dismiss();
}

void DatabaseFile::copy(const QString &fileName, const QString &target)
{
    const Presence reader(fileName, Presence::Shared);
    SqliteFile source(fileName, SqliteFile::Existing);
    const Presence alone(target, Presence::Exclusive);
    Successor successor(target);
    copyPages(source, successor.name());
    successor.takePlace();
}

void DatabaseFile::compact(const QString &fileName)
{
    refuseEmpty(fileName);
    const Presence alone(fileName, Presence::Exclusive);
    Successor successor(fileName);
    {
        SqliteFile file(fileName, SqliteFile::Existing);
        if (file.isReadOnly())
            throw DatabaseError(DatabaseError::ReadOnly, QDir::toNativeSeparators(fileName));
        file.run("VACUUM INTO ?", {successor.name()});
    }
    verify(successor.name());
    keepAsOld(resolved(fileName));
    successor.takePlace();
}

void DatabaseFile::replace(const QString &fileName, const QString &replacement)
{
    verify(replacement);
    copy(replacement, fileName);
    QFile::remove(replacement);
}

void DatabaseFile::remove(const QString &fileName)
{
    if (!QFileInfo(fileName).dir().exists())
        return;
    const Presence alone(fileName, Presence::Exclusive);
    const QString journal = journalOf(fileName);
    deleteFile(fileName);
    deleteFile(journal);
}

void DatabaseFile::refuseEmpty(const QString &fileName)
{
    if (const QFileInfo info(fileName); info.isFile() && info.size() == 0)
        throw DatabaseError(DatabaseError::NotOurs, QDir::toNativeSeparators(fileName));
}

void DatabaseFile::verify(const QString &fileName)
{
    refuseEmpty(fileName);
    const QString verdict =
        SqliteFile(fileName, SqliteFile::Existing).run("PRAGMA integrity_check(1)").first().first();
    if (verdict != u"ok")
        throw DatabaseError(DatabaseError::Damaged, QDir::toNativeSeparators(fileName) + '\n' + verdict);
}

bool DatabaseFile::isInUse(const QString &fileName)
{
    return Presence::isAnybodyIn(fileName);
}

QStringList DatabaseFile::sideFiles(const QString &fileName)
{
    return {journalOf(fileName), Presence::sideFile(fileName)};
}
