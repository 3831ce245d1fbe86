/*
 * Fits lights, skinned meshes and scenery to the effective quality tier. The settings are applied
 * before the tier is read, and the camera stack is synchronised before its lights are adjusted.
 * Scenery shadow flags go into a list when the tier drops below the shadow tier and come back from
 * it when the tier rises, so the pass can be repeated.
 */
#include "battle/view/graphics_tier.h"

#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/view/camera_stack.h"
#include "engine/mesh.h"
#include "settings/player_settings.h"

#include <utility>

namespace lumivex {

namespace {

constexpr int kFillLightTier = 1, kShadowTier = 2, kFullSkinningTier = 3;

void SetShadows(eng::Renderer& renderer, bool enabled) {
    renderer.setCastsShadow(enabled);
    renderer.setReceivesShadow(enabled);
}

} // namespace

void GraphicsTier::ApplyEffectiveBattleGraphicsTier() {
    LumivexSettings& settings = LumivexSettings::Instance();
    settings.ApplyAll();
    const int tier = settings.EffectiveQualityTier();
    _cameras.SyncCameraStackForMode(_state.Match->InBattle);

    if (const auto sun = _cameras.KeySunLight()) sun->shadows = SunShadowsFor(tier, settings.TargetFps);
    if (const auto fill = _cameras.RimFillLight()) {
        // The lobby keeps the fill light at every tier; a battle drops it below tier 1.
        fill->setEnabled(tier >= kFillLightTier || !_state.Match->InBattle);
        fill->shadows = eng::ShadowKind::None;
    }

    const eng::Ref<eng::Object>& root = _state.Match->BattleRoot;
    if (!root) return;
    for (const auto& skinned : root->getAllInSubtree<eng::SkinnedRenderer>(true)) {
        skinned->setUpdateOffScreen(false);
        skinned->setBonesPerVertex(tier < kFullSkinningTier ? 2 : 0);
        SetShadows(*skinned, tier >= kShadowTier);
    }
    if (tier >= kShadowTier)
        RestoreSceneryShadows();
    else
        RemoveSceneryShadows(*root);
}

void GraphicsTier::RemoveSceneryShadows(eng::Object& root) {
    std::erase_if(_unshadowed, [](const Unshadowed& one) { return !one.Renderer; });
    for (const auto& renderer : root.getAllInSubtree<eng::MeshRenderer>(true)) {
        // Skipping renderers without shadows keeps a repeated call from recording the cleared
        // flags as if they were the originals.
        if (!renderer->castsShadow() && !renderer->receivesShadow()) continue;
        _unshadowed.push_back({renderer, renderer->castsShadow(), renderer->receivesShadow()});
        SetShadows(*renderer, false);
    }
}

void GraphicsTier::RestoreSceneryShadows() {
    // The exchange empties the list, so each record is restored once.
    for (const Unshadowed& one : std::exchange(_unshadowed, {})) {
        if (!one.Renderer) continue;
        one.Renderer->setCastsShadow(one.Casts);
        one.Renderer->setReceivesShadow(one.Receives);
    }
}

} // namespace lumivex
