#pragma once

#include "content/occupation.h"
#include "engine/space.h"

#include <array>
#include <string>
#include <string_view>

/// The colours of the interface: one palette, the rarity grades and the themes that buttons and panels are
/// drawn in.
namespace lumivex {

inline constexpr eng::Color kWhite{1, 1, 1, 1};

inline constexpr eng::Color ColBgDeep{0.082f, 0.094f, 0.11f, 0.86f};
inline constexpr eng::Color ColCardGlass{0.145f, 0.161f, 0.184f, 0.82f};
inline constexpr eng::Color ColCardActive{0.255f, 0.192f, 0.106f, 0.94f};
inline constexpr eng::Color ColPanelGlass{0.114f, 0.129f, 0.149f, 0.85f};
inline constexpr eng::Color ColGold{0.99f, 0.82f, 0.32f, 1};
inline constexpr eng::Color ColGoldDark{0.82f, 0.5f, 0.1f, 0.98f};
inline constexpr eng::Color ColCyan{0.94f, 0.85f, 0.62f, 1}; ///< a warm cream
inline constexpr eng::Color ColCyanDark{0.24f, 0.22f, 0.18f, 0.95f};
inline constexpr eng::Color ColEmerald{0.26f, 0.68f, 0.34f, 0.96f};
inline constexpr eng::Color ColCrimson{0.86f, 0.24f, 0.18f, 0.96f};
inline constexpr eng::Color ColViolet{0.62f, 0.52f, 0.98f, 0.96f};
inline constexpr eng::Color ColTextDim{0.87f, 0.84f, 0.77f, 1};

inline constexpr eng::Color ColRarityGreen{0.26f, 0.84f, 0.44f, 1};
inline constexpr eng::Color ColRarityBlue{0.28f, 0.64f, 0.96f, 1};
inline constexpr eng::Color ColRarityPurple{0.72f, 0.42f, 0.96f, 1};
inline constexpr eng::Color ColRarityOrange{0.96f, 0.56f, 0.18f, 1};

/// The colours that the player can choose for avatar parts and for the skin.
extern const std::array<eng::Color, 16> V531PcAvatarPaletteColors, V539PcSkinTonePaletteColors;

/// The masks around the sniper scope.
inline constexpr eng::Color ScopeOuterTranslucentTint{0.015f, 0.024f, 0.042f, 0.54f};

inline constexpr PerClass<eng::Color> OccColors{
    {{0.22f, 0.78f, 0.96f}, {0.98f, 0.54f, 0.2f}, {0.74f, 0.36f, 0.98f}, {0.24f, 0.88f, 0.48f}}};

// Rarity: grade 2 and below green, 3 blue, 4 purple, 5 and above orange

const eng::Color& ResolveAuthenticRarityColor(int grade);
inline const eng::Color& ResolveGradeColor(int grade) { return ResolveAuthenticRarityColor(grade); }
/// A dark card blended towards the rarity colour.
eng::Color ResolveAuthenticRarityCardTint(int grade, bool active);
eng::Color ResolveHarmonizedRarityBorderColor(int grade, bool active);
std::string_view ResolveAuthenticRarityLabelVi(int grade);
int GetAuthenticRaritySortBucket(int grade);

// Themes

enum class OmbreTheme {
    StarGlass,
    GoldSolar,
    SkySapphire,
    RubyFlame,
    EmeraldAurora,
    AmethystStar,
    DarkTrack
};

struct OmbrePalette {
    eng::Color rimTop, rimBot, fillTop, fillMid, fillBot, glowAccent;
};
/// An unknown theme is StarGlass. SkySapphire is a warm bronze.
const OmbrePalette& ResolveOmbrePalette(OmbreTheme theme);
/// The theme that suits a button's background and border.
OmbreTheme ClassifyOmbreTheme(const eng::Color& background, const eng::Color& border);

/// The two gradient colours of a text. Dark text has no gradient.
struct TextOmbreStops {
    eng::Color top, bottom;
    bool isDarkInk;
};
TextOmbreStops ResolveTextOmbreStops(const eng::Color& base);

/// What a text is drawn in: exactly the given color, or one of the gradients.
struct TextInk {
    constexpr TextInk(const eng::Color& exact) : Tone(exact) {}
    constexpr TextInk(float red, float green, float blue, float alpha = 1) : Tone(red, green, blue, alpha) {}
    constexpr TextInk withAlpha(float alpha) const {
        TextInk ink = *this;
        ink.Tone.a = alpha;
        return ink;
    }

    eng::Color Tone;
    bool IsGradient = false;
};
/// The gradient nearest to the color, for one that isn't known beforehand. A soft color comes out white.
constexpr TextInk GradientInk(const eng::Color& color) {
    TextInk ink = color;
    ink.IsGradient = true;
    return ink;
}
inline constexpr TextInk InkWhite = GradientInk(kWhite);
inline constexpr TextInk InkGold = GradientInk(ColGold);
inline constexpr TextInk InkSky = GradientInk({0.5f, 0.9f, 1});
inline constexpr TextInk InkGreen = GradientInk(ColRarityGreen);
inline constexpr TextInk InkViolet = GradientInk(ColRarityPurple);

} // namespace lumivex
