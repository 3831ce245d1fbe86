#pragma once

#include <atomic>
#include <coroutine>
#include <exception>
#include <functional>

/// What tasks, routines and replies have in common: something ends once, and at most one coroutine waits for
/// it, perhaps on another thread. Game code never sees this.
namespace eng {

/// The thread that owns the game state.
bool onMainThread();

namespace detail {

class RoutineState;

/// A coroutine that stands still, and where it belongs.
struct Waiter {
    std::coroutine_handle<> coroutine;
    RoutineState* routine = nullptr; ///< none for a task
    bool onMain = true;
};
template <class Promise> Waiter waiterOf(std::coroutine_handle<Promise> coroutine) {
    return {coroutine, coroutine.promise().routine, coroutine.promise().onMain};
}

/// Runs it up to its next wait, then what ended with that, one after the other: a long chain of awaits needs
/// no deeper stack than a short one.
void resume(Waiter waiter);
/// For a coroutine that is just standing still: the loop of `resume` goes on with this one.
void goOnWith(const Waiter& waiter) noexcept;

void continueEnded();

class Completion {
public:
    Completion(const Completion&) = delete;
    Completion& operator=(const Completion&) = delete;

    bool done() const { return _state.load(std::memory_order_acquire) == kDone; }
    /// Throws std::logic_error while another coroutine waits for it.
    void expectNoWaiter() const;
    /// False when it is done already. After true the waiter may be running elsewhere: touch nothing of it.
    bool await(const Waiter& waiter);
    /// The waiter is being destroyed, on the main thread; another one may come after it.
    void abandon();
    /// The waiter goes on with the main thread's next continuations, or on the pool.
    void finish() noexcept;
    /// The same for a coroutine that stands at its end: a waiter of the same kind goes on at once.
    void finishCoroutine() noexcept;

    void retain() { _users.fetch_add(1, std::memory_order_relaxed); }
    void release() noexcept {
        if (_users.fetch_sub(1, std::memory_order_acq_rel) == 1) lastUserGone();
    }

protected:
    explicit Completion(int users) : _users(users) {}
    ~Completion() = default;
    virtual void free() noexcept = 0;

private:
    friend void continueEnded();
    void handOver() noexcept;
    /// Frees it, and then what only it held, one after the other: see `resume`.
    void lastUserGone() noexcept;
    enum State { kRunning, kAwaited, kDone };
    std::atomic<int> _state{kRunning};
    std::atomic<int> _users;
    Waiter _waiter;
    Completion* _next = nullptr;
};

/// The main thread's part of a frame: routines whose frame or time has come, then tasks, and continuations of
/// what ended elsewhere.
void runTasks();

/// Calls the function after that time: on the main thread in a frame when called there, else on a thread of
/// its own, where it must be short.
void after(int milliseconds, std::function<void()> call);

} // namespace detail
} // namespace eng
