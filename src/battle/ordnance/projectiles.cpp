#include "battle/ordnance/projectiles.h"

#include "battle/arena/combat_rays.h"
#include "battle/arena/hit_shapes.h"
#include "battle/ordnance/arrow_impacts.h"
#include "battle/ordnance/explosions.h"
#include "battle/ordnance/hit_rules.h"
#include "battle/ordnance/projectile_models.h"
#include "battle/ordnance/stuck_arrows.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/touch_input.h"
#include "content/catalogs/weapon_classes.h"
#include "content/thrown_items.h"
#include "engine/clock.h"
#include "engine/geometry.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/room_actions.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace lumivex {

using Target = ProjectileHit::Target;

namespace {

/// Shorter segments are tested against actors only.
constexpr float kMinWorldSegment = 0.01f;
constexpr float kMinActorSegment = 0.001f;

bool IsPlayerShell(const ProjectileLaunch& projectile) {
    return projectile.IsFromLocalPlayer && projectile.Kind == ExplosionKind::LauncherShell;
}

/// The shells of players lie until they are detonated.
bool IsCopyOfPlayerShell(const ProjectileLaunch& projectile) {
    const auto shooter = projectile.OwnerBot.lock();
    return projectile.IsReplica && projectile.Kind == ExplosionKind::LauncherShell && shooter &&
           shooter->IsRemoteOnlinePlayer;
}

bool Bounces(const ActiveProjectile& projectile, const ProjectileHit& hit) {
    if (projectile.DestroyOnHit || projectile.Life <= 0) return false;
    const bool hitTarget = hit.What == Target::Actor || hit.What == Target::Deployable;
    return projectile.Kind != ExplosionKind::LauncherShell || !hitTarget;
}

/// Only the client that has launched the original knows whom it hits. Here he may stand elsewhere.
bool FliesThroughBodies(const ActiveProjectile& projectile) {
    return projectile.AwaitsBlast && !IsArrowKind(projectile.Kind) &&
           (projectile.DestroyOnHit || projectile.Kind == ExplosionKind::LauncherShell);
}

void Bounce(ActiveProjectile& projectile, const ProjectileHit& hit) {
    // It drops at the feet of whom it strikes, where its blast still reaches him.
    constexpr float kRestitution = 0.42f, kRestitutionOfBody = 0.1f;
    const bool hitScene = hit.What == Target::Scene;
    const glm::vec3& normal = hit.Normal;
    glm::vec3 velocity =
        glm::reflect(projectile.Velocity, normal) * (hitScene ? kRestitution : kRestitutionOfBody);
    // What lands on a floor always hops once.
    if (projectile.BounceCount == 0 && velocity.y < 1.3f && normal.y > 0.5f) velocity.y = 1.6f;
    if (projectile.Kind == ExplosionKind::Grenade && normal.y > 0.35f)
        projectile.Life = std::min(projectile.Life, 0.4f);

    ++projectile.BounceCount;
    projectile.Settled = hitScene && (projectile.BounceCount >= 3 || glm::length(velocity) < 1.35f);
    projectile.Velocity = projectile.Settled ? eng::kZero : velocity;
    if (projectile.Settled) projectile.Gravity = 0;
    projectile.Pos = hit.Point + normal * 0.08f;
    if (projectile.Go) projectile.Go->setPosition(projectile.Pos);
}

void MoveObject(const ActiveProjectile& projectile, float dt) {
    eng::Object* object = projectile.Go;
    if (!object) return;
    if (projectile.Kind == ExplosionKind::Grenade) {
        object->setPosition(projectile.Pos);
        object->turn((projectile.TumblesLikePetalGrenade ? glm::vec3(95, 320, 0) : glm::vec3(340, 130, 0)) *
                     dt);
    } else if (eng::lengthSquared(projectile.Velocity) > 0.1f) {
        object->setPositionAndRotation(projectile.Pos, eng::lookRotation(projectile.Velocity));
    } else {
        object->setPosition(projectile.Pos);
    }
}

/// For previews, in which the engine steps no animator. The tracer step advances the effects.
void StepAnimatorsByHand(const eng::Object* object, float dt) {
    if (!object) return;
    for (const auto& animator : object->getAllInSubtree<PdeSkeletonAnimator>()) animator->StepAnimation(dt);
}

} // namespace

void Projectiles::SpawnProjectile(ProjectileLaunch launch) {
    ShowToOthers(launch);
    ActiveProjectile projectile(std::move(launch));
    projectile.Go = _models.BuildFlyingObject(projectile);
    projectile.SpawnTime = eng::gameTime();
    projectile.Life = 3.8f;
    if (IsPlayerShell(projectile) || IsCopyOfPlayerShell(projectile)) {
        projectile.Life = 8;
        projectile.DestroyOnHit = false;
    } else if (projectile.Kind == ExplosionKind::Grenade &&
               ThrownItemOf(projectile.ModelText()).OpensPetals) {
        projectile.Life = 2.45f;
        projectile.DestroyOnHit = false;
        projectile.TumblesLikePetalGrenade = IsMechanicalPetalGrenadeModel(projectile.WeaponModelKey);
    }
    if (projectile.IsFromLocalPlayer && projectile.Kind == ExplosionKind::Bow)
        projectile.SmokeArrowSkillLv = _nextBowArrowSmokeSkillLv;
    _nextBowArrowSmokeSkillLv = 0;
    _projectiles.push_back(std::move(projectile));
}

void Projectiles::ShowToOthers(const ProjectileLaunch& launch) const {
    const auto shooter = ShooterToTell(_state, launch.OwnerBot, launch.IsFromLocalPlayer);
    if (launch.IsReplica || !shooter) return;
    _state.Outside->Room->SendRoomWorldActionVfx(LaunchAction{.BotId = *shooter,
                                                              .WeaponSlot = _state.Loadout->ActiveWeaponSlot,
                                                              .Model = launch.WeaponModelKey,
                                                              .Start = launch.Start,
                                                              .Velocity = launch.Velocity,
                                                              .Explosion = static_cast<int>(launch.Kind),
                                                              .Gravity = launch.Gravity,
                                                              .Radius = launch.SplashRadius,
                                                              .Poisons = launch.AppliesGasPoison});
}

bool Projectiles::ExplodeCopy(const BotActor& shooter, ExplosionKind kind, const glm::vec3& pos) {
    if (kind == ExplosionKind::Bow && _arrows.DetonateCopy(shooter, pos)) return true;
    std::optional<std::size_t> nearest;
    for (std::size_t i = 0; i < _projectiles.size(); ++i) {
        const ActiveProjectile& copy = _projectiles[i];
        if (!copy.AwaitsBlast || copy.Kind != kind || copy.OwnerBot.lock().get() != &shooter) continue;
        if (!nearest || glm::distance(copy.Pos, pos) < glm::distance(_projectiles[*nearest].Pos, pos))
            nearest = i;
    }
    if (!nearest) return false;
    End(*nearest, {.What = Target::Scene, .Point = pos});
    return kind != ExplosionKind::Bow || _arrows.DetonateCopy(shooter, pos);
}

void Projectiles::UpdateProjectiles(float dt) {
    if (std::exchange(_state.Input->DetonateQueued, false)) DetonateAllPlayerRemoteOrdinance();
    _arrows.Update(dt);

    if (!_projectiles.empty()) GatherActorBounds();
    for (std::size_t i = _projectiles.size(); i-- > 0;) {
        const std::optional<ProjectileHit> end = Fly(_projectiles[i], dt);
        if (!end) continue;
        End(i, *end);
        GatherActorBounds(); // A kill may have brought the next boss.
    }
    _state.Loadout->ActiveRemoteDetonatableCount = CountPlayerRemoteOrdinanceReady(0);

    if (eng::playing()) return;
    for (const EmbeddedArrowVisual& arrow : _arrows.Active()) StepAnimatorsByHand(arrow.Go, dt);
    for (const ActiveProjectile& projectile : _projectiles) StepAnimatorsByHand(projectile.Go, dt);
}

void Projectiles::GatherActorBounds() {
    // Head and outstretched arms stay within this of a body's middle.
    constexpr float kBodyReach = 1.6f, kBodyMiddle = 0.8f;
    _actorBounds.clear();
    for (BotActor& actor : *_state.Actors) {
        if (!actor.IsPresent()) continue;
        const float scale = std::max(actor.Root->localScale().y, 1.0f);
        _actorBounds.push_back({&actor, actor.Root->position() + eng::kUp * (kBodyMiddle * scale),
                                actor.IsBoss ? std::numeric_limits<float>::infinity() : kBodyReach * scale});
    }
}

std::optional<ProjectileHit> Projectiles::Fly(ActiveProjectile& projectile, float dt) {
    projectile.Life -= dt;
    projectile.Age += dt;
    if (!projectile.Settled) {
        projectile.Velocity.y += projectile.Gravity * dt;
        const glm::vec3 segment = projectile.Velocity * dt;
        if (std::optional<ProjectileHit> hit = FindHit(projectile, segment)) {
            if (Bounces(projectile, *hit)) {
                Bounce(projectile, *hit);
                return {};
            }
            if (!projectile.AwaitsBlast || IsArrowKind(projectile.Kind)) return hit;
            projectile.Settled = true;
            projectile.Pos = hit->Point;
            projectile.Life = std::min(projectile.Life, 0.0f);
            return {};
        }
        projectile.Pos += segment;
        MoveObject(projectile, dt);
    }
    if (projectile.Life > (projectile.AwaitsBlast ? -kMaxWaitForBlast : 0)) return {};
    return ProjectileHit{.Point = projectile.Pos};
}

std::optional<ProjectileHit> Projectiles::FindHit(ActiveProjectile& projectile,
                                                  const glm::vec3& segment) const {
    const float length = glm::length(segment);
    if (!(length > kMinActorSegment)) return {};
    const eng::Ray ray(projectile.Pos, segment / length);
    const std::optional<eng::Hit> wall =
        length > kMinWorldSegment ? RaycastCombatWorld(_state, ray, length) : std::nullopt;

    // Whoever stands in front of the wall is hit first, however far the projectile flies in one frame.
    std::optional<ProjectileHit> hit;
    if (!FliesThroughBodies(projectile))
        hit = FindBodyHit(projectile, ray, wall ? wall->distance : length, wall.has_value());
    if (hit) {
        hit->Normal = -ray.direction;
    } else if (wall) {
        // The exact point may lie behind the surface, from where a blast would reach whoever hides there.
        constexpr float kBeforeSurface = 0.05f;
        hit = {.What = Target::Scene,
               .Point = IsArrowKind(projectile.Kind) ? wall->point : ray.at(wall->distance - kBeforeSurface)};
        if (eng::lengthSquared(wall->normal) > 0.01f) hit->Normal = wall->normal;
    }
    if (hit) hit->FlightDir = ray.direction;
    return hit;
}

std::optional<ProjectileHit> Projectiles::FindBodyHit(ActiveProjectile& projectile, const eng::Ray& ray,
                                                      float length, bool endsAtWall) const {
    if (length > kMinWorldSegment) {
        if (projectile.OwnerTeam != BattleTeam::Local && _state.Vitals->PlayerAlive &&
            _state.Body->PlayerGo) {
            const BodyRay path{.Ray = ray, .MaxDist = length, .ExtraRadius = 0.06f};
            if (const auto hit = TryIntersectRayWithChibiSilhouette(path, {.Root = _state.Body->PlayerGo}))
                return ProjectileHit{.What = Target::Hero, .Point = hit->Point};
        }
        // The deployable test skips the start of its ray, which would leave a gap between two frames.
        constexpr float kSkippedStart = 0.2f;
        const float reach = kSkippedStart + length + (endsAtWall ? 0 : 0.12f);
        const eng::Ray fromBehind(ray.at(-kSkippedStart), ray.direction);
        if (auto hit = TryRaycastEnemyDeployable(_state, fromBehind, reach, projectile.OwnerTeam))
            return ProjectileHit{
                .What = Target::Deployable, .Point = hit->Point, .Deployable = std::move(hit->Deployable)};
    }

    std::optional<ProjectileHit> nearest;
    const glm::vec3 middle = ray.at(length / 2);
    BodyRay path{.Ray = ray, .MaxDist = length};
    for (const ActorBounds& bounds : _actorBounds) {
        const float reach = bounds.Radius + length / 2;
        if (eng::distanceSquared(middle, bounds.Center) > reach * reach) continue;
        BotActor& actor = *bounds.Actor;
        if (actor.Team == projectile.OwnerTeam) continue;
        path.ExtraRadius = actor.IsBoss ? 0.12f : 0.1f;
        const std::optional<BodyHit> hit = TryIntersectRayWithBotSilhouette(_state, path, actor);
        if (!hit || (nearest && hit->Distance >= path.MaxDist)) continue;
        path.MaxDist = hit->Distance;
        projectile.LastBossHitPartKind = actor.IsBoss ? hit->Part : BossPart::Body;
        nearest = {.What = Target::Actor, .Point = hit->Point, .Actor = &actor};
    }
    return nearest;
}

void Projectiles::End(std::size_t index, const ProjectileHit& hit) {
    const ActiveProjectile projectile = std::move(_projectiles[index]);
    _projectiles.erase(_projectiles.begin() + static_cast<std::ptrdiff_t>(index));
    eng::destroy(projectile.Go);
    if (!IsArrowKind(projectile.Kind))
        _explosions.ExplodeProjectileNow(projectile, hit.Point, hit.Actor);
    else if (hit.What != Target::Nothing)
        _impacts.Resolve(projectile, hit);
}

int Projectiles::CountPlayerRemoteOrdinanceReady(float minAgeSec) const {
    const double now = eng::gameTime();
    const auto shells = std::ranges::count_if(_projectiles, [&](const ActiveProjectile& projectile) {
        return IsPlayerShell(projectile) &&
               std::max<double>(projectile.Age, now - projectile.SpawnTime) >= minAgeSec;
    });
    return static_cast<int>(shells) + _arrows.CountRemoteOrdnance();
}

void Projectiles::DetonateAllPlayerRemoteOrdinance() {
    for (std::size_t i = _projectiles.size(); i-- > 0;) {
        if (IsPlayerShell(_projectiles[i])) End(i, {.Point = _projectiles[i].Pos});
    }
    _arrows.DetonateRemoteOrdnance();
}

void Projectiles::QueueDetonateAllRemoteOrdinance() { _state.Input->DetonateQueued = true; }

void Projectiles::Clear() {
    for (const ActiveProjectile& projectile : _projectiles) eng::destroy(projectile.Go);
    _projectiles.clear();
}

} // namespace lumivex
