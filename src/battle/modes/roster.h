#pragma once

#include "engine/space.h"

#include <vector>

namespace lumivex {

struct BattleState;
struct BotActor;
struct CloudRoomMemberDto;
struct MatchSetup;
class ActorsFacade;
enum class BattleTeam;
enum class RoomTeam;

/// What bot number `k` of the room's blue or red team wears; see BotRequest.
constexpr int BlueCardOffset(int k) { return 3 * k + 1; }
constexpr int RedCardOffset(int k) { return 4 * k + 2; }
/// The same for all bots of a match in which the hero is the only player.
std::vector<int> CardOffsetsOfBots(const MatchSetup& setup);

/// Decides who takes part in a match and where everybody starts.
class Roster {
public:
    Roster(BattleState& state, ActorsFacade& actors) : _state(state), _actors(actors) {}

    /// Replaces the actor list. Once per match, after the hero has been placed; not in the tutorial.
    void SpawnBots();
    /// The mutants and bosses of later, so that no frame of the match has to load them.
    void PreloadLaterActors();
    /// The bot of that id, as every client of the room has it.
    BotActor& CreateBot(int syncedId, const glm::vec3& spawn);
    /// A bot that takes the place of a member who has left that side.
    void SpawnReplacementBot(BattleTeam team);

private:
    /// The other members of the room, as far as they have been placed.
    struct Members {
        int Count = 0;
        int OnRedTeam = 0;
    };

    void SpawnSurvivors();
    void SpawnPark();
    Members SpawnRoomMembers();
    void SpawnMember(const CloudRoomMemberDto& member, BattleTeam team);
    void SpawnRaidParty();
    void SpawnFreeForAll(const Members& members);
    void SpawnTeams(const Members& members);

    std::vector<const CloudRoomMemberDto*> OtherMembers() const;
    /// 0 when none was chosen.
    int RoomSize() const;
    /// The most bots that the room or the practice settings allow.
    int BotCap() const;
    bool IsLocalPlayerBlue() const;
    BattleTeam SideOfBots(RoomTeam roomTeam) const;
    const std::vector<glm::vec3>& OwnSpawns() const;
    const std::vector<glm::vec3>& EnemySpawns() const;
    glm::vec3 ScatteredSpawn(int offset, int number) const;

    BattleState& _state;
    ActorsFacade& _actors;
};

} // namespace lumivex
