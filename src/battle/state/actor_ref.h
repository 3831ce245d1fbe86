#pragma once

#include <algorithm>
#include <memory>
#include <vector>

namespace lumivex {

struct BotActor;

/// The only way to remember an actor beyond a call: it expires when the actor leaves the match.
using ActorRef = std::weak_ptr<BotActor>;

/// The few actors that one swing or dash has already hit.
class ActorSet {
public:
    bool Contains(const BotActor& actor) const {
        return std::any_of(_actors.begin(), _actors.end(),
                           [&](const ActorRef& known) { return known.lock().get() == &actor; });
    }
    /// False when it was there already.
    bool Add(BotActor& actor);
    void Clear() { _actors.clear(); }
    int Count() const { return static_cast<int>(_actors.size()); }

private:
    std::vector<ActorRef> _actors;
};

} // namespace lumivex
