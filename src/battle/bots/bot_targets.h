#pragma once

#include "battle/bots/bot_step.h"

#include <vector>

namespace lumivex {

struct BattleState;

/// Chooses what a bot fights: whoever it sees before whoever it doesn't, then the nearest, with a preference
/// for treasure carriers, the badly hurt and a player who has just hit it.
class BotTargets {
public:
    explicit BotTargets(BattleState& state) : _state(state) {}

    BotTarget ChooseTarget(const BotStep& step);

private:
    struct Candidate {
        float Score = 0; ///< lower is better
        float Distance = 0;
        glm::vec3 Position{0};
        BotActor* Actor = nullptr; ///< null for the local player
    };

    void ConsiderPlayer(const BotStep& step);
    void ConsiderActors(const BotStep& step);
    void Insert(const Candidate& candidate);
    bool IsPlayerHidden(float distance) const;
    bool CanSee(const BotStep& step, const Candidate& candidate) const;
    BotTarget ToTarget(const Candidate& candidate, bool inSight) const;

    BattleState& _state;
    std::vector<Candidate> _candidates; ///< the best first; kept for its memory
};

} // namespace lumivex
