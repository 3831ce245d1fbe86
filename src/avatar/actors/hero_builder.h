#pragma once

#include "avatar/actors/built_actor.h"
#include "content/catalogs/avatar_card.h"

#include <string>

namespace lumivex {

/// Who is built. Below 0 means: as the player's state says.
struct HeroLook {
    int Occupation = 0;
    int AvatarCardIndex = -1; ///< a place in the content store's card list
    std::string WeaponId, WingMeshId;
    eng::Color TeamColor;
    bool ShowTeamRing = false;
    bool IsLocalPlayer = false; ///< wears his own look, and brings his pet
    int WeaponRefitLevel = -1;
    int GenderOverride = -1, FormOverride = -1;
    AvatarCardRef ExplicitCard; ///< goes before everything else
};
/// "LumivexChibiHero" with card, wings, pet and weapon, standing idle. A plain body without a skeleton file.
BuiltActor BuildAnimatedChibiHero(const HeroLook& look);

} // namespace lumivex
