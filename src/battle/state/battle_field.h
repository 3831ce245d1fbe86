#pragma once

#include "battle/state/damage_credit.h"
#include "content/teams.h"
#include "engine/object.h"

#include <memory>
#include <string>
#include <vector>

namespace lumivex {

/// Who has placed a trap, beacon or gas cloud. It decides the size, the life time and the name.
enum class DeployableOwner {
    LocalPlayer,
    Bot,
    // Replicas: they never change the local hero's health.
    RemotePlayer,
    RemoteBot, ///< also a remote player's gas
};

/// A trap, healing beacon or gas cloud.
struct PlacedDeployable {
    eng::Ref<eng::Object> Go; ///< its position is the foot
    BattleTeam OwnerTeam = BattleTeam::Local;
    bool IsTrap = false;
    float ArmTimer = 0;
    float Life = 0;
    float TickTimer = 0;
    int PowerValue = 0; ///< damage or healing per tick
    float Radius = 0;
    bool IsGasCloud = false;
    bool Destructible = false;
    float Hp = 0, MaxHp = 0;
    float UnreportedDamage = 0, SinceDamageReport = 0; ///< dealt here; the others hear of it now and then
    float HitRadius = 0.78f;
    eng::Ref<eng::Object> HpBarBg, HpFill;
    std::string DisplayName;
    DamageCredit Credit;
    DeployableOwner Owner = DeployableOwner::Bot;
    int FromSlot = 0; ///< of a replica: the member whose client acts for it
    int Number = 0;   ///< given by that client; 0 while a copy's isn't known
    bool IsToTell = false;
    int SkillLevel = 1;
    float WavePulseTimer = 0;
    bool HasHealingAegis = false;
    int HealingAegisLevel = 0;
    float RemainingHealPool = -1; ///< 0 or below is unlimited

    bool IsFromLocalPlayer() const { return Owner == DeployableOwner::LocalPlayer; }
    bool IsReplica() const {
        return Owner == DeployableOwner::RemotePlayer || Owner == DeployableOwner::RemoteBot;
    }
};
/// Hold one for as long as you use the deployable: damage may remove it from the list.
using DeployablePtr = std::shared_ptr<PlacedDeployable>;

/// Smoke that blocks sight.
struct ActiveSmokeCoverZone {
    eng::Ref<eng::Object> RootGo;
    glm::vec3 Center{0};
    float Radius = 0;
    float Remaining = 0, MaxDuration = 0;
};

/// A field that slows the other team.
struct ActiveMagneticFieldZone {
    eng::Ref<eng::Object> RootGo;
    glm::vec3 Center{0};
    float Radius = 0;
    float Remaining = 0;
    BattleTeam OwnerTeam = BattleTeam::Opponents;
    float SlowVfxTickTimer = 0;
};

/// What skills and items have placed on the map, in order of placement.
struct BattleField {
    std::vector<DeployablePtr> Deployables;
    std::vector<ActiveSmokeCoverZone> SmokeCoverZones;
    std::vector<ActiveMagneticFieldZone> MagneticFieldZones;
};

} // namespace lumivex
