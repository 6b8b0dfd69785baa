#include "reports/script/Watchdog.h"

namespace {

constexpr int LooksInLimit = 4;

} // namespace

Watchdog::Watchdog(std::chrono::milliseconds limit, std::function<void()> bark)
    : limit_(limit), bark_(std::move(bark)), thread_([this](const std::stop_token &stop) { watch(stop); })
{
}

void Watchdog::start()
{
    const std::scoped_lock lock(mutex_);
    working_ = true;
    looks_ = 0;
}

bool Watchdog::end()
{
    const std::scoped_lock lock(mutex_);
    working_ = false;
    return looks_ > LooksInLimit;
}

void Watchdog::watch(const std::stop_token &stop)
{
    std::unique_lock lock(mutex_);
    while (!wake_.wait_for(lock, stop, limit_ / LooksInLimit, [&stop] { return stop.stop_requested(); }))
        if (working_ && ++looks_ > LooksInLimit)
            bark_();
}
