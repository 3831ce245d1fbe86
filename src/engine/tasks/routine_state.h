#pragma once

#include "engine/task.h"

namespace eng::detail {

/// The state of a running routine. It is linked into its component's list, which holds one reference.
class RoutineState final : public Completion {
public:
    RoutineState(Component& owner, Routine::Coroutine coroutine);

    /// These bracket each run of the routine. Once `left` returns false, its coroutines are destroyed.
    void entered();
    bool left();
    void stop();
    RoutineState* next() const { return _next; }

private:
    void end();
    void free() noexcept override { delete this; }

    Component& _owner; ///< outlives the routine: it stops its routines when it is destroyed
    Routine::Coroutine _coroutine;
    RoutineState* _next;
    bool _inside = false, _stopping = false;
};

} // namespace eng::detail
