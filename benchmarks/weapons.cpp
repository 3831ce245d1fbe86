/*
 * Measures one shotgun shot and one frame's worth of HUD lists, both on a firing range with a
 * crowd of dummies. The shot benchmark restores the same starting conditions after every shot
 * while the clock is paused. The HUD benchmark keeps its lists between fills and first checks that
 * a repeated fill allocates nothing.
 */
#include "battle/feeds/feeds_facade.h"
#include "battle/feeds/minimap_feed.h"
#include "battle/feeds/plate_feed.h"
#include "battle/feeds/scoreboard_feed.h"
#include "battle/feeds/status_feed.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_progress.h"
#include "battle/weapons/firing.h"
#include "benchmarks/allocations.h"
#include "benchmarks/target.h"
#include "progression/growth/skill_ids.h"
#include "tests/support/firing_range.h"

#include <vector>

namespace {

using namespace lumivex;

const Target shotTarget{"Shot/pellets:8/actors:16", 5};

/// The others stand in rows ahead of the hero, enemies and allies in turn.
void AddCrowd(FiringRange& range, int actors) {
    // The hero counts as an actor, so 16 actors need 15 dummies.
    for (int i = 0; i < actors - 1; ++i) {
        // Three dummies stand in a row: i = 4 gives column 1 and row 1, which places an opponent
        // at 2.5 and 9.
        const int column = i % 3, row = i / 3;
        range.AddDummy(2.5f * static_cast<float>(column), 7 + 2 * static_cast<float>(row),
                       i % 2 == 0 ? BattleTeam::Opponents : BattleTeam::Local);
    }
}

/// One shotgun shot at an enemy's legs, so that some pellets hit him and the others the ground.
void Shot(benchmark::State& state) {
    FiringRange range(Occupation::Guardian, 20, kStartMapCode);
    AddCrowd(range, static_cast<int>(state.range(1)));
    // AddCrowd adds an opponent first, since 0 is even. It needs at least two actors for this
    // index to exist.
    BotActor& target = (*range.State().Actors)[0];
    range.Hold("shotgun_01");
    range.Weapon().ShootBulletCount = static_cast<int>(state.range(0));
    // Time passes, ammunition runs down and the target loses health, so each of these is reset to
    // make every shot cost the same. Aiming comes last, because the actors may move while the
    // range plays.
    const auto prepare = [&] {
        range.State().Match->MatchTimeRemaining = 600;
        range.Play(0.5f); // the shotgun's own interval
        range.Slots().RefillAllMagazines();
        target.Hp = target.MaxHp;
        range.AimAt(target.Root->position() + eng::kUp * 0.3f);
    };
    // The loop prepares the next shot only after firing, so the first one is prepared here.
    prepare();
    for (auto _ : state) {
        range.Battle().Weapons().Trigger().FireWeapon();
        state.PauseTiming();
        prepare();
        state.ResumeTiming();
    }
    // Without this check, a shot that misses everything would pass as a fast one.
    if (range.Hits.empty()) state.SkipWithError("no pellet hit");
    state.counters["hits"] =
        benchmark::Counter(static_cast<double>(range.Hits.size()), benchmark::Counter::kAvgIterations);
}
BENCHMARK(Shot)
    ->ArgNames({"pellets", "actors"})
    ->Args({8, 16})

    ->Unit(benchmark::kMicrosecond);

/// Everything that the HUD lists in a frame. It fails when a steady frame allocates.
void HudFeeds(benchmark::State& state) {
    FiringRange range(Occupation::Guardian, 20, kStartMapCode);
    AddCrowd(range, static_cast<int>(state.range(0)));
    // The reveals, learned skills and running timers give the feeds something to list. The range
    // plays no time after this, so the timers don't run out between fills.
    for (BotActor& actor : *range.State().Actors) actor.CrosshairRevealTimer = 1;
    for (const int skill : {kSkillVitals, kSkillSmokeArrow}) range.Learn(skill, 3, false);
    range.State().Status->PlayerSmokeArrowIcdTimer = range.State().Status->PlayerBurnTimer = 12;

    FeedsFacade& feeds = range.Battle().Feeds();
    // The lists live outside the lambda, so they keep their capacity from one fill to the next.
    std::vector<MinimapMarker> markers;
    std::vector<OverheadActorPlateData> plates;
    std::vector<ScoreboardRowData> blue, red;
    std::vector<PassiveHudSkillEntry> passives;
    std::vector<ActiveBuffHudEntry> buffs;
    const auto fill = [&] {
        float aspect = 0;
        feeds.Map().GetMinimapMarkers(markers, aspect);
        feeds.Plates().FillOverheadActorPlates(plates);
        feeds.Scores().FillScoreboardRows(blue, red);
        feeds.Status().GetPassiveHudSkillEntries(passives);
        feeds.Status().GetActiveHudBuffEntries(buffs);
    };
    // The first fill may allocate as the lists grow; only the second has to leave the count
    // unchanged.
    fill();
    const long before = allocations();
    fill();
    if (allocations() != before) {
        state.SkipWithError("a steady frame allocates");
        return;
    }
    for (auto _ : state) fill();
}
BENCHMARK(HudFeeds)->ArgName("actors")->Arg(16)->Unit(benchmark::kMicrosecond);

} // namespace
