#pragma once

#include "battle/state/actor_ref.h"
#include "engine/space.h"

#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

class ActorsFacade;
class EffectsFacade;
class MatchEnd;
class ShieldBreak;
class ViewFacade;
struct BattleState;

/// Every hit on the local hero, and its two kinds of death.
class HeroDamage {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        ViewFacade& View;
        ActorsFacade& Actors;
        MatchEnd& End;
        ShieldBreak& Barrier;
    };
    HeroDamage(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// Ignored while the hero is dead, rolling or protected, and after the match. Without a position the
    /// attacker is looked up by name. A kill counts for `attackerBot`.
    void ApplyDamageToPlayer(int dmg, std::string_view attacker, std::string_view killIcon,
                             std::optional<glm::vec3> attackerWorldPos = std::nullopt,
                             const ActorRef& attackerBot = {});
    /// The death of a hero who has left the arena. It scores for nobody.
    void KillPlayerOutOfBounds();

private:
    std::optional<glm::vec3> PositionOfActorNamed(std::string_view name) const;
    float AfterStance(float damage) const;
    float AfterGunnerSkills(float damage);
    float AfterIronWall(float damage);
    float AfterEquipment(float damage) const;
    float AfterShield(float damage);
    void TriggerLowHealthPassives();

    void TellFallToOthers(const char* fall) const;
    void NameKillerToOthers(const BotActor& bot) const;
    void Die(const std::string& attacker, const std::string& killIcon);
    void CountDeath(const glm::vec3& treasureDropPos);
    void EndEverythingRunning();
    void ShowDeath(std::string_view killIcon);
    void HideHero();

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
