#pragma once

#include <atomic>
#include <coroutine>
#include <exception>
#include <functional>

/// The shared base of tasks, routines and replies: an operation that completes once and is awaited by at most
/// one coroutine, possibly on another thread. Game code never sees this.
namespace eng {

/// The thread that owns the game state.
bool onMainThread();

namespace detail {

class RoutineState;

/// A suspended coroutine and its execution context.
struct Waiter {
    std::coroutine_handle<> coroutine;
    RoutineState* routine = nullptr; ///< null for a task
    bool onMain = true;
};
template <class Promise> Waiter waiterOf(std::coroutine_handle<Promise> coroutine) {
    return {coroutine, coroutine.promise().routine, coroutine.promise().onMain};
}

/// Resumes it until its next suspension, then runs the resulting continuations iteratively, so that a long
/// chain of awaits needs no deeper stack than a short one.
void resume(Waiter waiter);
/// For a coroutine that is suspending: the loop in `resume` continues with this waiter.
void continueWith(const Waiter& waiter) noexcept;

void resumeCompleted();

class Completion {
public:
    Completion(const Completion&) = delete;
    Completion& operator=(const Completion&) = delete;

    bool done() const { return _state.load(std::memory_order_acquire) == kDone; }
    /// Throws std::logic_error while another coroutine waits for it.
    void expectNoWaiter() const;
    /// Returns false if already complete. After it returns true the waiter may be running on another thread,
    /// so don't access it.
    bool await(const Waiter& waiter);
    /// The waiter is being destroyed, on the main thread; another one may await afterwards.
    void abandon();
    /// The waiter resumes with the main thread's next continuations, or on the pool.
    void finish() noexcept;
    /// The same for a coroutine at its final suspension point: a waiter of the same kind resumes immediately.
    void finishCoroutine() noexcept;

    void retain() { _users.fetch_add(1, std::memory_order_relaxed); }
    void release() noexcept {
        if (_users.fetch_sub(1, std::memory_order_acq_rel) == 1) lastReferenceReleased();
    }

protected:
    explicit Completion(int users) : _users(users) {}
    ~Completion() = default;
    virtual void free() noexcept = 0;

private:
    friend void resumeCompleted();
    void scheduleWaiter() noexcept;
    /// Frees it, and then what only it held, iteratively: see `resume`.
    void lastReferenceReleased() noexcept;
    enum State { kRunning, kAwaited, kDone };
    std::atomic<int> _state{kRunning};
    std::atomic<int> _users;
    Waiter _waiter;
    Completion* _next = nullptr;
};

/// The main thread's part of a frame: routines whose frame or time has come, then tasks, and continuations of
/// work that completed on other threads.
void runTasks();

/// Calls the function after that delay: on the main thread in a frame when called there, otherwise on a
/// separate thread, where it must be short.
void after(int milliseconds, std::function<void()> call);

} // namespace detail
} // namespace eng
