#pragma once

// What the picture editor does to pictures, without any window.

#include <QImage>

struct Processing {
    int brightness = 0; ///< from -100 to 100
    int contrast = 0;   ///< from -100 to 100
    bool grey = false;
    int degrees = 0; ///< clockwise
    bool mirrorSideways = false;
    bool mirrorUpsideDown = false;
};

/// The corners that a turn uncovers are transparent.
QImage processed(const QImage &picture, const Processing &steps);
/// The picture itself when it has that size. Throws when there is no memory for it.
QImage resampled(const QImage &picture, QSize size);

/// With the proportions of `size`; truncated, but at least 1.
int heightForWidth(QSize size, int width);
/// The width is limited first, then the height. What fits already stays as it is.
QSize reducedToFit(QSize size, QSize box);

/// "256", "16M"
QString colourDepthName(const QImage &picture);

bool isJpegName(const QString &fileName);
/// That of a JPEG file which `folder` doesn't hold, in any case.
QString unusedPictureName(const QString &folder);
/// The content of a file of that name. What is transparent becomes white in a format that can't keep it.
/// Throws when the format can't be written.
QByteArray encodedPicture(const QImage &picture, const QString &fileName);
