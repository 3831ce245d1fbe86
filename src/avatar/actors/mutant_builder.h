#pragma once

#include "avatar/actors/built_actor.h"

#include <string>

namespace lumivex {

struct BuiltMutant : BuiltActor {
    std::string MeleeWeaponId;
};
/// A mutant of the zombie mode (0 to 5; other values are clamped), or the hero who hunts them.
BuiltMutant BuildAnimatedZombieOrHeroActor(int mutantArchetype, bool isHeroHunter,
                                           const eng::Color& ringColor);

} // namespace lumivex
