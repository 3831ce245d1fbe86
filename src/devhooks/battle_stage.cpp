/*
 * Arranges a running battle by hand and moves it on in measured steps. The placing methods write
 * straight to the shared battle state, often in several spots that must agree, such as the aim,
 * the body and the object of the hero. `Step` and `Repeat` then advance chosen systems by a given
 * time while the others get no update. The free functions at the end do the geometry and place
 * actors.
 */
#include "devhooks/battle_stage.h"

#include "battle/arena/combat_rays.h"
#include "battle/bots/bot_frame.h"
#include "battle/bots/bots_facade.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/siphon_beams.h"
#include "battle/effects/wave_rings.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/objectives.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/player/player_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/view/battle_camera.h"
#include "battle/view/view_facade.h"
#include "engine/mesh.h"
#include "engine/physics.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

// Ahead and right follow the hero's own axes, but up is always the world's.
glm::vec3 BattleStage::At(const HeroOffset& offset) const {
    const eng::Object& hero = Hero();
    return hero.position() + hero.forward() * offset.Ahead + hero.right() * offset.Right +
           eng::kUp * offset.Up;
}

glm::vec3 BattleStage::Ground(const glm::vec3& point, float maxStepUp) const {
    return SnapGroundLocal(State, point, State.Arena->FloorY, maxStepUp);
}

float BattleStage::ClearDistance(const eng::Ray& ray, float length) const {
    const std::optional<eng::Hit> hit = RaycastCombatWorld(State, ray, length);
    return hit ? hit->distance : length;
}

// Tries twelve directions, 30 degrees apart. Of equally long lanes the first wins, so yaw 0 is the
// answer in a fully open place. There is none if every direction is blocked at once.
std::optional<float> BattleStage::OpenLaneYaw(const glm::vec3& eye, float length) const {
    std::optional<float> best;
    float longest = 0;
    for (int degrees = 0; degrees < 360; degrees += 30) {
        const auto yaw = static_cast<float>(degrees);
        const float clear = ClearDistance({eye, eng::forwardOfYaw(yaw)}, length);
        if (clear <= longest) continue;
        longest = clear;
        best = yaw;
    }
    return best;
}

// An enemy without a `Root` gives null, so callers can use `Root` once they have checked the
// result.
BotActor* BattleStage::FirstEnemy() const {
    BotActor* enemy =
        FirstActor([](const BotActor& actor) { return actor.Alive && !actor.IsAlly() && !actor.IsBoss; });
    return enemy && enemy->Root ? enemy : nullptr;
}

BotActor* BattleStage::FirstActor(const std::function<bool(const BotActor&)>& matches) const {
    for (BotActor& actor : *State.Actors) {
        if (matches(actor)) return &actor;
    }
    return nullptr;
}

void BattleStage::MoveHero(const glm::vec3& position) { Teleport(Hero(), State.Body->PlayerCc, position); }

// Teleports to just below the target and covers the rest with the controller's own move. A height
// of 2 is a jump of 1.99 and a move of 0.01; without a controller, the hero stays at 1.99.
void BattleStage::LiftHero(float height) {
    constexpr float kLastStretch = 0.01f;
    MoveHero(At({.Up = height - kLastStretch}));
    if (State.Body->PlayerCc) State.Body->PlayerCc->move(eng::kUp * kLastStretch);
}

void BattleStage::StandHeroAt(const glm::vec3& position) {
    MoveHero(position);
    // Set at once, so that the smoothing doesn't start from the hero's old height.
    State.Aim->SmoothedCamPivotY = position.y;
}

void BattleStage::Face(float yaw) {
    State.Aim->Yaw = State.Motion->CharacterBodyYaw = yaw;
    Hero().setRotation(eng::euler(0, yaw, 0));
}

// Height is ignored, and the limit is a squared distance: 0.25 means half a unit. Nearer points
// give no reliable direction, so the aim's yaw is kept and applied to the body too.
void BattleStage::FaceToward(const glm::vec3& point, float minSquaredDistance) {
    const glm::vec3 offset = Flattened(point - Hero().position());
    Face(SquaredLength(offset) > minSquaredDistance ? eng::yawOf(offset) : State.Aim->Yaw);
}

// Starts 70 percent of the way from the blue base to the capture centre, then moves to walkable
// ground. Lanes are measured 1.1 above it, so that low bumps don't block them.
void BattleStage::PlaceOnOpenGround(float laneLength) {
    const glm::vec3 target = eng::lerp(State.Arena->BlueBasePos, State.Arena->CaptureCenter, 0.7f);
    const glm::vec3 ground = Ground(FindNearestWalkablePoint(State, target));
    StandHeroAt(ground);
    Face(OpenLaneYaw(ground + eng::kUp * 1.1f, laneLength).value_or(State.Aim->Yaw));
}

void BattleStage::ForgetRecentBlasts() {
    State.Motion->RecentBlastStackCount = 0;
    State.Motion->RecentBlastStackTimer = 0;
}

void BattleStage::UpdateCamera(float dt) { Battle.View().Camera().UpdateCamera(dt); }

void BattleStage::Step(Stepped part, float dt) {
    switch (part) {
    case Stepped::Hero:
        Battle.Player().UpdatePlayer(dt);
        break;
    case Stepped::HeroAnimator:
        if (State.Body->PlayerAnimator) State.Body->PlayerAnimator->StepAnimation(dt);
        break;
    case Stepped::Bots:
        Battle.Bots().Frame().UpdateBots(dt);
        break;
    case Stepped::Projectiles:
        Battle.Ordnance().Flying().UpdateProjectiles(dt);
        break;
    case Stepped::Tracers:
        Battle.Effects().UpdateTracers(dt);
        break;
    case Stepped::SiphonBeams:
        Battle.Effects().Siphon().UpdateBloodSiphonBeams(dt);
        break;
    case Stepped::Deployables:
        Battle.Ordnance().Placed().UpdateDeployables(dt);
        break;
    case Stepped::WaveRings:
        Battle.Effects().Rings().UpdateHealingSoundWaves(dt);
        break;
    case Stepped::Objectives:
        Battle.Modes().Rules().UpdateModeObjectives(dt);
        break;
    }
}

// The steps are interleaved in the order of the list. 50 rounds of hero and bots at 0.02 seconds
// advance each by one second, and the bots react to the hero's newest position in each round.
void BattleStage::Repeat(int times, std::initializer_list<StepOf> steps) {
    for (int round = 0; round < times; ++round) {
        for (const StepOf& step : steps) Step(step.Part, step.Seconds);
    }
}

// `minLength` must be above 0, or a vertical or zero `v` would reach `normalize` with no length.
glm::vec3 FlatDirectionOr(const glm::vec3& v, float minLength, const glm::vec3& fallback) {
    const glm::vec3 flat = Flattened(v);
    return glm::length(flat) < minLength ? fallback : glm::normalize(flat);
}

float PitchAlong(const glm::vec3& direction, float maxSine) {
    return -glm::degrees(std::asin(std::clamp(direction.y, -maxSine, maxSine)));
}

std::optional<float> SolidFloorBelow(const glm::vec3& from, float length) {
    for (const eng::Hit& hit : eng::raycastAll({from, -eng::kUp}, length)) {
        // Skips surfaces steeper than about 57 degrees. The test of the kind is also what makes
        // the cast below valid.
        if (hit.normal.y < 0.55f || hit.collider->kind() != eng::ColliderKind::Mesh) continue;
        const eng::Mesh* mesh = static_cast<const eng::MeshCollider&>(*hit.collider).mesh();
        if (mesh && eng::endsWithCaseless(mesh->name(), "_SolidCol")) return hit.point.y;
    }
    return std::nullopt;
}

// The actor needs a `Root`. Its stored ground height changes along with its position, so the two
// agree.
void StandActorAt(BotActor& actor, const glm::vec3& position) {
    actor.Root->setPosition(position);
    actor.GroundBaseY = position.y;
    actor.HasGroundBaseY = true;
}

} // namespace lumivex
