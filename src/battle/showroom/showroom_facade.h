#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ViewFacade;
struct ShowroomState;
class Pedestal;
class Showroom;
class TryOn;
class ShowroomStagings;

/// The hero on the lobby's stage.
class ShowroomFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        ViewFacade& View;
    };

    ShowroomFacade(BattleState& state, const Lower& lower);
    ~ShowroomFacade();

    ShowroomState& State();       ///< showroom_state.h
    Pedestal& Terrace();          ///< pedestal.h
    Showroom& Stage();            ///< showroom.h
    TryOn& Previews();            ///< try_on.h
    ShowroomStagings& Stagings(); ///< showroom_stagings.h

    /// Hides the stage and ends an inspection.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
