#pragma once

#include "engine/space.h"
#include "net/match_claims.h"

#include <string_view>

/// What the rules of the capture point, the flagpoles and the treasure share.
namespace lumivex {

struct BattleState;
struct ObjectivePrompt;
enum class GoalOwner;
enum class ObjectiveChannel;

/// Flags and treasure end when a side reaches it.
inline constexpr int kObjectiveWinScore = ScoreToWin(GameMode::CaptureTheFlag);

/// Who stands in a circle. The hero is counted among blue.
struct ZoneCount {
    int Blue = 0, Red = 0;
    bool HasPlayer = false;

    bool IsContested() const { return Blue > 0 && Red > 0; }
    bool IsEmpty() const { return Blue == 0 && Red == 0; }
};
/// Heights don't count.
ZoneCount CountInZone(const BattleState& state, const glm::vec3& center, float radius);

/// A capture gauge runs from +1 for blue to -1 for red; nobody's end is 0.
float GaugeEndOf(GoalOwner ownerTeam);
/// The gauge of an empty zone moves back to its owner's end.
float DriftGauge(float gauge, GoalOwner ownerTeam, float dt);

/// Adds points for an owner of objectives, up to the winning score.
void AddObjectiveScore(BattleState& state, GoalOwner ownerTeam, int points);

/// Shows the objective button in this frame. True when it was pressed; the press is used up.
bool OfferObjectiveButton(BattleState& state, std::string_view label, std::string_view iconPath);
void StartObjectiveChannel(ObjectivePrompt& prompt, ObjectiveChannel kind, float seconds);
/// True when the channel has run for its whole duration.
bool AdvanceObjectiveChannel(ObjectivePrompt& prompt, float dt);
/// The progress keeps its last value.
void EndObjectiveChannel(ObjectivePrompt& prompt);

} // namespace lumivex
