#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;

class MinimapFeed;
class PlateFeed;
class ScoreboardFeed;
class StatusFeed;

/// What the HUD lists.
class FeedsFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        ActorsFacade& Actors;
    };

    FeedsFacade(const BattleState& state, const Lower& lower);
    ~FeedsFacade();

    MinimapFeed& Map();       ///< minimap_feed.h
    PlateFeed& Plates();      ///< plate_feed.h
    ScoreboardFeed& Scores(); ///< scoreboard_feed.h
    StatusFeed& Status();     ///< status_feed.h

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
