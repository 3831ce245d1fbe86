/*
 * Switches the Christmas look on and off and follows its traces through the login header, crest,
 * backdrop, stored preference and snow overlay. The fixture holds preferences in memory, which a
 * test fills before start() because the look is read from there. Snow is tested by comparing flake
 * positions before and after a frame or a direct step.
 */
#include "ui/shell/seasonal_theme.h"

#include "tests/support/preferences_in_memory.h"
#include "tests/support/ui.h"
#include "ui/backdrop/dynamic_backdrop.h"
#include "ui/shell/screen_switch.h"
#include "ui/widgets/widget_factory.h"

namespace {

using namespace lumivex;

class Season : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        theme = &ui->Season();
    }
    // Looks at the whole chain of parents, so an overlay hidden by something above it doesn't
    // count as snowing.
    bool Snows() const { return found("ChristmasSnowOverlay")->activeInHierarchy(); }
    glm::vec2 Flake(int k) const {
        return found("Flake_" + std::to_string(k))->rectangle()->anchoredPosition();
    }

    PreferencesInMemory preferences;
    SeasonalTheme* theme = nullptr;
};

TEST_F(Season, StaysAsItWasLeft) {
    preferences->setInt("lx_cfg_christmas_theme", 0);
    start();
    EXPECT_EQ(theme->LoginHdrStripTxt->text(), "ĐĂNG NHẬP LUMIVEX");
    EXPECT_NEAR(theme->LoginHdrStripImg->color().r, 0.392f, 1e-4f);
    EXPECT_FALSE(theme->LoginChristmasCrestGo->active() || Snows());
    EXPECT_FALSE(ChibiDynamicBackdropController::Instance()->IsChristmasThemeActive());
    EXPECT_EQ(ui->Root().LoginScenicArt()->sprite()->texture()->name(), "ui_v532_login_backdrop");
    setSize(1366, 768);
    frame("login_season_off");

    theme->ApplyChristmasThemeState(true);
    EXPECT_EQ(theme->LoginHdrStripTxt->text(), "ĐĂNG NHẬP LUMIVEX • MÙA GIÁNG SINH");
    EXPECT_TRUE(theme->LoginChristmasCrestGo->active() && Snows());
    EXPECT_TRUE(ChibiDynamicBackdropController::Instance()->IsChristmasThemeActive());
    EXPECT_EQ(ui->Root().LoginScenicArt()->sprite()->texture()->name(), "ui_v540_login_christmas");
    // Applying the state also stores it, replacing the 0 written at the beginning.
    EXPECT_EQ(preferences->getInt("lx_cfg_christmas_theme"), 1);
    run(1);
    frame("login_season_on");
    setSize(1600, 720);
    frame("login_season_on_wide");
}

TEST_F(Season, SnowsOnLoginAndLobbyOnly) {
    start();
    // The flakes start on a fixed pattern: the expected values fit steps of 97 and 73, wrapped at
    // 1320 and 760 and shifted by -660 and -380. For flake 27, 27 * 97 = 2619 leaves 1299, so x is
    // 639.
    EXPECT_EQ(Flake(0), glm::vec2(-660, -380));
    EXPECT_EQ(Flake(1), glm::vec2(-563, -307));
    EXPECT_EQ(Flake(27), glm::vec2(639, 71));
    const std::pair<ScreenState, bool> screens[] = {{ScreenState::CharSelect, false},
                                                    {ScreenState::Lobby, true},
                                                    {ScreenState::Battle, false},
                                                    {ScreenState::Login, true}};
    for (const auto& [screen, snows] : screens) {
        ui->Screens().ShowScreen(screen);
        EXPECT_EQ(Snows(), snows) << static_cast<int>(screen);
        const glm::vec2 before = Flake(27);
        eng::runFrame();
        // On a screen without snow the flake must not fall either, so hiding the overlay also
        // halts its steps.
        EXPECT_EQ(Flake(27).y < before.y, snows) << static_cast<int>(screen);
    }
    const glm::vec2 before = Flake(27);
    theme->StepUiChristmasSnowfall(1); // a hitch counts as 0.08 seconds
    // Flake 27 falls 44 units a second, so the full second passed in moves it by 3.52 and not by
    // 44.
    EXPECT_NEAR(before.y - Flake(27).y, 0.08f * 44, 0.01f);
    EXPECT_LT(std::abs(Flake(27).x - before.x), 0.08f * 16);

    // Just beyond the right edge and at the lower one. The next step takes it past both, and it
    // comes back at the left and at the top.
    found("Flake_3")->rectangle()->setAnchoredPosition({711, -410});
    theme->StepUiChristmasSnowfall(0.02f);
    EXPECT_EQ(Flake(3), glm::vec2(-710, 410));
}

} // namespace
