/*
 * Puts the hero, the camera and whatever stands nearby into repeatable positions for pictures and
 * checks. A typical staging places and turns the hero first, then moves bots and loot relative to
 * that view, and settles the camera last; another order would clear the wrong area. The water
 * framing searches sampled positions for a free line of sight before it moves anything. The flight
 * and jump stagings set motion and input state and then let the ordinary hero step act on it.
 */
#include "devhooks/placement_stagings.h"

#include "avatar/wings/wing_flap.h"
#include "battle/arena/scenery_names.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/match/hero_spawn.h"
#include "battle/match/match_facade.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/pickups.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "devhooks/battle_stage.h"
#include "devhooks/preview_frame.h"
#include "engine/log.h"
#include "engine/mesh.h"
#include "engine/physics.h"
#include "engine/render.h"
#include "engine/text.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <vector>

namespace lumivex {

namespace {

/// An actor within this squared distance of the hero is in the camera's way wherever it stands.
constexpr float kCrowdingSquaredDistance = 42;

/// The view's direction turned to the allies' side or to the enemies'.
glm::vec3 SideOf(const BotActor& actor, float yaw, float degrees) {
    // With a yaw of 0 and 38 degrees an enemy goes towards 38 and an ally towards -38, so the
    // teams part to either side of the view.
    return eng::forwardOfYaw(yaw + (actor.IsAlly() ? -degrees : degrees));
}

/// Moves the supply boxes within the radius to the right of the view's line, and the ingots to its left.
void MoveLootAside(BattleStage& stage, float radius, float ahead) {
    constexpr float kSideways = 6.5f;
    const glm::vec3 hero = stage.Hero().position();
    // A negative distance lies behind the hero: -12 takes the loot out of the view, while 14
    // leaves it in front but well aside.
    const glm::vec3 onLine = hero + eng::forwardOfYaw(stage.State.Aim->Yaw) * ahead;
    const auto moveIfNear = [&](eng::Object* loot, float right) {
        // The radius counts from the hero, not from the line. The sideways direction is the hero's
        // own right, so the hero must already face along the view when this runs.
        if (loot && glm::distance(loot->position(), hero) < radius)
            loot->setPosition(onLine + stage.Hero().right() * right);
    };
    for (const BattleSupplyPickup& box : stage.Battle.Modes().Supplies().All()) moveIfNear(box.Go, kSideways);
    for (const eng::Ref<eng::Object>& ingot : stage.State.Goals->Treasure.TreasureIngots)
        moveIfNear(ingot, -kSideways);
}

float VistaPitch(const ArenaLayout& arena, float pitchUpDeg) {
    const eng::Material* sky = eng::environment().sky;
    // Without a sky material the direction from the blue base to the capture centre stands in for
    // the sun's.
    const glm::vec3 toSun =
        sky ? glm::vec3(sky->vector("_SunDir")) : eng::normalizeSafe(arena.CaptureCenter - arena.BlueBasePos);
    // Goes 72 percent of the way from the requested pitch to one 7 degrees beyond the sun's. A
    // request of -10 with the sun at -40 aims for -33 and yields -26.6, inside the limits of -32
    // and 4.
    return std::clamp(eng::lerp(pitchUpDeg, PitchAlong(toSun, 0.8f) + 7, 0.72f), -32.0f, 4.0f);
}

/// Space behind the hero counts more than space ahead, because the camera needs it.
float VistaYaw(const BattleStage& stage, const glm::vec3& eye) {
    float bestYaw = 0, bestScore = -1;
    for (int degrees = 0; degrees < 360; degrees += 30) {
        const auto yaw = static_cast<float>(degrees);
        const glm::vec3 forward = eng::forwardOfYaw(yaw);
        // Of the twelve directions, one with 20 m free ahead and 2 m behind scores 25, and one
        // with 12 m ahead and 6 m behind scores 27 and wins. On a tie the smaller yaw stays.
        const float score =
            stage.ClearDistance({eye, forward}, 26) + 2.5f * stage.ClearDistance({eye, -forward}, 6);
        if (score <= bestScore) continue;
        bestScore = score;
        bestYaw = yaw;
    }
    return bestYaw;
}

/// About 36 triangles, each as its centre and three points towards its corners.
void SampleTriangles(const eng::Object& object, const eng::Mesh::Data& mesh, std::size_t submesh,
                     std::vector<glm::vec3>& points) {
    const auto& indices = mesh.submeshes[submesh];
    // A submesh of 1080 indices gives a stride of 30, so every tenth triangle is taken, 36 in all.
    // Below 216 indices each triangle is used. The factor 3 keeps every start on a triangle's
    // first index.
    const std::size_t stride = 3 * std::max<std::size_t>(indices.size() / 108, 1);
    for (std::size_t first = 0; first + 2 < indices.size(); first += stride) {
        std::array<glm::vec3, 3> corners{};
        for (std::size_t i = 0; i < 3; ++i)
            corners[i] = object.pointToWorld(mesh.positions[indices[first + i]]);
        const glm::vec3 center = (corners[0] + corners[1] + corners[2]) / 3.0f;
        points.push_back(center);
        // Stopping a little past halfway keeps the samples inside the triangle, away from an
        // outline that the shore may cover.
        for (const glm::vec3& corner : corners) points.push_back(eng::lerp(center, corner, 0.55f));
    }
}

std::vector<glm::vec3> WaterPoints(const eng::Object& root) {
    std::vector<glm::vec3> points;
    for (const eng::Ref<eng::MeshRenderer>& renderer : root.getAllInSubtree<eng::MeshRenderer>(true)) {
        if (!renderer->mesh()) continue;
        const eng::Mesh::Data& mesh = renderer->mesh()->data();
        const auto& materials = renderer->materials();
        // Materials and submeshes belong together by index, so the shorter list sets the limit.
        // One mesh can mix water with other surfaces, and only the water parts are sampled.
        for (std::size_t i = 0; i < std::min(materials.size(), mesh.submeshes.size()); ++i) {
            if (materials[i] && eng::containsCaseless(materials[i]->shaderName(), "RealisticWater"))
                SampleTriangles(renderer->object(), mesh, i, points);
        }
    }
    return points;
}

/// Finds the position from which the camera sees most of the water.
class ShoreSearch {
public:
    // Shore is where the hero will stand and Focus the water point it will face.
    struct View {
        glm::vec3 Shore{0}, Focus{0};
        float Score = 0; ///< lower is better
    };

    // Only references are kept, so the state and the water points must outlive the search.
    ShoreSearch(const BattleState& state, const std::vector<glm::vec3>& water)
        : _state(state), _water(water) {}

    /// The walkable samples, then the highest visible floor under each point of a grid over the map.
    std::vector<glm::vec3> Candidates() const {
        constexpr int kGridSide = 8;
        const ArenaLayout& arena = *_state.Arena;
        // Stays 1.5 m inside the map's edges: bounds of -20 and 20 give eight values from -18.5 to
        // 18.5. On a very narrow map the upper end is still 1 m beyond the lower one, so the range
        // can't turn round.
        const auto along = [](float min, float max, int step) {
            return eng::lerp(min + 1.5f, std::max(min + 2.5f, max - 1.5f),
                             static_cast<float>(step) / (kGridSide - 1));
        };
        std::vector<glm::vec3> candidates = arena.WalkableArenaSamples;
        // One counter covers both axes: cell 10 is step 1 along x and step 2 along z.
        for (int cell = 0; cell < kGridSide * kGridSide; ++cell) {
            const glm::vec3 above(along(arena.MapBoundMinX, arena.MapBoundMaxX, cell / kGridSide),
                                  arena.FloorY + 15,
                                  along(arena.MapBoundMinZ, arena.MapBoundMaxZ, cell % kGridSide));
            std::optional<glm::vec3> highest;
            // All hits are examined, since the ray may pass through things that don't count before
            // it meets a floor. A normal above 0.65 admits slopes of up to about 49 degrees. A
            // cell without such a floor adds no candidate.
            for (const eng::Hit& hit : eng::raycastAll({above, -eng::kUp}, 45)) {
                if (BlocksSight(hit) && hit.normal.y > 0.65f && (!highest || hit.point.y > highest->y))
                    highest = hit.point;
            }
            if (highest) candidates.push_back(*highest);
        }
        return candidates;
    }

    // Pairs each standing point with every second water point and keeps the lowest score. On a tie
    // the earlier pair stays, which favours the walkable samples at the front of the list. The
    // result is empty if Score rejects every pair.
    std::optional<View> Best(const std::vector<glm::vec3>& candidates) const {
        std::optional<View> best;
        for (const glm::vec3& shore : candidates) {
            for (std::size_t i = 0; i < _water.size(); i += 2) {
                const std::optional<float> score = Score(shore, _water[i]);
                if (score && (!best || *score < best->Score)) best = View{shore, _water[i], *score};
            }
        }
        return best;
    }

private:
    // Sight lines end this far above the surface, so they don't have to touch the water itself.
    // The same height is the least that a shore must rise above its focus.
    static constexpr glm::vec3 kAboveWater{0, 0.35f, 0};

    std::optional<float> Score(const glm::vec3& shore, const glm::vec3& focus) const {
        const float height = shore.y - focus.y;
        // Measured on the flat, as height is limited and scored separately. The lower bound of 8
        // also keeps the division below well defined.
        const float distance = glm::length(Flattened(focus - shore));
        if (height < kAboveWater.y || distance < 8 || distance > 140) return std::nullopt;

        const glm::vec3 forward = Flattened(focus - shore) / distance;
        // Predicts where the camera will hang once the hero stands here: 1.85 m up, 3.45 m back
        // and 0.58 m to the side. The search tests this point without moving the real camera.
        const glm::vec3 camera =
            shore + eng::kUp * 1.85f - forward * 3.45f + glm::cross(eng::kUp, forward) * 0.58f;
        const glm::vec3 chest = shore + eng::kUp * 1.15f;
        // The view must be free from the camera to the hero, for 2.4 m in front of the hero, and
        // from the camera to the focus. The first two tests sweep a sphere, so a narrow gap isn't
        // enough.
        if (IsBlocked(camera, chest, 0.2f) || IsBlocked(chest, chest + forward * 2.4f, 0.15f) ||
            IsBlocked(camera, focus + kAboveWater))
            return std::nullopt;

        int visible = 0;
        for (std::size_t i = 0; i < _water.size(); i += 3) {
            // A cosine above 0.64 means within about 50 degrees of the view's direction. This
            // cheap test comes first and spares the raycast for points outside it.
            const bool inView = glm::dot(FlatDirectionOr(_water[i] - shore, 1, eng::kZero), forward) > 0.64f;
            if (inView && !IsBlocked(camera, _water[i] + kAboveWater)) ++visible;
        }
        if (visible < 2) return std::nullopt;
        // At a distance of 30, a height of 3 and 10 visible points the score is 2 - 140 - 4.5 =
        // -142.5. One more visible point outweighs 28 m of distance, and height beyond 7 m earns
        // nothing.
        return 0.5f * std::abs(distance - 26) - 14 * static_cast<float>(visible) -
               1.5f * std::min(height, 7.0f);
    }

    bool IsBlocked(const glm::vec3& from, const glm::vec3& to, float radius = 0) const {
        const float length = glm::distance(from, to);
        // Points this close count as unobstructed, and the return keeps the direction below from
        // being divided by zero.
        if (length <= 0.1f) return false;
        const eng::Ray ray(from, (to - from) / length);
        // Every hit along the way is checked, not just the nearest, because something that is seen
        // through may lie in front of a wall.
        return std::ranges::any_of(radius > 0.01f ? eng::sphereCastAll(ray, radius, length)
                                                  : eng::raycastAll(ray, length),
                                   [this](const eng::Hit& hit) { return BlocksSight(hit); });
    }

    /// Only scenery that is drawn does.
    bool BlocksSight(const eng::Hit& hit) const {
        constexpr std::array<std::string_view, 8> kSeenThrough{
            "airwall", "air_wall", "safetyfloor", "water", "sky", "cloud", "bot", "supplypickup"};
        if (!hit.collider || hit.collider->kind() == eng::ColliderKind::Character) return false;
        const eng::Object& object = hit.collider->object();
        const auto isInName = [&](std::string_view word) { return NameContains(object.name(), word); };
        // The hero still stands at its old place during the search, so its own parts must not
        // spoil a view that crosses it.
        if (IsPartOf(object, _state.Body->PlayerGo) || std::ranges::any_of(kSeenThrough, isInName))
            return false;
        const eng::Ref<eng::MeshRenderer> renderer = object.get<eng::MeshRenderer>();
        return renderer && renderer->enabled();
    }

    const BattleState& _state;
    const std::vector<glm::vec3>& _water;
};

std::string PointText(const glm::vec3& point) {
    return eng::format("({0:F2}, {1:F2}, {2:F2})", point.x, point.y, point.z);
}

} // namespace

void StagePlayerInClearOpenLaneForVfxShowcase(LumivexBattleController& battle, Occupation occupation,
                                              int weaponSlot, float pitchDeg) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    // The occupation has to be in place before the stats are configured and the defaults applied.
    // The weapon slot is chosen last, from the loadout that results.
    stage.State.Setup->SelectedOccupation = occupation;
    battle.Match().Hero().ConfigurePlayerStats();
    battle.ApplyOccupationDefaults(occupation);
    battle.Weapons().Slots().SwitchToWeaponSlot(weaponSlot, true);

    HeroMotion& motion = *stage.State.Motion;
    // Fall and blast state from before the staging would otherwise carry on at the new place.
    motion.BlastFallGraceTimer = motion.BlastLaunchAirTimer = motion.VerticalVel = 0;
    stage.ForgetRecentBlasts();
    stage.PlaceOnOpenGround(24);
    stage.State.Aim->Pitch = pitchDeg;
    // Has to follow the placement, because it clears the area around the hero's new position and
    // view.
    DebugClearBehindCameraBotsForVerification(battle);
    stage.SettleCamera();
}

// Moves the hero and clears the view, but keeps occupation, weapon and pitch as they are.
void DebugRelocatePlayerToOpenPlazaForVerification(LumivexBattleController& battle) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    stage.PlaceOnOpenGround(12);
    DebugClearBehindCameraBotsForVerification(battle);
}

void DebugClearBehindCameraBotsForVerification(LumivexBattleController& battle) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    const glm::vec3 hero = stage.Hero().position();
    const float yaw = stage.State.Aim->Yaw;
    const glm::vec3 forward = eng::forwardOfYaw(yaw);
    for (const BotActor& actor : *stage.State.Actors) {
        if (!actor.Root) continue;
        const glm::vec3 offset = actor.Root->position() - hero;
        // Reaches about 7.5 m, but only for actors less than 1.6 m ahead. One standing 7 m to the
        // side is moved, while one 7 m straight ahead stays.
        const bool besideCamera = SquaredLength(offset) < 56 && glm::dot(offset, forward) < 1.6f;
        // The new place is 9 m ahead plus 4.2 m at 38 degrees to the team's side, which makes
        // about 12.3 m ahead and 2.6 m aside. Dead actors are moved too, as only a missing model
        // excludes them.
        if (SquaredLength(offset) < kCrowdingSquaredDistance || besideCamera)
            actor.Root->setPosition(stage.Ground(hero + forward * 9.0f + SideOf(actor, yaw, 38) * 4.2f));
    }
    MoveLootAside(stage, 6.8f, -12);
    stage.SettleCamera();
}

void DebugTurnYawForVerification(LumivexBattleController& battle, float deltaYawDeg, float pitchDeg) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    stage.State.Aim->Pitch = pitchDeg;
    // Worked out before Face and written back after it, so the body keeps its angle to the view
    // whatever Face does to it. A view at 30 and a body at 10, turned by 90, end at 120 and 100.
    const float bodyYaw = stage.State.Motion->CharacterBodyYaw + deltaYawDeg;
    stage.Face(stage.State.Aim->Yaw + deltaYawDeg);
    stage.State.Motion->CharacterBodyYaw = bodyYaw;
    stage.SettleCamera();
}

// Advances the camera by a single 0.05 s update instead of settling it, and doesn't require a
// hero.
void DebugSetAimPitchForVerification(LumivexBattleController& battle, float pitchDeg) {
    BattleStage stage(battle);
    stage.State.Aim->Pitch = pitchDeg;
    stage.UpdateCamera(0.05f);
}

void DebugStageSkyVistaForVerification(LumivexBattleController& battle, float pitchUpDeg) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    const ArenaLayout& arena = *stage.State.Arena;
    stage.State.Aim->Pitch = VistaPitch(arena, pitchUpDeg);

    // Starts from 62 percent of the way between the blue base and the capture centre, moved to
    // ground that can be walked on.
    glm::vec3 vantage =
        FindNearestWalkablePoint(stage.State, eng::lerp(arena.BlueBasePos, arena.CaptureCenter, 0.62f));
    const float top = std::max(arena.BlueBasePos.y, arena.CaptureCenter.y) + 18;
    // Looks for a solid floor from 18 m above the higher of the two points, down to 45 m below
    // that start. If none is found, the walkable point keeps its own height.
    vantage.y = SolidFloorBelow({vantage.x, top, vantage.z}, 45).value_or(vantage.y);
    const float yaw = VistaYaw(stage, vantage + eng::kUp * 1.4f);
    stage.StandHeroAt(vantage);
    stage.Face(yaw);

    for (const BotActor& actor : *stage.State.Actors) {
        if (!actor.Root) continue;
        const glm::vec3 offset = actor.Root->position() - vantage;
        // Also catches actors at any distance behind or beside the view, not only the close ones.
        // The new place is about 7.8 m ahead and 7 m aside, so it passes both tests itself.
        if (SquaredLength(offset) < kCrowdingSquaredDistance ||
            glm::dot(offset, eng::forwardOfYaw(yaw)) < 4.5f)
            actor.Root->setPosition(vantage + SideOf(actor, yaw, 42) * 10.5f);
    }
    MoveLootAside(stage, 7.5f, 14);
    stage.SettleCamera();
}

// Returns true only when a view was found and taken. Without a battle root, water or a free line
// of sight it returns false and leaves the hero where it was.
bool DebugFrameWaterSurfaceForVerification(LumivexBattleController& battle) {
    BattleStage stage(battle);
    if (!stage.HasHero() || !stage.State.Match->BattleRoot) return false;
    const std::vector<glm::vec3> water = WaterPoints(*stage.State.Match->BattleRoot);
    if (water.empty()) return false;

    // The search looks through the hero, so its controller can stay switched on.
    const ShoreSearch search(stage.State, water);
    const std::vector<glm::vec3> candidates = search.Candidates();
    const std::optional<ShoreSearch::View> view = search.Best(candidates);
    if (!view) {
        eng::logWarning(
            "[V37-WARN] Water camera found 0 unobstructed vantages across {0} candidates x {1} water points!",
            candidates.size(), water.size());
        return false;
    }
    eng::logInfo("[V37-PASS] Water camera framed: shore={0}, focus={1}, score={2:.1f}",
                 PointText(view->Shore), PointText(view->Focus), view->Score);
    // Position and facing come first, because the clearing below moves bots relative to both.
    stage.StandHeroAt(view->Shore);
    stage.FaceToward(view->Focus, 0.1f);
    stage.State.Aim->Pitch = 22;
    DebugClearBehindCameraBotsForVerification(battle);
    stage.SettleCamera();
    return true;
}

void DebugSpawnAdjacentPcVfxForVerification(LumivexBattleController& battle, std::string_view vfxPath,
                                            const glm::vec3& localOffset, float scale, float stepSec) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    // The offset is in the hero's own space, so the effect keeps its place beside the hero
    // whichever way the hero faces.
    battle.Effects().Fx().SpawnAuthenticPcVfx(vfxPath, stage.Hero().pointToWorld(localOffset),
                                              {.Scale = scale});
    // Runs the battle on for stepSec, so the effect has had time to develop when the camera
    // settles.
    StepPreviewFrame(battle, stepSec);
    stage.SettleCamera();
}

void DebugTriggerOutOfBoundsForVerification(LumivexBattleController& battle) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    BattleState& state = stage.State;
    state.Probes->BypassPerimeterForDebugTest = true;
    // The bypass covers the move and the single step below; the guard switches it off again on
    // return.
    const ScopeExit restore([&] { state.Probes->BypassPerimeterForDebugTest = false; });
    // Lands 5.5 m outside the map's edge and 2.5 m below the kill plane, so one hero step is
    // enough for the ordinary rules to meet both conditions.
    stage.MoveHero({state.Arena->MapBoundMaxX + 5.5f, state.Arena->KillPlaneY - 2.5f, 0});
    stage.Step(Stepped::Hero, 0.016f);
}

void DebugHoldJumpWingFlightForVerification(LumivexBattleController& battle, bool hold) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    BattleState& state = stage.State;
    WingState& wing = state.Motion->Wing;
    state.Input->JumpHeld = state.Input->WingGlideHeld = hold;
    wing.IsWingFlying = wing.IsGliding = hold;
    // Releasing skips this part, so the hero isn't lifted again and falls from wherever the flight
    // has brought it.
    if (hold) {
        state.Motion->RollTimer = 0;
        state.Motion->AirborneGraceTimer = 0.3f;
        state.Motion->VerticalVel = 2.6f;
        wing.WingEnergy = 0.78f * wing.WingMaxEnergy;
        stage.LiftHero(4.2f);
        if (state.Body->PlayerWingFlap) state.Body->PlayerWingFlap->IsGlidingOrAirborne = true;
    }
    // Runs in both cases, so the hero rules take up a release as promptly as a hold.
    stage.Step(Stepped::Hero, 0.05f);
    stage.UpdateCamera(0.05f);
}

// Starts a flight with just 6 units of energy and holds the glide control for 1.3 s. It returns
// nothing; the outcome is left in the wing state for the caller to read.
void DebugSimulateWingAirDrainNoMidairRecoveryForVerification(LumivexBattleController& battle) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    // Flight needs a wing, so one is equipped if the hero has none. A wing already worn is kept.
    if (EquippedWingMeshId().empty())
        battle.Showroom().Stage().ApplyEquippedWingImmediate("mesh/item/wing_01/wing_01", true, true);
    stage.LiftHero(5.5f);
    BattleState& state = stage.State;
    WingState& wing = state.Motion->Wing;
    wing.WingEnergy = 6;
    wing.WingCooldownRemaining = 0;
    wing.IsWingFlying = wing.WingButtonLatched = true;
    wing.WingExhaustedUntilLanded = false;
    state.Loadout->ActiveWeaponSlot = 0;
    state.Aim->RecoilPitch = 0;

    state.Input->WingGlideHeld = true;
    stage.Repeat(65, {{Stepped::Hero, 0.02f}});
    // Let go afterwards, so that frames stepped later don't go on gliding.
    state.Input->WingGlideHeld = false;
}

void DebugStageMidairJumpForVerification(LumivexBattleController& battle) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    BattleState& state = stage.State;
    state.Motion->Wing.IsWingFlying = state.Motion->Wing.IsGliding = false;
    // A held or queued flight control would turn the jump below into wing flight.
    state.Input->WingGlideHeld = state.Input->WingFlightQueued = state.Input->JumpHeld = false;
    state.Motion->VerticalVel = 0;
    // The jump has to start from the ground, as the hero may still be in the air from an earlier
    // staging.
    stage.StandHeroAt(stage.GroundAt({}));
    state.Aim->Pitch = 26;

    // The jump is only queued here, and the hero's own step carries it out. The 18 steps then run
    // for 0.36 s, and whatever pose the hero has reached is the one that is framed.
    state.Input->JumpQueued = true;
    stage.Repeat(18, {{Stepped::Hero, 0.02f}, {Stepped::HeroAnimator, 0.02f}});
    DebugClearBehindCameraBotsForVerification(battle);
    stage.SettleCamera();
}

} // namespace lumivex
