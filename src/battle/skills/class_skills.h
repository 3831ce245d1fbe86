#pragma once

namespace lumivex {

struct BattleState;
class AreaSkills;
class Dash;
class Deployables;
class EffectsFacade;
class HeroBuffs;
class Scope;

/// What the active skills of the gunner, the assassin and the chemist do once `SkillCasting` has allowed the
/// cast. They start timers; the player's frame runs them down.
class ClassSkills {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        Scope& Sights;
        HeroBuffs& Buffs;
        Deployables& Placed;
        Dash& Spurt;
        AreaSkills& Area;
    };
    ClassSkills(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    void CastShield(int level);
    void CastSpeedBoost(int level);

    void CastStealth();
    void CastDash(int level);
    void CastTrap(int level);

    void CastConduction(int level);
    void CastOverreaction(int level);

private:
    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
