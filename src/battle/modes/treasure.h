#pragma once

#include "engine/object.h"

namespace lumivex {

struct BattleState;
struct BotActor;
class CombatFacade;
class EffectsFacade;
class TreasureCarry;

/// Treasure snatch: sides score by carrying the chest into their vault and by touching gold ingots.
class Treasure {
public:
    Treasure(BattleState& state, EffectsFacade& effects, TreasureCarry& carry, CombatFacade& combat)
        : _state(state), _effects(effects), _carry(carry), _combat(combat) {}

    void UpdateTreasureSnatchObjectives(float dt);
    /// The hero takes the chest, wherever it lies.
    void CompletePlayerEquipTreasure();
    /// The actor takes the chest from the ground.
    void GiveChestTo(BotActor& actor);
    void AnnounceDelivery(const BotActor& carrier);

private:
    void UpdateIngot(eng::Object& ingot, float dt);
    void UpdatePlayerCarrier();
    void UpdateBotCarrier(BotActor& carrier);
    void UpdateChestOnGround(eng::Object& chest, float dt);
    void FinishAtWinScore();

    BattleState& _state;
    EffectsFacade& _effects;
    TreasureCarry& _carry;
    CombatFacade& _combat;
};

} // namespace lumivex
