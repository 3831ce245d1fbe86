#pragma once

#include "content/weapon_class.h"
#include "engine/space.h"

#include <cstdint>
#include <span>

namespace lumivex {

class EffectsFacade;
class OrdnanceFacade;
class RemotePlayers;
struct BattleState;
struct BotActor;

/// Reads the other members' state frames, and moves and animates their heroes between two of them. The shots
/// that it shows hurt nobody: damage travels in room messages.
class RemoteMotion {
public:
    RemoteMotion(BattleState& state, EffectsFacade& effects, RemotePlayers& players, OrdnanceFacade& ordnance)
        : _state(state), _effects(effects), _players(players), _ordnance(ordnance) {}

    /// The first frame of a slot creates its actor, also before the roster lists it.
    void HandleRemotePlayerBinaryPacket(std::span<const std::uint8_t> packet);
    /// One frame of a living remote player.
    void StepRemoteOnlinePlayerActor(BotActor& actor, float dt);

private:
    void ShowStealth(BotActor& actor, bool stealthed);
    void ShowShield(BotActor& actor, bool shielded);
    void ShowShot(BotActor& actor, float yaw);

    BattleState& _state;
    EffectsFacade& _effects;
    RemotePlayers& _players;
    OrdnanceFacade& _ordnance;
};

/// Where another player's shots begin.
glm::vec3 MuzzleOf(const BotActor& actor);
/// The clip of a shot that he fires.
void PullTrigger(BotActor& actor, WeaponClass weapon);

} // namespace lumivex
