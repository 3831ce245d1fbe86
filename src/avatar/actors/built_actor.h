#pragma once

#include "engine/object.h"
#include "models/animation/skeleton_animator.h"

#include <functional>

namespace lumivex {

/// A newly built actor and the parts its owner needs. Destroying the root destroys everything.
struct BuiltActor {
    eng::Ref<eng::Object> Root;
    eng::Ref<PdeSkeletonAnimator> Animator; ///< null for a boss without a skeleton
    eng::Ref<eng::Object> WeaponSocketR, WeaponSocketL;
    eng::Ref<eng::Object> MuzzleTip; ///< null without a weapon
};

/// Filled by the battle; if absent, the first weapon is used.
struct BattleSlots {
    std::function<int()> ActiveWeaponSlot;
    std::function<bool()> InBattle;
};
BattleSlots& BattleOfHeroes();

/// The coloured disc at an actor's feet.
void AddTeamRing(eng::Object& root, const eng::Color& color, float width);

} // namespace lumivex
