#pragma once

#include "battle/arena/ground.h"
#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"

#include <functional>
#include <initializer_list>
#include <optional>

namespace lumivex {

/// An offset from the hero along its own axes.
struct HeroOffset {
    float Ahead = 0, Right = 0, Up = 0;
};

/// The parts of the battle that a staging steps by hand.
enum class Stepped {
    Hero,
    HeroAnimator,
    Bots,
    Projectiles,
    Tracers,
    SiphonBeams,
    Deployables,
    WaveRings,
    Objectives
};
struct StepOf {
    Stepped Part;
    float Seconds;
};

/// The moves that the battle's stagings share. Those that touch the hero need one: ask `HasHero` first.
class BattleStage {
public:
    explicit BattleStage(LumivexBattleController& battle) : Battle(battle), State(battle.Staging()) {}

    bool HasHero() const { return State.Match->InBattle && State.Body->PlayerGo; }
    eng::Object& Hero() const { return *State.Body->PlayerGo; }
    glm::vec3 At(const HeroOffset& offset) const;
    glm::vec3 Ground(const glm::vec3& point, float maxStepUp = kFreeGroundSearch) const;
    glm::vec3 GroundAt(const HeroOffset& offset) const { return Ground(At(offset)); }

    /// The distance to the first thing that stops a shot, or the ray's length.
    float ClearDistance(const eng::Ray& ray, float length) const;
    /// Of the twelve multiples of 30 degrees, the first with the longest clear ray. None when all are
    /// blocked.
    std::optional<float> OpenLaneYaw(const glm::vec3& eye, float length) const;

    /// The first living ordinary enemy; none also when that one has no model.
    BotActor* FirstEnemy() const;
    BotActor* FirstActor(const std::function<bool(const BotActor&)>& matches) const;

    void MoveHero(const glm::vec3& position);
    /// Straight up into the air. After `MoveHero` the controller still reports the ground that it left.
    void LiftHero(float height);
    /// Also puts the camera's pivot at that height.
    void StandHeroAt(const glm::vec3& position);
    /// Turns the view and the body.
    void Face(float yaw);
    /// Keeps the yaw for a point within that squared horizontal distance.
    void FaceToward(const glm::vec3& point, float minSquaredDistance);
    /// Stands the hero 70 % of the way to the map's centre, facing the most open direction.
    void PlaceOnOpenGround(float laneLength);
    void ForgetRecentBlasts();

    void UpdateCamera(float dt);
    void SettleCamera() { UpdateCamera(1); }
    void Step(Stepped part, float dt);
    /// Runs the steps in their order, that many times.
    void Repeat(int times, std::initializer_list<StepOf> steps);

    LumivexBattleController& Battle;
    BattleState& State;
};

/// Calls the function when the scope ends, also through an exception.
class ScopeExit {
public:
    explicit ScopeExit(std::function<void()> undo) : _undo(std::move(undo)) {}
    ~ScopeExit() { _undo(); }
    ScopeExit(const ScopeExit&) = delete;
    ScopeExit& operator=(const ScopeExit&) = delete;

private:
    std::function<void()> _undo;
};

inline glm::vec3 Flattened(const glm::vec3& v) { return {v.x, 0, v.z}; }
inline float SquaredLength(const glm::vec3& v) { return glm::dot(v, v); }
/// The horizontal unit direction of `v`, or the fallback where `v` is horizontally shorter than `minLength`.
glm::vec3 FlatDirectionOr(const glm::vec3& v, float minLength, const glm::vec3& fallback);
/// The pitch that looks along a unit direction whose vertical part is limited to `maxSine` either way.
float PitchAlong(const glm::vec3& direction, float maxSine);
/// The height of the map's first solid, flat floor straight below a point.
std::optional<float> SolidFloorBelow(const glm::vec3& from, float length);
/// Moves the actor and makes that height its ground.
void StandActorAt(BotActor& actor, const glm::vec3& position);

} // namespace lumivex
