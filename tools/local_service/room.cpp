#include "tools/local_service/room.h"

#include "tools/local_service/clock.h"

#include <map>

namespace local_service {
namespace {

constexpr double kCountdownSeconds = 10;
constexpr double kEmptyRoomSeconds = 30;
constexpr float kMinSecondsLeftToJoin = 60;
constexpr int kMaxSlot = 255;

float MatchSeconds(int engineMode) {
    return engineMode == mode::kFreeForAll ? 480 : engineMode == mode::kZombie ? 180 : 600;
}

Appearance AppearanceOf(const Request& request) {
    return {.charName = request.Query("charName"),
            .occ = request.QueryInt("occ"),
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
            .maxHp = request.QueryInt("maxHp", Appearance().maxHp)};
}

void LimitAppearance(RoomMember& member) {
    // Sixteen of these go into every state message, which has to fit the receivers' limits.
    constexpr std::size_t kMaxAvatarBytes = 32 << 10;
    if (member.avatarJson.size() > kMaxAvatarBytes) member.avatarJson.clear();
    member.charName = CleanText(member.charName);
    if (member.charName.empty()) member.charName = member.username;
    member.occ = std::clamp(member.occ, 0, kLastOccupation);
    member.gender = std::clamp(member.gender, 0, 1);
    member.rankTier = std::clamp(member.rankTier, 1, kMaxRankTier);
    member.maxHp = std::clamp(member.maxHp, 1, kMaxHealth);
    for (int* refit : {&member.refit0, &member.refit1, &member.refit2})
        *refit = std::clamp(*refit, 0, kMaxRefitLevel);
    for (std::string* id : {&member.weapon0, &member.weapon1, &member.weapon2, &member.wingId, &member.petId})
        *id = CleanText(*id, kMaxResourceLength);
}

} // namespace

Room::Room(const Clock& clock, Setup setup)
    : _clock(clock), _meta(std::move(setup.meta)),
      _password(std::move(setup.password)), _admitted{setup.creatorId}, _matchmade(setup.matchmade),
      _status(IsPark() ? Status::Playing : Status::Waiting) {
    Expect(setup.creatorId);
}

RoomMeta Room::Meta() const {
    RoomMeta meta = _meta;
    if (!_members.empty()) {
        meta.hostUsername = _members.front().username;
        meta.hostName = _members.front().charName;
    }
    meta.curPlayers = Size();
    if (meta.botFallback) meta.botCount = meta.maxPlayers - Size();
    meta.hasPassword = !_password.empty();
    meta.status = IsWaiting() ? "waiting" : _status == Status::Countdown ? "countdown" : "playing";
    meta.matchRemainingSec = meta.matchDurationSec = MatchSeconds(meta.engineMode);
    if (!IsWaiting() && !IsPark()) {
        const auto played = static_cast<float>(_clock.SecondsSince(_startedAt) - kCountdownSeconds);
        meta.countdownRemainingSec = std::max(-played, 0.0f);
        meta.matchRemainingSec = std::clamp(meta.matchDurationSec - played, 0.0f, meta.matchDurationSec);
    }
    meta.serverNowMs = _clock.Now();
    return meta;
}

bool Room::IsFull() const { return Size() >= _meta.maxPlayers || FreeSlot() > kMaxSlot; }

bool Room::TakesMatchmadePlayers() const {
    return _matchmade && !IsFull() && !_finishedMatch && (IsWaiting() || !_members.empty()) &&
           Meta().matchRemainingSec >= kMinSecondsLeftToJoin;
}

bool Room::IsAbandoned() const {
    return _members.empty() && !IsPark() &&
           (_expected.empty() || _clock.SecondsSince(_expectedSince) >= kEmptyRoomSeconds);
}

// Members

void Room::Expect(int accountId) {
    _expected.insert(accountId);
    _expectedSince = _clock.Now();
}

void Room::CheckAdmission(const Account& account, const Request& request) const {
    if (!_password.empty() && !_admitted.contains(account.id) &&
        !EqualSecrets(request.Query("password"), _password))
        throw Refusal("Mật khẩu phòng không đúng.", kForbidden);
    if (IsFull() && !PeerOf(account.id)) throw Refusal("Phòng đã đầy.", kConflict);
}

void Room::Join(const Account& account, const Request& request, std::shared_ptr<Peer> peer) {
    Member joining;
    static_cast<Appearance&>(joining) = AppearanceOf(request);
    joining.slotId = FreeSlot();
    joining.accountId = account.id;
    joining.username = account.name;
    joining.team = TeamForNewcomer();
    joining.peer = std::move(peer);
    LimitAppearance(joining);
    joining.hp = joining.maxHp;
    const auto next =
        std::ranges::find_if(_members, [&](const Member& other) { return other.slotId > joining.slotId; });
    const Member& member = *_members.insert(next, std::move(joining));
    _expected.erase(account.id);
    _listingChanged = true;

    member.peer->SendText(
        AddState(
            Outgoing::OfType("room_joined").Add("yourSlotId", member.slotId).Add("yourTeam", member.team))
            .Text());
    BroadcastState(&member);
}

void Room::Leave(int accountId) {
    const Member* member = ByAccount(accountId);
    if (!member) return;
    Outgoing message = Outgoing::OfType("member_left")
                           .Add("slotId", member->slotId)
                           .Add("username", member->username)
                           .Add("charName", member->charName);
    member->peer->Close();
    _members.remove_if([&](const Member& other) { return other.accountId == accountId; });
    _listingChanged = true;
    Broadcast(AddState(message));
}

Peer* Room::PeerOf(int accountId) const {
    const auto found = std::ranges::find(_members, accountId, &Member::accountId);
    return found == _members.end() ? nullptr : found->peer.get();
}

void Room::DelayMessages(int milliseconds) {
    for (const Member& member : _members) member.peer->delayMilliseconds = milliseconds;
}

Room::Member* Room::ByAccount(int accountId) {
    const auto found = std::ranges::find(_members, accountId, &Member::accountId);
    return found == _members.end() ? nullptr : &*found;
}

Room::Member* Room::BySlot(int slot) {
    const auto found = std::ranges::find(_members, slot, &Member::slotId);
    return found == _members.end() ? nullptr : &*found;
}

/// Never below the host's, so that the host stays the member with the lowest slot.
int Room::FreeSlot() const {
    int slot = _members.empty() ? 1 : _members.front().slotId;
    for (const Member& member : _members) {
        if (member.slotId == slot) ++slot;
    }
    return slot;
}

bool Room::HasSides() const {
    return _meta.engineMode != mode::kBossRaid && _meta.engineMode != mode::kZombie &&
           _meta.engineMode != mode::kPark;
}

int Room::SideSize(int team) const {
    return static_cast<int>(std::ranges::count(_members, team, &Member::team));
}

bool Room::SideHasFreeSlot(int team) const {
    const int redSlots = _meta.maxPlayers / 2;
    return SideSize(team) < (team == kRed ? redSlots : _meta.maxPlayers - redSlots);
}

int Room::TeamForNewcomer() const {
    if (!HasSides()) return kBlue;
    if (_meta.category == "party") return SideHasFreeSlot(kBlue) ? kBlue : kRed;
    return SideSize(kRed) < SideSize(kBlue) ? kRed : kBlue;
}

/// After a change of mode: without sides everybody is blue.
void Room::SeatForMode() {
    if (HasSides()) return;
    for (Member& member : _members) member.team = kBlue;
}

Outgoing& Room::AddState(Outgoing& message) const {
    return message.Add("meta", Meta())
        .Add("members", std::vector<RoomMember>(_members.begin(), _members.end()));
}

void Room::Broadcast(const Outgoing& message, const Member* except) const {
    const std::string text = message.Text();
    for (const Member& member : _members) {
        if (&member != except) member.peer->SendText(text);
    }
}

void Room::BroadcastState(const Member* except) const {
    Outgoing message = Outgoing::OfType("room_state");
    Broadcast(AddState(message), except);
}

// Messages

void Room::HandleText(int accountId, const Incoming& message) {
    static const std::map<std::string, void (Room::*)(Member&, const Incoming&)> kHandlers{
        {"set_ready", &Room::SetReady},
        {"sync_appearance", &Room::SyncAppearance},
        {"swap_team", &Room::SwapTeam},
        {"room_config", &Room::Configure},
        {"room_chat", &Room::Chat},
        {"start_match", &Room::StartMatch},
        {"enable_bot_fallback", &Room::StartMatch},
        {"match_ended", &Room::ReportMatchEnd},
        {"combat_hit", &Room::RelayHit},
        {"npc_hit", &Room::RelayNpcHit},
        {"npc_killed", &Room::RelayNpcKill},
        {"player_respawn", &Room::RelayRespawn},
        {"skill_knockback", &Room::RelayKnockback},
        {"skill_team_buff", &Room::RelayAllyBuff},
        {"action_vfx", &Room::RelayAction},
        {"objective_sync", &Room::SyncObjectives},
        {"skill_state_sync", &Room::SyncHealth}};

    const std::string type = message.Get<std::string>("type");
    if (type == "leave_room") return Leave(accountId);
    const auto handler = kHandlers.find(type);
    if (Member* sender = ByAccount(accountId); sender && handler != kHandlers.end())
        (this->*handler->second)(*sender, message);
}

void Room::SetReady(Member& sender, const Incoming& message) {
    sender.ready = message.Get<bool>("ready");
    BroadcastState();
}

void Room::SyncAppearance(Member& sender, const Incoming& message) {
    message.ReadInto<Appearance>(sender);
    LimitAppearance(sender);
    if (IsWaiting()) sender.hp = sender.maxHp;
    BroadcastState();
}

void Room::SwapTeam(Member& sender, const Incoming&) {
    if (IsWaiting() && HasSides() && SideHasFreeSlot(OtherTeam(sender.team)))
        sender.team = OtherTeam(sender.team);
    // Also after a refusal: the client has already moved its player.
    BroadcastState();
}

void Room::Configure(Member&, const Incoming& message) {
    if (IsWaiting() && !_matchmade) {
        _meta.roomName = message.Text("roomName", kMaxNameLength, _meta.roomName);
        ReadStage(message);
        _meta.maxPlayers =
            message.Int("maxPlayers", std::max(kMinRoomSize, Size()), kMaxRoomSize, _meta.maxPlayers);
        _meta.botCount = message.Int("botCount", 0, kMaxBots, _meta.botCount);
        _meta.autoBalance = message.Get("autoBalance", _meta.autoBalance);
        _listingChanged = true;
    }
    BroadcastState();
}

void Room::Chat(Member& sender, const Incoming& message) {
    const std::string text = message.Text("text", kMaxChatLength);
    if (text.empty()) return;
    Broadcast(Outgoing::OfType("room_chat")
                  .Add("slotId", sender.slotId)
                  .Add("sender", sender.charName)
                  .Add("rankTier", sender.rankTier)
                  .Add("text", text));
}

void Room::ReadStage(const Incoming& message) {
    _meta.engineMode = message.Int("engineMode", mode::kTeamBattle, mode::kBla, _meta.engineMode);
    _meta.mapIndex = message.Int("mapIndex", -1, kMaxMapIndex, _meta.mapIndex);
    _meta.mapTitle = message.Text("mapTitle", kMaxNameLength, _meta.mapTitle);
    SeatForMode();
}

// Start and end

void Room::StartMatch(Member& sender, const Incoming& message) {
    if (!IsWaiting() || (_meta.category == "practice" && !IsHost(sender))) return;
    _stageBeforeMatch = {_meta.engineMode, _meta.mapIndex, _meta.mapTitle};
    ReadStage(message);
    _meta.mapIndex = std::max(_meta.mapIndex, 0);
    if (_meta.engineMode == mode::kBla) _meta.engineMode = mode::kFreeForAll;
    _meta.scoreBlue = _meta.scoreRed = 0;
    _meta.bossStage = 1;
    _meta.bossHpRatio = 1;
    _meta.objectiveJson.clear();
    for (Member& member : _members) {
        member.kills = member.deaths = 0;
        member.hp = member.maxHp;
        member.alive = true;
        member.lastHit.reset();
    }
    _status = Status::Countdown;
    _startedAt = _clock.Now();
    _listingChanged = true;
    Outgoing started = Outgoing::OfType("match_started");
    Broadcast(AddState(started));
}

void Room::Tick() {
    if (_status != Status::Countdown || _clock.SecondsSince(_startedAt) < kCountdownSeconds) return;
    _status = Status::Playing;
    _listingChanged = true;
    BroadcastState();
}

void Room::ReportMatchEnd(Member&, const Incoming&) { EndMatch(); }

void Room::EndMatch() {
    if (IsWaiting() || IsPark()) return;
    Broadcast(
        AddState(AddScores(Outgoing::OfType("match_result").Add("winnerTeam", Winner()).Add("reason", ""))));

    _status = Status::Waiting;
    _finishedMatch = _listingChanged = true;
    _meta.engineMode = _stageBeforeMatch.engineMode;
    _meta.mapIndex = _stageBeforeMatch.mapIndex;
    _meta.mapTitle = _stageBeforeMatch.mapTitle;
    for (Member& member : _members) member.ready = false;
    BroadcastState();
}

/// A side, or in free-for-all a slot.
int Room::Winner() const {
    if (_meta.engineMode == mode::kBossRaid) return kBlue;
    if (_meta.engineMode == mode::kFreeForAll)
        return std::ranges::max_element(_members, {}, &Member::kills)->slotId;
    return _meta.scoreRed > _meta.scoreBlue ? kRed : kBlue;
}

} // namespace local_service
