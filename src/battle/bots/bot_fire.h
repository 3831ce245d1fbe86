#pragma once

#include "battle/bots/bot_weapon.h"
#include "battle/state/battle_field.h"

#include <deque>

namespace lumivex {

struct BattleState;
struct BotActor;
struct BotShot;
struct BotStep;
class ActorFactory;
class BotShots;
class EffectsFacade;

/// Which weapon a bot holds, when it pulls the trigger and where it aims.
class BotFire {
public:
    BotFire(BattleState& state, EffectsFacade& effects, ActorFactory& factory, BotShots& shots)
        : _state(state), _effects(effects), _factory(factory), _shots(shots) {}

    /// What the bot holds now. The reference is valid until the next match.
    const BotWeapon& WeaponOf(const BotActor& bot);
    /// Switches between the bot's two weapons by its class and the target's distance.
    void ChooseWeapon(const BotStep& step);
    /// Runs the bursts of a bot in combat. True when it launched a projectile, which ends its frame.
    bool UpdateTrigger(const BotStep& step, const BotWeapon& weapon);

    void ResetForMatch() { _weapons.clear(); }

private:
    const BotWeapon& FindWeapon(const std::string& modelId);
    bool PrefersSecondary(const BotActor& bot, float distance);
    bool AdvanceBurst(const BotStep& step, const BotWeapon& weapon);
    void RollDamage(const BotActor& bot, BotShot& shot);
    void Aim(const BotStep& step, BotShot& shot);
    DeployablePtr FindDeployableTarget(const BotStep& step) const;

    BattleState& _state;
    EffectsFacade& _effects;
    ActorFactory& _factory;
    BotShots& _shots;
    std::deque<BotWeapon> _weapons;
};

} // namespace lumivex
