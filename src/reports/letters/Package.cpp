#include "reports/letters/Package.h"

#include "reports/letters/MergeError.h"

#include <QDeadlineTimer>
#include <QDir>

#include <deque>
#include <zip.h>

namespace {

constexpr TextId NotWritten{24203};

constexpr qint64 LargestUnpacked = 128 << 20;
constexpr int MostParts = 10'000;
/// An .odt is known by this part, which stands first and unpacked.
const QString MediaType = "mimetype";

using Archive = std::unique_ptr<zip_t, decltype(&zip_discard)>;

Archive openInMemory(const QByteArray &bytes)
{
    zip_source_t *source = zip_source_buffer_create(bytes.constData(), bytes.size(), 0, nullptr);
    Archive archive(zip_open_from_source(source, ZIP_RDONLY, nullptr), zip_discard);
    if (!archive) {
        zip_source_free(source);
        throw EMailMergeError::damaged();
    }
    return archive;
}

/// The size that an entry claims is checked before it is read, and it can't give more.
QByteArray unpack(zip_t *archive, const zip_stat_t &entry, qint64 room)
{
    if (entry.encryption_method != ZIP_EM_NONE)
        throw EMailMergeError::encrypted();
    if (entry.size > quint64(room))
        throw EMailMergeError::tooLarge();
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen_index(archive, entry.index, 0),
                                                                  zip_fclose);
    QByteArray bytes(qsizetype(entry.size), Qt::Uninitialized);
    char beyond = 0; // the checksum is compared on reading past the end
    if (!file || zip_fread(file.get(), bytes.data(), entry.size) != bytes.size() ||
        zip_fread(file.get(), &beyond, 1) != 0)
        throw EMailMergeError::damaged();
    return bytes;
}

Package::Pieces once(const QByteArray &bytes)
{
    return {1, [bytes](int) { return bytes; }};
}

/// Counts the bytes that are packed, and tells of them a few times a second.
struct Meter {
    const MergeProgress &progress;
    qint64 done = 0;
    qint64 total = 0;
    QDeadlineTimer nextReport{0};
    std::exception_ptr failure = {}; ///< nothing can be thrown through the library

    void report(qint64 outOf)
    {
        if (!nextReport.hasExpired())
            return;
        if (progress && !progress(done, outOf))
            throw EAbort();
        nextReport.setRemainingTime(50);
    }
};

/// Hands a part to the library as that asks for it.
class PartSource {
public:
    /// Measures the part: for one of unknown size the library would write a form of entry that word
    /// processors refuse.
    PartSource(const Package::Content &content, Meter &meter) : content_(content), meter_(meter)
    {
        for (; makeNext(); meter.report(0))
            size_ += piece_.size();
        meter.total += size_;
    }

    static zip_int64_t serve(void *self, void *data, zip_uint64_t length, zip_source_cmd_t command)
    {
        auto &source = *static_cast<PartSource *>(self);
        try {
            return source.answer(data, qint64(length), command);
        } catch (...) {
            source.meter_.failure = std::current_exception();
            return -1;
        }
    }

private:
    qint64 answer(void *data, qint64 length, zip_source_cmd_t command)
    {
        switch (command) {
        case ZIP_SOURCE_SUPPORTS: return ZIP_SOURCE_SUPPORTS_READABLE;
        case ZIP_SOURCE_OPEN: group_ = index_ = 0; return 0;
        case ZIP_SOURCE_READ: return read(static_cast<char *>(data), length);
        case ZIP_SOURCE_STAT: {
            auto *facts = static_cast<zip_stat_t *>(data);
            zip_stat_init(facts);
            facts->size = size_;
            facts->valid = ZIP_STAT_SIZE;
            return sizeof(zip_stat_t);
        }
        case ZIP_SOURCE_ERROR: {
            const zip_error_t error{ZIP_ER_CANCELLED, 0, nullptr};
            return zip_error_to_data(&error, data, length);
        }
        default: return 0;
        }
    }

    qint64 read(char *data, qint64 length)
    {
        while (taken_ == piece_.size()) {
            if (!makeNext())
                return 0;
        }
        const qint64 count = std::min<qint64>(length, piece_.size() - taken_);
        std::copy_n(piece_.constData() + taken_, count, data);
        taken_ += count;
        meter_.done += count;
        meter_.report(meter_.total);
        return count;
    }

    bool makeNext()
    {
        piece_.clear();
        taken_ = 0;
        for (; group_ < content_.size(); ++group_, index_ = 0) {
            if (index_ < content_[group_].count) {
                piece_ = content_[group_].make(index_++);
                return true;
            }
        }
        return false;
    }

    const Package::Content &content_;
    Meter &meter_;
    qint64 size_ = 0;
    size_t group_ = 0;
    int index_ = 0;
    QByteArray piece_;
    qint64 taken_ = 0;
};

bool addPart(zip_t *archive, const QString &name, PartSource &part)
{
    zip_source_t *source = zip_source_function(archive, PartSource::serve, &part);
    const zip_int64_t index = zip_file_add(archive, name.toUtf8().constData(), source, ZIP_FL_ENC_UTF_8);
    if (index < 0) {
        zip_source_free(source);
        return false;
    }
    return name != MediaType || zip_set_file_compression(archive, index, ZIP_CM_STORE, 0) == 0;
}

} // namespace

Package::Package(const QByteArray &archive)
{
    const Archive opened = openInMemory(archive);
    const zip_int64_t count = zip_get_num_entries(opened.get(), 0);
    if (count > MostParts)
        throw EMailMergeError::tooLarge();
    qint64 room = LargestUnpacked;
    for (zip_int64_t index = 0; index < count; ++index) {
        zip_stat_t entry;
        if (zip_stat_index(opened.get(), index, 0, &entry) != 0)
            throw EMailMergeError::damaged();
        const QString name = QString::fromUtf8(entry.name);
        if (name.endsWith('/'))
            continue;
        read_[name] = unpack(opened.get(), entry, room);
        room -= qint64(entry.size);
        put(name, bytes(name));
    }
}

void Package::put(const QString &name, Content content)
{
    if (!contents_.contains(name))
        order_.insert(name == MediaType ? 0 : order_.size(), name);
    contents_[name] = std::move(content);
}

void Package::put(const QString &name, const QByteArray &bytes)
{
    put(name, Content{once(bytes)});
}

void Package::put(const QString &name, const XmlNode &root, const Content &fillings)
{
    QByteArrayList around = Stencil::fileAroundGaps(root);
    CHECK_INVARIANT(around.size() == std::ssize(fillings) + 1);
    Content content{once(around.takeFirst())};
    for (const Pieces &filling : fillings)
        content.insert(content.end(), {filling, once(around.takeFirst())});
    put(name, std::move(content));
}

void Package::remove(const QString &name)
{
    order_.removeOne(name);
    contents_.remove(name);
}

void Package::write(const QString &path, const MergeProgress &progress) const
{
    const auto failure = [&](zip_error_t *error) {
        return EMailMergeError(
            FormatText(NotWritten, QDir::toNativeSeparators(path), QString(zip_error_strerror(error))));
    };
    Meter meter{progress};
    std::deque<PartSource> sources;
    int code = 0;
    Archive archive(zip_open(QFile::encodeName(path).constData(), ZIP_CREATE | ZIP_TRUNCATE, &code),
                    zip_discard);
    if (!archive) {
        zip_error_t error;
        zip_error_init_with_code(&error, code);
        const auto release = qScopeGuard([&] { zip_error_fini(&error); });
        throw failure(&error);
    }
    for (const QString &name : order_) {
        if (!addPart(archive.get(), name, sources.emplace_back(*contents_.constFind(name), meter)))
            throw failure(zip_get_error(archive.get()));
    }
    // The library writes beside the file, and gives it its name when all is there.
    if (zip_close(archive.get()) != 0) {
        if (meter.failure)
            std::rethrow_exception(meter.failure);
        throw failure(zip_get_error(archive.get()));
    }
    std::ignore = archive.release();
}

Package::Pieces forEachLetter(Stencil stencil, const MergeRecords &records)
{
    return {int(records.size()), [stencil = std::move(stencil), &records](int letter) {
                return stencil.fill(records[letter], letter);
            }};
}
