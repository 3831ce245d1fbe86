#pragma once

#include "engine/clock.h"

#include <algorithm>
#include <map>
#include <utility>

namespace lumivex {

/// What a member's messages make this client build, or do to the hero.
enum class PeerActivity {
    Action,
    WeaponChange,
    Look,
    Knockback,
    Buff,
    Respawn,
    Death,
    Treasure,
    Flag,
    Field,
    Fight,
    Bot
};

/// Bounds how often each member of a room may cause an activity. The limits lie above what a player's hands
/// can do, and allow for what arrives at once after a broken connection.
class PeerAllowance {
public:
    /// False when the member has used his allowance up: ignore the message then, or take it later. Each slot
    /// that is asked for is remembered, so ask only for those of members.
    bool Take(PeerActivity activity, int slotId) {
        const Limit limit = LimitOf(activity);
        const double now = eng::realSeconds();
        double& usedUntil = _usedUntil[{activity, slotId}];
        if (usedUntil - now > limit.Seconds * (limit.AtOnce - 1)) return false;
        usedUntil = std::max(usedUntil, now) + limit.Seconds;
        return true;
    }
    void Reset() { _usedUntil.clear(); }

private:
    struct Limit {
        double Seconds = 1; ///< on average between two
        int AtOnce = 4;
    };
    static constexpr Limit LimitOf(PeerActivity activity) {
        switch (activity) {
        case PeerActivity::Action:
        case PeerActivity::Buff:
            return {.Seconds = 0.125, .AtOnce = 16};
        case PeerActivity::Field:
            return {.Seconds = 0.1, .AtOnce = 20}; // A host's bots are up to fifteen.
        case PeerActivity::Fight:
            return {.Seconds = 0.05, .AtOnce = 40}; // All that he and his bots launch and do.
        case PeerActivity::Bot:
            return {.Seconds = 1, .AtOnce = 16};
        case PeerActivity::WeaponChange:
            return {.Seconds = 0.25, .AtOnce = 8};
        case PeerActivity::Look:
            return {.Seconds = 5, .AtOnce = 3};
        case PeerActivity::Knockback:
            return {.Seconds = 3, .AtOnce = 1}; // A thrown hero has landed by then.
        default:
            return {};
        }
    }

    std::map<std::pair<PeerActivity, int>, double> _usedUntil;
};

} // namespace lumivex
