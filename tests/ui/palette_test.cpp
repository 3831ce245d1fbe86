/*
 * Pins down how the palette turns rarity grades, button colours and text colours into the values
 * that widgets draw with. The tests call plain functions and need no interface. Besides normal
 * input they pass grades and a theme number outside the usual range, which must still give a
 * usable result.
 */
#include "ui/palette.h"

#include <gtest/gtest.h>

namespace lumivex {

TEST(Palette, GradesGiveColourLabelAndOrder) {
    struct Case {
        int grade;
        eng::Color color;
        std::string_view label;
        int bucket;
    };
    // Grades below 3 all count as green and those from 5 up as orange, so -1 and 9 are valid input
    // and not errors.
    for (const Case& c : {Case{-1, ColRarityGreen, "Xanh Lá", 0}, Case{2, ColRarityGreen, "Xanh Lá", 0},
                          Case{3, ColRarityBlue, "Xanh Dương", 1}, Case{4, ColRarityPurple, "Tím", 2},
                          Case{5, ColRarityOrange, "Cam", 3}, Case{9, ColRarityOrange, "Cam", 3}}) {
        EXPECT_EQ(ResolveAuthenticRarityColor(c.grade), c.color) << c.grade;
        EXPECT_EQ(ResolveAuthenticRarityLabelVi(c.grade), c.label) << c.grade;
        EXPECT_EQ(GetAuthenticRaritySortBucket(c.grade), c.bucket) << c.grade;
    }
    // The tint goes 16 % of the way from 0.102 to 0.72, which gives about 0.201.
    EXPECT_NEAR(ResolveAuthenticRarityCardTint(4, false).r, 0.102f + 0.16f * (0.72f - 0.102f), 1e-6f);
    EXPECT_FLOAT_EQ(ResolveHarmonizedRarityBorderColor(4, true).a, 0.95f);
}

TEST(Palette, ButtonsFindTheirTheme) {
    const eng::Color none{0, 0, 0, 0};
    struct Case {
        eng::Color background, border;
        OmbreTheme theme;
    };
    for (const Case& c :
         {Case{ColGold, none, OmbreTheme::GoldSolar}, Case{ColEmerald, none, OmbreTheme::EmeraldAurora},
          Case{ColCrimson, none, OmbreTheme::RubyFlame}, Case{ColCardGlass, ColCyan, OmbreTheme::StarGlass},
          Case{ColCardActive, none, OmbreTheme::SkySapphire},
          Case{{0.5f, 0.3f, 0.9f}, none, OmbreTheme::AmethystStar},
          Case{{0.03f, 0.05f, 0.07f}, none, OmbreTheme::DarkTrack}}) {
        EXPECT_EQ(ClassifyOmbreTheme(c.background, c.border), c.theme)
            << c.background.r << ' ' << c.background.g;
    }
    // An unknown theme falls back to StarGlass. The addresses are compared, so both calls have to
    // return the same palette object and not an equal copy.
    EXPECT_EQ(&ResolveOmbrePalette(static_cast<OmbreTheme>(9)), &ResolveOmbrePalette(OmbreTheme::StarGlass));
}

TEST(Palette, TextsAreTwoTonedButDarkInkIsFlat) {
    const TextOmbreStops gold = ResolveTextOmbreStops(ColGold.withAlpha(0.5f));
    EXPECT_FALSE(gold.isDarkInk);
    // The lower tone has its own colour but takes over the alpha of 0.5 from the text.
    EXPECT_EQ(gold.bottom, eng::Color(1, 0.68f, 0.1f, 0.5f));
    const eng::Color ink(0.1f, 0.2f, 0.3f);
    const TextOmbreStops dark = ResolveTextOmbreStops(ink);
    EXPECT_TRUE(dark.isDarkInk);
    EXPECT_EQ(dark.top, ink);
    // A middle grey is not dark ink, so it gets a pale blue lower tone.
    EXPECT_EQ(ResolveTextOmbreStops({0.5f, 0.5f, 0.5f}).bottom, eng::Color(0.82f, 0.93f, 1));
}

} // namespace lumivex
