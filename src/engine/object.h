#pragma once

#include "engine/ref.h"
#include "engine/space.h"

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

/// The scene: a tree of objects that carry components, and the frame that steps them.
///
/// Objects and components belong to the scene; all other code holds them through `Ref`. A change is visible
/// immediately, also to bounds and physics queries. Adding, moving, deactivating and destroying are safe
/// inside any callback. A call on a missing object does nothing.
namespace eng {

class Camera;
class Component;
class Object;
class Rectangle;
class RenderTarget;
class Routine;
class RoutineHandle;
class Texture;

/// Which transform is preserved when an object is reparented.
enum class Keep { Local, World };

namespace detail {
class PositionDriver;
class RoutineState;
struct SceneAccess;
struct ComponentTraits {
    int updateOrder = 0, lateUpdateOrder = 0;
    bool updates = false, lateUpdates = false, observesTransform = false;
};
/// `make` allocates the component; the scene then owns it.
Component* add(Object& object, Component* (*make)(void*), void* arguments, const ComponentTraits& traits);
} // namespace detail

class Object final : public RefTarget {
public:
    /// The new object is active, on layer 0, at its parent's position (or the origin), and the last child.
    static Ref<Object> create(std::string_view name = {}, Object* parent = nullptr);

    const std::string& name() const { return _name; }
    void setName(std::string_view name) { _name = name; }
    int layer() const { return _layer; }
    void setLayer(int layer);
    /// Applies to this object and all its descendants.
    void setLayerInSubtree(int layer);
    bool taggedMainCamera() const { return _taggedMainCamera; }
    void setTaggedMainCamera(bool tagged) { _taggedMainCamera = tagged; }

    bool active() const { return _active; }
    bool activeInHierarchy() const { return _activeInHierarchy; }
    void setActive(bool active);

    // The tree. Destroyed children are skipped.
    Ref<Object> parent() const;
    void setParent(Object* parent, Keep keep);
    int childCount() const;
    Ref<Object> child(int index) const;
    /// Returns a copy, so that children may be moved or destroyed during iteration.
    std::vector<Ref<Object>> children() const;
    void moveToFirst();
    void moveToLast();
    /// True for the object itself too.
    bool isBelow(const Object* ancestor) const;

    // Searches. Inactive objects are included only where stated.
    /// A direct child by its exact name, or one further down by a path "A/B/C"; inactive ones too.
    Ref<Object> find(std::string_view childPath) const;
    /// The first of that name in the subtree, depth first, itself included; inactive ones too.
    Ref<Object> findInSubtree(std::string_view name) const;
    /// Itself first, then its children in order, depth first; inactive ones too.
    void forSubtree(const std::function<void(Object&)>& visit);

    // Transforms.
    glm::vec3 localPosition() const { return _positionDriver ? drivenLocalPosition() : _localPosition; }
    const glm::quat& localRotation() const { return _localRotation; }
    const glm::vec3& localScale() const { return _localScale; }
    void setLocalPosition(const glm::vec3& position);
    void setLocalRotation(const glm::quat& rotation);
    void setLocalScale(const glm::vec3& scale);
    void setLocalScale(float scale) { setLocalScale(glm::vec3(scale)); }
    void setLocal(const glm::vec3& position, const glm::quat& rotation);
    glm::vec3 position() const;
    /// The product of the rotations only.
    glm::quat rotation() const;
    /// The world scale, as the lengths of the matrix's axes.
    glm::vec3 worldScale() const;
    void setPosition(const glm::vec3& position);
    void setRotation(const glm::quat& rotation);
    void setPositionAndRotation(const glm::vec3& position, const glm::quat& rotation);
    const glm::mat4& localToWorld() const {
        if (_matrixStale) refreshMatrix();
        return _localToWorld;
    }
    glm::mat4 worldToLocal() const { return inverseSafe(localToWorld()); }
    /// Changes whenever `localToWorld` does, for invalidating derived caches.
    std::uint32_t transformVersion() const {
        if (_matrixStale) refreshMatrix();
        return _transformVersion;
    }
    glm::vec3 right() const { return rotation() * kRight; }
    glm::vec3 up() const { return rotation() * kUp; }
    glm::vec3 forward() const { return rotation() * kForward; }
    void setForward(const glm::vec3& direction) { setRotation(lookRotation(direction)); }
    /// Points are transformed by position, rotation and scale; vectors by rotation and scale; directions by
    /// rotation only.
    glm::vec3 pointToWorld(const glm::vec3& p) const;
    glm::vec3 pointToLocal(const glm::vec3& p) const;
    glm::vec3 vectorToWorld(const glm::vec3& v) const;
    glm::vec3 vectorToLocal(const glm::vec3& v) const;
    glm::vec3 directionToLocal(const glm::vec3& d) const { return glm::inverse(rotation()) * d; }
    /// Rotates by `euler(degrees)` about its own axes or the world's.
    void turn(const glm::vec3& degrees);
    void turnInWorld(const glm::vec3& degrees);
    void lookAt(const glm::vec3& point, const glm::vec3& up = kUp);

    // Components, in the order they were added. A search for a type also finds derived types.
    /// `wake` has run when this returns, also on an inactive object.
    template <std::derived_from<Component> T, class... Args> Ref<T> add(Args&&... args);
    template <class T> Ref<T> get() const;
    template <class T> Ref<T> getOrAdd();
    template <class T> std::vector<Ref<T>> getAll() const;
    /// On itself or its nearest ancestor that has one.
    template <class T> Ref<T> getInParents() const;
    template <class T> Ref<T> getInSubtree(bool inactiveToo = false) const;
    template <class T> std::vector<Ref<T>> getAllInSubtree(bool inactiveToo = false) const;

    /// The canvas rectangle that this object carries, or null.
    Rectangle* rectangle() const { return _rectangle; }

private:
    friend struct detail::SceneAccess;
    explicit Object(std::string_view name);
    ~Object() override = default;
    void forComponents(bool (*visit)(Component&, void*), void* context) const;
    glm::vec3 drivenLocalPosition() const;
    void refreshMatrix() const;
    void transformChanged();

    std::string _name;
    int _layer = 0;
    bool _active = true, _activeInHierarchy = true, _taggedMainCamera = false;
    mutable bool _matrixStale = true; ///< Implies that all descendants are stale too.
    int _transformObservers = 0;
    mutable std::uint32_t _transformVersion = 0;
    glm::vec3 _localPosition{0};
    glm::quat _localRotation{1, 0, 0, 0};
    glm::vec3 _localScale{1};
    mutable glm::mat4 _localToWorld{1};
    detail::PositionDriver* _positionDriver = nullptr;
    Rectangle* _rectangle = nullptr;
    Object* _parent = nullptr;
    std::vector<Object*> _children;
    std::vector<Component*> _components;
};

/// Behaviour attached to an object. Derive, override what you need, and add it to an object. Constructors may
/// already use `object()`.
///
/// A type sets its execution order with `static constexpr int updateOrder` and `lateUpdateOrder`; the default
/// is 0.
class Component : public RefTarget {
public:
    static constexpr int updateOrder = 0;
    static constexpr int lateUpdateOrder = 0;

    Object& object() const { return *_object; }
    bool enabled() const { return _enabled; }
    void setEnabled(bool enabled);
    bool activeAndEnabled() const;

    /// Called inside `add`, also on inactive objects.
    virtual void wake() {}
    /// Called immediately when it becomes, or stops being, enabled and active in the hierarchy.
    virtual void becameEnabled() {}
    virtual void becameDisabled() {}
    /// Once, before the first update.
    virtual void start() {}
    virtual void update() {}
    virtual void lateUpdate() {}
    /// The world transform changed, directly or through an ancestor. Called inside that change, and only once
    /// until `localToWorld` is read again: set a dirty flag and nothing more.
    virtual void transformChanged() {}
    /// The size of the object's canvas rectangle changed.
    virtual void resized() {}
    /// On a camera's object: called before each render, and after it with the rendered image.
    virtual void beforeCull(Camera&) {}
    virtual void imageEffect(RenderTarget& /*source*/, RenderTarget* /*destination*/) {}
    virtual bool hasImageEffect() const { return false; }
    virtual void focusChanged(bool /*gained*/) {}
    virtual void pauseChanged(bool /*paused*/) {}
    /// Once, at the end of the frame in which it was destroyed.
    virtual void destroyedNow() {}

    /// Runs a routine that ends with this component, also on inactive objects. A function that returns a
    /// routine is kept alive with its captures. See task.h.
    RoutineHandle run(Routine routine);
    template <class F>
    requires std::is_invocable_r_v<Routine, F&> RoutineHandle run(F work);

protected:
    Component();
    ~Component() override;

private:
    friend class Object;
    friend class detail::RoutineState;
    friend struct detail::SceneAccess;
    Object* _object;
    enum class Stage : std::uint8_t { Made, Waking, Awake } _stage = Stage::Made;
    bool _enabled = true;
    bool _notifiedEnabled = false; ///< the last of the enabled callbacks was `becameEnabled`
    bool _started = false;         ///< false again once it counts as destroyed
    detail::ComponentTraits _traits;
    detail::RoutineState* _routines = nullptr;
};

/// The target counts as destroyed immediately: handles read as null, and searches and rendering skip it. Its
/// final callbacks run at the end of the frame, last children first. Does nothing for a null or destroyed
/// target.
void destroy(Object* object);
void destroy(Component* component);
/// Runs the final callbacks inside the call.
void destroyNow(Object* object);
void destroyNow(Component* component);

// The whole scene

Ref<Object> findObject(std::string_view name, bool inactiveToo = false);
std::vector<Ref<Object>> rootObjects();
/// Calls `visit` for each component until it returns false.
void forAllComponents(bool inactiveToo, bool (*visit)(Component&, void*), void* context);
template <class T> Ref<T> findComponent(bool inactiveToo = false);
template <class T> std::vector<Ref<T>> findComponents(bool inactiveToo = false);

// The frame

/// True in the game. While false, nothing updates automatically and every destroy is immediate: tests and
/// previews step effects, animators and the battle manually.
bool playing();
void setPlaying(bool playing);
/// Runs one whole frame, from input to presentation. The main loop consists of this call, and tests call it
/// directly.
void runFrame();
/// Destroys every object, with callbacks, and resets the scene. Called at shutdown and between tests.
void clearScene();

// Events

/// Removes its handler on destruction or `reset()`.
class Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::shared_ptr<void> token) : _token(std::move(token)) {}
    void reset() { _token.reset(); }
    explicit operator bool() const { return _token != nullptr; }

private:
    std::shared_ptr<void> _token;
};

namespace detail {
void guardedCall(const char* owner, void (*call)(void*), void* context);
void guardedCall(const Component* owner, void (*call)(void*), void* context);
/// Calls one handler; a failure is logged with its owner's name and does not stop the rest. The owner is a
/// component or a plain name.
template <class Owner, class F> void guarded(const Owner* owner, F&& call) {
    using Function = std::remove_reference_t<F>;
    guardedCall(
        owner, [](void* f) { (*static_cast<Function*>(f))(); },
        const_cast<void*>(static_cast<const void*>(&call)));
}

/// What an event does whatever its arguments are. Compiled once: nearly every source sees many kinds of
/// events.
class EventHandlers {
public:
    explicit EventHandlers(const char* owner);
    Subscription add(std::shared_ptr<void> handler);
    void callAll(void (*call)(void* handler, void* arguments), void* arguments);
    bool empty() const;

private:
    struct List;
    std::shared_ptr<List> _list;
};
} // namespace detail

/// Calls its handlers immediately, in order of subscription. While it is being raised, a removed handler is
/// no longer called and an added one waits for the next raise. A handler may raise the event again or destroy
/// its owner.
template <class... Args> class Event {
public:
    using Handler = std::function<void(Args...)>;

    Event() : Event("an event") {}
    /// The name appears in the log when a handler fails.
    explicit Event(const char* name) : _handlers(name) {}
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    [[nodiscard]] Subscription subscribe(Handler handler) {
        return _handlers.add(std::make_shared<Handler>(std::move(handler)));
    }
    void raise(Args... args) {
        auto pass = [&](Handler& handler) { handler(args...); };
        using Pass = decltype(pass);
        _handlers.callAll(
            [](void* handler, void* arguments) {
                (*static_cast<Pass*>(arguments))(*static_cast<Handler*>(handler));
            },
            &pass);
    }
    bool empty() const { return _handlers.empty(); }

private:
    detail::EventHandlers _handlers;
};

// Templates of the searches above

namespace detail {
template <class T> struct Finder {
    std::vector<Ref<T>>* all = nullptr;
    Ref<T> first;
    static bool visit(Component& component, void* context) {
        auto* self = static_cast<Finder*>(context);
        auto* match = dynamic_cast<T*>(&component);
        if (!match) return true;
        if (self->all) {
            self->all->push_back(match);
            return true;
        }
        self->first = match;
        return false;
    }
};
/// Whether T overrides the callback; an inaccessible one counts as overridden.
template <class T> constexpr bool ownUpdate() {
    if constexpr (requires { &T::update; })
        return !std::is_same_v<decltype(&T::update), void (Component::*)()>;
    else
        return true;
}
template <class T> constexpr bool ownLateUpdate() {
    if constexpr (requires { &T::lateUpdate; })
        return !std::is_same_v<decltype(&T::lateUpdate), void (Component::*)()>;
    else
        return true;
}
template <class T> constexpr bool ownTransformChanged() {
    if constexpr (requires { &T::transformChanged; })
        return !std::is_same_v<decltype(&T::transformChanged), void (Component::*)()>;
    else
        return true;
}
} // namespace detail

template <std::derived_from<Component> T, class... Args> Ref<T> Object::add(Args&&... args) {
    auto make = [&]() -> Component* { return new T(std::forward<Args>(args)...); };
    using Make = decltype(make);
    constexpr detail::ComponentTraits traits{T::updateOrder, T::lateUpdateOrder, detail::ownUpdate<T>(),
                                             detail::ownLateUpdate<T>(), detail::ownTransformChanged<T>()};
    Component* made = detail::add(
        *this, [](void* f) { return (*static_cast<Make*>(f))(); }, &make, traits);
    return static_cast<T*>(made);
}
template <class T> Ref<T> Object::get() const {
    detail::Finder<T> finder;
    forComponents(&detail::Finder<T>::visit, &finder);
    return finder.first;
}
template <class T> Ref<T> Object::getOrAdd() {
    Ref<T> found = get<T>();
    return found ? found : add<T>();
}
template <class T> std::vector<Ref<T>> Object::getAll() const {
    std::vector<Ref<T>> all;
    detail::Finder<T> finder{&all, {}};
    forComponents(&detail::Finder<T>::visit, &finder);
    return all;
}
template <class T> Ref<T> Object::getInParents() const {
    for (Ref<Object> at = const_cast<Object*>(this); at; at = at->parent()) {
        if (Ref<T> found = at->template get<T>()) return found;
    }
    return {};
}
template <class T> Ref<T> Object::getInSubtree(bool inactiveToo) const {
    if (!inactiveToo && !activeInHierarchy()) return {};
    if (Ref<T> found = get<T>()) return found;
    for (int i = 0, count = childCount(); i < count; ++i) {
        if (Ref<T> found = child(i)->template getInSubtree<T>(inactiveToo)) return found;
    }
    return {};
}
template <class T> std::vector<Ref<T>> Object::getAllInSubtree(bool inactiveToo) const {
    std::vector<Ref<T>> all;
    const_cast<Object*>(this)->forSubtree([&](Object& object) {
        if (!inactiveToo && !object.activeInHierarchy()) return;
        detail::Finder<T> finder{&all, {}};
        object.forComponents(&detail::Finder<T>::visit, &finder);
    });
    return all;
}
template <class T> Ref<T> findComponent(bool inactiveToo) {
    detail::Finder<T> finder;
    forAllComponents(inactiveToo, &detail::Finder<T>::visit, &finder);
    return finder.first;
}
template <class T> std::vector<Ref<T>> findComponents(bool inactiveToo) {
    std::vector<Ref<T>> all;
    detail::Finder<T> finder{&all, {}};
    forAllComponents(inactiveToo, &detail::Finder<T>::visit, &finder);
    return all;
}

} // namespace eng
