#pragma once

#include "engine/object.h"

namespace lumivex {

struct BattleState;

/// The looping aura on the hero while his equipped boss skill is active.
class BossAura {
public:
    explicit BossAura(BattleState& state) : _state(state) {}

    /// Builds the aura once per boss skill, then only shows and hides it.
    void UpdatePlayerBossSkillProcVfx(bool active, int bossIdx, float dt = 0);
    /// Steps the aura by hand; nothing happens while the engine steps effects itself.
    void AnimateBossProcVfxRig(float dt);
    bool IsShownFor(int bossIdx) const {
        return _bossProcVfxRoot && _bossProcVfxRoot->active() && _bossProcBuiltIdx == bossIdx;
    }
    eng::Ref<eng::Object> DebugBossProcVfxRoot() const { return _bossProcVfxRoot; }
    void ResetForMatch();

private:
    void BuildRig(int bossIdx);

    BattleState& _state;
    eng::Ref<eng::Object> _bossProcVfxRoot;
    int _bossProcBuiltIdx = -1;
};

} // namespace lumivex
