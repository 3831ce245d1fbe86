#include "ui/shell/screen_switch.h"

#include "audio/sound_synthesizer.h"
#include "progression/game_systems.h"
#include "ui/backdrop/dynamic_backdrop.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/online_link.h"
#include "ui/shell/root_canvas.h"

namespace lumivex {

using namespace eng;

namespace {

struct ScreenLook {
    bool Backdrop;
    int BackdropScene;
    const char* Music; ///< none: the battle's own
    const char* Ambience;
};
constexpr ScreenLook kLooks[] = {
    {false, 0, "bgm_login", "none"},
    {true, 1, "bgm_charselect", "none"},
    {true, 2, "bgm_lobby", "lobby"},
    {false, 0, nullptr, "none"},
};

constexpr ScreenState kAll[] = {ScreenState::Login, ScreenState::CharSelect, ScreenState::Lobby,
                                ScreenState::Battle};

} // namespace

void ScreenSwitch::BuildScreens(Object& safeArea) {
    for (const ScreenState state : kAll) {
        if (const Builder& build = At(_builders, state))
            detail::guarded("building a screen", [&] { At(_panels, state) = build(safeArea); });
    }
}

void ScreenSwitch::OnEnter(ScreenState state, SwitchStep when, Step run) {
    On(when, [state, run = std::move(run)](const ScreenChange& change) {
        if (change.To == state) run(change);
    });
}

void ScreenSwitch::Run(SwitchStep step, const ScreenChange& change) {
    // A step may register further ones.
    for (std::size_t i = 0; i < _steps.size(); ++i) {
        if (_steps[i].first != step) continue;
        const Step run = _steps[i].second;
        detail::guarded("a change of screens", [&] { run(change); });
    }
}

void ScreenSwitch::ShowScreen(ScreenState state) {
    if (state != ScreenState::Login && playing()) {
        const OnlineLink* online = _ui.Online();
        if (!online || !online->IsOnlineAuthenticated()) {
            ShowToast("Vui lòng đăng nhập tài khoản Online để vào game!");
            state = ScreenState::Login;
        }
    }
    const ScreenChange change{_screen, state};
    Run(SwitchStep::Bind, change);
    _screen = state;
    _ui.Modals().CloseActiveModal();
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) systems->PreviewRefitLevelOverride = -1;
    Run(SwitchStep::Leave, change);
    ShowPanels();
    Run(SwitchStep::Panels, change);
    Run(SwitchStep::Prepare, change);
    const ScreenLook& look = kLooks[static_cast<std::size_t>(state)];
    if (auto* backdrop = ChibiDynamicBackdropController::Instance())
        backdrop->SetBackdropScene(look.Backdrop, look.BackdropScene);
    Run(SwitchStep::Showroom, change);
    Run(SwitchStep::Fill, change);
    PlayScreenMusic();
    EnsureUiLayerRecursive(_ui.Root().CanvasObject());
}

void ScreenSwitch::ShowPanels() {
    for (const ScreenState state : kAll) {
        if (const Ref<Object> panel = Panel(state)) panel->setActive(state == _screen);
    }
    if (const Ref<Object> backdrop = _ui.Root().LoginFullBleedBg())
        backdrop->setActive(_screen == ScreenState::Login);
    if (const Ref<Rectangle> effects = _ui.Root().BattleFullBleedFx())
        effects->object().setActive(_screen == ScreenState::Battle);
}

void ScreenSwitch::PlayScreenMusic() {
    MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance();
    const ScreenLook& look = kLooks[static_cast<std::size_t>(_screen)];
    if (!sound || !(look.Music || ActiveBattleBgmKey)) return;
    sound->PlayBgm(look.Music ? look.Music : ActiveBattleBgmKey());
    sound->PlayEnvironmentAmbience(look.Ambience);
}

} // namespace lumivex
