/*
 * Shows two separate aiming aids: a scope view made of a lens, a bezel and tinted masks, and a
 * ladder of range ticks for the grenade arc. Each has its own group on the panel, and each update
 * method switches its group from the frame it is given. Build creates both groups hidden and must
 * run before anything else here.
 */
#include "ui/hud/scope_overlay.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/touch_input.h"
#include "battle/view/scope.h"
#include "ui/hud/hud_sprites.h"
#include "ui/palette.h"

namespace lumivex::hud {

void ScopeOverlay::Build(eng::Object& panel) {
    constexpr float kWindow = 696;
    constexpr Placement kLens = CenteredBox(0, 0, kWindow, kWindow);
    _root = AddGroup("ScopeOverlayRoot", &panel);
    // The masks meet the lens window edge to edge. This one is centred at -1074 and 1452 wide, so
    // it ends at -348, half of the 696 window. The top and bottom masks start at 998 - 650 = 348
    // and are 3600 wide, which also covers the corners. A new window size needs new mask numbers.
    AddImage("MaskL", _root, CenteredBox(-1074, 0, 1452, kWindow), ScopeOuterTranslucentTint);
    AddImage("MaskR", _root, CenteredBox(1074, 0, 1452, kWindow), ScopeOuterTranslucentTint);
    AddImage("MaskT", _root, CenteredBox(0, 998, 3600, 1300), ScopeOuterTranslucentTint);
    AddImage("MaskB", _root, CenteredBox(0, -998, 3600, 1300), ScopeOuterTranslucentTint);
    _lens = AddHudIcon("ScopeLens", _root, kLens, nullptr);
    _bezel = AddHudIcon("ScopeBezel", _root, kLens, GetSniperScopeBezelSprite());
    _centerDot = AddHudIcon("ScopeCenterPinpoint", _root, CenteredBox(0, 0, 6, 6),
                            GetScopeCenterPinpointSprite(), kWhite.withAlpha(0.9f));
    // A tap only queues the request. The label changes once UpdateScope reads the new zoom state.
    const auto toggleZoom = [] {
        if (MobileTouchInputState* input = TouchInput()) input->SniperZoomToggleQueued = true;
    };
    _zoomLabel = Label(AddGlossyButton("ZoomToggleBtn", _root, CenteredBox(-492, 44, 148, 44),
                                       {ColBgDeep, ColGold, "ZOOM: 2.5x", 14}, toggleZoom)
                           .Label);
    _root->setActive(false);
    BuildArcSight(panel);
}

void ScopeOverlay::BuildArcSight(eng::Object& panel) {
    _arcSight = AddGroup("GrenadeArcSight", &panel);
    // The three ticks sit at -34, -62 and -90, with widths of 46, 38 and 30, and are labelled 15m,
    // 25m and 35m.
    for (int i = 0; i < 3; ++i) {
        const ImageRef tick = AddImage(eng::format("ArcTick_{0}", i), _arcSight,
                                       At(kCenter, {0, -34 - 28 * i}, {46 - 8 * i, 3}), ColGold);
        AddText("M", ObjectOf(tick), {1.08f, -3, 2.2f, 4}, eng::format("{0}m", 15 + 10 * i),
                {.Size = 11, .Tint = InkGold, .Align = eng::Align::MiddleRight});
    }
    _arcSight->setActive(false);
}

void ScopeOverlay::ShowLens(std::string_view path) {
    // UpdateScope passes a path on each scoped frame, so an unchanged path returns before any
    // sprite is looked up.
    if (path == _lensPath) return;
    // Only a view is kept, so the characters must outlive this object. The string literals from
    // UpdateScope do.
    _lensPath = path;
    const SpriteRef lens = GetCircularMaskedScopeReticleSprite(path);
    // Without the requested lens, a fallback reticle is combined with the full bezel instead of
    // the bare rim.
    SetIcon(_lens, lens ? lens : GetCircularMaskedScopeReticleSprite("ui/weapon/sniperrifle.tga"));
    SetIcon(_bezel, lens ? GetSniperScopeRimOnlySprite() : GetSniperScopeBezelSprite());
}

void ScopeOverlay::UpdateScope(const Frame& frame) {
    _root->setActive(frame.Scoped);
    if (!frame.Scoped) return;
    ShowLens(frame.Sight == WeaponScopeOverlayMode::CrossbowOptical ? "ui/weapon/crossbow.dds"
                                                                    : "ui/weapon/sniperrifle.dds");
    _centerDot->setColor(frame.OnTarget ? Color(1, 0.16f, 0.18f, 0.98f) : kWhite.withAlpha(0.88f));
    _centerDot->rectangle().setSizeDelta(glm::vec2(frame.OnTarget ? 7 : 5));
    _zoomLabel.Set(frame.State.Aim->SniperHighZoom ? "ZOOM: 5.0x" : "ZOOM: 2.5x");
}

void ScopeOverlay::UpdateArcSight(const Frame& frame) {
    _arcSight->setActive(frame.Sight == WeaponScopeOverlayMode::GrenadeArcSight);
}

void ScopeOverlay::AlignTo(const glm::vec2& center) {
    // The children are moved instead of the groups, so each keeps its own offset from the new
    // centre. The range texts follow as children of their ticks.
    for (const ObjectRef& group : {_root, _arcSight}) {
        for (const ObjectRef& child : group->children()) child->rectangle()->setAnchors(center, center);
    }
}

} // namespace lumivex::hud
