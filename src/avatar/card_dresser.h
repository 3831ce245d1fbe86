#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/object.h"

#include <string_view>

namespace lumivex {

class PdeSkeletonAnimator;

/// Dresses a new character whose skeleton is loaded: body, face, hair, clothes, trinkets and wings. Parts
/// without art are skipped. `applyCustomOverrides` is for the local player's own hero: custom appearance,
/// dye, rings and badge. Returns false only if an argument is null.
///
/// Cards of other players are untrusted input: their contents can affect only this character's appearance.
bool BuildCardOntoCharacter(eng::Object* characterRoot, PdeSkeletonAnimator* skel,
                            const AvatarCardDefinition* card, std::string_view optionalWingMeshId,
                            bool applyCustomOverrides);

} // namespace lumivex
