/*
 * Draws the aiming mark in the middle of the screen, with arcs for health and ammunition and a
 * banner for reloading. Build creates the widgets once and has to run first, because the other
 * methods use the stored references without a check. The banner is a child of the arc group, so it
 * disappears and moves with the arcs. The crosshair hangs on the panel itself and is therefore
 * shown and aligned separately.
 */
#include "ui/hud/reticle.h"

#include "battle/battle_controller.h"
#include "battle/view/scope.h"
#include "battle/weapons/recoil.h"
#include "battle/weapons/weapons_facade.h"
#include "ui/hud/hud_label.h"
#include "ui/hud/hud_sprites.h"
#include "ui/hud/vital_box.h"
#include "ui/hud/weapon_readout.h"
#include "ui/palette.h"
#include "ui/sprites/reticle_and_bars.h"
#include "ui/sprites/ui_art.h"

namespace lumivex::hud {

namespace {

constexpr Color kAmmo{0.97f, 0.82f, 0.16f, 0.96f}, kLowAmmo{1, 0.42f, 0.18f, 0.96f};

} // namespace

void Reticle::Build(eng::Object& panel) {
    constexpr auto kUpwards = eng::Image::Fill::FromBottom;
    _arcs = AddGroup("CrosshairDualArc", &panel, CenteredBox(0, 0, 118, 118));
    AddHudIcon("LeftHpArcTrack", _arcs, {}, GetV48DualArcReticleSprite(false, true));
    _healthArc = AddFill("LeftHpArcFill", _arcs, {},
                         {{0.32f, 0.92f, 0.18f, 0.96f}, GetV48DualArcReticleSprite(false, false), kUpwards});
    AddHudIcon("RightAmmoArcTrack", _arcs, {}, GetV48DualArcReticleSprite(true, true));
    _ammoArc =
        AddFill("RightAmmoArcFill", _arcs, {}, {kAmmo, GetV48DualArcReticleSprite(true, false), kUpwards});
    BuildReloadBanner();
    _crosshair = AddHudIcon("Crosshair", &panel, CenteredBox(0, 0, 36, 36), GetV48CleanCrosshairSprite());
}

void Reticle::BuildReloadBanner() {
    constexpr Placement kBadge{0.02f, 0.24f, 0.98f, 1};
    _reloadBanner = AddGroup("CrosshairReloadBanner", _arcs, CenteredBox(0, -52, 138, 40));
    // If the badge art cannot be loaded, an outlined card with a text takes its place, under the
    // same object name and in the same area.
    if (const SpriteRef art = LoadV508UiSprite("ui_v532_nap_dan_badge")) {
        AddHudIcon("NapDanBadgeArt", _reloadBanner, kBadge, art);
    } else {
        const ImageRef card = Outlined(
            AddHudCard("NapDanBadgeArt", _reloadBanner, kBadge, {0.16f, 0.11f, 0.05f, 0.9f}), ColGold, 1.2f);
        AddText("FbNapDan", ObjectOf(card), {}, "NẠP ĐẠN", {.Size = 12, .Tint = InkGold});
    }
    const ImageRef track = AddHudCard("ReloadBarTrack", _reloadBanner, {0.11f, 0.02f, 0.89f, 0.2f},
                                      {0.05f, 0.07f, 0.11f, 0.92f});
    Outlined(track, {0.95f, 0.76f, 0.26f, 0.85f}, 0.9f);
    _reloadFill =
        AddFill("ReloadBarFill", ObjectOf(track), {0.02f, 0.14f, 0.98f, 0.86f},
                {.Tint = {1, 0.88f, 0.34f}, .Sprite = GetV48SkewedParallelogramSprite(false), .Amount = 0});
    _reloadBanner->setActive(false);
}

void Reticle::UpdateArcs(const BattleState& state, const WeaponReadout& weapon) {
    ShowHealth(*_healthArc, state);
    _ammoArc->setFillAmount(weapon.Gauge());
    // Reloading outranks the low-ammunition warning: a weapon at a ratio of 0.1 turns cyan while
    // it reloads and orange otherwise. A ratio of exactly 0.22 already counts as low.
    _ammoArc->setColor(weapon.Reloading ? ColCyan : weapon.AmmoRatio <= 0.22f ? kLowAmmo : kAmmo);
}

void Reticle::UpdateReloadBanner(const Frame& frame, const WeaponReadout& weapon, bool scoreboardShown) {
    // The scoreboard hides the banner alone; the arcs stay, since UpdateCrosshair doesn't look at
    // the scoreboard.
    _reloadBanner->setActive(weapon.Reloading && !frame.Scoped && !frame.InPark && !scoreboardShown);
    _reloadFill->setFillAmount(weapon.ReloadProgress);
}

void Reticle::UpdateCrosshair(const Frame& frame) {
    const bool shown = !frame.Scoped && !frame.InPark;
    _arcs->setActive(shown);
    Show(_crosshair, shown);
    const float spread = clamp01(frame.Battle.Weapons().Kick().CrosshairSpreadNormalized());
    const float braced = frame.Sight == WeaponScopeOverlayMode::HeavyBraceSight ? 0.76f : 1;
    // The side grows from 34 at rest to 52 at full spread. The heavy brace sight scales this to
    // about 25.8 and 39.5.
    _crosshair->rectangle().setSizeDelta(glm::vec2((34 + 18 * spread) * braced));
    _crosshair->setColor(frame.OnTarget ? Color(1, 0.18f, 0.2f, 0.98f) : kWhite);
}

void Reticle::AlignTo(const glm::vec2& center) {
    _arcs->rectangle()->setAnchors(center, center);
    _crosshair->rectangle().setAnchors(center, center);
}

} // namespace lumivex::hud
