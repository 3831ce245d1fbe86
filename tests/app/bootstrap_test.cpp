/*
 * Calls AutoCreateOnBoot directly and checks what it leaves in the scene, the log and the display
 * settings. Two tests write the sample package and refresh the resources before they boot; the
 * other boots without them to get the message about missing archives.
 */
#include "app/bootstrap.h"

#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/log.h"
#include "settings/player_settings.h"
#include "tests/support/game_folders.h"
#include "tests/support/preferences_in_memory.h"
#include "tools/sample_content/package.h"

#include <gtest/gtest.h>

using namespace lumivex;

namespace {

class Bootstrap : public testing::Test {
protected:
    // Runs before the members are destroyed, so the scene goes while the folders and preferences
    // still exist. Zero undoes the 0.5 that the last test sets.
    ~Bootstrap() override {
        eng::clearScene();
        eng::clocks::fixFrameTime(0);
    }
    GameFolders folders;
    PreferencesInMemory stored;
    eng::LogCapture log;
};

TEST_F(Bootstrap, StartsTheGameOnce) {
    sample::Package().Write(eng::files::packageFolder());
    eng::resources::refresh();
    AutoCreateOnBoot();
    AutoCreateOnBoot();
    EXPECT_EQ(eng::findComponents<LumivexBootstrap>(true).size(), 1u);
    EXPECT_TRUE(LumivexDataManager::Instance());
    EXPECT_TRUE(eng::findObject("LumivexRoot"));
    EXPECT_TRUE(log.contains("[Boot] LumivexDataManager"));
    EXPECT_FALSE(log.contains("missing"));
}

TEST_F(Bootstrap, SaysWhenTheArchivesAreMissing) {
    AutoCreateOnBoot();
    EXPECT_TRUE(log.contains("[Boot] The game's archives are missing"));
}

TEST_F(Bootstrap, KeepsTheFrameRateAndTheDisplayAwake) {
    sample::Package().Write(eng::files::packageFolder());
    eng::resources::refresh();
    AutoCreateOnBoot();
    eng::clocks::fixFrameTime(0.5f);
    const auto disturb = [] {
        eng::display().sleepNever = false;
        eng::display().verticalSync = 1;
        eng::display().targetFrameRate = 24;
    };
    eng::runFrame();
    // At 0.5 s a frame, 24 still stands after 1.5 s and is replaced by 3 s: the settings are put
    // back at intervals, not on each frame.
    disturb();
    for (int i = 0; i < 3; ++i) eng::runFrame();
    EXPECT_EQ(eng::display().targetFrameRate, 24);
    for (int i = 0; i < 3; ++i) eng::runFrame();
    EXPECT_EQ(eng::display().targetFrameRate, LumivexSettings::Instance().TargetFps);
    EXPECT_EQ(eng::display().verticalSync, 0);
    EXPECT_TRUE(eng::display().sleepNever);
}

} // namespace
