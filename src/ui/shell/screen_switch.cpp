/*
 * Builds the four screens and keeps exactly one current in _screen. ShowScreen runs a switch: it
 * closes dialogs, shows the right panel, settles rooms and session, then enters the screen and
 * starts its music. Rebuild replaces panels in place without changing the current screen, for a
 * new session or for archives that arrive after the first build. A panel may be missing if its
 * build failed, so the code checks each one before using it.
 */
#include "ui/shell/screen_switch.h"

#include "audio/sound_synthesizer.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "ui/backdrop/dynamic_backdrop.h"
#include "ui/features.h"
#include "ui/mobile_ui_manager.h"
#include "ui/screens/login_screen.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/seasonal_theme.h"
#include "ui/shell/showroom_access.h"
#include "ui/widgets/widget_factory.h"

#include <utility>

namespace lumivex {

using namespace eng;

namespace {

struct ScreenStyle {
    bool Backdrop;
    int BackdropScene;
    const char* Music; ///< if unset, the battle's music
    const char* Ambience;
};
// One row for each ScreenState, in the order of the enum, because the state's value is the index.
constexpr ScreenStyle kStyles[] = {
    {false, 0, "bgm_login", "none"},
    {true, 1, "bgm_charselect", "none"},
    {true, 2, "bgm_lobby", "lobby"},
    {false, 0, nullptr, "none"},
};

constexpr std::array kAll{ScreenState::Login, ScreenState::CharSelect, ScreenState::Lobby,
                          ScreenState::Battle};
// Everything but Login. This relies on Login being the first entry of kAll.
constexpr std::span kOfSession = std::span(kAll).subspan(1);

bool HasArchives() {
    LumivexDataManager* content = LumivexDataManager::Instance();
    return content && content->Archives().HasBasePdesAvailable();
}

} // namespace

void ScreenSwitch::BuildScreens(Object& safeArea) {
    // Remembered so that RebuildWithArrivedArchives knows whether these screens were built without
    // the archives.
    _builtWithoutArchives = !HasArchives();
    for (const ScreenState state : kAll) Build(state, safeArea);
}

void ScreenSwitch::Build(ScreenState state, Object& safeArea) {
    UiFeatures& features = _ui.Features();
    const auto build = [&] {
        switch (state) {
        case ScreenState::Login:
            return _ui.Login().BuildLoginScreen(safeArea);
        case ScreenState::CharSelect:
            return features.CharSelect.BuildCharSelectScreen(safeArea);
        case ScreenState::Lobby:
            return features.Lobby.BuildLobbyScreen(safeArea);
        case ScreenState::Battle:
            break;
        }
        // Only Battle leaves the switch by its break and gets here.
        return features.Hud.BuildBattleHudScreen(safeArea);
    };
    // A screen that fails to build is logged and skipped; the others still work.
    detail::guarded("building a screen", [&] { _panels[static_cast<std::size_t>(state)] = build(); });
}

void ScreenSwitch::RebuildWithArrivedArchives() {
    if (!_builtWithoutArchives || !HasArchives()) return;
    // Cleared first, so the rebuild happens once even if this is called again.
    _builtWithoutArchives = false;
    Rebuild(kAll);
    // The current screen has a new panel now, which has to be entered like after a switch.
    EnterScreen();
    EnsureUiLayerRecursive(_ui.Root().CanvasObject());
}

void ScreenSwitch::RemoveSessionScreens() {
    for (const ScreenState state : kOfSession) {
        // The HUD removes its own.
        if (state != ScreenState::Battle) destroyNow(Panel(state).get());
    }
}

void ScreenSwitch::BuildSessionScreens() {
    Rebuild(kOfSession);
    EnsureUiLayerRecursive(_ui.Root().CanvasObject());
}

void ScreenSwitch::Rebuild(std::span<const ScreenState> screens) {
    for (const ScreenState state : screens) {
        const Ref<Object> old = Panel(state);
        if (old) old->setActive(false);
        // The new panel replaces the old one in _panels only if the build succeeds. After a
        // failure Panel(state) is still the old one, so it is not destroyed below and ShowPanels
        // can show it again.
        Build(state, _ui.Root().SafeAreaRect()->object());
        // The HUD has removed its own.
        if (old != Panel(state)) destroy(old.get());
        // An open dialog stays on top.
        if (const Ref<Object> panel = Panel(state)) panel->moveToFirst();
    }
    // The old panels were switched off and new ones may start active, so visibility is set again
    // from _screen.
    ShowPanels();
    _ui.Season().ApplyStoredState();
}

void ScreenSwitch::ShowScreen(ScreenState state) {
    // While the game is playing, a player who is not signed in is sent to the login screen
    // whatever screen was asked for.
    if (state != ScreenState::Login && playing() && !SignedInCloud()) {
        ShowToast("Vui lòng đăng nhập tài khoản Online để vào game!");
        state = ScreenState::Login;
    }
    UiFeatures& features = _ui.Features();
    features.Bridge.EnsureOnlineServiceEventsBound();
    // Stores the new screen and keeps the old one for From. From here on _screen is the target,
    // which ShowPanels, EnterScreen and the callback of a closing dialog rely on.
    const ScreenChange change{std::exchange(_screen, state), state};
    _ui.Modals().CloseActiveModal();
    // Runs on every switch to another screen than the lobby, also when the lobby was not the one
    // before.
    if (state != ScreenState::Lobby) features.Lobby.Leave();
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) systems->PreviewRefitLevelOverride = -1;
    ShowPanels();
    _ui.Season().SyncChristmasSnowOverlayVisibility();
    features.Hud.ReleaseFireButtons();
    ResetBattleControls();
    features.Return.SettleRooms(change);
    // Going from Login to Login ends no session. The rooms are settled first, while the session
    // still exists.
    if (change.To == ScreenState::Login && change.From != ScreenState::Login) _ui.EndSession();
    const ScreenStyle& style = kStyles[static_cast<std::size_t>(state)];
    if (auto* backdrop = ChibiDynamicBackdropController::Instance())
        backdrop->SetBackdropScene(style.Backdrop, style.BackdropScene);
    EnterScreen();
    PlayScreenMusic();
    // Comes last to include objects that were created while entering the screen.
    EnsureUiLayerRecursive(_ui.Root().CanvasObject());
}

void ScreenSwitch::ResetBattleControls() {
    const auto showroom = FindShowroom();
    if (!showroom) return;
    // Otherwise a fire button held at the moment of the switch would still count as held outside
    // the battle.
    if (_screen != ScreenState::Battle) showroom->Battle.Input().FireHeld = false;
    // Assigned on each switch, so leaving the character selection also lifts the flag.
    showroom->Shown.ForceHideWingsForCharCreate = _screen == ScreenState::CharSelect;
}

void ScreenSwitch::EnterScreen() {
    UiFeatures& features = _ui.Features();
    switch (_screen) {
    case ScreenState::Login:
        _ui.Login().Enter();
        break;
    case ScreenState::CharSelect:
        features.CharSelect.Enter();
        break;
    case ScreenState::Lobby:
        features.Lobby.Enter();
        break;
    case ScreenState::Battle:
        features.Hud.Enter();
        break;
    }
}

void ScreenSwitch::ShowPanels() {
    for (const ScreenState state : kAll) {
        // Exactly the current screen's panel is active; the login backdrop and the battle effects
        // below follow the same rule.
        if (const Ref<Object> panel = Panel(state)) panel->setActive(state == _screen);
    }
    if (const Ref<Object> backdrop = _ui.Root().LoginFullBleedBg())
        backdrop->setActive(_screen == ScreenState::Login);
    if (const Ref<Rectangle> effects = _ui.Root().BattleFullBleedFx())
        effects->object().setActive(_screen == ScreenState::Battle);
}

void ScreenSwitch::PlayScreenMusic() {
    MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance();
    const ScreenStyle& style = kStyles[static_cast<std::size_t>(_screen)];
    const LumivexBattleController* battle = LumivexBattleController::Instance();
    // The battle's row names no music, so its key comes from the running match. Without a battle
    // controller there is no key, and both music and ambience stay as they are.
    if (!sound || !(style.Music || battle)) return;
    sound->PlayBgm(style.Music ? style.Music : battle->State().Match->ActiveBattleBgmKey);
    sound->PlayEnvironmentAmbience(style.Ambience);
}

} // namespace lumivex
