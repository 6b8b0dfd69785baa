#pragma once

#include "foundation/installation/NumberedTexts.h"

#include <QDateTime>

class DamagedZipEntry;

struct RunProgress {
    QString file;
    int filePercent = 0;
    int totalPercent = 0;
    bool online = false; ///< the archive is being sent; `file` then tells the time left and the speed
};

/// What a backup or a restore has done so far: the lines of its log, and how far it is. A wizard listens to
/// it; without listeners the work runs all the same.
class RunLog {
public:
    /// What to tell the user instead of success, when the run ended without doing the main thing.
    QString caveat;
    std::function<void(const QString &line)> OnLine;
    /// False stops the work.
    std::function<bool(const RunProgress &)> OnProgress;

    const QStringList &lines() const { return lines_; }
    void add(const QString &line = {});
    /// "label: value"
    void add(TextId label, const QString &value);
    /// "label: 3 (2048 bytes, 2 KB)"
    void addTotals(TextId label, qsizetype files, qint64 bytes, TextId bytesUnit, TextId kilobytesUnit);
    void addDamage(const DamagedZipEntry &damage, TextId label);
    /// Replaces that file in the backup folder.
    void save(const QString &name) const;

    /// Starts the clock, and the count of the bytes that are to be done.
    void start(qint64 totalBytes);
    QString elapsed() const;
    /// Both throw `EAbort` when the work is to stop.
    void showFile(const QString &file, qint64 done, qint64 size);
    void keepGoing() const;

    static QString dateNow();
    static QString timeNow();

private:
    QStringList lines_;
    QDateTime started_;
    RunProgress progress_;
    qint64 total_ = 0;
    qint64 beforeFile_ = 0;
    qint64 ofFile_ = 0;
};
