#pragma once

namespace eng {
class Object;
}

namespace lumivex {

struct BattleState;
struct BotActor;
class ActorFactory;
class Deployables;
class EffectsFacade;

/// The two class skills of each bot: versions of the player's skills without levels.
class BotSkills {
public:
    BotSkills(BattleState& state, EffectsFacade& effects, ActorFactory& factory, Deployables& placed)
        : _state(state), _effects(effects), _factory(factory), _placed(placed) {}

    /// Any slot but 0 is the second skill. The target may be none. The caller keeps the cooldowns.
    void CastBotClassSkill(BotActor& bot, int slotIdx, const eng::Object* target);

private:
    void CastGroupHeal(BotActor& bot);
    void CastShockwave(BotActor& bot);
    void PushHero(const BotActor& bot);
    void CastHealingBottle(BotActor& bot);
    void CastStealth(BotActor& bot);
    void CastTrap(BotActor& bot);
    void CastDash(BotActor& bot, const eng::Object* target);
    void CastConduction(BotActor& bot);
    bool CanHealHero(const BotActor& bot, float radius) const;

    BattleState& _state;
    EffectsFacade& _effects;
    ActorFactory& _factory;
    Deployables& _placed;
};

} // namespace lumivex
