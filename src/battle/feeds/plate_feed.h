#pragma once

#include "content/teams.h"
#include "engine/space.h"

#include <string_view>
#include <vector>

namespace lumivex {

struct BattleState;
struct BotActor;

/// The name and bars above an actor or a deployable.
struct OverheadActorPlateData {
    int InstanceKey = 0; ///< the id of its scene object
    glm::vec3 WorldPos{0};
    std::string_view Name; ///< valid until the battle's next step
    float Hp = 0, MaxHp = 1;
    float ShieldHp = 0, MaxShieldHp = 1;
    BattleTeam Team = BattleTeam::Opponents;
    bool IsBoss = false;
    bool IsDeployable = false;
    bool IsScoutMarked = false;
};

/// Plates of allies, exposed enemies and destructible deployables.
class PlateFeed {
public:
    explicit PlateFeed(const BattleState& state) : _state(state) {}

    /// Clears the list first. Returns the number of plates.
    int FillOverheadActorPlates(std::vector<OverheadActorPlateData>& outList) const;

private:
    bool IsExposed(const BotActor& enemy) const;

    const BattleState& _state;
};

} // namespace lumivex
