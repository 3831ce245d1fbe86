#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/object.h"

namespace lumivex {

class PdeSkeletonAnimator;
struct CustomAvatarDiyProfile;

/// Builds the eyes, mouth and nose of a card on a character's head, and the `ChibiFaceExpressionAnimator`
/// that animates them. Under a mask that hides the face only parts that the card names explicitly are drawn.
void BuildFace(eng::Object& characterRoot, PdeSkeletonAnimator& skel, const AvatarCardDefinition& card,
               const CustomAvatarDiyProfile* diy, bool hidden);

} // namespace lumivex
