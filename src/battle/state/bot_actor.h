#pragma once

#include "battle/state/actor_ref.h"
#include "battle/state/damage_credit.h"
#include "content/occupation.h"
#include "content/teams.h"
#include "engine/asset.h"
#include "engine/object.h"

#include <array>
#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace eng {
class Renderer;
}

namespace lumivex {

class PdeSkeletonAnimator;
class WingFlapAnimator;

/// How a survivor became a mutant. His looks and name follow from it.
enum class Infection { None = 0, Victim = 1, Follower = 2, Mother = 3 };

/// What a shot struck of a boss. Every other actor is all `Body`.
enum class BossPart { None = -1, Armor = 0, Body = 1, WeakPoint = 2 };

struct BossBoneHitSphere {
    eng::Ref<eng::Object> Bone;
    glm::vec3 LocalOffset{0};
    float Radius = 0;
};

/// The materials that a renderer had before the stealth look replaced them.
struct SavedMaterials {
    eng::Ref<eng::Renderer> Renderer;
    std::vector<eng::Ref<eng::Material>> Materials;
};

/// Poison as an actor catches it.
struct ActorPoison {
    float Seconds = 0;
    int DmgPerTick = 0;
    bool IsPlague = false; ///< it spreads to teammates
    bool FromLocalPlayer = false;
    DamageCredit Credit;
};

/// Every actor but the local hero: bots, bosses, minions, mutants, park characters and remote players.
/// Timers are seconds left. Actors carry no colliders.
struct BotActor : std::enable_shared_from_this<BotActor> {
    // Identity.
    std::string Name;
    BattleTeam Team = BattleTeam::Opponents;
    RoomTeam CanonicalServerTeam = RoomTeam::Blue;
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    int AvatarCardIndex = -1;
    bool IsBoss = false;
    bool IsMonsterMinion = false;
    int MinionArchetype = 0; ///< see `actor_kinds.h`
    bool IsMutant = false;
    int MutantArchetype = -1; ///< see `actor_kinds.h`
    Infection InfectedAs{};
    bool IsRemoteOnlinePlayer = false;
    int SyncedNpcId = -1; ///< see `synced_id.h`; -1 is each client's own

    // Scene objects.
    eng::Ref<eng::Object> Root;
    eng::Ref<PdeSkeletonAnimator> Animator;
    eng::Ref<eng::Object> HpFill; ///< its parent is the overhead bar
    eng::Ref<eng::Object> HeadBone, LeftShoulderBone, RightShoulderBone;
    eng::Ref<eng::Object> RightWeaponSocket, LeftWeaponSocket, MuzzleTip;
    eng::Ref<eng::Object> ContactShadow;
    eng::Ref<WingFlapAnimator> WingFlap;
    eng::Ref<eng::Object> ConcussHeadVfxGo;

    // Life.
    float Hp = 0, MaxHp = 0;
    bool Alive = false;
    float RespawnTimer = 0;
    float DeathVisualTimer = 0;
    float SpawnProtection = 0;
    bool PermanentlyExecuted = false;
    int Kills = 0, Deaths = 0, Assists = 0, KillStreak = 0;
    bool LastDamagedByPlayer = false;
    double LastDamagedByPlayerTime = 0; ///< game time

    // Hit shapes.
    float HitRadius = 0, HitHeight = 0;
    // A boss's spheres are a cache that the first hit test fills.
    mutable bool BossHitboxesCached = false;
    mutable int BossFamilyCached = 0;
    mutable std::vector<BossBoneHitSphere> BossWeakpointSpheres, BossDamageSpheres, BossArmorSpheres;

    // Weapons and skills.
    std::string WeaponModelId; ///< in the hands now
    std::string PrimaryWeaponModelId, SecondaryWeaponModelId;
    std::string MeleeWeaponModelId = "mesh/weapon/knives_01/rv1_lod0";
    float FireTimer = 0;
    int BurstShotsRemaining = 0;
    float BurstTimer = 0;
    float BotWeaponSwapCd = 0;
    std::array<float, 2> SkillCds{};

    // Buffs.
    float ShieldTimer = 0, ShieldHp = 0; ///< the shield holds while both are above 0
    float SpeedTimer = 0;
    float OverdriveTimer = 0;
    float StealthTimer = 0;
    int StealthSkillLevel = 1;
    std::vector<SavedMaterials> StealthSavedMats;
    std::vector<eng::Ref<eng::Renderer>> StealthHiddenRends;
    bool StealthCurrentlyFullHidden = false;

    // Conditions.
    float PoisonTimer = 0, PoisonTickAccum = 0;
    int PoisonDmgPerTick = 0;
    bool PoisonFromLocalPlayer = false;
    DamageCredit PoisonCredit;
    bool IsPlagueInfected = false;
    bool HurtWhilePoisoned = false; ///< an unhurt actor isn't cured by its full health
    float WeakenedTimer = 0;
    float PuppetTimer = 0;
    float ConcussBlindTimer = 0;
    float MagneticSlowTimer = 0;
    float DeepWoundTimer = 0, DeepWoundHealReduceRatio = 0;
    float AegisSlowTimer = 0, AegisSlowRatio = 0;

    // What reveals it.
    float RadarFireTimer = 0;
    float ScoutMarkedTimer = 0;
    float CrosshairRevealTimer = 0;

    bool CarryingTreasure = false;
    eng::Ref<eng::Object> CarriedObjectiveVisual;

    // Motion.
    glm::vec3 SmoothedMoveInput{0}, SmoothedHorizVel{0};
    glm::vec3 BlastKnockbackVel{0};
    float HopOffsetY = 0, HopVelY = 0;
    float GroundBaseY = 0; ///< follows the ground smoothly
    bool HasGroundBaseY = false;
    float FootingY = 0; ///< the ground that it stands on
    float SpurtWindupTimer = 0, SpurtDashTimer = 0;
    glm::vec3 SpurtDashDir{0};
    ActorSet SpurtHitActors; ///< whom the running dash has hit
    bool SpurtHitPlayer = false;
    float BotDodgeRollTimer = 0, BotDodgeRollCd = 0;
    glm::vec3 BotDodgeRollDir{0};

    // Pathfinding.
    glm::vec3 PatrolPoint{0};
    float StrafeSign = 0, StrafeTimer = 0;
    float BotFlankSign = 1;
    std::deque<int> PathWaypoints; ///< the front is the next one
    float PathRepathTimer = 0;
    glm::vec3 BotStuckAnchorPos{0};
    float BotStuckTimer = 0;
    int BotBlockedWpId = -1;
    float BotBlockedWpTimer = 0;

    // A remote player's identity and looks.
    int RemoteOnlineSlotId = 0;
    std::string RemoteOnlineUsername;
    int RemoteRankTier = 1;
    std::array<std::string, 3> RemoteWeaponIds;
    std::array<int, 3> RemoteWeaponRefits{};
    int ActiveRemoteWeaponSlot = -1;
    std::string RemoteWingId;
    std::string AppliedAppearanceSignature;
    eng::Ref<eng::Object> RemoteShieldAuraGo;

    // The last state received from the room, and the curve towards it.
    glm::vec3 RemoteNetTargetPos{0}, RemoteNetVel{0};
    float RemoteNetTargetYaw = 0, RemoteNetPitchDeg = 0, RemotePrevYaw = 0;
    std::uint8_t RemoteNetActionFlags = 0;
    double RemoteNetLastPacketTime = 0; ///< unscaled
    float RemoteNetPacketAgeSec = 0;
    float RemoteShootFxTimer = 0;
    bool HasRemoteInterpSnapshot = false;
    bool IsGreeted = false; ///< his coming has been announced, or he was there before this client
    glm::vec3 RemoteInterpFromPos{0}, RemoteInterpToPos{0}, RemoteInterpFromVel{0}, RemoteInterpToVel{0};
    float RemoteInterpElapsed = 0, RemoteInterpDuration = 0.036f;

    bool IsAlly() const { return Team == BattleTeam::Local; }
    /// Alive and with a model: only such an actor can be hit, aimed at or counted.
    bool IsPresent() const { return Alive && Root; }
    bool HasShield() const { return ShieldTimer > 0 && ShieldHp > 0; }
    void BeginShield(float hp, float seconds) {
        ShieldHp = hp;
        ShieldTimer = seconds;
    }
    /// Replaces the poison that it has. The next tick comes when it was due. Whoever has just returned
    /// catches none.
    void BeginPoison(const ActorPoison& poison) {
        if (SpawnProtection > 0) return;
        HurtWhilePoisoned = HurtWhilePoisoned && PoisonTimer > 0;
        PoisonTimer = poison.Seconds;
        PoisonDmgPerTick = poison.DmgPerTick;
        IsPlagueInfected = poison.IsPlague;
        PoisonFromLocalPlayer = poison.FromLocalPlayer;
        PoisonCredit = poison.Credit;
    }
    void EndPoison() {
        PoisonTimer = PoisonTickAccum = 0;
        PoisonDmgPerTick = 0;
        IsPlagueInfected = HurtWhilePoisoned = false;
    }
    ActorRef Ref() { return weak_from_this(); }
};

} // namespace lumivex
