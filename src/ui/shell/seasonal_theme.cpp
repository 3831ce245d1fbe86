/*
 * Switches the login art, decorations, backdrop and showroom between their Christmas look and the
 * ordinary one, and animates the snow. A change goes through ApplyChristmasThemeState, which sets
 * the flag first because the login art and the snow's visibility are derived from it, then updates
 * whatever exists at that moment. The snow overlay is built on the root canvas and kept; every
 * step decides anew whether it shows, then moves its flakes. Objects that the screens supply may
 * still be null and are skipped.
 */
#include "ui/shell/seasonal_theme.h"

#include "battle/battle_controller.h"
#include "battle/showroom/pedestal.h"
#include "battle/showroom/showroom_facade.h"
#include "engine/store.h"
#include "engine/ui_layout.h"
#include "ui/backdrop/backdrop_sprites.h"
#include "ui/backdrop/dynamic_backdrop.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/screen_switch.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/widget_factory.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <span>

namespace lumivex {
namespace {

constexpr std::string_view kStoredFlag = "lx_cfg_christmas_theme";
constexpr int kFlakes = 28;

/// The first one is the season's.
constexpr std::string_view kLoginArt[] = {"ui_v540_login_christmas", "ui_v532_login_backdrop",
                                          "ui_v513_loading_scenic_bg"};

} // namespace

bool SeasonalTheme::OnSnowyScreen() const {
    const ScreenState screen = _ui.Screens().Current();
    return screen == ScreenState::Login || screen == ScreenState::Lobby;
}

// Without a stored value the theme is on. The value read is written straight back by
// ApplyChristmasThemeState, so the preference exists from then on.
void SeasonalTheme::ApplyStoredState() {
    ApplyChristmasThemeState(eng::preferences().getInt(kStoredFlag, 1) != 0);
}

void SeasonalTheme::ApplyChristmasThemeState(bool enabled) {
    IsChristmasThemeEnabled = enabled;
    eng::preferences().setInt(kStoredFlag, enabled ? 1 : 0);
    ApplyLoginArt();
    if (LoginHdrStripImg)
        LoginHdrStripImg->setColor(enabled ? eng::Color{0.48f, 0.11f, 0.12f, 0.98f}
                                           : eng::Color{0.392f, 0.145f, 0.122f, 0.98f});
    if (LoginHdrStripTxt)
        LoginHdrStripTxt->setText(enabled ? "ĐĂNG NHẬP LUMIVEX • MÙA GIÁNG SINH" : "ĐĂNG NHẬP LUMIVEX");
    for (eng::Object* decoration : {LoginChristmasCrestGo.get(), LobbyChristmasFrostStripGo.get()}) {
        if (decoration) decoration->setActive(enabled);
    }
    // Building comes before the visibility check, so an overlay made here is hidden at once when
    // the theme is off or another screen is showing.
    EnsureUiChristmasSnowOverlayBuilt();
    SyncChristmasSnowOverlayVisibility();
    if (auto* backdrop = ChibiDynamicBackdropController::Instance()) backdrop->SetChristmasTheme(enabled);
    if (LumivexBattleController* battle = LumivexBattleController::Instance())
        battle->Showroom().Terrace().ApplyChristmasShowroomTheme(enabled);
}

void SeasonalTheme::ApplyLoginArt() {
    const eng::Ref<eng::Image> image = _ui.Root().LoginScenicArt();
    if (!image) return;
    // With the theme off, the search skips the first entry. The first sprite that loads wins, so a
    // missing Christmas picture falls back to the ordinary ones; if none loads, the image keeps
    // what it had.
    for (const std::string_view name : std::span(kLoginArt).subspan(IsChristmasThemeEnabled ? 0 : 1)) {
        const SpriteRef art = LoadV508UiSprite(name);
        if (!art) continue;
        image->setSprite(art);
        const eng::Ref<eng::AspectFitter> fitter = image->object().get<eng::AspectFitter>();
        if (fitter && art->rect().height > 1) fitter->aspect = art->rect().width / art->rect().height;
        return;
    }
}

void SeasonalTheme::EnsureUiChristmasSnowOverlayBuilt() {
    const eng::Ref<eng::Object> canvas = _ui.Root().CanvasObject();
    if (_snowOverlay || !canvas) return;
    _snowOverlay = CreateFullscreenPanel("ChristmasSnowOverlay", canvas);
    const eng::Ref<eng::CanvasGroup> group = _snowOverlay->add<eng::CanvasGroup>();
    // The overlay spans the whole screen, so it must let touches through to the buttons beneath.
    group->interactable = group->takesTouches = false;
    group->alpha = 0.88f;
    _snowFlakes.clear();
    for (int k = 0; k < kFlakes; ++k) {
        const eng::Ref<eng::Image> flake =
            CreateSprite(fmt::format("Flake_{}", k), _snowOverlay, GetUiSoftSnowflakeSprite());
        flake->setTouchTarget(false);
        flake->setColor(k % 4 == 0 ? eng::Color{1, 0.95f, 0.76f, 0.72f} : eng::Color{0.95f, 0.98f, 1, 0.78f});
        flake->rectangle().setSizeDelta(glm::vec2(7 + 3.2f * static_cast<float>(k % 5)));
        // The remainders scatter the flakes without a random generator, the same way each time:
        // flake 14 gets x = 1358 % 1320 - 660 = -622.
        flake->rectangle().setAnchoredPosition({97 * k % 1320 - 660, 73 * k % 760 - 380});
        _snowFlakes.emplace_back(&flake->rectangle());
    }
}

void SeasonalTheme::SyncChristmasSnowOverlayVisibility() {
    // It lies above everything else, but must not drift over an open dialog.
    const bool covered = _ui.Modals().Active() || Cover;
    if (_snowOverlay) _snowOverlay->setActive(IsChristmasThemeEnabled && OnSnowyScreen() && !covered);
}

void SeasonalTheme::StepUiChristmasSnowfall(float dt) {
    // Checked on every step, so opening a dialog or changing the screen needs no call of its own
    // to hide the snow.
    SyncChristmasSnowOverlayVisibility();
    if (!_snowOverlay || !_snowOverlay->active()) return;
    // After a stall the flakes move on by 0.08 seconds at most, under 5 units for the fastest,
    // instead of jumping.
    dt = std::clamp(dt, 0.005f, 0.08f);
    _snowTime += dt;
    for (std::size_t i = 0; i < _snowFlakes.size(); ++i) {
        eng::Rectangle* flake = _snowFlakes[i];
        if (!flake) continue;
        // Size and fall speed both follow the index modulo 5, so the largest flakes (19.8 units)
        // fall fastest, at 62 units a second, and the smallest (7 units) at 26.
        const auto k = static_cast<float>(i), sway = static_cast<float>(i % 3),
                   fall = static_cast<float>(i % 5);
        glm::vec2 at = flake->anchoredPosition();
        at.x += dt * 16 * std::sin(0.9f * k + (1.1f + 0.35f * sway) * _snowTime);
        at.y -= dt * (26 + 9 * fall);
        // A flake leaving one side comes back at the opposite one. The limits lie beyond the
        // starting area of about 660 by 380 to either side of the centre.
        if (at.y < -410) at.y = 410;
        if (at.x > 710)
            at.x = -710;
        else if (at.x < -710)
            at.x = 710;
        flake->setAnchoredPosition(at);
    }
}

} // namespace lumivex
