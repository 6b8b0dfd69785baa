#include "reports/script/Watchdog.h"

#include "platform/ProcessUsage.h"

namespace {

constexpr std::chrono::milliseconds BetweenLooks{20};

} // namespace

Watchdog::Watchdog(std::chrono::milliseconds limit, qint64 room, std::function<void()> bark)
    : limit_(limit), room_(room), bark_(std::move(bark)),
      thread_([this](const std::stop_token &stop) { watch(stop); })
{
}

void Watchdog::start()
{
    const std::scoped_lock lock(mutex_);
    working_ = true;
    looks_ = 0;
    verdict_ = Sound;
}

Watchdog::Verdict Watchdog::end()
{
    const std::scoped_lock lock(mutex_);
    working_ = false;
    return verdict_;
}

void Watchdog::watch(const std::stop_token &stop)
{
    std::unique_lock lock(mutex_);
    while (!wake_.wait_for(lock, stop, BetweenLooks, [&stop] { return stop.stop_requested(); }))
        if (working_ && verdict_ == Sound)
            look();
}

void Watchdog::look()
{
    const qint64 memory = memoryInUse();
    if (looks_ == 0)
        memoryAtFirstLook_ = memory;
    if (memory - memoryAtFirstLook_ > room_)
        verdict_ = TooLarge;
    else if (looks_++ * BetweenLooks >= limit_)
        verdict_ = TooLong;
    if (verdict_ != Sound)
        bark_();
}
