/*
 * Runs placed beacons, traps and gas clouds frame by frame and settles the damage they take.
 * UpdateDeployables ages every entry of the field's list and hands it to the beacon, trap or cloud
 * branch, which harms, slows or heals the hero and the actors in reach. Hits arrive separately
 * through DamageDeployable, directly or from DamageInBlast, and end in Destroy once the health is
 * gone. All paths share that one list and may shorten it, so loops run backwards and a record is
 * held by its own pointer while it is worked on. A replica shows its effects and keeps its timers,
 * but deals no damage.
 */
#include "battle/ordnance/deployables.h"

#include "audio/sound_synthesizer.h"
#include "avatar/actors/weapon_mount.h"
#include "battle/actors/hero_health.h"
#include "battle/arena/boss_hit_shapes.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/conditions.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/vfx.h"
#include "battle/effects/wave_rings.h"
#include "battle/ordnance/blasts.h"
#include "battle/ordnance/hit_rules.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/weapon_titles.h"
#include "net/battle_room.h"
#include "net/room_actions.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

using eng::kUp;
using eng::roundEven;

namespace {

// DamageReduction is the share taken off hits on the beacon itself. SlowTime and SlowRatio act on
// enemies standing in its radius, though the hero gets only the time.
struct AegisLevel {
    float DamageReduction, SlowTime, SlowRatio;
};
constexpr LevelTable<AegisLevel> kAegisLevels{
    {{0.1f, 1, 0.03f}, {0.15f, 1.5f, 0.04f}, {0.2f, 2, 0.05f}, {0.25f, 2.5f, 0.06f}, {0.35f, 3, 0.1f}}};

constexpr std::string_view kGasName = "Bom Khí Độc";
/// An offer or a pool of no more than this counts as nothing.
constexpr float kMinHeal = 0.5f;

// Both the flag and a level of at least 1 are needed, so a level of 0 never reaches the level
// table.
bool HasAegis(const PlacedDeployable& beacon) {
    return beacon.HasHealingAegis && beacon.HealingAegisLevel >= 1;
}

// A dead hero or one without a body is never within reach, and both are tested before his position
// is read. The deployable must still have its Go.
bool IsHeroWithin(const BattleState& state, const PlacedDeployable& deployable, float distance) {
    return state.Vitals->PlayerAlive && state.Body->PlayerGo &&
           glm::distance(state.Body->Position(), deployable.Go->position()) <= distance;
}

// Presence is tested first, so the Root of an absent actor is not touched. The edge of the radius
// counts as inside.
bool IsInReach(const BotActor& actor, const PlacedDeployable& deployable) {
    return actor.IsPresent() &&
           glm::distance(actor.Root->position(), deployable.Go->position()) <= deployable.Radius;
}

// What one recipient may get in this tick. A pool of 0 or less means no limit, not an empty one.
// The pool is charged only after everybody was served, so what this tick has already given is
// subtracted here: with a pool of 50, 30 per tick and 30 given, the next one is offered 20.
float HealOffer(const PlacedDeployable& beacon, float healedSoFar) {
    const auto perTick = static_cast<float>(beacon.PowerValue);
    return beacon.RemainingHealPool > 0 ? std::min(beacon.RemainingHealPool - healedSoFar, perTick) : perTick;
}

// Time and ratio are each raised on their own and never lowered, so a weaker slow can't cut short
// or soften one that is running.
void Slow(BotActor& actor, float time, float ratio) {
    actor.AegisSlowTimer = std::max(actor.AegisSlowTimer, time);
    actor.AegisSlowRatio = std::max(actor.AegisSlowRatio, ratio);
}

} // namespace

void Deployables::UpdateDeployables(float dt) {
    TellNext(dt);
    std::vector<DeployablePtr>& all = _state.Field->Deployables;
    // Backwards, because handling an entry may erase it and the entries still to come then keep
    // their index.
    for (std::size_t i = all.size(); i-- > 0;) {
        // Damage dealt by one entry can lead to the removal of others, so the index is checked
        // against the current size again.
        if (i >= all.size()) continue;
        // This copy keeps the record alive when Remove takes it off the list during its own
        // update.
        const DeployablePtr held = all[i];
        PlacedDeployable& deployable = *held;
        deployable.Life -= dt;
        if (deployable.ArmTimer > 0) deployable.ArmTimer -= dt;
        // Everything further down reads the model's position, so an entry whose model has gone is
        // dropped together with the expired ones.
        if (deployable.Life <= 0 || !deployable.Go) {
            Remove(deployable);
            continue;
        }

        ReportDamage(deployable, dt);
        FaceBattleCamera(_state, deployable.HpBarBg);
        if (deployable.IsGasCloud) {
            UpdateGasCloud(deployable, dt);
        } else if (!deployable.IsTrap) {
            UpdateBeacon(deployable, dt);
        } else if (deployable.ArmTimer <= 0 && IsTrapTriggered(deployable)) {
            FireTrap(deployable);
            Remove(deployable);
        }
    }
}

// The caller must hold its own pointer to the record, since erasing the entry may release the last
// other one. The model is gone afterwards as well, so positions have to be read before.
void Deployables::Remove(const PlacedDeployable& deployable) {
    eng::destroy(deployable.Go);
    std::erase_if(_state.Field->Deployables,
                  [&](const DeployablePtr& entry) { return entry.get() == &deployable; });
}

// The cloud turns every frame but bites only when its tick runs out. Within the radius the damage
// is the same everywhere, without falloff.
void Deployables::UpdateGasCloud(PlacedDeployable& cloud, float dt) {
    constexpr float kPoisonTime = 6;
    cloud.Go->turn({0, 0, 48 * dt});
    cloud.TickTimer -= dt;
    if (cloud.TickTimer > 0) return;
    // The timer is set anew rather than added to, so a long frame yields one tick and no catching
    // up.
    cloud.TickTimer = 1.4f;

    const glm::vec3 center = cloud.Go->position();
    _effects.Fx().SpawnAuthenticPcVfx(kGasCloudVfx, center + kUp * 0.14f,
                                      {.Parent = cloud.Go, .Scale = 0.92f, .Life = 1.5f});
    // A replica has shown its puff by now. Damage and poison are left to the client that owns the
    // cloud.
    if (cloud.IsReplica()) return;
    // The hero counts as Local, so a cloud of that team passes him by.
    if (cloud.OwnerTeam != BattleTeam::Local && IsHeroWithin(_state, cloud, cloud.Radius)) {
        Conditions& conditions = _combat.HeroConditions();
        _combat.ToHero().ApplyDamageToPlayer(
            conditions.AfterPoisonResistance(cloud.PowerValue, HitToxin::Gas), kGasName, kKillIconGrenade,
            center, cloud.Credit.Bot);
        // The lasting poison is half the cloud's power, but at least 26: a power of 180 gives 90,
        // one of 40 gives 26 instead of 20. Resistance was applied to the immediate damage only,
        // and this value goes in without it.
        conditions.InflictPlayerPoison(kPoisonTime, std::max(26, cloud.PowerValue / 2), kGasName,
                                       cloud.Credit.Bot);
    }
    for (BotActor& actor : *_state.Actors) {
        if (actor.Team == cloud.OwnerTeam || !IsInReach(actor, cloud)) continue;
        // The larger of the two values is passed, so a weak cloud doesn't water down a stronger
        // poison already in the actor.
        PoisonActor(_effects, actor, kPoisonTime, std::max(actor.PoisonDmgPerTick, cloud.PowerValue),
                    cloud.IsFromLocalPlayer(), cloud.Credit);
        ActorHit hit = HitWithCredit(cloud.PowerValue, cloud.IsFromLocalPlayer(), cloud.Credit);
        hit.Toxin = HitToxin::Gas;
        _combat.ToActors().ApplyBotDamage(actor, hit);
    }
}

// The trigger distance is fixed and independent of the trap's Radius, which matters only for the
// blast. Members of the owner's team never set it off.
bool Deployables::IsTrapTriggered(const PlacedDeployable& trap) const {
    constexpr float kTriggerDistance = 3;
    if (trap.OwnerTeam != BattleTeam::Local && IsHeroWithin(_state, trap, kTriggerDistance)) return true;
    const glm::vec3 center = trap.Go->position();
    for (const BotActor& actor : *_state.Actors) {
        if (!actor.IsPresent() || actor.Team == trap.OwnerTeam) continue;
        // A boss is measured from its vulnerable point closest to the trap, not from its root as
        // other actors are.
        const glm::vec3 nearest = actor.IsBoss ? GetClosestBossVulnerablePoint(_state, actor, center).Point
                                               : actor.Root->position();
        if (glm::distance(nearest, center) <= kTriggerDistance) return true;
    }
    return false;
}

void Deployables::FireTrap(const PlacedDeployable& trap) {
    const glm::vec3 center = trap.Go->position();
    // The blast reaches at least 3.4, a little beyond the trigger distance of 3, even if the trap
    // has a smaller Radius.
    const float radius = std::max(trap.Radius, 3.4f);
    const auto power = static_cast<float>(trap.PowerValue);
    _effects.Shots().SpawnExplosionFx(center, radius, false, ExplosionKind::Trap);

    // Zero stands both for a trap of the hero's own team and for a hero out of range, so a single
    // test below covers the two.
    const float onHero = trap.OwnerTeam != BattleTeam::Local ? BlastFalloffOnHero(_state, center, radius) : 0;
    if (onHero > 0) {
        // Only the owner's trap deals damage, while the slow below is applied by a replica too.
        // The damage has a floor of 15: a fraction of 0.1 at a power of 100 would be 10 and
        // becomes 15.
        if (!trap.IsReplica()) {
            _combat.ToHero().ApplyDamageToPlayer(std::max(15, roundEven(onHero * power)), kTrapName,
                                                 kKillIconGrenade, center, trap.Credit.Bot);
        }
        _combat.HeroConditions().InflictPlayerSlow(3.2f);
    }
    for (BotActor& actor : *_state.Actors) {
        if (!IsBlastVictim(actor, trap.OwnerTeam)) continue;
        const float fraction = BlastFalloffOnActor(_state, center, radius, actor);
        if (fraction <= 0) continue;
        if (!trap.IsReplica()) {
            // Actors have a lower floor than the hero: a fraction of 0.5 at a power of 120 gives
            // 60, and nothing inside the blast takes less than 10.
            ActorHit hit = HitWithCredit(std::max(10, roundEven(fraction * power)), trap.IsFromLocalPlayer(),
                                         trap.Credit);
            hit.HitWorldPos = center;
            _combat.ToActors().ApplyBotDamage(actor, hit);
        }
        Slow(actor, 4, 0.3f);
    }
}

// Three rhythms run here: the wave every 1.22 seconds, the healing every 2, and the aegis slow on
// every frame.
void Deployables::UpdateBeacon(PlacedDeployable& beacon, float dt) {
    if (beacon.Life <= 0.45f) TriggerHealingBeaconClose(beacon.Go);
    beacon.WavePulseTimer -= dt;
    if (beacon.WavePulseTimer <= 0) {
        beacon.WavePulseTimer = 1.22f;
        _effects.Rings().EmitBeaconWave(beacon);
    }

    beacon.TickTimer -= dt;
    if (beacon.TickTimer <= 0) {
        beacon.TickTimer = 2;
        MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance();
        if (sound && _state.Body->PlayerGo)
            sound->PlayEnergyBeaconPulse(beacon.Go->position(), _state.Body->Position());
        // The hero is served first, and what he gained is passed on, so that he and the actors
        // draw on the same pool within a tick.
        const float healed = HealActors(beacon, HealHero(beacon));
        if (beacon.RemainingHealPool > 0) {
            beacon.RemainingHealPool -= healed;
            // A limited pool must not stay at 0, because HealOffer would read that as unlimited. A
            // beacon left with 0.5 or less is therefore removed at once: 60 minus 59.6 leaves 0.4
            // and ends it.
            if (beacon.RemainingHealPool <= kMinHeal) {
                TriggerHealingBeaconClose(beacon.Go);
                if (sound)
                    sound->PlayEnergyBeaconExhausted(
                        glm::distance(beacon.Go->position(), _state.Body->Position()));
                // The model no longer exists after this, so the method has to return before the
                // aegis asks for its position.
                Remove(beacon);
                return;
            }
        }
    }
    if (HasAegis(beacon)) SlowEnemiesInAegis(beacon);
}

// Returns what the hero really gained, which is what the pool is charged. At full health that is
// 0, although the effect still appears.
float Deployables::HealHero(const PlacedDeployable& beacon) {
    if (beacon.OwnerTeam != BattleTeam::Local || !IsHeroWithin(_state, beacon, beacon.Radius)) return 0;
    const float offer = HealOffer(beacon, 0);
    if (offer <= kMinHeal) return 0;

    HeroVitals& vitals = *_state.Vitals;
    const bool wounded = _state.Status->PlayerWoundTimer > kConditionActiveAbove;
    const float heal = _state.Status->Conducted(offer) * (wounded ? 0.7f : 1);
    // Measured before Heal changes PlayerHp. With 90 of 100 health and a heal of 28, only 10
    // count.
    const float gained = std::min(heal, std::max(vitals.PlayerMaxHp - vitals.PlayerHp, 0.0f));
    _effects.Fx().SpawnAuthenticPcVfx(kHealCrossVfx, _state.Body->Position() + kUp * 0.2f,
                                      {.Parent = _state.Body->PlayerGo, .Scale = 0.9f});
    // The owner, or the host for a bot's beacon, sends the heal itself. The copy only spends its pool alike.
    if (beacon.IsReplica()) return gained;

    vitals.Heal(heal);
    // Gains of 0.5 or less aren't worth a message to the room.
    if (gained > kMinHeal) SendVitalsToRoom(_state);
    return gained;
}

// Serves the actors in list order until the pool runs dry and returns the tick's total, including
// the hero's share passed in. With a pool of 50, 30 per tick and 30 already given, an actor
// lacking 12 takes 12 and the next is offered 8.
float Deployables::HealActors(const PlacedDeployable& beacon, float healedSoFar) {
    float healed = healedSoFar;
    for (BotActor& actor : *_state.Actors) {
        if (actor.Team != beacon.OwnerTeam || !IsInReach(actor, beacon)) continue;
        float offer = HealOffer(beacon, healed);
        // The offer depends only on what has been given so far, so nobody later in the list could
        // get more.
        if (offer <= kMinHeal) break;
        if (actor.DeepWoundTimer > kConditionActiveAbove) offer *= 1 - actor.DeepWoundHealReduceRatio;
        // The wound has reduced the offer by now, so the pool pays only for health that arrives.
        const float gained = std::min(offer, std::max(actor.MaxHp - actor.Hp, 0.0f));
        actor.Hp += gained;
        healed += gained;
        _effects.Fx().SpawnAuthenticPcVfx(kHealCrossVfx, actor.Root->position() + kUp * 0.2f,
                                          {.Parent = actor.Root, .Scale = 0.85f});

        BattleRoom* room = _state.Outside->Room;
        // A remote member is sent the offer after the wound's cut, not the gain measured on this
        // client's copy of him. A replica sends nothing, or he would be told twice.
        if (room && !beacon.IsReplica() && actor.IsRemoteOnlinePlayer && actor.RemoteOnlineSlotId >= 1)
            room->SendRoomAllySkillBuff(actor.RemoteOnlineSlotId, kSkillHealingBeacon, roundEven(offer), 0);
    }
    return healed;
}

// Since this runs on every frame, the timers are kept topped up inside the radius and run on for
// SlowTime after leaving it. The caller has made sure of a valid aegis level.
void Deployables::SlowEnemiesInAegis(const PlacedDeployable& beacon) {
    const AegisLevel aegis = AtLevel(kAegisLevels, beacon.HealingAegisLevel);
    if (beacon.OwnerTeam != BattleTeam::Local && IsHeroWithin(_state, beacon, beacon.Radius)) {
        float& timer = _state.Status->PlayerMagneticSlowTimer;
        timer = std::max(timer, aegis.SlowTime);
    }
    for (BotActor& actor : *_state.Actors) {
        if (actor.Team != beacon.OwnerTeam && IsInReach(actor, beacon))
            Slow(actor, aegis.SlowTime, aegis.SlowRatio);
    }
}

void Deployables::DamageDeployable(const DeployablePtr& target, int dmg, bool fromPlayer,
                                   const glm::vec3& hitPt) {
    // A target at 0 HP is refused, so it can't be destroyed or announced a second time.
    if (!target || !target->Destructible || target->Hp <= 0 || !target->Go) return;
    // NOLINTNEXTLINE(performance-unnecessary-copy-initialization): the argument may be the list's own entry.
    const DeployablePtr held = target;
    PlacedDeployable& deployable = *held;
    if (HasAegis(deployable)) {
        const float reduction = AtLevel(kAegisLevels, deployable.HealingAegisLevel).DamageReduction;
        // With a reduction of 0.2, a hit of 50 counts as 40.
        dmg = roundEven((1 - reduction) * static_cast<float>(dmg));
    }
    // Each accepted hit costs at least 1, even if the reduction or the caller brought it down to
    // 0.
    dmg = std::max(dmg, 1);
    deployable.Hp -= static_cast<float>(dmg);
    // Adds up apart from Hp, for ReportDamage to pick up during the update.
    deployable.UnreportedDamage += static_cast<float>(dmg);
    RefreshHpFill(deployable);

    MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance();
    if (fromPlayer) {
        if (sound) sound->PlayHit(false, false);
        _state.Events->OnHitTarget.raise(dmg, false);
        _state.Events->OnDamageDealt3D.raise(hitPt + kUp * 0.45f, dmg, false, false);
    }
    _effects.Fx().SpawnBillboardFx(
        hitPt, {.Texture = "vfx/textures/vfx_glow_5.dds", .Tint = {0.56f, 0.86f, 1, 0.92f}, .Scale = 0.9f},
        0.2f);
    if (deployable.Hp > 0) return;

    // It may belong to another member, and all the others have copies of it.
    if (IsSharedRoom(_state))
        _state.Outside->Room->SendRoomWorldActionVfx(DeployableDestroyedAction{TargetOf(deployable)});
    // The record leaves the list here, and only the pointer held above keeps its name readable for
    // the toast.
    Destroy(deployable);
    if (!fromPlayer) return;
    const std::string name = deployable.DisplayName.empty() ? "Vật Phẩm Địch" : deployable.DisplayName;
    _state.Events->OnSupplyPickupToast.raise("Đã phá hủy " + name + "!");
}

// Position and distance are taken first, since Remove destroys the model. Telling the room is left
// to the caller.
void Deployables::Destroy(const PlacedDeployable& deployable) {
    MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance();
    const glm::vec3 position = deployable.Go->position();
    const float distance = glm::distance(position, _state.Body->Position());
    _effects.Fx().SpawnAuthenticPcVfx(kGrenadeExplosionVfx, position + kUp * 0.25f, {.Scale = 0.68f});
    if (sound && (deployable.IsTrap || deployable.IsGasCloud))
        sound->PlayExplosion(ExplosionKindName(ExplosionKind::Trap), distance);
    else if (sound)
        sound->PlayEnergyBeaconDestroyed(distance);
    Remove(deployable);
    ++_state.Probes->DebugDestroyedDeployableCount;
}

void Deployables::DamageInBlast(const glm::vec3& blastPos, float radius, int dmg, BattleTeam ownerTeam,
                                bool fromPlayer) {
    const std::vector<DeployablePtr>& all = _state.Field->Deployables;
    // Backwards, as DamageDeployable may erase the entry just hit.
    for (std::size_t i = all.size(); i-- > 0;) {
        const PlacedDeployable& target = *all[i];
        if (!target.Destructible || target.OwnerTeam == ownerTeam || !target.Go) continue;
        // Measured from half a unit above the base and widened by the target's own size: a radius
        // of 3 and a HitRadius of 0.6 reach 3.6. Whatever is touched takes the full damage,
        // without falloff.
        if (glm::distance(target.Go->position() + kUp * 0.5f, blastPos) <= radius + target.HitRadius)
            DamageDeployable(all[i], dmg, fromPlayer, blastPos);
    }
}

// Counts by the same conditions under which DamageDeployable accepts a hit.
int Deployables::DebugActiveDestructibleDeployableCount() const {
    return static_cast<int>(
        std::ranges::count_if(_state.Field->Deployables, [](const DeployablePtr& deployable) {
            return deployable->Destructible && deployable->Hp > 0 && deployable->Go;
        }));
}

} // namespace lumivex
