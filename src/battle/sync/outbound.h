#pragma once

#include "net/battle_room.h"

#include <cstdint>

namespace lumivex {

class HeroBuffs;
class NpcSnapshots;
class ObjectiveSync;
class Scope;
struct BattleState;

/// What this client sends periodically: objectives, the host's snapshots and the hero's state frames.
class Outbound {
public:
    struct Dependencies {
        Scope& Sights;
        HeroBuffs& Buffs;
        NpcSnapshots& Npcs;
        ObjectiveSync& Objectives;
    };
    Outbound(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// At the start of every frame of a running match. Nothing happens without a connected room.
    void StepOnlineRoomStateSync(float dt);
    /// When the time is up. No frame follows the end of a match either, so the points and the death that
    /// ended it are sent from here.
    void SendFinalState();

    /// The room takes whoever returns for dead until he sends his state, which he doesn't do for nobody. It
    /// goes out in this frame: a death before it would not count.
    void TellState() {
        _sent.Frame.actionFlags = 0;
        _sent.SinceFrame = 1;
    }

    void ResetForMatch() { _sent = {}; }

private:
    struct Sent {
        float SinceSnapshot = 0, SinceFrame = 0, SinceAssists = 0;
        int Assists = 0;
        PlayerStateFrame Frame{
            .wpnSlot = -1, .actionFlags = kActionAlive, .hp = -1}; ///< differs from every real one
        glm::vec3 SamplePosition{0};
        double SampleTime = 0; ///< unscaled
    };

    void StepHeroState(BattleRoom& room, float dt);
    void TellAssists(BattleRoom& room, float dt);
    glm::vec3 SampleVelocity(const glm::vec3& position);
    std::uint8_t ActionFlags(bool hasMoved) const;

    BattleState& _state;
    Dependencies _uses;
    Sent _sent;
};

} // namespace lumivex
