/*
 * Creates components and delivers their lifecycle callbacks: wake, becameEnabled, start and
 * becameDisabled. Adding a component constructs it, registers it for updates, wakes it and then
 * reports it enabled if it is active. Later changes to a component's enabled flag or an object's
 * active flag go through notifyEnabled, which compares the wanted state with the last one
 * reported. Exceptions from these callbacks are logged and don't reach the code that triggered
 * them.
 */
#include "engine/scene/callbacks.h"
#include "engine/scene/frame_hooks.h"
#include "engine/scene/scene.h"

#include "engine/log.h"

#include <cstdlib>
#include <cxxabi.h>
#include <typeinfo>

namespace eng {

using detail::SceneAccess;

namespace {
/// The object that a component is being constructed for. Constructors may add further ones.
Object* constructingFor = nullptr;

// Falls back to the raw symbol when demangling fails. The demangled text is allocated with malloc,
// hence the free.
std::string readableName(const char* symbol) {
    int status = 0;
    char* name = abi::__cxa_demangle(symbol, nullptr, nullptr, &status);
    std::string text = name ? name : symbol;
    std::free(name);
    return text;
}

/// The message of the exception being handled.
std::string currentExceptionMessage() {
    // Throws the current exception again just to sort it by type. Outside a catch block this would
    // terminate the process.
    try {
        throw;
    } catch (const std::exception& e) {
        return e.what();
    } catch (...) {
        return "an exception of unknown type";
    }
}
} // namespace

// Lifecycle

Component::Component() : RefTarget(false), _object(constructingFor) {
    if (!constructingFor) throw std::logic_error("a component is made by Object::add");
}

Component::~Component() = default;

Component* detail::add(Object& object, Component* (*make)(void*), void* arguments,
                       const ComponentTraits& traits) {
    return SceneAccess::add(object, make, arguments, traits);
}

Component* SceneAccess::add(Object& object, Component* (*make)(void*), void* arguments,
                            const ComponentTraits& traits) {
    // Null is returned only here; a component whose object dies during construction is still
    // returned, already marked as destroyed.
    if (object.destroyed()) return nullptr;
    struct ConstructionScope {
        Object* outer;
        // A constructor may add another component, so the outer object is put back afterwards,
        // even when `make` throws.
        explicit ConstructionScope(Object* inner) : outer(std::exchange(constructingFor, inner)) {}
        ~ConstructionScope() { constructingFor = outer; }
    };
    Component* component = nullptr;
    {
        const ConstructionScope scope(&object);
        component = make(arguments);
    }
    component->_traits = traits;
    object._components.push_back(component);
    // The constructor may have destroyed the object. The component stays in its list, to be freed
    // with it, but isn't registered or woken.
    if (object.destroyed()) {
        markDestroyed(*component);
        return component;
    }
    if (traits.observesTransform) ++object._transformObservers;
    if (traits.updates) scene().updates.add(traits.updateOrder, component);
    if (traits.lateUpdates) scene().lateUpdates.add(traits.lateUpdateOrder, component);
    // Until the stage is Awake, notifyEnabled does nothing. A setEnabled call inside wake
    // therefore only stores the flag, and the call after wake reports the result.
    component->_stage = Component::Stage::Waking;
    callBack("wake", *component, [](Component& c) { c.wake(); });
    component->_stage = Component::Stage::Awake;
    notifyEnabled(*component);
    return component;
}

void Component::setEnabled(bool enabled) {
    _enabled = enabled;
    SceneAccess::notifyEnabled(*this);
}

bool Component::activeAndEnabled() const { return _enabled && !destroyed() && _object->activeInHierarchy(); }

// Callbacks

void SceneAccess::notifyEnabled(Component& component) {
    if (component._stage != Component::Stage::Awake || component.destroyed()) return;
    const bool active = component.activeAndEnabled();
    if (active == component._notifiedEnabled) return;
    // Stored before the callback, so that a callback which switches the component off again is
    // seen as a new change and gets becameDisabled.
    component._notifiedEnabled = active;
    if (active) {
        // A component switched on, off and on before its start is queued twice; `start` ignores
        // the second entry.
        if (!component._started) scene().waitingForStart.push_back(&component);
        detail::callBack("becameEnabled", component, [](Component& c) { c.becameEnabled(); });
    } else {
        detail::callBack("becameDisabled", component, [](Component& c) { c.becameDisabled(); });
    }
}

bool SceneAccess::stepsBefore(const Component* a, const Component* b) {
    const int orderA = a->_traits.updateOrder, orderB = b->_traits.updateOrder;
    // Equal orders are settled by id, which is unique, so two different components never compare
    // as equal.
    return orderA != orderB ? orderA < orderB : a->id() < b->id();
}

void SceneAccess::start(Component& component) {
    // One that was disabled while waiting is skipped and queued again when it is next enabled, as
    // _started is still false.
    if (component.destroyed() || component._started || !component._notifiedEnabled) return;
    component._started = true;
    detail::callBack("start", component, [](Component& c) { c.start(); });
}

void Object::setActive(bool active) {
    if (_active == active || destroyed()) return;
    // The hook runs while the object still counts as active, and its handlers may destroy the
    // object.
    if (!active && _activeInHierarchy && detail::frameHooks().leaving) {
        detail::frameHooks().leaving(*this);
        if (destroyed()) return;
    }
    _active = active;
    SceneAccess::refreshActive(*this);
}

void SceneAccess::refreshActive(Object& top) {
    struct Spread {
        detail::Walk<Component> walk;
        void operator()(Object& object, bool parentActive) {
            const bool active = parentActive && object._active;
            // If this object's effective state stays the same, so does that of its descendants,
            // and the branch can be skipped. Example: deactivating a child of an inactive parent
            // changes nothing below it.
            if (active == object._activeInHierarchy) return;
            object._activeInHierarchy = active;
            for (Component* component : object._components) walk.add(component);
            for (Object* child : object._children) (*this)(*child, active);
        }
    };
    // Update the whole subtree first, so that every callback sees the new state.
    Spread spread;
    spread(top, !top._parent || top._parent->_activeInHierarchy);
    spread.walk.close();
    // Earlier callbacks may have destroyed or switched later components; notifyEnabled checks the
    // state anew for each.
    for (std::size_t i = 0; i < spread.walk.size(); ++i) notifyEnabled(spread.walk[i]);
}

void detail::callEach(const char* callback, Object& object, void (*call)(Component&, void*), void* context) {
    Walk<Component> walk;
    // Collected before the first call, so components added by a callback aren't called in this
    // round.
    for (Component* component : SceneAccess::components(object)) walk.add(component);
    walk.close();
    for (std::size_t i = 0; i < walk.size(); ++i) {
        if (walk[i].activeAndEnabled()) callBack(callback, walk[i], [&](Component& c) { call(c, context); });
    }
}

void detail::logFailure(const char* callback, const Component& owner) {
    logError("[Engine] {} of {} on \"{}\" failed: {}", callback, readableName(typeid(owner).name()),
             owner.object().name(), currentExceptionMessage());
}

void detail::guardedCall(const char* owner, void (*call)(void*), void* context) {
    try {
        call(context);
    } catch (...) {
        logError("[Engine] A handler of {} failed: {}", owner, currentExceptionMessage());
    }
}

void detail::guardedCall(const Component* owner, void (*call)(void*), void* context) {
    // A null owner has no name or type to report, so the overload that takes text handles it.
    if (!owner) return guardedCall("something that is gone", call, context);
    try {
        call(context);
    } catch (...) {
        logFailure("a handler", *owner);
    }
}

} // namespace eng
