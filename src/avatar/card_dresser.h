#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/object.h"

#include <string_view>

namespace lumivex {

class PdeSkeletonAnimator;

/// Dresses a new character whose skeleton is loaded: body, face, hair, clothes, trinkets and wings. Parts
/// without art are left out. `applyCustomOverrides` is for the local player's own hero: his own look, dye,
/// rings and badge. False only when something is none.
///
/// Cards of other players are outside input: whatever they hold changes nothing but this character's look.
bool BuildCardOntoCharacter(eng::Object* characterRoot, PdeSkeletonAnimator* skel,
                            const AvatarCardDefinition* card, std::string_view optionalWingMeshId,
                            bool applyCustomOverrides);

} // namespace lumivex
