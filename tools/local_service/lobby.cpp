/*
 * Keeps the players who have a lobby socket in a map by account id and passes messages between
 * them. Join adds the entry and HandleText picks the Handle overload for the message's type, so an
 * account must have joined before its text is handled. Except for the presence update, the
 * overloads first spend one of the sender's allowances and drop the message without a reply when
 * that fails. Tick is the path for room list changes that no client asked for.
 */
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
    // Closed before the entry is overwritten, because afterwards the map no longer leads to the
    // old socket.
    if (Peer* earlier = PeerOf(account.id)) earlier->Close();
    // The whole entry is replaced, so the allowances start anew too. The VIP level comes from the
    // saved profile, the other shown values from the request.
    Player& player = _players[account.id] = {.account = account,
                                             .peer = std::move(peer),
                                             .charName = request.Query("charName"),
                                             .occ = lumivex::Occupation{request.QueryInt("occ")},
                                             .rankTier = request.QueryInt("rank"),
                                             .vipLevel = _profiles.SummaryOf(account.id).vipLevel};
    LimitPresence(player);
    LobbyRoomsSnapshot listing = _rooms.Listing();
    // The entry is already in the map, so the count includes the player who is being welcomed.
    player.peer->SendText(Outgoing::Of(LobbyWelcome{.onlineCount = OnlineCount(),
                                                    .chats = _chats,
                                                    .rooms = std::move(listing.rooms),
                                                    .parks = std::move(listing.parks)})
                              .Text());
    // The newcomer is left out because the welcome has just told him the count.
    AnnouncePresence(account.id);
}

void Lobby::Leave(int accountId) {
    Peer* peer = PeerOf(accountId);
    // A second Leave for the same account finds no entry and announces nothing.
    if (!peer) return;
    peer->Close();
    // Erasing may release the last reference to the peer, so Close has to come first. The
    // announcement follows, so that its count no longer includes this player.
    _players.erase(accountId);
    AnnouncePresence(accountId);
}

void Lobby::HandleText(int accountId, const Incoming& message) {
    // Throws std::out_of_range if a handled message comes from an account that is not in the map.
    message.Read<LobbyMessages>([&](const auto& content) { Handle(_players.at(accountId), content); });
}

void Lobby::Handle(Player& sender, const LobbyRoomsRefresh&) const {
    if (!sender.requests.Take()) return;
    sender.peer->SendText(Outgoing::Of(_rooms.Listing()).Text());
}

void Lobby::Handle(Player& sender, const LobbyOnlineList&) const {
    if (!sender.requests.Take()) return;
    sender.peer->SendText(Outgoing::Of(LobbyOnlineList{.onlinePlayers = OnlinePlayers()}).Text());
}

void Lobby::Handle(Player& sender, const LobbyPresenceUpdate& message) const {
    // Fields that the message lacks keep their former values. Nothing is sent here: others see the
    // change in the next online list or chat line.
    sender.charName = message.charName.value_or(sender.charName);
    sender.occ = message.occ.value_or(sender.occ);
    sender.rankTier = message.rankTier.value_or(sender.rankTier);
    sender.vipLevel = message.vipLevel.value_or(sender.vipLevel);
    LimitPresence(sender);
}

void Lobby::Tick() {
    // The order matters: within a second of the last snapshot the change is not taken, so it is
    // still there for a later Tick.
    if (_clock.SecondsSince(_lastSnapshotAt) < 1 || !_rooms.TakeListingChange()) return;
    _lastSnapshotAt = _clock.Now();
    const std::string snapshot = Outgoing::Of(_rooms.Listing()).Text();
    for (const auto& [id, player] : _players) player.peer->SendText(snapshot);
}

Peer* Lobby::PeerOf(int accountId) const {
    const auto found = _players.find(accountId);
    return found == _players.end() ? nullptr : found->second.peer.get();
}

// Applied after every write of client values to a Player, so that lists and chat lines can show
// them as they are. A rank of 20 becomes 14 and a rank of 0 becomes 1; a name that is blank after
// cleaning gives way to the account name.
void Lobby::LimitPresence(Player& player) {
    player.charName = CleanText(player.charName);
    if (player.charName.empty()) player.charName = player.account.name;
    player.occ = std::clamp(player.occ, lumivex::Occupation::Guardian, lumivex::Occupation::Chemist);
    player.rankTier = std::clamp(player.rankTier, 1, kMaxRankTier);
    player.vipLevel = std::clamp(player.vipLevel, 0, kMaxVipLevel);
}

void Lobby::AnnouncePresence(int exceptAccountId) const {
    const std::string presence = Outgoing::Of(LobbyPresence{.onlineCount = OnlineCount()}).Text();
    for (const auto& [id, player] : _players) {
        if (id != exceptAccountId) player.peer->SendText(presence);
    }
}

std::vector<CloudOnlinePlayerBriefDto> Lobby::OnlinePlayers() const {
    std::vector<CloudOnlinePlayerBriefDto> list;
    for (const auto& [id, player] : _players) {
        // Being in a room that still waits counts as "Lobby" too; the room id tells that case from
        // having no room, where it is empty.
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

void Lobby::Handle(Player& sender, const LobbyChatSend& message) {
    if (!sender.chatLines.Take()) return;
    // The id is taken before the line is checked, so refused lines leave gaps, but ids always
    // rise.
    const CloudChatDto line{.id = ++_lastChatId,
                            .channel = message.channel,
                            .isMegaphone = message.isMegaphone,
                            .sender = sender.charName,
                            .username = sender.account.name,
                            .rankTier = sender.rankTier,
                            .vipLevel = sender.vipLevel,
                            .text = CleanText(message.text, kMaxChatLength),
                            .createdAt = _clock.NowText()};
    const bool toAll = line.channel == kWorldChannel || line.isMegaphone;
    // No megaphone opens the system's channel to players.
    if (line.text.empty() || line.channel < kWorldChannel || line.channel > kGuildChannel) return;
    if (toAll) {
        // Only lines for everybody enter the history, since Join sends it to each newcomer. With
        // 45 lines kept, the oldest goes before the new one is added.
        if (_chats.size() == kChatHistory) _chats.erase(_chats.begin());
        _chats.push_back(line);
    }

    const Room* room = _rooms.RoomOf(sender.account.id);
    const std::string guild = _profiles.SummaryOf(sender.account.id).guildName;
    // The sender hears his own line even without a room or guild. Players without a guild have an
    // empty name, which must not match, or they would all share one guild chat.
    const auto hears = [&](int id) {
        if (toAll || id == sender.account.id) return true;
        if (line.channel == kRoomChannel) return room && room->PeerOf(id);
        return !guild.empty() && _profiles.SummaryOf(id).guildName == guild;
    };
    const std::string text = Outgoing::Of(LobbyChatLine{line}).Text();
    for (const auto& [id, player] : _players) {
        if (hears(id)) player.peer->SendText(text);
    }
}

void Lobby::Handle(Player& sender, const LobbyRoomInvite& invite) const {
    if (!sender.requests.Take()) return;
    Room* room = _rooms.RoomOf(sender.account.id);
    const Player* target = FindPlayer(CleanText(invite.targetUsername.value_or("")));
    // A player can invite only into the room he is in himself; a room id that differs, or an
    // unknown target, ends the request silently.
    if (!room || room->Id() != CleanText(invite.roomId) || !target) return;
    // The room learns of the invitation before the target does.
    room->Invite(target->account.id);
    const CloudRoomDto meta = room->Meta();
    target->peer->SendText(Outgoing::Of(LobbyRoomInvite{.roomId = meta.roomId,
                                                        .roomNo = meta.roomNo,
                                                        .roomName = meta.roomName,
                                                        .category = meta.category,
                                                        .engineMode = meta.engineMode,
                                                        .mapIndex = meta.mapIndex,
                                                        .mapTitle = meta.mapTitle,
                                                        .fromUsername = sender.account.name,
                                                        .fromName = sender.charName})
                               .Text());
}

/// By account name, or else by character name.
const Lobby::Player* Lobby::FindPlayer(std::string_view name) const {
    const Player* byCharacter = nullptr;
    for (const auto& [id, player] : _players) {
        // An account name wins even over a character name found earlier. If account 3 plays "ann"
        // and account 7 is called "Ann", a search for "ann" gives account 7. Among equal character
        // names the lowest account id wins, as the map is in that order.
        if (eng::equalCaseless(player.account.name, name)) return &player;
        if (!byCharacter && eng::equalCaseless(player.charName, name)) byCharacter = &player;
    }
    return byCharacter;
}

} // namespace local_service
