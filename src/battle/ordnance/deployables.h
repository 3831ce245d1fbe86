#pragma once

#include "battle/state/battle_field.h"

#include <optional>
#include <string_view>

namespace lumivex {

struct BattleState;
struct DeployableTarget;
struct StandingAction;
class CombatFacade;
class EffectsFacade;

struct DeployablePlacement {
    DeployableOwner Owner = DeployableOwner::LocalPlayer;
    BattleTeam OwnerTeam = BattleTeam::Local;
    glm::vec3 Position{0};               ///< snapped to the ground here
    glm::quat Rotation = eng::kIdentity; ///< of a beacon
    int SkillLevel = 1;                  ///< any number will do; a bot's doesn't count
    int HealingAegisLevel = 0;           ///< of a player's beacon; 0 is none
    int FromSlot = 0;                    ///< of a replica: the member whose client acts for it
    DamageCredit Credit;
};

/// Healing beacons, traps and gas clouds: what stays on the field and acts on its own.
class Deployables {
public:
    Deployables(BattleState& state, EffectsFacade& effects, CombatFacade& combat)
        : _state(state), _effects(effects), _combat(combat) {}

    // Each builds the model, its effects and its record. None without a running match.

    /// A player's beacon replaces his previous one.
    DeployablePtr PlaceHealingBeacon(const DeployablePlacement& placement);
    DeployablePtr PlaceTrap(const DeployablePlacement& placement);
    /// One without damage is a replica.
    DeployablePtr SpawnGasPoisonCloud(const glm::vec3& pos, int dmgPerTick, BattleTeam ownerTeam,
                                      bool fromLocalPlayer, const DamageCredit& credit = {});

    /// Makes it destructible. The bottle stands in for a missing model.
    void AttachDeployableVisualAndHpBar(PlacedDeployable& deployable, std::string_view displayName,
                                        float maxHp, float hitRadius, bool addMedicalBottle);
    /// At 0 HP it is destroyed and leaves the list.
    void DamageDeployable(const DeployablePtr& target, int dmg, bool fromPlayer, const glm::vec3& hitPt);
    /// Damages the traps and beacons of the other teams that a blast of that radius touches.
    void DamageInBlast(const glm::vec3& blastPos, float radius, int dmg, BattleTeam ownerTeam,
                       bool fromPlayer);

    /// What another member has done to a trap or beacon; without a damage he has destroyed it. His copy may
    /// have stood a few steps away. Nothing of `byTeam` is hit: his own team, or none for the host, who
    /// speaks for the bots.
    void TakeHit(const DeployableTarget& target, std::optional<BattleTeam> byTeam, std::optional<int> damage);

    /// Has the others build a replica of what this client alone has placed. `FieldAction` tells what.
    void ShowToOthers(int what, BattleTeam ownerTeam, const glm::vec3& pos, int level = 1) const;

    /// Tells the others what this client has standing, one after another. Call it when somebody has come or
    /// returned: whoever shows a thing already only corrects it.
    void TellStanding();
    void ShowStanding(const StandingAction& told, const DeployablePlacement& placement);
    /// A replica of a trap, beacon or gas cloud. None for any other skill.
    DeployablePtr PlaceReplica(int skillId, const DeployablePlacement& placement);
    /// For whoever joins the match anew. His own stay.
    void RemoveOthers();
    /// When a member has left for good: nobody acts any more for what he and his bots have placed.
    void RemoveThoseFrom(int slotId);

    void UpdateDeployables(float dt);
    int DebugActiveDestructibleDeployableCount() const;

private:
    static constexpr std::string_view kTrapName = "Bẫy Nổ";

    template <class Test> DeployablePtr FindNear(const glm::vec3& position, Test isMeant) const;
    template <class Test> void RemoveAll(Test isMeant);
    void TellNext(float dt);
    int OwnerSlotOf(const PlacedDeployable& deployable) const;
    DeployableTarget TargetOf(const PlacedDeployable& deployable) const;
    void ReportDamage(PlacedDeployable& deployable, float dt) const;
    static void RefreshHpFill(const PlacedDeployable& deployable);
    DeployablePtr Add(PlacedDeployable deployable);
    void Remove(const PlacedDeployable& deployable);
    void Destroy(const PlacedDeployable& deployable);
    void UpdateGasCloud(PlacedDeployable& cloud, float dt);
    bool IsTrapTriggered(const PlacedDeployable& trap) const;
    void FireTrap(const PlacedDeployable& trap);
    void UpdateBeacon(PlacedDeployable& beacon, float dt);
    float HealHero(const PlacedDeployable& beacon);
    float HealActors(const PlacedDeployable& beacon, float healedSoFar);
    void SlowEnemiesInAegis(const PlacedDeployable& beacon);

    BattleState& _state;
    EffectsFacade& _effects;
    CombatFacade& _combat;
    int _lastNumber = 0;
    float _sinceTold = 0;
};

} // namespace lumivex
