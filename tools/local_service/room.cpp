/*
 * Admits members to one room and takes them through its matches. The status goes from Waiting
 * through Countdown to Playing and back to Waiting in EndMatch, while a park starts in Playing and
 * stays there. HandleText finds the sender and hands the decoded message to a Handle overload; a
 * change of looks, readiness, team or settings is answered with the whole state. Tick has to run
 * regularly: it sends postponed states, frees kept places, drops silent members, replaces the host
 * and ends the countdown. Join checks nothing itself, so CheckAdmission belongs before it.
 */
#include "tools/local_service/room.h"

#include "net/match_claims.h"
#include "tools/local_service/clock.h"

namespace local_service {
namespace {

constexpr double kCountdownSeconds = 10;
constexpr double kPlaceKeptSeconds = 30;
// A zombie match of 180 s thus takes matchmade players until 120 s of play.
constexpr float kMinSecondsLeftToJoin = 60;
// IsMatchOver waits this long for a member whose first state hasn't come. From StartMatch on it
// includes the countdown, which leaves 20 s after it.
constexpr double kLoadingSeconds = 30;
/// Clients send something every 2.5 s at the latest, and in play many times a second.
constexpr double kMaxSilenceInPlay = 4, kMaxSilenceBeforePlay = 8;
constexpr int kDefaultMaxHp = 2300;

float MatchSeconds(GameMode engineMode) {
    return engineMode == GameMode::FreeForAll ? 480 : engineMode == GameMode::Zombie ? 180 : 600;
}

CloudRoomMemberDto MemberOf(const Account& account, const Request& request) {
    return {.accountId = account.id,
            .username = account.name,
            .charName = request.Query("charName"),
            .occ = Occupation{request.QueryInt("occ")},
            .gender = request.QueryInt("gender"),
            .formIdx = request.QueryInt("form"),
            .rankTier = request.QueryInt("rank"),
            .cardSid = request.QueryInt("cardSid"),
            .weapon0 = request.Query("w0"),
            .weapon1 = request.Query("w1"),
            .weapon2 = request.Query("w2"),
            .refit0 = request.QueryInt("r0"),
            .refit1 = request.QueryInt("r1"),
            .refit2 = request.QueryInt("r2"),
            .wingId = request.Query("wing"),
            .maxHp = request.QueryInt("maxHp", kDefaultMaxHp)};
}

/// Overwrites what the message has.
void TakeAppearance(RoomAppearance message, CloudRoomMemberDto& member) {
    engFields(message, [&](std::string_view name, const auto& value) {
        engFields(member, [&](std::string_view memberName, auto& field) {
            // Without this test at compile time the assignment would have to compile for every
            // pair of types. Only an optional T meets a field of type T.
            if constexpr (std::is_same_v<decltype(value),
                                         const std::optional<std::decay_t<decltype(field)>>&>) {
                if (name == memberName) field = value.value_or(field);
            }
        });
    });
}

void LimitAppearance(CloudRoomMemberDto& member) {
    // Sixteen of these go into every state message, which has to fit the receivers' limits.
    constexpr std::size_t kMaxAvatarBytes = 32 << 10;
    // Dropped whole, because JSON cut at the limit could no longer be parsed. Sixteen avatars come
    // to 512 KiB at most.
    if (member.avatarJson.size() > kMaxAvatarBytes) member.avatarJson.clear();
    member.charName = CleanText(member.charName);
    if (member.charName.empty()) member.charName = member.username;
    member.occ = std::clamp(member.occ, Occupation::Guardian, Occupation::Chemist);
    member.gender = std::clamp(member.gender, 0, 1);
    member.rankTier = std::clamp(member.rankTier, 1, kMaxRankTier);
    member.maxHp = std::clamp(member.maxHp, 1, kMaxHealth);
    for (int* refit : {&member.refit0, &member.refit1, &member.refit2})
        *refit = std::clamp(*refit, 0, kMaxRefitLevel);
    for (std::string* id : {&member.weapon0, &member.weapon1, &member.weapon2, &member.wingId, &member.petId})
        *id = CleanText(*id, kMaxResourceLength);
}

} // namespace

// IsPark() reads _meta while the members are still being initialized. This works because _meta is
// declared before _status, and the order in the class decides. The clock is held by reference and
// must outlive the room.
Room::Room(const Clock& clock, Setup setup)
    : _clock(clock), _meta(std::move(setup.meta)),
      _password(std::move(setup.password)), _admitted{setup.creatorId}, _matchmade(setup.matchmade),
      _status(IsPark() ? RoomStatus::Playing : RoomStatus::Waiting) {
    _meta.matchNo = 1;
}

CloudRoomDto Room::Meta() const {
    CloudRoomDto meta = _meta;
    if (!_members.empty()) {
        meta.hostUsername = Host().username;
        meta.hostName = Host().charName;
    }
    meta.curPlayers = Size();
    if (!IsWaiting()) meta.maxPlayers = MatchSize();
    // With 10 places and 3 members that makes 7 bots. It relies on maxPlayers having been replaced
    // by the match size above.
    if (meta.botFallback) meta.botCount = meta.maxPlayers - Size();
    meta.hasPassword = !_password.empty();
    meta.status = _status;
    meta.matchRemainingSec = meta.matchDurationSec = MatchSeconds(meta.engineMode);
    if (!IsWaiting() && !IsPark()) {
        // Negative during the countdown: 6 s after the start it is -4, which gives 4 s of
        // countdown, and the clamp keeps the remaining time at the full duration.
        const float played = SecondsPlayed();
        meta.countdownRemainingSec = std::max(-played, 0.0f);
        meta.matchRemainingSec = std::clamp(meta.matchDurationSec - played, 0.0f, meta.matchDurationSec);
    }
    meta.serverNowMs = _clock.Now();
    return meta;
}

bool Room::IsFullFor(int accountId) const {
    // The account's own kept place doesn't count against it. With 10 places, 8 members and 2
    // expected accounts, one of the two sees 9 and gets in, while a stranger sees 10.
    const auto kept = _expected.size() - _expected.count(accountId);
    return Size() + static_cast<int>(kept) >= _meta.maxPlayers;
}

bool Room::TakesMatchmade(int accountId) const {
    return _matchmade && !IsFullFor(accountId) && !_finishedMatch && (IsWaiting() || !_members.empty()) &&
           Meta().matchRemainingSec >= kMinSecondsLeftToJoin;
}

// Kept places lapse only in Tick, so an empty room that still has some becomes abandoned when Tick
// erases the last of them.
bool Room::IsAbandoned() const { return _members.empty() && _expected.empty() && !IsPark(); }

// Members

void Room::Expect(int accountId) {
    _expected[accountId] = _clock.Now() + static_cast<std::int64_t>(kPlaceKeptSeconds * 1000);
}

void Room::CheckAdmission(const Account& account, const Request& request) const {
    // The creator, invited accounts and everybody who has joined once are in _admitted, so a
    // return needs no password, even after it was changed.
    if (!_password.empty() && !_admitted.contains(account.id) &&
        !EqualSecrets(request.Query("password"), _password))
        throw Refusal("Mật khẩu phòng không đúng.", kForbidden);
    // A member who connects again already has a place, so a full room doesn't turn him away.
    if (IsFullFor(account.id) && !PeerOf(account.id)) throw Refusal("Phòng đã đầy.", kConflict);
}

void Room::Join(const Account& account, const Request& request, std::shared_ptr<Peer> peer) {
    // An earlier entry of the same account must be gone by now, because ByAccount finds only the
    // first.
    Member joining;
    static_cast<CloudRoomMemberDto&>(joining) = MemberOf(account, request);
    joining.slotId = FreeSlot();
    joining.team = TeamForNewcomer();
    // Standings last until the next StartMatch. The old side is given back only if it still has
    // room; otherwise the choice for newcomers stands.
    if (const auto left = _leavers.find(account.id); left != _leavers.end()) {
        const auto& [team, kills, deaths] = left->second;
        if (HasSides() && SideHasFreeSlot(team)) joining.team = team;
        joining.kills = kills;
        joining.deaths = deaths;
        joining.alive = false; // If he is dead, it is no death that the room hasn't counted.
    }
    joining.peer = std::move(peer);
    LimitAppearance(joining);
    joining.hp = joining.maxHp;
    AwaitState(joining, kLoadingSeconds);
    // Whoever plays alone sends nothing.
    if (Size() == 1) _members.front().Hear();
    const Member& member = _members.emplace_back(std::move(joining));
    ChooseHostOfMatch();
    _expected.erase(account.id);
    _admitted.insert(account.id);
    _listingChanged = true;

    member.peer->SendText(Outgoing::Of(RoomJoined{.yourSlotId = member.slotId,
                                                  .yourTeam = member.team,
                                                  .meta = Meta(),
                                                  .members = Roster()})
                              .Text());
    BroadcastState(&member);
}

void Room::Lose(int accountId) {
    Expect(accountId);
    Leave(accountId);
}

void Room::Leave(int accountId) {
    const Member* member = ByAccount(accountId);
    if (!member) return;
    RoomMemberLeft left{.slotId = member->slotId, .username = member->username, .charName = member->charName};
    member->peer->Close();
    _leavers[accountId] = {member->team, member->kills, member->deaths};
    _members.remove_if([&](const Member& other) { return other.accountId == accountId; });
    _listingChanged = true;
    ChooseHostOfMatch();
    left.meta = Meta();
    left.members = Roster();
    Broadcast(left);
}

Peer* Room::PeerOf(int accountId) const {
    const auto found = std::ranges::find(_members, accountId, &Member::accountId);
    return found == _members.end() ? nullptr : found->peer.get();
}

void Room::DelayMessages(int milliseconds) {
    for (const Member& member : _members) member.peer->delayMilliseconds = milliseconds;
}

// The list keeps the pointer valid while others come and go, until this member himself is removed.
Room::Member* Room::ByAccount(int accountId) {
    const auto found = std::ranges::find(_members, accountId, &Member::accountId);
    return found == _members.end() ? nullptr : &*found;
}

// Slots start at 1, so slot 0, which stands for a bot or nobody in a Hit, finds no member.
Room::Member* Room::BySlot(int slot) {
    const auto found = std::ranges::find(_members, slot, &Member::slotId);
    return found == _members.end() ? nullptr : &*found;
}

int Room::FreeSlot() const {
    int slot = 1;
    while (std::ranges::count(_members, slot, &Member::slotId) > 0) ++slot;
    return slot;
}

const Room::Member& Room::Host() const {
    // If _hostOfMatch names no member, the first in the list is host. The list must not be empty.
    const auto host = std::ranges::find(_members, _hostOfMatch, &Member::accountId);
    return host == _members.end() ? _members.front() : *host;
}

void Room::ChooseHostOfMatch() {
    constexpr float kSecondsToArrive = 5;
    if (IsWaiting() || _members.empty()) return;
    const Member* const host = ByAccount(_hostOfMatch);
    // In the countdown and the first 5 s of play a silent host keeps his role, since he may still
    // be loading. Later 3 s without a state cost him the role, if somebody else plays.
    if (host && (SecondsPlayed() < kSecondsToArrive || host->IsPlaying())) return;
    const auto next = std::ranges::find_if(_members, &Member::IsPlaying);
    if (host && next == _members.end()) return;
    _hostOfMatch = (next == _members.end() ? _members.front() : *next).accountId;
    _stateIsDue = true;
}

int Room::MatchSize() const {
    return _meta.category == "party" ? std::max(_meta.maxPlayers, kMatchSize) : _meta.maxPlayers;
}

bool Room::HasSides() const {
    // Free-for-all counts as having sides here, which is why AreOpponents names it separately.
    return _meta.engineMode != GameMode::BossRaid && _meta.engineMode != GameMode::Zombie &&
           _meta.engineMode != GameMode::Park;
}

int Room::SideSize(RoomTeam team) const {
    return static_cast<int>(std::ranges::count(_members, team, &Member::team));
}

bool Room::SideHasFreeSlot(RoomTeam team) const {
    // An odd place goes to blue: 7 places make 3 red and 4 blue.
    const int redSlots = MatchSize() / 2;
    return SideSize(team) < (team == RoomTeam::Red ? redSlots : MatchSize() - redSlots);
}

RoomTeam Room::TeamForNewcomer() const {
    if (!HasSides()) return RoomTeam::Blue;
    if (_meta.category == "party") return SideHasFreeSlot(RoomTeam::Blue) ? RoomTeam::Blue : RoomTeam::Red;
    return SideSize(RoomTeam::Red) < SideSize(RoomTeam::Blue) ? RoomTeam::Red : RoomTeam::Blue;
}

/// After a change of mode: without sides everybody is blue.
void Room::SeatForMode() {
    if (HasSides()) return;
    for (Member& member : _members) member.team = RoomTeam::Blue;
}

void Room::BroadcastState(const Member* except) const {
    Broadcast(RoomStateUpdate{.meta = Meta(), .members = Roster()}, except);
}

// Messages

void Room::AnswerWithState(Member& sender) {
    // When the allowance is used up, Tick sends one state for all the requests that came in the
    // meantime.
    if (sender.states.Take())
        BroadcastState();
    else
        _stateIsDue = true;
}

void Room::HandleText(int accountId, const Incoming& message) {
    // Only a member's looks are longer. What is relayed reaches every other member, and part of it the room
    // list.
    constexpr std::size_t kMaxMessageBytes = 4 << 10, kUsualBytes = 512;
    Member* sender = ByAccount(accountId);
    // Long messages cost more: 100 bytes take 1 from the allowance, 4096 bytes take 9.
    if (!sender || !sender->texts.Take(1 + message.Size() / kUsualBytes)) return;
    // The type chooses the overload at compile time, so each type in RoomMessages needs a Handle.
    // The sender must not be touched after this, since RoomLeave removes him.
    message.Read<RoomMessages>([&]<class Message>(const Message& content) {
        if (std::is_same_v<Message, RoomAppearance> || message.Size() <= kMaxMessageBytes)
            Handle(*sender, content);
    });
}

void Room::Handle(Member& sender, const RoomLeave&) {
    // His client forgets them, unlike after a lost connection.
    sender.kills = sender.deaths = 0;
    // Leave copies the counts into _leavers, so they have to be zero before. The reference to the
    // sender is dead afterwards.
    Leave(sender.accountId);
}

void Room::Handle(Member& sender, const RoomSetReady& message) {
    sender.ready = message.ready;
    AnswerWithState(sender);
}

void Room::Handle(Member& sender, const RoomAppearance& message) {
    TakeAppearance(message, sender);
    LimitAppearance(sender);
    if (IsWaiting()) sender.hp = sender.maxHp;
    AnswerWithState(sender);
}

void Room::Handle(Member& sender, const RoomSwapTeam&) {
    if (IsWaiting() && HasSides() && SideHasFreeSlot(OtherTeam(sender.team)))
        sender.team = OtherTeam(sender.team);
    // Also after a refusal: the client has already moved its player.
    AnswerWithState(sender);
}

void Room::Handle(Member& sender, const RoomConfigUpdate& message) {
    if (IsWaiting() && !_matchmade) {
        _meta.roomName = CleanText(message.roomName.value_or(_meta.roomName));
        ChangeStage({message.mapIndex, message.mapTitle, message.engineMode});
        _meta.zombieSubMode = std::clamp(message.zombieSubMode.value_or(_meta.zombieSubMode), 0, kMaxSubMode);
        // The lower bound includes the present members, so nobody is left without a place.
        _meta.maxPlayers = std::clamp(message.maxPlayers.value_or(_meta.maxPlayers),
                                      std::max(kMinRoomSize, Size()), kMaxRoomSize);
        _meta.botCount = std::clamp(message.botCount.value_or(_meta.botCount), 0, kMaxBots);
        _meta.autoBalance = message.autoBalance.value_or(_meta.autoBalance);
        // An empty password opens the room, while an absent one changes nothing. Those already
        // admitted stay admitted.
        if (IsHost(sender)) _password = message.password.value_or(_password);
        _listingChanged = true;
    }
    AnswerWithState(sender);
}

void Room::Handle(Member& sender, const RoomChatLine& message) {
    const std::string text = CleanText(message.text, kMaxChatLength);
    if (text.empty() || !sender.chatLines.Take()) return;
    Broadcast(RoomChatLine{
        .slotId = sender.slotId, .sender = sender.charName, .rankTier = sender.rankTier, .text = text});
}

void Room::ChangeStage(const RoomStage& stage) {
    _meta.engineMode =
        std::clamp(stage.engineMode.value_or(_meta.engineMode), GameMode::TeamBattle, GameMode::Bla);
    _meta.mapIndex = std::clamp(stage.mapIndex.value_or(_meta.mapIndex), -1, kMaxMapIndex);
    _meta.mapTitle = CleanText(stage.mapTitle.value_or(_meta.mapTitle));
    SeatForMode();
}

// Start and end

void Room::StartMatch(const Member& sender, const RoomStage& stage) {
    if (!IsWaiting() || (_meta.category == "practice" && !IsHost(sender))) return;
    // Has to be saved before ChangeStage; EndMatch puts it back.
    _stageBeforeMatch = {_meta.engineMode, _meta.mapIndex, _meta.mapTitle};
    ChangeStage(stage);
    _meta.mapIndex = std::max(_meta.mapIndex, 0);
    if (_meta.engineMode == GameMode::Bla) _meta.engineMode = GameMode::FreeForAll;
    _meta.scoreBlue = _meta.scoreRed = 0;
    _meta.bossStage = 1;
    _meta.bossHpRatio = 1;
    _meta.objectiveJson.clear();
    for (Member& member : _members) {
        member.kills = member.deaths = 0;
        member.hp = member.maxHp;
        member.alive = true;
        member.lastHit.reset();
        member.carriesChest = member.hasPlayed = member.hasFinished = false;
        AwaitState(member, kLoadingSeconds);
    }
    _leavers.clear();
    _hostOfMatch = sender.accountId;
    _status = RoomStatus::Countdown;
    // Meta() counts from here, so it must be set before the broadcast.
    _startedAt = _clock.Now();
    _listingChanged = true;
    Broadcast(RoomMatchStarted{.meta = Meta(), .members = Roster()});
}

void Room::Tick() {
    if (_stateIsDue && _lateStates.Take()) {
        _stateIsDue = false;
        BroadcastState();
    }
    std::erase_if(_expected, [now = _clock.Now()](const auto& expected) { return now >= expected.second; });
    // Before the choice of host, so that a silent host who is dropped gets a successor in the same
    // Tick.
    DropSilentMembers();
    ChooseHostOfMatch();
    // At least one member must have reported the end. This also keeps IsMatchOver from an empty
    // list, where it has no greatest kill count to read. Asking again here catches members who
    // have gone silent since.
    if (std::ranges::any_of(_members, &Member::hasFinished) && IsMatchOver()) EndMatch();
    if (_status != RoomStatus::Countdown || _clock.SecondsSince(_startedAt) < kCountdownSeconds) return;
    _status = RoomStatus::Playing;
    _listingChanged = true;
    BroadcastState();
}

/// A client in the background runs no frame. In a match its hero would stand still, and with the host all the
/// bots. Whoever returns joins again, and so gets the match as it is by then.
void Room::DropSilentMembers() {
    if (IsWaiting() || IsPark()) return;
    const auto isSilent = [](const Member& member) {
        return member.peer->silence.Seconds() >
               (member.hasPlayed ? kMaxSilenceInPlay : kMaxSilenceBeforePlay);
    };
    const auto silent = std::ranges::find_if(_members, isSilent);
    // One member at a time, and nobody while all are silent, which also spares whoever is alone.
    if (silent != _members.end() && !std::ranges::all_of(_members, isSilent)) Lose(silent->accountId);
}

void Room::Handle(Member& sender, const RoomMatchEnded& message) {
    // He may still mean the match before this one.
    if (IsWaiting() || message.matchNo.value_or(_meta.matchNo) != _meta.matchNo) return;
    // The mark stays, so a report that came too early counts in a later Tick.
    sender.hasFinished = true;
    if (IsMatchOver()) EndMatch();
}

float Room::SecondsPlayed() const {
    return static_cast<float>(_clock.SecondsSince(_startedAt) - kCountdownSeconds);
}

void Room::AwaitState(Member& member, double seconds) const {
    member.expectedUntil = _clock.Now() + static_cast<std::int64_t>(seconds * 1000);
}

/// Nobody ends the match of the others by saying so.
bool Room::IsMatchOver() const {
    const bool hostPlaysEnemies =
        _meta.engineMode == GameMode::BossRaid || _meta.engineMode == GameMode::Zombie;
    if (hostPlaysEnemies && Host().hasFinished) return true;
    const int mostKills = std::ranges::max_element(_members, {}, &Member::kills)->kills;
    const int best =
        _meta.engineMode == GameMode::FreeForAll ? mostKills : std::max(_meta.scoreBlue, _meta.scoreRed);
    // At 28 to 31 after 500 s of a team battle, this asks about a best score of 31 with 100 s
    // left.
    if (CanBeOver(_meta.engineMode, best, MatchSeconds(_meta.engineMode) - SecondsPlayed())) return true;
    // Otherwise the match is over once nobody is left to wait for: each has finished or let
    // expectedUntil pass. A state frame sets that time to 3 s from its arrival.
    return std::ranges::none_of(_members, [now = _clock.Now()](const Member& member) {
        return !member.hasFinished && now < member.expectedUntil;
    });
}

void Room::EndMatch() {
    if (IsWaiting() || IsPark()) return;
    // Sent before the reset, because Winner(), Meta() and the roster must still describe the match
    // just played.
    Broadcast(RoomMatchResult{.winnerTeam = Winner(),
                              .scoreBlue = _meta.scoreBlue,
                              .scoreRed = _meta.scoreRed,
                              .meta = Meta(),
                              .members = Roster()});

    // A late RoomMatchEnded that names the old number is then ignored, even if the next match has
    // begun.
    ++_meta.matchNo;
    _hostOfMatch = 0;
    _status = RoomStatus::Waiting;
    _finishedMatch = _listingChanged = true;
    _meta.engineMode = _stageBeforeMatch.engineMode;
    _meta.mapIndex = _stageBeforeMatch.mapIndex;
    _meta.mapTitle = _stageBeforeMatch.mapTitle;
    for (Member& member : _members) member.ready = member.hasFinished = false;
    BroadcastState();
}

/// A side, or in free-for-all a slot.
int Room::Winner() const {
    // The members are blue, so a boss with health left means a win for red.
    if (_meta.engineMode == GameMode::BossRaid)
        return static_cast<int>(_meta.bossHpRatio > 0 ? RoomTeam::Red : RoomTeam::Blue);
    // With equal kills the first in the list wins, which is whoever has been here longest.
    if (_meta.engineMode == GameMode::FreeForAll)
        return std::ranges::max_element(_members, {}, &Member::kills)->slotId;
    return static_cast<int>(_meta.scoreRed > _meta.scoreBlue ? RoomTeam::Red : RoomTeam::Blue);
}

} // namespace local_service
