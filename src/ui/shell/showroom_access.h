#pragma once

#include "battle/battle_controller.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/showroom/showroom_stagings.h"
#include "battle/showroom/showroom_state.h"
#include "battle/showroom/try_on.h"

#include <optional>

namespace lumivex {

/// Where the lobby's hero stands when the stage area is unavailable, as a fraction of the screen's width.
inline constexpr float kDefaultStageCenterX = 0.22f;

/// The parts of the battle controller that the menus use to pose and frame the hero.
struct ShowroomAccess {
    LumivexBattleController& Battle;
    ShowroomState& Shown;
    Showroom& Stage;
    TryOn& Previews;
    ShowroomStagings& Stagings;

    /// Clears the draft card, the try-on and the inspection without rebuilding the hero.
    void ClearPreviews() const {
        Stagings.ClearDraftAvatarCardPreview(false, kDefaultStageCenterX);
        Previews.ClearFrontPreviewState(false);
        Stage.ClearShowroomInspection(false);
    }
    /// The hero stands and holds the weapon from the next rebuild on.
    void ChooseStandingPose() const {
        Shown.UseRankThroneInShowroom = false;
        Shown.ShowroomPoseKey = kPoseArmedIdle;
    }
};

/// Empty without a battle controller.
inline std::optional<ShowroomAccess> FindShowroom() {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (!battle) return std::nullopt;
    ShowroomFacade& showroom = battle->Showroom();
    return ShowroomAccess{*battle, showroom.State(), showroom.Stage(), showroom.Previews(),
                          showroom.Stagings()};
}

} // namespace lumivex
