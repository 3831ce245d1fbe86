/*
 * Checks the procedurally drawn sprites in two ways: by reading single pixels that decide whether
 * a shape is right, and by laying sprites out on sheets to be looked at. The fixture asks for
 * sprite pixels to be kept before a test body runs, since the tests read the bitmaps back from the
 * textures. Coordinates count from the lower left corner, so a larger y is further up. The sheet
 * class gathers shrunken copies in rows and blends them onto one opaque picture when saved. Sheet
 * cutting is tested on small bitmaps painted in the test itself, so the expected sizes and
 * positions can be worked out by hand.
 */
#include "content/formats/image_decoder.h"
#include "tests/support/pictures.h"
#include "ui/sprites/art_sheets.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/frosted.h"
#include "ui/sprites/hud_plates.h"
#include "ui/sprites/item_slots.h"
#include "ui/sprites/panels.h"
#include "ui/sprites/reticle_and_bars.h"
#include "ui/sprites/scopes.h"
#include "ui/sprites/silhouettes.h"
#include "ui/sprites/touch_controls.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace lumivex {
namespace {

// GoogleTest builds a new fixture for each test, so the request to keep pixels is made before the
// body asks for its first sprite. A test that reads a sprite's bitmap belongs to this fixture; one
// that needs just the arithmetic helpers can use plain TEST.
class DrawnSprites : public ::testing::Test {
protected:
    // It stands in the constructor rather than in SetUp, so a derived fixture cannot lose it by
    // overriding SetUp without calling the base.
    DrawnSprites() { KeepSpritePixels(); }
};

// Dereferences the sprite without a check, so a getter that may return null has to be asserted
// first.
eng::Pixel pixel(const SpriteRef& sprite, int x, int y) { return sprite->texture()->bitmap().at(x, y); }

/// Sprites in rows on a mid-grey sheet, so that light, dark and clear parts can be judged.
class ContactSheet {
public:
    void add(const SpriteRef& sprite) {
        // ASSERT leaves this function and not the calling test: a null sprite is reported as a
        // failure, and the sheet goes on with the next one.
        ASSERT_TRUE(sprite);
        eng::Bitmap picture = Downscale(sprite->texture()->bitmap(), 256);
        // The comma joins both steps under the if, so a new row also resets the used width to the
        // left margin. The test for an empty list makes sure that back() below has a row to
        // return. With pictures 256 wide, five fit: 8 + 5 * 264 = 1328, and a sixth would need
        // 1592 of the 1400.
        if (_rows.empty() || _width + picture.width + kGap > kWidth) _rows.emplace_back(), _width = kGap;
        _width += picture.width + kGap;
        _rows.back().push_back(std::move(picture));
    }
    void save(const std::string& name) const {
        // A row's height is its tallest picture plus one gap. Dereferencing the maximum needs a
        // row that isn't empty, which holds because add() creates a row just before putting a
        // picture into it.
        const auto height = [](const std::vector<eng::Bitmap>& row) {
            return std::ranges::max_element(row, {}, &eng::Bitmap::height)->height + kGap;
        };
        // One gap for the lower margin plus all row heights gives the height of the sheet. The
        // same variable then serves as the upper edge of the row being laid and moves down.
        int top = kGap;
        for (const auto& row : _rows) top += height(row);
        eng::Bitmap sheet(kWidth, top, {96, 112, 128, 255});
        // For a single row whose tallest picture is 100, the row height is 108 and top is 116.
        // That picture starts at 116 - (108 + 100 + 8) / 2 = 8. One of height 60 starts at 116 -
        // 88 = 28 and ends at 88, which leaves 20 on either side within the row's 8 to 108.
        for (const auto& row : _rows) {
            int x = kGap;
            for (const eng::Bitmap& picture : row) {
                // In the middle of its row.
                Lay(sheet, picture, x, top - (height(row) + picture.height + kGap) / 2);
                x += picture.width + kGap;
            }
            top -= height(row);
        }
        savePicture(sheet, name);
    }

private:
    static constexpr int kWidth = 1400, kGap = 8;

    // Blends a picture over the sheet by its alpha. There is no bounds check: the caller's row
    // breaks and the summed height keep the target inside the sheet.
    static void Lay(eng::Bitmap& sheet, const eng::Bitmap& picture, int left, int bottom) {
        for (int y = 0; y < picture.height; ++y) {
            for (int x = 0; x < picture.width; ++x) {
                const eng::Pixel from = picture.at(x, y);
                eng::Pixel& to = sheet.at(left + x, bottom + y);
                // Works in int, so the products don't overflow a byte, and the weights add up to
                // 255, so the quotient fits into one. The division cuts off: white with alpha 128
                // over 96 gives 44832 / 255 = 175.
                const auto over = [a = from.a](int above, int below) {
                    return static_cast<std::uint8_t>((above * a + below * (255 - a)) / 255);
                };
                // The three channels are computed from the old value before the assignment
                // replaces it. The sheet is opaque to begin with, so alpha stays 255.
                to = {over(from.r, to.r), over(from.g, to.g), over(from.b, to.b), 255};
            }
        }
    }
    std::vector<std::vector<eng::Bitmap>> _rows;
    // Width used in the last row, including the gap after its last picture. Earlier rows are
    // finished and need no width.
    int _width = 0;
};

} // namespace

TEST(SpriteKit, GeometryHelpers) {
    EXPECT_FLOAT_EQ(EvalSegmentDist(3, 4, 0, 0, 0, 0), 5);
    EXPECT_FLOAT_EQ(EvalSegmentDist(5, 0, 0, 0, 2, 0), 3);
    EXPECT_TRUE(EvalTriangleHit(0, 0, 0, 0, 1, 0, 0, 1));
    EXPECT_TRUE(EvalTriangleHit(0.5f, 0.5f, 0, 0, 0, 1, 1, 0));
    EXPECT_FALSE(EvalTriangleHit(0.6f, 0.6f, 0, 0, 1, 0, 0, 1));
    EXPECT_EQ(ToPixel({0.5f, 2, -1, 1}), (eng::Pixel{128, 255, 0, 255}));
}

// Equal ids show that two requests ended at one sprite. Weapon levels 12 and 14 look alike, while
// the look changes between 9 and 10. A pill state below the range is drawn like state 0. An empty
// icon name gives null, but an unknown one still gives a sprite.
TEST_F(DrawnSprites, AreDrawnOnceAndSharedByWhatLooksTheSame) {
    EXPECT_EQ(GetV48ActionSilhouetteSprite("jump_boot").id(), GetV48ActionSilhouetteSprite("jump_boot").id());
    EXPECT_EQ(Get3DWeaponSlotSprite(12, true).id(), Get3DWeaponSlotSprite(14, true).id());
    EXPECT_NE(Get3DWeaponSlotSprite(9, true).id(), Get3DWeaponSlotSprite(10, true).id());
    EXPECT_EQ(GetHarmonizedBattlefieldRaritySlotSprite(1, false).id(),
              GetHarmonizedBattlefieldRaritySlotSprite(2, false).id());
    EXPECT_EQ(GetV50FrostedMovementPillSprite(-4).id(), GetV50FrostedMovementPillSprite(0).id());
    EXPECT_FALSE(GetFpsIconSprite(""));
    EXPECT_TRUE(GetFpsIconSprite("unknown"));
}

TEST_F(DrawnSprites, DecisivePixels) {
    // Panels: nothing outside the outline, everything inside; borders let them stretch.
    const SpriteRef button = GetLuxuryGlassButtonSprite(OmbreTheme::GoldSolar);
    EXPECT_EQ(pixel(button, 0, 0).a, 0);
    // The lowest row is clear at this column too, not just at the corner, so the outline keeps off
    // the edge of the texture.
    EXPECT_EQ(pixel(button, 63, 0).a, 0);
    EXPECT_GT(pixel(button, 63, 36).a, 240);
    EXPECT_EQ(button->border(), (eng::Border{22, 20, 22, 20}));
    EXPECT_EQ(pixel(GetChibiRoundedSprite(), 63, 126).b, 255);

    // The scope: a red dot in the full variant, an empty lens in the other, both with the same surround.
    const SpriteRef full = BuildSniperScopeSpriteInternal(false), rim = BuildSniperScopeSpriteInternal(true);
    EXPECT_EQ(pixel(full, 511, 511).r, 255);
    EXPECT_EQ(pixel(rim, 511, 511).a, 0);
    EXPECT_EQ(pixel(full, 0, 0), ToPixel(ScopeOuterTranslucentTint));

    // The gap between the hip crosshair's centre and its upper arm.
    EXPECT_EQ(pixel(GetSniperHipCrosshairSprite(), 31, 39).a, 0);
    // Rows 39 and 40 are neighbours, which pins the inner end of the arm to the exact pixel.
    EXPECT_GT(pixel(GetSniperHipCrosshairSprite(), 31, 40).a, 200);

    // Arcs stand only on their own side.
    EXPECT_EQ(pixel(GetV48DualArcReticleSprite(false, false), 168, 100).a, 0);
    EXPECT_GT(pixel(GetV48DualArcReticleSprite(true, false), 168, 110).a, 200);

    // A silhouette is white where it covers, and its shadow is navy.
    EXPECT_EQ(pixel(GetV48ActionSilhouetteSprite("pause"), 64, 80), (eng::Pixel{255, 255, 255, 255}));
    // Zero alpha 16 pixels to the right of a covered point also shows that the shadow does not
    // reach this far.
    EXPECT_EQ(pixel(GetV48ActionSilhouetteSprite("pause"), 80, 80).a, 0);
}

TEST_F(DrawnSprites, FramesHaveSmoothCorners) {
    // Between the dark line and the gold of this frame, and between gold and bronze.
    const eng::Bitmap& frame = GetLuxuryModalFrameSprite()->texture()->bitmap();
    int between = 0;
    for (int y = 120; y < 160; ++y) {
        // Adds one for each pixel whose red lies from 116 to 169, tones that come from mixing
        // neighbouring bands. Hard stair steps in the corner would leave few of them.
        for (int x = 120; x < 160; ++x) between += frame.at(x, y).r > 115 && frame.at(x, y).r < 170;
    }
    EXPECT_GT(between, 10);
    // Along the sides every row belongs to one band.
    EXPECT_GT(frame.at(80, 154).r, 240);
    // Rows 154 and 155 are neighbours, so the jump from above 240 to below 20 leaves no room for a
    // blended row: smoothing must not blur the straight sides.
    EXPECT_LT(frame.at(80, 155).r, 20);
}

// The pill covers 60 x 24 pixels, from (10, 8) to (69, 31), with a 4 x 4 hole starting at (38,
// 18). Its cut is 64 wide, two clear pixels on each side, so sheet positions move by (-8, -6). The
// hole's first pixel is therefore expected at (30, 12). The border is 0.48 of the cut height 24 +
// 4 = 28, which is 13.44 and rounds to 13.
TEST_F(DrawnSprites, SheetsAreCutAlongTheirShapes) {
    // A pill on white with a white hole: the surroundings go, the hole stays.
    eng::Bitmap sheet(80, 40, {255, 255, 255, 255});
    for (int y = 8; y < 32; ++y) {
        for (int x = 10; x < 70; ++x) sheet.at(x, y) = {200, 40, 40, 255};
    }
    for (int y = 18; y < 22; ++y) {
        for (int x = 38; x < 42; ++x) sheet.at(x, y) = {255, 255, 255, 255};
    }
    const SpriteRef pill = ExtractRectPillSprite(sheet, {0, 0, 80, 40}, "pill", true);
    ASSERT_TRUE(pill);
    const eng::Bitmap& cut = pill->texture()->bitmap();
    EXPECT_EQ(cut.width, 64);
    EXPECT_EQ(cut.at(0, 0).a, 0);
    EXPECT_EQ(cut.at(30, 12), (eng::Pixel{255, 255, 255, 255}));
    EXPECT_EQ(pill->border().left, std::nearbyint(0.48f * 28));

    // A region of 24 rows holds just 16 of the pill's rows, and the next one holds no column of
    // the sheet. Both must end in a null sprite.
    EXPECT_FALSE(ExtractRectPillSprite(sheet, {0, 0, 80, 24}, "thin", true));
    EXPECT_FALSE(ExtractRectPillSprite(sheet, {-50, 0, 0, 900}, "outside", true));

    eng::Bitmap dark(60, 60, {0, 0, 0, 255});
    for (int y = 0; y < 60; ++y) {
        for (int x = 0; x < 60; ++x) {
            // A disc of radius 20 around (30, 30). The strict comparison makes it 39 pixels
            // across, from 11 to 49.
            if ((x - 30) * (x - 30) + (y - 30) * (y - 30) < 400) dark.at(x, y) = {250, 200, 60, 255};
        }
    }
    const SpriteRef disc = ExtractCircularSprite(dark, {0, 0, 60, 60}, "disc", false);
    ASSERT_TRUE(disc);
    // The disc comes out in a fixed 224 pixels although the source region has 60. Scaling a flat
    // colour must not change it, so the centre is compared exactly.
    EXPECT_EQ(disc->texture()->width(), 224);
    EXPECT_EQ(pixel(disc, 112, 112), (eng::Pixel{250, 200, 60, 255}));
    EXPECT_EQ(pixel(disc, 2, 2).a, 0);
}

// Apart from the null check in add(), nothing is asserted here: the saved pictures are for the
// eye. A new sprite appears on a sheet when it is added to one of these lists.
TEST_F(DrawnSprites, ContactSheets) {
    ContactSheet hud;
    for (const SpriteRef& sprite : {GetFpsJoystickRingSprite(),
                                    GetFpsJoystickPuckSprite(),
                                    GetFpsFireButtonSprite(),
                                    GetFpsActionCircleSprite("gold"),
                                    GetFpsActionCircleSprite("emerald"),
                                    GetFpsActionCircleSprite("cyan"),
                                    GetV48JoystickRingSprite(),
                                    GetV48JoystickPuckSprite(),
                                    GetV48FrostedCircleButtonSprite(false),
                                    GetV48FrostedCircleButtonSprite(true),
                                    GetV48GoldenSkillOrbSprite(false),
                                    GetV48GoldenSkillOrbSprite(true),
                                    GetV48GoldenPassiveOrbSprite(),
                                    GetV48GoldenOrbRimBezelSprite(),
                                    GetV48CircularMinimapBezelSprite(),
                                    BuildSniperScopeSpriteInternal(false),
                                    BuildSniperScopeSpriteInternal(true),
                                    GetHitMarkerXSprite(),
                                    GetSoftRadialGlowUiSprite(),
                                    GetForgeGlowSprite(),
                                    GetV48DualArcReticleSprite(false, true),
                                    GetV48DualArcReticleSprite(true, false)}) {
        hud.add(sprite);
    }
    for (const char* kind : {"ads", "jump", "roll", "reload", "arrow_left", "swap"})
        hud.add(GetFpsIconSprite(kind));
    hud.save("sprites_hud");

    ContactSheet icons;
    for (const char* kind :
         {"eye", "padlock", "pause", "gear", "heart", "wing", "reload_bullet", "bullet45", "speaker", "mic",
          "kd_bars", "swap_arrows", "ads_scope", "roll_boot", "jump_boot", "report_shield"}) {
        icons.add(GetV48ActionSilhouetteSprite(kind));
    }
    icons.save("sprites_silhouettes");

    ContactSheet panels;
    // Themes are counted by number, so a theme added to the enum shows up here once both bounds
    // are raised.
    for (int theme = 0; theme < 7; ++theme)
        panels.add(GetLuxuryGlassButtonSprite(static_cast<OmbreTheme>(theme)));
    for (int theme = 0; theme < 7; ++theme)
        panels.add(GetOmbreCapsuleSprite(static_cast<OmbreTheme>(theme), true));
    // Grade 1 is left out because its plain rarity slot is the same sprite as that of grade 2, as
    // the sharing test checks.
    for (const int grade : {0, 2, 3, 4, 5}) {
        panels.add(GetHarmonizedBattlefieldRaritySlotSprite(grade, false));
        panels.add(GetHarmonizedBattlefieldRaritySlotSprite(grade, true));
        panels.add(GetV539BagSquareSlotSprite(grade, false, false));
    }
    panels.add(GetV539BagSquareSlotSprite(3, true, false));
    panels.add(GetV539BagSquareSlotSprite(3, false, true));
    for (const int level : {0, 10, 16, 20})
        panels.add(Get3DWeaponSlotSprite(level, false)), panels.add(Get3DWeaponSlotSprite(level, true));
    for (const SpriteRef& sprite : {GetChibiRoundedSprite(),
                                    Get3DCylindricalBarSprite(),
                                    GetV50FrostedMovementPanelSprite(true),
                                    GetV50FrostedMovementPanelSprite(false),
                                    GetV50FrostedMovementPillSprite(0),
                                    GetV50FrostedMovementPillSprite(1),
                                    GetV50FrostedMovementPillSprite(2),
                                    GetLuxuryModalFrameSprite(),
                                    Get3DConsoleFrameSprite(),
                                    Get3DKillFeedPlateSprite(true),
                                    Get3DKillFeedPlateSprite(false),
                                    Get3DKillBannerCrestSprite(),
                                    GetPcCircularScoreMedallionSprite(true),
                                    GetPcCircularScoreMedallionSprite(false),
                                    GetOmbreScoreWingSprite(true),
                                    GetOmbreScoreWingSprite(false),
                                    GetPcScoreBridgeSprite(),
                                    GetV48SquareHotbarSlotSprite(false),
                                    GetV48SquareHotbarSlotSprite(true),
                                    GetV48SkewedParallelogramSprite(true),
                                    GetV48SkewedParallelogramSprite(false)}) {
        panels.add(sprite);
    }
    panels.save("sprites_panels");
}

} // namespace lumivex
