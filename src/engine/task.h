#pragma once

#include "engine/object.h"
#include "engine/tasks/completion.h"

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>

/// Work that takes longer than a frame, written as one function with `co_await` where it waits.
///
/// A `Routine` belongs to a component and ends with it. A `Task` has no owner, may outlive the panel that
/// started it, and returns a result. Both start eagerly, run inside the starting call up to their first
/// suspension, and continue whether or not they are awaited.
///
/// A coroutine lambda loses its captures when the closure is destroyed; pass it to `keep` or
/// `Component::run`, which keep it alive.
namespace eng {

// Tasks

/// Thrown by waits that were cancelled. Nobody needs to catch it; it is not logged.
struct Cancelled : std::runtime_error {
    Cancelled() : std::runtime_error("cancelled") {}
};

template <class T = void> class Task;

namespace detail {

void logUnobserved(const std::exception_ptr& failure) noexcept;

struct TaskPromise : Completion {
    /// Referenced by the coroutine itself and by the Task.
    TaskPromise() : Completion(2) {}
    ~TaskPromise() {
        if (failure && !heard) logUnobserved(failure);
    }
    struct AtEnd {
        bool await_ready() const noexcept { return false; }
        template <class Promise> void await_suspend(std::coroutine_handle<Promise> coroutine) const noexcept {
            Promise& promise = coroutine.promise();
            promise.finishCoroutine();
            promise.release();
        }
        void await_resume() const noexcept {}
    };
    std::suspend_never initial_suspend() const noexcept { return {}; }
    AtEnd final_suspend() const noexcept { return {}; }
    void unhandled_exception() noexcept { failure = std::current_exception(); }

    static constexpr RoutineState* routine = nullptr;
    const bool onMain = onMainThread();
    bool heard = false;
    std::exception_ptr failure;
};

template <class T> struct TaskPromiseOf final : TaskPromise {
    Task<T> get_return_object() { return Task<T>(this); }
    template <class U = T> void return_value(U&& given) { value.emplace(std::forward<U>(given)); }
    T take() { return std::move(*value); }
    void free() noexcept override { std::coroutine_handle<TaskPromiseOf>::from_promise(*this).destroy(); }
    std::optional<T> value;
};
template <> struct TaskPromiseOf<void> final : TaskPromise {
    inline Task<void> get_return_object();
    void return_void() const {}
    void take() const {}
    void free() noexcept override { std::coroutine_handle<TaskPromiseOf>::from_promise(*this).destroy(); }
};

/// The awaiter of a `Completion` that holds a result or an exception.
template <class State> class Await {
public:
    explicit Await(State* state) : _state(state) { _state->retain(); }
    Await(const Await&) = delete;
    Await& operator=(const Await&) = delete;
    ~Await() {
        if (_waiting) _state->abandon();
        _state->release();
    }
    bool await_ready() const { return _state->done(); }
    template <class Promise> bool await_suspend(std::coroutine_handle<Promise> coroutine) {
        _state->expectNoWaiter();
        _waiting = true;
        return _state->await(waiterOf(coroutine));
    }
    decltype(auto) await_resume() {
        _waiting = false;
        _state->heard = true;
        if (_state->failure) std::rethrow_exception(_state->failure);
        return _state->take();
    }

private:
    State* _state;
    bool _waiting = false;
};

} // namespace detail

/// A task started on the main thread always resumes there; others resume on any thread. `co_await` returns
/// its result or rethrows its exception, once and to one coroutine; an exception that nobody awaits is
/// logged.
template <class T> class Task {
public:
    using promise_type = detail::TaskPromiseOf<T>;

    Task() = default;
    Task(Task&& other) noexcept : _promise(std::exchange(other._promise, nullptr)) {}
    Task& operator=(Task other) noexcept {
        std::swap(_promise, other._promise);
        return *this;
    }
    /// Does not cancel the coroutine.
    ~Task() {
        if (_promise) _promise->release();
    }

    explicit operator bool() const { return _promise != nullptr; }
    bool done() const { return _promise && _promise->done(); }
    /// The result of a finished task without waiting, or its failure; std::logic_error while it still runs.
    T result() {
        if (_promise && !done()) throw std::logic_error("asked a running task for its result");
        return detail::Await<promise_type>(promise()).await_resume();
    }
    detail::Await<promise_type> operator co_await() const { return detail::Await<promise_type>(promise()); }

private:
    friend promise_type;
    explicit Task(promise_type* promise) : _promise(promise) {}
    promise_type* promise() const {
        if (!_promise) throw NullRefError();
        return _promise;
    }
    promise_type* _promise = nullptr;
};

inline Task<void> detail::TaskPromiseOf<void>::get_return_object() { return Task<void>(this); }

/// Runs a coroutine handler and keeps it alive with its captures until it ends:
/// `button->onClick([this, id] { keep([this, id]() -> Task<> { ... }); });`
void keep(std::function<Task<>()> handler);

/// A promise whose result arrives later, from any thread: a message or a library's callback. Copies share one
/// state. One coroutine may `co_await` it.
template <class T = void> class Reply {
public:
    Reply() : _state(new State) {}
    Reply(const Reply& other) : _state(other._state) { _state->retain(); }
    Reply& operator=(Reply other) noexcept {
        std::swap(_state, other._state);
        return *this;
    }
    ~Reply() { _state->release(); }

    /// The first result or failure counts; false for the others.
    template <class... Value> bool set(Value&&... value) const {
        if (_state->given.exchange(true)) return false;
        if constexpr (!std::is_void_v<T>) _state->value.emplace(std::forward<Value>(value)...);
        _state->finish();
        return true;
    }
    bool fail(const std::exception_ptr& failure) const {
        if (_state->given.exchange(true)) return false;
        _state->failure = failure;
        _state->finish();
        return true;
    }
    bool given() const { return _state->done(); }

    auto operator co_await() const { return detail::Await<State>(_state); }

private:
    struct State final : detail::Completion {
        State() : Completion(1) {}
        void free() noexcept override { delete this; }
        T take() {
            if constexpr (!std::is_void_v<T>) return std::move(*value);
        }
        std::atomic<bool> given{false};
        bool heard = false;
        std::exception_ptr failure;
        std::conditional_t<std::is_void_v<T>, char, std::optional<T>> value{};
    };
    State* _state;
};

// Routines

/// Started by `Component::run(walk())`, or by `co_await walk()` inside another routine, which resumes in the
/// same frame. `run` also takes a function that returns a routine, and keeps it alive with its captures.
class Routine {
public:
    struct promise_type {
        struct AtEnd {
            bool await_ready() const noexcept { return false; }
            void await_suspend(std::coroutine_handle<promise_type> coroutine) const noexcept {
                detail::continueWith({coroutine.promise().caller, coroutine.promise().routine});
            }
            void await_resume() const noexcept {}
        };
        Routine get_return_object() {
            return Routine(std::coroutine_handle<promise_type>::from_promise(*this));
        }
        std::suspend_always initial_suspend() const noexcept { return {}; }
        AtEnd final_suspend() const noexcept { return {}; }
        void return_void() const {}
        void unhandled_exception() noexcept { failure = std::current_exception(); }

        static constexpr bool onMain = true;
        detail::RoutineState* routine = nullptr;
        std::coroutine_handle<> caller;
        std::exception_ptr failure;
    };
    using Coroutine = std::coroutine_handle<promise_type>;

    Routine(Routine&& other) noexcept : _coroutine(std::exchange(other._coroutine, nullptr)) {}
    Routine& operator=(Routine other) noexcept {
        std::swap(_coroutine, other._coroutine);
        return *this;
    }
    ~Routine() {
        if (_coroutine) _coroutine.destroy();
    }

    struct Await {
        Coroutine coroutine;
        bool await_ready() const { return coroutine.done(); }
        void await_suspend(Coroutine caller) const {
            coroutine.promise().caller = caller;
            coroutine.promise().routine = caller.promise().routine;
            detail::continueWith({coroutine, caller.promise().routine});
        }
        void await_resume() const {
            if (coroutine.promise().failure) std::rethrow_exception(coroutine.promise().failure);
        }
    };
    Await operator co_await() const { return {_coroutine}; }

private:
    friend class Component;
    explicit Routine(Coroutine coroutine) : _coroutine(coroutine) {}
    Coroutine _coroutine;
};

/// A handle to a running routine, or empty. Destroying the handle does not stop the routine.
class RoutineHandle {
public:
    RoutineHandle() = default;
    RoutineHandle(const RoutineHandle& other);
    RoutineHandle& operator=(RoutineHandle other) noexcept {
        std::swap(_state, other._state);
        return *this;
    }
    ~RoutineHandle();

    bool running() const;
    /// Ends the routine at its suspension point; its locals are destroyed before this returns. A routine that
    /// stops itself runs on to its next suspension.
    void stop();
    /// Waits until it ended or was stopped. One coroutine may wait for it.
    class Await {
    public:
        explicit Await(detail::RoutineState* state);
        Await(const Await&) = delete;
        ~Await();
        bool await_ready() const;
        template <class Promise> bool await_suspend(std::coroutine_handle<Promise> coroutine) {
            return suspend(detail::waiterOf(coroutine));
        }
        void await_resume() { _waiting = false; }

    private:
        bool suspend(const detail::Waiter& waiter);
        detail::RoutineState* _state;
        bool _waiting = false;
    };
    Await operator co_await() const { return Await(_state); }

private:
    friend class Component;
    explicit RoutineHandle(detail::RoutineState* state) : _state(state) {}
    detail::RoutineState* _state = nullptr;
};

namespace detail {
Routine keepRoutine(std::function<Routine()> work);
}
template <class F>
requires std::is_invocable_r_v<Routine, F&> RoutineHandle Component::run(F work) {
    return run(detail::keepRoutine(std::function<Routine()>(std::move(work))));
}

// Waiting

namespace detail {
struct FrameWaits;
}

class FrameWait {
public:
    /// Resumes in the first later frame in which that many real seconds have passed.
    explicit FrameWait(float seconds);
    FrameWait(const FrameWait&) = delete;
    FrameWait& operator=(const FrameWait&) = delete;
    ~FrameWait();
    bool await_ready() const { return false; }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> coroutine) {
        suspend(detail::waiterOf(coroutine));
    }
    void await_resume() const {}

private:
    friend struct detail::FrameWaits;
    void suspend(const detail::Waiter& waiter);
    void leave();
    FrameWait *_before = nullptr, *_after = nullptr;
    detail::Waiter _waiter;
    int _frame = 0;
    double _due = 0;
};
/// In routines, and in tasks on the main thread.
inline FrameWait nextFrame() { return FrameWait(0); }
/// Real time, whatever the time scale.
inline FrameWait waitSeconds(float seconds) { return FrameWait(seconds); }

// Cancelling

/// Signals cancellation. A default-constructed token is never cancelled.
class CancelToken {
public:
    CancelToken() = default;
    bool cancelled() const;
    void throwIfCancelled() const {
        if (cancelled()) throw Cancelled();
    }
    /// Called once, by the thread that cancels; at once when it is cancelled already. The subscription
    /// removes it; the function may still be running on another thread then.
    [[nodiscard]] Subscription onCancel(std::function<void()> call) const;

private:
    friend class CancelSource;
    struct State;
    explicit CancelToken(std::shared_ptr<State> state) : _state(std::move(state)) {}
    std::shared_ptr<State> _state;
};

/// Copies are the same source. May be used from any thread.
class CancelSource {
public:
    CancelSource();
    /// A source that is cancelled with the outer token, or after that time.
    static CancelSource joined(const CancelToken& outer, int milliseconds);

    CancelToken token() const { return _token; }
    bool cancelled() const { return _token.cancelled(); }
    void cancel() const;
    void cancelAfter(int milliseconds) const;

private:
    explicit CancelSource(CancelToken token) : _token(std::move(token)) {}
    CancelToken _token;
};

/// For tasks on any thread. False when it was cancelled before the time was over.
Task<bool> delayMs(int milliseconds, CancelToken cancel = {});

namespace detail {
template <class T> struct TimedResult { using type = std::optional<T>; };
template <> struct TimedResult<void> { using type = bool; };
template <class T> using Timed = TimedResult<T>::type;

template <class T> Task<> carry(Task<T> task, Reply<Timed<T>> reply) {
    std::exception_ptr failure;
    try {
        if constexpr (std::is_void_v<T>) {
            co_await task;
            reply.set(true);
        } else {
            T value = co_await task;
            reply.set(std::move(value));
        }
    } catch (...) {
        failure = std::current_exception();
    }
    // The caller has timed out, so this becomes an exception that nobody awaits.
    if (failure && !reply.fail(failure)) std::rethrow_exception(failure);
}
} // namespace detail

/// The result, or an empty optional (false for a void task) on timeout. The task itself keeps running.
template <class T> Task<detail::Timed<T>> withTimeout(Task<T> task, int milliseconds) {
    Reply<detail::Timed<T>> first;
    detail::carry(std::move(task), first);
    detail::after(milliseconds, [first] { first.set(detail::Timed<T>()); });
    co_return co_await first;
}

// Threads

namespace detail {
/// Runs it on the background thread pool.
void inBackground(std::function<void()> work);
/// Marks background work that the program waits for at shutdown.
class BackgroundWork {
public:
    BackgroundWork();
    BackgroundWork(const BackgroundWork&) = delete;
    ~BackgroundWork();
};
/// Runs main-thread continuations until all background work has ended or the time is over; true if it ended.
bool finishBackgroundWork(int milliseconds);

template <class T> struct Unwrapped { using type = T; };
template <class T> struct Unwrapped<Task<T>> { using type = T; };

template <class T, class F> Task<> runTask(std::shared_ptr<F> work, Reply<T> reply) {
    const BackgroundWork counted;
    std::exception_ptr failure;
    try {
        Task<T> task = (*work)();
        if constexpr (std::is_void_v<T>) {
            co_await task;
            reply.set();
        } else {
            T value = co_await task;
            reply.set(std::move(value));
        }
    } catch (...) {
        failure = std::current_exception();
    }
    if (failure) reply.fail(failure);
}
template <class T> Task<T> awaitReply(Reply<T> reply) { co_return co_await reply; }
} // namespace detail

/// Runs a function, which may return a Task, off the main thread, and keeps it alive with its captures. It
/// must not touch objects, assets or game state; it returns its result or posts to a `MainQueue`. A suspended
/// task holds no thread.
template <class F> auto runBackground(F work) {
    using Given = std::invoke_result_t<F&>;
    using T = detail::Unwrapped<Given>::type;
    auto kept = std::make_shared<F>(std::move(work));
    Reply<T> reply;
    const auto counted = std::make_shared<detail::BackgroundWork>();
    if constexpr (std::is_same_v<Given, T>) {
        detail::inBackground([kept, reply, counted] {
            try {
                if constexpr (std::is_void_v<T>) {
                    (*kept)();
                    reply.set();
                } else {
                    reply.set((*kept)());
                }
            } catch (...) {
                reply.fail(std::current_exception());
            }
        });
    } else {
        // The task counts itself from here on.
        detail::inBackground([kept, reply, counted] { detail::runTask<T, F>(kept, reply); });
    }
    return detail::awaitReply<T>(reply);
}

/// A lock-free queue of actions from any thread, drained by its owner.
class MainQueue {
public:
    /// The name appears in the log when an action fails.
    explicit MainQueue(const char* name) : _name(name) {}
    MainQueue(const MainQueue&) = delete;
    MainQueue& operator=(const MainQueue&) = delete;
    ~MainQueue() { collect(); }

    void post(std::function<void()> action);
    /// Runs what is waiting now, in the order of posting, and leaves the rest to the next call once its time
    /// is up: however much arrives, frames go on. A failing action does not stop the next. May be called from
    /// inside an action.
    void drain();

private:
    struct Action {
        std::function<void()> call;
        Action* next;
    };
    void collect();
    const char* _name;
    std::atomic<Action*> _posted{nullptr};      ///< the latest first
    std::deque<std::function<void()>> _waiting; ///< only the owner's
};

/// A FIFO mutex for work that spans several awaits, such as whole messages on one socket. Thread-safe.
class AsyncLock {
    struct State;

public:
    /// Releases the lock on destruction.
    class Held {
    public:
        Held() = default;
        Held(Held&& other) noexcept : _state(std::move(other._state)) {}
        Held& operator=(Held other) noexcept {
            std::swap(_state, other._state);
            return *this;
        }
        ~Held() { release(); }
        explicit operator bool() const { return _state != nullptr; }
        void release();

    private:
        friend class AsyncLock;
        explicit Held(std::shared_ptr<State> state) : _state(std::move(state)) {}
        std::shared_ptr<State> _state;
    };

    AsyncLock();
    /// `auto held = co_await lock.wait();`
    Task<Held> wait() const;
    /// Empty when the lock is taken.
    Held tryTake() const;

private:
    static Task<Held> wait(std::shared_ptr<State> state);
    std::shared_ptr<State> _state;
};

} // namespace eng
