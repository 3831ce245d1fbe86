/*
 * Keeps the active class's owned rings and its two ring slots, comparing rings by canonical key
 * and ignoring case. Granting stores the key and may equip it through the same path as a direct
 * request, which checks ownership, swaps slots and ends in a change notice.
 */
#include "progression/items/ring_box.h"

#include "content/catalogs/item_names.h"

#include <algorithm>

namespace lumivex {
namespace {

bool SameRing(std::string_view a, std::string_view b) {
    return eng::equalCaseless(NormalizeCanonicalRingKey(a), NormalizeCanonicalRingKey(b));
}

} // namespace

std::string& RingBox::Slot(int slotIndex) {
    return slotIndex == 0 ? _player.EquippedRingSlot1 : _player.EquippedRingSlot2;
}

bool RingBox::EquipRingToSlot(int slotIndex, std::string_view ringRes) {
    const int slot = slotIndex <= 0 ? 0 : 1;
    if (ringRes.empty()) {
        UnequipRingSlot(slot);
        return true;
    }
    const std::string key = NormalizeCanonicalRingKey(ringRes);
    // A ring may be stored under another spelling of its key. It is then found by normalizing the
    // stored entries, and that entry is replaced by the key, so later lookups succeed directly.
    if (!_player.OwnedRings.contains(key)) {
        const std::vector<std::string> owned = _player.OwnedRings.values();
        const auto spelling =
            std::ranges::find_if(owned, [&](const auto& ring) { return SameRing(ring, key); });
        if (spelling == owned.end()) return false;
        _player.OwnedRings.erase(*spelling);
        _player.OwnedRings.add(key);
    }
    std::string& target = Slot(slot);
    std::string& other = Slot(1 - slot);
    // The displaced ring must move before `target` is overwritten. With A and B worn, equipping B
    // to slot 0 gives B and A; if slot 0 was empty, the other slot ends up empty.
    if (!other.empty() && SameRing(other, key)) other = target;
    target = key;
    _changes.NotifyChanged();
    return true;
}

void RingBox::UnequipRingSlot(int slotIndex) {
    Slot(slotIndex).clear();
    _changes.NotifyChanged();
}

bool RingBox::IsRingEquippedInSlot(int slotIndex, std::string_view ringRes) const {
    const std::string& worn = slotIndex == 0 ? _player.EquippedRingSlot1 : _player.EquippedRingSlot2;
    return !ringRes.empty() && SameRing(worn, ringRes);
}

bool RingBox::IsRingEquippedAnywhere(std::string_view ringRes) const {
    return IsRingEquippedInSlot(0, ringRes) || IsRingEquippedInSlot(1, ringRes);
}

const std::string& RingBox::EquippedRingRes() const {
    return _player.EquippedRingSlot1.empty() ? _player.EquippedRingSlot2 : _player.EquippedRingSlot1;
}

std::string RingBox::GrantRingToInventory(std::string_view ringRes, bool autoEquipIfFreeSlot) {
    std::string key = NormalizeCanonicalRingKey(ringRes);
    if (key.empty()) return key;
    for (const std::string& ring : _player.OwnedRings.values()) {
        if (ring != key && SameRing(ring, key)) _player.OwnedRings.erase(ring);
    }
    _player.OwnedRings.add(key);
    if (autoEquipIfFreeSlot && !IsRingEquippedAnywhere(key)) {
        if (_player.EquippedRingSlot1.empty())
            EquipRingToSlot(0, key);
        else if (_player.EquippedRingSlot2.empty())
            EquipRingToSlot(1, key);
    }
    // Saves also when nothing was equipped; that case raises no `OnSystemsChanged` here.
    _changes.SyncActiveCharacterProfile(true);
    return key;
}

} // namespace lumivex
