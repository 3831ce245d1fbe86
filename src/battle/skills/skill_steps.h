#pragma once

#include "engine/space.h"

#include <string_view>

namespace eng {
class Object;
}

/// Steps that several skills of the hero and the bots share.
namespace lumivex {

struct BattleState;
struct BotActor;
class EffectsFacade;

inline constexpr float kShockwaveRadius = 6;
inline constexpr float kShieldSeconds = 12, kConductionSeconds = 10, kOverreactionSeconds = 8;

/// A one-shot effect that moves with its host, that high above the feet.
void ShowEffectOn(EffectsFacade& effects, eng::Object& host, std::string_view effect, float scale = 1,
                  float height = 0);

/// Up to its maximum; the overhead bar follows.
void HealActor(BotActor& actor, float amount);

/// Tells a remote player of a buff; nothing happens for any other actor.
void SendBuffToAlly(const BattleState& state, const BotActor& ally, int skillId, float value, float duration);

/// From the hero's feet to where his body faces.
eng::Ray HeroAhead(const BattleState& state);

struct Placement {
    float Distance = 0; ///< ahead of him, where nothing is in the way
    float WallGap = 0;  ///< kept to a wall that is nearer
    float MinDistance = 0;
    float Probe = 0; ///< how far ahead walls are noticed
};
inline constexpr Placement kTrapPlacement{
    .Distance = 1.85f, .WallGap = 0.4f, .MinDistance = 0.5f, .Probe = 2.25f};
inline constexpr Placement kBeaconPlacement{
    .Distance = 2.15f, .WallGap = 0.45f, .MinDistance = 0.55f, .Probe = 2.55f};
/// Where a hero who stands there and looks that way puts something down.
glm::vec3 PlaceAhead(const BattleState& state, const eng::Ray& ahead, const Placement& placement);

// Shockwaves.

/// A shield in the hands takes most of a push.
float ShockwaveFraction(std::string_view weaponModelId);
/// Horizontal, away from the caster; straight ahead for a point right above or below it.
glm::vec3 ShockwaveDirection(const eng::Object& caster, const glm::vec3& point);
/// The target's root may be none.
bool ShockwaveReaches(const BattleState& state, const glm::vec3& origin, const glm::vec3& point,
                      const eng::Object* targetRoot);
/// Adds to a knockback velocity, up to its limit.
void AddKnockback(glm::vec3& velocity, const glm::vec3& push);
/// Lifts the actor off the ground and pushes it.
void ThrowBack(BotActor& actor, const glm::vec3& push, float lift);
/// Tells a remote player of the push; nothing happens for any other actor.
void SendShockwaveToRoom(const BattleState& state, const BotActor& actor, const glm::vec3& direction,
                         float force, float lift);
void ShowShockwaveHit(EffectsFacade& effects, eng::Object& victim);

} // namespace lumivex
