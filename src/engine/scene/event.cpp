/*
 * Keeps an event's handlers as weak pointers, so a subscription ends once its handler's last owner
 * lets go. Raising locks and calls the live ones in order; expired entries are swept when a
 * handler is added or a raise ends.
 */
#include "engine/object.h"

namespace eng::detail {

struct EventHandlers::List {
    void forgetRemoved() {
        // Erasing would shift the indices that a running `callAll` still counts on.
        if (raising > 0) return;
        std::erase_if(all, [](const auto& handler) { return handler.expired(); });
    }
    const char* owner;
    int raising = 0;
    std::vector<std::weak_ptr<void>> all;
};

EventHandlers::EventHandlers(const char* owner) : _list(std::make_shared<List>()) { _list->owner = owner; }

Subscription EventHandlers::add(std::shared_ptr<void> handler) {
    _list->forgetRemoved();
    _list->all.push_back(handler);
    return Subscription(std::move(handler));
}

void EventHandlers::callAll(void (*call)(void* handler, void* arguments), void* arguments) {
    const std::shared_ptr<List> list = _list; // A handler may destroy the event.
    ++list->raising;
    // The count is fixed first, so handlers added meanwhile wait for the next raise.
    for (std::size_t i = 0, count = list->all.size(); i < count; ++i) {
        if (const auto handler = list->all[i].lock())
            guarded(list->owner, [&] { call(handler.get(), arguments); });
    }
    --list->raising;
    list->forgetRemoved();
}

bool EventHandlers::empty() const {
    return std::all_of(_list->all.begin(), _list->all.end(),
                       [](const auto& handler) { return handler.expired(); });
}

} // namespace eng::detail
