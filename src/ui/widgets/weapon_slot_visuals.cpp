/*
 * Paints weapon slots from the battle state and the arsenal. `RefreshWeaponSlotHighlights` gathers
 * the active slot, class and refit levels, compares them with what it painted last, and on a
 * difference sets frames, scales and tags anew. The level badge is separate: callers pass it a
 * level directly.
 */
#include "ui/widgets/weapon_slot_visuals.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_setup.h"
#include "content/catalogs/item_grades.h"
#include "content/data_manager.h"
#include "models/item_icons.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"
#include "ui/sprites/item_slots.h"
#include "ui/widgets/builders.h"

#include <algorithm>

namespace lumivex {

using namespace eng;

namespace {

constexpr std::string_view kBadgeName = "OriginalLvCornerBadge";
constexpr float kMinBadgeSize = 26;
constexpr float kActiveScale = 1.03f;
constexpr int kDefaultGrade = 2;
constexpr std::string_view kDefaultWeapon = "smg_01";

} // namespace

void UpdateOrAttachWeaponLvBadge(Object* slotParent, int refitLevel, float sizePx) {
    if (!slotParent) return;
    Ref<Object> badge = slotParent->find(kBadgeName);
    const Ref<Sprite> sprite = LoadWeaponEnhanceLevelBadge(refitLevel);
    // A level without a sprite hides an existing badge and creates none. The badge is found again
    // by its name, so repeated calls reuse one object.
    if (badge) badge->setActive(sprite != nullptr);
    if (!sprite) return;
    if (badge)
        SetIcon(badge->getOrAdd<Image>(), sprite);
    else
        badge = &AddIcon(kBadgeName, slotParent, sprite, {})->object();
    Rectangle& corner = *badge->rectangle();
    corner.setAnchors({1, 1}, {1, 1});
    corner.setPivot({1, 1});
    corner.setAnchoredPosition({-4, -3});
    // The badge is square: a requested size of 20 becomes 26 by 26.
    corner.setSizeDelta(glm::vec2(std::max(sizePx, kMinBadgeSize)));
}

void PaintRarityFrame(Image* frame, int grade, bool active) {
    if (!frame) return;
    frame->setSprite(GetHarmonizedBattlefieldRaritySlotSprite(grade, active));
    frame->setKind(Image::Kind::Sliced);
    frame->setColor({});
}

// Asks the arsenal first. If no weapon is equipped there, the catalog grades the battle loadout's
// model, or the default weapon outside a battle. Without content the grade is 2.
int EquippedWeaponGrade(int slot) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content) return kDefaultGrade;
    const LumivexBattleController* battle = LumivexBattleController::Instance();
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        const Occupation occupation =
            battle ? battle->State().Setup->SelectedOccupation : Occupation::Guardian;
        if (const WeaponRef weapon = systems->Weapons().GetEquippedWeaponInstance(occupation, slot))
            return weapon->Grade;
    }
    const std::string_view model =
        battle ? battle->State().Loadout->WeaponSlots.at(slot).ModelId : kDefaultWeapon;
    return content->Grades().ResolveItemAuthenticGrade(model, kDefaultGrade);
}

void WeaponSlotHighlights::RefreshWeaponSlotHighlights() {
    // Without a battle the defaults stand: slot 0 and the Guardian class. Without game systems the
    // refit levels stay 0.
    Painted now;
    if (const LumivexBattleController* battle = LumivexBattleController::Instance()) {
        // Clamped so that one slot is highlighted even for an index out of range.
        now.ActiveSlot = std::clamp(battle->State().Loadout->ActiveWeaponSlot, 0, kBattleWeaponSlots - 1);
        now.Occupation = battle->State().Setup->SelectedOccupation;
    }
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        for (int i = 0; i < kBattleWeaponSlots; ++i)
            now.RefitLevels[i] = systems->Weapons().GetEffectiveVisualRefitLevel(now.Occupation, i);
    }
    // The grade is not part of the comparison, which is why a swap at equal refit level needs
    // `Invalidate`. An empty `_painted` equals nothing and so forces a repaint.
    if (_painted == now) return;
    _painted = now;
    for (int i = 0; i < kBattleWeaponSlots; ++i) {
        const Slot& slot = Slots[i];
        const bool active = i == now.ActiveSlot;
        PaintRarityFrame(slot.Frame, EquippedWeaponGrade(i), active);
        if (slot.Frame)
            slot.Frame->object().setLocalScale(slot.LayoutScale * (active ? kActiveScale : _inactiveScale));
        if (slot.ActiveTag) slot.ActiveTag->setActive(active);
    }
}

} // namespace lumivex
