/*
 * Builds the four HUD feeds together and hands out references to them. All four read the same
 * battle state by reference, so it must outlive this object; the status feed also needs the hero's
 * buffs.
 */
#include "battle/feeds/feeds_facade.h"

#include "battle/actors/actors_facade.h"
#include "battle/feeds/minimap_feed.h"
#include "battle/feeds/plate_feed.h"
#include "battle/feeds/scoreboard_feed.h"
#include "battle/feeds/status_feed.h"

namespace lumivex {

/// Each feature may use those before it.
struct FeedsFacade::Features {
    Features(const BattleState& state, const Lower& lower)
        : map(state), plates(state), scores(state), status(state, lower.Actors.Buffs()) {}

    MinimapFeed map;
    PlateFeed plates;
    ScoreboardFeed scores;
    StatusFeed status;
};

FeedsFacade::FeedsFacade(const BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// Defaulted here, where Features is complete, because unique_ptr needs the full type to delete it.
FeedsFacade::~FeedsFacade() = default;

MinimapFeed& FeedsFacade::Map() { return _features->map; }
PlateFeed& FeedsFacade::Plates() { return _features->plates; }
ScoreboardFeed& FeedsFacade::Scores() { return _features->scores; }
StatusFeed& FeedsFacade::Status() { return _features->status; }

} // namespace lumivex
