#pragma once

#include "engine/space.h"

namespace lumivex {

struct BattleState;
class ActorFactory;
class EffectsFacade;

/// Brings the boss of a raid and its minions onto the map, stage by stage.
class BossStages {
public:
    BossStages(BattleState& state, EffectsFacade& effects, ActorFactory& factory)
        : _state(state), _effects(effects), _factory(factory) {}

    /// Safe inside a loop over the actors. It renumbers the synced actors.
    void SpawnBossStage(int stage);
    /// Loads the models of the later stages, so that no frame of the fight has to.
    void PreloadLaterStages();

private:
    void SpawnGondola();
    glm::vec3 BossSpawnPoint(int stage) const;
    void SpawnMinions(int firstIndex);

    BattleState& _state;
    EffectsFacade& _effects;
    ActorFactory& _factory;
};

} // namespace lumivex
