/*
 * Gives some mode features empty bodies, so that calls to them link and do nothing.
 * ObjectiveProps::BuildModeObjectives has a body in objective_props.cpp too, so a program can link
 * just one of the two.
 */
#include "battle/modes/objective_props.h"
#include "battle/modes/objectives.h"
#include "battle/modes/pickups.h"
#include "battle/modes/roster.h"
#include "battle/modes/tutorial.h"

namespace lumivex {

void Pickups::UpdateMapSupplyItems(float) {}
void ObjectiveProps::BuildModeObjectives() {}
std::string_view GetTutorialHintKey(const BattleState&) { return {}; }
void Tutorial::BuildNoviceTutorialCourse() {}
void Tutorial::UpdateTutorialProgress(float, const glm::vec2&, const glm::vec2&) {}
void Objectives::UpdateModeObjectives(float) {}
void Objectives::RequestObjectiveInteract() {}
void Roster::SpawnBots() {}

} // namespace lumivex
