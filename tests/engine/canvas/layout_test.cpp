/*
 * Checks the canvas's rectangles, layouts and meshes against numbers worked out by hand. Each test
 * builds a small tree with the fixture's box helper, changes it and reads corners, sizes or
 * vertices back. Rectangles answer at once, while the list, grid and aspect tests call
 * forceLayout() before they look. worldCorners() runs from the lower left over the upper left to
 * the upper right, so rows that hang from the top are checked at index 1.
 */
#include "engine/ui_mesh.h"
#include "tests/engine/canvas/canvas_fixture.h"

#include <gmock/gmock.h>

#include <cmath>

namespace {

using namespace eng;

// The difference must stay below 0.02 on both axes, which forgives float rounding but not an error
// of a whole unit.
MATCHER_P2(Near2, x, y, "") {
    return std::abs(arg.x - static_cast<float>(x)) < 0.02f && std::abs(arg.y - static_cast<float>(y)) < 0.02f;
}

TEST_F(CanvasTest, PlacesRectanglesAtOnceByAnchorsPivotAndOffsets) {
    const auto parent = box("parent", {100, 50}, {200, 100});
    const Ref<Object> object = Object::create("child", &parent->object());
    const Ref<Rectangle> child = object->add<Rectangle>();
    // The first five fields go in, the last two are expected. Fourth case: the anchors span x 150
    // to 250, so the width is 100 + 10 = 110. Pivot (1, 0) puts the right edge at 250 + 5 = 255
    // and the left one at 255 - 110 = 145.
    struct Case {
        glm::vec2 anchorMin, anchorMax, pivot, position, delta, corner, size;
    };
    // Corners count from the lower left of the screen, a pixel a unit.
    for (const Case& c : std::initializer_list<Case>{
             {{0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {0, 0}, {100, 100}, {150, 50}, {100, 100}},
             {{0, 0}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {0, 0}, {100, 50}, {200, 100}},
             {{0, 1}, {0, 1}, {0, 1}, {10, -20}, {30, 40}, {110, 90}, {30, 40}},
             {{0.25f, 0}, {0.75f, 1}, {1, 0}, {5, 0}, {10, -20}, {145, 50}, {110, 80}},
             {{1, 0}, {1.5f, 0.5f}, {0, 0}, {0, 0}, {0, 0}, {300, 50}, {100, 50}}}) {
        child->setAnchors(c.anchorMin, c.anchorMax);
        child->setPivot(c.pivot);
        child->setAnchoredPosition(c.position);
        child->setSizeDelta(c.delta);
        EXPECT_THAT(child->worldCorners()[0], Near2(c.corner.x, c.corner.y));
        EXPECT_THAT(child->size(), Near2(c.size.x, c.size.y));
    }
    // The offsets are insets from the anchored edges: 200 - 10 - 20 = 170 wide, 100 - 5 - 15 = 80
    // high, with the corner at (100 + 10, 50 + 5).
    child->stretch({0, 0}, {1, 1}, {10, 5}, {-20, -15});
    EXPECT_THAT(child->size(), Near2(170, 80));
    EXPECT_THAT(child->worldCorners()[0], Near2(110, 55));
    // The parent grows, and the child's position follows immediately.
    parent->rectangle().setSizeDelta({400, 100});
    EXPECT_THAT(child->size(), Near2(370, 80));
}

// Match 0 takes the ratio of the widths and 1 that of the heights. Halfway, 2732x768 gives the
// root of 2 * 1, about 1.414, and not the mean of 1.5.
TEST_F(CanvasTest, ScalesBetweenWidthAndHeight) {
    canvas->setReference({1366, 768}, 0.5f);
    struct Case {
        int width, height;
        float match, scale;
    };
    for (const Case& c : std::initializer_list<Case>{{1366, 768, 0.5f, 1},
                                                     {2732, 1536, 0.5f, 2},
                                                     {2732, 768, 0, 2},
                                                     {2732, 768, 1, 1},
                                                     {2732, 768, 0.5f, 1.41421f}}) {
        setSize(c.width, c.height);
        canvas->setMatch(c.match);
        EXPECT_NEAR(canvas->scale(), c.scale, 1e-4f);
        EXPECT_THAT(canvas->size(), Near2(c.width / c.scale, c.height / c.scale));
    }
}

TEST_F(CanvasTest, ACameraSeesItsCanvasFillTheView) {
    const Ref<Camera> camera = Object::create("camera")->add<Camera>();
    camera->object().setPosition({300, -20, 4000});
    camera->object().turn({10, 70, 5});
    canvas->setCamera(camera);
    canvas->setPlaneDistance(7);
    const auto corner = box("corner", {600, 300}, {40, 60});
    // Corner 2 is the upper right, at 600 + 40 and 300 + 60.
    EXPECT_THAT(worldToScreen(corner->rectangle().worldCorners()[2], camera), Near2(640, 360));
    EXPECT_TRUE(containsScreenPoint(&corner->rectangle(), {620, 330}));
    EXPECT_FALSE(containsScreenPoint(&corner->rectangle(), {590, 330}));
}

TEST_F(CanvasTest, SliceBordersShrinkWhereTheRectangleIsTooSmall) {
    const Ref<Texture> texture = Texture::create(Bitmap(64, 64));
    // Borders of 24 fit the width of 300 but not the height of 30, and the shrinking must reach
    // both axes.
    const Ref<Sprite> sprite = Sprite::create(texture, {0, 0, 64, 64}, {0.5f, 0.5f}, 100, {24, 24, 24, 24});
    const auto image = box("toast", {0, 0}, {300, 30});
    image->setSprite(sprite);
    image->setKind(Image::Kind::Sliced);
    std::vector<float> xs, ys;
    for (const UiVertex& v : image->mesh()) {
        xs.push_back(v.position.x);
        ys.push_back(v.position.y);
    }
    // 24 + 24 into 30: half each, and no row between them. The corners stay square.
    EXPECT_THAT(xs, testing::Each(testing::AnyOf(0, 15, 285, 300)));
    // Each() alone would pass if a column of vertices were lacking, so all four values must also
    // occur.
    EXPECT_THAT(xs, testing::IsSupersetOf({0, 15, 285, 300}));
    EXPECT_THAT(ys, testing::Each(testing::AnyOf(0, 15, 30)));
}

TEST_F(CanvasTest, AnImageInACollapsedLayoutHasFiniteCorners) {
    const auto image = box("icon", {0, 0}, {-10, 20});
    image->setSprite(Sprite::create(Texture::create(Bitmap(8, 8))));
    // One sum tests both coordinates: it is not finite as soon as either is infinite or not a
    // number.
    for (const UiVertex& v : image->mesh()) EXPECT_TRUE(std::isfinite(v.position.x + v.position.y));
}

TEST_F(CanvasTest, FillingCropsShapeAndTexture) {
    const auto image = box("bar", {0, 0}, {100, 10});
    // Bounds as low x, high x, low y, high y, rounded so that they compare exactly. Without
    // vertices the starting values of 1e9 would come back, so the empty case below asks the mesh
    // itself.
    const auto extent = [&] {
        glm::vec2 low(1e9f), high(-1e9f);
        for (const UiVertex& v : image->mesh()) {
            low = glm::min(low, glm::vec2(v.position));
            high = glm::max(high, glm::vec2(v.position));
        }
        return glm::round(glm::vec4(low.x, high.x, low.y, high.y));
    };
    image->setFill(Image::Fill::FromLeft, 0.25f);
    EXPECT_EQ(extent(), glm::vec4(0, 25, 0, 10));
    image->setFill(Image::Fill::FromRight, 0.25f);
    EXPECT_EQ(extent(), glm::vec4(75, 100, 0, 10));
    image->setFill(Image::Fill::FromTop, 0.5f);
    EXPECT_EQ(extent(), glm::vec4(0, 100, 5, 10));
    // The sweep starts at the top middle: a quarter clockwise covers the upper right, and the
    // other way round the upper left.
    image->setFill(Image::Fill::Clockwise, 0.25f);
    EXPECT_EQ(extent(), glm::vec4(50, 100, 5, 10));
    image->setFill(Image::Fill::CounterClockwise, 0.25f);
    EXPECT_EQ(extent(), glm::vec4(0, 50, 5, 10));
    image->setFillAmount(0);
    EXPECT_TRUE(image->mesh().empty());
}

TEST_F(CanvasTest, ListsStackTheirActiveRowsAndGrowWithThem) {
    const auto list = box("list", {0, 100}, {200, 10});
    // With the pivot at the top left, the top stays at y = 100 while the list grows downwards.
    list->rectangle().setPivot({0, 1});
    auto& layout = *list->object().add<VerticalLayout>();
    layout.spacing = 5;
    // Left, right, top, bottom: rows are 200 - 10 - 20 = 170 wide, and the first starts at 100 - 3
    // = 97.
    layout.margins = {10, 20, 3, 7};
    layout.controlsWidth = layout.expandsWidth = true;
    list->object().add<ContentFitter>();
    const auto a = box("a", {0, 0}, {50, 30}, &list->object());
    const auto hidden = box("hidden", {0, 0}, {50, 500}, &list->object());
    const auto b = box("b", {0, 0}, {50, 1}, &list->object());
    b->object().add<RowHeight>(40.0f);
    hidden->object().setActive(false);
    forceLayout();
    EXPECT_THAT(list->rectangle().size(), Near2(200, 3 + 30 + 5 + 40 + 7));
    EXPECT_THAT(a->rectangle().size(), Near2(170, 30));
    EXPECT_THAT(a->rectangle().worldCorners()[1], Near2(10, 97));
    // 97 - 30 - 5 = 62, so the inactive row takes neither height nor spacing.
    EXPECT_THAT(b->rectangle().worldCorners()[1], Near2(10, 62));
    destroy(&a->object());
    forceLayout();
    EXPECT_THAT(b->rectangle().worldCorners()[1], Near2(10, 97));
}

TEST_F(CanvasTest, GridsAreCentredWithTheLastRowLeftAligned) {
    const auto grid = box("grid", {0, 0}, {300, 200});
    auto& layout = *grid->object().add<GridLayout>();
    layout.columns = 3;
    layout.cellSize = {60, 40};
    layout.spacing = {10, 4};
    std::vector<Ref<Image>> cells;
    for (int i = 0; i < 4; ++i) cells.push_back(box("cell", {}, {1, 1}, &grid->object()));
    forceLayout();
    // Three cells and two gaps take 3 * 60 + 2 * 10 = 200 of 300, which leaves 50 on each side.
    // The second row starts at 200 - 40 - 4 = 156.
    EXPECT_THAT(cells[0]->rectangle().worldCorners()[1], Near2(50, 200));
    EXPECT_THAT(cells[2]->rectangle().worldCorners()[1], Near2(190, 200));
    EXPECT_THAT(cells[3]->rectangle().worldCorners()[1], Near2(50, 156));
    EXPECT_NEAR(layout.preferredHeight(), 84, 0.01f);
    for (int i = 0; i < 3; ++i) destroy(&cells[static_cast<std::size_t>(i)]->object());
    forceLayout();
    // A lone cell is centred by itself, (300 - 60) / 2 = 120: the width counts the cells there
    // are, not the columns allowed.
    EXPECT_THAT(cells[3]->rectangle().worldCorners()[1], Near2(120, 200));
}

TEST_F(CanvasTest, AspectFittersFitAndCover) {
    const auto room = box("room", {0, 0}, {400, 100});
    const auto picture = box("picture", {}, {1, 1}, &room->object());
    auto& fitter = *picture->object().add<AspectFitter>(AspectFitter::Mode::FitInParent, 2.0f);
    forceLayout();
    EXPECT_THAT(picture->rectangle().size(), Near2(200, 100));
    EXPECT_THAT(picture->rectangle().worldCorners()[0], Near2(100, 0));
    fitter.mode = AspectFitter::Mode::CoverParent;
    forceLayout();
    // Covering takes the full width, and the picture, now 200 high, sticks out of the room by 50
    // above and below.
    EXPECT_THAT(picture->rectangle().size(), Near2(400, 200));
    EXPECT_THAT(picture->rectangle().worldCorners()[0], Near2(0, -50));
}

TEST_F(CanvasTest, MovingScalingAndFadingRebuildNothing) {
    const auto image = box("image", {10, 10}, {50, 50});
    const auto text = Object::create("text", &image->object())->add<Text>("Xin chào");
    runFrame();
    // Read after a first frame, so that the new meshes are already in the number.
    const int built = canvas::meshesBuilt();
    image->rectangle().setAnchoredPosition({60, 20});
    image->object().setLocalScale(1.4f);
    image->setAlpha(0.3f);
    image->setTint({0.5f, 1, 1, 1});
    text->setText("Xin chào");
    image->object().add<CanvasGroup>()->alpha = 0.4f;
    runFrame();
    EXPECT_EQ(canvas::meshesBuilt(), built);
    text->setText("Tạm biệt");
    runFrame();
    EXPECT_EQ(canvas::meshesBuilt(), built + 1);
}

TEST_F(CanvasTest, OutlinesLieUnderTheirText) {
    const auto text = Object::create("text", &canvas->object())->add<Text>("Áo", 20);
    EXPECT_EQ(text->mesh().size(), 12u);
    const Ref<Outline> outline = text->object().add<Outline>(Color{1, 0, 0, 0.5f}, glm::vec2(2, -2));
    const auto mesh = text->mesh();
    // Two letters of 6 vertices make 12, and the outline adds four copies: 5 * 12 = 60. The copies
    // come first and so are drawn beneath the text.
    ASSERT_EQ(mesh.size(), 60u);
    EXPECT_EQ(mesh.front().color, (Pixel{255, 0, 0, 128}));
    EXPECT_EQ(mesh.back().color, (Pixel{255, 255, 255, 255}));
    outline->setEnabled(false);
    EXPECT_EQ(text->mesh().size(), 12u);
}

} // namespace
