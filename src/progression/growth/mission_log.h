#pragma once

#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <string_view>

namespace lumivex {

class MissionLog {
public:
    MissionLog(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    void InitializeMissions();
    /// Raises the change event, whether or not a mission has this id.
    void RecordMissionProgress(std::string_view missionId, int amount);
    /// Pays the gold and stars of a finished mission, once. False changes nothing.
    bool TryClaimMissionReward(std::string_view missionId);

private:
    PlayerState& _player;
    PlayerChanges& _changes;
};

} // namespace lumivex
