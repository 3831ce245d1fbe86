/*
 * Shows one boss skill aura on the hero at a time. Each update either hides the rig or builds,
 * shows and steps it, and the rig is kept while hidden so that the same skill can reuse it. The
 * built index tells whether the existing rig still fits the requested skill.
 */
#include "battle/effects/boss_aura.h"

#include "battle/effects/effect_paths.h"
#include "battle/effects/props.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_vitals.h"
#include "engine/text.h"
#include "models/effects/vfx_instance.h"
#include "models/effects/vfx_player.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <array>

namespace lumivex {

namespace {

struct AuraLook {
    std::string_view Path;
    float Scale;
};
/// By boss skill index.
constexpr std::array<AuraLook, 4> kAuras{{
    {"vfx/vfx_aureole_defense.vfx.cache", 1},
    {kFireAuraVfx, 1.02f},
    {kLightningAuraVfx, 1.08f},
    {"vfx/vfx_boss4_shield_rongyan.vfx.cache", 1},
}};

} // namespace

void BossAura::UpdatePlayerBossSkillProcVfx(bool active, int bossIdx, float dt) {
    const bool hasAura = bossIdx >= 0 && bossIdx < static_cast<int>(kAuras.size());
    // Switching off doesn't look at which skill is showing: a call for one index also hides the
    // aura of another.
    if (!active || !hasAura || !_state.Vitals->PlayerAlive || !_state.Body->PlayerGo) {
        _state.Probes->DebugActiveBossProcVfxPath.clear();
        if (_bossProcVfxRoot) _bossProcVfxRoot->setActive(false);
        return;
    }

    if (!_bossProcVfxRoot || _bossProcBuiltIdx != bossIdx) BuildRig(bossIdx);
    _state.Probes->DebugActiveBossProcVfxPath = kAuras[bossIdx].Path;
    if (!_bossProcVfxRoot->active()) {
        _bossProcVfxRoot->setActive(true);
        // A reused rig still holds particles from its last showing, so they are cleared and
        // started afresh.
        for (const auto& particles : _bossProcVfxRoot->getAllInSubtree<eng::ParticleSystem>(true)) {
            particles->stop();
            particles->clear();
            particles->play();
        }
    }
    _bossProcVfxRoot->setLocalRotation(eng::kIdentity);
    AnimateBossProcVfxRig(dt);
}

void BossAura::BuildRig(int bossIdx) {
    eng::destroy(_bossProcVfxRoot);
    _bossProcBuiltIdx = bossIdx;

    eng::Ref<eng::Object> anchor = _state.Body->PlayerGo;
    glm::vec3 pos = anchor->position();
    // The barrier hangs on a back or chest bone and so follows the body's animation. Without such
    // a bone it stays on the hero's root, 0.74 above his position; the other auras start at the
    // root itself.
    if (bossIdx == kBossSkillBarrier) {
        const eng::Ref<eng::Object> bone = FindBoneByNames(anchor, {"back_b", "chest"});
        pos = bone ? bone->position() : pos + eng::kUp * 0.74f;
        if (bone) anchor = bone;
    }
    _bossProcVfxRoot = eng::Object::create(eng::format("BossSkillProcVfx3D_{0}", bossIdx), anchor);
    PdeVfxPlayer::Spawn(kAuras[bossIdx].Path, pos, _bossProcVfxRoot, kAuras[bossIdx].Scale, true);
}

void BossAura::AnimateBossProcVfxRig(float dt) {
    // While the engine is playing, nothing is stepped by hand here.
    if (!_bossProcVfxRoot || eng::playing()) return;
    for (const auto& effect : _bossProcVfxRoot->getAllInSubtree<PdeVfxInstance>()) {
        // The default `dt` of a caller may be tiny, so each step moves the effect on by at least
        // 0.016.
        if (effect) effect->StepVfx(std::max(dt, 0.016f));
    }
}

void BossAura::ResetForMatch() {
    eng::destroy(_bossProcVfxRoot);
    // No skill has index -1, so the next aura of a new match is always built anew.
    _bossProcBuiltIdx = -1;
}

} // namespace lumivex
