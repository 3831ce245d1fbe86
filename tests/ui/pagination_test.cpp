/*
 * Builds the row of page buttons and reads it back as one line of text, so a test can compare
 * labels, order and usable arrows at once. Pages count from 0 in the code and from 1 on the
 * buttons. A tap reports its page through a callback that stores it in the fixture; the row isn't
 * rebuilt by that.
 */
#include "ui/widgets/pagination.h"

#include "tests/support/ui.h"
#include "ui/widgets/widget_factory.h"

#include <gmock/gmock.h>

namespace {

using namespace lumivex;

class Pagination : public UiTest {
protected:
    /// The row as it reads, an arrow that can't be used in brackets.
    std::string Build(int current, int total, float centerX = 0.5f) {
        // Rows would otherwise pile up in the panel, and both the text and a lookup by name would
        // meet old buttons.
        ClearChildren(panel);
        BuildV508NumberedPagination(
            panel, current, total, 0.1f, 0.2f, [this](int page) { chosen = page; }, centerX);
        std::string row;
        for (const auto& child : panel->children()) {
            const std::string label = child->getInSubtree<eng::Text>()->text();
            row += child->get<eng::Button>()->interactable() ? label + " " : "(" + label + ") ";
        }
        return row;
    }
    void SetUp() override {
        UiTest::SetUp();
        start();
        eng::runFrame();
        panel = CreateFullscreenPanel("Panel", &ui->Root().SafeAreaRect()->object());
    }
    eng::Ref<eng::Object> panel;
    int chosen = -1;
};

TEST_F(Pagination, KeepsTheCurrentPageInTheMiddle) {
    EXPECT_EQ(Build(0, 12), "(◀) 1 2 3 4 5 ▶ ");
    // Page 6 is labelled 7 and has two neighbours on each side. At either end the window of five
    // stops moving, so page 11 of 12 still shows 8 to 12.
    EXPECT_EQ(Build(6, 12), "◀ 5 6 7 8 9 ▶ ");
    EXPECT_EQ(Build(11, 12), "◀ 8 9 10 11 12 (▶) ");
    EXPECT_EQ(Build(0, 0), "(◀) (▶) ");
    EXPECT_EQ(Build(1, 3), "◀ 1 2 3 ▶ ");
    // With three pages the row spans 0.31 to 0.69, centred on the default 0.5.
    EXPECT_NEAR(panel->find("PgPrev")->rectangle()->anchorMin().x, 0.31f, 1e-4f);
    EXPECT_NEAR(panel->find("PgNext")->rectangle()->anchorMax().x, 0.69f, 1e-4f);
}

TEST_F(Pagination, AsksForThePageThatWasTapped) {
    Build(6, 12);
    // The targets are all relative to page 6, which stays current during the taps: 5 before it, 7
    // after it, and the button labelled 9 asks for page 8.
    const std::pair<const char*, int> buttons[] = {{"PgPrev", 5}, {"Pg_9", 8}, {"PgNext", 7}};
    auto& sound = *MobileSoundSynthesizer::Instance();
    for (const auto& [name, page] : buttons) {
        sound.ResetDebugAudioCounters();
        tap(*panel->find(name));
        EXPECT_EQ(chosen, page) << name;
        EXPECT_EQ(sound.DebugLastSfxKey, "ui_click");
    }
    Build(0, 12);
    chosen = -1;
    panel->find("PgPrev")->get<eng::Button>()->click(); // by code, also where it can't be tapped
    EXPECT_EQ(chosen, -1);
}

TEST_F(Pagination, Picture) {
    for (const glm::ivec2& size : {glm::ivec2(1366, 768), glm::ivec2(1600, 720)}) {
        setSize(size.x, size.y);
        Build(3, 12);
        frame("pagination_" + std::to_string(size.x));
    }
}

} // namespace
