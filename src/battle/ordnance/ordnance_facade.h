#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ArrowRain;
class Blasts;
class CombatFacade;
class Deployables;
class EffectsFacade;
class Explosions;
class Projectiles;
class StuckArrows;
class Zones;

/// What flies, sticks, explodes or stays on the field.
class OrdnanceFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        EffectsFacade& Effects;
        CombatFacade& Combat;
    };

    OrdnanceFacade(BattleState& state, const Lower& lower);
    ~OrdnanceFacade();

    Blasts& Blast();
    Zones& Areas();
    Deployables& Placed();
    StuckArrows& Arrows();
    Explosions& Bursts();
    Projectiles& Flying();
    ArrowRain& Rain();

    /// Steps the wave rings, the arrow rain and the deployables.
    void StepField(float dt);
    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
