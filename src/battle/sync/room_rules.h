#pragma once

#include <string>
#include <string_view>

/// How the room's slots, teams, scores and shots read from the local player's side.
namespace lumivex {

class BattleRoom;
struct BattleState;
struct CloudRoomMemberDto;
enum class BattleTeam;
enum class RoomTeam;

/// The room that plays the running match, else null. With it, a handler of a room message keeps those of the
/// next match from whoever still looks at a result.
BattleRoom* RoomOfBattle(const BattleState& state);
/// The same, but null in the park too, where nobody fights or scores.
BattleRoom* RoomOfFight(const BattleState& state);

/// The local side, which the battle calls blue, is the room's red team. Never in a boss raid.
bool IsMirrored(const BattleState& state);
/// The side of that room team. In a free-for-all only members have one.
BattleTeam SideOfRoomTeam(const BattleState& state, RoomTeam roomTeam);
BattleTeam SideOfMember(const BattleState& state, int slotId, RoomTeam roomTeam);
/// An upper limit, for checks of what other members claim.
float SecondsPlayed(const BattleState& state);
/// The reported score, or 0 when no side can have it yet.
int PossibleScore(const BattleState& state, int reported);
/// Takes over the scores that are higher in the room.
void RaiseScoresFromRoom(BattleState& state, int roomBlue, int roomRed);

/// Null when the roster doesn't list the slot.
const CloudRoomMemberDto* FindRoomMember(const BattleRoom& room, int slotId);

/// The default icon for a blank weapon.
std::string KillIconOfRemoteWeapon(std::string_view weaponRes);

} // namespace lumivex
