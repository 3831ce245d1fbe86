#pragma once
#include "net/room_records.h"
#include "ui/widgets/anchors.h"

#include <string>
#include <string_view>
#include <vector>

namespace eng {
class Object;
}

namespace lumivex {

struct ExpeditionState;

/// The bot difficulty of a raid. A room carries the same number in its sub-mode field.
constexpr int ExpeditionDifficultyTier(bool elite) { return elite ? 2 : 1; }

constexpr bool IsEliteRaid(const CloudRoomDto& room) {
    return room.zombieSubMode > ExpeditionDifficultyTier(false);
}

/// The boss map that a stage stands for, or -1 without boss maps.
int BossMapOfStage(int stageIndex);
/// The stage whose boss map this is, or the first.
int StageOfBossMap(const std::vector<int>& bossMaps, int mapIndex);

std::string SquadRoomName(std::string_view mapTitle);
/// Tells the squad what its leader has chosen.
void SendSquadStage(const ExpeditionState& expedition);
/// Shows a member what the leader has chosen.
void TakeSquadStage(ExpeditionState& expedition, const CloudRoomDto& room);

/// The book in which a raid's difficulty and stage are chosen, and where a stage is swept. In a squad only
/// the leader chooses. `expedition` must outlive it.
void BuildV532VienChinhParchmentBookWidget(eng::Object* parent, ExpeditionState& expedition,
                                           const Anchors& at);

} // namespace lumivex
