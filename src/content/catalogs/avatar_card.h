#pragma once

#include "engine/record.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// Avatar cards: one complete appearance of a hero each. The same records are stored with the player's own
/// cards and sent to the other players of a room.
namespace lumivex {

/// The colour of a hero's skin where none was chosen.
inline constexpr eng::Color kDefaultSkinColor{202 / 255.0f, 165 / 255.0f, 146 / 255.0f};

/// One part of a card. A part without a name is absent: `if (card.Hair) …`.
struct AvatarPartSpec {
    std::string
        Name; ///< a token; dress layers have a folder before it ("trousers/…"), movable trinkets "custom/"
    int Order = 0;      ///< paint order of dress layers
    int ColorCount = 0; ///< how many tints are used; clamped to 3
    eng::Color C1{0.5f, 0.5f, 0.5f}, C2{0.5f, 0.5f, 0.5f}, C3{0.5f, 0.5f, 0.5f};
    // Face parts: the decal's placement. Only eyes have a right one.
    glm::vec2 LeftOffset{0};
    float LeftRot = 0; ///< radians
    glm::vec2 LeftScale{1};
    glm::vec2 RightOffset{0};
    float RightRot = 0;
    glm::vec2 RightScale{1};

    explicit operator bool() const { return !Name.empty(); }
};
ENG_RECORD(AvatarPartSpec, Name, Order, ColorCount, C1, C2, C3, LeftOffset, LeftRot, LeftScale, RightOffset,
           RightRot, RightScale)

/// Positions and rotations are those of the resting ears, in the character root's space.
struct AvatarEarSpec {
    std::string Name;
    glm::vec3 LeftPos{-0.205f, 0.965f, 0.02f};
    glm::quat LeftRot = eng::quatXyzw(0.5118975f, -0.4416371f, 0.5821580f, 0.4516743f);
    glm::vec3 RightPos{0.205f, 0.965f, 0.02f};
    glm::quat RightRot = eng::quatXyzw(0.6037855f, 0.3522082f, -0.5534701f, 0.4528391f);
    int ColorCount = 0;
    eng::Color C1{206 / 255.0f, 165 / 255.0f, 135 / 255.0f}, C2{0.5f, 0.5f, 0.5f}, C3{0.5f, 0.5f, 0.5f};

    explicit operator bool() const { return !Name.empty(); }
};
ENG_RECORD(AvatarEarSpec, Name, LeftPos, LeftRot, RightPos, RightRot, ColorCount, C1, C2, C3)

struct AvatarCardDefinition {
    int Sid = 0; ///< from 100001; above 949999 player-created
    std::string DisplayKey;
    std::string DisplayName;
    int Grade = 0;
    int Price = 99;
    int EmotionIndex = 0; ///< 0 to 8
    int EditRevision = 0; ///< part of the cache key of every image of the card
    bool IsCustomDiyCard = false;
    AvatarPartSpec Skin, Eye, Mouth, Nose;
    AvatarEarSpec Ear;
    AvatarPartSpec Beard, Hair, Helmet;
    std::vector<AvatarPartSpec> DressLayers; ///< painted over the skin, by `Order`
    std::vector<AvatarPartSpec> TrinketsAboveNeck, TrinketsUpper, TrinketsLower;
};
ENG_RECORD(AvatarCardDefinition, Sid, DisplayKey, DisplayName, Grade, Price, EmotionIndex, EditRevision,
           IsCustomDiyCard, Skin, Eye, Mouth, Nose, Ear, Beard, Hair, Helmet, DressLayers, TrinketsAboveNeck,
           TrinketsUpper, TrinketsLower)

/// Cards are shared: clone one before changing it.
using AvatarCardRef = std::shared_ptr<AvatarCardDefinition>;

/// Parses a card from another player or an old save. Null for malformed JSON; each list is limited to 64
/// parts.
AvatarCardRef CardFromJson(std::string_view json);

} // namespace lumivex
