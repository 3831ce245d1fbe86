#pragma once

#include "avatar/actors/built_actor.h"

#include <string_view>

namespace lumivex {

/// An expedition boss at one of its stages, or one of its minions, with the weapons on its limbs. An empty id
/// is the first boss; an override from 0 to 2 picks the minion. The result has no sockets or muzzle.
BuiltActor BuildAnimatedBossOrMonster(std::string_view meshId, int bossStage, bool isMonsterMinion,
                                      int minionArchetypeOverride = -1);

void AttachBossOrMonsterLimbWeapons(eng::Object* root, PdeSkeletonAnimator* animator,
                                    std::string_view modelKey, int bossStage, bool isMonsterMinion);

} // namespace lumivex
