#pragma once

#include "battle/state/damage_credit.h"
#include "content/teams.h"
#include "engine/object.h"

#include <span>
#include <string>
#include <vector>

namespace lumivex {

struct BattleState;
struct BotActor;
class Blasts;
class CombatFacade;
class Deployables;
class EffectsFacade;
class ProjectileModels;

inline constexpr float kMinArrowBlastRadius = 5;

/// Where an arrow has struck.
struct ArrowContact {
    glm::vec3 HitPos{0}, HitNormal{0}, FlightDir{0};
    eng::Object* StuckTarget = nullptr; ///< what the arrow rides on; none for the scenery
};

/// What a stuck arrow is, and what it does when its fuse ends.
struct ArrowCharge {
    bool IsBolt = false;
    bool IsNonExplosiveDecor = false;
    float BlastDamage = 0, BlastRadius = 0;
    float CritChance = 0, CritMult = 1;
    float LifestealRatio = 0;
    int SmokeArrowSkillLv = 0;
    BattleTeam OwnerTeam = BattleTeam::Opponents;
    bool IsFromLocalPlayer = false;
    DamageCredit Credit;
    bool IsReplica = false; ///< see `ProjectileLaunch`
    std::string KillIconPath;
    std::string ProjectileMeshPath; ///< empty takes the plain arrow or bolt
    std::string WeaponModelKey;
};

struct EmbeddedArrowVisual : ArrowCharge {
    explicit EmbeddedArrowVisual(ArrowCharge charge) : ArrowCharge(std::move(charge)) {}

    eng::Ref<eng::Object> Go;
    float Life = 0, MaxFuse = 0;
    eng::Ref<eng::Object> StuckTarget;
    glm::vec3 StuckLocalPos{0};
    glm::quat StuckLocalRot = eng::kIdentity;
    eng::Ref<eng::Object> FuseSpark;
    float BlinkPhase = 0;

    /// The local player can set it off before its fuse ends.
    bool IsRemoteOrdnance() const { return IsFromLocalPlayer && !IsBolt && !IsNonExplosiveDecor; }
};

/// Arrows and bolts that stick in the scenery or in somebody, until they explode or vanish.
class StuckArrows {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        CombatFacade& Combat;
        Blasts& Blast;
        Deployables& Placed;
        ProjectileModels& Models;
    };
    StuckArrows(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// A life of 0.1 s or less takes the usual fuse. Beyond 46 arrows, the oldest is removed without
    /// exploding.
    void SpawnEmbeddedSurfaceArrow(const ArrowContact& contact, ArrowCharge charge,
                                   float customDecorLife = 0);
    /// Moves the arrows with their targets and burns their fuses.
    void Update(float dt);

    /// What a guardian's smoke arrow leaves.
    void ShowSmoke(const glm::vec3& center, int skillLevel);

    /// Explodes the copy of an arrow of that actor's at the place that his client tells. False if none
    /// sticks.
    bool DetonateCopy(const BotActor& shooter, const glm::vec3& pos);
    int CountRemoteOrdnance() const;
    void DetonateRemoteOrdnance();

    /// The oldest first.
    std::span<const EmbeddedArrowVisual> Active() const { return _embeddedArrows; }
    void ResetForMatch() { _embeddedArrows.clear(); }

private:
    void BuildObject(EmbeddedArrowVisual& arrow, const ArrowContact& contact) const;
    void LightFuse(EmbeddedArrowVisual& arrow, const ArrowContact& contact) const;
    void Blink(EmbeddedArrowVisual& arrow, float dt) const;
    /// Takes the arrow out of the list, and detonates it unless it is a decoration.
    void End(std::size_t index);
    void DetonateEmbeddedArrow(const EmbeddedArrowVisual& arrow);
    void HurtActors(const EmbeddedArrowVisual& arrow, const glm::vec3& center, float radius);

    BattleState& _state;
    Dependencies _uses;
    std::vector<EmbeddedArrowVisual> _embeddedArrows;
};

} // namespace lumivex
