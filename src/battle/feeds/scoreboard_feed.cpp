/*
 * Builds both scoreboard lists from the battle's current figures. The local player's row and then
 * each actor's row pass through one lambda, which picks the side, works out the score and inserts
 * the row in order. Ranks and pings of bots come from their index, so they stay the same from one
 * refill to the next while the list keeps its order.
 */
#include "battle/feeds/scoreboard_feed.h"

#include "battle/state/actor_list.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "net/battle_room.h"
#include "net/network_manager.h"
#include "net/network_state.h"
#include "progression/game_systems.h"
#include "progression/player_limits.h"

#include <algorithm>
#include <functional>

namespace lumivex {

namespace {

/// `LocalPlayerName` without the copy.
std::string_view LocalNameView() {
    // The checks run from the manager to the character to its name, so each pointer is tested
    // before it is used; a gap at any step gives the default name.
    LumivexNetworkManager* network = LumivexNetworkManager::Instance();
    if (!network || !network->State().ActiveCharacter || network->State().ActiveCharacter->Name.empty())
        return kDefaultPlayerName;
    return network->State().ActiveCharacter->Name;
}

// Five kills, two assists and three deaths give 600 + 80 - 30 = 650. A row with deaths alone would
// fall below zero and is held at 0.
int ScoreOf(const ScoreboardRowData& row) {
    return std::max(0, 120 * row.Kills + 40 * row.Assists - 10 * row.Deaths);
}

} // namespace

void ScoreboardFeed::FillScoreboardRows(std::vector<ScoreboardRowData>& blueTeam,
                                        std::vector<ScoreboardRowData>& redTeam) const {
    blueTeam.clear();
    redTeam.clear();
    const bool localSideIsRed = IsLocalPlayerOnRedMapSide(_state);
    // Inserting in order keeps equal scores in place, without the buffer of a stable sort.
    const auto add = [&](ScoreboardRowData row, bool onLocalSide) {
        // Equal flags mean Red. If the local side is blue, an ally compares true with false and
        // goes to Blue, while an opponent compares false with false and goes to Red.
        row.Team = onLocalSide == localSideIsRed ? MapSide::Red : MapSide::Blue;
        row.Score = ScoreOf(row);
        std::vector<ScoreboardRowData>& rows = row.Team == MapSide::Blue ? blueTeam : redTeam;
        // Under the descending order, upper_bound finds the first row with a lower score: a new
        // 300 goes behind an existing 300 and ahead of a 250. The score must therefore be set
        // before this step.
        rows.insert(std::ranges::upper_bound(rows, row.Score, std::greater(), &ScoreboardRowData::Score),
                    row);
    };
    // Added first, so the local player leads those with an equal score.
    add(LocalRow(), true);
    for (int index = 0; index < _state.Actors->Count(); ++index)
        add(ActorRow(index), _state.Actors[index].IsAlly());
}

ScoreboardRowData ScoreboardFeed::LocalRow() const {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    // A ping of 0 stands for no measurement, and the row then shows 16.
    const int measuredPing = _state.Outside->Room ? _state.Outside->Room->LastPingMs() : 0;
    return {
        .IsLocal = true,
        .Name = LocalNameView(),
        .Occupation = _state.Setup->SelectedOccupation,
        .RankTier = systems ? systems->MilitaryRankTier : 8,
        .AvatarCardIndex = _state.Setup->SelectedAvatarCardIndex,
        .Kills = _state.Match->Kills,
        .Deaths = _state.Match->Deaths,
        .Assists = _state.Match->Assists,
        .PingMs = measuredPing > 0 ? measuredPing : 16,
    };
}

/// Bots have no rank and no ping; both are derived from their index in the list.
ScoreboardRowData ScoreboardFeed::ActorRow(int index) const {
    const BotActor& actor = _state.Actors[index];
    // The product and remainder are taken before the sum. Index 7 gives rank 4 + 14 % 10 = 8 and
    // ping 18 + 49 % 24 = 19.
    ScoreboardRowData row{
        .Name = actor.Name,
        .Occupation = actor.Occupation,
        .RankTier = 4 + 2 * index % 10,
        .AvatarCardIndex = actor.AvatarCardIndex >= 0 ? actor.AvatarCardIndex : 1 + 3 * index,
        .Kills = actor.Kills,
        .Deaths = actor.Deaths,
        .Assists = actor.Assists,
        .PingMs = 18 + 7 * index % 24,
    };
    // A remote player's own rank replaces the derived one, and the ping is estimated from the
    // local one: 50 with slot 5 gives 50 + 3 * 2 = 56.
    if (actor.IsRemoteOnlinePlayer) {
        const int ownPing = _state.Outside->Room ? _state.Outside->Room->LastPingMs() : 22;
        row.RankTier = std::clamp(actor.RemoteRankTier, 1, kMaxRankTier);
        row.PingMs = std::clamp(ownPing + 3 * (actor.RemoteOnlineSlotId % 3), 8, 120);
    }
    // Comes last, so that a boss has the top rank whatever was set above.
    if (actor.IsBoss) row.RankTier = kMaxRankTier;
    return row;
}

} // namespace lumivex
