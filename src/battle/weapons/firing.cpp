/*
 * Turns one trigger pull into a shot. FireWeapon() first lets a refusal or a pending dash slash
 * take its place, then works out rate and damage, spends the round, shows the shot, and only
 * afterwards takes the muzzle and the crosshair ray. Melee weapons go on to a swing; the others go
 * through Shoot() to a spray, a projectile or hitscan pellets, followed by recoil and the switch
 * away from an empty weapon. The timers in HeroLoadout carry the result to later shots and to
 * other code that asks how recent the last one was.
 */
#include "battle/weapons/firing.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/actors/hero_hands.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/stealth_look.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_setup.h"
#include "battle/state/touch_input.h"
#include "battle/view/crosshair.h"
#include "battle/view/scope.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/dash.h"
#include "battle/weapons/hitscan.h"
#include "battle/weapons/launch.h"
#include "battle/weapons/recoil.h"
#include "battle/weapons/sprayer.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapon_specs.h"
#include "content/catalogs/weapon_classes.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "engine/physics.h"
#include "engine/random.h"
#include "engine/render.h"
#include "models/animation/skeleton_animator.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_ids.h"
#include "progression/weapons/stat_formulas.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace lumivex {

namespace {

constexpr LevelTable<float> kHeavyFireRate{0.1f, 0.13f, 0.16f, 0.2f, 0.25f};
constexpr LevelTable<float> kHeavyFireSpread{0.02f, 0.03f, 0.04f, 0.05f, 0.06f};
constexpr LevelTable<float> kPiercingCritChance{0.03f, 0.05f, 0.08f, 0.11f, 0.15f};
constexpr LevelTable<float> kPiercingCritMultiplier{0.2f, 0.26f, 0.33f, 0.41f, 0.5f};

/// In degrees, to the right and downwards. Several pellets form a ring around one that flies straight.
glm::vec2 PelletDeviation(eng::Random& random, int index, int count, float cone) {
    float radius = 0, angle = 0;
    // Pellets after the first are spread evenly, then jittered. With 9 pellets, 8 stand 45 degrees
    // apart, each shifted by up to about 12.6, at 45% to 100% of the cone.
    if (count > 1 && index > 0) {
        radius = cone * random.range(0.45f, 1.0f);
        angle = eng::kTwoPi * static_cast<float>(index - 1) / static_cast<float>(count - 1) +
                random.range(-0.22f, 0.22f);
    } else if (count == 1 && cone > 0.005f) {
        angle = random.range(0.0f, eng::kTwoPi);
        // The square root spreads single shots evenly over the cone's area; a plain random radius
        // would crowd them in the middle.
        radius = cone * std::sqrt(random.unit());
    }
    return {radius * std::cos(angle), radius * std::sin(angle)};
}

} // namespace

// FireTimer and the ammo aren't tested here; SpendRound() merely keeps the ammo from going below
// 0.
void Firing::FireWeapon() {
    if (_state.Motion->Wing.IsWingFlying || !_state.Body->PlayerGo) return;
    // Both come before SpendRound(), so a refused shot or a dash slash costs no ammo.
    if (IsRefused() || FinishDashInstead()) return;

    const Occupation occupation = _state.Setup->SelectedOccupation;
    const int slotIdx = _state.Loadout->ActiveWeaponSlot;
    const WeaponSlotDef& weapon = _state.Loadout->ActiveWeapon();
    const WeaponClass weaponClass = weapon.WeaponClass;
    FusionBonuses fusion;
    float rate = weapon.FireRate;
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        fusion = systems->Stats().GetWeaponFusionExtraBonuses(occupation, slotIdx);
        rate *= systems->Stats().GetWeaponFireRateMultiplier(occupation, slotIdx);
    }
    // Heavy fire raises both rate and spread, but only for a Gunner with a machine gun; any other
    // combination looks up level 0.
    const int heavyFire = occupation == Occupation::Gunner && weaponClass == WeaponClass::MachineGun
                              ? LearnedSkillLevel(kSkillHeavyFire)
                              : 0;
    WeaponShot shot{.WeaponClass = weaponClass,
                    .Rate = rate * (1 + SkillBonus(kHeavyFireRate, heavyFire)),
                    .Damage = ComputeDamage(weaponClass, fusion),
                    .SplashBonus = fusion.BlastRadius};
    // A rate of 10 with a bonus of 0.25 becomes 12.5, an interval of 0.08 s. The floor of 0.35
    // prevents a division by zero and limits the interval to about 2.86 s.
    const float interval = 1 / std::max(shot.Rate, 0.35f);
    SpendRound(weaponClass, interval);
    ShowShot(shot, interval);
    // Read after ShowShot(), which first has the hands put back a weapon that the dash or the bow
    // replaced for a while.
    shot.Muzzle = MuzzlePoint();
    shot.AimRay = _uses.View.Targeting().GetExactCrosshairAimRay(shot.Muzzle, true);
    if (IsMeleeClass(weaponClass)) {
        // A swing ends here, without the spread, recoil and empty-weapon switch of Shoot().
        _uses.Launcher.Swing(shot);
        return;
    }
    Shoot(shot, (1 + SkillBonus(kHeavyFireSpread, heavyFire)) * fusion.Spread);
}

bool Firing::IsRefused() {
    HeroLoadout& loadout = *_state.Loadout;
    if (IsSocialParkMode(*_state.Setup)) {
        // The refusal also sets FireTimer, which spaces out the message while fire is held.
        loadout.FireTimer = 0.55f;
        _state.Events->OnSupplyPickupToast.raise(
            "Trong Công Viên không có chiến đấu — hãy dạo chơi, dùng Động Tác hoặc gặp NPC!");
        return true;
    }
    if (!_uses.Slots.IsSlotBlockedBySharedRpgCooldown(loadout.ActiveWeaponSlot)) return false;
    // FireTimer is only ever lengthened here, to what is left of the cooldown that the launchers
    // share.
    loadout.FireTimer = std::max(loadout.FireTimer, loadout.SharedRpgFireCooldownTimer);
    return true;
}

void Firing::Shoot(const WeaponShot& shot, float widening) {
    WeaponSlotDef& weapon = _state.Loadout->ActiveWeapon();
    if (LaunchesProjectiles(shot.WeaponClass) || shot.WeaponClass == WeaponClass::Sprayer) {
        if (shot.WeaponClass == WeaponClass::Sprayer)
            _uses.Spray.Spray(shot);
        else
            _uses.Launcher.LaunchProjectile(shot);
        // Sprays and projectiles test the tutorial targets separately, along the undisturbed aim
        // ray. `widening` has no effect on them.
        _uses.Bullets.TestTutorialTargets({.Muzzle = shot.Muzzle,
                                           .AimRay = shot.AimRay,
                                           .MaxDist = weapon.Range,
                                           .Damage = shot.Damage,
                                           .WeaponClass = shot.WeaponClass});
    } else {
        const int pellets = shot.WeaponClass == WeaponClass::Shotgun
                                ? std::max(weapon.ShootBulletCount, kMinShotgunPellets)
                                : 1;
        // The spread is read before the recoil below is applied, so a shot isn't widened by its
        // own kick.
        FirePellets(shot, pellets, widening * ComputeSpread(shot.WeaponClass));
    }
    _uses.Kick.ApplyPostShotRecoilAndImpulse(shot.WeaponClass);
    // SpendRound() has already counted this round, so 0 means that this was the last one.
    if (weapon.CurrentAmmo == 0) _uses.Slots.HandleOutOfAmmoAutoSwitch(weapon);
}

// Fire means the slash while the hero dashes, and also while a slash is pending with the temporary
// knife in view, which includes the wind-up.
bool Firing::FinishDashInstead() {
    const DashState& dash = _state.Motion->Dash;
    const bool slashIsDue =
        dash.SpurtDashTimer > 0 || (dash.SpurtPhase2Pending && _state.Loadout->TempSpurtKnifeVisualActive);
    if (_state.Setup->SelectedOccupation != Occupation::Assassin || !slashIsDue) return false;
    _uses.Spurt.ExecuteSpurtPhase2FinisherSlash(false);
    _state.Loadout->FireTimer = 0.42f;
    return true;
}

// Setting TimeSinceLastShot to 0 also makes the look code treat the player as firing.
void Firing::SpendRound(WeaponClass weaponClass, float interval) {
    HeroLoadout& loadout = *_state.Loadout;
    WeaponSlotDef& weapon = loadout.ActiveWeapon();
    weapon.SlotIdleTimeSinceShot = weapon.SlotRegenAccum = 0;
    if (!IsMeleeClass(weaponClass)) weapon.CurrentAmmo = std::max(weapon.CurrentAmmo - 1, 0);
    loadout.FireTimer = interval;
    loadout.TimeSinceLastShot = 0;
    _state.Status->PlayerRadarFireTimer = _uses.Actors.Buffs().GetPassiveRadarFireRevealDuration();
    if (weaponClass != WeaponClass::Rpg) return;

    // A reload of 4 s gives a cooldown of 2.95, one of 1 s gives 2.2. The larger of this and the
    // firing interval then blocks the weapon, while the shared timer holds back other slots too.
    const float cooldown = std::clamp(weapon.ReloadSeconds, 2.2f, 2.95f);
    loadout.SharedRpgFireCooldownDuration = cooldown;
    loadout.SharedRpgFireCooldownTimer = std::max(loadout.SharedRpgFireCooldownTimer, cooldown);
    loadout.FireTimer = std::max(loadout.FireTimer, cooldown);
}

void Firing::ShowShot(const WeaponShot& shot, float interval) {
    const WeaponSlotDef& weapon = _state.Loadout->ActiveWeapon();
    HeroHands& hands = _uses.Actors.Hands();
    // The real weapon has to be back in hand before its shooting clip is triggered below.
    hands.RestoreTempSpurtWeaponIfNeeded();
    hands.RestoreTempBowIfNeeded();
    PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator;
    if (animator) {
        animator->CancelActiveGestureIfInterrupted();
        animator->ResetCombatIdleFidget();
    }

    if (!IsMeleeClass(shot.WeaponClass)) {
        const bool continuous =
            shot.WeaponClass == WeaponClass::MachineGun || shot.WeaponClass == WeaponClass::Sprayer;
        // Fast weapons speed the clip up with their rate: 8 shots per second give 1.44. Rates
        // below about 5.6 stay at 1, those above about 8.6 at 1.55.
        const float speed = continuous || shot.WeaponClass == WeaponClass::Smg
                                ? std::clamp(shot.Rate * 0.18f, 1.0f, 1.55f)
                                : 1.04f;
        if (animator && shot.WeaponClass == WeaponClass::Grenade)
            animator->TriggerGrenadeThrowAction(_state.Setup->SelectedOccupation);
        else if (animator)
            animator->TriggerWeaponShootOverlay(shot.WeaponClass, interval, speed);
        TriggerEquippedWeaponPropClip(_state.Body->PlayerWeaponSocket, "shoot", continuous, speed);
    }
    // Runs after SpendRound(), so the weapon passed in already has its new ammo count.
    hands.SyncEquippedWeaponChamberMeshVisibility(weapon);
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayWeaponFire(shot.WeaponClass);
    // Outside the branch above, so a melee attack ends stealth too.
    _uses.Effects.Stealth().BreakPlayerStealth(true, true);
}

WeaponDamage Firing::ComputeDamage(WeaponClass weaponClass, const FusionBonuses& fusion) const {
    const Occupation occupation = _state.Setup->SelectedOccupation;
    WeaponDamage damage;
    // Owned damage brings its own critical values, so the fusion and piercing bonuses below apply
    // only when there is none.
    if (const auto owned = OwnedWeaponDamage(_state, _state.Loadout->ActiveWeaponSlot)) {
        damage = *owned;
    } else {
        const WeaponSlotDef& weapon = _state.Loadout->ActiveWeapon();
        const int piercing = occupation == Occupation::Assassin && weaponClass == WeaponClass::SniperRifle
                                 ? LearnedSkillLevel(kSkillPiercing)
                                 : 0;
        damage.Nominal = std::max(weapon.BaseDamage, kMinWeaponDamage);
        damage.CritChance = std::clamp(
            weapon.CritChance + fusion.CritChance + SkillBonus(kPiercingCritChance, piercing), 0.0f, 0.85f);
        damage.CritMultiplier = std::clamp(weapon.CritMultiplier + fusion.CritMultiplier +
                                               SkillBonus(kPiercingCritMultiplier, piercing),
                                           1.5f, 3.0f);
    }

    float multiplier = _state.Status->DamageSupplyTimer > kConditionActiveAbove ? 1.25f : 1;
    // Counts up to level 5, where it gives 1.22, and only while the player is critically wounded.
    // With the supply's 1.25 that makes 1.525, so a nominal 200 becomes 305.
    const int rage = std::min(EquippedBossSkillLevel(kBossSkillFire), 5);
    if (rage >= 1 && _uses.Actors.Buffs().IsPlayerCriticallyWounded())
        multiplier *= 1.12f + 0.02f * static_cast<float>(rage);
    // Owned damage passes through this as well, so both sources get the multipliers and the same
    // minimum.
    damage.Nominal =
        std::max(eng::roundEven(static_cast<float>(damage.Nominal) * multiplier), kMinWeaponDamage);
    return damage;
}

// In degrees. A scoped sniper rifle, or any weapon fired standing still on the ground with little
// bloom, shoots exactly straight.
float Firing::ComputeSpread(WeaponClass weaponClass) const {
    const Scope& sights = _uses.View.Sights();
    const bool sniper = weaponClass == WeaponClass::SniperRifle;
    if (sniper && sights.IsUsingOpticalScope()) return 0;

    const glm::vec2 stick = _state.Input->JoystickMove;
    // Either sign of movement is enough: a speed above about 0.55, or a stick pushed past about
    // 0.22 before the speed has built up.
    const bool moving =
        eng::lengthSquared(_state.Motion->SmoothedHorizVel) > 0.3f || glm::dot(stick, stick) > 0.05f;
    const eng::CharacterController* controller = _state.Body->PlayerCc;
    // Without a controller the hero counts as standing on the ground.
    const bool inAir = (controller && !controller->grounded()) || _state.Motion->Wing.IsGliding;
    const float bloom = _state.Aim->SpreadBloom;
    if (!moving && !inAir && bloom < 0.05f) return 0;

    const float own = _state.Loadout->ActiveWeapon().SpreadDeg;
    // A sniper rifle with almost no spread of its own gets 0.28 rather than 0, so it isn't exact
    // when fired on the move without a scope.
    const float base = !sniper ? std::min(own, 0.52f) : own > 0.01f ? std::min(own, 0.38f) : 0.28f;
    // A weapon with 0.8 of its own is capped at 0.52; moving makes it 0.76, and aiming down sights
    // reduces that to about 0.29.
    const float spread = base + bloom + (moving ? 0.24f : 0) + (inAir ? 0.55f : 0);
    return sights.IsAimingDownSightsOrScoped() ? spread * 0.38f : spread;
}

// Falls back from the muzzle tip to a point ahead of the weapon socket, then to one above the
// hero's position, so there is a start point even without a weapon model.
glm::vec3 Firing::MuzzlePoint() const {
    const HeroBody& body = *_state.Body;
    if (body.PlayerMuzzleTip) return body.PlayerMuzzleTip->position();
    if (!body.PlayerWeaponSocket) return body.Position() + eng::kUp;
    return body.PlayerWeaponSocket->position() + body.PlayerGo->forward() * 0.45f + eng::kUp * 0.12f;
}

void Firing::FirePellets(const WeaponShot& shot, int count, float spread) {
    const WeaponSlotDef& weapon = _state.Loadout->ActiveWeapon();
    // Only the muzzle effect is directed at this point; the pellets follow the aim ray.
    const glm::vec3 target =
        _uses.View.Targeting().ResolveCrosshairTargetPoint(shot.AimRay, weapon.Range).Point;
    _uses.Effects.Shots().SpawnWeaponMuzzleAndShellPcVfx(shot.WeaponClass, weapon.ModelId, shot.Muzzle,
                                                         shot.DirectionTo(target),
                                                         _state.Body->PlayerWeaponSocket);

    const eng::Camera* camera = _state.Aim->MainCamera;
    const glm::vec3 right = camera ? camera->object().right() : _state.Body->PlayerGo->right();
    const glm::vec3 up = camera ? camera->object().up() : eng::kUp;
    // A shotgun keeps a cone of at least 3.4 degrees even when the spread is 0. A spread of 2
    // gives it 4.
    const float cone = shot.WeaponClass == WeaponClass::Shotgun ? std::max(2 * spread, 3.4f) : spread;
    for (int pellet = 0; pellet < count; ++pellet) {
        const glm::vec2 deviation = PelletDeviation(_state.Random, pellet, count, cone);
        // The right factor acts first, so a pellet is tilted about the camera's right axis and
        // then turned about its up axis. The offsets thus follow the picture, not the world.
        const glm::quat turn = eng::angleAxis(deviation.x, up) * eng::angleAxis(deviation.y, right);
        // The ray's origin is the same for all pellets and only its direction differs. Each one is
        // passed the full damage of the shot, not a share of it.
        _uses.Bullets.PerformHitscanShot(
            {.Muzzle = shot.Muzzle,
             .AimRay = {shot.AimRay.origin, glm::normalize(turn * shot.AimRay.direction)},
             .MaxDist = weapon.Range,
             .Damage = shot.Damage,
             .WeaponClass = shot.WeaponClass});
    }
}

} // namespace lumivex
