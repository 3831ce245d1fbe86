/*
 * Drives the routines of a component. `Component::run` wraps a coroutine in a `RoutineState`,
 * which links itself at the head of the component's list, and resumes it at once. Each run is
 * bracketed by `entered` and `left`, and `left` ends a routine that is done or was told to stop.
 * Handles and awaits hold references, so a state can outlive its coroutine.
 */
#include "engine/task.h"

#include "engine/scene/callbacks.h"
#include "engine/scene/scene.h"
#include "engine/tasks/routine_state.h"

namespace eng {

using detail::RoutineState;

RoutineState::RoutineState(Component& owner, Routine::Coroutine coroutine)
    : Completion(2), _owner(owner), _coroutine(coroutine), _next(owner._routines) {
    _coroutine.promise().routine = this;
    owner._routines = this;
}

void RoutineState::entered() { _inside = true; }

bool RoutineState::left() {
    _inside = false;
    if (!_stopping && !_coroutine.done()) return true;
    end();
    return false;
}

// A running coroutine can't be destroyed under its own feet, so a stop from inside only sets a
// flag that `left` acts on. After `end` the coroutine is null and another stop does nothing.
void RoutineState::stop() {
    if (_inside)
        _stopping = true;
    else if (_coroutine)
        end();
}

void RoutineState::end() {
    if (_coroutine.promise().failure) {
        try {
            std::rethrow_exception(_coroutine.promise().failure);
        } catch (const Cancelled&) {
            // Cancellation is not a failure.
        } catch (...) {
            detail::logFailure("a routine", _owner);
        }
    }
    for (RoutineState** at = &_owner._routines; *at; at = &(*at)->_next) {
        if (*at != this) continue;
        *at = _next;
        break;
    }
    // Frees what the routine awaits too, the innermost scopes first.
    std::exchange(_coroutine, nullptr).destroy();
    // A waiter is woken only after the frame is gone. `release` comes last because it may delete
    // this object.
    finish();
    release();
}

void detail::stopRoutines(RoutineState* first) {
    // Cleaning up one may stop others, and a running routine stays in the list until it suspends.
    std::vector<RoutineState*> all;
    for (RoutineState* at = first; at; at = at->next()) {
        at->retain();
        all.push_back(at);
    }
    for (RoutineState* state : all) {
        state->stop();
        state->release();
    }
}

RoutineHandle Component::run(Routine routine) {
    if (destroyed() || !routine._coroutine) return {};
    auto* state = new RoutineState(*this, routine._coroutine);
    const Routine::Coroutine coroutine = std::exchange(routine._coroutine, nullptr);
    // Made before the first run: a routine that finishes at once gives up the list's reference in
    // `end`.
    RoutineHandle handle(state);
    detail::resume({coroutine, state});
    return handle;
}

// `work` is a parameter, so it lives in this coroutine's frame and its captures last as long as
// the routine.
Routine detail::keepRoutine(std::function<Routine()> work) {
    const Routine routine = work();
    co_await routine;
}

// The handle

RoutineHandle::RoutineHandle(const RoutineHandle& other) : _state(other._state) {
    if (_state) _state->retain();
}
RoutineHandle::~RoutineHandle() {
    if (_state) _state->release();
}
bool RoutineHandle::running() const { return _state && !_state->done(); }
void RoutineHandle::stop() {
    if (_state) _state->stop();
}

RoutineHandle::Await::Await(RoutineState* state) : _state(state) {
    if (_state) _state->retain();
}
RoutineHandle::Await::~Await() {
    if (!_state) return;
    if (_waiting) _state->abandon();
    _state->release();
}
bool RoutineHandle::Await::await_ready() const { return !_state || _state->done(); }
bool RoutineHandle::Await::suspend(const detail::Waiter& waiter) {
    // Throws before `_waiting` is set, so that the destructor doesn't abandon somebody else's
    // wait.
    _state->expectNoWaiter();
    _waiting = true;
    return _state->await(waiter);
}

} // namespace eng
