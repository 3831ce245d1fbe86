/*
 * Runs series of bot matches from the command line and measures how well they went. main walks the
 * mode table, and for each selected row calls PlayMatch once per seed, with one Totals collecting
 * the results of that row. PlayMatch builds a new BattleMatch from the seed, sets it up, starts
 * it, and only then may take the hero out, since that step works on the bots of a started match. A
 * MatchWatch observes throughout the run and supplies the figures for the totals. Each match
 * prints its own lines at once, while the summary table waits until all modes are done.
 */
#include "battle/actors/actor_life.h"
#include "battle/actors/actors_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "content/maps/map_catalog.h"
#include "engine/clock.h"
#include "tests/support/match_watch.h"
#include "tests/support/scripted_hero.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

/// Plays whole matches with bots in every mode and prints what was wrong with them:
///
///     bot_matches [MATCHES-A-MODE [MODE [FIRST-SEED [MAP-CODE]]]]
///
/// A MODE is the beginning of one or several names, for example "infection". Where two sides face each other
/// the hero stays out, so that equal bots meet. Elsewhere he plays.
namespace lumivex {
namespace {

struct ModeRow {
    std::string_view Name;
    GameMode Mode;
    bool HasSides;
    // PlayMatch writes this into the setup in every mode, so rows of other modes simply carry the
    // default along.
    int ZombieSubMode = kZombieInfection;
    bool PoorHero = false;
};
// Names are matched by prefix, so "infection" selects both infection rows and "infection, poor
// hero" just the second.
constexpr ModeRow kModes[] = {
    {"team", GameMode::TeamBattle, true},
    {"domination", GameMode::Domination, true},
    {"flags", GameMode::CaptureTheFlag, true},
    {"treasure", GameMode::Treasure, true},
    {"freeforall", GameMode::FreeForAll, false},
    {"raid", GameMode::BossRaid, false},
    {"infection", GameMode::Zombie, false, kZombieInfection},
    {"infection, poor hero", GameMode::Zombie, false, kZombieInfection, true},
    {"saviour", GameMode::Zombie, false, kZombieSaviour},
    {"saviour, poor hero", GameMode::Zombie, false, kZombieSaviour, true},
    {"werewolves", GameMode::Zombie, false, kZombieWerewolfNight},
    {"werewolves, poor hero", GameMode::Zombie, false, kZombieWerewolfNight, true},
};

// Gives the map codes PlayMatch picks from by seed, in catalog order, so reordering the catalog
// changes which map a seed gets.
std::vector<std::string> MapsOf(const ModeRow& row) {
    const GameMode mode = row.Mode;
    // The werewolves have maps of their own.
    if (mode == GameMode::Zombie && row.ZombieSubMode == kZombieWerewolfNight) return {"LEVEL43", "LEVEL44"};
    std::vector<std::string> codes;
    for (const MapLevelRef& map : LumivexDataManager::Instance()->Maps().MapLevels) {
        const bool isTutorial = map->GameType == map_type::kNovice;
        // Keeps the werewolf maps out of the other modes, the other zombie sub-modes included,
        // which share GameMode::Zombie with them.
        const bool hasWerewolves = map->Code == "LEVEL43" || map->Code == "LEVEL44";
        if (!isTutorial && !hasWerewolves && GetOfficialEngineModeForMap(map.get()) == mode)
            codes.push_back(map->Code);
    }
    return codes;
}

/// Removes the hero, and the bot that would outnumber his side.
void LeaveTheMatchToTheBots(BattleMatch& match) {
    BattleState& state = match.State();
    // The hero counts as dead, and his respawn time lies far beyond the 700 that bounds the run,
    // so he doesn't come back.
    state.Vitals->PlayerAlive = false;
    state.Vitals->RespawnTimer = 1e6f;
    state.Body->PlayerGo->setActive(false);
    int surplus = 0;
    // Counts opponents minus allies. Five opponents against four allies give 1, the place the hero
    // would have filled; any other result throws, and as main catches nothing, the program ends.
    for (const BotActor& bot : *state.Actors) surplus += bot.IsAlly() ? -1 : 1;
    if (surplus != 1) throw std::runtime_error("the sides should differ by one bot");
    // Each side comes in one piece, and its last bot is the one without a counterpart.
    BotActor* last = nullptr;
    // A surplus of 1 means there is at least one opponent, so last is set when the loop ends.
    for (BotActor& bot : *state.Actors) {
        if (!bot.IsAlly()) last = &bot;
    }
    match.Battle().Actors().Life().Remove(*last);
}

// Most fields add up over the matches of a row. LongestMatch, Stuck, Buried and KnifeKill instead
// keep the worst single value.
struct Totals {
    int Matches = 0, StuckMatches = 0, BuriedMatches = 0;
    int LocalWins = 0, BlueWins = 0, Draws = 0;
    float Seconds = 0, LongestMatch = 0;
    int Kills = 0, Uncredited = 0, Falls = 0, FarKnifeKills = 0;
    float Stuck = 0, Buried = 0, KnifeKill = 0;
};

void PlayMatch(const ModeRow& mode, std::string map, int seed, Totals& totals) {
    BattleMatch match(static_cast<std::uint64_t>(seed));
    const std::vector<std::string> maps = MapsOf(mode);
    // Halving the seed gives two neighbouring seeds the same map, and their parity then swaps the
    // side. With three maps, seeds 2 and 3 both take index 1, seeds 4 and 5 index 2, and seeds 6
    // and 7 index 0 again.
    if (map.empty()) map = maps[static_cast<std::size_t>(seed) / 2 % maps.size()];
    const bool localIsBlue = !mode.HasSides || seed % 2 == 0;
    match.State().Setup->CustomPracticePlayerTeam = localIsBlue ? MapSide::Blue : MapSide::Red;
    match.State().Setup->SelectedZombieSubMode = mode.ZombieSubMode;
    match.Start({.Map = map, .Mode = mode.Mode});
    // Taken after Start, and subtracted later, so the duration doesn't depend on where the game
    // clock stood.
    const double start = eng::gameTime();
    if (mode.HasSides) LeaveTheMatchToTheBots(match);

    ScriptedHero hero(match);
    if (mode.PoorHero)
        hero.MakePoor();
    else
        hero.MakeAverage();
    MatchWatch watch(match);
    match.RunUntil(
        [&] {
            // Won gets a value for a defeat as well as a victory, so the run ends on has_value and
            // not on the value itself.
            watch.Observe();
            if (!mode.HasSides) hero.Play();
            return match.Won.has_value();
        },
        700);

    const MatchProgress& progress = *match.State().Match;
    const auto seconds = static_cast<float>(eng::gameTime() - start);
    totals.Seconds += seconds;
    totals.LongestMatch = std::max(totals.LongestMatch, seconds);
    ++totals.Matches;
    // Equal scores are a draw only between two sides. Elsewhere the scores decide nothing and Won
    // is asked instead.
    if (progress.ScoreBlue == progress.ScoreRed && mode.HasSides) {
        ++totals.Draws;
    } else {
        // ScoreBlue is read as the score of the local side whatever its colour. With seed 3 the
        // local side is red: 10:7 is a local win and no blue one, while 7:10 makes both flags
        // false, which counts for blue.
        const bool localWon = mode.HasSides ? progress.ScoreBlue > progress.ScoreRed : match.Won == true;
        totals.LocalWins += localWon ? 1 : 0;
        totals.BlueWins += localWon == localIsBlue ? 1 : 0;
    }
    totals.Kills += watch.ActorKills;
    totals.Uncredited += watch.UncreditedKills;
    totals.Falls += watch.Falls;
    // The limits 20, 1 and 6 appear again in the prints below. Change them together, or the table
    // counts matches that have no detail line.
    totals.StuckMatches += watch.Stuck.Value >= 20 ? 1 : 0;
    totals.BuriedMatches += watch.Buried.Value >= 1 ? 1 : 0;
    totals.FarKnifeKills += watch.KnifeKill.Value > 6 ? 1 : 0;
    totals.Stuck = std::max(totals.Stuck, watch.Stuck.Value);
    totals.Buried = std::max(totals.Buried, watch.Buried.Value);
    totals.KnifeKill = std::max(totals.KnifeKill, watch.KnifeKill.Value);

    fmt::print("  {} {} seed {}: {}:{} after {:.0f} s, local {}, {}\n", mode.Name, map, seed,
               progress.ScoreBlue, progress.ScoreRed, seconds, localIsBlue ? "blue" : "red",
               match.Won == true ? "won" : "lost");
    if (watch.Stuck.Value >= 20) fmt::print("    stuck {:.0f} s: {}\n", watch.Stuck.Value, watch.Stuck.Where);
    if (watch.Buried.Value >= 1)
        fmt::print("    buried {:.0f} s: {}\n", watch.Buried.Value, watch.Buried.Where);
    if (watch.KnifeKill.Value > 6)
        fmt::print("    knife kill at {:.1f} m: {}\n", watch.KnifeKill.Value, watch.KnifeKill.Where);
    // Shows progress when the output goes to a pipe or file, and keeps the finished matches if a
    // later one ends the program with an exception.
    std::fflush(stdout);
}

} // namespace
} // namespace lumivex

int main(int argc, char** argv) {
    using namespace lumivex;
    const int matches = argc > 1 ? std::atoi(argv[1]) : 50;
    const std::string_view only = argc > 2 ? argv[2] : "";
    const int firstSeed = argc > 3 ? std::atoi(argv[3]) : 1;
    const std::string map = argc > 4 ? argv[4] : "";
    std::string table;
    for (const ModeRow& mode : kModes) {
        if (!only.empty() && !mode.Name.starts_with(only)) continue;
        Totals totals;
        // Every mode gets the same seeds. The arguments "1 team 7" therefore run just the team
        // match of seed 7, on the map and side it has in a longer series.
        for (int seed = firstSeed; seed < firstSeed + matches; ++seed) PlayMatch(mode, map, seed, totals);
        // Collected here and printed after the last mode, so the rows stand together and not
        // between the match lines.
        table +=
            fmt::format("{:22} {:3} matches of {:.0f} s (max {:.0f}); stuck {:3} (max {:.0f} s), buried {:3} "
                        "(max {:.0f} s); knife {:.1f} m ({} "
                        "matches); kills {}, uncredited {}, falls {}; won by local {}, blue {}, draws {}\n",
                        mode.Name, totals.Matches, totals.Seconds / static_cast<float>(totals.Matches),
                        totals.LongestMatch, totals.StuckMatches, totals.Stuck, totals.BuriedMatches,
                        totals.Buried, totals.KnifeKill, totals.FarKnifeKills, totals.Kills,
                        totals.Uncredited, totals.Falls, totals.LocalWins, totals.BlueWins, totals.Draws);
    }
    fmt::print("{}", table);
}
