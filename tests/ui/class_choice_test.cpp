/*
 * Checks where character select lands for different sets of created characters. The enter helper
 * writes the created flags into the game systems and shows the screen, so those systems must exist
 * before it is called. The choice object lives on between calls, and each step starts from the
 * selection left by the last.
 */
#include "ui/screens/class_choice.h"

#include "engine/store.h"
#include "progression/game_systems.h"
#include "tests/support/ui.h"
#include "ui/features.h"

namespace {

using namespace lumivex;

struct Choice : UiTest {
    /// Enters the character select screen with characters of these classes.
    ClassChoice& enter(const std::vector<int>& created) {
        auto* systems = LumivexGameSystems::Instance();
        for (int occ = 0; occ < 4; ++occ)
            systems->SavedClassSlots[occ].Created = std::ranges::count(created, occ) > 0;
        ShowScreen(ScreenState::CharSelect);
        return ui->Features().Choice;
    }
};

TEST_F(Choice, TakesTheClassThatWasPlayedElseOneThatExists) {
    start();
    EXPECT_TRUE((ShowScreen(ScreenState::CharSelect), ui->Features().Choice.IsCreatingNewCharSlot));
    eng::Preferences own("");
    eng::replacePreferences(&own);
    const auto systems = eng::Object::create("systems")->add<LumivexGameSystems>();
    EXPECT_TRUE(enter({}).IsCreatingNewCharSlot);
    ClassChoice& choice = ui->Features().Choice;
    choice.CharUnarmedPreviewPose = choice.CharFaceZoom = true;
    choice.CharSelectOcc = 3;
    EXPECT_EQ(enter({3, 1}).CharSelectOcc, 3);
    EXPECT_FALSE(choice.IsCreatingNewCharSlot || choice.CharUnarmedPreviewPose || choice.CharFaceZoom);
    // Class 3 was selected but no longer exists, so the choice falls to 1.
    EXPECT_EQ(enter({1, 2}).CharSelectOcc, 1);
    // From here the hook names class 2, which wins over the selected 1 as long as 2 exists.
    choice.SelectedOccupation = [] { return 2; };
    EXPECT_EQ(enter({1, 2}).CharSelectOcc, 2);
    EXPECT_EQ(enter({1}).CharSelectOcc, 1);
    eng::clearScene();
    // The preferences are a local of this test, so the pointer to them is withdrawn before they go
    // out of scope.
    eng::replacePreferences(nullptr);
}

} // namespace
