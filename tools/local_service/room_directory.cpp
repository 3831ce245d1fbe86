/*
 * Keeps rooms and parks in one list and answers requests to create or match a room. Create and
 * Matchmake don't seat anyone: they reply with a room's details, and the player enters when a
 * socket calls Join with that id. Outside the parks they also mark the caller through Expect. Tick
 * advances the rooms, gathers their listing changes into one flag and then drops abandoned rooms.
 * As a std::list holds them, a Room pointer stays valid while other rooms come and go.
 */
#include "tools/local_service/room_directory.h"

#include "engine/text.h"

#include <array>

namespace local_service {
namespace {

constexpr std::array kParkNames{"Công Viên 1 • Quảng Trường Sao", "Công Viên 2 • Đảo Đài Phun Nước",
                                "Công Viên 3 • Vườn Anh Đào", "Công Viên 4 • Phố Hải Cảng",
                                "Công Viên 5 • Lễ Hội Hoàng Gia"};
constexpr int kRaidSize = 5;
constexpr const char* kUnknownCategory = "Loại phòng không hợp lệ.";

// Leaves the category unchecked, so Create and Matchmake each test it against their own list.
CloudRoomDto RequestedRoom(const Account& caller, const Incoming& request) {
    return {.hostUsername = caller.name,
            .hostName = caller.name,
            .category = request.Text("category"),
            .engineMode = std::clamp(request.Get("engineMode", GameMode::TeamBattle), GameMode::TeamBattle,
                                     GameMode::Bla),
            .zombieSubMode = request.Int("zombieSubMode", 0, kMaxSubMode),
            .mapIndex = request.Int("mapIndex", -1, kMaxMapIndex),
            .mapTitle = request.Text("mapTitle")};
}

/// Counts the caller, who is about to join.
Outgoing RoomReply(const Room& room, const Account& caller) {
    const CloudRoomDto meta = room.Meta();
    // With 10 seats and 3 players, a newcomer makes 4, and a room with bot fallback then reports 6
    // bots. A caller who already has a socket here is in curPlayers and isn't counted twice.
    const int players = meta.curPlayers + (room.PeerOf(caller.id) ? 0 : 1);
    return Outgoing::Ok()
        .Add("roomId", meta.roomId)
        .Add("roomNo", meta.roomNo)
        .Add("roomName", meta.roomName)
        .Add("mapIndex", meta.mapIndex)
        .Add("mapTitle", meta.mapTitle)
        .Add("engineMode", meta.engineMode)
        .Add("zombieSubMode", meta.zombieSubMode)
        .Add("curPlayers", players)
        .Add("maxPlayers", meta.maxPlayers)
        .Add("botCount", meta.botFallback ? meta.maxPlayers - players : meta.botCount)
        .Add("botFallback", meta.botFallback)
        .Add("status", meta.status)
        .Add("countdownRemainingSec", meta.countdownRemainingSec)
        .Add("matchRemainingSec", meta.matchRemainingSec)
        .Add("scoreBlue", meta.scoreBlue)
        .Add("scoreRed", meta.scoreRed)
        .Add("joinedExisting", room.Size() > 0 || room.IsPark());
}

// Party rooms stay out of the lobby's list, and their changes don't mark it as changed.
bool IsListed(const Room& room) { return room.Meta().category != "party"; }

} // namespace

// Parks have their own count, apart from _nextRoomNo, so the first opened room is number 1 as
// well. Their ids carry no start time and stay the same in each run.
RoomDirectory::RoomDirectory(const Clock& clock) : _clock(clock), _startedAt(clock.Now()) {
    for (int parkId = 0; const char* name : kParkNames) {
        ++parkId;
        _rooms.emplace_back(_clock, Room::Setup{.meta = {.roomId = eng::format("park-{0}", parkId),
                                                         .roomNo = parkId,
                                                         .roomName = name,
                                                         .category = "park",
                                                         .engineMode = GameMode::Park,
                                                         .mapIndex = -1,
                                                         .maxPlayers = kMaxRoomSize}});
    }
}

Outgoing RoomDirectory::Create(const Account& caller, const Incoming& request) {
    CloudRoomDto meta = RequestedRoom(caller, request);
    if (meta.category != "practice" && meta.category != "boss" && meta.category != "party")
        throw Refusal(kUnknownCategory);
    meta.roomName = request.Text("roomName");
    meta.maxPlayers = request.Int("maxPlayers", kMinRoomSize, kMaxRoomSize);
    meta.botCount = request.Int("botCount", 0, kMaxBots);
    // For a party, RoomReply reports the free seats as bots and passes over botCount.
    meta.botFallback = meta.category == "party";
    meta.autoBalance = request.Get<bool>("autoBalance");
    return RoomReply(
        Open({.meta = meta, .password = request.Get<std::string>("password"), .creatorId = caller.id}),
        caller);
}

Outgoing RoomDirectory::Matchmake(const Account& caller, const Incoming& request) {
    CloudRoomDto meta = RequestedRoom(caller, request);
    if (meta.category == "park") {
        const Room* park = FindPark(request.Text("roomId"), caller.id);
        if (!park) throw Refusal("Tất cả Công Viên đều đã đầy.");
        return RoomReply(*park, caller);
    }
    if (meta.category != "team" && meta.category != "zombie" && meta.category != "boss")
        throw Refusal(kUnknownCategory);
    if (Room* found = FindMatch(meta, request.Get<bool>("anyMode"), caller.id)) {
        // Open does this for a new room; a found one needs it here.
        found->Expect(caller.id);
        return RoomReply(*found, caller);
    }

    const bool isRaid = meta.category == "boss";
    // Open hands out this same number next, so the name and roomNo agree: with _nextRoomNo at 7
    // both say 7.
    meta.roomName = eng::format("Trận Ghép #{0}", _nextRoomNo);
    meta.maxPlayers = isRaid ? kRaidSize : kMatchSize;
    meta.botFallback = !isRaid;
    meta.autoBalance = true;
    return RoomReply(Open({.meta = meta, .creatorId = caller.id, .matchmade = true}), caller);
}

void RoomDirectory::Join(std::string_view roomId, const Account& account, const Request& request,
                         std::shared_ptr<Peer> peer) {
    Room* room = ById(roomId);
    if (!room) throw Refusal("Phòng không còn tồn tại.", kNotFound);
    // Must come before the Leave below, or a refused player would lose the earlier room too.
    room->CheckAdmission(account, request);
    if (Room* earlier = RoomOf(account.id)) earlier->Leave(account.id);
    // DelayMessages reaches only sockets already in a room, so a new one gets the current delay
    // here.
    peer->delayMilliseconds = _delayMilliseconds;
    room->Join(account, request, std::move(peer));
}

Room* RoomDirectory::RoomOf(int accountId) {
    const auto found =
        std::ranges::find_if(_rooms, [&](const Room& room) { return room.PeerOf(accountId) != nullptr; });
    return found == _rooms.end() ? nullptr : &*found;
}

void RoomDirectory::DelayMessages(int milliseconds) {
    _delayMilliseconds = milliseconds;
    for (Room& room : _rooms) room.DelayMessages(milliseconds);
}

void RoomDirectory::Tick() {
    for (Room& room : _rooms) {
        room.Tick();
        // TakeListingChange stands first so that it runs for party rooms too.
        if (room.TakeListingChange() && IsListed(room)) _listingChanged = true;
    }
    // Abandoned rooms can remain until here, which is why ById and FindMatch test for them.
    _rooms.remove_if([](const Room& room) { return room.IsAbandoned(); });
}

// A park shows even when empty; another room shows once somebody is inside, not when it is merely
// opened.
LobbyRoomsSnapshot RoomDirectory::Listing() const {
    LobbyRoomsSnapshot listing{.rooms = std::vector<CloudRoomDto>()};
    for (const Room& room : _rooms) {
        const CloudRoomDto meta = room.Meta();
        if (room.IsPark())
            listing.parks.push_back(
                {meta.roomNo, meta.roomId, meta.roomName, meta.curPlayers, meta.maxPlayers});
        else if (room.Size() > 0 && IsListed(room))
            listing.rooms->push_back(meta);
    }
    return listing;
}

Room* RoomDirectory::ById(std::string_view roomId) {
    const auto found = std::ranges::find(_rooms, roomId, &Room::Id);
    return found == _rooms.end() || found->IsAbandoned() ? nullptr : &*found;
}

// Picks the busiest park that has space, and the earlier one on a tie: sizes 3, 8 and 8 give the
// second. The preferred park wins as soon as it is met, unless it is full.
Room* RoomDirectory::FindPark(const std::string& preferredId, int accountId) {
    Room* fullest = nullptr;
    for (Room& room : _rooms) {
        if (!room.IsPark() || room.IsFullFor(accountId)) continue;
        if (room.Id() == preferredId) return &room;
        if (!fullest || room.Size() > fullest->Size()) fullest = &room;
    }
    return fullest;
}

Room* RoomDirectory::FindMatch(const CloudRoomDto& wanted, bool anyMode, int accountId) {
    const auto agrees = [&](const CloudRoomDto& meta) {
        if (meta.category != wanted.category) return false;
        // A team request's sub-mode is left over from other screens.
        if (meta.category == "team") return anyMode || meta.engineMode == wanted.engineMode;
        // Zombie and boss rooms get here and must share the sub-mode; boss rooms must share the
        // map too. anyMode has no effect on them.
        return meta.zombieSubMode == wanted.zombieSubMode &&
               (meta.category == "zombie" || meta.mapIndex == wanted.mapIndex);
    };
    // Pairs compare by their first part, so a waiting room with 2 players beats one with 9 that
    // isn't waiting. Size decides between equals.
    const auto priority = [](const Room& room) { return std::pair(room.IsWaiting(), room.Size()); };
    Room* best = nullptr;
    for (Room& room : _rooms) {
        if (room.IsAbandoned() || !room.TakesMatchmade(accountId) || !agrees(room.Meta())) continue;
        if (!best || priority(room) > priority(*best)) best = &room;
    }
    return best;
}

Room& RoomDirectory::Open(Room::Setup setup) {
    setup.meta.roomNo = _nextRoomNo++;
    setup.meta.roomId = eng::format("{0}-{1}-{2}", setup.meta.category, setup.meta.roomNo, _startedAt);
    // Copied now because setup is moved from below.
    const int creatorId = setup.creatorId;
    Room& room = _rooms.emplace_back(_clock, std::move(setup));
    room.Expect(creatorId);
    return room;
}

} // namespace local_service
