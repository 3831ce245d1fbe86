#pragma once

#include "battle/ordnance/projectile.h"

namespace lumivex {

struct BattleState;
class Blasts;
class CombatFacade;
class Deployables;
class EffectsFacade;
class Zones;

/// What rockets, shells and grenades do when they end. A blast never damages its own side.
class Explosions {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        CombatFacade& Combat;
        Blasts& Blast;
        Zones& Areas;
        Deployables& Placed;
    };
    Explosions(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// One that is not explosive only hurts `directBot`, which may be null.
    void ExplodeProjectileNow(const ActiveProjectile& projectile, const glm::vec3& hitPos,
                              BotActor* directBot = nullptr);

private:
    struct Explosion {
        const ActiveProjectile& Shot;
        glm::vec3 Center;
        float Radius;
        bool Crit; ///< one roll for all victims
        int GasLevel;
    };

    void HitDirectly(const ActiveProjectile& projectile, const glm::vec3& hitPos, BotActor& victim);
    void ApplyModelEffect(const Explosion& explosion);
    void HurtHero(const Explosion& explosion);
    void HurtActor(const Explosion& explosion, BotActor& victim, bool hitDirectly);

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
