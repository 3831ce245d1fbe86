#pragma once

namespace eng {
class Object;
}

namespace lumivex {

class MatchQueue;
class RoomContext;
class ZombieView;

/// Draws a map for a quick match and selects it with its own mode. Without candidates nothing changes.
void SelectRandomPvpMatchmakingMap();

/// The sky islands that lead to the modes, and the quick match button.
class WorldHub {
public:
    WorldHub(RoomContext& context, MatchQueue& queue, ZombieView& zombies)
        : _context(context), _queue(queue), _zombies(zombies) {}

    void Build(eng::Object& panel);

    // What a tap on an island does.
    void OpenPractice();
    void OpenExpedition();
    void OpenBattlefield();
    void OpenPark();
    void OpenZombies();

private:
    void StartQuickMatch();

    RoomContext& _context;
    MatchQueue& _queue;
    ZombieView& _zombies;
};

} // namespace lumivex
