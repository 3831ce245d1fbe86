#pragma once

#include "engine/object.h"

#include <exception>

/// The boundary between the engine and its callbacks: an exception thrown there is logged with the owner's
/// name, and the frame continues.
namespace eng::detail {

/// Inside a catch block: logs the exception that is being handled.
void logFailure(const char* callback, const Component& owner);

template <class F> void callBack(const char* callback, Component& component, F&& call) {
    try {
        call(component);
    } catch (...) {
        logFailure(callback, component);
    }
}

/// Calls each component of the object that is enabled and active now, in the order they were added. Calls may
/// change the scene. For "resized", "before cull" and the like.
void callEach(const char* callback, Object& object, void (*call)(Component&, void*), void* context);
template <class F> void callEach(const char* callback, Object& object, F&& call) {
    callEach(
        callback, object,
        [](Component& component, void* f) { (*static_cast<std::remove_reference_t<F>*>(f))(component); },
        &call);
}

} // namespace eng::detail
