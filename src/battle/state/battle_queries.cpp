/*
 * Answers questions about the running battle from the records in `BattleState` and from the
 * content and game-system singletons. Nothing is cached here, so an answer holds only for the
 * moment of the call. The mode checks come first because the win score, the map side and the room
 * team build on them. Room questions read a null room as offline play, and lookups through an
 * absent singleton fall back to null, 0, -1 or an empty value. Selecting a map is the one
 * operation that changes a record passed in.
 */
#include "battle/state/battle_queries.h"

#include "battle/state/battle_outside.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "content/catalogs/card_catalog.h"
#include "content/catalogs/name_parts.h"
#include "content/data_manager.h"
#include "content/game_mode.h"
#include "content/maps/map_catalog.h"
#include "content/weapon_class.h"
#include "engine/clock.h"
#include "engine/text.h"
#include "net/battle_room.h"
#include "net/match_claims.h"
#include "net/network_manager.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_book.h"
#include "progression/player_limits.h"

namespace lumivex {

namespace {

// Scans upwards, so the lowest slot wins when several hold the same class.
int FirstSlotWith(const HeroLoadout& loadout, WeaponClass weapon) {
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot) {
        if (loadout.WeaponSlots[slot].WeaponClass == weapon) return slot;
    }
    return -1;
}

} // namespace

// The folder test matches a part of the id, so "level10006" makes a boss raid even while the
// selected mode is another one.
bool IsBossMode(const MatchSetup& setup) {
    return setup.SelectedGameMode == GameMode::BossRaid || Contains(setup.SelectedMapSceneId, "level100");
}

bool IsSocialParkMode(const MatchSetup& setup) { return setup.SelectedGameMode == GameMode::Park; }

// The order of the tests settles conflicts between scene and model. A depot scene with model
// "boss_03" skips the `EnergyCore` test and gives `DepotLeader`, but with "boss_02" it gives
// `HeatSlayer`, which is tested earlier.
BossFamily ResolveActiveBossFamilyIndex(const MatchSetup& setup) {
    const auto scene = [&](std::string_view part) { return Contains(setup.SelectedMapSceneId, part); };
    const auto model = [&](std::string_view part) {
        return eng::containsCaseless(setup.SelectedBossModelId, part);
    };
    const bool depot = scene("10006") || scene("10008");
    if (scene("10002") || scene("10010") || model("boss_02")) return BossFamily::HeatSlayer;
    if (scene("10003") || (model("boss_03") && !depot)) return BossFamily::EnergyCore;
    if (depot) return BossFamily::DepotLeader;
    if (scene("10009") || model("boss_04")) return BossFamily::LavaLord;
    return BossFamily::DurableSlayer;
}

// Boss mode is asked first because a boss map may carry any mode; there the goal is the number of
// stages. A mode whose `ScoreToWin` is 0 or less borrows the goal of a team battle.
int TargetWinScore(const BattleState& state) {
    if (IsBossMode(*state.Setup)) return state.Goals->Boss.BossMaxStages;
    const GameMode mode = state.Setup->SelectedGameMode;
    if (mode == GameMode::Zombie) return 180;
    const int goal = ScoreToWin(mode);
    return goal > 0 ? goal : ScoreToWin(GameMode::TeamBattle);
}

// The content store keeps ownership of the record. The result is also null when the list's entry
// itself is empty.
const MapLevelRecord* SelectedMapRecord(const MatchSetup& setup) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content) return nullptr;
    const std::vector<MapLevelRef>& maps = content->Maps().MapLevels;
    const int index = setup.SelectedMapIndex;
    return index >= 0 && index < static_cast<int>(maps.size()) ? maps[index].get() : nullptr;
}

std::string SelectedMapCode(const MatchSetup& setup) {
    const MapLevelRecord* map = SelectedMapRecord(setup);
    return eng::upper(map ? map->Code : kStartMapCode);
}

// Empty entries are skipped but still counted, so the result fits `SelectedMapIndex` directly.
std::optional<int> FindMapIndexByCode(std::string_view code) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content) return std::nullopt;
    const std::vector<MapLevelRef>& maps = content->Maps().MapLevels;
    for (std::size_t index = 0; index < maps.size(); ++index) {
        if (maps[index] && eng::equalCaseless(maps[index]->Code, code)) return static_cast<int>(index);
    }
    return std::nullopt;
}

void SelectMapByIndex(MatchSetup& setup, int index) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    const int count = content ? static_cast<int>(content->Maps().MapLevels.size()) : 0;
    if (count == 0) return;
    // In C++ the remainder of a negative number is negative or zero, hence the added count. With 5
    // maps, -1 becomes (5 - 1) % 5 = 4, and 7 becomes (5 + 2) % 5 = 2.
    setup.SelectedMapIndex = (count + index % count) % count;
    // This reads the index stored just above, so the two steps can't be swapped.
    const MapLevelRecord* map = SelectedMapRecord(setup);
    if (!map) return;
    setup.SelectedMapSceneId = map->SceneFolder;
    setup.SelectedMapDisplayName = map->ShowName;
    setup.SelectedMapMinimapPath = map->MinimapTexPath;
    setup.SelectedMapPreviewPath = map->PreviewTexPath;
    setup.SelectedMapLoadingPath = map->LoadingTexPath;
    setup.SelectedBossModelId = map->BossModelId;
    if (!MapSupportsGameMode(map, setup.SelectedGameMode))
        setup.SelectedGameMode = GetOfficialEngineModeForMap(map);
}

BattleRoom* ConnectedRoom(const BattleState& state) {
    BattleRoom* room = state.Outside->Room;
    return room && room->IsRoomWsConnected() ? room : nullptr;
}

bool IsSharedRoom(const BattleState& state) {
    return state.Outside->Room && state.Outside->Room->HasOtherMembers();
}

// Measured in real time, not game time. If company was last noted at second 100, this holds until
// just before second 190.
bool HadCompany(const BattleState& state) {
    constexpr double kMaxAbsenceSeconds = 90;
    return eng::realSeconds() < state.Match->LastCompanyAt + kMaxAbsenceSeconds;
}

// Both conditions are needed: a player who was alone has nobody to wait for, and the wait lapses
// once the company is too long ago.
bool AwaitsRoom(const BattleState& state) {
    return state.Outside->Room && state.Outside->Room->LostRecord() && HadCompany(state);
}

bool IsRoomAuthority(const BattleState& state) {
    return !state.Outside->Room || state.Outside->Room->IsLocalPlayerAuthoritativeRoomHost();
}

// Modes without a red start for the local player are ruled out first. A connected room's team then
// outranks the practice choice, which counts only without such a room.
bool IsLocalPlayerOnRedMapSide(const BattleState& state) {
    const GameMode mode = state.Setup->SelectedGameMode;
    if (mode == GameMode::Park || mode == GameMode::FreeForAll || mode == GameMode::Zombie) return false;
    if (IsBossMode(*state.Setup) || state.Match->IsNoviceTutorialBattle) return false;
    if (const BattleRoom* room = ConnectedRoom(state)) return room->LocalRoomTeam() == RoomTeam::Red;
    return state.Setup->CustomPracticePlayerTeam == MapSide::Red;
}

// Comparing the two booleans flips the colour when the local side is red: `Local` then gives false
// for blue, and `Opponents` gives true. The room is asked even while its socket is down, so a lost
// line alone doesn't bring in the offline rule.
RoomTeam RoomTeamOfSide(const BattleState& state, BattleTeam team) {
    const BattleRoom* room = state.Outside->Room;
    const bool localIsBlue = !room || room->LocalRoomTeam() == RoomTeam::Blue || IsBossMode(*state.Setup);
    return (team == BattleTeam::Local) == localIsBlue ? RoomTeam::Blue : RoomTeam::Red;
}

// The alive flag is set without looking at the health, so call this only for a living hero. Fields
// not named here keep their defaults.
PlayerStateFrame FrameOfStandingHero(const BattleState& state) {
    return {.occ = state.Setup->SelectedOccupation,
            .wpnSlot = state.Loadout->ActiveWeaponSlot,
            .actionFlags = kActionAlive,
            .pos = state.Body->Position(),
            .yaw = state.Aim->Yaw,
            .hp = eng::roundEven(state.Vitals->PlayerHp),
            .maxHp = eng::roundEven(state.Vitals->PlayerMaxHp),
            .aimPitchDeg = state.Aim->Pitch};
}

std::string LocalPlayerName() { return ActiveCharacterName(kDefaultPlayerName); }

int SelectedCardSid(const MatchSetup& setup) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    const int worn = setup.SelectedAvatarCardIndex;
    return content && worn >= 0 && worn < std::ssize(content->Cards().AvatarCards)
               ? content->Cards().AvatarCards[worn]->Sid
               : -1;
}

// With bows in slots 0 and 1 and slot 1 active the answer is 1, so the hero needn't change
// weapons.
int FindBowWeaponSlot(const HeroLoadout& loadout) {
    return loadout.ActiveWeapon().WeaponClass == WeaponClass::Bow ? loadout.ActiveWeaponSlot
                                                                  : FirstSlotWith(loadout, WeaponClass::Bow);
}

int FindKnifeOrMeleeWeaponSlot(const HeroLoadout& loadout) {
    return FirstSlotWith(loadout, WeaponClass::Knives);
}

int LearnedSkillLevel(int skillId) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    return systems ? systems->Skills().GetSkillLevel(skillId) : 0;
}

// An unknown id or a skill closed to the selected class gives 0 before any learned level is looked
// up.
int LearnedSpecialSkillLevel(const MatchSetup& setup, int specialSkillId) {
    const OfficialSkillDef* skill = FindSpecialSkillDef(specialSkillId);
    if (!skill || !CanOccupationUseSkill(setup.SelectedOccupation, skill)) return 0;
    return LearnedSkillLevel(specialSkillId);
}

// The range check is needed even after the match with the equipped index: a negative index could
// equal it and would then read outside the levels.
int EquippedBossSkillLevel(int bossSkillIndex) {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems || systems->EquippedBossSkillIndex != bossSkillIndex) return 0;
    if (bossSkillIndex < 0 || bossSkillIndex >= static_cast<int>(systems->BossSkillLevels.size())) return 0;
    return systems->BossSkillLevels[bossSkillIndex];
}

std::string EquippedWingMeshId() {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    return systems ? systems->EquippedWingId : std::string();
}

} // namespace lumivex
