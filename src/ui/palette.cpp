/*
 * Holds the colour tables of the interface and the rules that pick from them. A grade is first
 * reduced to one of four buckets, which index the rarity colours and labels, and the card and
 * border tints are blended from that colour. Button themes and text gradients are chosen by
 * threshold tests on the colour channels, where the first match wins, so the order of the tests is
 * part of the result.
 */
#include "ui/palette.h"

namespace lumivex {

namespace {

// Blends linearly: amount 0 gives base and 1 gives towards. The alpha is taken as passed, and
// those of the two colours are ignored.
eng::Color pulled(const eng::Color& base, const eng::Color& towards, float amount, float alpha) {
    return {base.r + amount * (towards.r - base.r), base.g + amount * (towards.g - base.g),
            base.b + amount * (towards.b - base.b), alpha};
}

/// From 8-bit channel values.
constexpr eng::Color tone(int r, int g, int b) {
    // The cast comes before the division, since whole numbers would give 0 for everything below
    // 255. So `tone(202, 165, 146)` is about (0.792, 0.647, 0.573).
    return {static_cast<float>(r) / 255, static_cast<float>(g) / 255, static_cast<float>(b) / 255};
}

} // namespace

// A constexpr variable would normally be private to its source file; the extern declaration in the
// header is what makes these two tables visible elsewhere. Being constants, they are also ready
// before any start-up code runs.
constexpr std::array<eng::Color, 16> V531PcAvatarPaletteColors{{{0.96f, 0.96f, 0.96f},
                                                                {0.14f, 0.14f, 0.16f},
                                                                {0.38f, 0.42f, 0.48f},
                                                                {0.24f, 0.16f, 0.11f},
                                                                {0.52f, 0.32f, 0.18f},
                                                                {0.86f, 0.18f, 0.22f},
                                                                {0.96f, 0.48f, 0.14f},
                                                                {0.96f, 0.8f, 0.18f},
                                                                {0.22f, 0.78f, 0.38f},
                                                                {0.18f, 0.42f, 0.26f},
                                                                {0.14f, 0.76f, 0.86f},
                                                                {0.18f, 0.46f, 0.92f},
                                                                {0.14f, 0.22f, 0.46f},
                                                                {0.56f, 0.28f, 0.9f},
                                                                {0.92f, 0.34f, 0.7f},
                                                                {0.76f, 0.66f, 0.46f}}};
// The first ten are natural skin tones from light to dark in no strict order; the last six are two
// blues, two greens, a red and a grey.
constexpr std::array<eng::Color, 16> V539PcSkinTonePaletteColors{
    tone(202, 165, 146), tone(242, 214, 196), tone(234, 198, 176), tone(224, 188, 164),
    tone(214, 176, 152), tone(218, 174, 138), tone(195, 156, 126), tone(172, 128, 98),
    tone(142, 98, 70),   tone(106, 70, 50),   tone(124, 177, 227), tone(176, 210, 236),
    tone(136, 168, 118), tone(98, 146, 82),   tone(198, 76, 78),   tone(164, 168, 176)};

// The reference points into a static table and stays valid. The colours must stand in bucket
// order; the bucket is always 0 to 3, so no grade can index outside.
const eng::Color& ResolveAuthenticRarityColor(int grade) {
    static constexpr std::array<eng::Color, 4> colors{ColRarityGreen, ColRarityBlue, ColRarityPurple,
                                                      ColRarityOrange};
    return colors[static_cast<std::size_t>(GetAuthenticRaritySortBucket(grade))];
}

// An active card starts from a warmer base and takes more of the rarity colour, 24 % against 16 %.
// An active green card has red 0.145 + 0.24 * (0.26 - 0.145) = 0.173, and in full about (0.173,
// 0.308, 0.206) with alpha 0.97.
eng::Color ResolveAuthenticRarityCardTint(int grade, bool active) {
    const eng::Color& rarity = ResolveAuthenticRarityColor(grade);
    return active ? pulled({0.145f, 0.14f, 0.132f}, rarity, 0.24f, 0.97f)
                  : pulled({0.102f, 0.112f, 0.13f}, rarity, 0.16f, 0.95f);
}

// An active border is the same gold for every grade, so only an inactive one shows the rarity.
// Grade 3, blue, gives about (0.359, 0.53, 0.661) with alpha 0.78.
eng::Color ResolveHarmonizedRarityBorderColor(int grade, bool active) {
    if (active) return {0.96f, 0.8f, 0.34f, 0.95f};
    return pulled({0.46f, 0.39f, 0.28f}, ResolveAuthenticRarityColor(grade), 0.56f, 0.78f);
}

// Vietnamese names in the same bucket order as the colours; the two tables must be changed
// together.
std::string_view ResolveAuthenticRarityLabelVi(int grade) {
    static constexpr std::array<std::string_view, 4> labels{"Xanh Lá", "Xanh Dương", "Tím", "Cam"};
    return labels[static_cast<std::size_t>(GetAuthenticRaritySortBucket(grade))];
}

// Everything below 3, negative grades included, falls into 0 and everything from 5 up into 3.
// Between them, grade 3 gives 1 and grade 4 gives 2.
int GetAuthenticRaritySortBucket(int grade) { return grade < 3 ? 0 : (grade < 5 ? grade - 2 : 3); }

// The entries stand in the order of the `OmbreTheme` enumerators, which serve as the index. A new
// theme needs its palette at the same position.
const OmbrePalette& ResolveOmbrePalette(OmbreTheme theme) {
    static constexpr std::array<OmbrePalette, 7> palettes{{{.rimTop = {0.64f, 0.54f, 0.36f, 0.88f},
                                                            .rimBot = {0.25f, 0.22f, 0.17f, 0.86f},
                                                            .fillTop = {0.2f, 0.22f, 0.25f, 0.86f},
                                                            .fillMid = {0.14f, 0.16f, 0.18f, 0.9f},
                                                            .fillBot = {0.09f, 0.1f, 0.12f, 0.93f},
                                                            .glowAccent = {0.9f, 0.74f, 0.38f, 0.86f}},
                                                           {.rimTop = {1, 0.96f, 0.68f, 1},
                                                            .rimBot = {0.78f, 0.42f, 0.05f, 1},
                                                            .fillTop = {0.98f, 0.82f, 0.3f, 0.99f},
                                                            .fillMid = {0.88f, 0.58f, 0.12f, 0.99f},
                                                            .fillBot = {0.68f, 0.38f, 0.06f, 0.99f},
                                                            .glowAccent = {1, 0.88f, 0.42f, 1}},
                                                           {.rimTop = {0.96f, 0.82f, 0.44f, 0.96f},
                                                            .rimBot = {0.54f, 0.38f, 0.14f, 0.94f},
                                                            .fillTop = {0.32f, 0.25f, 0.15f, 0.94f},
                                                            .fillMid = {0.23f, 0.18f, 0.11f, 0.96f},
                                                            .fillBot = {0.15f, 0.12f, 0.08f, 0.98f},
                                                            .glowAccent = {0.96f, 0.78f, 0.34f, 0.96f}},
                                                           {.rimTop = {1, 0.82f, 0.56f, 1},
                                                            .rimBot = {0.68f, 0.1f, 0.16f, 1},
                                                            .fillTop = {0.92f, 0.34f, 0.26f, 0.98f},
                                                            .fillMid = {0.76f, 0.18f, 0.18f, 0.99f},
                                                            .fillBot = {0.52f, 0.09f, 0.12f, 0.99f},
                                                            .glowAccent = {1, 0.52f, 0.36f, 1}},
                                                           {.rimTop = {0.82f, 0.98f, 0.78f, 1},
                                                            .rimBot = {0.12f, 0.52f, 0.22f, 1},
                                                            .fillTop = {0.34f, 0.8f, 0.36f, 0.98f},
                                                            .fillMid = {0.2f, 0.62f, 0.28f, 0.99f},
                                                            .fillBot = {0.11f, 0.42f, 0.2f, 0.99f},
                                                            .glowAccent = {0.54f, 0.96f, 0.58f, 1}},
                                                           {.rimTop = {0.94f, 0.84f, 1, 1},
                                                            .rimBot = {0.44f, 0.2f, 0.82f, 1},
                                                            .fillTop = {0.6f, 0.48f, 1, 0.98f},
                                                            .fillMid = {0.42f, 0.28f, 0.88f, 0.99f},
                                                            .fillBot = {0.2f, 0.18f, 0.62f, 0.99f},
                                                            .glowAccent = {0.8f, 0.62f, 1, 1}},
                                                           {.rimTop = {0.52f, 0.44f, 0.3f, 0.94f},
                                                            .rimBot = {0.22f, 0.19f, 0.14f, 0.94f},
                                                            .fillTop = {0.14f, 0.16f, 0.19f, 0.94f},
                                                            .fillMid = {0.1f, 0.11f, 0.14f, 0.96f},
                                                            .fillBot = {0.06f, 0.07f, 0.09f, 0.98f},
                                                            .glowAccent = {0.84f, 0.68f, 0.34f, 0.88f}}}};
    // A negative value turns into a huge unsigned one, so the single upper check catches it as
    // well and gives the first palette.
    const auto index = static_cast<std::size_t>(theme);
    return palettes[index < palettes.size() ? index : 0];
}

// The ranges overlap, so moving a test changes results: a magenta such as (0.8, 0.2, 0.9) also
// meets the amethyst test but is taken as ruby first. Alpha plays no part.
OmbreTheme ClassifyOmbreTheme(const eng::Color& bg, const eng::Color& border) {
    if (bg.r > 0.65f && bg.g < 0.35f) return OmbreTheme::RubyFlame;
    // Green must exceed blue, which keeps bright blues out: (0.2, 0.6, 0.9) passes on to the blue
    // test below and becomes SkySapphire.
    if (bg.r < 0.35f && bg.g > 0.45f && bg.g > bg.b) return OmbreTheme::EmeraldAurora;
    if (bg.b < 0.35f && bg.r > 0.65f && bg.g > 0.35f) return OmbreTheme::GoldSolar;
    if (bg.g < 0.55f && bg.r > 0.45f && bg.b > 0.72f) return OmbreTheme::AmethystStar;
    if (bg.b > 0.62f && bg.g > 0.25f && bg.b - bg.r > 0.35f) return OmbreTheme::SkySapphire;
    // Dark and medium warm tones share the theme of the blues, whose palette is bronze.
    // `ColCardActive` lands here: red 0.255 is 0.149 above blue.
    if (bg.r > 0.2f && bg.g > 0.15f && bg.r < 0.6f && bg.r - bg.b > 0.04f) return OmbreTheme::SkySapphire;
    // The only test that looks at the border. A neutral grey (0.5, 0.5, 0.5) becomes gold with a
    // `ColGold` border and StarGlass with a plain one.
    if (border.r > 0.85f && border.g > 0.65f && border.b < 0.35f && bg.r > 0.45f)
        return OmbreTheme::GoldSolar;
    // Only nearly black backgrounds: (0.05, 0.06, 0.08) passes, while `ColBgDeep` with green 0.094
    // just misses and becomes StarGlass.
    if (bg.g < 0.09f && bg.r < 0.08f && bg.b < 0.12f) return OmbreTheme::DarkTrack;
    return OmbreTheme::StarGlass;
}

TextOmbreStops ResolveTextOmbreStops(const eng::Color& base) {
    const auto [r, g, b, a] = base;
    // Weighs the channels by perceived brightness, so a pure blue counts as dark with 0.114. Dark
    // text keeps its own colour at the top and goes to 85 % of it at the bottom, for example from
    // 0.2 to 0.17.
    if (0.299f * r + 0.587f * g + 0.114f * b < 0.3f)
        return {base, {0.85f * r, 0.85f * g, 0.85f * b, a}, true};
    // Both stops take the alpha of the given colour, so text that is fading fades as a whole.
    const auto stops = [a = a](eng::Color top, eng::Color bottom) {
        return TextOmbreStops{top.withAlpha(a), bottom.withAlpha(a), false};
    };
    // From here on the first match wins again. `ColRarityOrange` gets the gold gradient by a
    // narrow margin, with green 0.56 against the limit of 0.55.
    if (b < 0.45f && r > 0.85f && g > 0.55f) return stops({1, 0.97f, 0.78f}, {1, 0.68f, 0.1f});
    // Stands before the green test because a cyan such as (0.3, 0.9, 1) meets both.
    if (r < 0.65f && b > 0.8f && g > 0.72f) return stops({0.92f, 1, 1}, {0.2f, 0.78f, 1});
    if (g > 0.72f && r < 0.4f) return stops({0.86f, 1, 0.92f}, {0.14f, 0.84f, 0.48f});
    // Takes a pink such as (0.9, 0.3, 0.9) before the violet test, which it would also meet;
    // `ColRarityPurple` has too little red for this line and goes on to violet.
    if (r > 0.82f && g < 0.45f) return stops({1, 0.86f, 0.9f}, {0.98f, 0.22f, 0.36f});
    if (g < 0.55f && b > 0.8f && r > 0.55f) return stops({0.96f, 0.86f, 1}, {0.68f, 0.36f, 1});
    // Whatever has no gradient of its own runs from white to a pale blue. That includes
    // `ColRarityBlue`, whose green of 0.64 is too low for the sky test.
    return stops({1, 1, 1}, {0.82f, 0.93f, 1});
}

} // namespace lumivex
