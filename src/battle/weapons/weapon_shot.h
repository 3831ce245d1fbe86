#pragma once

#include "content/weapon_class.h"
#include "engine/space.h"

#include <functional>
#include <memory>
#include <string_view>

namespace lumivex {

struct BattleState;
struct BotActor;
struct PlacedDeployable;

inline bool IsMeleeClass(WeaponClass weapon) { return TraitsOf(weapon).IsMelee; }
inline bool IsExplosiveClass(WeaponClass weapon) { return TraitsOf(weapon).IsExplosive; }

/// Blasts are never smaller than this: a radius below 4.5 counts as 5.
constexpr float UsableSplashRadius(float radius) { return radius >= 4.5f ? radius : 5; }

/// What a pellet, blow or projectile deals before it is rolled.
struct WeaponDamage {
    int Nominal = 0;
    float CritChance = 0;
    float CritMultiplier = 1;
};

/// One shot, swing or throw of the active weapon.
struct WeaponShot {
    lumivex::WeaponClass WeaponClass = lumivex::WeaponClass::Smg;
    float Rate = 0; ///< shots per second, with all bonuses
    WeaponDamage Damage;
    float SplashBonus = 0;
    glm::vec3 Muzzle{0};
    eng::Ray AimRay; ///< through the crosshair; it starts at the camera

    /// From the muzzle towards the target; along the aim ray when the target is too close for that.
    glm::vec3 DirectionTo(const glm::vec3& target) const;
};

/// Whether the local hero's weapons can hurt the actor.
bool IsWeaponTarget(const BotActor& actor);
/// The ray through the centre of the view, or the fallback without a camera.
eng::Ray ViewCenterRay(const BattleState& state, const eng::Ray& fallback);
/// 0 without a camera.
float CameraDistanceToHero(const BattleState& state);

/// Calls `visit` for each destructible deployable of the opponents, the newest first. It may destroy them.
void ForEachEnemyDeployable(const BattleState& state,
                            const std::function<void(const std::shared_ptr<PlacedDeployable>&)>& visit);

} // namespace lumivex
