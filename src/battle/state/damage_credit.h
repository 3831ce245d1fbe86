#pragma once

#include "battle/state/actor_ref.h"

#include <string>

namespace lumivex {

/// Who gets the kill when gas, poison or a trap deals the damage later on. Empty for the local player.
struct DamageCredit {
    std::string Name;
    ActorRef Bot; ///< empty for a player
    std::string WeaponRes;
};

} // namespace lumivex
