#pragma once

#include "battle/state/bot_actor.h"

namespace lumivex {

struct BattleState;
class Vfx;

/// The hero's height as blasts measure it.
inline constexpr float kHeroBlastHeight = 1.45f;

struct BlastImpulse {
    glm::vec3 Position{0};
    float Radius = 0;
    float BaseUpVel = 0, BaseRadialVel = 0;
    BattleTeam OwnerTeam = BattleTeam::Opponents;
    bool IsFromLocalPlayer = false;
    int Rays = 1; ///< its strength: 4 for a rocket, 2 for a grenade or shell
};

/// What explosions do to bodies rather than to health.
class Blasts {
public:
    Blasts(BattleState& state, Vfx& vfx) : _state(state), _vfx(vfx) {}

    /// Blinds everybody in reach and in sight, of any team.
    void InflictConcussFlashBlindAt(const glm::vec3& blastPos, float radius, float durationSec);
    /// Throws the hero and the actors up and away. Blasts in quick succession throw the hero higher.
    void ApplyExplosionBlastImpulse(const BlastImpulse& blast);

private:
    bool IsHeroJumping() const;
    void LaunchHero(const BlastImpulse& blast);
    void PushActor(const BlastImpulse& blast, BotActor& actor);

    BattleState& _state;
    Vfx& _vfx;
};

/// The upright body that a blast is measured against.
struct BlastTarget {
    glm::vec3 FootPos{0};
    float Height = 0;
    const eng::Object* Root = nullptr; ///< gives no cover
    bool IgnoreLocalPlayer = false;    ///< then the hero gives no cover either
};

/// The fraction of a blast's damage that reaches the target: 1 nearby, 0.35 at the edge, 0 beyond it or
/// behind cover.
float ComputeCapsuleBlastFalloff(const BattleState& state, const glm::vec3& blastPos, float splashRadius,
                                 const BlastTarget& target);
/// 0 for a hero who is dead or missing.
float BlastFalloffOnHero(const BattleState& state, const glm::vec3& blastPos, float splashRadius);
float BlastFalloffOnActor(const BattleState& state, const glm::vec3& blastPos, float splashRadius,
                          const BotActor& actor);

struct SplashFraction {
    float Factor = 0;
    bool OnWeakPoint = false;
};
/// A boss is measured at its closest vulnerable point and takes no cover; other actors as above.
SplashFraction SplashOnActor(const BattleState& state, const glm::vec3& blastPos, float splashRadius,
                             const BotActor& actor);

} // namespace lumivex
