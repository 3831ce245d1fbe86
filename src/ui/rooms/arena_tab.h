#pragma once
#include "ui/rooms/battle_entry.h"
#include "ui/rooms/expedition.h"
#include "ui/rooms/invites.h"
#include "ui/rooms/match_queue.h"
#include "ui/rooms/park_view.h"
#include "ui/rooms/party_view.h"
#include "ui/rooms/practice_browser.h"
#include "ui/rooms/practice_room.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_setup.h"
#include "ui/rooms/world_hub.h"
#include "ui/rooms/zombie_view.h"

namespace lumivex {

/// The lobby's first tab with everything that leads from it into a match.
struct ArenaTab {
    explicit ArenaTab(MobileUIManager& ui) : Context(ui) {}

    /// Fills the empty right panel with the view of `RoomState::View`.
    void BuildV508Tab0WorldHubAndPractice(eng::Object& panel);
    /// To the room that the player waits in, or else to a party that this begins.
    void InviteFriend(const std::string& account, const std::string& name);
    /// The waiting room of its host, which the service has closed.
    void ReopenRoom();
    /// The service has closed a room or refuses the return to it. If it was the player's waiting room, its
    /// host opens it again, after the match if one runs; everybody else leaves its view.
    void HandleClosedRoom(const std::string& roomId, bool wasHost);

    RoomContext Context;
    BattleEntry Entry{Context};
    MatchQueue Queue{Context};
    Invites Invitations{Context};
    PracticeBrowser Browser{Context};
    RoomSetup Setup{Context};
    PracticeRoom WaitingRoom{Context, Invitations};
    PartyView Party{Context, Queue, Invitations};
    Expedition Raid{Context, Invitations};
    ParkView Park{Context};
    ZombieView Zombies{Context, Queue};
    WorldHub Hub{Context, Queue, Zombies};
};

} // namespace lumivex
