/*
 * Manages the slots through which handles reach their targets. A target takes a slot on
 * construction and clears its id and pointer on destruction, but the slot is reused only once no
 * users remain. Released last references are queued under a lock from whichever thread drops them,
 * and `freeUnused` later works through the queue, deleting targets or recycling slots.
 */
#include "engine/ref.h"

#include "engine/scene/lifetime.h"

#include <mutex>
#include <span>
#include <utility>
#include <vector>

namespace eng {
namespace {

// Slots are never freed: handles of static objects may still access them during process exit.
struct Slots {
    // Incremented before use, so the first id is 1 and 0 is left to mean that the target is gone.
    int lastId = 0;
    std::vector<std::span<detail::Slot>> blocks;
    // Kept separate, since a handle to an uncounted object must never change a reference count.
    std::vector<detail::Slot*> freeCounted, freeUncounted;

    std::mutex reporting; ///< handles may be released on any thread
    std::vector<detail::Slot*> reported;
};
Slots& slots() {
    static Slots& all = *new Slots;
    return all;
}

detail::Slot* acquireSlot(bool counted) {
    auto& free = counted ? slots().freeCounted : slots().freeUncounted;
    if (free.empty()) {
        constexpr int kBlock = 256;
        auto* block = new detail::Slot[kBlock];
        slots().blocks.emplace_back(block, kBlock);
        free.reserve(free.size() + kBlock);
        // Filled backwards, because slots are taken from the back: block[0] is handed out first.
        for (int i = kBlock - 1; i >= 0; --i) {
            block[i].counted = counted;
            block[i].free = true;
            free.push_back(&block[i]);
        }
    }
    detail::Slot* slot = free.back();
    free.pop_back();
    slot->free = false;
    return slot;
}

void releaseSlot(detail::Slot* slot) {
    // Keeps a slot from entering its free list twice, which would give two targets the same slot.
    if (slot->free) return;
    slot->free = true;
    (slot->counted ? slots().freeCounted : slots().freeUncounted).push_back(slot);
}

} // namespace

RefTarget::RefTarget(bool counted) : _id(++slots().lastId), _slot(acquireSlot(counted)) {
    _slot->target = this;
    _slot->id = _id;
}

RefTarget::~RefTarget() {
    _slot->id = 0;
    _slot->target = nullptr;
    // If handles remain, the slot must outlive the target; `freeUnused` recycles it after the last
    // one is released.
    if (_slot->users.load(std::memory_order_acquire) == 0) releaseSlot(_slot);
}

void detail::lastReferenceReleased(Slot* slot) {
    // A slot already in the queue isn't queued again until `freeUnused` has cleared the flag.
    if (slot->reported.exchange(true)) return;
    const std::lock_guard lock(slots().reporting);
    slots().reported.push_back(slot);
}

std::vector<const RefTarget*> detail::liveTargets() {
    std::vector<const RefTarget*> items;
    for (const std::span<Slot> block : slots().blocks) {
        for (const Slot& slot : block) {
            if (slot.id != 0) items.push_back(slot.target);
        }
    }
    return items;
}

void detail::freeUnused() {
    static std::vector<Slot*>& now = *new std::vector<Slot*>;
    // Deleting a target may release the last references to others, so this repeats until nothing
    // new is reported. The lock covers just the swap, because such releases take it again.
    for (;;) {
        {
            const std::lock_guard lock(slots().reporting);
            now.swap(slots().reported);
        }
        if (now.empty()) return;
        for (Slot* slot : now) {
            slot->reported.exchange(false); // acquires the writes of the thread that held the last reference
            // It was referenced again after the report, so it stays.
            if (slot->users.load(std::memory_order_acquire) != 0) continue;
            if (slot->id != 0) {
                slot->id = 0;
                Lifetime::free(slot->target);
            } else if (!slot->target) {
                releaseSlot(slot);
            }
        }
        now.clear();
    }
}

} // namespace eng
