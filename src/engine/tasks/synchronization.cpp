/*
 * Provides a queue of calls that any thread may post to, and a lock that coroutines await instead
 * of blocking. `post` pushes onto a lock-free stack, `collect` moves its content into `_waiting`,
 * and `drain` runs that for a limited time. The state of the lock is shared by its holders and
 * waiters.
 */
#include "engine/clock.h"
#include "engine/task.h"

#include <deque>
#include <mutex>

namespace eng {

// MainQueue

void MainQueue::post(std::function<void()> call) {
    auto* action = new Action{std::move(call), _posted.load(std::memory_order_relaxed)};
    // A failed exchange loads the current head into `action->next`, so the empty loop just
    // retries.
    while (!_posted.compare_exchange_weak(action->next, action, std::memory_order_release,
                                          std::memory_order_relaxed)) {
    }
}

void MainQueue::collect() {
    Action* latest = _posted.exchange(nullptr, std::memory_order_acquire);
    Action* ordered = nullptr;
    // The stack is newest first: C, B, A becomes A, B, C.
    while (latest) {
        Action* const earlier = std::exchange(latest->next, ordered);
        ordered = std::exchange(latest, earlier);
    }
    while (ordered) {
        const std::unique_ptr<Action> action(std::exchange(ordered, ordered->next));
        _waiting.push_back(std::move(action->call));
    }
}

void MainQueue::drain() {
    constexpr std::int64_t kBudgetTicks = 8'000'000;
    const std::int64_t start = nanoTicks();
    collect();
    for (std::size_t left = _waiting.size(); left > 0 && !_waiting.empty(); --left) {
        const std::function<void()> action = std::move(_waiting.front());
        _waiting.pop_front();
        detail::guarded(_name, action);
        // Tested after each action, so at least one runs per call. The budget is 8 ms in
        // nanoseconds; the rest stays in `_waiting` for the next call.
        if (nanoTicks() - start > kBudgetTicks) return;
    }
}

// AsyncLock

struct AsyncLock::State {
    std::mutex lock;
    bool taken = false;
    std::deque<Reply<>> waiting;
};

AsyncLock::AsyncLock() : _state(std::make_shared<State>()) {}

Task<AsyncLock::Held> AsyncLock::wait() const { return wait(_state); }

Task<AsyncLock::Held> AsyncLock::wait(std::shared_ptr<State> state) {
    std::optional<Reply<>> turn;
    {
        const std::lock_guard lock(state->lock);
        if (std::exchange(state->taken, true)) turn = state->waiting.emplace_back();
    }
    // The permit passes directly to the next waiter, without being released in between.
    if (turn) co_await *turn;
    co_return Held(std::move(state));
}

AsyncLock::Held AsyncLock::tryTake() const {
    const std::lock_guard lock(_state->lock);
    return std::exchange(_state->taken, true) ? Held() : Held(_state);
}

void AsyncLock::Held::release() {
    // Emptying `_state` makes a second release harmless, and the local pointer keeps the mutex
    // alive until it is unlocked.
    const std::shared_ptr<State> state = std::exchange(_state, nullptr);
    if (!state) return;
    const std::lock_guard lock(state->lock);
    if (state->waiting.empty()) {
        state->taken = false;
        return;
    }
    state->waiting.front().set();
    state->waiting.pop_front();
}

} // namespace eng
