#include "maintenance/backup/RunLog.h"

#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "maintenance/zip/Zip.h"
#include "platform/files/Files.h"
#include "platform/values/Clock.h"
#include "platform/values/Format.h"

#include <QDir>

namespace {

constexpr char TimePattern[] = "hh:nn:ss";

int percent(qint64 part, qint64 whole)
{
    return whole > 0 ? int(std::min(part, whole) * 100 / whole) : 100;
}

} // namespace

void RunLog::add(const QString &line)
{
    lines_ << line;
    if (OnLine)
        OnLine(line);
}

void RunLog::add(TextId label, const QString &value)
{
    add(LoadText(label) + ": " + value);
}

void RunLog::addTotals(TextId label, qsizetype files, qint64 bytes, TextId bytesUnit, TextId kilobytesUnit)
{
    add(label, Format("%d (%d %s, %s %s)", qint64(files), bytes, LoadText(bytesUnit),
                      formatNumber(double(bytes) / 1024, "0.##"), LoadText(kilobytesUnit)));
}

void RunLog::addDamage(const DamagedZipEntry &damage, TextId label)
{
    add(Format("%s: %s (%.8x/%.8x)", damage.name, LoadText(label), qint64(damage.foundCrc),
               qint64(damage.expectedCrc)));
}

void RunLog::save(const QString &name) const
{
    try {
        ForceFolders(GetAppOptions().PathBackup());
        writeFile(JoinPath(GetAppOptions().PathBackup(), name), (lines_.join('\n') + '\n').toUtf8());
    } catch (const Error &error) {
        // The work is done or undone all the same, and the user is about to be told which.
        qWarning("%s", error.what());
    }
}

void RunLog::start(qint64 totalBytes)
{
    started_ = now();
    progress_ = {};
    total_ = totalBytes;
    beforeFile_ = ofFile_ = 0;
}

QString RunLog::elapsed() const
{
    return formatDateTime(wallTime(dayZero()).addSecs(started_.secsTo(now())), TimePattern);
}

void RunLog::showFile(const QString &file, qint64 done, qint64 size)
{
    if (const QString shown = QDir::toNativeSeparators(file); std::exchange(progress_.file, shown) != shown)
        beforeFile_ += ofFile_;
    ofFile_ = done;
    progress_.filePercent = percent(done, size);
    progress_.totalPercent = percent(beforeFile_ + done, total_);
    keepGoing();
}

void RunLog::keepGoing() const
{
    if (OnProgress && !OnProgress(progress_))
        throw EAbort();
}

QString RunLog::dateNow()
{
    return formatDate(today());
}

QString RunLog::timeNow()
{
    return formatDateTime(now(), TimePattern);
}
