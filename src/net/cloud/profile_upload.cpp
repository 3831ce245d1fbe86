/*
 * Builds the one request that carries the player's state to the service: currencies, materials,
 * rank, the played class with its three weapons, and two serialized exports. The runtime state of
 * the played class is written back into its profile before the slot and the exports are read, so
 * the order of the first steps matters. Weapon and card details come from the battle selection and
 * the content catalogs, with plain fallbacks when either is absent. Nothing is sent here.
 */
#include "net/cloud/profile_upload.h"

#include "content/catalogs/card_catalog.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/weapon_title.h"
#include "content/data_manager.h"
#include "net/cloud/cloud_grants.h"
#include "net/cloud/local_loadout.h"
#include "progression/cards/avatar_cards.h"
#include "progression/game_systems.h"
#include "progression/player_limits.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slot.h"
#include "progression/profiles/class_slots.h"
#include "progression/social/leaderboard.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/combat_power.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr int kPlainGrade = 2;

// An equipped instance wins, with its own name, refit level and grade. Otherwise the model id from
// the battle selection describes the slot; without a selection or an id, the resource stays empty.
// `slot` indexes the selection's model ids unchecked.
CloudWeaponSummaryDto WeaponSummary(LumivexGameSystems& systems, Occupation occ, int slot,
                                    const std::optional<BattleSelection>& battle) {
    if (const WeaponRef weapon = systems.Weapons().GetEquippedWeaponInstance(occ, slot))
        return {.res = weapon->Resource,
                .name = weapon->DisplayName,
                .refit = weapon->RefitLevel,
                .grade = weapon->Grade};
    const std::string res = battle ? battle->WeaponModelIds[slot].value_or("") : "";
    LumivexDataManager* const content = LumivexDataManager::Instance();
    return {.res = res,
            .name = ShortWeaponTitle(res),
            .refit = 0,
            .grade = content ? content->Grades().ResolveItemAuthenticGrade(res, kPlainGrade) : kPlainGrade};
}

int WornCardSid(const std::optional<BattleSelection>& battle) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    // The test for a negative index must come before the clamp below: converted to std::size_t, -1
    // would become a huge number and select the last card.
    if (!content || !battle || battle->SelectedAvatarCardIndex < 0) return 0;
    const std::vector<AvatarCardRef>& cards = content->Cards().AvatarCards;
    if (cards.empty()) return 0;
    // An index past the end counts as the last card: with 5 cards, index 9 gives card 4.
    const AvatarCardRef& card =
        cards[std::min<std::size_t>(battle->SelectedAvatarCardIndex, cards.size() - 1)];
    return card ? card->Sid : 0;
}

CloudMaterialsDto MaterialsOf(const PlayerState& player) {
    return {.steel = player.SteelCount,
            .composite = player.CompositeCount,
            .luck = player.LuckGearCount,
            .trans = player.TranslationGearCount,
            .abrasive = player.AbrasiveCount,
            .lock = player.PropertyLockCount,
            .unbind = player.UnbindCardCount,
            .drill = player.SocketDrillCount,
            .commonBook = player.CommonBossBookCount};
}

} // namespace

CloudProfileSaveRequestDto BuildProfileSaveRequest(LumivexGameSystems& systems, const std::string& username) {
    const std::optional<BattleSelection> battle = CurrentBattleSelection();
    const Occupation occ = PlayedOccupation();
    // Must run before the slot is read and before the exports at the end, so that they follow the
    // write-back.
    systems.Profiles().SaveActiveRuntimeIntoProfile(occ);
    const SavedClassCharacterSlot& slot = systems.SavedClassSlots[occ];
    const GuildStateData& guild = *systems.Guild;

    CloudProfileSaveRequestDto request;
    request.gold = systems.LocalGold;
    request.tem = systems.LocalTem;
    request.stars = systems.LocalStars;
    request.medals = systems.LocalMedals;
    request.vipLevel = systems.VipLevel;
    request.vipDays = systems.VipDaysRemaining;
    request.chestKeys = systems.ChestKeys;
    request.chests = systems.OwnedChestCounts;
    request.materials = MaterialsOf(systems);
    request.activeOcc = occ;
    request.charName = slot.Created ? SlotNameOr(occ, username) : username;
    request.guildName = guild.PublicName();
    request.militaryRank = std::clamp(systems.MilitaryRankTier, 1, kMaxRankTier);
    const int cardSid = WornCardSid(battle);
    // The worn card counts here even when it is a custom one that `cardIdx` hides from the others.
    request.battleForce = CombatPower(systems, occ, cardSid);
    request.honorPoints = systems.HonorPoints;
    request.expeditionScore = ExpeditionScoreOf(systems);
    request.guildContrib = guild.MyContribution;
    request.gender = slot.Gender;
    request.formIdx = slot.DefaultFormIndex;
    // Without a card, or with one that nobody else knows, the others see the class's own outfit.
    const bool wearsSharedCard = cardSid != 0 && !IsCustomCreatedAvatarCard(cardSid);
    // Without a battle selection this is 0, not the -1 that stands for the class's own outfit.
    request.cardIdx = !battle ? 0 : wearsSharedCard ? battle->SelectedAvatarCardIndex : -1;
    // The position in the list is the slot number, so an empty slot still gets its entry.
    for (int i = 0; i < 3; ++i) request.weaponsSummary.push_back(WeaponSummary(systems, occ, i, battle));
    request.slotsJson = systems.Slots().ExportCloudSlotsString();
    request.envelopeJson = systems.Profiles().ExportCloudEnvelopeJson();
    return request;
}

} // namespace lumivex
