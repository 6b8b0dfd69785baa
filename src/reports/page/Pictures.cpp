#include "reports/page/Pictures.h"

#include <QBuffer>
#include <QImageReader>

QImage readPicture(const QByteArray &file, QSize most)
{
    QBuffer buffer;
    buffer.setData(file);
    QImageReader reader(&buffer);
    reader.setAutoTransform(true);
    if (reader.transformation() & QImageIOHandler::TransformationRotate90)
        most.transpose();
    if (const QSize size = reader.size(); size.width() > most.width() || size.height() > most.height())
        reader.setScaledSize(size.scaled(most, Qt::KeepAspectRatio));
    return reader.read();
}
