#include "maintenance/zip/Zip.h"

#include "foundation/installation/Paths.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"

#include <QDir>
#include <QFile>
#include <QScopeGuard>

#include <zip.h>
#include <zlib.h>

#include <deque>

namespace {

constexpr int PackLevel = 4;
constexpr qint64 PieceSize = 256 * 1024;
constexpr quint32 PlainFile = 0100000;

constexpr std::pair<QFileDevice::Permission, quint32> UnixRights[] = {
    {QFileDevice::ReadOwner, 0400}, {QFileDevice::WriteOwner, 0200}, {QFileDevice::ExeOwner, 0100},
    {QFileDevice::ReadGroup, 0040}, {QFileDevice::WriteGroup, 0020}, {QFileDevice::ExeGroup, 0010},
    {QFileDevice::ReadOther, 0004}, {QFileDevice::WriteOther, 0002}, {QFileDevice::ExeOther, 0001},
};

quint32 attributesOf(QFileDevice::Permissions permissions)
{
    quint32 mode = PlainFile;
    for (const auto &[permission, bit] : UnixRights)
        mode |= permissions.testFlag(permission) ? bit : 0;
    return mode << 16;
}

QFileDevice::Permissions permissionsOf(zip_t *archive, zip_uint64_t index)
{
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    QFileDevice::Permissions permissions;
    if (zip_file_get_external_attributes(archive, index, 0, &system, &attributes) == 0 &&
        system == ZIP_OPSYS_UNIX) {
        for (const auto &[permission, bit] : UnixRights)
            permissions.setFlag(permission, attributes >> 16 & bit);
    }
    return permissions;
}

/// The library speaks English; what the system refused can be said in the user's language.
QString reasonOf(zip_error_t *error)
{
    const int systemError = zip_error_system_type(error) == ZIP_ET_SYS ? zip_error_code_system(error) : 0;
    return systemError ? qt_error_string(systemError) : QString::fromLocal8Bit(zip_error_strerror(error));
}

QString textOfCode(int code)
{
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    const auto release = qScopeGuard([&] { zip_error_fini(&error); });
    return reasonOf(&error);
}

/// Feeds one file to the library, which is C: what is thrown here waits in `failure` until it has returned.
class FileFeed {
public:
    FileFeed(const QString &file, std::function<void(qint64)> progress, std::exception_ptr &failure)
        : file_(file), size_(file_.size()), modified_(QFileInfo(file).lastModified()),
          progress_(std::move(progress)), failure_(failure)
    {
    }

    static zip_int64_t callback(void *self, void *data, zip_uint64_t length, zip_source_cmd_t command)
    {
        auto &feed = *static_cast<FileFeed *>(self);
        try {
            return feed.obey(command, data, length);
        } catch (...) {
            feed.failure_ = std::current_exception();
            return -1;
        }
    }

private:
    zip_int64_t obey(zip_source_cmd_t command, void *data, zip_uint64_t length)
    {
        switch (command) {
        case ZIP_SOURCE_OPEN:
            if (!file_.open(QIODevice::ReadOnly))
                throw readFailure(file_.fileName(), file_.errorString());
            progress_(0);
            return 0;
        case ZIP_SOURCE_READ: return read(static_cast<char *>(data), qint64(length));
        case ZIP_SOURCE_CLOSE: file_.close(); return 0;
        case ZIP_SOURCE_STAT: return describe(*static_cast<zip_stat_t *>(data));
        case ZIP_SOURCE_ERROR:
            static_cast<int *>(data)[0] = ZIP_ER_READ;
            static_cast<int *>(data)[1] = 0;
            return 2 * sizeof(int);
        case ZIP_SOURCE_FREE: return 0;
        case ZIP_SOURCE_SUPPORTS: return ZIP_SOURCE_SUPPORTS_READABLE;
        default: return -1;
        }
    }

    zip_int64_t describe(zip_stat_t &stat) const
    {
        zip_stat_init(&stat);
        stat.size = size_;
        stat.mtime = modified_.toSecsSinceEpoch();
        stat.valid = ZIP_STAT_SIZE | ZIP_STAT_MTIME;
        return sizeof stat;
    }

    zip_int64_t read(char *data, qint64 length)
    {
        const qint64 count = file_.read(data, length);
        if (count < 0)
            throw readFailure(file_.fileName(), file_.errorString());
        if (count == 0 && (file_.pos() != size_ || QFileInfo(file_).lastModified() != modified_))
            throw readFailure(file_.fileName(), tr("Un autre programme est en train de le modifier."));
        if (count == 0 || file_.pos() - reported_ >= PieceSize)
            progress_(reported_ = file_.pos());
        return count;
    }

    QFile file_;
    qint64 size_;
    QDateTime modified_;
    qint64 reported_ = 0;
    std::function<void(qint64)> progress_;
    std::exception_ptr &failure_;
};

bool addFile(zip_t *archive, const ZipItem &item, FileFeed &feed)
{
    zip_source_t *source = zip_source_function(archive, FileFeed::callback, &feed);
    const zip_int64_t index =
        source ? zip_file_add(archive, item.name.toUtf8(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0) {
        zip_source_free(source);
        return false;
    }
    return zip_set_file_compression(archive, index, ZIP_CM_DEFLATE, PackLevel) == 0 &&
           zip_file_set_external_attributes(archive, index, 0, ZIP_OPSYS_UNIX,
                                            attributesOf(QFile::permissions(item.file))) == 0;
}

} // namespace

Error readFailure(const QString &file, const QString &reason)
{
    return Error(
        Format(tr("Impossible de lire le fichier « %s » : %s"), QDir::toNativeSeparators(file), reason));
}

Error writeFailure(const QString &file, const QString &reason)
{
    return Error(
        Format(tr("Impossible d'écrire le fichier « %s » : %s"), QDir::toNativeSeparators(file), reason));
}

void writeZip(const QString &fileName, const QList<ZipItem> &items, const QString &comment,
              const ZipProgress &progress)
{
    CHECK_INVARIANT(!items.isEmpty());
    std::exception_ptr failure;
    std::deque<FileFeed> feeds;

    int code = 0;
    zip_t *archive = zip_open(QFile::encodeName(fileName), ZIP_CREATE | ZIP_TRUNCATE, &code);
    if (!archive)
        throw writeFailure(fileName, textOfCode(code));
    auto discard = qScopeGuard([archive] { zip_discard(archive); });
    const auto require = [&](bool done) {
        if (failure)
            std::rethrow_exception(failure);
        if (!done)
            throw writeFailure(fileName, reasonOf(zip_get_error(archive)));
    };

    for (qsizetype index = 0; index < items.size(); ++index) {
        const auto report = [&progress, index](qint64 bytes) {
            if (progress)
                progress(index, bytes);
        };
        require(addFile(archive, items[index], feeds.emplace_back(items[index].file, report, failure)));
    }
    const QByteArray text = comment.toUtf8();
    require(zip_set_archive_comment(archive, text.constData(), zip_uint16_t(text.size())) == 0);

    const bool written = zip_close(archive) == 0;
    if (written)
        discard.dismiss();
    require(written);
}

DamagedZipEntry::DamagedZipEntry(const QString &entry, quint32 found, quint32 expected)
    : Error(Format(tr("Le fichier « %s » de l'archive est endommagé."), entry)), name(entry), foundCrc(found),
      expectedCrc(expected)
{
}

ZipReader::ZipReader(const QString &fileName)
{
    int code = 0;
    archive_ = zip_open(QFile::encodeName(fileName), ZIP_RDONLY, &code);
    if (!archive_)
        throw readFailure(fileName, textOfCode(code));
    auto discard = qScopeGuard([this] { zip_discard(archive_); });
    for (zip_int64_t index = 0; index < zip_get_num_entries(archive_, 0); ++index) {
        zip_stat_t stat;
        if (zip_stat_index(archive_, index, 0, &stat) != 0)
            throw readFailure(fileName, reasonOf(zip_get_error(archive_)));
        const QString name = withForwardSlashes(QString::fromUtf8(stat.name));
        if (!name.endsWith('/'))
            entries_ << ZipEntry{.index = index,
                                 .name = name,
                                 .size = qint64(stat.size),
                                 .packedSize = qint64(stat.comp_size),
                                 .modified = QDateTime::fromSecsSinceEpoch(stat.mtime),
                                 .permissions = permissionsOf(archive_, index)};
    }
    discard.dismiss();
}

ZipReader::~ZipReader()
{
    zip_discard(archive_);
}

void ZipReader::extract(const ZipEntry &entry, QFileDevice *target, const ZipProgress &progress) const
{
    zip_stat_t stat;
    zip_file_t *file = zip_stat_index(archive_, entry.index, 0, &stat) == 0
                           ? zip_fopen_index(archive_, entry.index, 0)
                           : nullptr;
    if (!file)
        throw readFailure(entry.name, reasonOf(zip_get_error(archive_)));
    const auto close = qScopeGuard([file] { zip_fclose(file); });

    QByteArray piece(PieceSize, Qt::Uninitialized);
    qint64 done = 0;
    quint32 crc = 0;
    for (;;) {
        if (progress)
            progress(entry.index, done);
        const qint64 count = zip_fread(file, piece.data(), piece.size());
        if (count == 0 && done == entry.size && crc == stat.crc)
            return;
        // More than was announced could fill the disk.
        if (count <= 0 || (done += count) > entry.size)
            throw DamagedZipEntry(entry.name, crc, stat.crc);
        crc = crc32(crc, reinterpret_cast<const Bytef *>(piece.constData()), count);
        // A write that only partly fits sets no error of the file's.
        if (target && target->write(piece.constData(), count) != count)
            throw writeFailure(target->fileName(), qt_error_string(errno));
    }
}
