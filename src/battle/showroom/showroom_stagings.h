#pragma once

#include "content/catalogs/avatar_card.h"

#include <string_view>

namespace lumivex {

struct BattleState;
struct LeaderboardEntryInfo;
class Showroom;
struct ShowroomState;

/// Shows another player's hero, or a card that is being designed, on the showroom's stage.
class ShowroomStagings {
public:
    ShowroomStagings(const BattleState& battle, ShowroomState& shown, Showroom& stage)
        : _battle(battle), _shown(shown), _stage(stage) {}

    /// The local player's own entry ends an inspection.
    void InspectLeaderboardEntry(const LeaderboardEntryInfo& entry);

    /// Does nothing without a draft or in battle. The reaction key may be empty.
    void PreviewDraftAvatarCard(AvatarCardRef draft, float targetScreenX, bool zoomHead,
                                std::string_view reactionKey);
    void ClearDraftAvatarCardPreview(bool refreshHero, float targetScreenX);

private:
    const BattleState& _battle;
    ShowroomState& _shown;
    Showroom& _stage;
};

} // namespace lumivex
