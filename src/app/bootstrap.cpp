/*
 * Creates the root object once and brings the game up through lists of start steps. The managers
 * run first, in wake; then the content source decides whether the interface starts at once or in a
 * callback after a download. From then on a timer and the focus and pause events put the display
 * settings back.
 */
#include "app/bootstrap.h"

#include "app/start_order.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/log.h"
#include "settings/player_settings.h"
#include "updates/packs/resource_streamer.h"
#include "updates/patches/patch_updater.h"

namespace lumivex {

namespace {

/// Other programs and the system change these without notifying us.
constexpr float kSecondsBetweenChecks = 3;

void Run(std::span<const StartStep> steps, eng::Object& root) {
    for (const StartStep& step : steps) {
        eng::logInfo("[Boot] {}", step.Name);
        step.Start(root);
    }
}

} // namespace

void AutoCreateOnBoot(ContentSource source) {
    eng::display().sleepNever = true;
    // A second call still keeps the display awake but adds no second root.
    if (eng::findComponent<LumivexBootstrap>(true)) return;
    eng::Object::create("LumivexRoot")->add<LumivexBootstrap>(source);
}

void LumivexBootstrap::wake() {
    eng::Display& display = eng::display();
    display.runInBackground = true;
    EnforceKeepScreenAwake();
    display.mouseFromTouches = false;
    display.multiTouch = true;
    LumivexSettings::Instance().ApplyAll();

    // The next call dereferences the updater, streamer and content store, which these steps
    // create.
    Run(ManagerSteps(), object());
    StartWhenContentIsReady();
}

void LumivexBootstrap::StartWhenContentIsReady() {
    LumivexPatchUpdater& updater = *LumivexPatchUpdater::Instance();
    // The callback can run much later, so it tests its reference to the root before using it.
    const auto onReady = [root = eng::Ref<eng::Object>(&object())] {
        if (root) Run(AfterDownloadSteps(), *root);
    };
    if (_source == ContentSource::StreamedPacks) {
        // This is set before the stream begins, so the mode is in place when the first pack
        // arrives.
        updater.InMemoryMode = true;
        WebGlResourceStreamer::Instance()->BeginWebBootStream(onReady);
    } else if (LumivexDataManager::Instance()->Archives().HasBasePdesAvailable()) {
        // The archives are already here, so these steps need no callback. This list also starts
        // the patch check.
        Run(InterfaceSteps(), object());
    } else {
        eng::logWarning("[Boot] The game's archives are missing: they have to be downloaded first");
        updater.BeginRequiredBaseDownload(onReady);
    }
}

void LumivexBootstrap::update() {
    // Unscaled time keeps the checks going when game time is slowed or stopped. The timer starts
    // at 0, so the first update checks at once.
    _screenWakeGuardTimer -= eng::unscaledDeltaTime();
    if (_screenWakeGuardTimer > 0) return;
    _screenWakeGuardTimer = kSecondsBetweenChecks;
    EnforceKeepScreenAwake();
}

void LumivexBootstrap::EnforceKeepScreenAwake() {
    eng::Display& display = eng::display();
    display.sleepNever = true;
    display.verticalSync = 0;
    // The setting is read anew at each check, so a changed frame rate is taken up within about
    // three seconds.
    display.targetFrameRate = LumivexSettings::Instance().TargetFps;
}

void LumivexBootstrap::focusChanged(bool gained) {
    if (gained) EnforceKeepScreenAwake();
}
void LumivexBootstrap::pauseChanged(bool paused) {
    if (!paused) EnforceKeepScreenAwake();
}

} // namespace lumivex
