#pragma once
#include "ui/widgets/anchors.h"

namespace eng {
class Object;
}

namespace lumivex {

struct ExpeditionState;

/// The bot difficulty of a raid. A room carries the same number in its sub-mode field.
constexpr int ExpeditionDifficultyTier(bool elite) { return elite ? 2 : 1; }

/// The boss map that a stage stands for, or -1 without boss maps.
int BossMapOfStage(int stageIndex);

/// The book in which a raid's difficulty and stage are chosen, and where a stage is swept. `expedition` must
/// outlive it.
void BuildV532VienChinhParchmentBookWidget(eng::Object* parent, ExpeditionState& expedition,
                                           const Anchors& at);

} // namespace lumivex
