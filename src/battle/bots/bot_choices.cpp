/*
 * Answers two questions for a bot: where to go in the current mode, and when to cast. The goal is
 * worked out from the shared state at each call and nothing of it is stored, so a bot changes
 * course once a pole, the chest or its carrier changes. Casting keeps its state in the bot's two
 * cooldowns, which are counted down first and refilled just before a cast. The first skill takes
 * precedence over the second.
 */
#include "battle/bots/bot_choices.h"

#include "battle/bots/bot_step.h"
#include "battle/skills/bot_skills.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "content/game_mode.h"
#include "content/occupation.h"
#include "content/teams.h"
#include "engine/random.h"

#include <algorithm>
#include <optional>

namespace lumivex {

namespace {

constexpr float kHealRange = 9;
/// Fractions of full health below which a healer helps a teammate, and any bot protects itself.
constexpr float kHealBelow = 0.72f, kSelfHelpBelow = 0.82f;

bool IsHealer(const BotActor& bot) {
    return bot.Occupation == Occupation::Guardian || bot.Occupation == Occupation::Chemist;
}

std::optional<glm::vec3> TreasureGoalOf(const BattleState& state, const BotActor& bot) {
    const TreasureGoal& treasure = state.Goals->Treasure;
    const eng::Object* vault = bot.IsAlly() ? treasure.BlueTreasureVaultGo : treasure.RedTreasureVaultGo;
    const glm::vec3& base = bot.IsAlly() ? state.Arena->BlueBasePos : state.Arena->RedBasePos;
    const glm::vec3 home = vault ? vault->position() : base;
    if (bot.CarryingTreasure) return home;

    const auto carrier = treasure.TreasureCarrierBot.lock();
    // The order of these tests is the priority: go after an enemy carrier, bot or player, then
    // fetch the chest, then head home with a teammate who has it. If the player carries it for the
    // bot's own side and no chest is active, there is no goal and the caller falls back.
    if (carrier && carrier->IsPresent() && carrier->Team != bot.Team) return carrier->Root->position();
    if (treasure.PlayerCarryingTreasure && !bot.IsAlly()) return state.Body->Position();
    if (treasure.TreasureChestGo && treasure.TreasureChestGo->active())
        return treasure.TreasureChestGo->position();
    if (carrier && carrier->Alive && carrier->Team == bot.Team) return home;
    return std::nullopt;
}

/// The pole that comes `order`-th by its distance from a base.
const CtfFlagpoleState& PoleByDistance(const std::vector<CtfFlagpoleState>& poles, const glm::vec3& base,
                                       std::size_t order) {
    // Ties go to the lower index. Distances of 10, 20 and 20 give the ranks 0, 1 and 2; without
    // the tie-break both far poles would have one nearer pole, and rank 2 would be missing.
    const auto isNearer = [&](const CtfFlagpoleState& a, const CtfFlagpoleState& b) {
        const float toA = glm::distance(a.Position, base), toB = glm::distance(b.Position, base);
        return toA < toB || (toA == toB && a.Index < b.Index);
    };
    for (const CtfFlagpoleState& pole : poles) {
        const auto nearer = std::ranges::count_if(
            poles, [&](const CtfFlagpoleState& other) { return isNearer(other, pole); });
        if (static_cast<std::size_t>(nearer) == order) return pole;
    }
    // Reached when no pole has that rank. The list must not be empty, which the caller checks.
    return poles.front();
}

/// Shares the poles out among the bots of a side, the nearest to its base first, so that equal sides start
/// alike. Each bot moves on from a pole that its side has hoisted.
std::optional<glm::vec3> FlagGoalOf(const BattleState& state, const BotActor& bot) {
    const auto& poles = state.Goals->Flags.CtfPoles;
    if (poles.empty()) return std::nullopt;
    // Counts the bots of the same team listed before this one, without remote players. With three
    // poles the fourth bot gets 3 % 3 = 0, the nearest pole again.
    std::size_t first = 0;
    for (const BotActor& other : *state.Actors) {
        if (&other == &bot) break;
        if (other.Team == bot.Team && !other.IsRemoteOnlinePlayer) ++first;
    }
    // The sides swap when the local player is on red: allies then count from the red base.
    const bool isBlue = bot.IsAlly() != IsLocalPlayerOnRedMapSide(state);
    const glm::vec3& base = isBlue ? state.Arena->BlueBasePos : state.Arena->RedBasePos;
    for (std::size_t i = 0; i < poles.size(); ++i) {
        const CtfFlagpoleState& pole = PoleByDistance(poles, base, (first + i) % poles.size());
        if (pole.OwnerTeam != OwnerOfTeam(bot.Team) || !pole.IsHoistedTop) return pole.Position;
    }
    // The bot's side has hoisted all poles, so it returns to the one it began with.
    return PoleByDistance(poles, base, first % poles.size()).Position;
}

bool WantsSecondSkill(const BotStep& step) {
    const BotTarget& target = step.Target;
    if (step.Bot.Occupation == Occupation::Assassin)
        return target.InSight && target.Distance >= 3.2f && target.Distance <= 12.5f;
    // Healers may cast without seeing the target, other classes may not.
    return target.Distance < 22 && (target.InSight || IsHealer(step.Bot));
}

} // namespace

glm::vec3 ResolveBotModeObjectiveGoal(const BattleState& state, const BotActor& bot,
                                      const BotTarget& target) {
    // Serves the other modes, and also flags and treasure when they yield no goal.
    const glm::vec3 fallback = target.Exists() ? target.Position : bot.PatrolPoint;
    switch (state.Setup->SelectedGameMode) {
    case GameMode::Domination:
        return state.Arena->CaptureCenter;
    case GameMode::CaptureTheFlag:
        return FlagGoalOf(state, bot).value_or(fallback);
    case GameMode::Treasure:
        return TreasureGoalOf(state, bot).value_or(fallback);
    default:
        return fallback;
    }
}

void BotChoices::UpdateBotSkills(const BotStep& step) {
    BotActor& bot = step.Bot;
    auto& [first, second] = bot.SkillCds;
    CountDown(first, step.Rates.Dt);
    CountDown(second, step.Rates.Dt);

    // The second skill is used only while the first one recharges.
    if (first <= 0) {
        // A ready first skill that isn't wanted holds the second one back too.
        if (!WantsFirstSkill(step)) return;
        // Lasts 9.5 to 12.3 seconds, so bots that cast together drift apart.
        first = 9.5f + _state.Random.range(0.0f, 2.8f);
        _skills.OfBots().CastBotClassSkill(bot, 0, step.Target.Root);
    } else if (second <= 0 && WantsSecondSkill(step)) {
        second = 11.5f + _state.Random.range(0.0f, 3.5f);
        _skills.OfBots().CastBotClassSkill(bot, 1, step.Target.Root);
    }
}

bool BotChoices::WantsFirstSkill(const BotStep& step) const {
    const BotActor& bot = step.Bot;
    const BotTarget& target = step.Target;
    // Assassins are decided here, so low health doesn't make them cast.
    if (bot.Occupation == Occupation::Assassin)
        return target.Distance >= 6.5f && target.Distance <= 26 && bot.StealthTimer <= 0.1f;
    // Asks for no target. With 1000 full health it applies below 820.
    if (bot.Hp < kSelfHelpBelow * bot.MaxHp) return true;
    if (IsHealer(bot)) return IsHealingNeeded(bot);
    return target.InSight && target.Distance < 18;
}

bool BotChoices::IsHealingNeeded(const BotActor& healer) const {
    const glm::vec3 position = healer.Root->position();
    const HeroVitals& hero = *_state.Vitals;
    // The player's health is kept apart from that of the actors, so it gets its own test, for
    // allied healers only.
    if (healer.IsAlly() && hero.PlayerAlive && hero.PlayerHp < kHealBelow * hero.PlayerMaxHp &&
        glm::distance(position, _state.Body->Position()) <= kHealRange)
        return true;
    // The healer itself passes the team test, but `WantsFirstSkill` gets here only when it has 82%
    // of its health or more, so it can't fall under the 72% limit.
    for (const BotActor& other : *_state.Actors) {
        if (other.Team == healer.Team && other.IsPresent() && other.Hp < kHealBelow * other.MaxHp &&
            glm::distance(position, other.Root->position()) <= kHealRange)
            return true;
    }
    return false;
}

} // namespace lumivex
