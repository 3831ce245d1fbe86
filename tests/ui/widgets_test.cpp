/*
 * Tests the shared widget builders and text effects, from number formatting and mesh changes up to
 * whole buttons. The effects are fed hand-made vertices, so that copies and colours can be counted
 * exactly, while the builders are checked through the objects, sprites and anchors they leave
 * behind. Sprites are compared directly, which works because equal looks share one sprite. The
 * last part fills a grid with the widgets once and takes a picture of it at three screen shapes.
 */
#include "content/sprites/sprite_library.h"
#include "engine/clock.h"
#include "tests/support/game_folders.h"
#include "tests/support/preferences_in_memory.h"
#include "tests/support/ui.h"
#include "tools/sample_content/package.h"
#include "ui/mode_icons.h"
#include "ui/palette.h"
#include "ui/shell/modal_shell.h"
#include "ui/sprites/panels.h"
#include "ui/sprites/touch_controls.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/item_widgets.h"
#include "ui/widgets/pagination.h"
#include "ui/widgets/text_effects.h"

#include <gmock/gmock.h>

namespace {

using namespace eng;
using namespace lumivex;
using testing::ElementsAre;

// Replaces the interface that the base fixture sets up by an empty canvas, so that a test sees
// just what it creates under root.
struct Widgets : UiTest {
    Ref<Canvas> canvas;
    Object* root = nullptr;

    void SetUp() override {
        UiTest::SetUp();
        // Destroyed at once, so the base's interface is gone before the new canvas is created.
        destroyNow(&ui->object());
        canvas = Object::create("Canvas")->add<Canvas>();
        canvas->setReference({1366, 768}, 0.5f);
        root = &canvas->object();
    }
    /// Letters in a row, each a box of 10 x 10 units.
    static std::vector<UiVertex> letters(std::size_t vertices, float lineHeight = 0) {
        std::vector<UiVertex> all(vertices);
        for (std::size_t i = 0; i < vertices; ++i) {
            // Six vertices make one letter, two triangles. Corners 1, 2 and 3 are the upper ones,
            // and each second letter is raised by lineHeight. Heights alone matter to the tests,
            // so x stays 0 and a sideways shift can be read directly.
            const std::size_t corner = i % 6;
            const float row = i / 6 % 2 ? lineHeight : 0;
            all[i].position = {0, row + (corner == 1 || corner == 2 || corner == 3 ? 10.0f : 0.0f), 0};
        }
        return all;
    }
};

// Amounts below ten million are written out with separators; from there on they are given in
// millions with one decimal. Decimals are cut off, not rounded: 123,456,789 gives 123.4M, and
// 999,999,999 stays at 999.9M instead of becoming 1000.0M. The largest int shows that the decimal
// is dropped for amounts in the billions.
TEST(ShortAmounts, FitIntoTheHeader) {
    for (const auto& [amount, text] : {std::pair{-5, "-5"},
                                       {9'999'999, "9,999,999"},
                                       {10'000'000, "10.0M"},
                                       {123'456'789, "123.4M"},
                                       {999'999'999, "999.9M"},
                                       {2'147'483'647, "2,147M"}})
        EXPECT_EQ(ShortAmount(amount), text);
}

TEST_F(Widgets, LightTextsAreTwoTonedAndDarkOnesFlat) {
    const Ref<Text> gold = CreateText("gold", root, "A", 20, FontStyle::Bold, ColGold, Align::MiddleCenter);
    // The text itself is white, because the gradient component supplies the gold.
    EXPECT_EQ(gold->color(), kWhite);
    EXPECT_EQ(gold->style(), FontStyle::Normal) << "the display face is bold as it comes";
    EXPECT_EQ(gold->object().get<UiOmbreTextGradient>()->TopColor, Color(1, 0.97f, 0.78f, 1));
    EXPECT_EQ(gold->object().get<UiCartoonTextOutline>()->OutlineWidth, 1.45f);
    // One letter has 6 vertices, and the effects turn it into 10 copies: outline, shadow and the
    // letter itself.
    EXPECT_EQ(gold->mesh().size(), 60u);
    // Dark ink gets neither outline nor shadow, so the mesh keeps its 6 vertices. Bold is dropped
    // from the style here too, which leaves Italic.
    const Ref<Text> ink =
        CreateText("ink", root, "A", 20, FontStyle::BoldItalic, {0.1f, 0.1f, 0.1f, 1}, Align::MiddleCenter);
    EXPECT_EQ(ink->color(), Color(0.1f, 0.1f, 0.1f, 1));
    EXPECT_EQ(ink->style(), FontStyle::Italic);
    EXPECT_EQ(ink->mesh().size(), 6u);
    // The font depends on the size, and the change lies between 13 and 14.
    const auto face = [&](int size) {
        return CreateText("t", root, "", size, FontStyle::Bold, kWhite, Align::UpperLeft)->font()->name();
    };
    EXPECT_NE(face(13), face(14));
}

TEST_F(Widgets, ALabelIsDrawnInItsExactColorOrInANamedGradient) {
    const auto drawn = [&](const TextInk& ink) {
        // The letter lies on top of its outline; its first corner is the lower one.
        const auto mesh = AddLabel("t", root, "A", {.Ink = ink})->mesh();
        // The last six vertices are the letter itself. Counted from the end, 6 is its corner 0 at
        // the bottom and 4 is its corner 2 at the top, so the pair shows whether the colour
        // changes with height.
        return std::pair(mesh[mesh.size() - 6].color, mesh[mesh.size() - 4].color);
    };
    // Colours given directly must reach the mesh unchanged at both heights, light and dark ones
    // alike.
    for (const Color& exact : {ColEmerald, ColTextDim, Color(0.1f, 0.1f, 0.1f)})
        EXPECT_EQ(drawn(exact), std::pair(ToPixel(exact), ToPixel(exact)));
    EXPECT_NE(drawn(InkGold).first, drawn(InkGold).second);
}

TEST_F(Widgets, LongTextsGetACoarserOutlineOrNone) {
    const auto outline = Object::create("t", root)->add<UiCartoonTextOutline>();
    // Longer texts get fewer copies so that the mesh doesn't grow tenfold. The results are 6,000,
    // 36,000, 20,004 and 31,002 vertices; in the last case the text stays as it was. The counts
    // are multiples of 6, as whole letters need.
    for (const auto& [vertices, copies] :
         {std::pair<std::size_t, std::size_t>{600, 10}, {6'000, 6}, {10'002, 2}, {31'002, 1}}) {
        auto mesh = letters(vertices);
        outline->modifyMesh(mesh);
        EXPECT_EQ(mesh.size(), vertices * copies);
    }
    auto faded = letters(6);
    for (UiVertex& vertex : faded) vertex.color.a = 128;
    // With the shadow left out, 9 copies of 6 vertices remain, 54 in all: eight for the outline
    // and the letter.
    outline->ShadowOffset = {0, 0.05f};
    outline->modifyMesh(faded);
    ASSERT_EQ(faded.size(), 54u) << "too small a shadow is none";
    // The first copy belongs to the outline and is moved by 1.25. Its alpha goes down with that of
    // the letter, to 120 for a letter of 128. The letter comes last, so it is drawn on top and
    // keeps its own alpha.
    EXPECT_EQ(faded[0].color, (Pixel{10, 31, 76, 120}));
    EXPECT_EQ(faded[0].position.x, 1.25f);
    EXPECT_EQ(faded.back().color.a, 128);
}

TEST_F(Widgets, AGradientRunsOverOneLineOrEachLetterOfSeveral) {
    const auto gradient = Object::create("t", root)->add<UiOmbreTextGradient>();
    gradient->TopColor = {1, 0, 0, 1};
    gradient->BottomColor = {0, 0, 1, 1};
    const Pixel red{255, 0, 0, 255}, blue{0, 0, 255, 255};
    // Two letters that together reach from 0 to 20 count as one line, so the gradient spans both.
    // Vertex 1 lies at 10, half way, and gets half of each colour, 127.5 rounded to 128. Vertex 7
    // lies at the top.
    auto line = letters(12, 10);
    gradient->modifyMesh(line);
    EXPECT_EQ(line[0].color, blue);
    EXPECT_EQ(line[1].color, (Pixel{128, 0, 128, 255}));
    EXPECT_EQ(line[7].color, red);
    // The second letter now starts at 40, which counts as a further line. Each letter runs through
    // the whole gradient by itself: vertex 1 is the top of the first, vertex 6 the bottom of the
    // second.
    auto lines = letters(12, 40);
    gradient->modifyMesh(lines);
    EXPECT_EQ(lines[1].color, red);
    EXPECT_EQ(lines[6].color, blue);
    // All vertices lie at height 0, so there is no span to divide by. The colour is then a fixed
    // mix with 0.65 of the top one: 0.65 * 255 = 165.75 gives 166, and 0.35 * 255 = 89.25 gives
    // 89.
    std::vector<UiVertex> flat(6);
    gradient->modifyMesh(flat);
    EXPECT_EQ(flat[0].color, (Pixel{166, 0, 89, 255}));
}

TEST_F(Widgets, ButtonsTakeTheThemeOfTheirColours) {
    Ref<Text> label;
    // Each call also points label at the text of the new button, so the ink check below applies to
    // the gold one, which is made last.
    const auto face = [&](const Color& background) {
        return CreateGlossyButton("b", root, background, kWhite, label, "Vào", 16)
            ->object()
            .get<Image>()
            ->sprite();
    };
    EXPECT_EQ(face({0.9f, 0.2f, 0.2f, 1}), GetLuxuryGlassButtonSprite(OmbreTheme::RubyFlame));
    EXPECT_EQ(face({0.9f, 0.7f, 0.2f, 1}), GetLuxuryGlassButtonSprite(OmbreTheme::GoldSolar));
    EXPECT_EQ(label->color(), Color(0.2f, 0.09f, 0.02f, 1)) << "dark ink on gold";

    // The colour passed is white, yet the face is emerald: for this button the kind "reload"
    // decides it.
    const Ref<Button> round = CreateHudRoundBtn("reload", root, -60, 50, 80, kWhite, "Nạp", "reload");
    EXPECT_EQ(round->object().get<Image>()->sprite(), GetFpsActionCircleSprite("emerald"));
    EXPECT_EQ(round->object().find("Ic")->get<Image>()->sprite(), GetFpsIconSprite("reload"));
    // The icon lies over the button and must not catch the touches meant for it.
    EXPECT_FALSE(round->object().find("Ic")->get<Image>()->touchTarget());
}

TEST_F(Widgets, AnIconIsPutOnAButtonOnce) {
    Ref<Text> label;
    const Ref<Button> button = CreateFrostedMovementButton("b", root, 0, label, "Túi", 14);
    // Without a sprite nothing is attached and null comes back, so a missing icon leaves the
    // button as it was.
    EXPECT_FALSE(AttachAuthenticButtonIcon(button, label, nullptr, true));
    const Ref<Image> icon = AttachAuthenticButtonIcon(button, label, GetFpsIconSprite("jump"), true);
    // A second call reuses the image already there and just changes sprite and layout, so the
    // button keeps two children, label and icon.
    EXPECT_EQ(AttachAuthenticButtonIcon(button, label, GetFpsIconSprite("swap"), false, 0.3f), icon);
    EXPECT_EQ(button->object().childCount(), 2);
    EXPECT_EQ(button->object().child(0).get(), &icon->object()) << "under the label";
    EXPECT_EQ(label->align(), Align::MiddleLeft);
    // The label starts 0.02 to the right of the icon's share of the width: 0.3 + 0.02.
    EXPECT_NEAR(label->rectangle().anchorMin().x, 0.32f, 1e-5f);
}

TEST(ModeIcons, AreTheFirstImageThatExists) {
    // The folders and preferences are declared before the store is created, and they outlive it,
    // because the scene is cleared before the test returns.
    const GameFolders folders;
    const PreferencesInMemory stored;
    sample::Package package;
    // Just these four images exist, so a mode whose first choice is absent has to fall back to a
    // later one.
    for (const char* name : {"skinf/skin_icon_tuanzhan", "ingamef/skin_ingame_tuanzhan",
                             "ingamef/skin_ingame_zombie_icon1", "skinf/lobby/skin_icon_jiushizhu"})
        package.Image("ui/" + std::string(name) + ".tga", Bitmap(8, 8, {1, 2, 3, 255}));
    package.Write(files::packageFolder());
    LumivexDataManager* dm = Object::create("store")->add<LumivexDataManager>();
    // Park and the unknown mode 99 both end at the in-game team battle image. Among the zombie
    // modes, sub-mode 1 has its own icon, while 0 and 2 share one.
    const struct {
        GameMode mode;
        int subMode;
        const char* icon;
    } cases[] = {{GameMode::TeamBattle, 0, "skinf/skin_icon_tuanzhan"},
                 {GameMode::Park, 0, "ingamef/skin_ingame_tuanzhan"},
                 {GameMode{99}, 2, "ingamef/skin_ingame_tuanzhan"},
                 {GameMode::Zombie, 0, "ingamef/skin_ingame_zombie_icon1"},
                 {GameMode::Zombie, 1, "skinf/lobby/skin_icon_jiushizhu"},
                 {GameMode::Zombie, 2, "ingamef/skin_ingame_zombie_icon1"}};
    for (const auto& one : cases) {
        const SpriteRef icon = ResolveCoreModeIconSprite(dm, one.mode, one.subMode);
        ASSERT_TRUE(icon) << one.icon;
        EXPECT_EQ(icon, dm->Sprites().LoadUiSprite("ui/" + std::string(one.icon) + ".tga"));
    }
    // Null is the answer when none of a mode's images is in the package, and also when there is no
    // store to ask.
    EXPECT_FALSE(ResolveCoreModeIconSprite(dm, GameMode::BossRaid));
    EXPECT_FALSE(ResolveCoreModeIconSprite(nullptr, GameMode::TeamBattle));
    // This test has no fixture to tidy up after it, so it removes the store itself.
    clearScene();
}

struct WidgetSheet : Widgets {
    Object* _cell = nullptr;
    // Cells handed out so far, including those skipped at the end of a row. Row and column follow
    // from it.
    int _count = 0;

    /// The next cell of a grid, with what it shows written under it.
    Object* cell(const char* caption, int wide = 1) {
        constexpr int kColumns = 6;
        // A wide cell doesn't wrap: if the rest of the row is too short, it is skipped. With 4
        // cells used and 3 wanted, the count goes to 6, which is the start of the next row. No
        // cell may be wider than 6.
        if (_count % kColumns + wide > kColumns) _count += kColumns - _count % kColumns;
        const auto column = static_cast<float>(_count % kColumns),
                   row = static_cast<float>(_count / kColumns);
        _count += wide;
        const Ref<Object> box = CreateFullscreenPanel("cell", root);
        // Shares of the canvas, counted from the lower left, so rows go down from 0.86. The
        // seventh row starts at 0.86 - 6 * 0.135 = 0.05; an eighth would begin below the lower
        // edge. build() uses 42 cells, exactly seven rows, so another cell needs smaller steps.
        const float x = 0.01f + column * 0.163f, y = 0.86f - row * 0.135f;
        SetAnchors(box->get<Rectangle>(), {x, y, x + 0.163f * static_cast<float>(wide) - 0.012f, y + 0.125f});
        const Ref<Text> words =
            CreateText("caption", box, caption, 11, FontStyle::Normal, ColTextDim, Align::LowerCenter);
        SetAnchors(words, {0, 0, 1, 0.2f});
        const Ref<Object> inside = CreateFullscreenPanel("inside", box);
        // The caption takes the lowest fifth and the widget starts at 0.26, so the two don't
        // overlap.
        SetAnchors(inside->get<Rectangle>(), {0, 0.26f, 1, 1});
        return inside;
    }
    void build();
};

// The background is created first so that it lies behind the cells. After that the order of the
// calls is the order in the grid.
void WidgetSheet::build() {
    const Ref<Image> back = CreateImage("back", root, {0.2f, 0.26f, 0.36f, 1});
    StretchFill(&back->rectangle());
    // Shared by the builders below, each of which points it at its newest text. Whoever needs a
    // particular label has to use it before the next button is made.
    Ref<Text> label;
    const std::tuple<const char*, const char*, Color> themes[] = {
        {"StarGlass", "Cài đặt", ColCardGlass},
        {"GoldSolar", "Bắt đầu", ColGold},
        {"SkySapphire", "Kho đồ", ColCardActive},
        {"RubyFlame", "Rời phòng", {0.9f, 0.2f, 0.2f, 1}},
        {"EmeraldAurora", "Sẵn sàng", ColEmerald},
        {"AmethystStar", "Chế tạo", {0.6f, 0.4f, 0.95f, 1}},
        {"DarkTrack", "Đã khóa", {0.03f, 0.05f, 0.07f, 1}}};
    for (const auto& [caption, text, color] : themes)
        StretchFill(
            CreateGlossyButton("b", cell(caption), color, kWhite, label, text, 20)->object().rectangle());
    for (const bool bronze : {false, true}) {
        StretchFill(CreateV508EmeraldActionButton("b", cell(bronze ? "Emerald, bronze" : "Emerald"),
                                                  "Vào trận ngay", 22, label, bronze)
                        ->object()
                        .rectangle());
    }
    for (const bool dimmed : {false, true}) {
        StretchFill(CreatePcCrimsonButton("b", cell(dimmed ? "Crimson, dimmed" : "Crimson"),
                                          LumivexDataManager::Instance(), "Mua vật phẩm", 18, dimmed)
                        ->object()
                        .rectangle());
    }
    for (const int state : {0, 1, 2}) {
        StretchFill(CreateFrostedMovementButton("b", cell("Frosted"), state, label,
                                                state == 2   ? "Thoát trận"
                                                : state == 1 ? "Tiếp tục"
                                                             : "Tùy chỉnh",
                                                18)
                        ->object()
                        .rectangle());
    }
    const Ref<Button> stacked =
        CreateGlossyButton("b", cell("Icon above"), ColCardGlass, kWhite, label, "Nhảy", 14);
    StretchFill(stacked->object().rectangle());
    // Uses the label set by the call just above, so the two must stay together.
    AttachAuthenticButtonIcon(stacked, label, GetFpsIconSprite("jump"), true);
    const Ref<Button> beside =
        CreateGlossyButton("b", cell("Icon beside"), ColCardGlass, kWhite, label, "Nạp đạn", 18);
    StretchFill(beside->object().rectangle());
    AttachAuthenticButtonIcon(beside, label, GetFpsIconSprite("reload"), false, 0.3f);
    const Ref<Button> off =
        CreateGlossyButton("b", cell("Switched off"), ColGold, kWhite, label, "Chưa đủ", 18);
    StretchFill(off->object().rectangle());
    // Made like the others and then disabled, to show how a button looks when it can't be pressed.
    off->setInteractable(false);

    StretchFill(CreateLuxuryInput("i", cell("Input, empty"), "Nhập tên phòng…", "")->object().rectangle());
    const Ref<InputField> named = CreateLuxuryInput("i", cell("Input"), "Tên", "Nguyễn Ngọc Ánh");
    StretchFill(named->object().rectangle());
    StretchFill(CreateLuxuryInput("i", cell("Password"), "Mật khẩu", "matkhau", true)->object().rectangle());
    // Focuses one of the three fields, so the sheet has a focused field next to others without
    // focus.
    named->focus();

    StretchFill(&CreateV508HeaderCrestBanner("h", cell("Header", 2), "Sảnh Chờ Chiến Trường", 26, label)
                     ->rectangle());
    for (const bool exitDoor : {false, true}) {
        Object* corner = cell(exitDoor ? "Exit door" : "Close");
        SetAnchors(CreateCleanCloseButton("c", corner, exitDoor, {})->object().rectangle(),
                   {0.3f, 0.1f, 0.7f, 0.9f});
    }
    Object* hud = cell("Round HUD buttons", 3);
    // The buttons run from right to left. Each is 74 wide and the step is 84, which leaves 10
    // between them; the sixth, without a kind, stands at -40 - 5 * 84 = -460.
    float x = -40;
    for (const char* kind : {"reload", "ads", "roll", "swap", "jump"}) {
        CreateHudRoundBtn(kind, hud, x, 36, 74, kWhite, kind[0] == 'r' ? "Nạp" : "Ngắm", kind);
        x -= 84;
    }
    CreateHudRoundBtn("plain", hud, x, 36, 74, kWhite, "F");

    Object* wells = cell("Item wells", 3);
    for (int grade = 2; grade <= 5; ++grade) {
        Ref<Image> icon;
        // Spreads grades 2 to 5 over the cell: grade 2 starts at 0.04 and grade 5 at 0.64, each
        // 0.12 wide.
        const float left = 0.2f * static_cast<float>(grade - 1) - 0.16f;
        CreateAuthenticRarityIconWell("w", wells, grade, {left, 0, left + 0.12f, 1}, icon);
        // The well is created with an image for its content and hands it back through icon; the
        // picture is put in afterwards.
        icon->setSprite(GetFpsIconSprite("ads"));
    }

    const std::pair<const char*, Color> inks[] = {{"Vàng kim", ColGold},
                                                  {"Xanh băng", {0.5f, 0.85f, 1, 1}},
                                                  {"Lục bảo", {0.3f, 0.9f, 0.5f, 1}},
                                                  {"Đỏ thẫm", {0.95f, 0.3f, 0.3f, 1}},
                                                  {"Tím mộng", {0.7f, 0.45f, 0.98f, 1}},
                                                  {"Trắng sữa", kWhite}};
    // Shows each colour in a large and a small size, which fall on either side of the change of
    // font between 13 and 14. The small line includes letters with marks above and below, and
    // digits.
    for (const auto& [text, color] : inks) {
        Object* place = cell("");
        SetAnchors(CreateText("t", place, text, 28, FontStyle::Bold, color, Align::UpperCenter),
                   {0, 0, 1, 1});
        SetAnchors(CreateText("t", place, "Chiến thắng ỡ ẫ ọ 0123", 13, FontStyle::Normal, color,
                              Align::LowerCenter),
                   {0, 0, 1, 1});
    }
    BuildV508NumberedPagination(cell("Pages", 6), 6, 12, 0, 1, {});
}

TEST_F(WidgetSheet, AtThreeAspects) {
    // Built a single time: the later sizes lay out the same widgets again, which also shows
    // whether they adapt to a change of screen.
    build();
    for (const auto& [name, width, height] :
         {std::tuple{"widgets_16x9", 1366, 768}, {"widgets_20x9", 1600, 720}, {"widgets_4x3", 1024, 768}}) {
        setSize(width, height);
        // The width confirms that the new size took effect before the picture was taken. How the
        // widgets look is left to the eye.
        EXPECT_EQ(frame(name).width, width);
    }
}

} // namespace
