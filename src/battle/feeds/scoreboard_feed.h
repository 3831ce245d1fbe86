#pragma once

#include "content/occupation.h"
#include "content/teams.h"

#include <string_view>
#include <vector>

namespace lumivex {

struct BattleState;

struct ScoreboardRowData {
    MapSide Team = MapSide::Red;
    bool IsLocal = false;
    std::string_view Name; ///< valid until the battle's next step
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    int RankTier = 1; ///< 1 to 14
    int AvatarCardIndex = -1;
    int Kills = 0, Deaths = 0, Assists = 0;
    int Score = 0;
    int PingMs = 0;
};

/// The local player and all actors, by the half of the map that they play from.
class ScoreboardFeed {
public:
    explicit ScoreboardFeed(const BattleState& state) : _state(state) {}

    /// Clears both lists first. The highest score comes first; equal scores keep the order of the actors.
    void FillScoreboardRows(std::vector<ScoreboardRowData>& blueTeam,
                            std::vector<ScoreboardRowData>& redTeam) const;

private:
    ScoreboardRowData LocalRow() const;
    ScoreboardRowData ActorRow(int index) const;

    const BattleState& _state;
};

} // namespace lumivex
