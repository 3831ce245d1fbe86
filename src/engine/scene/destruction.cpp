/*
 * Destroys objects, components and assets in stages. Marking happens at once and makes handles
 * read as null; final callbacks run immediately or when finalizeDestroyed is called; memory is
 * released only in freeDestroyed. Entries move from `ending` to `ended` as their callbacks run,
 * while assets have a list of their own and get no callbacks. Because of the delay, raw pointers
 * held further up the call stack stay usable until freeDestroyed runs.
 */
#include "engine/asset.h"
#include "engine/log.h"
#include "engine/scene/callbacks.h"
#include "engine/scene/frame_hooks.h"
#include "engine/scene/lifetime.h"
#include "engine/scene/scene.h"

namespace eng {

using detail::SceneAccess;

namespace {
/// Exactly one of the two is set.
struct PendingDestroy {
    Object* object;
    Component* component;
};
/// In destruction order. At the end of the frame their final callbacks run, then their memory is freed.
std::vector<PendingDestroy> ending, ended;
std::vector<Asset*> destroyedAssets;
// Set while freeDestroyed runs, so that a nested call returns and leaves its work to the outer
// loop.
bool freeing = false;

void end(const PendingDestroy& pending) {
    // Recorded before the callbacks, so anything they destroy immediately lands behind it in the
    // list.
    ended.push_back(pending);
    if (pending.object)
        SceneAccess::end(*pending.object);
    else
        SceneAccess::end(*pending.component);
}

/// Releases the pointers that press or hover over a descendant; their handlers may destroy the object
/// themselves.
bool releasePointers(Object& object) {
    if (object.activeInHierarchy() && detail::frameHooks().leaving) detail::frameHooks().leaving(object);
    // False means a handler already destroyed the object, and the caller must stop or it would be
    // queued twice.
    return !object.destroyed();
}
} // namespace

// Marking: from here on searches no longer find it

void SceneAccess::markDestroyed(Component& component) {
    detail::Lifetime::markDestroyed(component);
    component._started = false;
}

void SceneAccess::markDestroyed(Object& object) {
    detail::Lifetime::markDestroyed(object);
    // Changed without notifying components. Their _notifiedEnabled flag stays set, which is how
    // `end` later knows to send becameDisabled.
    object._activeInHierarchy = false;
    for (Component* component : object._components) markDestroyed(*component);
    for (Object* child : object._children) markDestroyed(*child);
}

void SceneAccess::removeFromObject(Component& component) {
    Object& object = *component._object;
    // Its object lives on, and would free the component a second time if it stayed in the list.
    std::erase(object._components, &component);
    if (component._traits.observesTransform) --object._transformObservers;
}

void SceneAccess::stopRoutines(Object& object) {
    for (Component* component : object._components) detail::stopRoutines(component->_routines);
    for (Object* child : object._children) stopRoutines(*child);
}
void SceneAccess::stopRoutines(Component& component) { detail::stopRoutines(component._routines); }

// Final callbacks

void SceneAccess::end(Component& component) {
    // It never reached wake, so it gets no final callbacks either.
    if (component._stage == Component::Stage::Made) return;
    // Clearing the flag first keeps becameDisabled from being sent twice. Components that weren't
    // reported as enabled skip it and get destroyedNow alone.
    if (std::exchange(component._notifiedEnabled, false))
        detail::callBack("becameDisabled", component, [](Component& c) { c.becameDisabled(); });
    detail::callBack("destroyedNow", component, [](Component& c) { c.destroyedNow(); });
}

void SceneAccess::end(Object& object) {
    // Children end before their parent's components, the last child first.
    for (std::size_t i = object._children.size(); i-- > 0;) end(*object._children[i]);
    for (std::size_t i = 0; i < object._components.size(); ++i) end(*object._components[i]);
}

namespace {
void destroy(Object* object, bool now) {
    // Pointers are released first, while the object is still linked and active. Destroying the
    // same object again does nothing.
    if (!object || object->destroyed() || !releasePointers(*object)) return;
    SceneAccess::unlink(*object);
    SceneAccess::markDestroyed(*object);
    SceneAccess::stopRoutines(*object);
    // `now` affects only the final callbacks; the memory waits for freeDestroyed in both cases.
    if (now)
        end({object, nullptr});
    else
        ending.push_back({object, nullptr});
}

void destroy(Component* component, bool now) {
    if (!component || component->destroyed()) return;
    SceneAccess::removeFromObject(*component);
    SceneAccess::markDestroyed(*component);
    SceneAccess::stopRoutines(*component);
    if (now)
        end({nullptr, component});
    else
        ending.push_back({nullptr, component});
}
} // namespace

// Outside play the final callbacks run at once.
void destroy(Object* object) { destroy(object, !playing()); }
void destroy(Component* component) { destroy(component, !playing()); }
void destroyNow(Object* object) { destroy(object, true); }
void destroyNow(Component* component) { destroy(component, true); }

void destroy(Asset* asset) {
    if (!asset || asset->destroyed()) return;
    detail::Lifetime::markDestroyed(*asset);
    destroyedAssets.push_back(asset);
}

// Assets have no final callbacks to bring forward, so this is the same as destroy.
void destroyNow(Asset* asset) { destroy(asset); }

int useCount(const Asset* asset) {
    return asset && !asset->destroyed() ? detail::Lifetime::users(*asset) : 0;
}

// The end of the frame

void detail::finalizeDestroyed() {
    // Final callbacks may destroy more objects.
    for (std::size_t i = 0; i < ending.size(); ++i) end(PendingDestroy(ending[i]));
    // The loop reads the size anew on each pass, so entries added by callbacks have been handled
    // too. Each was copied because such an addition may reallocate the list.
    ending.clear();
}

void SceneAccess::free(Object* object) {
    for (std::size_t i = object->_children.size(); i-- > 0;) free(object->_children[i]);
    for (std::size_t i = object->_components.size(); i-- > 0;) detail::Lifetime::free(object->_components[i]);
    delete object;
}

void detail::freeDestroyed() {
    if (freeing) return;
    freeing = true;
    // Swapped with the shared lists, so that destructors can queue more without changing a list
    // that is being walked.
    static std::vector<PendingDestroy> now;
    static std::vector<Asset*> assets;
    // Destructors may destroy more, and drop the last handles of assets.
    do {
        finalizeDestroyed();
        now.swap(ended);
        assets.swap(destroyedAssets);
        if (!now.empty()) {
            // The update and start lists hold raw pointers, which must go before the components
            // are freed.
            const auto isDestroyed = [](const Component* component) { return component->destroyed(); };
            scene().updates.forget(isDestroyed);
            scene().lateUpdates.forget(isDestroyed);
            std::erase_if(scene().waitingForStart, isDestroyed);
        }
        for (const PendingDestroy& pending : now) {
            if (pending.object)
                SceneAccess::free(pending.object);
            else
                Lifetime::free(pending.component);
        }
        for (Asset* asset : assets) Lifetime::free(asset);
        // Has to be empty before the next swap, or these pointers would return to `ended` and be
        // freed twice.
        now.clear();
        assets.clear();
        freeUnused();
    } while (!ending.empty() || !ended.empty() || !destroyedAssets.empty());
    freeing = false;
}

void clearScene() {
    auto& roots = detail::scene().roots;
    // Final callbacks may create new objects, possibly without end.
    for (int round = 0; round < 8 && !roots.empty(); ++round) {
        // The count is taken at the start of the round, so objects made by callbacks can't prolong
        // it. With 3 roots and one made anew, the next round starts with 1. The second check is
        // for callbacks that destroy other roots.
        for (std::size_t left = roots.size(); left > 0 && !roots.empty(); --left) destroyNow(roots.back());
    }
    if (!roots.empty())
        logWarning("[Engine] \"{}\" is made again each time the scene is cleared", roots[0]->name());
    // Within a frame, running code may still use these objects, so freeing is left for later.
    if (!detail::scene().inFrame) detail::freeDestroyed();
}

} // namespace eng
