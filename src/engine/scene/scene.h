#pragma once

#include "engine/object.h"

#include <map>
#include <vector>

/// The scene's internal state, private to the sources of this folder.
namespace eng::detail {

/// Components that step each frame: by order number, then by age. Entries may be added while it is iterated.
class StepList {
public:
    void add(int order, Component* component) { _byOrder[order].push_back(component); }
    void forget(bool (*shouldRemove)(const Component*));
    template <class F> void each(F&& step) {
        for (auto& [order, components] : _byOrder) {
            for (std::size_t i = 0, count = components.size(); i < count; ++i) step(*components[i]);
        }
    }

private:
    std::map<int, std::vector<Component*>> _byOrder;
};

struct Scene {
    std::vector<Object*> roots;
    StepList updates, lateUpdates;
    std::vector<Component*> waitingForStart;
    bool playing = true;
    bool inFrame = false;
    int layerChanges = 0; ///< how often any object was put on a layer
};
Scene& scene();

/// The results of a tree traversal, on a stack shared by all traversals: callbacks may start nested ones, and
/// nothing is allocated once it has grown. Memory is freed only between frame steps, so raw pointers are
/// safe.
template <class T> class Walk {
public:
    Walk() : _from(stack().size()) {}
    ~Walk() { stack().resize(_from); }
    Walk(const Walk&) = delete;
    Walk& operator=(const Walk&) = delete;
    void add(T* target) { stack().push_back(target); }
    std::size_t size() const { return _size; }
    /// Call after adding all entries; they may be read from then on.
    void close() { _size = stack().size() - _from; }
    T& operator[](std::size_t i) const { return *stack()[_from + i]; }

private:
    static std::vector<T*>& stack() {
        static std::vector<T*> items;
        return items;
    }
    std::size_t _from, _size = 0;
};

/// The scene's access to the private members of objects and components.
struct SceneAccess {
    static void link(Object& object, Object* parent);
    static void unlink(Object& object);
    static std::vector<Object*>& siblings(const Object& object);
    static const std::vector<Object*>& children(const Object& object) { return object._children; }
    static const std::vector<Component*>& components(const Object& object) { return object._components; }

    /// Propagates the parent's and the object's active flags through the subtree and notifies its components.
    static void refreshActive(Object& object);
    /// Calls `becameEnabled` or `becameDisabled` if the state differs from the one last reported.
    static void notifyEnabled(Component& component);
    static bool steps(const Component& component) { return component._notifiedEnabled && component._started; }
    static void start(Component& component);
    static bool stepsBefore(const Component* a, const Component* b);

    /// From here on the subtree counts as destroyed.
    static void markDestroyed(Object& object);
    static void markDestroyed(Component& component);
    static void removeFromObject(Component& component);
    /// Runs the final callbacks, last children first.
    static void end(Object& object);
    static void end(Component& component);
    static void free(Object* object);
    static void stopRoutines(Object& object);
    static void stopRoutines(Component& component);

    static void setDriver(Object& object, PositionDriver* driver, Rectangle* rectangle);
    static void transformChanged(Object& object) { object.transformChanged(); }
    static void markSubtreeStale(Object& object);
    static Component* add(Object& object, Component* (*make)(void*), void* arguments,
                          const ComponentTraits& traits);
};

/// Defined with the implementation of task.h.
void stopRoutines(RoutineState* first);

/// Runs the final callbacks of objects whose destruction was deferred to the end of the frame.
void finalizeDestroyed();
/// The same, then frees all their memory and that of unreferenced assets.
void freeDestroyed();

} // namespace eng::detail
