#pragma once

namespace lumivex {

struct BattleState;
struct BotActor;
class CombatFacade;
class EffectsFacade;

/// Counts down the buffs and conditions of actors, and shows or hides their overhead bars.
class ActorStatus {
public:
    ActorStatus(BattleState& state, EffectsFacade& effects, CombatFacade& combat)
        : _state(state), _effects(effects), _combat(combat) {}

    /// For dead actors too.
    void UpdateSpawnProtection(BotActor& actor, float dt);
    /// For a living actor with a model. Poison may kill it.
    void Update(BotActor& actor, float dt);

private:
    void UpdateBuffs(BotActor& actor, float dt);
    void UpdateMarks(BotActor& actor, float dt);
    void UpdatePoison(BotActor& actor, float dt);
    void SpreadPlague(const BotActor& carrier);
    void UpdateOverheadBar(const BotActor& actor) const;

    BattleState& _state;
    EffectsFacade& _effects;
    CombatFacade& _combat;
};

} // namespace lumivex
