#pragma once

// Scanners, through SANE. One operation runs at a time; another waits for it.

#include <QFuture>
#include <QImage>

struct Scanner {
    QString name;    ///< SANE's
    QString caption; ///< its maker and model
};

/// Searches in another thread, since that can take seconds. A search that fails finds none.
QFuture<QList<Scanner>> findScanners();

bool scannerAnswers(const QString &name);

/// Scans one page, in colour where the device can, and shows the progress. Null when the user cancels;
/// throws when the device fails.
QImage scanPicture(const QString &name);
