#pragma once

#include "engine/object.h"
#include "models/animation/skeleton_animator.h"

#include <functional>

namespace lumivex {

/// A new actor, with what its owner needs of it. He destroys the root, and everything goes with it.
struct BuiltActor {
    eng::Ref<eng::Object> Root;
    eng::Ref<PdeSkeletonAnimator> Animator; ///< none for a boss without a skeleton
    eng::Ref<eng::Object> WeaponSocketR, WeaponSocketL;
    eng::Ref<eng::Object> MuzzleTip; ///< none without a weapon
};

/// Filled by the battle; without one the first weapon counts.
struct BattleSlots {
    std::function<int()> ActiveWeaponSlot;
    std::function<bool()> InBattle;
};
BattleSlots& BattleOfHeroes();

/// The coloured disc at an actor's feet.
void AddTeamRing(eng::Object& root, const eng::Color& color, float width);

} // namespace lumivex
