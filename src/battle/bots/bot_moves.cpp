/*
 * Turns a bot's target and goal into a velocity, eases it and applies it to the step's working
 * position through Move, which handles the walls. UpdateSpeedRollAndDash must run first in the
 * frame, because it sets the MoveSpeed that walking and strafing read. Roam follows waypoints or
 * the goal, Flee and WalkAround handle mutants and their prey, and Manoeuvre is for combat. Roam,
 * Flee and WalkAround share one stuck detector and the blocked timer on the actor, so a failure in
 * one changes what the others do in the next seconds.
 */
#include "battle/bots/bot_moves.h"

#include "battle/actors/actor_factory.h"
#include "battle/actors/actor_kinds.h"
#include "battle/arena/ground.h"
#include "battle/arena/navigation.h"
#include "battle/bots/bot_step.h"
#include "battle/bots/bot_weapon.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/visible_actions.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_setup.h"
#include "content/game_mode.h"
#include "content/maps/map_nav_data.h"
#include "engine/geometry.h"
#include "engine/random.h"
#include "models/animation/skeleton_animator.h"
#include "net/room_actions.h"

#include <cmath>
#include <iterator>
#include <utility>

namespace lumivex {

namespace {

constexpr float kRollSpeed = 6.8f;
// An unhindered dash covers about 4.9 units: 11.6 a second for 0.42 s.
constexpr float kDashSpeed = 11.6f, kDashSeconds = 0.42f, kDashReach = 1.75f;
constexpr int kDashDamage = 340;

constexpr std::size_t kMinWaypointsForPaths = 5;
constexpr float kRepathInterval = 2;
constexpr float kWaypointReach = 2.1f, kPatrolPointReach = 2.4f;
/// A bot that gets no farther than the distance within the time is stuck.
constexpr float kStuckSeconds = 0.55f, kStuckDistance = 0.36f;
/// How long it then avoids the way that it took.
constexpr float kBlockedSeconds = 4.2f;
/// Squared; a bot this near to a point has no direction to it.
constexpr float kArrivedSquared = 0.05f;

// In these modes bots spread out around their goal and are drawn to it even while fighting.
bool HasStandingObjective(const MatchSetup& setup) {
    return setup.SelectedGameMode == GameMode::Domination ||
           setup.SelectedGameMode == GameMode::CaptureTheFlag;
}

struct PreferredRange {
    float Near = 0, Far = 0;
};

PreferredRange RangeOf(WeaponClass weapon) {
    using enum WeaponClass;
    if (weapon == SniperRifle || weapon == Bow || weapon == Crossbow) return {.Near = 12, .Far = 24};
    if (weapon == Shotgun || weapon == Knives) return {.Near = 3.2f, .Far = 7.8f};
    return {.Near = 6.2f, .Far = 14};
}

/// How strongly a bot in combat walks towards its target; negative backs away.
float Approach(const BotActor& bot, const BotWeapon& weapon, float distance) {
    // Low health overrides the weapon's range. With 350 hit points at most, a bot backs away below
    // 112.
    if (!bot.IsBoss && bot.Hp < 0.32f * bot.MaxHp) return -0.55f;
    const PreferredRange range = RangeOf(weapon.Class);
    if (distance > range.Far) return 0.88f;
    // A shotgun bot comes closer at 10 units, edges forward at 5 and backs off at 3. These are
    // weights against the sideways 0.84 in Manoeuvre, not speeds.
    return distance < range.Near ? -0.46f : 0.1f;
}

} // namespace

// Picks a base speed by kind of bot, then multiplies. Buffs are skipped for a treasure carrier,
// but slows apply to everyone.
float BotMoveSpeed(const BattleState& state, const BotActor& bot) {
    float speed = 3.55f;
    if (bot.IsBoss)
        speed = ResolveActiveBossFamilyIndex(*state.Setup) == BossFamily::HeatSlayer ? 3.65f : 2.85f;
    else if (bot.IsMutant)
        speed = IsMotherArchetype(bot.MutantArchetype) ? 4.35f : 4.05f;

    if (bot.CarryingTreasure) {
        speed *= 0.58f;
    } else {
        // Overdrive replaces the speed buff instead of stacking with it, while stealth multiplies
        // either. An ordinary bot with overdrive and stealth gets 3.55 * 1.55 * 1.06, about 5.83.
        if (bot.OverdriveTimer > 0)
            speed *= 1.55f;
        else if (bot.SpeedTimer > 0)
            speed *= 1.35f;
        if (bot.StealthTimer > 0) speed *= 1.06f;
    }
    // The ratio is the part taken away: 0.3 leaves 70 percent of the speed.
    if (bot.AegisSlowTimer > kConditionActiveAbove) speed *= 1 - bot.AegisSlowRatio;
    return bot.MagneticSlowTimer > kConditionActiveAbove ? speed * 0.9f : speed;
}

// Each movement here passes through this call and starts from the position the previous one left,
// so a roll and a walk in the same frame add up.
void BotMoves::Move(BotStep& step, const glm::vec3& velocity) {
    step.Position = MoveBotAvoidingWalls(_state, step.Position, velocity * step.Rates.Dt, step.Bot.IsBoss);
}

void BotMoves::UpdateSpeedRollAndDash(BotStep& step) {
    BotActor& bot = step.Bot;
    if (bot.BotDodgeRollTimer > 0) {
        bot.BotDodgeRollTimer -= step.Rates.Dt;
        Move(step, bot.BotDodgeRollDir * kRollSpeed);
    }
    // Stays 0 during a wind-up or dash. The walking methods may still run later in the frame, and
    // with 0 their eased velocity fades out instead of driving the bot on.
    step.MoveSpeed = 0;
    if (bot.SpurtWindupTimer > 0)
        WindUp(step);
    else if (bot.SpurtDashTimer > 0)
        Dash(step);
    else
        step.MoveSpeed = BotMoveSpeed(_state, bot);
}

// Follows the target until the timer runs out. From then on the direction is fixed, because Dash
// doesn't aim again.
void BotMoves::WindUp(BotStep& step) {
    BotActor& bot = step.Bot;
    const glm::vec3 offset = step.OffsetTo(step.Target.Position);
    if (step.Target.Exists() && eng::lengthSquared(offset) > 0.04f) {
        bot.SpurtDashDir = glm::normalize(offset);
        step.TurnTowards(bot.SpurtDashDir, step.Rates.WindupTurn);
    }
    if (!CountDown(bot.SpurtWindupTimer, step.Rates.Dt)) return;

    _actions.Perform(bot, VisibleAction::kDashStart);
    bot.SpurtDashTimer = kDashSeconds;
    // The hit records belong to one dash; left over, they would spare those hit by the previous
    // one.
    bot.SpurtHitActors.Clear();
    bot.SpurtHitPlayer = false;
    // With no usable direction the bot dashes the way it faces, rather than on the spot.
    if (eng::lengthSquared(bot.SpurtDashDir) < 0.04f) bot.SpurtDashDir = bot.Root->forward();
}

void BotMoves::Dash(BotStep& step) {
    BotActor& bot = step.Bot;
    const glm::vec3 from = step.Position;
    bot.SpurtDashTimer -= step.Rates.Dt;
    Move(step, bot.SpurtDashDir * kDashSpeed);

    // The timer counts down from 0.42, so the blade hits between 0.14 and 0.24 s after the start,
    // roughly 1.6 to 2.8 units along the way.
    const bool bladeIsOut = bot.SpurtDashTimer > 0.18f && bot.SpurtDashTimer < 0.28f;
    if (bladeIsOut && step.Target.Exists() &&
        glm::distance(step.Position, step.Target.Position) <= kDashReach)
        HitWithDash(step);
    // Less than 0.001 units of progress in a frame means a wall, and the dash ends early instead
    // of pushing against it.
    const bool blocked = eng::distanceSquared(from, step.Position) < 0.000001f;
    if (bot.SpurtDashTimer <= 0 || blocked) EndDash(step);
}

void BotMoves::HitWithDash(const BotStep& step) {
    BotActor& bot = step.Bot;
    if (BotActor* victim = step.Target.Actor) {
        // The blade is out for several frames, and Add refuses a victim already struck, so each
        // one is hit once a dash. The flag for the hero does the same below.
        if (!victim->Alive || !bot.SpurtHitActors.Add(*victim)) return;
        _combat.ToActors().ApplyBotDamage(*victim, {.Damage = kDashDamage,
                                                    .Crit = true,
                                                    .HitWorldPos = step.Target.Position + eng::kUp * 0.9f,
                                                    .AttackerName = bot.Name,
                                                    .AttackerBot = bot.Ref(),
                                                    .WeaponRes = "mesh/weapon/knives_01/rv1_lod0",
                                                    .AttackerTeam = bot.Team});
    } else if (!std::exchange(bot.SpurtHitPlayer, true)) {
        // This can cost the attacker its own life, which is why BotFrame checks Alive again after
        // the movement step.
        _combat.ToHero().ApplyDamageToPlayer(kDashDamage, bot.Name, kKillIconClaw, step.Position, bot.Ref());
    }
}

void BotMoves::EndDash(const BotStep& step) {
    BotActor& bot = step.Bot;
    bot.SpurtDashTimer = 0;
    _actions.Perform(bot, VisibleAction::kDashSlash);
    std::string_view gun = bot.SecondaryWeaponModelId;
    // Under 12 units the secondary is drawn, otherwise the primary. A fixed rifle stands in if the
    // chosen id is empty. No swap cooldown starts here, so ChooseWeapon may still change the
    // weapon in this frame.
    if (step.Target.Distance >= 12 || gun.empty()) gun = bot.PrimaryWeaponModelId;
    _factory.SwitchBotActiveWeapon(bot, gun.empty() ? "mesh/weapon/sniperrifle_01/rv1_lod0" : gun);
}

void BotMoves::Greet(BotStep& step) {
    BotActor& bot = step.Bot;
    const glm::vec3 toHero = step.OffsetTo(_state.Body->Position());
    const float squared = eng::lengthSquared(toHero);
    if (_state.Body->PlayerGo && squared > 0.1f && squared < 400)
        step.TurnTowards(toHero, step.Rates.GreetingTurn);

    // The trigger's timer serves as the pause between two cheers here. The hero is faced only
    // within 20 units.
    bot.FireTimer -= step.Rates.Dt;
    if (bot.FireTimer > 0) return;
    bot.FireTimer = _state.Random.range(6.5f, 10.0f);
    if (bot.Animator) bot.Animator->PlayAvatarShowroomIdle("victory");
}

void BotMoves::Roam(BotStep& step) {
    BotActor& bot = step.Bot;
    const MapNavData* nav = _state.Arena->ActiveMapNav.get();
    bot.PathRepathTimer -= step.Rates.Dt;
    // The path is renewed every 2 s because the goal may move. On a map with fewer waypoints this
    // renewal is left out.
    if (nav && nav->Waypoints.size() >= kMinWaypointsForPaths && bot.PathRepathTimer <= 0) {
        bot.PathRepathTimer = kRepathInterval;
        ComputeWaypointPath(_state, bot, step.Position, step.Goal);
    }

    const MoveTarget next = NextMoveTarget(step);
    const glm::vec3 offset = step.OffsetTo(next.Point);
    if (eng::lengthSquared(offset) <= kArrivedSquared) {
        // Standing at the goal isn't being stuck, so the watch starts afresh from here.
        bot.BotStuckTimer = 0;
        bot.BotStuckAnchorPos = step.Position;
        // The bot doesn't move in this branch. Fading the stored velocity keeps it from setting
        // off later at its old pace.
        bot.SmoothedMoveInput = eng::lerp(bot.SmoothedMoveInput, eng::kZero, step.Rates.Braking);
        return;
    }

    WatchForStuck(step, next.Waypoint);
    WalkTowards(step, offset);
}

bool BotMoves::Flee(BotStep& step) {
    const glm::vec3 away = -step.OffsetTo(step.Target.Position);
    // While the blocked timer runs the bot counts as cornered, and BotFrame goes on to let it
    // shoot.
    if (step.Bot.BotBlockedWpTimer > 0 || eng::lengthSquared(away) <= kArrivedSquared) return false;
    // There is no waypoint to ban here, so WatchForStuck leaves the timer alone and it has to be
    // set by hand.
    if (WatchForStuck(step, -1)) step.Bot.BotBlockedWpTimer = kBlockedSeconds;
    WalkTowards(step, away);
    return true;
}

bool BotMoves::WalkAround(BotStep& step) {
    const BotTarget& target = step.Target;
    if (!target.Exists()) return false;
    if (target.InSight && step.Bot.BotBlockedWpTimer <= 0) {
        // Next to its prey a mutant may well stand still, so lack of progress counts only beyond
        // the dash's reach. Once it is stuck, the following frames take the waypoints for 4.2 s.
        if (target.Distance > kDashReach && WatchForStuck(step, -1))
            step.Bot.BotBlockedWpTimer = kBlockedSeconds;
        return false;
    }
    Roam(step);
    return true;
}

void BotMoves::WalkTowards(BotStep& step, const glm::vec3& wanted) {
    BotActor& bot = step.Bot;
    const glm::vec3 direction = SteerBotDirectionAroundObstacles(_state, bot, step.Position, wanted);
    step.TurnTowards(direction, step.Rates.RoamTurn);
    // The velocity is eased, not just the direction, so starts and turns are gradual. Roaming is 6
    // percent slower than combat movement.
    bot.SmoothedMoveInput =
        eng::lerp(bot.SmoothedMoveInput, direction * (step.MoveSpeed * 0.94f), step.Rates.RoamSteering);
    Move(step, bot.SmoothedMoveInput);
}

BotMoves::MoveTarget BotMoves::NextMoveTarget(const BotStep& step) {
    BotActor& bot = step.Bot;
    auto& path = bot.PathWaypoints;
    const MapNavData* nav = _state.Arena->ActiveMapNav.get();
    MoveTarget next{.Point = step.Goal};
    if (nav && !path.empty()) {
        const auto head = [&] { return MoveTarget{nav->Waypoints[path.front()].Position, path.front()}; };
        next = head();
        // A reached waypoint is dropped and the next one used at once, so the bot doesn't pause.
        // After the last one it heads for the goal from the next frame on.
        if (eng::flatDistance(step.Position, next.Point) < kWaypointReach) {
            path.pop_front();
            if (!path.empty()) next = head();
        }
    } else if (eng::flatDistance(step.Position, bot.PatrolPoint) < kPatrolPointReach) {
        bot.PatrolPoint = RandomArenaPoint(_state);
    }

    // Bots that share an objective stand around it instead of on one spot.
    if (path.empty() && HasStandingObjective(*_state.Setup)) {
        // Neighbouring ids stand 1.65 radians apart, about 95 degrees, on a circle of 1.85 units.
        // Four bots thus take four sides, and the fifth lands some 18 degrees beside the first.
        // Negative ids share the place of id 1.
        const float angle = 1.65f * static_cast<float>(bot.SyncedNpcId < 0 ? 1 : bot.SyncedNpcId);
        next.Point += 1.85f * glm::vec3(std::cos(angle), 0, std::sin(angle));
    }
    return next;
}

// Compares the position with the one 0.55 s ago. Less than 0.36 units in between, or about 0.65 a
// second, means stuck, even if the bot was moving to and fro.
bool BotMoves::WatchForStuck(const BotStep& step, int waypoint) {
    BotActor& bot = step.Bot;
    bot.BotStuckTimer += step.Rates.Dt;
    if (bot.BotStuckTimer < kStuckSeconds) return false;
    bot.BotStuckTimer = 0;
    const glm::vec3 anchor = std::exchange(bot.BotStuckAnchorPos, step.Position);
    if (eng::flatDistance(step.Position, anchor) >= kStuckDistance) return false;

    bot.BotFlankSign = -bot.BotFlankSign;
    if (waypoint >= 0) {
        bot.BotBlockedWpId = waypoint;
        bot.BotBlockedWpTimer = kBlockedSeconds;
    }
    // Comes after the ban above, so that the new path is computed with the blocked waypoint
    // already noted on the bot.
    ComputeWaypointPath(_state, bot, step.Position, step.Goal);
    if (bot.PathWaypoints.empty() && !step.Target.Exists()) bot.PatrolPoint = RandomArenaPoint(_state);
    // Only a bot on the ground hops; in the air this would restart its jump.
    if (!bot.IsBoss && bot.HopOffsetY <= 0.02f) bot.HopVelY = 2.95f;
    return true;
}

void BotMoves::Manoeuvre(BotStep& step, const BotWeapon& weapon) {
    BotActor& bot = step.Bot;
    const glm::vec3 offset = step.OffsetTo(step.Target.Position);
    if (eng::lengthSquared(offset) <= kArrivedSquared) return;
    const glm::vec3 ahead = glm::normalize(offset);
    step.TurnTowards(ahead, step.Rates.CombatTurn);
    Strafe(bot, weapon, step.Rates.Dt);

    // Adds up three wishes: towards the objective, sideways and nearer or farther. For a carrier
    // the objective weighs 1.15 and so outweighs each of the others.
    const glm::vec3 desired = ObjectivePush(step) + glm::cross(eng::kUp, ahead) * (0.84f * bot.StrafeSign) +
                              ahead * Approach(bot, weapon, step.Target.Distance);
    const glm::vec3 direction = SteerBotDirectionAroundObstacles(_state, bot, step.Position, desired);
    bot.SmoothedMoveInput =
        eng::lerp(bot.SmoothedMoveInput, direction * step.MoveSpeed, step.Rates.CombatSteering);
    Move(step, bot.SmoothedMoveInput);
}

void BotMoves::Strafe(BotActor& bot, const BotWeapon& weapon, float dt) {
    bot.StrafeTimer -= dt;
    if (bot.StrafeTimer > 0) return;
    bot.StrafeSign = -bot.StrafeSign;
    bot.StrafeTimer = _state.Random.range(0.72f, 1.4f);
    const bool rockets = weapon.Class == WeaponClass::Rpg;
    // Changing sides may come with a hop, twice as often for a bot with rockets.
    if (!bot.IsBoss && bot.HopOffsetY <= 0.01f && _state.Random.chance(rockets ? 0.52f : 0.26f))
        bot.HopVelY = rockets ? 3.15f : 2.85f;
}

glm::vec3 BotMoves::ObjectivePush(const BotStep& step) const {
    const BotActor& bot = step.Bot;
    const glm::vec3 offset = step.OffsetTo(step.Goal);
    // Within about 3.2 units of the goal the pull stops, leaving the bot free to fight there.
    if (bot.IsBoss || eng::lengthSquared(offset) <= 10) return eng::kZero;
    if (!bot.CarryingTreasure && !HasStandingObjective(*_state.Setup)) return eng::kZero;
    return glm::normalize(offset) * (bot.CarryingTreasure ? 1.15f : 0.55f);
}

} // namespace lumivex
