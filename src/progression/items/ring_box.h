#pragma once

#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <string_view>

namespace lumivex {

/// Rings come in many spellings and are kept under one: "ring07_indie". A class wears two.
class RingBox {
public:
    RingBox(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    /// Empty takes the ring off. A ring worn in the other slot changes places. False for one that is not
    /// owned.
    bool EquipRingToSlot(int slotIndex, std::string_view ringRes);
    void UnequipRingSlot(int slotIndex);
    bool IsRingEquippedInSlot(int slotIndex, std::string_view ringRes) const;
    bool IsRingEquippedAnywhere(std::string_view ringRes) const;
    /// That of the first slot, else of the second.
    const std::string& EquippedRingRes() const;
    void SetEquippedRingRes(std::string_view ringRes) { EquipRingToSlot(0, ringRes); }

    /// Returns the ring's key; empty when the resource names none.
    std::string GrantRingToInventory(std::string_view ringRes, bool autoEquipIfFreeSlot);

private:
    std::string& Slot(int slotIndex);

    PlayerState& _player;
    PlayerChanges& _changes;
};

} // namespace lumivex
