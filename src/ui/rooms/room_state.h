#pragma once

#include "ui/rooms/expedition_state.h"
#include "ui/rooms/park_state.h"
#include "ui/rooms/party_state.h"
#include "ui/rooms/practice_state.h"
#include "ui/rooms/queue_state.h"

namespace lumivex {

/// What the lobby's arena tab shows.
enum class ArenaView { WorldHub, PracticeBrowser, PracticeRoom, Party, Expedition, Zombie, ParkBrowser };

/// Where the player waits or searches for a match. It holds what several features share; drafts, filters and
/// pages are private to their views.
struct RoomState {
    ArenaView View = ArenaView::WorldHub;

    PracticeState Practice;
    PartyState Party;
    ExpeditionState Expedition;
    ParkState Parks;
    QueueState Queue;

    /// The player's own ready flag in whichever room they wait in.
    bool LocalRoomReady = false;
    /// The player left a running battle.
    bool AbandonedBattleMidMatch = false;
    /// Grows whenever the player leaves a room, queues or starts a battle. A reply to a request from an
    /// earlier visit is ignored.
    int Visit = 0;
    /// A room has changed. The panel is rebuilt as soon as no tap or dialog would be interrupted.
    bool PanelDirty = false;
};

/// Appends a line to a room's chat log and drops the oldest ones beyond `maxLines`.
inline void AppendRoomChatLine(std::vector<std::string>& log, std::string line,
                               std::ptrdiff_t maxLines = 16) {
    log.push_back(std::move(line));
    if (std::ssize(log) > maxLines) log.erase(log.begin(), log.end() - maxLines);
}

/// The view of the room that the player waits in, or the world hub without one.
inline ArenaView GetActiveWaitingPartyArenaSubView(const RoomState& rooms) {
    if (rooms.Practice.ActiveRoom) return ArenaView::PracticeRoom;
    if (rooms.Party.Joined) return ArenaView::Party;
    return rooms.Expedition.View == ExpeditionView::CoopRoom ? ArenaView::Expedition : ArenaView::WorldHub;
}

inline bool HasActiveLobbyWaitingParty(const RoomState& rooms) {
    return GetActiveWaitingPartyArenaSubView(rooms) != ArenaView::WorldHub;
}

} // namespace lumivex
