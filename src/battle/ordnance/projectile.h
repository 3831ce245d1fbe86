#pragma once

#include "battle/effects/explosion_kind.h"
#include "battle/state/actor_ref.h"
#include "battle/state/battle_field.h"
#include "battle/state/bot_actor.h"

#include <string>
#include <string_view>

namespace lumivex {

/// The mesh path that selects the built-in arrow instead of an archive model.
inline constexpr std::string_view kChibiArrowMesh = "lxlegends_chibi_arrow";

/// Everything that a launcher decides about a projectile.
struct ProjectileLaunch {
    ExplosionKind Kind = ExplosionKind::Grenade;
    glm::vec3 Start{0};
    glm::vec3 Velocity{0};
    float Gravity = 0; ///< negative pulls down
    float SplashRadius = 0;
    int Damage = 0;
    float CritChance = 0, CritMult = 1;
    BattleTeam OwnerTeam = BattleTeam::Opponents;
    std::string OwnerName;
    ActorRef OwnerBot; ///< gets the kills; empty for the local player's shot
    std::string KillIconPath;
    bool Explosive = false;
    std::string ProjectileMeshPath; ///< empty or missing gives a coloured shape
    bool AppliesGasPoison = false;
    float LifestealRatio = 0;
    bool IsFromLocalPlayer = false;
    std::string WeaponModelKey;
    /// A copy of what another client has launched, which reports the damage, so it changes nobody's health
    /// here.
    bool IsReplica = false;
    /// A copy that explodes when and where its original does, of which the other client tells.
    bool AwaitsBlast = false;

    /// Weapon key, "|" and mesh path in lower case: the text in which model markers are searched.
    std::string ModelText() const;
};

/// A projectile in flight or at rest. `Velocity` and `Gravity` are the current ones.
struct ActiveProjectile : ProjectileLaunch {
    explicit ActiveProjectile(ProjectileLaunch launch = {})
        : ProjectileLaunch(std::move(launch)), Pos(Start) {}

    eng::Ref<eng::Object> Go;
    glm::vec3 Pos;
    float Life = 0;
    float Age = 0;
    double SpawnTime = 0;     ///< game time
    bool DestroyOnHit = true; ///< false for what bounces
    bool TumblesLikePetalGrenade = false;
    int BounceCount = 0;
    bool Settled = false;
    BossPart LastBossHitPartKind = BossPart::Body;
    int SmokeArrowSkillLv = 0;
};

/// Where a projectile's path is cut short.
struct ProjectileHit {
    enum class Target { Nothing, Scene, Hero, Deployable, Actor };

    Target What = Target::Nothing; ///< nothing when its life has run out
    glm::vec3 Point{0};
    glm::vec3 Normal = eng::kUp;
    glm::vec3 FlightDir = eng::kForward;
    DeployablePtr Deployable;
    BotActor* Actor = nullptr;
};

/// How much longer a copy lasts than its original, in case the word of its explosion is late.
inline constexpr float kMaxWaitForBlast = 1;

/// The mesh of what the weapon shoots, else a plain one of that kind.
std::string ProjectileMeshOf(ExplosionKind kind, std::string_view weaponModelId);

/// The velocity that reaches the target in the time a straight shot at that speed would take. Targets beyond
/// 44 m are aimed at as if they were 44 m away.
glm::vec3 ComputeExactBallisticLaunchVelocity(const glm::vec3& launchPos, const glm::vec3& targetPt,
                                              float speed, float gravityY);

/// Arrows per bow volley.
constexpr int GetAuthenticArrowShowerCount(int skillLv) {
    return skillLv <= 1 ? 2 : skillLv <= 5 ? skillLv + 1 : 9;
}

} // namespace lumivex
