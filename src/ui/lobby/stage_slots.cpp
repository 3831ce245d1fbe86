/*
 * Builds and fills the lobby slots that show the hero's accessories and weapons. Build has to run
 * before Refresh, because it stores the images and labels that Refresh writes through. Refresh
 * turns the player's equipment into one look per accessory slot and paints those, then takes
 * weapon icons and names from the battle loadout and refit levels from the arsenal. A tap on an
 * accessory changes the lobby tab, while a tap on a weapon goes through the showroom and may open
 * its details.
 */
#include "ui/lobby/stage_slots.h"

#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_setup.h"
#include "battle/state/weapon_titles.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/item_names.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "engine/ui_layout.h"
#include "models/item_icons.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"
#include "ui/lobby/lobby_state.h"
#include "ui/routes/depot.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/showroom_access.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex {

using namespace eng;

namespace {

// DefaultGrade goes into the grade lookup of a worn item only; an empty slot is painted with grade
// 0.
struct AccessorySlot {
    std::string_view Name, Label;
    LobbyTab Opens;
    int DefaultGrade;
};
/// From top to bottom.
constexpr std::array<AccessorySlot, 5> kAccessorySlots{{
    {"WingSlot", "Cánh", LobbyTab::Depot, 4},
    {"RingSlot1", "Nhẫn 1", LobbyTab::Depot, 3},
    {"RingSlot2", "Nhẫn 2", LobbyTab::Depot, 3},
    {"BadgeSlot", "Huy Hiệu", LobbyTab::Depot, 3},
    {"PetSlot", "Pet 3D", LobbyTab::Pets, 4},
}};
constexpr std::array<std::string_view, kBattleWeaponSlots> kWeaponSlotNames{"Chính", "Phụ", "Cận"};
constexpr Color kDimTint{0.55f, 0.62f, 0.72f, 0.32f};
constexpr float kLevelBadgeSize = 28;

/// What an accessory slot shows.
struct AccessoryLook {
    Ref<Sprite> Icon;
    // Stays at the default of Color for a worn item; the looks of an empty wing, ring or pet slot
    // set a dim one.
    Color Tint;
    std::string Label;
    std::string GradedItem; ///< gives the frame its rarity; empty for the plain frame
};

AccessoryLook WingLook(const PlayerState& player, const GameTexts& texts) {
    const std::string& wing = player.EquippedWingId;
    // Only the wing id decides here; ownership is not checked, unlike for rings and pets.
    if (wing.empty())
        return {.Icon = ArchiveSprite({"ui/skinf/lobby/wing01_indie.tga"}),
                .Tint = kDimTint.withAlpha(0.42f),
                .Label = "Cánh"};
    return {.Icon = ResolveItemIconSprite(wing),
            .Label = texts.ResolveShopItemDisplayByResource(wing, "Cánh Bay"),
            .GradedItem = wing};
}

/// The icon accepts an owned ring under any spelling; the rarity frame needs the key as it is owned.
AccessoryLook RingLook(const PlayerState& player, const GameTexts& texts, const std::string& equipped,
                       std::string_view label, std::string_view emptyIcon) {
    const std::string key = NormalizeCanonicalRingKey(equipped);
    const auto isThisRing = [&](const std::string& owned) {
        return equalCaseless(NormalizeCanonicalRingKey(owned), key);
    };
    const std::vector<std::string> owned = player.OwnedRings.values();
    // A ring that is equipped but no longer owned looks like an empty slot, with the dim icon and
    // the slot's own label.
    if (key.empty() || std::ranges::none_of(owned, isThisRing))
        return {.Icon = ArchiveSprite({emptyIcon}), .Tint = kDimTint, .Label = std::string(label)};
    // Compares the raw spelling, not the normalized key. A ring owned under another spelling keeps
    // its icon and name but gets the plain frame.
    const bool ownedExactly = std::ranges::find(owned, equipped) != owned.end();
    return {.Icon = ResolveItemIconSprite(key),
            .Label = texts.ResolveShopItemDisplayByResource(key, label),
            .GradedItem = ownedExactly ? equipped : ""};
}

// An empty badge id still goes through the icon lookup, and as GradedItem it leads to the plain
// frame and the dim label.
AccessoryLook BadgeLook(const PlayerState& player, const GameTexts& texts) {
    const std::string& badge = player.EquippedBadgeRes;
    return {.Icon = ResolveItemIconSprite(badge),
            .Label = badge.empty() ? "Huy Hiệu" : texts.ResolveShopItemDisplayByResource(badge, "Huy Hiệu"),
            .GradedItem = badge};
}

AccessoryLook PetLook(const PlayerState& player) {
    const std::string& pet = player.EquippedPetId;
    // The pet must be both equipped and owned, otherwise the placeholder is shown.
    if (pet.empty() || !player.OwnedPets.contains(pet))
        return {
            .Icon = ArchiveSprite({"ui/skinf/skin_pet_icon01.tga"}), .Tint = kDimTint, .Label = "Thú Cưng"};
    return {.Icon = ResolvePetIconSprite(pet),
            .Label = format("Thú Cấp {0}", player.PetLevel),
            .GradedItem = pet};
}

/// The rarity color, pulled towards cream so that small letters stay readable on a frame of that color.
Color RarityLabelTint(int grade) {
    constexpr float kWeight = 0.5f;
    const Color& rarity = ResolveAuthenticRarityColor(grade);
    // Goes half of the way to the target: a red of 0.2 becomes 0.2 + (0.98 - 0.2) * 0.5 = 0.59.
    // Black would give 0.49, 0.475 and 0.44, so no label gets darker than that.
    const auto pull = [](float from, float to) { return from + (to - from) * kWeight; };
    return {pull(rarity.r, 0.98f), pull(rarity.g, 0.95f), pull(rarity.b, 0.88f), 1};
}

/// The first tap takes the weapon in hand, a second one shows its details.
void TapWeaponSlot(int slot) {
    PlayUiClick();
    const auto showroom = FindShowroom();
    if (!showroom) return RefreshLobbyHeader();
    const BattleState& battle = showroom->Battle.State();
    // Has to be read before the calls below, which end the inspection and switch the slot;
    // afterwards each tap would look like a second one. While a remote item is inspected, a tap on
    // the active slot counts as a first tap and only returns to the hero's own weapon.
    const bool again =
        battle.Loadout->ActiveWeaponSlot == slot && !showroom->Shown.Inspection.IsInspectingRemote();
    showroom->Stage.ClearShowroomInspection(false);
    showroom->Previews.ClearFrontPreviewState(false);
    showroom->Battle.Weapons().Slots().SwitchToWeaponSlot(slot, true);
    RefreshLobbyHeader();
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    // A first tap ends here, with the weapon switched and the header refreshed.
    if (!again || !systems) return;
    // An empty slot yields a null weapon and opens nothing.
    if (const WeaponRef weapon =
            systems->Weapons().GetEquippedWeaponInstance(battle.Setup->SelectedOccupation, slot))
        OpenWeaponDetailTooltipModal(weapon.get(), nullptr);
}

} // namespace

void StageSlots::Build(Object& stage) {
    for (int i = 0; i < static_cast<int>(kAccessorySlots.size()); ++i) BuildStageAccessorySlot(stage, i);
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot) BuildWeaponSlot(stage, slot);
}

void StageSlots::BuildStageAccessorySlot(Object& stage, int index) {
    const AccessorySlot& slot = kAccessorySlots[index];
    // Each slot sits 0.14 lower than the one before and is 0.132 high, which leaves a gap of
    // 0.008. The last one, index 4, drops by 0.56 and spans 0.23 to 0.362.
    const float drop = 0.14f * static_cast<float>(index);
    const Ref<Object> holder = CreateFullscreenPanel(format("{0}_Holder", slot.Name), &stage);
    SetAnchors(holder, {0.01f, 0.79f - drop, 0.144f, 0.922f - drop});

    AccessoryView& view = _accessories[index];
    // The holder takes the screen anchors and the box is fitted into it as a square, so the slot
    // stays square whatever the shape of the screen.
    view.Box = CreateImage(slot.Name, holder, {});
    Object& box = view.Box->object();
    SetAnchors(&box, {});
    PaintRarityFrame(view.Box, 0, false);
    box.add<AspectFitter>(AspectFitter::Mode::FitInParent, 1.0f);
    box.add<RectangleMask>();
    // The handler keeps this, so the StageSlots object must outlive the button. The tab is copied.
    MakeTappable(*view.Box, [this, tab = slot.Opens] {
        PlayUiClick();
        _lobby.Tab = tab;
        // Resets the depot's state, so that it opens from its defaults and not where the player
        // left it. The pet tab leaves that state alone.
        if (tab == LobbyTab::Depot) _lobby.Depot = {};
        UpdateNavTabHighlights();
        RebuildLobbyRightContent();
    });
    view.Icon = AddIcon("Icon", &box, nullptr, {0.12f, 0.28f, 0.88f, 0.92f});
    view.Label = AddLabel("Lbl", &box, slot.Label,
                          {.At = {0.05f, 0.05f, 0.95f, 0.32f},
                           .Size = 10,
                           .Ink = InkGold,
                           .Align = Align::LowerCenter,
                           .Fit = {7, 10}});
}

void StageSlots::BuildWeaponSlot(Object& stage, int slot) {
    // Slots are 0.268 wide and 0.282 apart. Slot 2 shifts by 0.564 and spans 0.728 to 0.996, just
    // inside the right edge.
    const float shift = 0.282f * static_cast<float>(slot);
    const Ref<Image> frame = CreateImage(format("StageWpn_{0}", slot), &stage, {});
    Object* box = &frame->object();
    SetAnchors(box, {0.164f + shift, 0.006f, 0.432f + shift, 0.148f});
    PaintRarityFrame(frame, 2, slot == 0);
    box->add<RectangleMask>();
    MakeTappable(
        *frame, [slot] { TapWeaponSlot(slot); }, Button::Transition::None);

    WeaponView& view = _weapons[slot];
    view.Icon = AddIcon("Icon", box, nullptr, {0.08f, 0.25f, 0.92f, 0.88f});
    AddLabel("SlotNum", box, format("{0}", slot + 1),
             {.At = {0.07f, 0.72f, 0.26f, 0.94f},
              .Size = 10,
              .Ink = InkWhite.withAlpha(0.92f),
              .Align = Align::UpperLeft});
    view.Name = AddLabel(
        "Nm", box, kWeaponSlotNames[slot],
        {.At = {0.06f, 0.06f, 0.94f, 0.3f}, .Size = 11, .Align = Align::LowerCenter, .Fit = {8, 11}});
    view.Name->setOverflowsDown(false);

    const Ref<Image> tag = CreateSprite("ActiveTag", box, GetOmbreCapsuleSprite(OmbreTheme::GoldSolar, true));
    tag->setColor({1, 0.86f, 0.32f, 0.95f});
    tag->setTouchTarget(false);
    SetAnchors(tag, {0.22f, 0.91f, 0.78f, 0.965f});
    // Slot 0 starts out as the active one, in line with the frame painted above.
    tag->object().setActive(slot == 0);
    // Hands the frame and the tag to the highlights; Refresh also finds the frame here when it
    // attaches the level badge.
    _highlights.Slots[slot] = {frame, &tag->object()};
}

void StageSlots::Refresh(LumivexGameSystems& systems, LumivexDataManager& content,
                         const BattleState& battle) {
    RefreshAccessories(systems, content);
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot) {
        // Icon and name follow the model in the battle loadout, while the refit level below is
        // looked up in the arsenal by occupation and slot.
        const std::string& model = battle.Loadout->WeaponSlots[slot].ModelId;
        const WeaponView& view = _weapons[slot];
        SetIcon(view.Icon, ResolveWeaponIconSprite(model));
        view.Name->setText(ShortWeaponTitle(model));
        SetTextColor(view.Name, RarityLabelTint(EquippedWeaponGrade(slot)));
        const int refit =
            systems.Weapons().GetEffectiveVisualRefitLevel(battle.Setup->SelectedOccupation, slot);
        UpdateOrAttachWeaponLvBadge(&_highlights.Slots[slot].Frame->object(), refit, kLevelBadgeSize);
    }
    _highlights.Invalidate();
    _highlights.RefreshWeaponSlotHighlights();
}

void StageSlots::RefreshAccessories(const LumivexGameSystems& systems, LumivexDataManager& content) {
    const GameTexts& texts = content.Texts();
    // The order must match kAccessorySlots and the views, because the loop below pairs all three
    // by index. A new slot needs an entry in each.
    const AccessoryLook looks[] = {
        WingLook(systems, texts),
        RingLook(systems, texts, systems.EquippedRingSlot1, "Nhẫn 1", "ui/skinf/lobby/ring01_indie.tga"),
        RingLook(systems, texts, systems.EquippedRingSlot2, "Nhẫn 2", "ui/skinf/lobby/ring02_indie.tga"),
        BadgeLook(systems, texts),
        PetLook(systems),
    };
    for (std::size_t i = 0; i < _accessories.size(); ++i) {
        const AccessoryLook& look = looks[i];
        const AccessoryView& view = _accessories[i];
        SetIcon(view.Icon, look.Icon);
        view.Icon->setColor(look.Tint);
        view.Label->setText(look.Label);
        const bool graded = !look.GradedItem.empty();
        const int grade = graded ? content.Grades().ResolveItemAuthenticGrade(look.GradedItem,
                                                                              kAccessorySlots[i].DefaultGrade)
                                 : 0;
        PaintRarityFrame(view.Box, grade, false);
        // The text follows the same rule as the frame: rarity color for a graded item, dim for an
        // empty slot or a ring without an exact key.
        SetTextColor(view.Label, graded ? RarityLabelTint(grade) : ColTextDim);
    }
}

} // namespace lumivex
