#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

/// Calls `bark`, from a thread of its own, when a piece of work has lasted for `limit` or up to a quarter
/// more. Starting and ending a piece cost next to nothing.
class Watchdog {
public:
    Watchdog(std::chrono::milliseconds limit, std::function<void()> bark);

    void start();
    /// Whether it has barked since `start`. It won't after this.
    bool end();

private:
    void watch(const std::stop_token &stop);

    std::chrono::milliseconds limit_;
    std::function<void()> bark_;
    std::mutex mutex_;
    std::condition_variable_any wake_;
    bool working_ = false;
    int looks_ = 0; ///< at the present piece
    std::jthread thread_;
};
