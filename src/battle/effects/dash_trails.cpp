/*
 * Keeps two lists for the dash: effect objects handed in from outside, which live until the dash
 * is stopped, and frozen copies of the hero's pose, which age out by themselves. UpdateGhosts has
 * to run with the frame time to fade and remove those copies. Both lists rely on a Ref testing
 * empty once its object is destroyed.
 */
#include "battle/effects/dash_trails.h"

#include "battle/effects/effect_paths.h"
#include "battle/effects/vfx.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "engine/mesh.h"
#include "engine/text.h"
#include "models/material_factory.h"

#include <algorithm>

namespace lumivex {

using eng::Object;
using eng::Ref;

namespace {

constexpr std::size_t kMaxGhosts = 6;
// Counts only parts that were really created, so skipped renderers do not use up the limit.
constexpr int kMaxGhostParts = 6;
constexpr float kGhostLife = 0.24f;
constexpr eng::Color kGhostColor{0.36f, 0.78f, 1, 0.34f};

} // namespace

void DashTrails::RegisterSpurtTrailVfx(Object* vfxGo) {
    if (vfxGo) _activeSpurtTrailVfx.emplace_back(vfxGo);
}

void DashTrails::StopAndClearAllSpurtTrailingEffects() {
    // This effect is kept by Vfx and not in the list below, so it has to be ended by its path.
    _vfx.ClearTimedPcBuffVfx(_state.Body->PlayerGo, kDashAccelerateVfx);
    for (const Ref<Object>& effect : _activeSpurtTrailVfx) eng::destroy(effect);
    _activeSpurtTrailVfx.clear();
    ClearSpurtAfterimageGhosts();
}

void DashTrails::SpawnSpurtAfterimageGhost() {
    if (!_state.Body->PlayerGo || !_state.Match->BattleRoot) return;
    // Makes room before adding, so a seventh ghost replaces the first instead of growing the list.
    if (_ghosts.size() >= kMaxGhosts) {
        eng::destroy(_ghosts.front().Root);
        _ghosts.erase(_ghosts.begin());
    }

    const Ref<Object> root = Object::create("AssassinSpurtAfterimage", _state.Match->BattleRoot);
    // One material serves all parts of a ghost, so a single colour change fades the whole figure
    // without touching the other ghosts.
    const Ref<eng::Material> material = CreateAdditiveVfxMaterial(nullptr, kGhostColor);
    int parts = 0;
    for (const auto& skin : _state.Body->PlayerGo->getAllInSubtree<eng::SkinnedRenderer>()) {
        if (parts == kMaxGhostParts) break;
        const Object& source = skin->object();
        if (!skin->enabled() || !skin->mesh() || eng::containsCaseless(source.name(), "Wing")) continue;
        const Ref<eng::Mesh> pose = skin->bake();
        if (!pose) continue;
        pose->setName("SpurtGhostPart");
        const Ref<Object> part = Object::create(eng::format("GhostPart_{0}", parts++), root);
        part->setPositionAndRotation(source.position(), source.rotation());
        part->add<eng::MeshRenderer>(pose, std::vector(pose->submeshCount(), material))
            ->setCastsShadow(false);
    }
    if (parts == 0)
        eng::destroy(root);
    else
        _ghosts.push_back({root, material, kGhostLife});
}

void DashTrails::ClearSpurtAfterimageGhosts() {
    for (const SpurtAfterimageGhost& ghost : _ghosts) eng::destroy(ghost.Root);
    _ghosts.clear();
}

void DashTrails::UpdateGhosts(float dt) {
    for (SpurtAfterimageGhost& ghost : _ghosts) {
        // Alpha falls in line with the remaining life: with 0.12 of 0.24 left it is 0.34 * 0.5 =
        // 0.17.
        ghost.Life -= dt;
        if (ghost.Life <= 0)
            eng::destroy(ghost.Root);
        else
            ghost.Mat->setMainColor(kGhostColor.withAlpha(kGhostColor.a * ghost.Life / kGhostLife));
    }
    // Also drops ghosts whose root was destroyed elsewhere.
    std::erase_if(_ghosts, [](const SpurtAfterimageGhost& ghost) { return !ghost.Root; });
}

int DashTrails::DebugActiveSpurtTrailVfxCount() const {
    const auto alive = std::ranges::count_if(_activeSpurtTrailVfx,
                                             [](const Ref<Object>& effect) { return effect != nullptr; });
    const bool accelerating = _vfx.FindTimedPcBuffVfx(_state.Body->PlayerGo, kDashAccelerateVfx) != nullptr;
    return static_cast<int>(alive) + (accelerating ? 1 : 0);
}

void DashTrails::ResetForMatch() {
    _activeSpurtTrailVfx.clear();
    ClearSpurtAfterimageGhosts();
}

} // namespace lumivex
