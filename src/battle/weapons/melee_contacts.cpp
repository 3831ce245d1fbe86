/*
 * Spreads a melee swing over a window of 0.14 seconds. OpenSwing stores the swing, forgets whom
 * the last one struck and tests for contacts at once; Tick repeats that test until the time is up
 * or the hero is dead. A test sorts the actors by side, by arc or crosshair and by line of sight,
 * and hands those that remain to Strike. Strike enters the victim in the set of struck actors
 * before it deals the damage, and that set keeps one swing from hitting the same actor twice.
 */
#include "battle/weapons/melee_contacts.h"

#include "battle/arena/combat_rays.h"
#include "battle/arena/hit_shapes.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/damage_rolls.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "engine/geometry.h"
#include "engine/random.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

constexpr float kSwingWindowSeconds = 0.14f;
constexpr float kBackstabBonus = 1.12f;
constexpr float kPoisonSeconds = 12;
constexpr LevelTable<float> kPoisonChance{0.10f, 0.15f, 0.20f, 0.25f, 0.30f};
constexpr LevelTable<int> kPoisonDamage{80, 110, 150, 200, 260};

// Compares the two facings, not the positions: the victim is turned away when its facing lies
// within about 77 degrees of the attacker's, whose cosine is 0.22. A victim whose forward is
// almost vertical has no flat direction to normalize and counts as facing him.
bool FacesAway(const BotActor& victim, const glm::vec3& attackerFacing) {
    const glm::vec3 forward = eng::flat(victim.Root->forward());
    return eng::lengthSquared(forward) > 0.01f && glm::dot(attackerFacing, glm::normalize(forward)) >= 0.22f;
}

} // namespace

void ApplyBladePoison(Vfx& vfx, BotActor& victim, int level) {
    if (!victim.Alive || victim.SpawnProtection > 0) return;
    victim.BeginPoison(
        {.Seconds = kPoisonSeconds, .DmgPerTick = AtLevel(kPoisonDamage, level), .FromLocalPlayer = true});
    vfx.AttachTimedPcBuffVfx(victim.Root, kPoisonVfx, kPoisonSeconds, 0.9f, eng::kUp * 0.45f);
}

void MeleeContacts::OpenSwing(const MeleeSwing& swing) {
    _swing = swing;
    _activeMeleeHitBots.Clear();
    _activeMeleeSwingTimer = kSwingWindowSeconds;
    _state.Probes->DebugLastMeleeWasBackstab = false;
    // Just this first test may spark on walls. The repeats in Tick would add new sparks for the
    // same blocked actor on every call.
    EvaluateActiveMeleeSlashContacts(true);
}

void MeleeContacts::Tick(float dt) {
    if (_activeMeleeSwingTimer <= 0 || !_state.Match->InBattle) return;
    // Otherwise the rest of the window would run after the respawn.
    if (!_state.Vitals->PlayerAlive) {
        CancelSwing();
        return;
    }
    // The time is taken off before the test, so a long frame still gets a last one: with 0.02
    // seconds left and a step of 0.03, contacts are tested once more and then the swing closes.
    _activeMeleeSwingTimer -= dt;
    EvaluateActiveMeleeSlashContacts(false);
    if (_activeMeleeSwingTimer <= 0) CancelSwing();
}

void MeleeContacts::CancelSwing() {
    _activeMeleeSwingTimer = 0;
    _activeMeleeHitBots.Clear();
}

void MeleeContacts::EvaluateActiveMeleeSlashContacts(bool spawnWallSparks) {
    if (!_state.Body->PlayerGo) return;
    const glm::vec3 chest = _state.Body->Position() + eng::kUp * 1.05f;
    const glm::vec3 facing = eng::forwardOfYaw(_state.Aim->Yaw);
    const eng::Ray aimRay = ViewCenterRay(_state, {chest, facing});

    for (BotActor& actor : *_state.Actors) {
        if (!IsWeaponTarget(actor) || _activeMeleeHitBots.Contains(actor)) continue;
        if (!IsInSwing(actor, facing, aimRay)) continue;
        // Slightly above the middle of the body, but at least 0.65 up: a height of 1.8 gives 0.99,
        // a height of 1 gives 0.65.
        const glm::vec3 strikePoint =
            actor.Root->position() + eng::kUp * std::max(0.55f * actor.HitHeight, 0.65f);
        const auto wall = FindSightBlocker(_state, chest, strikePoint, {.TargetRoot = actor.Root});
        if (!wall) {
            Strike(actor, facing, strikePoint);
        } else if (spawnWallSparks) {
            // A blocked actor isn't entered in the set, so it can still be struck later in the
            // window once nothing stands between.
            ++_state.Probes->DebugMeleeWallBlockedCount;
            _vfx.SpawnBillboardFx(
                *wall,
                {.Texture = "vfx/textures/vfx_glow.dds", .Tint = {1, 0.86f, 0.45f, 0.9f}, .Scale = 0.55f},
                0.16f);
        }
    }
}

bool MeleeContacts::IsInSwing(const BotActor& actor, const glm::vec3& facing, const eng::Ray& aimRay) const {
    const glm::vec3 offset = actor.Root->position() - _state.Body->Position();
    if (std::abs(offset.y) > 2.25f) return false;
    const float distance = glm::length(eng::flat(offset));
    // A wide target is reached from further away: a range of 2 and a hit radius of 0.5 give 2.36.
    // The 0.25 in the next test is left for the crosshair test at the end; the arc of 62 degrees
    // stops at the reach itself.
    const float reach = _swing.Range + std::max(0.72f * actor.HitRadius, 0.32f);
    if (distance > reach + 0.25f) return false;

    // Closer than about 0.14 the direction to the actor means nothing, so it counts as straight
    // ahead.
    const float angle = distance * distance < 0.02f ? 0 : eng::angleBetween(facing, eng::flat(offset));
    if ((angle <= 115 && distance <= 1.18f) || (angle <= 62 && distance <= reach)) return true;
    // The ray starts at the camera, so the camera's distance to the hero is added to the reach.
    const BodyRay crosshair{.Ray = aimRay,
                            .MinDist = 0.25f,
                            .MaxDist = CameraDistanceToHero(_state) + reach + 0.4f,
                            .ExtraRadius = 0.14f};
    return TryIntersectRayWithBotSilhouette(_state, crosshair, actor).has_value();
}

void MeleeContacts::Strike(BotActor& victim, const glm::vec3& facing, const glm::vec3& strikePoint) {
    _activeMeleeHitBots.Add(victim);

    const WeaponDamage& blow = _swing.Damage;
    const bool backstab = _swing.CanBackstab && FacesAway(victim, facing);
    if (backstab) _state.Probes->DebugLastMeleeWasBackstab = true;
    // A backstab is a critical hit without a roll. It also raises the multiplier: a roll of 100
    // with a multiplier of 2 deals 224 instead of 200.
    const bool crit = backstab || RollWeaponStatCritical(_state, blow.CritChance);
    const float multiplier = backstab ? blow.CritMultiplier * kBackstabBonus : crit ? blow.CritMultiplier : 1;
    const auto rolled = static_cast<float>(RollWeaponStatDamageVariance(_state, blow.Nominal));
    _damage.ApplyBotDamage(
        victim,
        {.Damage = std::max(eng::roundEven(rolled * multiplier), 1), .Crit = crit, .FromLocalPlayer = true});

    _vfx.SpawnAuthenticPcVfx(kBulletBodyVfx, strikePoint, {.Scale = 0.78f, .Life = 0.45f});
    // Comes after the damage, so that a victim killed by the blow isn't poisoned. Level 0 has to
    // be ruled out before the table is read.
    if (_swing.PoisonLevel >= 1 && _state.Random.chance(AtLevel(kPoisonChance, _swing.PoisonLevel)))
        ApplyBladePoison(_vfx, victim, _swing.PoisonLevel);
}

} // namespace lumivex
