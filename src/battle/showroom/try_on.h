#pragma once

#include <string_view>

namespace lumivex {

struct BattleState;
class Showroom;
struct ShowroomState;

/// Shows shop items and outfits on the showroom hero without equipping them. Nothing starts during a battle.
class TryOn {
public:
    TryOn(const BattleState& battle, ShowroomState& shown, Showroom& stage)
        : _battle(battle), _shown(shown), _stage(stage) {}

    /// Empty ids and a negative card index keep what the hero has equipped.
    void PreviewTryOnItem(std::string_view label, std::string_view weaponId, std::string_view wingId,
                          int cardIdx, float targetScreenX);
    /// Rebuilds the hero only when something was shown.
    void ClearFrontPreviewState(bool refreshHero);
    void TogglePcFrontPreview(float targetScreenX, bool unarmedOutfitPose);

private:
    const BattleState& _battle;
    ShowroomState& _shown;
    Showroom& _stage;
};

} // namespace lumivex
