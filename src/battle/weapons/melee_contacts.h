#pragma once

#include "battle/state/actor_ref.h"
#include "battle/weapons/weapon_shot.h"

namespace lumivex {

class ActorDamage;
class Vfx;

inline constexpr std::string_view kSawSmokeVfx = "vfx/vfx_knives_08_smoke.vfx.cache";

struct MeleeSwing {
    bool CanBackstab = false;
    float Range = 0;
    WeaponDamage Damage;
    int PoisonLevel = 0; ///< of the poison blade; 0 is none
};

/// Poisons a living actor as the assassin's blade does at that level.
void ApplyBladePoison(Vfx& vfx, BotActor& victim, int level);

/// A swing is a short window in which every enemy that comes into its arc is struck once.
class MeleeContacts {
public:
    MeleeContacts(BattleState& state, Vfx& vfx, ActorDamage& damage)
        : _state(state), _vfx(vfx), _damage(damage) {}

    /// Opens the window and strikes those who are in reach already.
    void OpenSwing(const MeleeSwing& swing);
    /// Strikes those who have come into reach since, and closes the window at its end.
    void Tick(float dt);
    void CancelSwing();

private:
    void EvaluateActiveMeleeSlashContacts(bool spawnWallSparks);
    bool IsInSwing(const BotActor& actor, const glm::vec3& facing, const eng::Ray& aimRay) const;
    void Strike(BotActor& victim, const glm::vec3& facing, const glm::vec3& strikePoint);

    BattleState& _state;
    Vfx& _vfx;
    ActorDamage& _damage;
    MeleeSwing _swing;
    float _activeMeleeSwingTimer = 0;
    ActorSet _activeMeleeHitBots;
};

} // namespace lumivex
