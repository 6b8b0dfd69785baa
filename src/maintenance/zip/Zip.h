#pragma once

// Standard zip files, written and read piece by piece, so that no file is ever held in memory. Every failure
// throws `Error`. What a callback throws ends the work and reaches the caller.

#include "platform/Error.h"

#include <QDateTime>
#include <QFileDevice>

struct zip;

/// Hears that `bytes` of the file of that index have been done; first with 0.
using ZipProgress = std::function<void(qsizetype index, qint64 bytes)>;

struct ZipItem {
    QString file;
    QString name; ///< in the archive, with forward slashes
};

/// Replaces `archive` by one with these files, at least one. Their dates and rights are kept. A file that
/// changes while it is read is a failure.
void writeZip(const QString &archive, const QList<ZipItem> &items, const QString &comment = {},
              const ZipProgress &progress = {});

struct ZipEntry {
    qsizetype index = 0;
    QString name; ///< with forward slashes, but otherwise as the archive has it: it may lead anywhere
    qint64 size = 0;
    qint64 packedSize = 0;
    QDateTime modified;
    QFileDevice::Permissions permissions; ///< none when the archive doesn't tell
};

/// An entry whose content is not what the archive's directory says.
class DamagedZipEntry : public Error {
public:
    DamagedZipEntry(const QString &name, quint32 found, quint32 expected);

    QString name;
    quint32 foundCrc;
    quint32 expectedCrc;
};

class ZipReader {
public:
    explicit ZipReader(const QString &archive);
    ~ZipReader();
    Q_DISABLE_COPY_MOVE(ZipReader)

    /// The files; entries that only name a folder are left out.
    const QList<ZipEntry> &entries() const { return entries_; }
    /// Unpacks an entry into `target`, or only checks it when that is null.
    void extract(const ZipEntry &entry, QFileDevice *target, const ZipProgress &progress = {}) const;

private:
    zip *archive_ = nullptr;
    QList<ZipEntry> entries_;
};

/// Both give the usual sentence, with the name of the file and the reason.
Error readFailure(const QString &file, const QString &reason);
Error writeFailure(const QString &file, const QString &reason);
