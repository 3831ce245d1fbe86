/*
 * Builds the list of spawn points for one side at a time, and later picks from the arena's lists
 * when heroes start or respawn. Candidates from three sources pass through one shared filter, so
 * earlier sources win the limited places. Filling reads the arena's rectangle, floor samples and
 * map record, which must be set before. Starts go by slot order without randomness, while respawns
 * score every point by its distance to threats.
 */
#include "battle/arena/spawns.h"

#include "battle/arena/ground.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "content/maps/map_nav_data.h"
#include "engine/geometry.h"
#include "engine/random.h"
#include "net/battle_room.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace lumivex {

namespace {

constexpr std::size_t kMinSpawns = 4, kMaxSpawns = 8;
constexpr float kSearchInset = 0.8f, kMinEdgeGap = 0.2f;

/// Offsets around a base: x to the right, y towards the enemy's base.
constexpr std::array<glm::vec2, 16> kRingOffsets{{
    {1.4f, 0},
    {-1.4f, 0},
    {2.6f, 1},
    {-2.6f, 1},
    {0, 1.8f},
    {0, -1.5f},
    {3.8f, 0},
    {-3.8f, 0},
    {1.6f, 2.8f},
    {-1.6f, 2.8f},
    {2, -1.8f},
    {-2, -1.8f},
    {0.95f, 0.85f},
    {-0.95f, 0.85f},
    {0.95f, -0.85f},
    {-0.95f, -0.85f},
}};

/// Collects the spawn points of one side.
struct SpawnSearch {
    const BattleState& State;
    std::vector<glm::vec3>& Spawns;
    glm::vec3 OwnBase, EnemyBase;

    // Drops a point silently when the list is full, the point is too near the edge or another
    // spawn is closer than `minGap`. The list belongs to the caller, so this const method can
    // still add to it.
    void AddIfClear(const glm::vec3& point, float minGap) const {
        if (Spawns.size() >= kMaxSpawns || !IsPointInsideArenaRect(*State.Arena, point, kMinEdgeGap)) return;
        const auto tooClose = [&](const glm::vec3& spawn) { return glm::distance(spawn, point) < minGap; };
        if (std::ranges::none_of(Spawns, tooClose)) Spawns.push_back(point);
    }

    /// The floor at a point, if it lies within `maxHeightGap` of it.
    std::optional<glm::vec3> Snap(const glm::vec3& point, const WalkableSearch& search,
                                  float maxHeightGap) const {
        if (Spawns.size() >= kMaxSpawns) return std::nullopt;
        const glm::vec3 inside = ClampIntoArenaRect(*State.Arena, point, kSearchInset);
        std::optional<glm::vec3> floor = TrySnapWalkableNear(State, inside, search);
        if (!floor) floor = TrySnapSolidFloorNear(State, inside, maxHeightGap);
        // The height is compared with the wanted point, so a roof or a cellar found by the search
        // doesn't replace the intended floor.
        if (floor && std::abs(floor->y - point.y) > maxHeightGap) return std::nullopt;
        return floor;
    }

    void AddMapSpawns(const std::vector<glm::vec3>& recorded) const {
        constexpr WalkableSearch kSearch{
            .RayTop = 2.8f, .RayLength = 7.8f, .IgnoreBaseGrace = true, .MaxClimb = 2.6f};
        for (const glm::vec3& point : recorded) {
            const std::optional<glm::vec3> floor = Snap(point, kSearch, 3);
            if (!floor) continue;
            const float toOwnBase = eng::flatDistance(*floor, OwnBase);
            // The extra 1.5 lets points near the middle through: 20 from the own base and 19 from
            // the enemy's passes, as 20 < 20.5, but 20 and 18 doesn't.
            if (toOwnBase <= 34 && toOwnBase < eng::flatDistance(*floor, EnemyBase) + 1.5f)
                AddIfClear(*floor, 0.95f);
        }
    }

    void AddRingAroundBase() const {
        constexpr WalkableSearch kSearch{
            .RayTop = 2.6f, .RayLength = 7.5f, .IgnoreBaseGrace = true, .MaxClimb = 2.4f};
        const glm::vec3 toEnemy = eng::flat(EnemyBase - OwnBase);
        // Bases almost on top of each other give no direction to normalize, so a fixed one takes
        // its place.
        const glm::vec3 forward =
            eng::lengthSquared(toEnemy) > 0.1f ? glm::normalize(toEnemy) : eng::kForward;
        const glm::vec3 right = glm::cross(eng::kUp, forward);
        for (const glm::vec2& offset : kRingOffsets) {
            // The offset {2.6, 1} lands 2.6 to the right and 1 towards the enemy. The table's
            // order matters, since the list may be full before its end.
            if (const auto floor = Snap(OwnBase + right * offset.x + forward * offset.y, kSearch, 2.6f))
                AddIfClear(*floor, 0.85f);
        }
    }

    void AddNearbySamples() const {
        const auto toBase = [&](const glm::vec3& sample) { return glm::distance(sample, OwnBase); };
        std::vector<glm::vec3> nearby;
        for (const glm::vec3& sample : State.Arena->WalkableArenaSamples) {
            if (std::abs(sample.y - OwnBase.y) <= 2.8f && toBase(sample) <= 7.5f) nearby.push_back(sample);
        }
        // The nearest samples get the remaining places, and the stable sort keeps equally distant
        // ones in their given order, so the outcome is repeatable.
        std::ranges::stable_sort(nearby, {}, toBase);
        for (const glm::vec3& sample : nearby) AddIfClear(sample, 0.8f);
    }
};

// Distances are capped at 120, which is also the answer when no threat is present. The player
// counts only if the team isn't Local. In a free-for-all every present actor counts, whatever its
// side.
float DistanceToNearestThreat(const BattleState& state, const glm::vec3& point, BattleTeam team) {
    const bool freeForAll = state.Setup->SelectedGameMode == GameMode::FreeForAll;
    const bool localSide = team == BattleTeam::Local;
    float nearest = 120;
    if (!localSide && state.Vitals->PlayerAlive && state.Body->PlayerGo)
        nearest = std::min(nearest, glm::distance(point, state.Body->Position()));
    for (const BotActor& actor : *state.Actors) {
        if (actor.IsPresent() && (freeForAll || actor.IsAlly() != localSide))
            nearest = std::min(nearest, glm::distance(point, actor.Root->position()));
    }
    return nearest;
}

bool IsPlayerAt(const BattleState& state, const glm::vec3& point) {
    constexpr float kBodyWidth = 0.8f;
    for (const BotActor& actor : *state.Actors) {
        if (actor.IsRemoteOnlinePlayer && actor.IsPresent() &&
            glm::distance(point, actor.Root->position()) < kBodyWidth)
            return true;
    }
    return false;
}

glm::vec3 StartPoint(const BattleState& state, int slotId, bool onRedSide) {
    const ArenaLayout& arena = *state.Arena;
    const bool noBases = HasNoBases(state.Setup->SelectedGameMode);
    const bool together = noBases || IsBossMode(*state.Setup);
    std::size_t entry = 0;
    if (const BattleRoom* room = ConnectedRoom(state)) {
        // Counts the members of the same side with lower slots: with slots 1, 3 and 4 on one side,
        // slot 4 gets entry 2. Without a connected room the entry stays 0.
        for (const CloudRoomMemberDto& member : room->ActiveRoomMembers()) {
            const bool sameSide = together || (member.team == RoomTeam::Red) == onRedSide;
            if (sameSide && member.slotId < slotId) ++entry;
        }
    }
    const bool red = onRedSide && !together && !arena.RedSpawns.empty();
    const auto& side = red ? arena.RedSpawns : arena.BlueSpawns;
    const auto& spawns = noBases && !arena.FfaArenaSpawns.empty() ? arena.FfaArenaSpawns : side;
    // More members than points wrap around: entry 5 of 4 points takes point 1. The list must not
    // be empty, which the padding in FillValidatedTeamSpawns ensures.
    return spawns[entry % spawns.size()];
}

} // namespace

bool HasNoBases(GameMode mode) {
    return mode == GameMode::FreeForAll || mode == GameMode::Zombie || mode == GameMode::Park;
}

glm::vec3 HeroStartPoint(const BattleState& state) {
    const BattleRoom* room = ConnectedRoom(state);
    return StartPoint(state, room ? room->LocalRoomSlotId() : 0, IsLocalPlayerOnRedMapSide(state));
}

glm::vec3 StartPointOfMember(const BattleState& state, const CloudRoomMemberDto& member) {
    return StartPoint(state, member.slotId, member.team == RoomTeam::Red);
}

void FillValidatedTeamSpawns(const BattleState& state, std::vector<glm::vec3>& spawns,
                             const glm::vec3& ownBase, const glm::vec3& enemyBase, bool isBlueTeam) {
    const SpawnSearch search{state, spawns, ownBase, enemyBase};
    // The base goes in first and unchecked, so entry 0 of a list that came in empty is the base
    // itself.
    if (spawns.empty()) spawns.push_back(ownBase);
    if (const MapNavData* nav = state.Arena->ActiveMapNav.get())
        search.AddMapSpawns(isBlueTeam ? nav->BlueSpawns : nav->RedSpawns);
    search.AddRingAroundBase();
    search.AddNearbySamples();
    if (spawns.size() < kMinSpawns) spawns.resize(kMinSpawns, search.OwnBase);
}

RespawnPoint SelectAuthenticRespawnPoint(const BattleState& state, BattleTeam team) {
    const ArenaLayout& arena = *state.Arena;
    // The Local team holds the blue side unless the local player is on the red one, and the other
    // team gets the opposite.
    const bool blueSide = (team == BattleTeam::Local) != IsLocalPlayerOnRedMapSide(state);
    const bool freeForAll = state.Setup->SelectedGameMode == GameMode::FreeForAll;
    const std::vector<glm::vec3>& sideSpawns = blueSide ? arena.BlueSpawns : arena.RedSpawns;
    const std::vector<glm::vec3>& spawns =
        freeForAll && !arena.FfaArenaSpawns.empty() ? arena.FfaArenaSpawns : sideSpawns;
    if (spawns.empty()) return {blueSide ? arena.BlueBasePos : arena.RedBasePos};

    RespawnPoint best;
    float bestScore = -1;
    for (const glm::vec3& spawn : spawns) {
        float score = DistanceToNearestThreat(state, spawn, team) + state.Random.range(0.0f, 3.5f);
        // An occupied point stays a last resort: a score of 40 falls to 0.4, yet still beats the
        // initial -1, so some point is always chosen.
        if (IsPlayerAt(state, spawn)) score *= 0.01f;
        if (score <= bestScore) continue;
        bestScore = score;
        best.Position = spawn;
    }
    const glm::vec3 enemyBase = blueSide ? arena.RedBasePos : arena.BlueBasePos;
    const glm::vec3 ahead = eng::flat((freeForAll ? arena.CaptureCenter : enemyBase) - best.Position);
    // With the target at almost the same spot on the ground there is no direction to look in, and
    // the facing stays at identity.
    if (eng::lengthSquared(ahead) > 0.2f) best.Facing = eng::lookRotation(ahead);
    return best;
}

} // namespace lumivex
