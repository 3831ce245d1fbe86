#pragma once

#include <string>
#include <string_view>

namespace eng {
class Object;
}

namespace lumivex {

class ActorsFacade;
struct BattleState;
struct BotActor;

/// A kill by the local player.
struct LocalKill {
    std::string KillerName, VictimName;
    std::string WeaponIconPath;
    bool IsHeadshot = false;
    /// The host decided this kill of a bot. It is never a revenge and brings no fanfare.
    bool ReportedByHost = false;
};

/// Counts a kill on the scoreboard for the bot of that name, if there is one. Hits and room messages carry
/// only the name; of bots that share it, the one nearest to the victim gets the kill.
void CreditBotKill(BattleState& state, std::string_view killerName, const eng::Object* victim);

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
