#pragma once

#include <QByteArray>
#include <QString>

/// What turns one stream into a compound file, the container of the binary office formats: `head`, the
/// stream's bytes, then `tail`.
struct CompoundFrame {
    QByteArray head;
    QByteArray tail;
};

CompoundFrame compoundFrame(const QString &streamName, qint64 streamSize);
