#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <stdexcept>
#include <utility>

/// Checked handles to everything that can be destroyed: objects, components, assets.
///
/// A Ref reads as none for ever once its target is destroyed, and `id()` still answers. To an asset it also
/// keeps the asset alive. Hold things by Ref, take them as plain pointers for the length of a call: a Ref
/// turns into one by itself, a null pointer where it is none.
namespace eng {

class Thing;

namespace detail {
/// One per living thing, never freed, used again under another id.
struct Slot {
    int id = 0; ///< of the thing that lives here; 0 once it counts as destroyed
    bool counted = false;
    bool free = false;
    std::atomic<bool> reported{false}; ///< its last user went, and nobody has looked since
    std::atomic<int> users{0};
    Thing* thing = nullptr; ///< none once its memory is freed
};
inline Slot* slotOf(const Thing* thing);
/// The thing is looked at again at the end of the frame: somebody may hold it anew by then. From any thread.
void lastUserGone(Slot* slot);
struct Life;
} // namespace detail

/// Base of objects, components and assets. `id` is positive and never used again in the process: key caches
/// by it, never by address.
class Thing {
public:
    Thing(const Thing&) = delete;
    Thing& operator=(const Thing&) = delete;

    int id() const { return _id; }
    /// True from the destroying call on.
    bool destroyed() const { return _slot->id != _id; }

protected:
    /// `counted` things live as long as a Ref holds them.
    explicit Thing(bool counted);
    virtual ~Thing();

private:
    friend detail::Slot* detail::slotOf(const Thing*);
    friend struct detail::Life;
    int _id;
    detail::Slot* _slot;
};

inline detail::Slot* detail::slotOf(const Thing* thing) { return thing->_slot; }

/// Thrown by `->` and `*` on a handle that is none; it ends the callback at fault, not the frame.
struct NoneError : std::logic_error {
    NoneError() : std::logic_error("used a reference to nothing") {}
};

template <class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U>
    requires std::convertible_to<U*, T*> Ref(U* thing) : _thing(thing) {
        if (!thing) return;
        _slot = detail::slotOf(thing);
        _id = thing->id();
        retain();
    }
    Ref(const Ref& o) : _thing(o._thing), _slot(o._slot), _id(o._id) { retain(); }
    Ref(Ref&& o) noexcept : _thing(o._thing), _slot(o._slot), _id(o._id) { o.forget(); }
    template <class U>
    requires(!std::same_as<U, T> && std::convertible_to<U*, T*>) Ref(const Ref<U>& o) : Ref(o.get()) {}
    Ref& operator=(Ref o) noexcept {
        std::swap(_thing, o._thing);
        std::swap(_slot, o._slot);
        std::swap(_id, o._id);
        return *this;
    }
    ~Ref() { release(); }

    T* get() const noexcept { return _slot && _slot->id == _id ? _thing : nullptr; }
    operator T*() const noexcept { return get(); }
    T* operator->() const { return &**this; }
    T& operator*() const {
        T* thing = get();
        if (!thing) throw NoneError();
        return *thing;
    }
    /// 0 for a handle that never had a target.
    int id() const noexcept { return _id; }

private:
    void retain() {
        if (_slot && _slot->counted) _slot->users.fetch_add(1, std::memory_order_relaxed);
    }
    void release() {
        if (_slot && _slot->counted && _slot->users.fetch_sub(1, std::memory_order_acq_rel) == 1) {
            detail::lastUserGone(_slot);
        }
    }
    void forget() {
        _thing = nullptr;
        _slot = nullptr;
        _id = 0;
    }

    T* _thing = nullptr;
    detail::Slot* _slot = nullptr;
    int _id = 0;
};

} // namespace eng
