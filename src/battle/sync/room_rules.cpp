/*
 * Turns what the room reports into the local player's terms, where the own side is blue. The room
 * lookup decides whether the room still plays the running match, and the side and score helpers
 * read the setup, the room and the match clock. Reported scores pass a plausibility check before
 * they can raise the battle's own.
 */
#include "battle/sync/room_rules.h"

#include "battle/actors/peer_input.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/free_for_all.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/weapon_titles.h"
#include "content/maps/map_level.h"
#include "engine/text.h"
#include "net/battle_room.h"
#include "net/match_claims.h"

#include <algorithm>

namespace lumivex {

BattleRoom* RoomOfBattle(const BattleState& state) {
    const MatchProgress& match = *state.Match;
    BattleRoom* room = match.InBattle && match.BattleRoot ? state.Outside->Room : nullptr;
    const CloudRoomDto* record = room ? room->ActiveRoomMeta() : nullptr;
    // Once this match is over in the record and the room isn't waiting, what the room sends
    // belongs to its next match. A room without a record still counts as this match's.
    const bool playsNextMatch =
        record && match.Room.IsOverIn(*record) && record->status != RoomStatus::Waiting;
    return playsNextMatch ? nullptr : room;
}

BattleRoom* RoomOfFight(const BattleState& state) {
    return IsSocialParkMode(*state.Setup) ? nullptr : RoomOfBattle(state);
}

bool IsMirrored(const BattleState& state) {
    return RoomTeamOfSide(state, BattleTeam::Local) != RoomTeam::Blue;
}

BattleTeam SideOfRoomTeam(const BattleState& state, RoomTeam roomTeam) {
    // Here both room teams map to the local side, so this must come before the comparison with the
    // own team.
    if (IsSocialParkMode(*state.Setup) || IsBossMode(*state.Setup)) return BattleTeam::Local;
    if (!state.Outside->Room) return BattleTeam::Opponents;
    return roomTeam == state.Outside->Room->LocalRoomTeam() ? BattleTeam::Local : BattleTeam::Opponents;
}

BattleTeam SideOfMember(const BattleState& state, int slotId, RoomTeam roomTeam) {
    return state.Setup->SelectedGameMode == GameMode::FreeForAll ? TeamInFreeForAll(slotId)
                                                                 : SideOfRoomTeam(state, roomTeam);
}

float SecondsPlayed(const BattleState& state) {
    const CloudRoomDto* meta = state.Outside->Room ? state.Outside->Room->ActiveRoomMeta() : nullptr;
    const float official = GetOfficialMatchDurationSeconds(state.Setup->SelectedGameMode);
    // Taking the longer duration keeps this an upper limit: with 300 s official, 360 s in the
    // record and 100 s left it gives 260.
    return std::max(official, meta ? meta->matchDurationSec : 0) - state.Match->MatchTimeRemaining;
}

int PossibleScore(const BattleState& state, int reported) {
    return IsPossibleScore(state.Setup->SelectedGameMode, reported, SecondsPlayed(state)) ? reported : 0;
}

void RaiseScoresFromRoom(BattleState& state, int roomBlue, int roomRed) {
    const GameMode mode = state.Setup->SelectedGameMode;
    // Zombie scores are head counts, which also fall, while the room keeps their peaks. A free-for-all has no
    // team scores.
    if (mode == GameMode::Zombie || mode == GameMode::FreeForAll) return;
    const bool mirrored = IsMirrored(state);
    roomBlue = PossibleScore(state, roomBlue);
    roomRed = PossibleScore(state, roomRed);
    // An impossible report is 0 by now and can't lift a score. When mirrored, room blue 3 and red
    // 5 are offered to ScoreRed and ScoreBlue respectively.
    RaiseToReported(state.Match->ScoreBlue, mirrored ? roomRed : roomBlue);
    RaiseToReported(state.Match->ScoreRed, mirrored ? roomBlue : roomRed);
}

const CloudRoomMemberDto* FindRoomMember(const BattleRoom& room, int slotId) {
    const auto& members = room.ActiveRoomMembers();
    const auto found = std::ranges::find(members, slotId, &CloudRoomMemberDto::slotId);
    // This points at the listed entry, not at a copy, so use it before the roster can change.
    return found == members.end() ? nullptr : &*found;
}

std::string KillIconOfRemoteWeapon(std::string_view weaponRes) {
    return std::string(eng::blank(weaponRes) ? kKillIconDefault : ResolveKillWeaponIcon(weaponRes));
}

} // namespace lumivex
