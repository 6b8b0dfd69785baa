#pragma once

#include <QImage>

/// The picture in the bytes of a file, upright, and scaled down until it fits into `most` dots. Null when it
/// can't be read.
QImage readPicture(const QByteArray &file, QSize most);
