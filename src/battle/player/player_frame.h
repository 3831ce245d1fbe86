#pragma once

#include "battle/player/action_input.h"
#include "battle/player/arena_bounds.h"
#include "battle/player/body_animation.h"
#include "battle/player/dash_steering.h"
#include "battle/player/dodge_roll.h"
#include "battle/player/ground_movement.h"
#include "battle/player/jump_and_fall.h"
#include "battle/player/passive_effects.h"
#include "battle/player/pet_follow.h"
#include "battle/player/player_facade.h"
#include "battle/player/respawn.h"
#include "battle/player/status_timers.h"
#include "battle/player/wing_flight.h"

namespace lumivex {

/// Runs the steps of the local hero's frame. None of them calls another; their order here is behaviour.
class PlayerFrame {
public:
    PlayerFrame(BattleState& state, const PlayerFacade::Lower& lower);

    void UpdatePlayer(float dt);
    void ResetForMatch();

    StatusTimers& Timers() { return _timers; }
    DodgeRoll& Roll() { return _roll; }

private:
    /// False when the hero has died out of bounds.
    bool UpdateAlive(float dt);
    void HoldForCountdown();
    /// Forgets what the player has asked the hero to do and he hasn't done yet.
    void DropRequests();
    void MoveHorizontally(PlayerFrameValues& frame);
    void MoveVertically(PlayerFrameValues& frame);

    BattleState& _state;
    PlayerFacade::Lower _lower;
    StatusTimers _timers;
    PassiveEffects _passives;
    GroundMovement _movement;
    DashSteering _dash;
    DodgeRoll _roll;
    JumpAndFall _jump;
    WingFlight _wings;
    BodyAnimation _animation;
    PetFollow _pet;
    ArenaBounds _bounds;
    ActionInput _actions;
    Respawn _respawn;
};

} // namespace lumivex
