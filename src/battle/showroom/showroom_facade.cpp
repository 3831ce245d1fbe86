/*
 * Builds the showroom's features in one private struct and hands out references to them. The
 * stage, the try-on and the stagings share one ShowroomState, so what one of them writes the
 * others see. The references hold as long as the facade lives.
 */
#include "battle/showroom/showroom_facade.h"

#include "battle/showroom/pedestal.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_stagings.h"
#include "battle/showroom/showroom_state.h"
#include "battle/showroom/try_on.h"
#include "battle/view/view_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct ShowroomFacade::Features {
    Features(BattleState& battle, const Lower& folders) : state(battle), lower(folders) {}

    BattleState& state;
    Lower lower;

    ShowroomState shown;
    Pedestal pedestal;
    // Members are initialised in the order of their declaration, so the state, the folders,
    // `shown` and the pedestal must stay above the stage.
    Showroom stage{state, shown, lower.View.Cameras(), pedestal};
    TryOn tryOn{state, shown, stage};
    ShowroomStagings stagings{state, shown, stage};
};

ShowroomFacade::ShowroomFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// Defined where Features is complete, because the unique_ptr needs the whole type to delete it.
ShowroomFacade::~ShowroomFacade() = default;

ShowroomState& ShowroomFacade::State() { return _features->shown; }
Pedestal& ShowroomFacade::Terrace() { return _features->pedestal; }
Showroom& ShowroomFacade::Stage() { return _features->stage; }
TryOn& ShowroomFacade::Previews() { return _features->tryOn; }
ShowroomStagings& ShowroomFacade::Stagings() { return _features->stagings; }

void ShowroomFacade::ResetForMatch() {
    _features->stage.HideStage();
    _features->stage.ClearShowroomInspection(true);
}

} // namespace lumivex
