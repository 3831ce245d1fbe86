#pragma once

#include "engine/text.h"
#include "progression/outcome.h"

#include <string>
#include <string_view>

namespace lumivex {

struct BattleState;
class ActorLife;

inline constexpr int VoteKickRequiredYes = 4;

/// What the HUD shows of the running vote and of the last result.
struct VoteKickStatus {
    bool HasActiveVoteKick = false;
    std::string VoteKickTargetName, VoteKickReason;
    int VoteKickYesCount = 0, VoteKickNoCount = 0;
    int VoteKickTeamSize = 5;
    float VoteKickRemainingSec = 0;
    bool LocalPlayerVotedInCurrentKick = false;
    std::string LastVoteKickResultBanner;
    float LastVoteKickResultTimer = 0; ///< how long the banner still shows
    eng::OrderedSet ReportedPlayerNames;
};

/// Votes to remove a teammate, and reports of cheating. Both stay on this device: the teammates' votes are
/// simulated, and a kick removes the actor from the local match only.
class VoteKick {
public:
    VoteKick(BattleState& state, ActorLife& life) : _state(state), _life(life) {}

    const VoteKickStatus& Status() const { return _status; }

    /// The local player opens a vote against a teammate, or against anybody in free-for-all.
    Outcome TryStartTeamVoteKick(std::string_view targetName, std::string_view reason);
    /// A vote for the local player to join. Without a name it is against the first teammate.
    /// Nothing in the game opens one.
    bool StartTeammateInitiatedVoteKick(std::string_view targetName, std::string_view reason,
                                        int initialTeammateYesVotes);
    /// False without a running vote, or when the local player has voted.
    bool CastLocalVoteOnActiveKick(bool approve);
    /// It may remove an actor: not inside a loop over the actors.
    void UpdateTeamVoteKick(float dt);
    void ExecuteKickPlayerFromMatch(std::string_view kickedName);
    void CancelVoteKickFailed();

    Outcome SubmitHackReport(std::string_view targetName, std::string_view reason);

    void ResetForMatch();

private:
    void Open(std::string target, std::string reason, int yesVotes);
    void Close(std::string banner, float bannerSeconds);

    BattleState& _state;
    ActorLife& _life;
    VoteKickStatus _status;
    float _nextBotVoteTimer = 0;
    int _pendingBotVotes = 0;
};

} // namespace lumivex
