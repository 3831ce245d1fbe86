#pragma once

#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <string_view>

namespace lumivex {

/// Ring ids have many spellings and are stored in canonical form: "ring07_indie". A class wears two rings.
class RingBox {
public:
    RingBox(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    /// An empty id unequips the ring. A ring worn in the other slot is swapped. Returns false if the ring is
    /// not owned.
    bool EquipRingToSlot(int slotIndex, std::string_view ringRes);
    void UnequipRingSlot(int slotIndex);
    bool IsRingEquippedInSlot(int slotIndex, std::string_view ringRes) const;
    bool IsRingEquippedAnywhere(std::string_view ringRes) const;
    /// The ring in the first slot, or else the second.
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
