#pragma once
#include "ui/rooms/battle_entry.h"
#include "ui/rooms/match_queue.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/world_hub.h"
#include "ui/rooms/zombie_view.h"

namespace lumivex {

/// The lobby's first tab with everything that leads from it into a match.
struct ArenaTab {
    explicit ArenaTab(MobileUIManager& ui) : Context(ui) {}

    /// Fills the empty right panel with the view of `RoomState::View`.
    void BuildV508Tab0WorldHubAndPractice(eng::Object& panel);

    RoomContext Context;
    BattleEntry Entry{Context};
    MatchQueue Queue{Context};
    ZombieView Zombies{Context, Queue};
    WorldHub Hub{Context, Queue, Zombies};
};

} // namespace lumivex
