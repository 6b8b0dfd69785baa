#include "screens/picture/PictureTools.h"

#include "foundation/installation/Paths.h"
#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImageWriter>
#include <QPainter>

#include <span>

namespace {

constexpr int JpegQuality = 90;

QImage withColours(const QImage &picture, const Processing &steps)
{
    constexpr int Brightest = 255, Middle = 128;
    const auto level = [&](int value) {
        return std::clamp((value - Middle) * (100 + steps.contrast) / 100 + Middle +
                              steps.brightness * Brightest / 100,
                          0, Brightest);
    };
    QImage result =
        picture.convertToFormat(picture.hasAlphaChannel() ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    for (int y = 0; y < result.height(); ++y) {
        for (QRgb &pixel : std::span(reinterpret_cast<QRgb *>(result.scanLine(y)), size_t(result.width()))) {
            const QRgb from = steps.grey ? qRgb(qGray(pixel), qGray(pixel), qGray(pixel)) : pixel;
            pixel = qRgba(level(qRed(from)), level(qGreen(from)), level(qBlue(from)), qAlpha(pixel));
        }
    }
    return result;
}

QImage onWhite(const QImage &picture)
{
    QImage result(picture.size(), QImage::Format_RGB32);
    result.fill(Qt::white);
    QPainter(&result).drawImage(result.rect(), picture);
    return result;
}

QString formatOf(const QString &fileName)
{
    return isJpegName(fileName) ? "jpg" : QFileInfo(fileName).suffix().toLower();
}

} // namespace

QImage processed(const QImage &picture, const Processing &steps)
{
    const bool keepsColours = steps.brightness == 0 && steps.contrast == 0 && !steps.grey;
    return (keepsColours ? picture : withColours(picture, steps))
        .transformed(QTransform().rotate(steps.degrees), Qt::SmoothTransformation)
        .mirrored(steps.mirrorSideways, steps.mirrorUpsideDown);
}

QImage resampled(const QImage &picture, QSize size)
{
    const QImage result = picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    if (result.isNull())
        throw Error(tr("L'image serait trop grande."));
    return result;
}

int heightForWidth(QSize size, int width)
{
    return int(std::max<qint64>(1, qint64(size.height()) * width / size.width()));
}

QSize reducedToFit(QSize size, QSize box)
{
    if (size.width() > box.width())
        size = {box.width(), heightForWidth(size, box.width())};
    if (size.height() > box.height())
        size = {heightForWidth(size.transposed(), box.height()), box.height()};
    return size;
}

QString colourDepthName(const QImage &picture)
{
    switch (picture.bitPlaneCount()) {
    case 0: return "?";
    case 1: return "2";
    case 8: return picture.colorCount() > 0 && picture.colorCount() <= 16 ? "16" : "256";
    case 15: return "32768";
    case 16: return "65535";
    case 24: return "16M";
    case 32:
    case 48:
    case 64: return "True color";
    default: return "Custom";
    }
}

bool isJpegName(const QString &fileName)
{
    return QStringList{"jpg", "jpe", "jpeg"}.contains(QFileInfo(fileName).suffix(), Qt::CaseInsensitive);
}

QString unusedPictureName(const QString &folder)
{
    const QString stem = "IMG-" + now().toString("yyyyMMdd-HHmmss");
    QString name = stem + ".jpg";
    for (int number = 2; QFileInfo::exists(findIgnoringCase(JoinPath(folder, name))); ++number)
        name = QString("%1-%2.jpg").arg(stem).arg(number);
    return name;
}

QByteArray encodedPicture(const QImage &picture, const QString &fileName)
{
    const QString format = formatOf(fileName);
    const bool keepsAlpha = QStringList{"png", "tif", "tiff", "webp", "ico"}.contains(format);
    QBuffer buffer;
    QImageWriter writer(&buffer, format.toLatin1());
    if (format == "jpg")
        writer.setQuality(JpegQuality);
    if (!writer.write(picture.hasAlphaChannel() && !keepsAlpha ? onWhite(picture) : picture))
        throw Error(tr("L'image ne peut pas être enregistrée dans le format de %1. Convertissez-la en JPEG.")
                        .arg(fileName));
    return buffer.data();
}
