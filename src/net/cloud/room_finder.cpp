/*
 * Turns a wish for a room into a JSON request and hands the service's answer back as a record.
 * Both public calls build their body from the request and the player's name, then share one
 * coroutine that checks the login, sends and reads the reply. A missing login, a failed request
 * and an unreadable reply all end in a refusal record, as does an answer that arrives after the
 * session has changed.
 */
#include "net/cloud/room_finder.h"

#include "content/occupation.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_http.h"
#include "net/cloud/cloud_records.h"
#include "net/cloud/json_message.h"
#include "net/cloud/local_loadout.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_slot.h"

#include <exception>

namespace lumivex {

// Takes the name from the slot of the selected class, or of Guardian without a selection. The user
// name stands in when there are no game systems, or when the slot is neither named nor created.
std::string RoomFinder::PlayerName() const {
    const LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    if (!systems) return _context.State.Username;
    const std::optional<BattleSelection> battle = CurrentBattleSelection();
    const SavedClassCharacterSlot& slot =
        systems->SavedClassSlots[battle ? battle->SelectedOccupation : Occupation::Guardian];
    return slot.Name.empty() && !slot.Created ? _context.State.Username : slot.Name;
}

// Not a coroutine itself: the body is complete before the task is returned, so `request` need not
// outlive this call.
eng::Task<CloudRoomCreateResponseDto> RoomFinder::CreateOnlineRoomAsync(const RoomCreateRequest& request) {
    return Post(endpoints::kRoomsCreate, JsonMessage()
                                             .Text("roomName", request.roomName)
                                             .Text("hostName", PlayerName())
                                             .Text("category", request.category)
                                             .Int("engineMode", request.engineMode)
                                             .Int("zombieSubMode", request.zombieSubMode)
                                             .Int("mapIndex", request.mapIndex)
                                             .Text("mapTitle", request.mapTitle)
                                             .Int("maxPlayers", request.maxPlayers)
                                             .Int("botCount", request.botCount)
                                             .Flag("autoBalance", request.autoBalance)
                                             .Text("password", request.password)
                                             .Json());
}

eng::Task<CloudRoomCreateResponseDto> RoomFinder::MatchmakeOnlineRoomAsync(const MatchmakeRequest& request) {
    return Post(endpoints::kRoomsMatchmake, JsonMessage()
                                                .Text("category", request.category)
                                                .Int("engineMode", request.engineMode)
                                                .Int("zombieSubMode", request.zombieSubMode)
                                                .Int("mapIndex", request.mapIndex)
                                                .Text("mapTitle", request.mapTitle)
                                                .Text("charName", PlayerName())
                                                .Text("roomId", request.preferredParkId)
                                                .Flag("autoPick", request.autoPickPark)
                                                .Flag("anyMode", request.anyMode)
                                                .Json());
}

// The body is taken by value because the coroutine still needs it after it has been suspended. The
// endpoint is only a reference and must outlive the task.
eng::Task<CloudRoomCreateResponseDto> RoomFinder::Post(const CloudEndpoint& endpoint, std::string body) {
    CloudRoomCreateResponseDto refusal;
    if (!_context.State.IsOnlineAuthenticated) {
        refusal.error = "Chưa đăng nhập Online.";
        co_return refusal;
    }
    // Taken before the wait, so that afterwards a login or logout in between can be noticed.
    const SessionTicket ticket = _context.Ticket();
    try {
        const WebReply reply = co_await SendCloudHttpAsync(_context.State, endpoint, body);
        // An outdated ticket skips the reply and falls through to the refusal, whose error was not
        // set. An unreadable reply gives the same record.
        if (ticket.IsCurrent())
            co_return ReadCloudRecord<CloudRoomCreateResponseDto>(reply.text).value_or(refusal);
    } catch (const std::exception& failure) {
        refusal.error = failure.what();
    }
    co_return refusal;
}

} // namespace lumivex
