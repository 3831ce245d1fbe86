#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <stdexcept>
#include <utility>

/// Checked handles to everything that can be destroyed: objects, components, assets.
///
/// A Ref reads as null permanently once its target is destroyed; `id()` remains valid. A Ref to an asset also
/// keeps the asset alive. Store Refs, and pass raw pointers for the duration of a call: a Ref converts
/// implicitly, to a null pointer when its target is gone.
namespace eng {

class RefTarget;

namespace detail {
/// One slot per live target; never freed, but reused under a new id.
struct Slot {
    int id = 0; ///< Of the current target; 0 once it counts as destroyed.
    bool counted = false;
    bool free = false;
    std::atomic<bool> reported{false}; ///< Its last reference was released and it has not been checked since.
    std::atomic<int> users{0};
    RefTarget* target = nullptr; ///< Null once its memory is freed.
};
inline Slot* slotOf(const RefTarget* target);
/// Queues the target for a check at the end of the frame, as it may be referenced again by then. Thread-safe.
void lastReferenceReleased(Slot* slot);
struct Lifetime;
} // namespace detail

/// Base of objects, components and assets. `id` is positive and never used again in the process: key caches
/// by it, never by address.
class RefTarget {
public:
    RefTarget(const RefTarget&) = delete;
    RefTarget& operator=(const RefTarget&) = delete;

    int id() const { return _id; }
    /// True as soon as destruction has been requested.
    bool destroyed() const { return _slot->id != _id; }

protected:
    /// `counted` targets live as long as a Ref holds them.
    explicit RefTarget(bool counted);
    virtual ~RefTarget();

private:
    friend detail::Slot* detail::slotOf(const RefTarget*);
    friend struct detail::Lifetime;
    int _id;
    detail::Slot* _slot;
};

inline detail::Slot* detail::slotOf(const RefTarget* target) { return target->_slot; }

/// Thrown by `->` and `*` on a null handle; it aborts the current callback, not the frame.
struct NullRefError : std::logic_error {
    NullRefError() : std::logic_error("used a reference to nothing") {}
};

template <class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U>
    requires std::convertible_to<U*, T*> Ref(U* target) : _target(target) {
        if (!target) return;
        _slot = detail::slotOf(target);
        _id = target->id();
        retain();
    }
    Ref(const Ref& o) : _target(o._target), _slot(o._slot), _id(o._id) { retain(); }
    Ref(Ref&& o) noexcept : _target(o._target), _slot(o._slot), _id(o._id) { o.forget(); }
    template <class U>
    requires(!std::same_as<U, T> && std::convertible_to<U*, T*>) Ref(const Ref<U>& o) : Ref(o.get()) {}
    Ref& operator=(Ref o) noexcept {
        std::swap(_target, o._target);
        std::swap(_slot, o._slot);
        std::swap(_id, o._id);
        return *this;
    }
    ~Ref() { release(); }

    T* get() const noexcept { return _slot && _slot->id == _id ? _target : nullptr; }
    operator T*() const noexcept { return get(); }
    T* operator->() const { return &**this; }
    T& operator*() const {
        T* target = get();
        if (!target) throw NullRefError();
        return *target;
    }
    /// 0 for a handle that never had a target.
    int id() const noexcept { return _id; }

private:
    void retain() {
        if (_slot && _slot->counted) _slot->users.fetch_add(1, std::memory_order_relaxed);
    }
    void release() {
        if (_slot && _slot->counted && _slot->users.fetch_sub(1, std::memory_order_acq_rel) == 1) {
            detail::lastReferenceReleased(_slot);
        }
    }
    void forget() {
        _target = nullptr;
        _slot = nullptr;
        _id = 0;
    }

    T* _target = nullptr;
    detail::Slot* _slot = nullptr;
    int _id = 0;
};

} // namespace eng
