/*
 * Builds and refreshes the row of weapon and item slots at the bottom of the battle HUD. `Build`
 * creates the slots and registers each as a movable control, and must come first, as everything
 * else works on the stored images and labels. The `Sync` methods then fill in what changes rarely,
 * such as icons, badges, tags and stock, while the `Update` methods handle ammunition, reloading
 * and cooldowns. `InStock` links the two: it is set when items are synced and read when their
 * icons are tinted.
 */
#include "ui/hud/hotbar.h"

#include "battle/actors/actors_facade.h"
#include "battle/actors/item_cooldowns.h"
#include "battle/battle_controller.h"
#include "battle/skills/item_use.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_setup.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "models/item_icons.h"
#include "progression/game_systems.h"
#include "progression/items/quick_item_catalog.h"
#include "progression/items/quick_items.h"
#include "progression/weapons/arsenal.h"
#include "settings/player_settings.h"
#include "ui/hud/control_registry.h"
#include "ui/hud/weapon_readout.h"
#include "ui/palette.h"
#include "ui/sprites/item_slots.h"
#include "ui/sprites/reticle_and_bars.h"

#include <algorithm>
#include <cmath>

namespace lumivex::hud {

using eng::Align;

namespace {

constexpr float kSlotY = 44, kSlotSize = 68;
// Neighbours are 84 apart in each row, which leaves a gap of 16 between slots of 68. The centred
// row keeps that spacing around the middle of the screen.
constexpr float kWeaponX[] = {-228, -144, -60}, kItemX[] = {60, 144, 228}, kCenteredItemX[] = {-84, 0, 84};
constexpr auto kNoTransition = eng::Button::Transition::None;
constexpr auto kDownwards = eng::Image::Fill::FromTop;

Placement SlotAt(float x) { return At(kBottomCenter, {x, kSlotY}, glm::vec2(kSlotSize)); }
std::string ItemKey(int index) { return eng::format("itemslot{0}", index); }

// Rounds up, so that a running cooldown never reads zero: 0.03 shows "0.1s" and 4.21 shows "4.3s".
// From 100 tenths on, only whole seconds are shown, again rounded up: 12.3 becomes 123 tenths and
// then (123 + 9) / 10 = 13. Zero clears the label.
void ShowCooldown(Label& label, float seconds) {
    const int tenths = Ceiling(seconds * 10);
    if (tenths < 1)
        label.Set("");
    else if (tenths > 99)
        label.Format("{0}s", (tenths + 9) / 10);
    else
        label.Format("{0:0.0}s", tenths * 0.1);
}

} // namespace

void Hotbar::Build(eng::Object& panel, HudControlRegistry& controls,
                   const std::function<void(int)>& selectWeapon) {
    _dock = AddGroup("HudHotbarDock", &panel);
    for (int i = 0; i < kSlots; ++i) BuildWeaponSlot(i, controls, selectWeapon);
    for (int i = 0; i < kSlots; ++i) BuildItemSlot(i, controls);
}

// The frame must be placed before it is registered, because the registry takes its present
// position as the base for the player's offset. The texts given here only hold until the first
// sync or update.
void Hotbar::BuildWeaponSlot(int index, HudControlRegistry& controls,
                             const std::function<void(int)>& selectWeapon) {
    WeaponSlot& slot = _weapons[index];
    slot.Frame = AddSliced(eng::format("HudWpn_{0}", index), _dock, SlotAt(kWeaponX[index]), kWhite,
                           GetV48SquareHotbarSlotSprite(index == 0));
    controls.RegisterHudControl(eng::format("wpnslot{0}", index), &slot.Frame->rectangle());
    MakeGuardedButton(
        *slot.Frame, [selectWeapon, index] { selectWeapon(index); }, kNoTransition);
    _highlights.Slots[index].Frame = slot.Frame;

    eng::Object* root = ObjectOf(slot.Frame);
    slot.Icon = AddHudIcon("Icon", root, {0.09f, 0.16f, 0.91f, 0.9f}, nullptr);
    AddText("SlotNum", root, {0.08f, 0.68f, 0.4f, 0.95f}, std::to_string(index + 1),
            {.Size = 10, .Tint = InkWhite.withAlpha(0.92f), .Align = Align::UpperLeft});
    slot.Ammo = AddText("AmmoCnt", root, {0.08f, 0.04f, 0.86f, 0.36f}, "100",
                        {.Size = 13, .Align = Align::LowerLeft});
    slot.ReloadFill = Hidden(
        AddFill("SlotRelFill", root, {}, {{0.04f, 0.1f, 0.18f, 0.56f}, GetSlotShadeSprite(), kDownwards}));
}

void Hotbar::BuildItemSlot(int index, HudControlRegistry& controls) {
    ItemSlot& slot = _items[index];
    slot.Frame = AddSliced(eng::format("HudItem_{0}", index), _dock, SlotAt(kItemX[index]),
                           {0.86f, 0.97f, 1, 0.98f}, GetV48SquareHotbarSlotSprite(false));
    Outlined(slot.Frame, {0.28f, 0.88f, 0.76f, 0.72f}, 1.3f);
    controls.RegisterHudControl(ItemKey(index), &slot.Frame->rectangle());
    // The battle is looked up on each press and not when the slot is built, so the slot needs no
    // controller to exist yet and a press without one does nothing.
    const auto use = [index] {
        if (auto* battle = LumivexBattleController::Instance())
            battle->Skills().Items().UseBattleQuickItem(index);
    };
    MakeGuardedButton(*slot.Frame, use, kNoTransition);

    eng::Object* root = ObjectOf(slot.Frame);
    slot.Icon = AddHudIcon("ItemIcon", root, {0.15f, 0.25f, 0.85f, 0.86f}, nullptr);
    // Item numbers continue after the weapons: index 0 shows 4 and index 2 shows 6.
    AddText("KeyNum", root, {0.08f, 0.7f, 0.36f, 0.95f}, std::to_string(kSlots + index + 1),
            {.Size = 10, .Tint = InkSky.withAlpha(0.95f), .Align = Align::UpperLeft});
    slot.Quantity =
        AddText("QtyNum", root, {0.4f, 0.7f, 0.93f, 0.95f}, "x20",
                {.Size = 10, .Tint = InkGold, .Align = Align::UpperRight, .FitMin = 8, .FitMax = 10});
    const ImageRef tagBack =
        AddImage("ItemTagBg", root, {0.05f, 0.04f, 0.95f, 0.24f}, {0.03f, 0.08f, 0.16f, 0.72f});
    slot.Tag = AddText("ItemTag", ObjectOf(tagBack), {}, "Cấp Cứu",
                       {.Size = 9, .Tint = InkWhite.withAlpha(0.98f), .FitMin = 7, .FitMax = 10});
    slot.CooldownFill = Hidden(
        AddFill("ItemCdFill", root, {}, {{0.02f, 0.08f, 0.16f, 0.46f}, GetSlotShadeSprite(), kDownwards}));
    slot.Cooldown =
        AddText("ItemCdTxt", root, {0.06f, 0.24f, 0.94f, 0.84f}, "", {.Size = 13, .Tint = InkGold});
}

// Takes icons from the loadout and refit levels from the player's arsenal for the selected
// occupation. Without the game systems the level counts as 0.
void Hotbar::SyncWeapons(const BattleState& state) {
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    for (int i = 0; i < kSlots; ++i) {
        SetIcon(_weapons[i].Icon, ResolveWeaponIconSprite(state.Loadout->WeaponSlots[i].ModelId));
        const int refit =
            player ? player->Weapons().GetEffectiveVisualRefitLevel(state.Setup->SelectedOccupation, i) : 0;
        UpdateOrAttachWeaponLvBadge(ObjectOf(_weapons[i].Frame), refit, 20);
    }
    _highlights.Invalidate();
}

void Hotbar::SyncItems() {
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    for (int i = 0; i < kSlots; ++i) {
        ItemSlot& slot = _items[i];
        // Without the game systems the first items of the catalogue stand in, shown with a stock
        // of 0. With them, a null item means that the slot is empty: it gets no icon, the tag
        // "Trống", grade 0 and no quantity.
        const BattleQuickItemDef* item =
            player ? player->BattleItems().GetEquippedBattleQuickItem(i) : &AllBattleQuickItems[i];
        SetIcon(slot.Icon, item ? ResolveIconSprite(*item) : nullptr);
        slot.Tag.Set(item ? std::string_view(item->ShortTag) : "Trống");
        slot.Tag.SetColor(item ? Color(0.92f, 0.98f, 1, 0.96f) : Color(0.58f, 0.68f, 0.8f, 0.72f));
        PaintRarityFrame(slot.Frame, item ? item->Grade : 0, false);

        const int count = player && item ? player->BattleItems().GetBattleMedicineCount(item->Id) : 0;
        // An empty slot and an item that has run out both count as out of stock, so `UpdateItems`
        // greys either one.
        slot.InStock = count > 0;
        if (item)
            slot.Quantity.Format("x{0}", count);
        else
            slot.Quantity.Set("");
        slot.Quantity.SetColor(count > 0 ? ColGold : ColCrimson);
    }
}

// Sets item positions outright from the row's own coordinates plus the player's offset, replacing
// what the general layout gave them; called earlier, its result would be overwritten. The vertical
// offset holds in either arrangement.
void Hotbar::AdoptLayout(bool weaponWheel) {
    _highlights.Invalidate();
    std::array<HudControlLayout, kSlots> items;
    for (int i = 0; i < kSlots; ++i) items[i] = LumivexSettings::Instance().GetHudControl(ItemKey(i));
    // One that was moved sideways alone could meet another in the middle.
    const auto isMovedSideways = [](const HudControlLayout& item) { return std::abs(item.OffsetX) >= 2; };
    // Centring is all or nothing. An `OffsetX` of 1.5 still counts as unmoved and puts the first
    // item at -84 + 1.5 = -82.5; with an offset of 5 on any item, all three stay in the row that
    // starts at 60.
    const bool centered = weaponWheel && std::ranges::none_of(items, isMovedSideways);
    for (int i = 0; i < kSlots; ++i) {
        // The highlights get the scale that the layout has just set on the frame, so this must be
        // read after the layout has run.
        _highlights.Slots[i].LayoutScale = _weapons[i].Frame->object().localScale().x;
        Show(_weapons[i].Frame, !weaponWheel);
        const float x = centered ? kCenteredItemX[i] : kItemX[i];
        _items[i].Frame->rectangle().setAnchoredPosition({x + items[i].OffsetX, kSlotY + items[i].OffsetY});
    }
}

// Weapons with infinite ammunition show no number at all.
void Hotbar::UpdateWeapons(const Frame& frame) {
    const WeaponSlots& slots = frame.Battle.Weapons().Slots();
    for (int i = 0; i < kSlots; ++i) {
        WeaponSlot& slot = _weapons[i];
        const WeaponSlotDef& weapon = frame.State.Loadout->WeaponSlots[i];
        if (HasInfiniteAmmo(weapon))
            slot.Ammo.Set("");
        else
            slot.Ammo.Format("{0}", weapon.CurrentAmmo);
        Show(slot.ReloadFill, slots.IsWeaponSlotReloading(i));
        // The shade stands for what is left of the reload, so a progress of 0.25 leaves 0.75 of
        // the slot covered.
        slot.ReloadFill->setFillAmount(1 - slots.GetWeaponSlotReloadProgress(i));
    }
}

// Reads both the remaining seconds, for the text, and the normalized share, for the shade, from
// the same cooldown record.
void Hotbar::UpdateItems(const Frame& frame) {
    const ItemCooldowns& cooldowns = frame.Battle.Actors().Cooldowns();
    for (int i = 0; i < kSlots; ++i) {
        ItemSlot& slot = _items[i];
        const float remaining = cooldowns.GetBattleQuickItemCooldownRemaining(i);
        // The last 0.02 seconds count as finished. Passing 0 to the label below then clears it
        // together with the shade, where the tiny remainder would still round up to "0.1s".
        const bool cooling = remaining > 0.02f;
        Show(slot.CooldownFill, cooling);
        slot.CooldownFill->setFillAmount(cooldowns.GetBattleQuickItemCooldownNormalized(i));
        ShowCooldown(slot.Cooldown, cooling ? remaining : 0);
        // Missing stock takes precedence over a cooldown: an item that was just used up turns grey
        // at once, even while its cooldown is running.
        slot.Icon->setColor(!slot.InStock ? Color(0.45f, 0.5f, 0.58f, 0.72f)
                            : cooling     ? Color(0.76f, 0.84f, 0.94f, 0.92f)
                                          : kWhite);
    }
}

} // namespace lumivex::hud
