#include "platform/database/ReadingGuard.h"

#include "platform/ProcessUsage.h"
#include "platform/Translation.h"
#include "platform/database/Connection.h"
#include "platform/values/Format.h"

namespace {

constexpr qint64 MillisecondsBetweenLooks = 50;
constexpr qint64 MillisecondsBeforeProgress = 500;
constexpr qint64 DiskReserve = 200'000'000;

} // namespace

ReadingGuard::ReadingGuard(Connection &connection, QString task, qint64 room)
    : connection_(connection), task_(std::move(task)), room_(std::min(room, memoryInstalled() / 3)),
      memoryBefore_(memoryInUse()), scratchBefore_(scratchFiles().size), nextLook_(MillisecondsBetweenLooks)
{
    clock_.start();
    connection_.setCancelCheck([this] {
        try {
            check();
            return false;
        } catch (const Error &) {
            stop_ = std::current_exception();
            return true;
        }
    });
}

ReadingGuard::~ReadingGuard()
{
    connection_.setCancelCheck({});
}

void ReadingGuard::watch(const std::function<void()> &work)
{
    try {
        work();
    } catch (const DatabaseError &) {
        if (stop_)
            std::rethrow_exception(stop_);
        throw;
    }
}

void ReadingGuard::countRow()
{
    ++rows_;
    check();
}

void ReadingGuard::check()
{
    const qint64 elapsed = clock_.elapsed();
    if (elapsed < nextLook_)
        return;
    nextLook_ = elapsed + MillisecondsBetweenLooks;
    if (takesTooMuch())
        throw Error(
            tr("il y a trop de données pour cet ordinateur. Restreignez les critères, ou vérifiez les "
               "liens entre les tables."));
    if (elapsed < MillisecondsBeforeProgress)
        return;
    if (!progress_)
        progress_.emplace();
    const QString text = rows_ == 0 ? task_ + "..." : Format(tr("%s : %d lignes"), task_, rows_);
    if (!progress_->show({.text = text, .canCancel = true}))
        throw EAbort();
}

bool ReadingGuard::takesTooMuch() const
{
    const ScratchFiles scratch = scratchFiles();
    const qint64 onDisk = scratch.size - scratchBefore_;
    return memoryInUse() - memoryBefore_ > room_ || onDisk > room_ ||
           (onDisk > 0 && scratch.roomLeft < DiskReserve);
}
