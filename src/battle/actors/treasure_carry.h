#pragma once

#include "engine/object.h"

#include <string_view>

namespace lumivex {

struct BattleState;
struct BotActor;
class EffectsFacade;

/// For carrying the chest into the own vault.
inline constexpr int kDeliveryPoints = 200;
inline constexpr std::string_view kRemoteCarriedChestName = "RemoteOnlineCarriedChest3D";

/// The treasure chest on somebody's back, and how it gets from there to the ground.
class TreasureCarry {
public:
    TreasureCarry(BattleState& state, EffectsFacade& effects) : _state(state), _effects(effects) {}

    /// A chest model on the back bone of an actor or the hero. None without a root.
    eng::Ref<eng::Object> AttachCarriedTreasureToActor(eng::Object* actorRoot, std::string_view name);
    /// Replaces the chest on the hero's back.
    void AttachCarriedFlagToPlayer();

    /// The chest lands on the ground below the point.
    void DropTreasureFromPlayer(const glm::vec3& atPos);
    /// The actor may be null; the carrier's side and name are cleared all the same.
    void DropTreasureFromBot(BotActor* bot, const glm::vec3& atPos);
    /// Drops the chest where the actor stands, or at the chest's start point when it has no model. Nothing
    /// for an actor that doesn't carry it.
    void DropTreasureIfCarriedBy(BotActor& bot);

    /// Takes the chest off the carrier without laying it down.
    void ReleasePlayerCarrier();
    void ReleaseBotCarrier(BotActor* bot);
    /// Shows the chest at its start point.
    void ReturnChest();

private:
    void LayChestDown(const glm::vec3& atPos);

    BattleState& _state;
    EffectsFacade& _effects;
};

} // namespace lumivex
