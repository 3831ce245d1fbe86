#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>

namespace eng::detail {

/// A few threads for background work, and the clock for its waits.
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
/// Never destroyed: what still waits when the program leaves must find it.
Pool& pool();

} // namespace eng::detail
