#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"
#include "ui/widgets/weapon_slot_visuals.h"

#include <array>
#include <functional>

namespace lumivex {
class HudControlRegistry;
}

namespace lumivex::hud {

/// Three weapon slots and three item slots along the lower edge.
class Hotbar {
public:
    static constexpr int kSlots = 3;

    void Build(eng::Object& panel, HudControlRegistry& controls,
               const std::function<void(int)>& selectWeapon);
    void SyncWeapons(const BattleState& state);
    /// After every change of the player's state: looking items up is too slow for each frame.
    void SyncItems();
    /// Right after the layout has placed and scaled the slots. With the weapon wheel, the weapon slots are
    /// hidden and the item slots move to the middle, unless the player has moved one of them sideways.
    void AdoptLayout(bool weaponWheel);

    void UpdateWeapons(const Frame& frame);
    void UpdateItems(const Frame& frame);
    void RefreshWeaponSlotHighlights() { _highlights.RefreshWeaponSlotHighlights(); }

    eng::Object& Root() const { return *_dock; }
    /// What the slot shows; none before the first battle and for an empty slot.
    SpriteRef WeaponIcon(int slot) const { return _weapons.at(slot).Icon->sprite(); }
    SpriteRef ItemIcon(int slot) const { return _items.at(slot).Icon->sprite(); }

private:
    struct WeaponSlot {
        ImageRef Frame, Icon, ReloadFill;
        Label Ammo;
    };
    struct ItemSlot {
        ImageRef Frame, Icon, CooldownFill;
        Label Quantity, Tag, Cooldown;
        bool InStock = false;
    };

    void BuildWeaponSlot(int index, HudControlRegistry& controls,
                         const std::function<void(int)>& selectWeapon);
    void BuildItemSlot(int index, HudControlRegistry& controls);

    ObjectRef _dock;
    std::array<WeaponSlot, kSlots> _weapons;
    std::array<ItemSlot, kSlots> _items;
    WeaponSlotHighlights _highlights;
};

} // namespace lumivex::hud
