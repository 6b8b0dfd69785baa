#pragma once

// What the picture editor asks its user. Cancelling gives a null picture, or nothing.

#include "screens/picture/PictureTools.h"

#include <optional>

struct Scanner;

/// The picture at the width that the user types, with its proportions.
QImage askResizing(const QImage &picture);

enum class ProcessingPage { Colours, Rotation };
QImage askProcessing(const QImage &picture, ProcessingPage firstPage);

struct StoringChoices {
    QSize box; ///< invalid: it keeps its size
    bool toJpeg = false;
};
/// A JPEG of at most 800 by 600 needs no question.
std::optional<StoringChoices> askStoring(QSize size, bool isJpeg);

/// The name of one of `scanners`.
std::optional<QString> askScanner(const QList<Scanner> &scanners, const QString &proposed);
