#include "tools/local_service/lobby.h"

#include "engine/text.h"
#include "tools/local_service/clock.h"
#include "tools/local_service/profiles.h"
#include "tools/local_service/room_directory.h"

namespace local_service {
namespace {

constexpr int kWorldChannel = 0, kRoomChannel = 1, kGuildChannel = 2;
constexpr std::size_t kChatHistory = 45;

} // namespace

void Lobby::Join(const Account& account, const Request& request, std::shared_ptr<Peer> peer) {
    if (Peer* earlier = PeerOf(account.id)) earlier->Close();
    Player& player = _players[account.id] = {.account = account,
                                             .peer = std::move(peer),
                                             .charName = request.Query("charName"),
                                             .occ = request.QueryInt("occ"),
                                             .rankTier = request.QueryInt("rank"),
                                             .vipLevel = _profiles.SummaryOf(account.id).vipLevel};
    LimitPresence(player);
    player.peer->SendText(
        _rooms.AddListing(Outgoing::OfType("welcome").Add("onlineCount", OnlineCount()).Add("chats", _chats))
            .Text());
    AnnouncePresence(account.id);
}

void Lobby::Leave(int accountId) {
    Peer* peer = PeerOf(accountId);
    if (!peer) return;
    peer->Close();
    _players.erase(accountId);
    AnnouncePresence(accountId);
}

void Lobby::HandleText(int accountId, const Incoming& message) {
    Player& sender = _players.at(accountId);
    const std::string type = message.Get<std::string>("type");
    if (type == "rooms_refresh") {
        sender.peer->SendText(RoomsSnapshot());
    } else if (type == "online_list") {
        sender.peer->SendText(Outgoing::OfType("online_list").Add("onlinePlayers", OnlinePlayers()).Text());
    } else if (type == "presence_update") {
        sender.charName = message.Get("charName", sender.charName);
        sender.occ = message.Get("occ", sender.occ);
        sender.rankTier = message.Get("rankTier", sender.rankTier);
        sender.vipLevel = message.Get("vipLevel", sender.vipLevel);
        LimitPresence(sender);
    } else if (type == "chat_send") {
        Chat(sender, message);
    } else if (type == "room_invite") {
        Invite(sender, message);
    }
}

void Lobby::Tick() {
    if (_clock.SecondsSince(_lastSnapshotAt) < 1 || !_rooms.TakeListingChange()) return;
    _lastSnapshotAt = _clock.Now();
    const std::string snapshot = RoomsSnapshot();
    for (const auto& [id, player] : _players) player.peer->SendText(snapshot);
}

Peer* Lobby::PeerOf(int accountId) const {
    const auto found = _players.find(accountId);
    return found == _players.end() ? nullptr : found->second.peer.get();
}

void Lobby::LimitPresence(Player& player) {
    player.charName = CleanText(player.charName);
    if (player.charName.empty()) player.charName = player.account.name;
    player.occ = std::clamp(player.occ, 0, kLastOccupation);
    player.rankTier = std::clamp(player.rankTier, 1, kMaxRankTier);
    player.vipLevel = std::clamp(player.vipLevel, 0, kMaxVipLevel);
}

void Lobby::AnnouncePresence(int exceptAccountId) const {
    const std::string presence = Outgoing::OfType("presence").Add("onlineCount", OnlineCount()).Text();
    for (const auto& [id, player] : _players) {
        if (id != exceptAccountId) player.peer->SendText(presence);
    }
}

std::string Lobby::RoomsSnapshot() const {
    Outgoing snapshot = Outgoing::OfType("rooms_snapshot");
    return _rooms.AddListing(snapshot).Text();
}

std::vector<OnlinePlayer> Lobby::OnlinePlayers() const {
    std::vector<OnlinePlayer> list;
    for (const auto& [id, player] : _players) {
        const Room* room = _rooms.RoomOf(id);
        list.push_back({.username = player.account.name,
                        .charName = player.charName,
                        .occ = player.occ,
                        .rankTier = player.rankTier,
                        .screen = room && !room->IsWaiting() ? "Battle" : "Lobby",
                        .roomId = room ? room->Id() : ""});
    }
    return list;
}

void Lobby::Chat(const Player& sender, const Incoming& message) {
    const ChatLine line{.id = ++_lastChatId,
                        .channel = message.Get<int>("channel"),
                        .isMegaphone = message.Get<bool>("isMegaphone"),
                        .sender = sender.charName,
                        .username = sender.account.name,
                        .rankTier = sender.rankTier,
                        .vipLevel = sender.vipLevel,
                        .text = message.Text("text", kMaxChatLength),
                        .createdAt = _clock.NowText()};
    const bool toAll = line.channel == kWorldChannel || line.isMegaphone;
    // No megaphone opens the system's channel to players.
    if (line.text.empty() || line.channel < kWorldChannel || line.channel > kGuildChannel) return;
    if (toAll) {
        if (_chats.size() == kChatHistory) _chats.erase(_chats.begin());
        _chats.push_back(line);
    }

    const Room* room = _rooms.RoomOf(sender.account.id);
    const std::string guild = _profiles.SummaryOf(sender.account.id).guildName;
    const auto hears = [&](int id) {
        if (toAll || id == sender.account.id) return true;
        if (line.channel == kRoomChannel) return room && room->PeerOf(id);
        return !guild.empty() && _profiles.SummaryOf(id).guildName == guild;
    };
    const std::string text = Outgoing::OfType("chat_msg").Add("item", line).Text();
    for (const auto& [id, player] : _players) {
        if (hears(id)) player.peer->SendText(text);
    }
}

void Lobby::Invite(const Player& sender, const Incoming& message) {
    Room* room = _rooms.RoomOf(sender.account.id);
    const Player* target = FindPlayer(message.Text("targetUsername"));
    if (!room || room->Id() != message.Text("roomId") || !target) return;
    room->Invite(target->account.id);
    const CloudRoomDto meta = room->Meta();
    target->peer->SendText(Outgoing::OfType("room_invite")
                               .Add("fromUsername", sender.account.name)
                               .Add("fromName", sender.charName)
                               .Add("roomId", meta.roomId)
                               .Add("roomNo", meta.roomNo)
                               .Add("roomName", meta.roomName)
                               .Add("category", meta.category)
                               .Add("engineMode", meta.engineMode)
                               .Add("mapIndex", meta.mapIndex)
                               .Add("mapTitle", meta.mapTitle)
                               .Text());
}

/// By account name, or else by character name.
const Lobby::Player* Lobby::FindPlayer(std::string_view name) const {
    const Player* byCharacter = nullptr;
    for (const auto& [id, player] : _players) {
        if (eng::equalCaseless(player.account.name, name)) return &player;
        if (!byCharacter && eng::equalCaseless(player.charName, name)) byCharacter = &player;
    }
    return byCharacter;
}

} // namespace local_service
