#pragma once

#include "net/room_protocol.h"
#include "tools/local_service/accounts.h"
#include "tools/local_service/messages.h"
#include "tools/local_service/records.h"
#include "tools/local_service/transport.h"

#include <list>
#include <map>
#include <optional>
#include <set>

namespace local_service {

class Clock;

// The room speaks the game's protocol. A name that the service declares too means its own.
using namespace lumivex;

inline constexpr int kMaxBots = 15, kMaxMapIndex = 9999, kMaxSubMode = 255;
/// Five against five.
inline constexpr int kMatchSize = 10;

/// One room: its members, its settings and the course of its matches.
class Room {
public:
    struct Setup {
        /// With `botFallback`, bots always fill the free slots.
        CloudRoomDto meta;
        std::string password;
        int creatorId = 0;
        bool matchmade = false;
    };

    Room(const Clock& clock, Setup setup);

    CloudRoomDto Meta() const;
    const std::string& Id() const { return _meta.roomId; }
    int Size() const { return static_cast<int>(_members.size()); }
    bool IsWaiting() const { return _status == RoomStatus::Waiting; }
    bool IsPark() const { return _meta.category == "park"; }
    /// The places of those who are on their way here, or have lost their connection, are kept for them.
    bool IsFullFor(int accountId) const;
    /// Matchmaking made it and may still send this player here.
    bool TakesMatchmade(int accountId) const;
    /// It is empty, and nobody who was sent here or lost his connection can still be on the way.
    bool IsAbandoned() const;
    /// Whether members, settings or status changed since the last call.
    bool TakeListingChange() { return std::exchange(_listingChanged, false); }

    /// Keeps the room and a place in it for an account that is on its way here.
    void Expect(int accountId);
    void Invite(int accountId) { _admitted.insert(accountId); }
    /// Throws a `Refusal` for a wrong password or a full room.
    void CheckAdmission(const Account& account, const Request& request) const;
    void Join(const Account& account, const Request& request, std::shared_ptr<Peer> peer);
    /// Closes the member's socket.
    void Leave(int accountId);
    /// The same for a member whose connection broke. The room expects his return.
    void Lose(int accountId);
    /// Null for anybody who is not a member.
    Peer* PeerOf(int accountId) const;
    void DelayMessages(int milliseconds);

    void HandleText(int accountId, const Incoming& message);
    void HandleBinary(int accountId, std::string_view frame);
    void Tick();

private:
    /// In seconds. Even a hero who stands still sends several states a second.
    static constexpr double kMaxStateSilence = 3;

    struct Hit {
        int attackerSlot = 0;
        std::string attackerName;
        RoomTeam attackerTeam = RoomTeam::None;
        std::string targetName; ///< or how he has died, if nobody has killed him
        bool isCrit = false, isHeadshot = false;
        std::string weaponRes;
        std::optional<HitToxin> toxin;
        std::int64_t time = 0;
    };
    struct Member : CloudRoomMemberDto {
        std::shared_ptr<Peer> peer;
        // All that he says reaches the others, who may have slow lines. A host also speaks for fifteen bots.
        Allowance texts{200, 2000}, frames{150, 1500};
        Allowance states{10, 20}; ///< of those that his messages cause
        Allowance chatLines{2, 64};
        Allowance deathReports{0.5, 4}; ///< the other side gets a point for each
        Allowance finds{0.4, 12};       ///< of treasure, which he alone knows of
        bool alive = true;
        bool carriesChest = false;
        bool hasPlayed = false, hasFinished = false; ///< the running match
        std::int64_t expectedUntil = 0;              ///< if no state of his comes before
        Silence stateSilence;                        ///< since his last state
        void Hear() {
            hasPlayed = true;
            stateSilence.End();
        }
        bool IsPlaying() const {
            return hasPlayed && !hasFinished && stateSilence.Seconds() < kMaxStateSilence;
        }
        std::optional<Hit> lastHit;
    };
    /// What a member who comes back into the match finds again, also after its end.
    struct Standing {
        RoomTeam team = RoomTeam::Blue;
        int kills = 0, deaths = 0;
    };
    struct Stage {
        GameMode engineMode = GameMode::TeamBattle;
        int mapIndex = 0;
        std::string mapTitle;
    };

    // Members and sending: room.cpp
    Member* ByAccount(int accountId);
    Member* BySlot(int slot);
    /// Whoever has been here longest. In a match it is somebody who plays, since he simulates the bots.
    const Member& Host() const;
    bool IsHost(const Member& member) const { return &member == &Host(); }
    void ChooseHostOfMatch();
    /// Places of its matches. A party of friends is smaller than the match that it plays.
    int MatchSize() const;
    int FreeSlot() const;
    bool HasSides() const;
    int SideSize(RoomTeam team) const;
    bool SideHasFreeSlot(RoomTeam team) const;
    RoomTeam TeamForNewcomer() const;
    void SeatForMode();
    std::vector<CloudRoomMemberDto> Roster() const { return {_members.begin(), _members.end()}; }
    template <class Message> void Broadcast(const Message& message, const Member* except = nullptr) const;
    void BroadcastState(const Member* except = nullptr) const;
    void AnswerWithState(Member& sender);

    // Waiting, start and end: room.cpp
    void Handle(Member& sender, const RoomLeave& message);
    void Handle(Member& sender, const RoomSetReady& message);
    void Handle(Member& sender, const RoomAppearance& message);
    void Handle(Member& sender, const RoomSwapTeam& message);
    void Handle(Member& sender, const RoomConfigUpdate& message);
    void Handle(Member& sender, const RoomChatLine& message);
    void Handle(Member& sender, const RoomStartMatch& message) { StartMatch(sender, message); }
    void Handle(Member& sender, const RoomEnableBotFallback& message) { StartMatch(sender, message); }
    void Handle(Member& sender, const RoomMatchEnded& message);
    void StartMatch(const Member& sender, const RoomStage& stage);
    void ChangeStage(const RoomStage& stage);
    void EndMatch();
    bool IsMatchOver() const;
    void DropSilentMembers();
    void AwaitState(Member& member, double seconds) const;
    float SecondsPlayed() const;
    int Winner() const;

    // The battle's messages: room_battle.cpp
    void Handle(Member& sender, const RoomCombatHit& hit);
    void Handle(Member& sender, RoomNpcHit hit);
    void Handle(Member& sender, RoomNpcKill kill);
    void Handle(Member& sender, RoomRespawn respawn);
    void Handle(Member& sender, RoomKnockback knockback);
    void Handle(Member& sender, RoomAllyBuff buff);
    void Handle(Member& sender, RoomActionVfx action);
    void Handle(Member& sender, RoomObjectiveSync objective);
    void Handle(Member& sender, const RoomSkillState& state);
    void ReadVitals(Member& sender, std::string_view frame);
    bool WasJustHit(const Member& member) const;
    void ReportDeath(Member& victim);
    void BroadcastDamage(const Hit& hit, const Member& target, int damage) const;
    void LimitToOwnDeeds(Member& guest, RoomObjectiveSync& objective);
    int PossibleScore(int claimed) const;
    bool AreOpponents(RoomTeam attacker, RoomTeam victim) const;
    /// False for a kill that can't be true; nothing changes then.
    bool CreditKill(int killerSlot, RoomTeam killerTeam);
    void EndMatchIfDecided();

    const Clock& _clock;
    CloudRoomDto _meta;
    std::string _password;
    std::set<int> _admitted;               ///< Accounts that need no password (any more).
    std::map<int, Standing> _leavers;      ///< Of the last match, by account.
    std::map<int, std::int64_t> _expected; ///< Accounts on the way here, until that time.
    bool _matchmade;
    std::list<Member> _members; ///< In the order in which they came.
    int _hostOfMatch = 0;       ///< an account
    RoomStatus _status;
    Stage _stageBeforeMatch;
    std::int64_t _startedAt = 0;
    bool _finishedMatch = false, _listingChanged = false;
    bool _stateIsDue = false; ///< a member used up his allowance
    Allowance _lateStates{2, 1};
    Allowance _botDeaths{4, 32}; ///< which only the host knows of
};

template <class Message> void Room::Broadcast(const Message& message, const Member* except) const {
    const std::string text = Outgoing::Of(message).Text();
    for (const Member& member : _members) {
        if (&member != except) member.peer->SendText(text);
    }
}

inline constexpr int kMaxHealth = 65000;
constexpr RoomTeam OtherTeam(RoomTeam team) {
    return team == RoomTeam::Blue ? RoomTeam::Red : RoomTeam::Blue;
}

} // namespace local_service
