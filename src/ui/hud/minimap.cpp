/*
 * Draws the battle's markers on two views of the same map picture: a small one that scrolls under
 * a round mask and a large one in an overlay that shows the whole map. SyncMapArt gives both their
 * picture and picks the marker sprites, so both views have to be built before it runs.
 * UpdateRadarBlips fetches the markers once, scrolls the small map and places pooled icons on it,
 * then repeats the placing on the large map only while that is open. Opening the overlay runs the
 * same update at once, so it doesn't appear with old markers.
 */
#include "ui/hud/minimap.h"

#include "battle/battle_controller.h"
#include "battle/feeds/feeds_facade.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_setup.h"
#include "engine/clock.h"
#include "ui/hud/control_registry.h"
#include "ui/hud/hud_sprites.h"
#include "ui/palette.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/toast_stack.h"
#include "ui/sprites/art_sheets.h"
#include "ui/sprites/circular_hud.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

namespace lumivex::hud {

namespace {

// Side of the square viewport. It serves both to build the viewport and to work out how far the
// map may scroll, so the two stay in step.
constexpr float kViewSize = 166;
/// The shorter side of the map in view sizes, so that the map can scroll.
constexpr float kOverhang = 1.28f;

// Returns the first name that has a sprite, so the later names are fallbacks. Empty names are
// skipped, which lets a caller drop an entry by mode. If nothing is found, the result is an empty
// reference.
SpriteRef FirstIngameSprite(std::initializer_list<std::string_view> names) {
    for (const std::string_view name : names) {
        if (name.empty()) continue;
        if (SpriteRef sprite = ArchiveSprite(eng::format("ui/ingamef/{0}.tga", name))) return sprite;
    }
    return {};
}

// Width over height, or 1 when there is no sprite or its height is too small to divide by.
float AspectOf(const eng::Sprite* sprite) {
    return sprite && sprite->rect().height > 1 ? sprite->rect().width / sprite->rect().height : 1;
}

/// Above 1 while an actor that has just fired throbs.
float Throb(float firePulse, float depth) {
    // The sine's absolute value keeps the factor from falling below 1. A full pulse with a depth
    // of 0.24 swings between 1 and 1.24, nearly five times a second.
    return 1 + firePulse * depth * static_cast<float>(std::abs(std::sin(15 * eng::realSeconds())));
}

} // namespace

void Minimap::BuildRadar(eng::Object& panel, HudControlRegistry& controls) {
    constexpr Placement kView = CenteredBox(0, 0, kViewSize, kViewSize);
    const ImageRef frame =
        AddImage("RadarBg", &panel, At(kTopRight, {-104, -100}, {184, 184}), {0, 0, 0, 0.005f});
    _radar = ObjectOf(frame);
    controls.RegisterHudControl("radar", _radar->rectangle());
    // The button keeps a pointer to this object, so the minimap must neither move nor die while
    // the radar can still be tapped.
    const auto toggle = [this] {
        PlayUiClick();
        ToggleMinimapZoom();
    };
    MakeButton(*frame, toggle, eng::Button::Transition::None);
    const ImageRef viewport =
        AddImage("MapViewport", _radar, kView, {0.75f, 0.85f, 0.94f, 0.94f}, GetV48MinimapCircleMaskSprite());
    viewport->object().add<eng::ShapeMask>(true);
    _small.Map = AddImage("MinimapImage", ObjectOf(viewport), kView, kWhite);
    AddHudIcon("CircularBezel", _radar, {}, GetV48CircularMinimapBezelSprite());
}

void Minimap::BuildFullTacticalMapOverlay(eng::Object& panel) {
    constexpr Placement kFrame{0.19f, 0.08f, 0.81f, 0.92f};
    // Shared by the dimmed background, the close button and the map itself. It passes an explicit
    // false, so a second tap can't open the map again.
    const auto close = [this] { ToggleMinimapZoom(false); };
    const ImageRef dim = AddScreenDim("FullMapOverlay", panel, {0.01f, 0.03f, 0.08f, 0.74f});
    MakeButton(*dim, close);
    _overlay = ObjectOf(dim);
    const SpriteRef skin = EnsureAiUiV28SkinsLoaded()._aiPanelFrameSprite;
    eng::Object* frame = ObjectOf(Blocking(skin ? AddSliced("FullMapFrame", _overlay, kFrame, kWhite, skin)
                                                : AddHudCard("FullMapFrame", _overlay, kFrame, ColBgDeep)));
    _header =
        AddText("FullMapHdr", frame, {0.112f, 0.876f, 0.785f, 0.946f}, "BẢN ĐỒ CHIẾN THUẬT • CHẠM ĐỂ THU NHỎ",
                {.Size = 17, .Tint = InkGold, .Align = eng::Align::MiddleLeft, .FitMin = 12, .FitMax = 17});
    const ButtonRef closeButton = CreateCleanCloseButton("CloseFullMap", frame, false, close);
    Place(*closeButton->object().rectangle(), {0.892f, 0.876f, 0.942f, 0.946f});
    const ImageRef viewport =
        AddImage("FullMapViewport", frame, {0.06f, 0.065f, 0.94f, 0.848f}, {0.04f, 0.09f, 0.22f, 0.94f});
    MakeButton(*viewport, close);
    viewport->object().add<eng::RectangleMask>();
    _large.Map = AddImage("FullMapImg", ObjectOf(viewport), {}, kWhite);
    _large.Map->setKeepsAspect(true);
}

void Minimap::SyncMapArt(const BattleState& state) {
    const SpriteRef art = ArchiveSprite(state.Setup->SelectedMapMinimapPath);
    for (const ImageRef& map : {_small.Map, _large.Map}) {
        map->setSprite(art);
        map->setColor(art ? kWhite : Color(0.16f, 0.24f, 0.34f));
    }
    _header.Set("BẢN ĐỒ CHIẾN THUẬT: " + eng::upper(state.Setup->SelectedMapDisplayName));

    const bool flags = state.Setup->SelectedGameMode == GameMode::CaptureTheFlag;
    // The order has to follow MinimapMarkerKind, because StyleMarker uses the kind as an index. In
    // capture the flag the flag icons are tried first; in other modes their names are empty and
    // the point icons take their place.
    _markerSprites = {
        GetV48OrangeRadarConeCursorSprite(),
        GetV49MinimapAllyChevronSprite(),
        GetV49MinimapEnemyDiamondSprite(),
        FirstIngameSprite({flags ? "skin_ingame_icon_toumingqi" : "", "zhandian_smallmapicon_hui"}),
        FirstIngameSprite(
            {flags ? "skin_ingame_icon_blueqi" : "", "zhandian_smallmapicon_blue", "iconpoint_b"}),
        FirstIngameSprite(
            {flags ? "skin_ingame_icon_redqi" : "", "zhandian_smallmapicon_red", "iconpoint_r"}),
        FirstIngameSprite({"skin_ingame_baoxiangicon", "zhandian_smallmapicon_hui"}),
    };
}

void Minimap::UpdateRadarBlips(LumivexBattleController& battle) {
    float worldAspect = 0;
    battle.Feeds().Map().GetMinimapMarkers(_markers, worldAspect);
    // The world's own proportions count if the feed gives usable ones, held within 0.58 to 1.8.
    // Otherwise those of the picture are used.
    const float aspect =
        worldAspect > 0.15f ? std::clamp(worldAspect, 0.58f, 1.8f) : AspectOf(_small.Map->sprite());
    // The shorter side is 1.28 * 166, about 212, and the longer one follows the aspect: 1.5 gives
    // about 319 by 212, and 0.8 gives 212 by 266.
    const glm::vec2 size = kOverhang * kViewSize *
                           (aspect >= 1 ? glm::vec2(aspect, 1) : glm::vec2(1, 1 / std::max(aspect, 0.25f)));
    const auto player = std::ranges::find(_markers, MinimapMarkerKind::LocalPlayer, &MinimapMarker::Kind);
    const glm::vec2 center = player == _markers.end() ? kCenter : player->Uv;
    // How far the map can shift before its edge would enter the viewport. With a side of 212.5
    // that is about 23. A player at 0.4 needs a shift of 21 and stays in the middle; one at 0.2
    // would need 64, so the map stops at 23 and the player's icon moves off centre instead.
    const glm::vec2 slack = (size - kViewSize) / 2.0f;
    _small.Map->rectangle().setSizeDelta(size);
    _small.Map->rectangle().setAnchoredPosition(glm::clamp(size * (kCenter - center), -slack, slack));
    UpdateMarkerPoolForImage(_small, size);

    if (!IsMinimapZoomed()) return;
    glm::vec2 area = _large.Map->rectangle().size();
    // An area this small would put the markers almost on one point, so each axis falls back to a
    // default size.
    if (area.x <= 12) area.x = 680;
    if (area.y <= 12) area.y = 520;
    // The picture keeps its proportions inside the rectangle, so the markers are confined to the
    // largest box of the given aspect that fits: 680 by 520 with an aspect of 1.5 gives 680 by
    // about 453.
    UpdateMarkerPoolForImage(_large, glm::min(area, {area.y * aspect, area.x / aspect}));
}

void Minimap::UpdateMarkerPoolForImage(Surface& surface, const glm::vec2& area) {
    while (surface.Markers.size() < _markers.size()) {
        surface.Markers.push_back(AddHudIcon(eng::format("MapMk_{0}", surface.Markers.size()),
                                             ObjectOf(surface.Map), CenteredBox(0, 0, 0, 0), nullptr));
    }
    // Icon i shows whichever marker is at i in this update, so it may have been an enemy before
    // and be a chest now. StyleMarker therefore has to set sprite, tint, size, scale and rotation
    // each time. Icons beyond the last marker are hidden and kept for later.
    for (std::size_t i = 0; i < surface.Markers.size(); ++i) {
        eng::Image& image = *surface.Markers[i];
        Show(&image, i < _markers.size());
        if (i >= _markers.size()) continue;
        image.rectangle().setAnchoredPosition(area * (_markers[i].Uv - kCenter));
        StyleMarker(image, _markers[i], surface);
    }
}

void Minimap::StyleMarker(eng::Image& image, const MinimapMarker& marker, const Surface& surface) const {
    constexpr float kActorSize = 15.5f, kObjectiveSize = 18;
    // These starting values suit the objectives, which have no branch below: upright, untinted and
    // without a throb.
    float size = kObjectiveSize * surface.IconScale, throb = 1, turn = 0;
    Color tint = kWhite;
    // The map's axes run against the world's, so headings are turned by half a turn.
    const float heading = 180 - marker.YawDeg;
    if (marker.Kind == MinimapMarkerKind::LocalPlayer) {
        size = surface.PlayerIconSize;
        turn = heading;
    } else if (marker.Kind == MinimapMarkerKind::Ally) {
        size = kActorSize * surface.IconScale;
        turn = heading;
        if (marker.FirePulse > 0.01f) {
            tint = {0.92f, 1, 1};
            throb = Throb(marker.FirePulse, 0.24f);
        }
    } else if (marker.Kind == MinimapMarkerKind::Enemy) {
        size = kActorSize * surface.IconScale;
        // An enemy stays visible at 0.78 even without a pulse and is opaque from a pulse of 0.35
        // on; 0.3 gives about 0.86. The throb sets in only above 0.52.
        tint.a = std::clamp(marker.FirePulse / 0.35f, 0.78f, 1.0f);
        if (marker.FirePulse > 0.52f) throb = Throb(marker.FirePulse, 0.28f);
    }
    SetIcon(&image, _markerSprites[static_cast<std::size_t>(marker.Kind)]);
    image.setColor(tint);
    image.rectangle().setSizeDelta(glm::vec2(size));
    // Scaling, unlike resizing, rebuilds no mesh.
    SetScale(image.object(), throb);
    image.object().setLocalRotation(eng::angleAxis(turn, eng::kForward));
}

void Minimap::ToggleMinimapZoom(std::optional<bool> forceState) {
    // Without a forced state the present one is inverted. The next check already reads the new
    // state, so closing ends there.
    _overlay->setActive(forceState.value_or(!IsMinimapZoomed()));
    if (!IsMinimapZoomed()) return;
    _toasts.Hide();
    _overlay->moveToLast();
    if (LumivexBattleController* battle = LumivexBattleController::Instance()) UpdateRadarBlips(*battle);
}

} // namespace lumivex::hud
