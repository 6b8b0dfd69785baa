#include "screens/picture/Scanner.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"

#include <QPromise>
#include <QThreadPool>
#include <QtEndian>

#include <csignal>
#include <mutex>
#include <sane/sane.h>
#include <sane/saneopts.h>

namespace {

constexpr int DotsPerInch = 150;
constexpr int Channels = 3;

void check(SANE_Status status)
{
    if (status != SANE_STATUS_GOOD)
        throw Error(QString::fromUtf8(sane_strstatus(status)));
}

/// The library, for one operation. Starting it anew is what makes it see a device that was just plugged in.
class Session {
public:
    Session()
    {
        // A driver's reader may still write to its pipe after a jam or a cancel. Merely ignoring that signal
        // wouldn't last: the library turns an ignored one back into a deadly one.
        std::signal(SIGPIPE, [](int) {});
        check(sane_init(nullptr, nullptr));
    }
    ~Session() { sane_exit(); }
    Q_DISABLE_COPY_MOVE(Session)

private:
    static inline std::mutex mutex_;
    std::scoped_lock<std::mutex> turn_{mutex_};
};

/// One pass over the page: all its colours, or only one of them.
struct Frame {
    SANE_Parameters shape{};
    QByteArray bytes;

    /// Counted, since a hand scanner doesn't know them beforehand.
    int lines() const { return shape.bytes_per_line > 0 ? int(bytes.size() / shape.bytes_per_line) : 0; }

    /// From 0 to 255.
    uchar sample(int x, int y, int channel) const
    {
        const auto *line =
            reinterpret_cast<const uchar *>(bytes.constData()) + qsizetype(y) * shape.bytes_per_line;
        const bool interleaved = shape.format == SANE_FRAME_RGB;
        if (shape.depth == 1) {
            // A set bit is black in a grey frame, and light in any other.
            const bool set = line[interleaved ? x / 8 * Channels + channel : x / 8] & (0x80 >> x % 8);
            return set == (shape.format == SANE_FRAME_GRAY) ? 0 : 255;
        }
        const int index = interleaved ? x * Channels + channel : x;
        return shape.depth == 16 ? uchar(qFromUnaligned<quint16>(line + 2 * index) >> 8) : line[index];
    }

    void paintInto(QImage &picture) const
    {
        const bool oneColour = shape.format >= SANE_FRAME_RED;
        const int first = oneColour ? shape.format - SANE_FRAME_RED : 0,
                  last = oneColour ? first : Channels - 1;
        const int width = std::min(shape.pixels_per_line, picture.width());
        for (int y = 0; y < std::min(lines(), picture.height()); ++y) {
            uchar *line = picture.scanLine(y);
            for (int x = 0; x < width; ++x) {
                for (int channel = first; channel <= last; ++channel)
                    line[x * Channels + channel] = sample(x, y, channel);
            }
        }
    }
};

class Device {
public:
    explicit Device(const QString &name) { check(sane_open(name.toUtf8().constData(), &handle_)); }
    ~Device()
    {
        sane_cancel(handle_);
        sane_close(handle_);
    }
    Q_DISABLE_COPY_MOVE(Device)

    /// A device that refuses either setting scans with its own.
    void preferColour()
    {
        for (int index = 1; const SANE_Option_Descriptor *option = sane_get_option_descriptor(handle_, index);
             ++index) {
            const QByteArray name(option->name);
            if (name == SANE_NAME_SCAN_MODE && option->type == SANE_TYPE_STRING) {
                QByteArray mode = QByteArray(SANE_VALUE_SCAN_MODE_COLOR).leftJustified(option->size, '\0');
                sane_control_option(handle_, index, SANE_ACTION_SET_VALUE, mode.data(), nullptr);
            } else if (name == SANE_NAME_SCAN_RESOLUTION && option->size == sizeof(SANE_Word)) {
                SANE_Word dots = option->type == SANE_TYPE_FIXED ? SANE_FIX(DotsPerInch) : DotsPerInch;
                sane_control_option(handle_, index, SANE_ACTION_SET_VALUE, &dots, nullptr);
            }
        }
    }

    /// Nothing when the user cancels.
    std::optional<Frame> readFrame(const ProgressScope &progress)
    {
        Frame frame;
        check(sane_start(handle_));
        check(sane_get_parameters(handle_, &frame.shape));
        if (frame.shape.format > SANE_FRAME_BLUE || !QList{1, 8, 16}.contains(frame.shape.depth))
            check(SANE_STATUS_UNSUPPORTED);

        std::array<SANE_Byte, 32 * 1024> piece;
        while (progress.show(
            {tr("Numérisation en cours..."), frame.lines(), std::max(frame.shape.lines, 0), true})) {
            SANE_Int length = 0;
            const SANE_Status status = sane_read(handle_, piece.data(), SANE_Int(piece.size()), &length);
            if (status == SANE_STATUS_EOF)
                return frame;
            check(status);
            frame.bytes.append(reinterpret_cast<const char *>(piece.data()), length);
        }
        return std::nullopt;
    }

private:
    Session session_;
    SANE_Handle handle_ = nullptr;
};

QList<Scanner> listScanners()
{
    QList<Scanner> found;
    try {
        const Session session;
        const SANE_Device **devices = nullptr;
        check(sane_get_devices(&devices, SANE_FALSE));
        for (; *devices; ++devices)
            found << Scanner{(*devices)->name, QString("%1 %2").arg((*devices)->vendor, (*devices)->model)};
    } catch (const Error &) {
        // The user hasn't asked for this search; the commands just stay off.
    }
    return found;
}

} // namespace

QFuture<QList<Scanner>> findScanners()
{
    const auto promise = std::make_shared<QPromise<QList<Scanner>>>();
    promise->start();
    QThreadPool::globalInstance()->start([promise] {
        promise->addResult(listScanners());
        promise->finish();
    });
    return promise->future();
}

bool scannerAnswers(const QString &name)
{
    try {
        const Device device(name);
        return true;
    } catch (const Error &) {
        return false;
    }
}

QImage scanPicture(const QString &name)
{
    const ProgressScope progress;
    Device device(name);
    device.preferColour();

    QImage picture;
    while (const auto frame = device.readFrame(progress)) {
        if (picture.isNull()) {
            picture = QImage(frame->shape.pixels_per_line, frame->lines(), QImage::Format_RGB888);
            picture.fill(Qt::white);
        }
        if (picture.isNull())
            check(SANE_STATUS_NO_DOCS);
        frame->paintInto(picture);
        if (frame->shape.last_frame)
            return picture;
    }
    return {};
}
