/*
 * Runs the whole game offscreen and steers it through its own screens. The constructor starts the
 * platform, takes out the drawing hooks, sets the service's address and boots the game. Signing
 * in, creating a character and entering the lobby follow in that order, and each waits for the
 * screen it leads to or throws. Frames pass undrawn until `drawFrame` lends the hooks back for a
 * single one.
 */
#include "tests/support/game_driver.h"

#include "app/bootstrap.h"
#include "battle/battle_controller.h"
#include "battle/state/match_setup.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/platform.h"
#include "engine/scene/frame_hooks.h"
#include "engine/store.h"
#include "net/cloud_service.h"
#include "net/net_settings.h"
#include "progression/game_systems.h"
#include "progression/profiles/account_grants.h"
#include "tests/support/pictures.h"
#include "ui/shell/toast_stack.h"
#include "updates/patches/patch_updater.h"

#include <fmt/format.h>

#include <stdexcept>
#include <utility>

using namespace lumivex;

namespace {

// Throws instead of returning a result, so a step that hangs ends the test with the name of what
// it waited for.
void WaitFor(std::string_view what, const std::function<bool()>& condition) {
    if (!ScreenDriver::runUntil(condition)) throw std::runtime_error(fmt::format("{} did not come", what));
}

} // namespace

GameDriver::GameDriver(const std::string& serviceUrl, const std::string& dataFolder) {
    eng::startPlatform({.width = kWidth,
                        .height = kHeight,
                        .offscreen = true,
                        .dataFolder = dataFolder.empty() ? _data.emplace().path() : dataFolder,
                        .packageFolder = LUMIVEX_PACKAGE});
    eng::clocks::fixFrameTime(1 / 60.0f);
    eng::detail::FrameHooks& hooks = eng::detail::frameHooks();
    // The engine's hooks are shared by the whole process. The originals are kept here, since
    // `drawFrame` has no other way to get them back.
    _drawCameras = std::exchange(hooks.drawCameras, nullptr);
    _drawOverlays = std::exchange(hooks.drawOverlays, nullptr);
    // Must come before `restart`, so that the game already boots with this address.
    CurrentNetSettings().SetServiceUrl(serviceUrl);
    restart();
}

GameDriver::~GameDriver() {
    eng::clearScene();
    stopPlatformOfTest();
}

void GameDriver::restart() {
    eng::clearScene();
    AutoCreateOnBoot();
    // Set after the boot, so the test's size holds whatever size the boot has chosen.
    eng::setResolution(kWidth, kHeight, false);
    eng::runFrame();
    // Its overlay takes every touch, and its toast would pass for the test's first one.
    WaitFor("the end of the patch check", [] { return !LumivexPatchUpdater::Instance()->IsUpdating; });
    ui().Toasts().Hide();
}

void GameDriver::signIn(std::string_view account, bool registering) {
    type("UserInput", account);
    type("PassInput", kPassword);
    tap(registering ? "RegBtn" : "LoginBtn");
    // Calls `runUntil` directly and not `WaitFor`, to put the form's own message into the error.
    if (!runUntil([] { return screen() == ScreenState::CharSelect; }))
        throw std::runtime_error("the sign-in ended with: " + text("LoginStatus"));
}

void GameDriver::createCharacter(std::string_view name, Occupation occupation) {
    tap(fmt::format("OccTab_{}", NumberOf(occupation)));
    type("CharNameInput", name);
    tap("EnterLobbyBtn");
    // Either the lobby or an offer in front of it may come. Waiting for the lobby alone would hang
    // on the offer, which has to be tapped first.
    WaitFor("the lobby", [] { return screen() == ScreenState::Lobby || shown("GoVeteran"); });
    if (shown("GoVeteran")) tap("GoVeteran");
}

void GameDriver::enterLobby(std::string_view account, Occupation occupation) {
    signIn(account, true);
    createCharacter(account, occupation);
    // The lobby can show before its socket is open, and a test that relies on messages needs both.
    WaitFor("the lobby socket", [] { return LumivexCloudOnlineService::Instance()->IsLobbyWsConnected(); });
    ui().Toasts().Hide();
}

void GameDriver::growAccount() {
    LumivexGameSystems& systems = *LumivexGameSystems::Instance();
    systems.Grants().GrantFullOfflineTestAccountResources(LumivexDataManager::Instance());
    LumivexBattleController& battle = *LumivexBattleController::Instance();
    // Applied again for the same occupation now that the player owns more. Listeners are told
    // last, when everything is in place.
    battle.ApplyOccupationDefaults(battle.Setup().SelectedOccupation);
    systems.NotifyChanged();
}

void GameDriver::drawFrame() const {
    eng::detail::FrameHooks& hooks = eng::detail::frameHooks();
    hooks.drawCameras = _drawCameras;
    hooks.drawOverlays = _drawOverlays;
    eng::runFrame();
    hooks.drawCameras = hooks.drawOverlays = nullptr;
}

eng::Bitmap GameDriver::drawPicture(const std::string& name, int width, int height,
                                    const std::function<void()>& inspect) {
    const glm::ivec2 before = eng::screenSize();
    eng::setResolution(width, height, false);
    // Buttons fade into their resting look, and the hero into his pose.
    run(0.25f);
    // A toast left from the way here would cover the titles.
    eng::Object& toasts = ui().Toasts().Stack()->object();
    // Hidden for the drawn frame only, so the toasts are active again when `inspect` looks at the
    // screen.
    toasts.setActive(false);
    drawFrame();
    toasts.setActive(true);
    // Read before another frame runs, as the following ones aren't drawn.
    eng::Bitmap picture = eng::screenshot();
    savePicture(picture, name);
    if (inspect) inspect();
    eng::setResolution(before.x, before.y, false);
    // Lays the screens out at the former size again, so that later taps meet the buttons where
    // they were.
    eng::runFrame();
    return picture;
}
