#pragma once

#include "net/net_outside.h"

#include <array>
#include <optional>
#include <string>

namespace lumivex {

/// None while there is no battle controller.
std::optional<BattleSelection> CurrentBattleSelection();
bool IsBattleRunning();
/// The battle controller's class, else the active profile's.
Occupation PlayedOccupation();
/// The name in that class's slot, or `username` when it is blank.
std::string SlotNameOr(Occupation occ, const std::string& username);

/// The local player as the service and the other members of a room see it.
struct LocalLoadout {
    std::string charName;
    Occupation occ = Occupation::Guardian;
    int gender = 0;
    int formIdx = 0;
    int rankTier = 1;
    int cardIndex = -1;
    int cardSid = 0;
    int maxHp = 0;
    std::array<std::string, 3> weapons;
    std::array<int, 3> refits{};
    std::string wingId;
    std::string petId;
};
/// Works without the battle controller, the player's state or the content store.
LocalLoadout GatherLocalLoadout(const std::string& username);
/// The hero's effective avatar card as JSON; empty without a content store.
std::string BuildAvatarJson(const LocalLoadout& loadout);

} // namespace lumivex
