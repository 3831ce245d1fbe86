#pragma once

#include "content/catalogs/avatar_card.h"
#include "engine/texture.h"

#include <string>
#include <string_view>

/// Card portraits for the lobby: a hero wearing the card, posed in a small studio far from the rest of the
/// scene.
namespace lumivex {

/// Rendered synchronously on first use, then cached; the cache keeps those of the last cards shown. An empty
/// pose follows the card's expression. Null without a content store, a card or the heroes' skeleton. The
/// studio is always destroyed before returning, even on failure.
eng::Ref<eng::Sprite> RenderAvatarCardPortraitSprite(const AvatarCardDefinition* card,
                                                     bool applyCustomOverrides,
                                                     std::string_view poseKey = {});
/// Whether `RenderAvatarCardPortraitSprite` would return at once.
bool IsAvatarCardPortraitCached(const AvatarCardDefinition& card, bool applyCustomOverrides,
                                std::string_view poseKey = {});
std::string ResolveEmotionPoseKey(int emotionIndex);
/// Called when the player's cards change or the content store flushes its caches.
void InvalidateCardPortraitCache();

} // namespace lumivex
