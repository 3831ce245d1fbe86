#pragma once

#include "engine/space.h"

namespace lumivex {

struct BattleState;
class ActorFactory;
class EffectsFacade;

/// Where the heat slayer's gondola hangs, from the centre of the arena.
inline constexpr glm::vec3 kGondolaOffset{0, 9.5f, 6};

/// Brings the boss of a raid and its minions onto the map, stage by stage.
class BossStages {
public:
    BossStages(BattleState& state, EffectsFacade& effects, ActorFactory& factory)
        : _state(state), _effects(effects), _factory(factory) {}

    /// Safe inside a loop over the actors.
    void SpawnBossStage(int stage);
    /// Builds the stages up to this one that are missing here, with the bosses before it beaten. Whoever
    /// joins late needs them all, for the minions of the earlier ones come back.
    void CatchUpWithStage(int stage);
    /// Loads the models of the later stages, so that no frame of the fight has to.
    void PreloadLaterStages();

private:
    void SpawnGondola();
    glm::vec3 BossSpawnPoint(int stage) const;
    void SpawnMinions(int stage);

    BattleState& _state;
    EffectsFacade& _effects;
    ActorFactory& _factory;
};

} // namespace lumivex
