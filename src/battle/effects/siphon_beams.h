#pragma once

#include "engine/object.h"

#include <vector>

namespace eng {
class LineRenderer;
}

namespace lumivex {

struct BattleState;
class Vfx;

/// A line that arches from an enemy to the hero's chest, with orbs that travel along it.
struct BloodSiphonBeamVisual {
    eng::Ref<eng::Object> Go;
    eng::Ref<eng::LineRenderer> Line;
    std::vector<eng::Ref<eng::Object>> BloodOrbs;
    glm::vec3 EnemyStartPos{0};
    float Elapsed = 0, Duration = 0.48f;
};

/// Shows that the hero has drained health from an enemy.
class SiphonBeams {
public:
    SiphonBeams(BattleState& state, Vfx& vfx) : _state(state), _vfx(vfx) {}

    /// Plays archive effects only; the caller heals.
    void SpawnBloodSiphonBeam(const glm::vec3& enemyWorldPos);
    /// Takes over a beam that the caller has built, bends it every frame and destroys it at its end.
    void AddBeam(BloodSiphonBeamVisual beam);
    void UpdateBloodSiphonBeams(float dt);
    void ResetForMatch() { _beams.clear(); }

private:
    void UpdateSingleBloodSiphonBeamGeometry(const BloodSiphonBeamVisual& beam) const;

    BattleState& _state;
    Vfx& _vfx;
    std::vector<BloodSiphonBeamVisual> _beams;
};

} // namespace lumivex
