/*
 * Turns the battle state into two lists for the local player: markers in map image coordinates,
 * and radar blips turned into the player's view. Both are rebuilt on each call and stay empty
 * outside a battle. An enemy hidden from the local player appears in neither. Beyond that, the map
 * accepts an enemy that reveals itself or is in the sight of the player's side, while the radar
 * accepts only the first kind and casts no lines.
 */
#include "battle/feeds/minimap_feed.h"

#include "battle/actors/hero_buffs.h"
#include "battle/arena/combat_rays.h"
#include "battle/arena/visibility.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "content/game_mode.h"
#include "content/maps/map_level.h"
#include "engine/physics.h"

#include <algorithm>
#include <memory>

namespace lumivex {

namespace {

constexpr float kDefaultMapAspect = 1.2666667f;
constexpr float kHeroSpottingRange = 38, kAllySpottingRange = 32;

float FirePulse(float radarFireTimer) { return eng::clamp01(radarFireTimer / kRadarFireRevealSeconds); }

/// Bosses and those who have just fired show without being seen.
bool RevealsItself(const BotActor& actor) { return actor.IsBoss || actor.RadarFireTimer > 0; }

MinimapMarkerKind KindOfOwner(GoalOwner owner) {
    if (owner == GoalOwner::Local) return MinimapMarkerKind::BlueObjective;
    return owner == GoalOwner::Opponents ? MinimapMarkerKind::RedObjective
                                         : MinimapMarkerKind::NeutralObjective;
}

} // namespace

/// The part of the world that the map image shows, in x and z.
struct MinimapFeed::MapArea {
    glm::vec2 Center{0}, Size{1};

    // Larger world x or z gives a smaller coordinate. With the centre at 0 and a width of 100, x =
    // 25 gives 0.5 - 0.25 = 0.25, and x = -80 gives 1.3, which is clamped to 1, so points off the
    // map stick to its edge.
    glm::vec2 Uv(const glm::vec3& point) const {
        return glm::clamp(0.5f - (glm::vec2(point.x, point.z) - Center) / Size, 0.0f, 1.0f);
    }
};

// Prefers the centre and size in the map's record and falls back to the arena's bounds. The lower
// limits of 12 and 20 a side keep Uv and the aspect from dividing by zero.
MinimapFeed::MapArea MinimapFeed::ResolveMapArea() const {
    if (const MapLevelRecord* map = SelectedMapRecord(*_state.Setup); map && map->HasLuaMapInfo) {
        return {.Center = {map->WorldMapCenterX, map->WorldMapCenterZ},
                .Size = glm::max(glm::vec2(map->MapWorldWidth, map->MapWorldHeight), 12.0f)};
    }
    const ArenaLayout& arena = *_state.Arena;
    const glm::vec2 low{arena.MapBoundMinX, arena.MapBoundMinZ}, high{arena.MapBoundMaxX, arena.MapBoundMaxZ};
    return {.Center = (low + high) * 0.5f, .Size = glm::max(high - low, 20.0f)};
}

int MinimapFeed::GetMinimapMarkers(std::vector<MinimapMarker>& outMarkers, float& mapAspect) const {
    outMarkers.clear();
    // Set before the early return, so that the caller gets a usable aspect outside a battle too.
    mapAspect = kDefaultMapAspect;
    if (!_state.Match->InBattle) return 0;
    const MapArea area = ResolveMapArea();
    // Only the reported aspect is clamped; markers still use the real size. An area of 200 by 100
    // gives 2, reported as 1.85.
    mapAspect = std::clamp(area.Size.x / area.Size.y, 0.72f, 1.85f);
    AddObjectives(area, outMarkers);

    for (const BotActor& actor : *_state.Actors) {
        if (!actor.IsPresent()) continue;
        const bool enemy = IsEnemyOfLocalPlayer(_state, actor);
        if (enemy && !ShowsOnMap(actor)) continue;
        outMarkers.push_back({.Uv = area.Uv(actor.Root->position()),
                              .YawDeg = eng::yawOf(actor.Root->forward()),
                              .Kind = enemy ? MinimapMarkerKind::Enemy : MinimapMarkerKind::Ally,
                              .FirePulse = FirePulse(actor.RadarFireTimer)});
    }
    // The player is not in the actor list and needs a marker of their own, which is left out while
    // they are dead.
    if (_state.Body->PlayerGo && _state.Vitals->PlayerAlive) {
        outMarkers.push_back({.Uv = area.Uv(_state.Body->Position()),
                              .YawDeg = _state.Aim->Yaw,
                              .Kind = MinimapMarkerKind::LocalPlayer,
                              .FirePulse = FirePulse(_state.Status->PlayerRadarFireTimer)});
    }
    return static_cast<int>(outMarkers.size());
}

// Modes other than the three handled here add no objective.
void MinimapFeed::AddObjectives(const MapArea& area, std::vector<MinimapMarker>& markers) const {
    const auto add = [&](const glm::vec3& point, MinimapMarkerKind kind) {
        markers.push_back({.Uv = area.Uv(point), .Kind = kind});
    };
    const ModeGoals& goals = *_state.Goals;
    const GameMode mode = _state.Setup->SelectedGameMode;
    if (mode == GameMode::Domination) {
        const float progress = goals.Domination.DominationProgress;
        // Progress rises towards the local side: 0.7 counts as Local, 0.3 as Opponents, and what
        // lies strictly between 0.35 and 0.65 as nobody's.
        add(_state.Arena->CaptureCenter, KindOfOwner(progress >= 0.65f   ? GoalOwner::Local
                                                     : progress <= 0.35f ? GoalOwner::Opponents
                                                                         : GoalOwner::Nobody));
    } else if (mode == GameMode::CaptureTheFlag) {
        for (const CtfFlagpoleState& pole : goals.Flags.CtfPoles)
            add(pole.Position, KindOfOwner(pole.OwnerTeam));
    } else if (mode == GameMode::Treasure) {
        if (const eng::Object* vault = goals.Treasure.BlueTreasureVaultGo)
            add(vault->position(), MinimapMarkerKind::BlueObjective);
        if (const eng::Object* vault = goals.Treasure.RedTreasureVaultGo)
            add(vault->position(), MinimapMarkerKind::RedObjective);
        add(TreasurePosition(), MinimapMarkerKind::Treasure);
    }
}

// Takes the first source that applies: the player as carrier, a bot carrier that is still present,
// the active chest, then the reset point. A reset point exactly at the origin counts as unset and
// gives the capture centre instead.
glm::vec3 MinimapFeed::TreasurePosition() const {
    const TreasureGoal& treasure = _state.Goals->Treasure;
    if (treasure.PlayerCarryingTreasure && _state.Body->PlayerGo) return _state.Body->Position();
    if (const auto carrier = treasure.TreasureCarrierBot.lock(); carrier && carrier->IsPresent())
        return carrier->Root->position();
    if (treasure.TreasureChestGo && treasure.TreasureChestGo->active())
        return treasure.TreasureChestGo->position();
    return treasure.TreasureResetPos == eng::kZero ? _state.Arena->CaptureCenter : treasure.TreasureResetPos;
}

// An enemy that reveals itself is accepted before the team's sight is tested, which saves the line
// casts.
bool MinimapFeed::ShowsOnMap(const BotActor& enemy) const {
    return !IsEnemyHiddenFromLocalPlayer(_state, enemy) &&
           (RevealsItself(enemy) || IsEnemySpottedOnTeamRadar(enemy));
}

// Tries the player's eye first, then that of each present ally, and stops at the first that sees
// the enemy. Stealth defeats the test at whatever distance.
bool MinimapFeed::IsEnemySpottedOnTeamRadar(const BotActor& enemy) const {
    if (!enemy.IsPresent() || enemy.StealthTimer > 0) return false;
    const glm::vec3 aimPoint = enemy.Root->position() + eng::kUp * (enemy.IsBoss ? 1.85f : 1.05f);
    // An eye sees the target within its range if the cast hits nothing, or if the first thing hit
    // belongs to the enemy's own object tree. With throughScenery, a first hit on something that
    // combat rays ignore counts as sight too; the player gets this allowance and allies do not.
    const auto sees = [&](const glm::vec3& eye, float range, bool throughScenery) {
        if (glm::distance(eye, aimPoint) > range) return false;
        eng::Hit hit;
        if (!eng::linecast(eye, aimPoint, hit) || hit.object()->isBelow(enemy.Root)) return true;
        return throughScenery && IsIgnoredCombatRayCollider(_state, hit.object(), true);
    };

    if (_state.Vitals->PlayerAlive && _state.Body->PlayerGo &&
        sees(_state.Body->Position() + eng::kUp * 1.15f, kHeroSpottingRange, true))
        return true;
    // Sight is not shared in this mode, so the player's own view decides alone.
    if (_state.Setup->SelectedGameMode == GameMode::FreeForAll) return false;
    for (const BotActor& ally : *_state.Actors) {
        if (&ally == &enemy || !ally.IsPresent() || !ally.IsAlly()) continue;
        if (sees(ally.Root->position() + eng::kUp * 1.05f, kAllySpottingRange, false)) return true;
    }
    return false;
}

void MinimapFeed::FillRadarBlips(std::vector<RadarBlip>& output, float radarWorldRange) const {
    output.clear();
    // The range is a divisor below, so zero or less gives an empty list.
    if (!_state.Match->InBattle || !_state.Body->PlayerGo || radarWorldRange <= 0) return;
    // Undoes the player's yaw, so that what lies ahead of the hero gets a positive y whichever way
    // the hero faces.
    const glm::quat intoView = eng::angleAxis(-_state.Aim->Yaw, eng::kUp);
    const auto addRadarPoint = [&](const glm::vec3& point, RadarBlipKind kind) {
        const glm::vec3 relative = intoView * (point - _state.Body->Position());
        const glm::vec2 offset = glm::vec2(relative.x, relative.z) / radarWorldRange;
        // Dividing by the length only where it exceeds 1 keeps near points to scale and pins far
        // ones to the rim in their true direction. At a range of 40, a point 20 ahead gives (0,
        // 0.5), and one 80 ahead gives (0, 2), shortened to (0, 1).
        output.push_back({.NormalizedOffset = offset / std::max(glm::length(offset), 1.0f), .Team = kind});
    };

    addRadarPoint(_state.Arena->BlueBasePos, RadarBlipKind::BlueBase);
    addRadarPoint(_state.Arena->RedBasePos, RadarBlipKind::RedBase);
    // RadarBlipKind has no value for a capture point, so it goes out with the Enemy kind.
    if (_state.Setup->SelectedGameMode == GameMode::Domination)
        addRadarPoint(_state.Arena->CaptureCenter, RadarBlipKind::Enemy);
    for (const BotActor& actor : *_state.Actors) {
        if (!actor.IsPresent()) continue;
        const bool enemy = IsEnemyOfLocalPlayer(_state, actor);
        if (enemy && (!RevealsItself(actor) || IsEnemyHiddenFromLocalPlayer(_state, actor))) continue;
        // A boss gets the Enemy kind even when it is not an enemy of the local player.
        addRadarPoint(actor.Root->position(),
                      enemy || actor.IsBoss ? RadarBlipKind::Enemy : RadarBlipKind::Ally);
    }
}

} // namespace lumivex
