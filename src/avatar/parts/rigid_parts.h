#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/object.h"

#include <string_view>

/// Parts attached rigidly to a single bone.
namespace lumivex {

class PdeSkeletonAnimator;
struct CustomAvatarDiyProfile;

/// Both ears on the head. Below some helmets there are none; the helmet may be another than the card's.
void AttachChibiEars(eng::Object& characterRoot, PdeSkeletonAnimator& skel, const AvatarCardDefinition& card,
                     const CustomAvatarDiyProfile* diy, std::string_view helmet);

/// Attaches a trinket such as a hat, pin or bow tie. `slotIndex` is the number already attached, so that they
/// are placed side by side. A trinket whose mesh has bones is skinned like any other part.
void AttachMovableCustomTrinket(eng::Object& characterRoot, PdeSkeletonAnimator& skel, std::string_view token,
                                const AvatarPartSpec& tintSpec, int slotIndex);

} // namespace lumivex
