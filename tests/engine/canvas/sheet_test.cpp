/*
 * Renders canvases into bitmaps and looks at the pixels. Sheet draws one large picture: build()
 * lays out three columns and hands each to texts(), widgets() or masks(), which place things by
 * their lower left corner, mostly with text() and panel(). That picture is taken at three aspects
 * and compared between two ways of drawing. The tests on the plain fixture further down check
 * single pixels of small scenes for order, clipping, fading and blending.
 */
#include "engine/canvas/render_data.h"
#include "engine/text.h"
#include "engine/ui_mesh.h"
#include "tests/engine/canvas/canvas_fixture.h"

#include <gmock/gmock.h>

#include <cmath>
#include <tuple>

namespace {

using namespace eng;

/// White, with corners of that radius and a soft edge.
Ref<Sprite> rounded(int size, float radius, float border) {
    Bitmap picture(size, size);
    const float half = static_cast<float>(size) / 2;
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            // p is the pixel's centre, folded into one quadrant and measured from the centre of
            // the corner's arc; the distance is negative inside the shape. With size 32 and radius
            // 12, pixel (0, 16) has p = (11.5, -3.5), distance -0.5 and full alpha. Pixel (0, 0)
            // has p = (11.5, 11.5), distance 4.3 and none.
            const glm::vec2 p = glm::abs(glm::vec2(x, y) + glm::vec2(0.5f - half)) - glm::vec2(half - radius);
            const float distance =
                glm::length(glm::max(p, glm::vec2(0))) + std::min(std::max(p.x, p.y), 0.0f) - radius;
            picture.at(x, y) = {255, 255, 255, static_cast<std::uint8_t>(clamp01(0.5f - distance) * 255)};
        }
    }
    const Ref<Texture> texture = Texture::create(picture);
    const auto all = static_cast<float>(size);
    return Sprite::create(texture, {0, 0, all, all}, {0.5f, 0.5f}, 100, {border, border, border, border});
}

struct Sheet : CanvasTest {
    // The card's border of 14 is wider than its radius of 12, so slicing does not stretch the
    // round corners. The other's radius is half its size, which makes it a full circle.
    Ref<Sprite> card = rounded(32, 12, 14), disc = rounded(64, 32, 0);
    Ref<Font> display, plain;

    void SetUp() override {
        CanvasTest::SetUp();
        display = resourceFont("Fonts/LumivexDisplayVN");
        plain = resourceFont("Fonts/LumivexVN");
    }

    // The corner counts from the lower left of the parent, or of the canvas if there is none. A
    // null font is passed on as it is.
    Ref<Text> text(std::string_view words, int size, const glm::vec2& corner, const glm::vec2& room,
                   Object* parent = nullptr, Font* font = nullptr) {
        const Ref<Text> made =
            Object::create("Text", parent ? parent : &canvas->object())->add<Text>(words, size, font);
        made->rectangle().setAnchors({0, 0}, {0, 0});
        made->rectangle().setPivot({0, 0});
        made->rectangle().setAnchoredPosition(corner);
        made->rectangle().setSizeDelta(room);
        return made;
    }
    Ref<Image> panel(const glm::vec2& corner, const glm::vec2& size, const Color& color,
                     Object* parent = nullptr) {
        const Ref<Image> made = box("Panel", corner, size, parent, color);
        made->setSprite(card);
        made->setKind(Image::Kind::Sliced);
        return made;
    }
    void build();
    void texts(Object* parent);
    void widgets(Object* parent);
    void masks(Object* parent);
};

void Sheet::texts(Object* parent) {
    float y = 400;
    for (const int size : {20, 18, 16, 14, 12, 10}) {
        // Each line moves down by 1.6 times its size but is only 1.4 times as high, so neighbours
        // stay apart: the first sits at 400 - 32 = 368 and reaches up to 396.
        y -= static_cast<float>(size) * 1.6f;
        text("Đội Xanh chiến thắng! Ữ Ẫ Ằ ỵ 0123456789", size, {16, y},
             {440, static_cast<float>(size) * 1.4f}, parent, size > 14 ? display : plain);
    }
    // Mixes colour, bold and size tags with a name in angle brackets that is no such tag, in a box
    // too narrow for one line.
    const auto wrapped =
        text("Người chơi <Đội Xanh> vừa nhặt được <color=#FFD24A>Rương Vàng</color> và <b>hồi đầy máu</b>, "
             "còn <size=20>15</size> giây nữa trận đấu kết thúc.",
             14, {16, 150}, {210, 100}, parent);
    wrapped->setAlign(Align::MiddleLeft);
    const auto fitted = text("Chữ tự co cho vừa khung này", 40, {240, 170}, {200, 60}, parent, display);
    fitted->setBestFit(10, 40);
    fitted->setAlign(Align::MiddleCenter);
    // Several of these lie above U+FFFF and take four bytes in UTF-8, so long sequences are
    // decoded too.
    text("★✓✕▶◀▲▼●○◆⚡→←⇄☑☐∞⚑↺⊕⬆☁🔄📩🔴🟢📢🔒🔍🧍"
         "🎲",
         14, {16, 116}, {460, 24}, parent);
    const auto outlined = text("Viền chữ nghiêng", 24, {16, 70}, {220, 36}, parent, display);
    outlined->setStyle(FontStyle::Italic);
    outlined->object().add<Outline>(Color{0.1f, 0.05f, 0.3f, 0.9f}, glm::vec2(1.5f, -1.5f));
    text("Đậm thêm", 24, {240, 70}, {220, 36}, parent, plain)->setStyle(FontStyle::Bold);
    const std::array<const char*, 3> sides{"Trái", "Giữa", "Phải"};
    for (int i = 0; i < 3; ++i) {
        const glm::vec2 at(16 + 148 * static_cast<float>(i), 16);
        panel(at, {140, 44}, {1, 1, 1, 0.12f}, parent);
        // i * 4 yields 0, 4 and 8, so the picture depends on the numbers behind Align and may
        // change if that enum is reordered.
        text(sides[static_cast<std::size_t>(i)], 16, at, {140, 44}, parent)
            ->setAlign(static_cast<Align>(i * 4));
    }
}

void Sheet::widgets(Object* parent) {
    const std::array<std::pair<const char*, Color>, 3> faces{{{"Vào trận", {0.26f, 0.68f, 0.34f}},
                                                              {"Cửa hàng", {0.98f, 0.7f, 0.2f}},
                                                              {"Thoát", {0.86f, 0.24f, 0.18f}}}};
    for (std::size_t i = 0; i < faces.size(); ++i) {
        const glm::vec2 at(16 + 138 * static_cast<float>(i), 340);
        const auto face = panel(at, {128, 44}, faces[i].second, parent);
        face->object().add<Button>()->setInteractable(i != 2);
        const auto label = text(faces[i].first, 18, {0, 0}, {128, 44}, &face->object(), display);
        label->setAlign(Align::MiddleCenter);
    }
    const auto track = panel({16, 300}, {260, 14}, {0, 0, 0, 0.5f}, parent);
    // The width of 0 is left to the slider. The knob is centred on the left end of the track: -13
    // + 26 / 2 = 0 and -6 + 26 / 2 = 7, half of 14.
    const auto fill = panel({0, 0}, {0, 14}, {0.4f, 0.8f, 1}, &track->object());
    const auto knob = box("knob", {-13, -6}, {26, 26}, &track->object());
    knob->setSprite(disc);
    const Ref<Slider> slider = track->object().add<Slider>();
    slider->setParts(&fill->rectangle(), &knob->rectangle());
    slider->setValue(0.62f);

    for (int i = 0; i < 2; ++i) {
        const auto back =
            panel({16, 250 - 44 * static_cast<float>(i)}, {260, 36}, {0.07f, 0.08f, 0.1f, 0.96f}, parent);
        const auto words = text("", 16, {12, 0}, {236, 36}, &back->object());
        const auto hint = text("Nhập tên phòng", 15, {12, 0}, {236, 36}, &back->object());
        for (const auto& one : {words, hint}) one->setAlign(Align::MiddleLeft);
        hint->setStyle(FontStyle::Italic);
        hint->setAlpha(0.6f);
        const Ref<InputField> field = back->object().add<InputField>();
        field->setParts(words, hint);
        // The first field shows text and the focus, while the second stays empty for its hint.
        if (i == 0) field->setText("Phòng của Nguyễn");
        if (i == 0) field->focus();
    }

    const auto view = panel({300, 150}, {130, 180}, {1, 1, 1, 0.1f}, parent);
    view->object().add<RectangleMask>();
    const auto content = box("content", {}, {}, &view->object(), {0, 0, 0, 0});
    // Spans the view's width and hangs from its top, with the height left to the fitter. Nine rows
    // need 9 * 28 + 8 * 4 + 12 = 296 against the view's 180, so there is something to scroll and
    // to clip.
    content->rectangle().stretch({0, 1}, {1, 1});
    content->rectangle().setPivot({0.5f, 1});
    auto& list = *content->object().add<VerticalLayout>();
    list.spacing = 4;
    list.margins = {6, 6, 6, 6};
    list.controlsWidth = list.expandsWidth = true;
    content->object().add<ContentFitter>();
    const Ref<ScrollView> scroll = view->object().add<ScrollView>();
    scroll->setContent(&content->rectangle());
    for (int i = 1; i <= 9; ++i) {
        const auto row = panel({}, {10, 28}, {0.2f, 0.3f, 0.45f}, &content->object());
        const auto label = text("Người chơi " + std::to_string(i), 13, {}, {}, &row->object());
        label->rectangle().stretch();
        label->setAlign(Align::MiddleCenter);
    }
    // Set once the rows exist, for the range to scroll depends on their height.
    scroll->setPosition(0.4f);

    const std::array fills{Image::Fill::FromLeft, Image::Fill::FromBottom, Image::Fill::FromTop,
                           Image::Fill::Clockwise, Image::Fill::CounterClockwise};
    for (std::size_t i = 0; i < fills.size(); ++i) {
        const auto back =
            box("cooldown", {16 + 52 * static_cast<float>(i), 140}, {46, 46}, parent, {1, 1, 1, 0.15f});
        back->setSprite(disc);
        const auto part = box("part", {}, {46, 46}, &back->object(), {1, 0.8f, 0.3f});
        part->setSprite(disc);
        part->setFill(fills[i], 0.65f);
    }
    // Toasts lower than both borders together.
    for (int i = 0; i < 3; ++i) {
        // Heights of 40, 28 and 16 against borders of 14 + 14 = 28: the first keeps a middle, the
        // second has none left, and the third must shrink its borders to 8.
        const float height = 40 - 12 * static_cast<float>(i);
        const auto toast =
            panel({16 + 140 * static_cast<float>(i), 80}, {130, height}, {0.1f, 0.5f, 0.6f}, parent);
        const auto label = text("Đã lưu", 12, {0, 0}, {130, height}, &toast->object());
        label->setAlign(Align::MiddleCenter);
    }
}

void Sheet::masks(Object* parent) {
    const auto map = box("map", {16, 200}, {160, 160}, parent);
    map->setSprite(disc);
    // True keeps the disc itself visible, whereas a mask made with false hides its shape.
    map->object().add<ShapeMask>(true);
    map->setColor({0.12f, 0.2f, 0.16f});
    const auto ground = box("ground", {-40, -30}, {240, 240}, &map->object());
    Bitmap checks(8, 8);
    for (int i = 0; i < 64; ++i) {
        checks.at(i % 8, i / 8) = (i % 8 + i / 8) % 2 ? Pixel{90, 160, 90, 255} : Pixel{60, 120, 70, 255};
    }
    ground->setSprite(Sprite::create(Texture::create(checks)));
    ground->object().setLocalRotation(euler({0, 0, 20}));
    // Runs from 60 to 180 in a map 160 wide, so the text is cut both by this rectangle and by the
    // disc around it.
    const auto inner = panel({60, 20}, {120, 60}, {1, 1, 1, 0.5f}, &map->object());
    inner->object().add<RectangleMask>();
    text("Cắt ở mép", 22, {10, 10}, {300, 40}, &inner->object());

    const auto turned = panel({220, 230}, {140, 100}, {0.5f, 0.3f, 0.8f}, parent);
    // The clip must turn along: an upright box on the screen would cut the text in the wrong
    // places.
    turned->object().setLocalRotation(euler({0, 0, 12}));
    turned->object().add<RectangleMask>();
    text("Khung nghiêng cắt chữ dài", 20, {10, 30}, {400, 40}, &turned->object());

    const auto group = panel({16, 100}, {300, 70}, {0.9f, 0.3f, 0.3f}, parent);
    // The panel and its text both fade through the group, without a change to their own colours.
    group->object().add<CanvasGroup>()->alpha = 0.5f;
    text("Cả nhóm mờ một nửa", 22, {20, 16}, {280, 40}, &group->object(), display);
}

void Sheet::build() {
    canvas->setReference({1366, 768}, 0.5f);
    const auto back = box("back", {}, {}, nullptr, {0.11f, 0.13f, 0.2f});
    back->rectangle().stretch();
    const std::array<void (Sheet::*)(Object*), 3> columns{&Sheet::texts, &Sheet::widgets, &Sheet::masks};
    for (std::size_t i = 0; i < columns.size(); ++i) {
        const auto column = panel({}, {}, {1, 1, 1, 0.06f}, &back->object());
        column->rectangle().setAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        column->rectangle().setPivot({0.5f, 0.5f});
        // The columns run from -670 to -190, -177 to 269 and 282 to 662. That leaves gaps of 13
        // and stays inside 683, half the reference width.
        column->rectangle().setAnchoredPosition({i == 0 ? -430.0f : i == 1 ? 46.0f : 472.0f, 0});
        column->rectangle().setSizeDelta({i == 0 ? 480.0f : i == 1 ? 446.0f : 380.0f, 410});
        (this->*columns[i])(&column->object());
    }
}

TEST_F(Sheet, AtThreeAspects) {
    build();
    for (const auto& [name, width, height] :
         {std::tuple{"canvas_16x9", 1366, 768}, {"canvas_20x9", 1600, 720}, {"canvas_4x3", 1024, 768}}) {
        setSize(width, height);
        // Compares the aspect with 1366 / 768 in whole numbers, free of rounding. 1024x768 is
        // narrower, 786432 < 1049088, so the width decides; by its height it would keep scale 1
        // and cut the columns at 512 from the middle.
        canvas->setMatch(width * 768 < height * 1366 ? 0 : 1); // all of it fits
        const Bitmap sheet = frame(name);
        EXPECT_EQ(sheet.width, width);
    }
}

TEST_F(Sheet, LooksTheSameWithTheHardwareShader) {
    build();
    const Bitmap simple = frame("canvas_simple");
    eng::canvas::setSimpleDraws(false);
    const Bitmap chip = frame("canvas_chip");
    // Takes the setting back, which belongs to no single canvas and could otherwise reach later
    // tests.
    eng::canvas::setSimpleDraws({});
    int unlike = 0;
    for (std::size_t i = 0; i < simple.pixels.size(); ++i) {
        const Pixel &a = simple.pixels[i], &b = chip.pixels[i];
        // The differences of three colours are summed, and a pixel counts from 7 on; up to 19 such
        // pixels pass. One index serves both frames, so they must have the same size.
        unlike += std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > 6;
    }
    EXPECT_LT(unlike, 20);
}

MATCHER_P(Like, wanted, "") {
    // Three steps either way are allowed for rounding, and alpha is not compared.
    const auto near = [](int a, int b) { return std::abs(a - b) <= 3; };
    return near(arg.r, wanted.r) && near(arg.g, wanted.g) && near(arg.b, wanted.b);
}

TEST_F(CanvasTest, DrawsInOrderClippedTintedAndFaded) {
    const auto back = box("back", {0, 0}, {640, 360}, nullptr, {0, 0, 1});
    const auto view = box("view", {100, 100}, {100, 100}, nullptr, {1, 0, 0});
    view->object().add<RectangleMask>();
    const auto inside = box("inside", {50, 50}, {100, 100}, &view->object(), {0, 1, 0});
    const auto faded = box("faded", {300, 100}, {100, 100}, nullptr, {1, 1, 1});
    faded->object().add<CanvasGroup>()->alpha = 0.5f;
    // The tint of 2 is limited to 1 before the fade, which gives 255 * 0.5 = 128 red over the 128
    // left of the blue. Without the limit, red would reach 255.
    faded->setTint({2, 0, 0, 1});
    const auto ring = box("ring", {450, 100}, {100, 100}, nullptr, {1, 1, 1});
    Bitmap dot(4, 4);
    // Only the right half is opaque, x 500 to 550 once drawn 100 wide at 450. The strip "under"
    // runs from 400 to 600, so the pixels at 460 and 540 tell the halves apart.
    for (int y = 0; y < 4; ++y) dot.at(3, y) = dot.at(2, y) = {255, 255, 255, 255};
    ring->setSprite(Sprite::create(Texture::create(dot)));
    ring->object().add<ShapeMask>(false);
    box("under", {-50, 0}, {200, 50}, &ring->object(), {1, 1, 0});

    Bitmap seen = frame("canvas_order");
    EXPECT_THAT(seen.at(20, 20), Like(Pixel{0, 0, 255}));
    EXPECT_THAT(seen.at(120, 120), Like(Pixel{255, 0, 0}));
    EXPECT_THAT(seen.at(180, 180), Like(Pixel{0, 255, 0}));
    EXPECT_THAT(seen.at(210, 180), Like(Pixel{0, 0, 255})) << "beyond the mask";
    EXPECT_THAT(seen.at(350, 150), Like(Pixel{128, 0, 128}));
    EXPECT_THAT(seen.at(540, 120), Like(Pixel{255, 255, 0}));
    EXPECT_THAT(seen.at(460, 120), Like(Pixel{0, 0, 255})) << "where the shape is transparent";
    EXPECT_THAT(seen.at(540, 180), Like(Pixel{0, 0, 255})) << "the shape itself is hidden";

    // What is switched off, moved to the back or shown by a camera of other layers follows at once.
    inside->object().setActive(false);
    // The last child is drawn on top, so the blue hides everything else.
    back->object().moveToLast();
    seen = frame("canvas_order");
    EXPECT_THAT(seen.at(120, 120), Like(Pixel{0, 0, 255}));
    back->object().moveToFirst();
    const Ref<Camera> camera = Object::create("camera")->add<Camera>();
    camera->clear = Clear::Color;
    camera->background = {0, 0, 0};
    // This camera draws layer 5 alone, and only the view is moved there. Its red shows where the
    // green was switched off, and the place of the back stays black.
    camera->layerMask = layerBit(5);
    canvas->setCamera(camera);
    view->object().setLayer(5);
    seen = frame("canvas_order");
    EXPECT_THAT(seen.at(180, 180), Like(Pixel{255, 0, 0}));
    EXPECT_THAT(seen.at(20, 20), Like(Pixel{0, 0, 0}));
}

TEST_F(CanvasTest, TheCanvasObjectMayCarryAnImageItself) {
    canvas->object().add<Image>(Color(0, 0, 1, 1));
    box("over", {0, 0}, {50, 50}, nullptr, {1, 0, 0, 1});
    const Bitmap seen = frame("canvas_own_picture");
    EXPECT_EQ(seen.at(600, 340), (Pixel{0, 0, 255, 255}));
    EXPECT_EQ(seen.at(25, 25), (Pixel{255, 0, 0, 255}));
    // The canvas's own image lies beneath its children, fills the screen and takes touches.
    EXPECT_EQ(objectAt({600, 340}), &canvas->object());
}

TEST_F(CanvasTest, AMaterialTargetIsDrawnWithoutADarkRim) {
    RenderTarget::Settings settings;
    settings.width = settings.height = 64;
    const Ref<RenderTarget> target = RenderTarget::create(settings);
    const Ref<Camera> camera = Object::create("camera")->add<Camera>();
    camera->clear = Clear::Color;
    camera->background = {0, 0, 0, 0};
    camera->setTarget(target);
    const Ref<Canvas> small = Object::create("small")->add<Canvas>();
    small->setCamera(camera);
    const auto half = box("half", {0, 0}, {64, 64}, &small->object(), {1, 1, 1, 0.5f});
    const auto back = box("back", {0, 0}, {640, 360}, nullptr, {1, 1, 1});
    const auto shown = Object::create("shown", &canvas->object())->add<RawImage>(target);
    shown->rectangle().setSizeDelta({200, 200});
    // Blended over clear black, white at half alpha leaves colour 0.5 in the target. Multiplying
    // that by alpha again over white would give 0.25 + 0.5 = 0.75, a grey of 191, instead of 0.5 +
    // 0.5 = 1.
    EXPECT_THAT(frame("canvas_target").at(320, 180), Like(Pixel{255, 255, 255}));
}

} // namespace
