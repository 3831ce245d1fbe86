/*
 * Resumes coroutines on the right kind of thread and runs the main thread's waits and timers. A
 * completion whose waiter belongs to the main thread goes onto the lock-free list `ended`; other
 * waiters are posted to the pool. `runTasks` is the main thread's step, which resumes frame waits
 * and completed operations and calls due timers. An atomic state in each completion settles the
 * race between awaiting and finishing.
 */
#include "engine/task.h"

#include "engine/clock.h"
#include "engine/log.h"
#include "engine/tasks/pool.h"
#include "engine/tasks/routine_state.h"

#include <thread>

namespace eng {

namespace {
// Taken during static initialization, which must therefore happen on the main thread.
const std::thread::id mainThread = std::this_thread::get_id();
thread_local detail::Waiter nextWaiter;
/// Completed operations that have a waiter on the main thread, newest first.
std::atomic<detail::Completion*> ended{nullptr};
} // namespace

bool onMainThread() { return std::this_thread::get_id() == mainThread; }

// Resuming

void detail::continueWith(const Waiter& waiter) noexcept { nextWaiter = waiter; }

// A loop instead of recursion: a coroutine that finishes leaves its waiter in `nextWaiter`, and it
// is resumed here after the first has returned. Long chains of awaits thus don't deepen the stack.
void detail::resume(Waiter waiter) {
    // This code may have been called while another loop was about to continue.
    const Waiter outer = std::exchange(nextWaiter, Waiter());
    while (waiter.coroutine) {
        RoutineState* const routine = waiter.routine;
        if (routine) routine->entered();
        waiter.coroutine.resume();
        waiter = std::exchange(nextWaiter, Waiter());
        // When `left` returns false, the routine's coroutines are destroyed, so a next waiter of
        // the same routine would be a dangling handle. Waiters of others still continue.
        if (routine && !routine->left() && waiter.routine == routine) waiter = Waiter();
    }
    nextWaiter = outer;
}

void detail::Completion::expectNoWaiter() const {
    if (_state.load(std::memory_order_acquire) == kAwaited)
        throw std::logic_error("somebody else waits for this already");
}

// For a waiter that is going away. Back in the running state, a later `finish` wakes nobody.
void detail::Completion::abandon() {
    int awaited = kAwaited;
    // Otherwise it is complete, and its waiter is queued to resume next.
    if (!_state.compare_exchange_strong(awaited, kRunning, std::memory_order_acq_rel))
        _waiter.coroutine = nullptr;
}

// The waiter is stored before the exchange publishes it, since another thread may finish and read
// it immediately. False means that the operation was already done; the caller must not suspend
// then, as nobody would resume it.
bool detail::Completion::await(const Waiter& waiter) {
    _waiter = waiter;
    int running = kRunning;
    return _state.compare_exchange_strong(running, kAwaited, std::memory_order_acq_rel);
}

void detail::Completion::finish() noexcept {
    if (_state.exchange(kDone, std::memory_order_acq_rel) == kAwaited) scheduleWaiter();
}

void detail::Completion::finishCoroutine() noexcept {
    if (_state.exchange(kDone, std::memory_order_acq_rel) != kAwaited) return;
    // An awaited coroutine has itself suspended, so the loop of `resume` is below it on the stack.
    if (_waiter.onMain == onMainThread())
        continueWith(_waiter);
    else
        scheduleWaiter();
}

void detail::Completion::scheduleWaiter() noexcept {
    if (!_waiter.onMain) {
        pool().post([coroutine = _waiter.coroutine] { resume({coroutine, nullptr, false}); });
        return;
    }
    // The list holds a reference until `resumeCompleted` drops it, as the other owners may be gone
    // by then.
    retain();
    _next = ended.load(std::memory_order_relaxed);
    while (!ended.compare_exchange_weak(_next, this, std::memory_order_release, std::memory_order_relaxed)) {
    }
}

// Freeing one completion may release the last reference to another. Nested calls only add to
// `unused`, and the outermost one frees them in a loop, so a long chain can't overflow the stack.
void detail::Completion::lastReferenceReleased() noexcept {
    thread_local Completion* unused = nullptr;
    thread_local bool freeing = false;
    // The link is free for this use: a completion in `ended` is still referenced and can't get
    // here.
    _next = std::exchange(unused, this);
    if (std::exchange(freeing, true)) return;
    while (Completion* const now = unused) {
        unused = now->_next;
        now->free();
    }
    freeing = false;
}

void detail::resumeCompleted() {
    // Repeats until the list stays empty, because resumed coroutines may complete further
    // operations.
    while (Completion* latest = ended.exchange(nullptr, std::memory_order_acquire)) {
        Completion* first = nullptr;
        while (latest) {
            Completion* const earlier = std::exchange(latest->_next, first);
            first = std::exchange(latest, earlier);
        }
        while (first) {
            // The link and the waiter are read before `release`, which may free `now`. The waiter
            // is read no earlier than its turn, since a coroutine resumed before it may have
            // abandoned it.
            Completion* const now = std::exchange(first, first->_next);
            const Waiter waiter = now->_waiter; // null if it was destroyed meanwhile
            now->release();
            resume(waiter);
        }
    }
}

void detail::logUnobserved(const std::exception_ptr& failure) noexcept {
    try {
        std::rethrow_exception(failure);
    } catch (const Cancelled&) {
        // Cancellation is not a failure.
    } catch (const std::exception& e) {
        logError("[Engine] A task that nobody awaits failed: {}", e.what());
    } catch (...) {
        logError("[Engine] A task that nobody awaits failed");
    }
}

void keep(std::function<Task<>()> handler) {
    // The handler is passed as a parameter, which lives in the coroutine frame. A capture would
    // die with the lambda object when `keep` returns.
    const auto hold = [](std::function<Task<>()> kept) -> Task<> {
        const Task<> task = kept();
        co_await task;
    };
    hold(std::move(handler));
}

// Frames and time on the main thread

/// A circular list of waits, oldest first. The nodes live in the coroutine frames and unlink when those are
/// destroyed.
struct detail::FrameWaits {
    FrameWait routines{0}, tasks{0};

    FrameWaits() {
        for (FrameWait* ring : {&routines, &tasks}) ring->_before = ring->_after = ring;
    }
    static void join(FrameWait& wait, FrameWait& ring) {
        wait._before = ring._before;
        wait._after = &ring;
        wait._before->_after = wait._after->_before = &wait;
    }
    static void run(FrameWait& ring) {
        const int frame = frameNumber();
        const double now = realSeconds();
        FrameWait due(0);
        due._before = due._after = &due;
        // Collects the due waits in a ring of their own before resuming any. Resumed code may join
        // new waits to `ring` or destroy frames whose waits are in `due`; those unlink themselves,
        // so the loop below takes the head anew each time.
        for (FrameWait* wait = ring._after; wait != &ring;) {
            FrameWait* const after = wait->_after;
            // A wait never ends in the frame it began in. One of 0.5 seconds begun in frame 10 at
            // 3.0 is due from frame 11 on, once the time reaches 3.5.
            if (wait->_frame < frame && wait->_due <= now) {
                wait->leave();
                join(*wait, due);
            }
            wait = after;
        }
        while (due._after != &due) {
            FrameWait* const wait = due._after;
            wait->leave();
            resume(wait->_waiter);
        }
    }
};

namespace {
detail::FrameWaits& frameWaits() {
    static auto& all = *new detail::FrameWaits;
    return all;
}

struct Timer {
    double due;
    std::function<void()> call;
};
std::vector<Timer>& mainTimers() {
    static auto& all = *new std::vector<Timer>;
    return all;
}

void callDueTimers() {
    auto& timers = mainTimers();
    const double now = realSeconds();
    // Fixed beforehand, so timers added by a call wait for the next run.
    const std::size_t count = timers.size();
    for (std::size_t i = 0; i < count; ++i) {
        if (timers[i].due > now || !timers[i].call) continue;
        // Moved out, because the call may add timers and so reallocate the vector. The empty entry
        // is erased after the loop, which keeps the indexes stable.
        const auto call = std::exchange(timers[i].call, nullptr);
        detail::guarded("a timer", call);
    }
    std::erase_if(timers, [](const Timer& timer) { return !timer.call; });
}
} // namespace

// Zero, negative and NaN all mean the next frame.
FrameWait::FrameWait(float seconds) : _due(seconds > 0 ? static_cast<double>(seconds) : 0) {}
FrameWait::~FrameWait() { leave(); }

void FrameWait::leave() {
    if (!_after) return;
    _before->_after = _after;
    _after->_before = _before;
    _before = _after = nullptr;
}

void FrameWait::suspend(const detail::Waiter& waiter) {
    if (!waiter.onMain) throw std::logic_error("only the main thread has frames to wait for; use delayMs");
    _waiter = waiter;
    _frame = frameNumber();
    // Turns the duration into a deadline, counted from the suspension and not from the
    // construction.
    if (_due > 0) _due += realSeconds();
    detail::FrameWaits::join(*this, waiter.routine ? frameWaits().routines : frameWaits().tasks);
}

void detail::after(int milliseconds, std::function<void()> call) {
    if (onMainThread())
        mainTimers().push_back({realSeconds() + milliseconds * 0.001, std::move(call)});
    else
        pool().postLater(milliseconds, std::move(call));
}

void detail::runTasks() {
    FrameWaits::run(frameWaits().routines);
    // Completions are processed before timeouts.
    resumeCompleted();
    FrameWaits::run(frameWaits().tasks);
    callDueTimers();
    // Picks up what the timers have just completed, without waiting for the next step.
    resumeCompleted();
}

// Gives true after the delay and false on cancellation. A cancelled delay leaves its timer
// scheduled, so the timer's lambda needs its own copy of `over`.
Task<bool> delayMs(int milliseconds, CancelToken cancel) {
    Reply<bool> over;
    const Subscription cancelled = cancel.onCancel([over] { over.set(false); });
    detail::after(milliseconds, [over] { over.set(true); });
    co_return co_await over;
}

} // namespace eng
