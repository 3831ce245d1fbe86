#pragma once

#include "content/catalogs/avatar_card.h"
#include "content/occupation.h"

#include <string>
#include <string_view>

namespace lumivex {

// Pose keys that the showroom chooses itself.
inline constexpr std::string_view kPoseArmedIdle = "stdidlemenu";
inline constexpr std::string_view kPoseBattleIdle = "battleidle";
inline constexpr std::string_view kPoseOutfit = "avatar_room";
inline constexpr std::string_view kPoseUnarmedIdle = "idlea";
inline constexpr std::string_view kPoseSeated = "gaddi_idle";

/// A shop item that the hero wears without owning it.
struct TryOnState {
    /// The front view of an outfit or a try-on. The battle's front camera is a different flag.
    bool IsFrontPreviewActive = false;
    std::string PreviewTryOnLabel;
    std::string PreviewOverrideWeaponId, PreviewOverrideWingId;
    int PreviewOverrideCardIdx = -1;

    bool HasTemporaryTryOnPreview() const {
        return !PreviewOverrideWeaponId.empty() || !PreviewOverrideWingId.empty() ||
               PreviewOverrideCardIdx >= 0;
    }
};

/// Another player's hero, shown in place of the own.
struct InspectionState {
    std::string InspectedPlayerName;
    std::string InspectedWeaponId, InspectedWingId;
    int InspectedRefitLevel = -1;
    int InspectedCardIndex = -1;
    Occupation InspectedOcc = Occupation::None;
    int InspectedRankTier = 1;
    int InspectedGender = -1, InspectedForm = -1; ///< of the class's own outfit; -1 is the player's choice

    bool IsInspectingRemote() const { return !InspectedPlayerName.empty(); }
};

/// What the showroom shows. A change takes effect with the next rebuild of the hero.
struct ShowroomState {
    std::string ShowroomPoseKey{kPoseArmedIdle};
    bool UseRankThroneInShowroom = false;
    bool ForceHideWingsForCharCreate = false; ///< also hides the pet and the throne
    float ShowroomHoldRotateDir = 0;          ///< -1, 0 or 1; turns the hero while it is not 0
    AvatarCardRef PreviewDraftCard;           ///< of the avatar workshop
    bool IsAvatarWorkshopHeadZoom = false;
    TryOnState TryOn;
    InspectionState Inspection;
};

} // namespace lumivex
