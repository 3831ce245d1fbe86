#pragma once

#include "avatar/actors/built_actor.h"
#include "content/catalogs/avatar_card.h"
#include "content/occupation.h"
#include "engine/texture.h"

#include <string>

namespace lumivex {

/// Describes the hero to build. Negative values mean the value from the player's state.
struct HeroAppearance {
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    int AvatarCardIndex = -1; ///< an index in the content store's card list
    std::string WeaponId, WingMeshId;
    eng::Color TeamColor;
    bool ShowTeamRing = false;
    bool IsLocalPlayer = false; ///< uses the player's custom appearance and pet
    int WeaponRefitLevel = -1;
    int GenderOverride = -1, FormOverride = -1;
    AvatarCardRef ExplicitCard; ///< takes precedence over everything else
};

/// Composes the texture of the body of a bot or another player, which takes longer than the rest of building
/// the hero. Keep it until the hero is built, who then finds it in the cache.
eng::Ref<eng::Texture> ComposeBodyTexture(const HeroAppearance& appearance);

/// "LumivexChibiHero" with card, wings, pet and weapon, standing idle. Falls back to a plain body if the
/// skeleton file is missing.
BuiltActor BuildAnimatedChibiHero(const HeroAppearance& appearance);

} // namespace lumivex
