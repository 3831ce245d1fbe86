/*
 * Describes the local player for the service and for other members of a room. GatherLocalLoadout
 * works in layers: defaults first, then the saved player state, then the battle controller's
 * selection, each overwriting only what it knows. Every source may be missing, and the layers
 * before it then stand. BuildAvatarJson turns the finished loadout into the card that others draw.
 */
#include "net/cloud/local_loadout.h"

#include "avatar/cards/effective_card.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "content/occupation.h"
#include "engine/record.h"
#include "engine/text.h"
#include "net/cloud/cloud_grants.h"
#include "progression/cards/diy_profile.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_slot.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>
#include <cmath>
#include <exception>

namespace lumivex {
namespace {

/// Below this the battle controller has not computed the hero's health yet.
constexpr float kMinBattleMaxHp = 1500;
// Keeps the rounded health within the range of an int.
constexpr float kMaxBattleMaxHp = 1e9f;

// Gives 0 for a missing content store, a negative or too large index, or an empty entry. The index
// -1 of a loadout without a selected card thus gives 0.
int CardSidAt(int index) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content || index < 0) return 0;
    const std::vector<AvatarCardRef>& cards = content->Cards().AvatarCards;
    return static_cast<std::size_t>(index) < cards.size() && cards[index] ? cards[index]->Sid : 0;
}

// Reads the slot and weapons of `loadout.occ`, so the class must be set before. The given username
// stays unless the slot is created and has a name.
void TakePlayerState(LumivexGameSystems& systems, LocalLoadout& loadout) {
    const SavedClassCharacterSlot& slot = systems.SavedClassSlots[loadout.occ];
    if (slot.Created && !eng::blank(slot.Name)) loadout.charName = slot.Name;
    loadout.gender = slot.Gender;
    loadout.formIdx = slot.DefaultFormIndex;
    loadout.rankTier = systems.MilitaryRankTier;
    loadout.wingId = systems.EquippedWingId;
    loadout.petId = systems.EquippedPetId;
    for (int i = 0; i < 3; ++i) {
        // An empty weapon slot leaves the resource name empty, but its refit level is still filled
        // in.
        if (const WeaponRef weapon = systems.Weapons().GetEquippedWeaponInstance(loadout.occ, i))
            loadout.weapons[i] = weapon->Resource;
        loadout.refits[i] = ClampRefit(systems.Weapons().GetEffectiveVisualRefitLevel(loadout.occ, i));
    }
}

// Comes after TakePlayerState, so that the battle's weapons win over the equipped ones; a weapon
// without a battle model keeps the equipped one. Refit levels aren't touched.
void TakeBattleSelection(const BattleSelection& battle, LocalLoadout& loadout) {
    loadout.cardIndex = battle.SelectedAvatarCardIndex;
    loadout.cardSid = CardSidAt(battle.SelectedAvatarCardIndex);
    // Health of 1200 is ignored and the class's base value stays, while 2750.6 becomes 2751.
    if (battle.PlayerMaxHp >= kMinBattleMaxHp)
        loadout.maxHp = static_cast<int>(std::nearbyint(std::min(battle.PlayerMaxHp, kMaxBattleMaxHp)));
    for (int i = 0; i < 3; ++i) {
        if (battle.WeaponModelIds[i]) loadout.weapons[i] = *battle.WeaponModelIds[i];
    }
}

} // namespace

// The hook may be unset, which counts as no battle controller.
std::optional<BattleSelection> CurrentBattleSelection() {
    const NetOutside& outside = OutsideOfNet();
    return outside.Battle ? outside.Battle() : std::nullopt;
}

// A selection alone isn't enough, since the controller can exist outside a battle.
bool IsBattleRunning() {
    const std::optional<BattleSelection> battle = CurrentBattleSelection();
    return battle && battle->InBattle;
}

// The controller's class counts even when no battle runs. With neither source the result is
// Guardian.
Occupation PlayedOccupation() {
    if (const std::optional<BattleSelection> battle = CurrentBattleSelection())
        return ClampOccupation(battle->SelectedOccupation);
    const LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    return systems ? ClampOccupation(systems->ActiveProfileOccupation()) : Occupation::Guardian;
}

std::string SlotNameOr(Occupation occ, const std::string& username) {
    const LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    if (!systems) return username;
    const std::string& name = systems->SavedClassSlots[occ].Name;
    return eng::blank(name) ? username : name;
}

LocalLoadout GatherLocalLoadout(const std::string& username) {
    LocalLoadout loadout;
    loadout.charName = username;
    // The class comes first, because the base health and the slot lookups depend on it.
    loadout.occ = PlayedOccupation();
    loadout.maxHp = kClassBaseHp[loadout.occ];
    if (LumivexGameSystems* const systems = LumivexGameSystems::Instance())
        TakePlayerState(*systems, loadout);
    if (const std::optional<BattleSelection> battle = CurrentBattleSelection())
        TakeBattleSelection(*battle, loadout);
    return loadout;
}

// Empty in three cases: no content store, no card, or an exception while building. Without the
// player's state the card is built with neither custom profile nor dye color.
std::string BuildAvatarJson(const LocalLoadout& loadout) {
    if (!LumivexDataManager::Instance()) return {};
    const LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    try {
        const AvatarCardRef card =
            BuildEffectiveCardDefinition(loadout.occ, loadout.gender, loadout.formIdx, loadout.cardIndex,
                                         systems ? &systems->ClassDiyProfiles[loadout.occ] : nullptr,
                                         systems ? systems->CustomDyeColor : std::nullopt);
        return card ? eng::toJson(*card) : std::string();
    } catch (const std::exception&) {
        // The others then draw the class's default card.
        return {};
    }
}

} // namespace lumivex
