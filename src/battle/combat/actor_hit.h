#pragma once

#include "battle/state/actor_ref.h"
#include "content/teams.h"
#include "engine/space.h"

#include <optional>
#include <string_view>

namespace lumivex {

enum class HitToxin;

/// One hit on an actor. The texts need to last for the call only.
struct ActorHit {
    int Damage = 0; ///< after the attacker's own modifiers
    bool Crit = false;
    bool IsHeadshot = false;
    std::optional<HitToxin> Toxin;
    std::optional<glm::vec3> HitWorldPos;
    bool FromLocalPlayer = false;

    // Of any other attacker.
    int RemoteAttackerSlot = 0; ///< a remote player's room slot; below 1 for none
    std::string_view AttackerName;
    ActorRef AttackerBot;       ///< gets the kill; empty unless a bot of this client attacks
    std::string_view WeaponRes; ///< also of the local player, unless he holds the weapon that hits
    std::optional<BattleTeam> AttackerTeam; ///< none is the side opposite the victim's
};

} // namespace lumivex
