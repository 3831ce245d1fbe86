#pragma once

#include "battle/state/actor_ref.h"

#include <string>
#include <string_view>

namespace eng {
class Object;
}

namespace lumivex {

class ActorsFacade;
struct BattleState;

/// A kill by the local player.
struct LocalKill {
    std::string KillerName, VictimName;
    std::string WeaponIconPath;
    bool IsHeadshot = false;
    /// The host decided this kill of a bot. It is never a revenge and brings no fanfare.
    bool ReportedByHost = false;
};

/// Counts a kill on the scoreboard, unless the reference is empty or the bot has left the match.
void CreditBotKill(const ActorRef& killer);
/// Room messages give only the name of a bot that attacked. Of bots that share it, this is the one nearest to
/// the victim.
ActorRef FindReportedBot(BattleState& state, std::string_view name, const eng::Object* victim);

/// The local player's kills and assists, with their cues, banners and feed lines.
class KillCredit {
public:
    KillCredit(BattleState& state, ActorsFacade& actors) : _state(state), _actors(actors) {}

    void CreditLocalKill(const LocalKill& kill);
    /// Counts an assist when the local player hit this enemy within the last 6 seconds.
    void CreditAssistIfEarned(const BotActor& victim);

    /// The kill icon of the weapon in the hero's hands.
    std::string_view ActiveWeaponKillIcon() const;

private:
    BattleState& _state;
    ActorsFacade& _actors;
};

} // namespace lumivex
