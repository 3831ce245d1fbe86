#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/object.h"

#include <string_view>

/// Parts that ride on one bone as they are.
namespace lumivex {

class PdeSkeletonAnimator;
struct CustomAvatarDiyProfile;

/// Both ears on the head. Masks that cover the head have none.
void AttachChibiEars(eng::Object& characterRoot, PdeSkeletonAnimator& skel, const AvatarCardDefinition& card,
                     const CustomAvatarDiyProfile* diy);

/// A hat, a pin, a bow tie … `slotIndex` counts those that the character has already, so that they lie side
/// by side. One whose mesh has bones is skinned like any other part.
void AttachMovableCustomTrinket(eng::Object& characterRoot, PdeSkeletonAnimator& skel, std::string_view token,
                                const AvatarPartSpec& tintSpec, int slotIndex);

} // namespace lumivex
