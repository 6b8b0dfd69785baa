#include "maintenance/backup/RemovableDisks.h"

#include "foundation/installation/Paths.h"
#include "maintenance/SharedTexts.h"
#include "maintenance/backup/RunLog.h"
#include "maintenance/zip/SpannedZip.h"
#include "maintenance/zip/StagedFile.h"
#include "maintenance/zip/Zip.h"
#include "platform/messages/Prompts.h"

#include <QDir>
#include <QScopeGuard>
#include <QStorageInfo>

namespace {

constexpr TextId NextDisk{1293};
constexpr TextId StoppedAtDisk{1304};
constexpr TextId InsertDisk{1305};
constexpr TextId DiskHoldsArchive{1306};
constexpr TextId InsertAnotherDisk{1307};
constexpr TextId DiskIsFull{1308};

constexpr qint64 LeastFreeSpace = 1'024'000;
/// What the file system needs for itself, beside the bytes of the file.
constexpr qint64 Slack = 128 * 1024;

class DiskWriter {
public:
    DiskWriter(const QString &archive, const RemovableDrive &drive, const QString &name, RunLog &log)
        : archive_(archive), cutter_(archive), drive_(drive), file_(JoinPath(drive.folder, name)), log_(log)
    {
    }

    void run()
    {
        const auto tidy = qScopeGuard([this] {
            if (!cutter_.isDone() && cutter_.hasWritten(file_))
                QFile::remove(file_);
        });
        for (disk_ = 1; !cutter_.isDone(); ++disk_) {
            if (disk_ > 1)
                log_.add(FormatText(NextDisk, disk_));
            CheckDrive();
            writePiece();
        }
    }

private:
    qint64 freeSpace() const
    {
        const qint64 free =
            drive_.freeSpace ? drive_.freeSpace() : QStorageInfo(drive_.folder).bytesAvailable();
        return free < 0 ? std::numeric_limits<qint64>::max() / 2 : free;
    }

    bool isAccessible() const
    {
        return FolderExists(drive_.folder) && CheckFolderAccess(drive_.folder, true);
    }

    /// A confirmed Cancel throws; one that the user takes back is given like any other answer.
    Answer askUser(const QString &text, MessageKind kind, Answers buttons, Answer usual = Answer::Ok) const
    {
        const Answer answer = ask({text, kind, buttons | Answer::Cancel, usual, LoadText(Text::Backup)});
        if (answer == Answer::Cancel && confirm(LoadText(Text::AskToStopBackup))) {
            log_.add(LoadText(StoppedAtDisk));
            throw EAbort();
        }
        return answer;
    }

    /// Whether the disk that is in will do; otherwise the user has been told why not.
    bool diskWillDo() const
    {
        // Replacing an earlier piece of this very archive would ruin it.
        if (cutter_.hasWritten(file_)) {
            askUser(LoadText(InsertAnotherDisk), MessageKind::Warning, Answer::Ok);
            return false;
        }
        if (QFile::exists(file_)) {
            const Answer answer = askUser(FormatText(DiskHoldsArchive, QDir::toNativeSeparators(file_)),
                                          MessageKind::Warning, Answer::Yes | Answer::No, Answer::No);
            if (answer == Answer::No)
                showWarning(LoadText(InsertAnotherDisk));
            if (answer != Answer::Yes)
                return false;
        }
        if (freeSpace() + QFileInfo(file_).size() >= std::max(LeastFreeSpace, cutter_.leastRoom() + Slack))
            return true;
        askUser(FormatText(DiskIsFull, disk_), MessageKind::Information, Answer::Ok);
        return false;
    }

    void CheckDrive() const
    {
        for (bool askFirst = disk_ > 1;; askFirst = false) {
            if (askFirst || !isAccessible())
                askUser(LoadText(InsertDisk) + ' ' + QString::number(disk_), MessageKind::Warning,
                        Answer::Ok);
            if (isAccessible() && diskWillDo())
                return;
        }
    }

    void writePiece()
    {
        StagedFile::removeAbandoned({file_});
        if (QFile old(file_); old.exists() && freeSpace() - Slack < cutter_.roomForTheRest() && !old.remove())
            throw writeFailure(file_, old.errorString());
        const qint64 room = freeSpace() - Slack;
        const qint64 size = QFileInfo(archive_).size();
        StagedFile piece(file_);
        // The file systems of most disks know no rights, which is no reason to go without a backup.
        QFile::setPermissions(piece.name(), QFile::permissions(archive_));
        piece.write([&](QFile &file) {
            cutter_.writePiece(file, room, [&](qint64 done) { log_.showFile(file_, done, size); });
        });
        piece.place();
    }

    QString archive_;
    ZipCutter cutter_;
    const RemovableDrive &drive_;
    QString file_;
    RunLog &log_;
    int disk_ = 1;
};

} // namespace

QString RemovableDrive::caption() const
{
    return QDir::toNativeSeparators(folder) + (label.isEmpty() ? QString() : " (" + label + ')');
}

QList<RemovableDrive> removableDrives()
{
    QList<RemovableDrive> drives;
    for (const QStorageInfo &volume : QStorageInfo::mountedVolumes()) {
        const bool isDisk = volume.device().startsWith("/dev/");
        if (isDisk && volume.isReady() && !volume.isReadOnly() && !IsOnFixedDrive(volume.rootPath()))
            drives << RemovableDrive{.folder = volume.rootPath(), .label = volume.name()};
    }
    return drives;
}

void copyToDisks(const QString &archive, const RemovableDrive &drive, const QString &name, RunLog &log)
{
    DiskWriter(archive, drive, name, log).run();
}
