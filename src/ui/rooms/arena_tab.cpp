#include "ui/rooms/arena_tab.h"

namespace lumivex {

void ArenaTab::BuildV508Tab0WorldHubAndPractice(eng::Object& panel) {
    if (!RoomContext::IsReady()) return;
    switch (Context.Rooms.View) {
    case ArenaView::Zombie:
        return Zombies.BuildV510LacVienZombieOnlyView(panel);
    default:
        return Hub.Build(panel);
    }
}

} // namespace lumivex
