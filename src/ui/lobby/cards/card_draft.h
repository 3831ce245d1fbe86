#pragma once

#include "content/catalogs/card_catalog.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The rules by which the avatar workshop reads and changes its draft card. Tokens on a draft compare without
/// regard to case, and every change raises its `EditRevision`.
namespace lumivex {

class LumivexDataManager;

/// Of one multi-layer type; one more drops the oldest.
inline constexpr int kMaxLayeredParts = 6;

constexpr bool IsMultiLayerPcAvatarPartType(AvatarPart type) {
    return type >= AvatarPart::Decal && type <= AvatarPart::LowerTrinket;
}
constexpr bool IsOptionalPcAvatarPartType(AvatarPart type) {
    return type >= AvatarPart::Eye && type <= AvatarPart::LowerTrinket;
}
/// Eyes, mouth and nose.
constexpr bool IsMovableFacePart(AvatarPart type) {
    return type >= AvatarPart::Eye && type <= AvatarPart::Nose;
}
/// A skin with a single colour channel.
bool IsOneColorSkin(std::string_view token);

std::vector<std::string> GetFullPcWorkshopPartPool(LumivexDataManager& content, Occupation occ, int gender,
                                                   AvatarPart type);

/// The first part of that type, without its folder; empty for none.
std::string GetCurrentPartTokenOnDraft(const AvatarCardDefinition& draft, AvatarPart type);
/// The first dress layer below `prefix`, without it. The option asks for a negative order, or for none.
std::string FindDressTokenOnDraft(const AvatarCardDefinition& draft, std::string_view prefix,
                                  std::optional<bool> negativeOrderOnly = {});
/// An empty token asks whether the type is empty.
bool IsPartEquippedOnDraft(const AvatarCardDefinition& draft, AvatarPart type, std::string_view token);
int CountEquippedMultiPartsOnDraft(const AvatarCardDefinition& draft, AvatarPart type);

struct PartColors {
    int Count = 3;
    eng::Color C1{0.5f, 0.5f, 0.5f}, C2{0.5f, 0.5f, 0.5f}, C3{0.5f, 0.5f, 0.5f};
    int EarType = 0;
};
/// The content store's template for the part, else the fallback.
PartColors ResolvePcPartTemplateColors(AvatarPart type, std::string_view token, const PartColors& fallback);

/// An empty token takes the type off; a multi-layer part that is on already is taken off. Returns the token
/// that colours go to from now on: empty after a part was taken off.
std::string ApplyPartToDraftAvatarCard(AvatarCardDefinition& draft, AvatarPart type, std::string_view token);
/// Of a multi-layer type it colours the focused part, or all of them when that one is not on the draft.
void ApplyColorToDraftAvatarPart(AvatarCardDefinition& draft, AvatarPart type, int channel,
                                 const eng::Color& color, std::string_view focusedToken);

struct FaceNudge {
    glm::vec2 Offset{0};
    float Rotation = 0; ///< radians
    float Scale = 1;
    bool Reset = false;
};
/// The right eye mirrors the left one.
void NudgeDraftFacePart(AvatarCardDefinition& draft, AvatarPart type, const FaceNudge& nudge);

/// How the showroom's hero reacts to a change of that type.
std::string_view ResolvePcTryOnReactionKey(AvatarPart type);

} // namespace lumivex
