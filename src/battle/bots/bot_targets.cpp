/*
 * Decides whom a bot fights this frame. ChooseTarget collects the player and the hostile actors as
 * scored candidates in one sorted list, then tests sight from the best score down and takes the
 * first that passes. Opponents hidden by stealth are dropped before scoring, so they are not even
 * returned as an unseen target. The list is a member that each call clears and refills, so its
 * contents mean nothing between calls.
 */
#include "battle/bots/bot_targets.h"

#include "battle/arena/combat_rays.h"
#include "battle/arena/visibility.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/mode_goals.h"
#include "engine/clock.h"
#include "progression/growth/skill_ids.h"

namespace lumivex {

namespace {

// Sight ends at 74 exactly, while a concussed bot still sees a candidate at exactly 2.4.
constexpr float kSightRange = 74, kConcussedSightRange = 2.4f;
/// Within it a stealthed actor is noticed.
constexpr float kStealthedActorRange = 3.8f;
/// Metres by which a candidate counts as nearer.
constexpr float kCarrierBonus = 18, kRetaliationBonus = 14, kWoundedBonus = 8;
constexpr double kRetaliationSeconds = 4.5;

// By stealth level: the better the skill, the closer a bot must come to notice the player.
constexpr LevelTable<float> kHeroRevealDistance{5.2f, 4.6f, 4.0f, 3.4f, 2.8f};
// The share taken off the reveal distance: with 0.30, a distance of 4.0 shrinks to 2.8.
constexpr LevelTable<float> kCounterReconReduction{0.15f, 0.22f, 0.30f, 0.38f, 0.45f};

// The two bonuses add up: a treasure carrier with 30 of 100 health gets 18 + 8 = 26.
float Bonus(bool carriesTreasure, float hp, float maxHp) {
    return (carriesTreasure ? kCarrierBonus : 0) + (hp < 0.38f * maxHp ? kWoundedBonus : 0);
}

} // namespace

BotTarget BotTargets::ChooseTarget(const BotStep& step) {
    _candidates.clear();
    ConsiderPlayer(step);
    ConsiderActors(step);
    // Any visible candidate beats every hidden one, so no ray is needed after the first that gets through.
    for (const Candidate& candidate : _candidates) {
        if (CanSee(step, candidate)) return ToTarget(candidate, true);
    }
    // With nobody in sight the best score is still returned, with InSight false; only an empty
    // list gives a target that doesn't exist.
    return _candidates.empty() ? BotTarget() : ToTarget(_candidates.front(), false);
}

void BotTargets::ConsiderPlayer(const BotStep& step) {
    const BotActor& bot = step.Bot;
    const HeroVitals& vitals = *_state.Vitals;
    if (!IsEnemyOfLocalPlayer(_state, bot) || !vitals.PlayerAlive || !_state.Body->PlayerGo ||
        vitals.PlayerSpawnProtection > 0)
        return;
    const glm::vec3 position = _state.Body->Position();
    const float distance = glm::distance(step.Position, position);
    // Checked before scoring, since no bonus may make a stealthed player a target.
    if (IsPlayerHidden(distance)) return;

    float bonus = Bonus(_state.Goals->Treasure.PlayerCarryingTreasure, vitals.PlayerHp, vitals.PlayerMaxHp);
    // ActorDamage::ReactToHit records both values when the local player's hit lands.
    if (bot.LastDamagedByPlayer && eng::gameTime() - bot.LastDamagedByPlayerTime < kRetaliationSeconds)
        bonus += kRetaliationBonus;
    // Scores may be negative: a carrier 30 away who has just hit the bot scores 30 - 18 - 14 = -2
    // and beats a healthy opponent at 5.
    Insert({.Score = distance - bonus, .Distance = distance, .Position = position});
}

void BotTargets::ConsiderActors(const BotStep& step) {
    for (BotActor& other : *_state.Actors) {
        // The team test also keeps the bot from choosing itself.
        if (other.Team == step.Bot.Team || !other.IsPresent() || other.SpawnProtection > 0) continue;
        const glm::vec3 position = other.Root->position();
        const float distance = glm::distance(step.Position, position);
        if (other.StealthTimer > 0 && distance > kStealthedActorRange) continue;
        Insert({.Score = distance - Bonus(other.CarryingTreasure, other.Hp, other.MaxHp),
                .Distance = distance,
                .Position = position,
                .Actor = &other});
    }
}

// Keeps the list sorted by ascending score at each insertion, which ChooseTarget relies on when it
// stops at the first visible candidate.
void BotTargets::Insert(const Candidate& candidate) {
    // Behind its equals: ties go to the player, then to the earlier actor.
    const auto place =
        std::upper_bound(_candidates.begin(), _candidates.end(), candidate.Score,
                         [](float score, const Candidate& other) { return score < other.Score; });
    _candidates.insert(place, candidate);
}

bool BotTargets::IsPlayerHidden(float distance) const {
    if (_state.Status->StealthTimer <= 0) return false;
    // An active counter-recon timer overrides the skill levels: the player is noticed only within
    // 1.
    if (_state.Status->CounterReconTimer > kConditionActiveAbove) return distance > 1;
    float reveal = AtLevel(kHeroRevealDistance, LearnedSkillLevel(kSkillStealth));
    if (const int level = LearnedSpecialSkillLevel(*_state.Setup, kSkillCounterRecon); level > 0)
        reveal *= 1 - AtLevel(kCounterReconReduction, level);
    return distance > reveal;
}

// The cheap distance and smoke tests come first, so that the ray is cast only for candidates that
// pass them.
bool BotTargets::CanSee(const BotStep& step, const Candidate& candidate) const {
    if (candidate.Distance >= kSightRange) return false;
    if (step.Bot.ConcussBlindTimer > kConditionActiveAbove && candidate.Distance > kConcussedSightRange)
        return false;
    if (IsVisionBlockedBySmoke(_state, step.Position, candidate.Position)) return false;
    const BotActor* actor = candidate.Actor;
    const glm::vec3 chest = candidate.Position + eng::kUp * (actor && actor->IsBoss ? 1.8f : 1.02f);
    return HasCombatWorldLineOfSight(_state, step.EyePoint(), chest,
                                     {.TargetRoot = actor ? actor->Root.get() : nullptr});
}

// A candidate without an actor is the player, so Root then comes from the player's own object.
BotTarget BotTargets::ToTarget(const Candidate& candidate, bool inSight) const {
    return {.Root = candidate.Actor ? candidate.Actor->Root : _state.Body->PlayerGo,
            .Actor = candidate.Actor,
            .IsPlayer = !candidate.Actor,
            .Position = candidate.Position,
            .Distance = candidate.Distance,
            .InSight = inSight};
}

} // namespace lumivex
