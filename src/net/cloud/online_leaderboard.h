#pragma once

#include "engine/task.h"
#include "progression/social/online_world.h"

#include <vector>

namespace lumivex {

class CloudContext;

class OnlineLeaderboard {
public:
    explicit OnlineLeaderboard(CloudContext& context) : _context(context) {}

    /// Replaces the player state's `CachedLeaderboard` with that category (0 to 3) and returns it. After a
    /// failure the earlier rows stay.
    eng::Task<std::vector<CloudLeaderboardEntryDto>> FetchOnlineLeaderboardAsync(int category);

private:
    CloudContext& _context;
};

} // namespace lumivex
