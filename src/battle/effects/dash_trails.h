#pragma once

#include "engine/asset.h"
#include "engine/object.h"

#include <vector>

namespace lumivex {

struct BattleState;
class Vfx;

/// What the assassin's dash leaves behind: its effect objects and the hero's fading afterimages.
class DashTrails {
public:
    DashTrails(BattleState& state, Vfx& vfx) : _state(state), _vfx(vfx) {}

    /// The effect ends with the current dash. None is ignored.
    void RegisterSpurtTrailVfx(eng::Object* vfxGo);
    void StopAndClearAllSpurtTrailingEffects();

    /// Freezes the hero's current pose, without his wings.
    void SpawnSpurtAfterimageGhost();
    void ClearSpurtAfterimageGhosts();
    void UpdateGhosts(float dt);

    int DebugActiveSpurtGhostCount() const { return static_cast<int>(_ghosts.size()); }
    int DebugActiveSpurtTrailVfxCount() const;
    void ResetForMatch();

private:
    /// Its renderers keep the baked meshes alive.
    struct SpurtAfterimageGhost {
        eng::Ref<eng::Object> Root;
        eng::Ref<eng::Material> Mat;
        float Life = 0;
    };

    BattleState& _state;
    Vfx& _vfx;
    std::vector<eng::Ref<eng::Object>> _activeSpurtTrailVfx;
    std::vector<SpurtAfterimageGhost> _ghosts; ///< oldest first
};

} // namespace lumivex
