#pragma once

#include "engine/space.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

struct AvatarCardDefinition;
struct AvatarPartSpec;

/// Of a part that is taken off: a list without tokens. An empty text would show the card's own part.
inline constexpr std::string_view kNothingWorn = "|";

/// One chosen part. Trinket and decal parts hold several tokens, joined by "|".
struct DiyPartChannelConfig {
    std::string Token;
    int ColorCount = 3;
    eng::Color C1{0.5f, 0.5f, 0.5f}, C2{0.5f, 0.5f, 0.5f}, C3{0.5f, 0.5f, 0.5f};
};

/// What the card itself wears there, in its colours. Has no name without such a part, and for trinkets.
AvatarPartSpec PartOfCard(const AvatarCardDefinition& card, int partType);

/// Whether a part keeps its colours when one token replaces the other. Plain skins do.
bool KeepsColors(std::string_view oldToken, std::string_view newToken);

/// A per-class custom appearance, built part by part. It overrides the equipped card; unset parts come from
/// the card. Part types are those of `AvatarPart`.
struct CustomAvatarDiyProfile {
    std::map<int, DiyPartChannelConfig> Parts;
    glm::vec2 EyeOffset{0};
    float EyeRotDeg = 0;
    float EyeScaleMul = 1;
    glm::vec2 MouthOffset{0};
    float MouthScaleMul = 1;
    glm::vec2 NoseOffset{0};
    float NoseScaleMul = 1;
    int Revision = 0; ///< incremented on every change, so that renderers can detect it

    DiyPartChannelConfig& GetOrCreate(int partType) { return Parts[partType]; }
    /// Empty when the part is not chosen.
    std::string GetToken(int partType) const;
    /// None while the skin is the card's, or painted.
    std::optional<eng::Color> OwnSkinColor() const;
    /// An empty token removes the part. A new token applies its default colours unless `KeepsColors` says
    /// otherwise; ears take that of the own skin.
    void SetPart(int partType, std::string_view token, const std::optional<eng::Color>& c1 = {},
                 const std::optional<eng::Color>& c2 = {}, const std::optional<eng::Color>& c3 = {});
    /// Returns true if the token was added. A full part drops its oldest token.
    bool ToggleMultiAccessoryToken(int partType, std::string_view token, int maxLayered);
    /// A part without a token first takes the equipped card's, with its other colours.
    void SetChannelColor(int partType, int channelIdx, const eng::Color& color,
                         const AvatarCardDefinition* fallbackCard);
    void ClearAll();
    bool HasAnyOverride() const;

    /// Takes the colours from the part's template, or else from its type. An explicit token overrides the
    /// part's own.
    static void ApplyAuthenticDefaultPartColors(int partType, DiyPartChannelConfig& part,
                                                std::string_view explicitToken = {});

private:
    void ColorEarsLikeSkin();
};

} // namespace lumivex
