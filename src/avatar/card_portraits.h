#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/texture.h"

#include <string>
#include <string_view>

/// Pictures of cards for the lobby: the hero who wears it, posed in a small studio far from everything.
namespace lumivex {

/// Rendered inside the call the first time, then kept. An empty pose follows the card's expression. None
/// without a content store, a card or the heroes' skeleton. Nothing of the studio outlives the call, whatever
/// fails.
eng::Ref<eng::Sprite> RenderAvatarCardPortraitSprite(const AvatarCardDefinition* card,
                                                     bool applyCustomOverrides,
                                                     std::string_view poseKey = {});
std::string ResolveEmotionPoseKey(int emotionIndex);
/// The player's state and the content store say when: cards changed, caches flushed.
void InvalidateCardPortraitCache();

} // namespace lumivex
