/*
 * Decides which of its two weapons a bot holds, spaces its shots into bursts and works out each
 * shot before BotShots fires it. ChooseWeapon has to run before WeaponOf in a frame, because a
 * switch changes the model id that WeaponOf looks up. UpdateTrigger then takes that weapon through
 * the burst timers, the damage roll and the choice of an aim point. The timers live on the actor,
 * so one object serves all bots and itself keeps just the list of weapons seen in this match.
 */
#include "battle/bots/bot_fire.h"

#include "battle/actors/actor_factory.h"
#include "battle/arena/combat_rays.h"
#include "battle/bots/bot_shots.h"
#include "battle/bots/bot_step.h"
#include "battle/combat/damage_rolls.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/stealth_look.h"
#include "battle/skills/boss_skills.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_motion.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "engine/random.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr int kBossDamage = 195;
// Used for the line of sight as well as for the aim, so the shot goes to the very point that was
// tested.
constexpr glm::vec3 kDeployableAimOffset{0, 0.55f, 0};

// A dot product of 0.58 allows about 54 degrees to either side. A target within about 0.22 units
// counts as faced, which also keeps normalize away from a zero vector.
bool IsFacingTarget(const BotStep& step) {
    const glm::vec3 offset = step.OffsetTo(step.Target.Position);
    return eng::lengthSquared(offset) < 0.05f ||
           glm::dot(step.Bot.Root->forward(), glm::normalize(offset)) >= 0.58f;
}

int BurstLength(const BotActor& bot, const BotWeapon& weapon) {
    if (bot.IsBoss || weapon.Traits().IsSingleShot) return 1;
    return weapon.Class == WeaponClass::MachineGun ? 9 : 6;
}

/// From the start of one burst to that of the next.
float BurstGap(const BotActor& bot, const BotWeapon& weapon) {
    // The gap holds back the next burst only if it outlasts the burst itself, since AdvanceBurst
    // also waits for the last shot.
    if (bot.IsBoss) return 0.62f;
    return weapon.Traits().IsSingleShot ? std::max(0.68f, weapon.ShotInterval()) : 0.2f;
}

// Radius of the random sphere around the aim point. It is a length at the target, not an angle, so
// distance doesn't widen it.
float AimErrorRadius(WeaponClass weapon) {
    if (weapon == WeaponClass::SniperRifle) return 0.045f;
    return weapon == WeaponClass::Pistol || weapon == WeaponClass::Crossbow ? 0.085f : 0.125f;
}

glm::vec3 MuzzlePoint(const BotActor& bot) {
    if (bot.IsBoss) return BossMuzzle(bot);
    if (bot.MuzzleTip) return bot.MuzzleTip->position();
    return bot.Root->position() + eng::kUp * 0.98f + bot.Root->forward() * 0.35f;
}

} // namespace

const BotWeapon& BotFire::WeaponOf(const BotActor& bot) { return FindWeapon(bot.WeaponModelId); }

// Adds a weapon on its first lookup. The list has to be a deque: appending to one leaves
// references to older elements valid, and callers keep such references.
const BotWeapon& BotFire::FindWeapon(const std::string& modelId) {
    const auto known = std::ranges::find(_weapons, modelId, &BotWeapon::ModelId);
    return known == _weapons.end() ? _weapons.emplace_back(modelId) : *known;
}

// Expects both model ids to be filled, which ChooseWeapon checks first.
bool BotFire::PrefersSecondary(const BotActor& bot, float distance) {
    const WeaponClass secondary = FindWeapon(bot.SecondaryWeaponModelId).Class;
    switch (bot.Occupation) {
    case Occupation::Guardian:
        return distance > 15.5f && secondary == WeaponClass::Bow;
    // The roll is repeated in each frame in which a switch is allowed, so what spaces out the
    // changes is the cooldown, not the chance.
    case Occupation::Gunner:
        return distance >= 6.5f && distance <= 22 && _state.Random.chance(0.35f);
    // Near means the pistol, if there is one. At 20 units the secondary is preferred too, unless
    // the primary is a sniper rifle.
    case Occupation::Assassin:
        return distance <= 11.5f ? secondary == WeaponClass::Pistol
                                 : FindWeapon(bot.PrimaryWeaponModelId).Class != WeaponClass::SniperRifle;
    default:
        return distance <= 12.5f && secondary == WeaponClass::GrenadeLauncher;
    }
}

void BotFire::ChooseWeapon(const BotStep& step) {
    BotActor& bot = step.Bot;
    if (bot.IsBoss || bot.IsMonsterMinion || bot.IsMutant || IsSocialParkMode(*_state.Setup)) return;
    // The weapon stays put during a dash and its wind-up; BotMoves::EndDash draws the gun
    // afterwards.
    if (bot.SpurtWindupTimer > 0 || bot.SpurtDashTimer > 0 || bot.BotWeaponSwapCd > 0 || !step.Target.InSight)
        return;
    if (bot.PrimaryWeaponModelId.empty() || bot.SecondaryWeaponModelId.empty()) return;

    const std::string& chosen =
        PrefersSecondary(bot, step.Target.Distance) ? bot.SecondaryWeaponModelId : bot.PrimaryWeaponModelId;
    // The exact comparison settles nearly every frame, and is the cheap one.
    if (chosen == bot.WeaponModelId || eng::equalCaseless(chosen, bot.WeaponModelId) ||
        eng::equalCaseless(bot.PrimaryWeaponModelId, bot.SecondaryWeaponModelId))
        return;
    _factory.SwitchBotActiveWeapon(bot, chosen);
    // Starts only after a real switch. Without it a bot at the edge of a distance band would swap
    // back and forth.
    bot.BotWeaponSwapCd = _state.Random.range(3.2f, 4.8f);
}

// A shot at a deployable returns false like a ray does, so the bot's body still settles in that
// frame.
bool BotFire::UpdateTrigger(const BotStep& step, const BotWeapon& weapon) {
    if (!AdvanceBurst(step, weapon)) return false;

    BotActor& bot = step.Bot;
    bot.RadarFireTimer = 2.6f;
    ++_state.Probes->DebugBotShotsFiredCount;
    _effects.Stealth().BreakBotStealth(bot, true);
    if (bot.Animator) bot.Animator->TriggerActionOverlay("stdshoot", {});

    BotShot shot{.Weapon = weapon, .Muzzle = MuzzlePoint(bot)};
    // Has to come before Aim, which raises the aim point for a headshot.
    RollDamage(bot, shot);
    if (const DeployablePtr deployable = FindDeployableTarget(step)) {
        shot.AimPoint = deployable->Go->position() + kDeployableAimOffset;
        _shots.FireAtDeployable(shot, deployable);
        return false;
    }
    Aim(step, shot);
    return _shots.FireAtTarget(step, shot);
}

// The timers run on while the bot looks elsewhere, so it may fire as soon as it has turned round.
bool BotFire::AdvanceBurst(const BotStep& step, const BotWeapon& weapon) {
    BotActor& bot = step.Bot;
    bot.FireTimer -= step.Rates.Dt;
    if (bot.BurstShotsRemaining > 0) bot.BurstTimer -= step.Rates.Dt;
    if (!IsFacingTarget(step)) return false;

    if (bot.FireTimer <= 0 && bot.BurstShotsRemaining < 1) {
        bot.BurstShotsRemaining = BurstLength(bot, weapon);
        // Lets the first shot leave in this same frame. A machine gun's burst thus goes from 9 to
        // 8 at once.
        bot.BurstTimer = 0;
        bot.FireTimer = BurstGap(bot, weapon) + 0.16f * _state.Random.unit();
    }
    if (bot.BurstShotsRemaining < 1 || bot.BurstTimer > 0) return false;
    --bot.BurstShotsRemaining;
    // Set, not added to, so a long frame fires one shot and doesn't catch up on others.
    bot.BurstTimer = weapon.ShotInterval();
    return true;
}

void BotFire::RollDamage(const BotActor& bot, BotShot& shot) {
    if (bot.IsBoss) {
        shot.Damage = kBossDamage;
        return;
    }
    shot.IsCrit =
        RollWeaponStatCritical(_state, shot.Weapon.Class == WeaponClass::SniperRifle ? 0.24f : 0.15f);
    shot.IsHeadshot = !shot.Weapon.Traits().IsSingleShot && _state.Random.chance(0.14f);
    shot.Damage = RollWeaponStatDamageVariance(_state, shot.Weapon.BaseDamage());
    // The critical factor comes on top of the variance: a roll of 50 becomes 71.
    if (shot.IsCrit) shot.Damage = eng::roundEven(static_cast<float>(shot.Damage) * 1.42f);
}

void BotFire::Aim(const BotStep& step, BotShot& shot) {
    const BotTarget& target = step.Target;
    glm::vec3 velocity = _state.Motion->SmoothedHorizVel;
    if (const BotActor* actor = target.Actor)
        velocity = actor->IsRemoteOnlinePlayer ? actor->RemoteNetVel : actor->SmoothedHorizVel;
    // Without the vertical part, a hopping target doesn't pull the aim up or down. BotShots reuses
    // this velocity with a projectile's own flight time.
    shot.LeadVelocity = eng::flat(velocity);

    // At 29 units the lead is 0.2 s, so a target running at 5 units a second is led by 1 unit. The
    // cap is reached at 46.4 units.
    const float leadTime = std::min(target.Distance / 145, 0.32f);
    shot.AimPoint = target.Position + eng::kUp * (shot.IsHeadshot ? 1.18f : 0.92f) +
                    shot.LeadVelocity * leadTime +
                    _state.Random.insideSphere() * AimErrorRadius(shot.Weapon.Class);
}

// Takes the first match in list order, not the nearest. An enemy within 9.5 units keeps the bot's
// attention instead.
DeployablePtr BotFire::FindDeployableTarget(const BotStep& step) const {
    if (step.Target.Distance <= 9.5f || step.Bot.IsBoss) return {};
    for (const DeployablePtr& deployable : _state.Field->Deployables) {
        if (!deployable->Destructible || deployable->OwnerTeam == step.Bot.Team || !deployable->Go) continue;
        const glm::vec3 position = deployable->Go->position();
        if (glm::distance(step.Position, position) <= 14 &&
            HasCombatWorldLineOfSight(_state, step.EyePoint(), position + kDeployableAimOffset,
                                      {.TargetRoot = deployable->Go}))
            return deployable;
    }
    return {};
}

} // namespace lumivex
