#pragma once

// A zip file that spans disks, in the standard form: one piece on each disk, all of the same name, and the
// directory and the comment on the last. Its directory also notes a mark of every piece, in a field that
// other programs pass over, so that a wrong disk is known when it is put in. Failures throw `Error`.

#include <QFile>

#include <functional>
#include <optional>

/// The record with which a zip file, or its last piece, ends.
struct ZipEnd {
    int disks = 1;
    QString comment;
    int directoryDisk = 0; ///< from 0
    int entries = 0;
    qint64 directoryOffset = 0;
    qint64 directorySize = 0;
};

/// Nothing when the file has none: it was cut short, is an earlier piece, or is no zip file.
std::optional<ZipEnd> readZipEnd(const QString &file);

/// Deals a complete archive out in pieces. One that fits the first disk stays an ordinary zip file; one that
/// doesn't must be under 4 GB.
class ZipCutter {
public:
    explicit ZipCutter(const QString &archive);

    bool isDone() const { return done_; }
    /// The least room with which the next piece gets on, and the room that would make it the last.
    qint64 leastRoom() const;
    qint64 roomForTheRest() const;
    /// Writes at most `room` bytes, which is at least `leastRoom`. `progress` hears the bytes dealt out so
    /// far.
    void writePiece(QFileDevice &piece, qint64 room, const std::function<void(qint64)> &progress);
    /// Whether `file` is one of the pieces written so far.
    bool hasWritten(const QString &file) const;

private:
    qint64 endOfPiece(qint64 room);
    QByteArray ending() const;

    QFile archive_;
    ZipEnd end_;
    QByteArray directory_;
    qint64 position_ = 0;
    QList<qint64> starts_; ///< of each piece, as places in the archive; the first lies before 0
    QList<quint32> marks_;
    bool done_ = false;
};

/// Makes one ordinary archive of the pieces, which all come under the name that the last one has at first.
class ZipJoiner {
public:
    explicit ZipJoiner(const QString &lastPiece);

    /// `askFor` returns once the user has put in that disk (from 1), and throws when he gives up. It is
    /// called until the right piece is there.
    void join(QFileDevice &whole, const std::function<void(int disk)> &askFor,
              const std::function<void()> &keepGoing);

private:
    bool isPresent(int disk, const QList<quint32> &seen) const;

    QString piece_;
    ZipEnd end_;
    QByteArray directory_;
    QList<quint32> marks_; ///< of all but the last; none when another program wrote the archive
    quint32 lastMark_;
};
