/*
 * Closes a match once and settles it. `FinishMatch` sets the result, stops flight, scope and
 * input, plays the end poses, pays the rewards and only then raises the event. The pay and its
 * summaries travel through the `LastMatch` fields of the match progress, which must therefore be
 * complete before listeners are told.
 */
#include "battle/combat/match_end.h"

#include "audio/sound_synthesizer.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/free_for_all.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "battle/view/scope.h"
#include "battle/view/view_facade.h"
#include "content/maps/map_level.h"
#include "engine/clock.h"
#include "models/animation/skeleton_animator.h"
#include "progression/game_systems.h"
#include "progression/growth/boss_mastery.h"
#include "progression/growth/military_rank.h"
#include "progression/growth/mission_log.h"
#include "progression/wallet.h"

namespace lumivex {

namespace {

struct ResultPay {
    int Stars, Steel, Composite;
};
constexpr ResultPay kWinPay{.Stars = 160, .Steel = 3, .Composite = 2};
constexpr ResultPay kLossPay{.Stars = 55, .Steel = 1, .Composite = 1};
// Paid on a win and a loss alike, on top of the fixed stars.
constexpr int kStarsPerKill = 12;
constexpr int kMinKillsForMvpPose = 3;

} // namespace

void MatchEnd::FinishMatch(bool blueWon) {
    MatchProgress& match = *_state.Match;
    if (match.IsMatchEnded || AwaitsRoom(_state)) return;
    // Set before anything else, so that a second call during the steps below returns at once.
    match.IsMatchEnded = true;
    match.HasWon = blueWon;
    CountFreeForAllScores(_state);
    _state.Motion->Wing.IsWingFlying = false;
    _view.Sights().SetPlayerScopeHidden(false);
    _state.Input->ResetAll();

    PlayEndPose(blueWon);
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayMatchResult(blueWon);

    // Cleared even if no game systems exist to fill them; otherwise the result would show the
    // previous match's rewards.
    match.LastMatchGainedHonor = match.LastMatchGainedGold = match.LastMatchGainedMedals = 0;
    match.LastMatchRankPromoted = false;
    match.LastMatchRankSummary.clear();
    match.LastMatchBossBookDropSummary.clear();
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) PayRewards(*systems, blueWon);
    _state.Events->OnMatchFinished.raise(blueWon);
}

void MatchEnd::PlayEndPose(bool won) {
    // Nobody steps the others any more.
    for (const BotActor& actor : *_state.Actors) {
        if (actor.IsPresent() && actor.Animator) actor.Animator->Stand();
    }
    eng::Object* hero = _state.Body->PlayerGo;
    // A dead or hidden hero gets no pose, and so no victory effect either.
    if (!_state.Vitals->PlayerAlive || !hero || !hero->active() || !_state.Body->PlayerAnimator) return;
    // The third argument of success is the kill count: from 3 kills on the clip is asked for in
    // its MVP form, whether the match was won or lost.
    _state.Body->PlayerAnimator->PlayLxChibiMatchEndClip(won, _state.Match->Kills >= kMinKillsForMvpPose);
    if (!won) return;
    _effects.Fx().SpawnAuthenticPcVfx(
        kHeroBirthVfx, hero->position() + eng::kUp * 0.1f,
        {.Rotation = hero->rotation(), .Parent = hero, .Scale = 0.9f, .Life = 2.8f});
}

void MatchEnd::PayRewards(LumivexGameSystems& systems, bool won) {
    // Lives until the end of the function, so it spans every change to the player's holdings
    // below.
    const PlayerChanges::SaveBatch batch(systems);
    MatchProgress& match = *_state.Match;
    const MatchRewards rewards =
        systems.Rank().RecordMatchCombatRankProgress(won, match.Kills, match.Assists);
    match.LastMatchGainedHonor = rewards.Honor;
    match.LastMatchGainedGold = rewards.Gold;
    match.LastMatchGainedMedals = rewards.Medals;
    match.LastMatchRankPromoted = rewards.Promoted;
    match.LastMatchRankSummary = rewards.Summary;

    if (IsBossMode(*_state.Setup)) {
        const MapLevelRecord* map = SelectedMapRecord(*_state.Setup);
        // A selection without a map record falls back to a fixed level code, so the drop is always
        // asked for with a code.
        const std::string drop = systems.Bosses().RecordBossBookDrop(map ? map->Code : "LEVEL10001", won);
        // The separator goes in only between two texts that both exist, never at the start or end
        // of the summary.
        if (!drop.empty() && !match.LastMatchRankSummary.empty()) match.LastMatchRankSummary += "  •  ";
        match.LastMatchRankSummary += drop;
        match.LastMatchBossBookDropSummary = drop;
    }

    const ResultPay& pay = won ? kWinPay : kLossPay;
    // A win with 5 kills gives 12 * 5 + 160 = 220 stars, a loss without kills 55. The 64-bit
    // factor widens the product before it is added.
    Earn(systems.LocalStars, std::int64_t{kStarsPerKill} * match.Kills + pay.Stars);
    Earn(systems.SteelCount, pay.Steel);
    Earn(systems.CompositeCount, pay.Composite);
    if (won) systems.MissionProgress().RecordMissionProgress("win_1", 1);
    // Comes last, so whoever is notified finds all balances already updated.
    systems.NotifyChanged();
}

} // namespace lumivex
