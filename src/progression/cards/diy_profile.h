#pragma once

#include "engine/space.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

struct AvatarCardDefinition;

/// One chosen part. Trinket and decal parts hold several tokens, joined by "|".
struct DiyPartChannelConfig {
    std::string Token;
    int ColorCount = 3;
    eng::Color C1{0.5f, 0.5f, 0.5f}, C2{0.5f, 0.5f, 0.5f}, C3{0.5f, 0.5f, 0.5f};
};

/// The look that a player builds part by part for a class. It lies over the worn card; what it doesn't name
/// is the card's. Part types are those of `AvatarPart`.
struct CustomAvatarDiyProfile {
    std::map<int, DiyPartChannelConfig> Parts;
    glm::vec2 EyeOffset{0};
    float EyeRotDeg = 0;
    float EyeScaleMul = 1;
    glm::vec2 MouthOffset{0};
    float MouthScaleMul = 1;
    glm::vec2 NoseOffset{0};
    float NoseScaleMul = 1;
    int Revision = 0; ///< grows with every change; who draws it compares

    DiyPartChannelConfig& GetOrCreate(int partType) { return Parts[partType]; }
    /// Empty when the part is not chosen.
    std::string GetToken(int partType) const;
    /// An empty token takes the part out. A new token brings its default colours, except from one plain skin
    /// to another.
    void SetPart(int partType, std::string_view token, const std::optional<eng::Color>& c1 = {},
                 const std::optional<eng::Color>& c2 = {}, const std::optional<eng::Color>& c3 = {});
    /// True when the token was added. A full part loses its oldest one.
    bool ToggleMultiAccessoryToken(int partType, std::string_view token, int maxLayered);
    /// A part without a token first takes that of the worn card, so that the colour has something to sit on.
    void SetChannelColor(int partType, int channelIdx, const eng::Color& color,
                         const AvatarCardDefinition* fallbackCard);
    void ClearAll();
    bool HasAnyOverride() const;

    /// From the part's template, else by its type. An explicit token stands for the part's own.
    static void ApplyAuthenticDefaultPartColors(int partType, DiyPartChannelConfig& part,
                                                std::string_view explicitToken = {});
};

} // namespace lumivex
