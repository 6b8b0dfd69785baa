#pragma once

#include <QtGlobal>

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

/// Calls `bark`, from a thread of its own, soon after a piece of work has lasted for `limit` or has made the
/// process grow by `room` bytes. Starting and ending a piece cost next to nothing.
class Watchdog {
public:
    enum Verdict { Sound, TooLong, TooLarge };

    Watchdog(std::chrono::milliseconds limit, qint64 room, std::function<void()> bark);

    void start();
    /// Why it has barked since `start`, if it has. It won't after this.
    Verdict end();

private:
    void watch(const std::stop_token &stop);
    void look();

    std::chrono::milliseconds limit_;
    qint64 room_;
    std::function<void()> bark_;
    std::mutex mutex_;
    std::condition_variable_any wake_;
    bool working_ = false;
    int looks_ = 0; ///< at the present piece
    qint64 memoryAtFirstLook_ = 0;
    Verdict verdict_ = Sound;
    std::jthread thread_;
};
