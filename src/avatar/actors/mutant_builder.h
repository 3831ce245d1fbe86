#pragma once

#include "avatar/actors/built_actor.h"

#include <string>

namespace lumivex {

struct BuiltMutant : BuiltActor {
    std::string MeleeWeaponId;
};
/// A mutant of the zombie mode (0 to 5; numbers outside count as the nearest), or the hero who hunts them.
BuiltMutant BuildAnimatedZombieOrHeroActor(int mutantArchetype, bool isHeroHunter,
                                           const eng::Color& ringColor);

} // namespace lumivex
