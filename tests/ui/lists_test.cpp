/*
 * Measures the layout helpers for lists, grids, rails, cover images and map previews, and feeds
 * touches to a drag handle. The fixture starts the interface and makes one fullscreen panel, and
 * the tests put boxes of known size on it so that expected sizes can be worked out by hand. Sizes
 * that depend on layout are read after a forced layout or a frame. The last test puts lists, grids
 * and art on one sheet at two screen sizes.
 */
#include "ui/widgets/lists.h"

#include "engine/display.h"
#include "engine/ui_layout.h"
#include "tests/support/ui.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/aspect_cover_fitter.h"
#include "ui/widgets/grid_auto_sizer.h"
#include "ui/widgets/hud_drag_handle.h"
#include "ui/widgets/widget_factory.h"

#include <fmt/format.h>

#include <cmath>

namespace {

using namespace lumivex;

class Lists : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        start();
        panel = CreateFullscreenPanel("Panel", &ui->Root().SafeAreaRect()->object());
    }
    /// An object of that size in canvas units.
    eng::Ref<eng::Object> Box(float width, float height) const {
        const auto box = CreateFullscreenPanel("Box", panel);
        // Both anchors meet in the centre, so the size delta set next is the size itself and
        // doesn't depend on the panel.
        box->rectangle()->setAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        box->rectangle()->setSizeDelta({width, height});
        return box;
    }
    eng::Ref<eng::Object> panel;
};

TEST_F(Lists, RowsFillTheWidthAndScroll) {
    const auto list = CreateScrollVertical(Box(400, 300), {0, 0, 1, 1}, 5);
    for (int i = 0; i < 10; ++i)
        CreateImage("Row", list, {0.3f, 0.4f, 0.6f, 1})->rectangle().setSizeDelta({0, 50});
    eng::forceLayout();
    // Ten rows of 50, nine gaps of 5 and 18 of padding make 563, more than the 300 of the view, so
    // there is something to scroll. The rows' own width of 0 is replaced by 400 less 12.
    EXPECT_EQ(list->rectangle()->size(), glm::vec2(400, 6 + 10 * 50 + 9 * 5 + 12));
    EXPECT_EQ(list->child(0)->rectangle()->size(), glm::vec2(388, 50));
    const auto scroll = list->getInParents<eng::ScrollView>();
    EXPECT_EQ(scroll->content(), list->rectangle());
    // Position 1 is the top of the list and 0 its end; going to 0 moves the first row upwards.
    EXPECT_EQ(scroll->position(), 1);
    const float top = list->child(0)->position().y;
    scroll->setPosition(0);
    eng::forceLayout();
    EXPECT_GT(list->child(0)->position().y, top);
}

TEST_F(Lists, CellsFollowTheWidth) {
    // The cell width comes from the view and not from the 150 passed in: 400 - 12 padding - 12 gap
    // - 2 spare leaves 374, or 187 for each of two columns. At a width of 100 the same sum gives
    // 37, and the lower limit of 64 applies. Four columns in 800 have three gaps, and 187.5 is
    // rounded down to 187.
    const struct {
        float width;
        int columns;
        float cell;
    } cases[] = {{400, 2, 187}, {100, 2, 64}, {800, 4, std::floor((800 - 12 - 36 - 2) / 4.0f)}};
    for (const auto& c : cases) {
        const auto grid = CreateScrollGrid(Box(c.width, 300), {0, 0, 1, 1}, c.columns, {150, 90}, {12, 12});
        const auto layout = grid->get<eng::GridLayout>();
        EXPECT_EQ(layout->cellSize, glm::vec2(c.cell, 90)) << c.width;
        // It follows its view by itself.
        grid->parent()->parent()->rectangle()->setSizeDelta({600, 300});
        eng::runFrame();
        const auto columns = static_cast<float>(c.columns);
        // At 600 two columns get 574 / 2 = 287 and four get 550 / 4, rounded down to 137. The
        // narrow case leaves its limit of 64 too, so the width is worked out anew and not scaled.
        EXPECT_EQ(layout->cellSize.x, std::floor((600 - 12 - 12 * (columns - 1) - 2) / columns));
    }
    // Without any size to go by, a panel's usual width counts.
    const auto loose = eng::Object::create("loose");
    // The width of 400 is taken whole, although the anchors span half the parent: (400 - 26) / 2 =
    // 187.
    EXPECT_EQ(
        CreateScrollGrid(loose, {0, 0, 0.5f, 1}, 2, {150, 90}, {12, 12})->get<eng::GridLayout>()->cellSize.x,
        std::floor((400 - 26) / 2.0f));
}

TEST(Rails, LastItemEndsAtTheEnd) {
    float x0 = 0, x1 = 0;
    for (int i = 0; i < 3; ++i) {
        GetSymmetricalRailAnchors(i, 3, 0.1f, 0.9f, 0.02f, x0, x1);
        // Two gaps of 0.02 come off the span of 0.8, and the remaining 0.76 is shared by three
        // items. Each item therefore starts 0.76 / 3 + 0.02 after the one before it.
        EXPECT_NEAR(x0, 0.1f + static_cast<float>(i) * (0.76f / 3 + 0.02f), 1e-5f);
        EXPECT_NEAR(x1 - x0, 0.76f / 3, 1e-5f);
    }
    // Compared exactly, unlike the others: the last item has to end on the given edge without
    // rounding error from the sums.
    EXPECT_EQ(x1, 0.9f);
    // A count of zero still gives a usable end and no division by zero.
    GetSymmetricalRailAnchors(0, 0, 0.1f, 0.9f, 0.02f, x0, x1);
    EXPECT_EQ(x1, 0.9f);
}

TEST_F(Lists, ImagesCoverTheirArea) {
    const SpriteRef art = LoadV508UiSprite("ui_v513_loading_scenic_bg"); // 1366 x 768
    ASSERT_TRUE(art);
    const float aspect = 1366 / 768.0f;
    // The shown part of the texture keeps the art's shape of about 1.779. A square area shows the
    // full height and 1 / 1.779 = 0.562 of the width; an area of 4 : 1 shows the full width and
    // 1.779 / 4 = 0.445 of the height. At 40 : 1 that would be 0.044, but no less than 0.08 is
    // shown. An expected aspect of -1 means that none is given.
    const struct {
        float width, height, expected;
        glm::vec2 shown;
    } cases[] = {
        {200, 200, -1, {1 / aspect, 1}}, {400, 100, -1, {1, aspect / 4}},
        {400, 10, -1, {1, 0.08f}},       {50, 20, 1.5f, {1.5f / aspect, 1}}, // not laid out yet
        {178, 100, -1, {1, 1}},
    };
    for (const auto& c : cases) {
        const auto image = CreateAspectCoverRawImage("Art", Box(c.width, c.height), art, kWhite, c.expected);
        const eng::Rect shown = image->textureRect();
        EXPECT_NEAR(shown.width, c.shown.x, 0.002f) << c.width;
        EXPECT_NEAR(shown.height, c.shown.y, 0.002f) << c.width;
        EXPECT_NEAR(shown.center().x, 0.5f, 1e-4f);
        EXPECT_FALSE(image->touchTarget());
        // A change of size is seen within the frame.
        image->object().parent()->rectangle()->setSizeDelta({300, 300});
        eng::runFrame();
        // Once the area is large enough its real shape counts, also in the case that began with an
        // expected aspect of 1.5: the result is 0.562 and not 0.843.
        EXPECT_NEAR(image->textureRect().width, 1 / aspect, 0.002f);
    }
    EXPECT_FALSE(CreateAspectCoverRawImage("Art", panel, nullptr));
}

TEST_F(Lists, SmallMapPreviewsLoseTheirCaption) {
    // Trimming has to be asked for and also depends on the picture's size: 400 x 200 loses its
    // lowest 0.245, while 400 x 320 and 200 x 200 stay whole.
    const struct {
        int width, height;
        bool trim;
        float foot;
    } cases[] = {{400, 200, true, 0.245f}, {400, 200, false, 0}, {400, 320, true, 0}, {200, 200, true, 0}};
    for (const auto& c : cases) {
        const auto texture = eng::Texture::create(eng::Bitmap(c.width, c.height, {200, 100, 50, 255}));
        const auto area = CreateV511CleanUncoveredMapArt("Map", panel, eng::Sprite::create(texture),
                                                         {0.1f, 0.1f, 0.5f, 0.6f}, c.trim);
        const auto fitter = area->child(0)->get<AspectCoverRawImageFitter>();
        EXPECT_NEAR(fitter->BaseUv.y, c.foot, 1e-4f) << c.width << c.height;
        // The upper edge stays at 1, so a trimmed picture keeps 0.755 of its height.
        EXPECT_NEAR(fitter->BaseUv.top(), 1, 1e-4f);
    }
    // Without a sprite the area itself is still made, just with nothing in it.
    EXPECT_EQ(CreateV511CleanUncoveredMapArt("Map", panel, nullptr, {0, 0, 1, 1}, true)->childCount(), 0);
}

TEST_F(Lists, HandleReportsCanvasUnits) {
    setSize(1366, 768);
    const auto control = CreateImage("Control", Box(200, 200), {1, 1, 1, 1});
    const auto handle = control->object().add<HudDragHandleWidget>();
    const eng::Ref<eng::Canvas> canvas = ui->Root().Canvas();
    handle->RootCanvas = canvas;
    int selected = 0;
    glm::vec2 moved(0);
    handle->OnSelect = [&] { ++selected; };
    handle->OnDraggedDelta = [&](const glm::vec2& delta) { moved += delta; };
    const glm::vec2 middle = glm::vec2(eng::screenSize()) * 0.5f;
    eng::feed::touch(0, eng::TouchPhase::Began, middle);
    // Each touch phase gets a frame of its own, so press, move and release are seen one after the
    // other.
    eng::runFrame();
    eng::feed::touch(0, eng::TouchPhase::Moved, middle + glm::vec2(60, -20));
    eng::runFrame();
    eng::feed::touch(0, eng::TouchPhase::Ended, middle + glm::vec2(60, -20));
    eng::runFrame();
    EXPECT_EQ(selected, 1);
    // The finger moves in screen pixels and the handle reports canvas units, hence the division by
    // the canvas scale. The deltas are summed, so it doesn't matter over how many calls the drag
    // is spread.
    EXPECT_NEAR(moved.x, 60 / canvas->scale(), 0.01f);
    EXPECT_NEAR(moved.y, -20 / canvas->scale(), 0.01f);
}

TEST_F(Lists, Sheet) {
    for (const glm::ivec2& size : {glm::ivec2(1366, 768), glm::ivec2(1600, 720)}) {
        setSize(size.x, size.y);
        // The panel is used for both sizes, and without this the second sheet would lie on top of
        // the first.
        ClearChildren(panel);
        const auto list = CreateScrollVertical(panel, {0.03f, 0.3f, 0.3f, 0.95f}, 8);
        for (int i = 0; i < 9; ++i) {
            const auto row = CreateImage("Row", list, {0.16f, 0.2f, 0.28f, 0.95f});
            row->rectangle().setSizeDelta({0, 64});
            const auto label = CreateText("Txt", &row->object(), "Hàng số " + std::to_string(i + 1), 18,
                                          eng::FontStyle::Bold, {1, 1, 1, 1}, eng::Align::MiddleCenter);
            StretchFill(&label->rectangle());
        }
        const auto grid = CreateScrollGrid(panel, {0.33f, 0.3f, 0.97f, 0.95f}, 5, {150, 150}, {12, 12});
        for (int i = 0; i < 14; ++i) {
            eng::Ref<eng::Image> icon;
            CreateAuthenticRarityIconWell("Well", grid, i % 6, {0, 0, 1, 1}, icon);
            icon->setSprite(GetNeutralWhiteRoundedSwatchSprite());
            icon->setColor({0.2f + 0.05f * static_cast<float>(i), 0.6f, 0.9f, 1});
        }
        const SpriteRef art = LoadV508UiSprite("ui_v513_loading_scenic_bg");
        // The same art goes into a wide and a narrow area, which shows the crop in both
        // directions.
        CreateV511CleanUncoveredMapArt("Wide", panel, art, {0.03f, 0.04f, 0.5f, 0.26f}, false);
        CreateV511CleanUncoveredMapArt("Narrow", panel, art, {0.52f, 0.04f, 0.6f, 0.26f}, false);
        eng::runFrame();
        frame(fmt::format("lists_{}", size.x));
    }
}

} // namespace
