#pragma once

#include <string_view>

namespace lumivex {

struct BattleQuickItemDef;
struct BattleState;
class ActorsFacade;
class Conditions;
class Crosshair;
class EffectsFacade;
class Projectiles;

/// Medicines, foods, devices and tactical grenades in the three quick slots. `ItemCooldowns` keeps their
/// cooldowns.
class ItemUse {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        Crosshair& Targeting;
        ActorsFacade& Actors;
        Conditions& HeroConditions;
        Projectiles& Flying;
    };
    ItemUse(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// Consumes one unit and tells the player through a toast, also why it can't. The slot is clamped.
    bool UseBattleQuickItem(int itemSlot);
    /// The key is a weapon folder or a model id.
    void ThrowTacticalGrenadeModel(std::string_view grenadeModelKey);

private:
    /// Returns the number of conditions that the item has ended.
    int ApplyEffects(const BattleQuickItemDef& item);
    int Cleanse(const BattleQuickItemDef& item);
    void Heal(const BattleQuickItemDef& item);
    void ShowEating(const BattleQuickItemDef& item);

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
