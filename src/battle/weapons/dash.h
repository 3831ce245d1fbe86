#pragma once

#include "engine/space.h"

#include <string_view>

namespace lumivex {

struct BattleState;
struct BotActor;
class ActorDamage;
class EffectsFacade;

/// The assassin's dash: a wind-up, a straight run that cuts through enemies, and a finishing slash. Each
/// enemy is hit once per dash. The player's frame counts the phases down and moves the hero.
class Dash {
public:
    struct Cleave {
        int Damage = 0;
        int PoisonLevel = 0;
    };

    Dash(BattleState& state, EffectsFacade& effects, ActorDamage& damage)
        : _state(state), _effects(effects), _damage(damage) {}

    /// Starts the wind-up along the view's yaw. The speed bonus after the dash lasts that long.
    void BeginWindup(float sprintSeconds, bool fromStealth);
    /// Ends the wind-up.
    void BeginSpurtLinearPierceDash(std::string_view activeSlotModelId);
    /// Hits the enemies near one piece of the path.
    void SweepSpurtPierceDamageAlongSegment(const glm::vec3& segA, const glm::vec3& segB);
    /// Runs once per dash: by itself at its end, or earlier when the player fires.
    void ExecuteSpurtPhase2FinisherSlash(bool autoAtDashEnd);

    Cleave ComputeSpurtCleaveDamage() const;

private:
    void ShowDashStart(std::string_view modelId);
    void PlayFinisherClip();
    bool IsInFinisher(const BotActor& actor, const eng::Ray& aimRay) const;
    void HitIfInSight(BotActor& enemy, float eyeHeight);
    void ApplySpurtPierceHitToEnemy(BotActor& enemy, const Cleave& cleave);

    BattleState& _state;
    EffectsFacade& _effects;
    ActorDamage& _damage;
};

} // namespace lumivex
