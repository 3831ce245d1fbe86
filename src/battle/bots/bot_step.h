#pragma once

#include "battle/state/bot_actor.h"
#include "battle/state/count_down.h"
#include "engine/object.h"

#include <algorithm>
#include <limits>

/// The working values that the steps of one bot's frame pass on to each other.
namespace lumivex {

/// What a bot fights in this frame.
struct BotTarget {
    eng::Ref<eng::Object> Root; ///< none without a target
    BotActor* Actor = nullptr;  ///< null for the local player
    bool IsPlayer = false;
    glm::vec3 Position{0};
    float Distance = std::numeric_limits<float>::max();
    bool InSight = false;

    bool Exists() const { return IsPlayer || Actor; }
};

/// The interpolation factors for turning and smoothing in this frame. They are the same for every bot.
struct BotFrameRates {
    explicit BotFrameRates(float frameTime)
        : Dt(frameTime), FlooredDt(std::max(frameTime, 0.001f)), WindupTurn(eng::smoothing(16, Dt)),
          CombatTurn(eng::smoothing(18, Dt)), GreetingTurn(eng::smoothing(6, Dt)),
          RoamTurn(eng::smoothing(12.5f, Dt)), MutantTurn(eng::smoothing(14, Dt)),
          CombatSteering(eng::smoothing(14, FlooredDt)), RoamSteering(eng::smoothing(12.5f, FlooredDt)),
          Braking(eng::smoothing(12, FlooredDt)), KnockbackDecay(eng::smoothing(6.5f, FlooredDt)),
          GroundFollow(eng::smoothing(18, FlooredDt)), VelocityFollow(eng::smoothing(11.5f, FlooredDt)) {}

    float Dt, FlooredDt;
    float WindupTurn, CombatTurn, GreetingTurn, RoamTurn, MutantTurn;
    float CombatSteering, RoamSteering, Braking;
    float KnockbackDecay, GroundFollow, VelocityFollow;
};

/// One frame of a living bot that has a model.
struct BotStep {
    BotActor& Bot;
    const BotFrameRates& Rates;
    glm::vec3 Position{0}; ///< written to the model at the end of the frame
    BotTarget Target{};
    float MoveSpeed = 0;
    glm::vec3 Goal{0};

    glm::vec3 EyePoint() const { return Position + eng::kUp * (Bot.IsBoss ? 2.0f : 1.05f); }
    /// The horizontal offset from the bot to a point.
    glm::vec3 OffsetTo(const glm::vec3& point) const {
        return {point.x - Position.x, 0, point.z - Position.z};
    }
    /// Turns the model by a fraction of the angle towards a horizontal direction.
    void TurnTowards(const glm::vec3& direction, float fraction) const {
        Bot.Root->setRotation(eng::slerp(Bot.Root->rotation(), eng::lookRotation(direction), fraction));
    }
};

} // namespace lumivex
