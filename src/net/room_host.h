#pragma once

namespace lumivex {

class BattleRoom;

/// The slot of the member who simulates the room's bots: the host that the room's record names, else the
/// lowest slot. 0 when the roster doesn't tell.
int HostSlotOf(const BattleRoom& room);

} // namespace lumivex
