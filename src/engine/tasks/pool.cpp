/*
 * Runs callables on four detached threads, which start with the first post. Immediate work waits
 * in a first-in, first-out queue and delayed work in a map sorted by deadline; one mutex guards
 * both. Each thread loops in `serve`, takes one item under the lock and runs it with the lock
 * released. Separately, a count of live `BackgroundWork` objects tells `finishBackgroundWork` when
 * nothing is left to wait for.
 */
#include "engine/tasks/pool.h"

#include "engine/object.h"
#include "engine/task.h"

#include <thread>

namespace eng {

detail::Pool& detail::pool() {
    static Pool& all = *new Pool;
    return all;
}

void detail::Pool::post(std::function<void()> work) {
    {
        const std::lock_guard lock(_lock);
        start();
        _work.push_back(std::move(work));
    }
    _changed.notify_one();
}

void detail::Pool::postLater(int milliseconds, std::function<void()> work) {
    {
        const std::lock_guard lock(_lock);
        start();
        _later.emplace(std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds),
                       std::move(work));
    }
    // All threads re-check the new deadline; one of them takes it.
    _changed.notify_all();
}

// The caller must hold `_lock`, which guards `_started`.
void detail::Pool::start() {
    if (std::exchange(_started, true)) return;
    constexpr int kThreads = 4;
    for (int i = 0; i < kThreads; ++i) std::thread([this] { serve(); }).detach();
}

void detail::Pool::serve() {
    std::unique_lock lock(_lock);
    for (;;) {
        std::function<void()> work;
        if (!_work.empty()) {
            work = std::move(_work.front());
            _work.pop_front();
        } else if (_later.empty()) {
            _changed.wait(lock);
            continue;
        } else if (const auto first = _later.begin(); first->first <= std::chrono::steady_clock::now()) {
            work = std::move(first->second);
            _later.erase(first);
        } else {
            // Copied, because another thread may erase the entry while this one waits with the
            // lock released.
            const Time until = first->first;
            _changed.wait_until(lock, until);
            continue;
        }
        lock.unlock();
        guarded("background work", work);
        // Destroys the captures before locking again: a destructor that posts work would otherwise
        // deadlock on `_lock`.
        work = nullptr;
        lock.lock();
    }
}

void detail::inBackground(std::function<void()> work) { pool().post(std::move(work)); }

namespace {
std::atomic<int> backgroundWork{0};
}
detail::BackgroundWork::BackgroundWork() { ++backgroundWork; }
detail::BackgroundWork::~BackgroundWork() { --backgroundWork; }

bool detail::finishBackgroundWork(int milliseconds) {
    const auto until = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    for (;;) {
        // Runs at least once, even with a timeout of 0.
        runTasks();
        if (backgroundWork == 0) return true;
        if (std::chrono::steady_clock::now() >= until) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

} // namespace eng
