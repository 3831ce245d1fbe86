#pragma once

#include "engine/task.h"

namespace eng::detail {

/// A routine from its start to its end. It hangs in its component's list, which counts as one user.
class RoutineState final : public Completion {
public:
    RoutineState(Component& owner, Routine::Coroutine coroutine);

    /// Around every piece of it that runs. After `left` gives false its coroutines are gone.
    void entered();
    bool left();
    void stop();
    RoutineState* next() const { return _next; }

private:
    void end();
    void free() noexcept override { delete this; }

    Component& _owner; ///< lives longer: it stops its routines when it is destroyed
    Routine::Coroutine _coroutine;
    RoutineState* _next;
    bool _inside = false, _stopping = false;
};

} // namespace eng::detail
