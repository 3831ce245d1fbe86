#pragma once

namespace lumivex {

class ActorDamage;
class AreaSkills;
struct BattleState;
struct BotActor;
class EffectsFacade;
class HeroBuffs;

/// Skills and equipment that act without a button while the hero lives.
class PassiveEffects {
public:
    PassiveEffects(BattleState& state, EffectsFacade& effects, HeroBuffs& buffs, ActorDamage& damage,
                   AreaSkills& area)
        : _state(state), _effects(effects), _buffs(buffs), _damage(damage), _area(area) {}

    /// Tenacity, the release of stored damage and the regeneration from card gems.
    void UpdateClassPassives(float dt);
    /// Poisons enemies in touch range while overdrive runs.
    void UpdateOverreactionContact(float dt);
    /// Runs the equipped boss skill at low health. Returns its factor on the move speed.
    float UpdateBossSkill(float dt);

private:
    void TickTenacity(float dt);
    void ReleaseTransferDamage();
    void TickCardRegeneration(float dt);
    void PlayClawSwipe();
    void Infect(BotActor& enemy);
    void TickBurningAura(int level, float dt);
    void TickRegenerationField(int level, float dt);
    void RaiseBarrier(int level);
    bool IsEnemyWithin(const BotActor& actor, float range) const;

    BattleState& _state;
    EffectsFacade& _effects;
    HeroBuffs& _buffs;
    ActorDamage& _damage;
    AreaSkills& _area;
    bool _bioClawComboToggle = false;
};

} // namespace lumivex
