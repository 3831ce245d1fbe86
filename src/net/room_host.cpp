/*
 * Derives the slot afresh from the room copy on each call, so it follows changes of host or
 * roster.
 */
#include "net/room_host.h"

#include "engine/text.h"
#include "net/battle_room.h"

namespace lumivex {

int HostSlotOf(const BattleRoom& room) {
    const CloudRoomDto* meta = room.ActiveRoomMeta();
    const std::string host = meta ? meta->hostUsername : "";
    // Needs no roster entry for the local player.
    if (!host.empty() && eng::equalCaseless(host, room.Username())) return room.LocalRoomSlotId();
    int lowest = 0;
    for (const CloudRoomMemberDto& member : room.ActiveRoomMembers()) {
        if (member.slotId <= 0) continue;
        if (!host.empty() && eng::equalCaseless(host, member.username)) return member.slotId;
        // Slots 5, 2 and 3 without the host leave 2.
        if (lowest == 0 || member.slotId < lowest) lowest = member.slotId;
    }
    return lowest;
}

} // namespace lumivex
