#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>

namespace eng::detail {

/// A few threads for background work, and the timer for its delays.
class Pool {
public:
    void post(std::function<void()> work);
    void postLater(int milliseconds, std::function<void()> work);

private:
    using Time = std::chrono::steady_clock::time_point;
    void start();
    void serve();

    std::mutex _lock;
    std::condition_variable _changed;
    std::deque<std::function<void()>> _work;
    std::multimap<Time, std::function<void()>> _later;
    bool _started = false;
};
/// Never destroyed, so that work still pending at exit can access it.
Pool& pool();

} // namespace eng::detail
