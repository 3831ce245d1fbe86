/*
 * Builds the hero's frame logic and his gestures behind a pointer and passes calls on to them, so
 * that users of the header don't need their definitions.
 */
#include "battle/player/player_facade.h"

#include "battle/player/avatar_gestures.h"
#include "battle/player/player_frame.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/view/view_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct PlayerFacade::Features {
    Features(BattleState& battle, const Lower& folders) : state(battle), lower(folders) {}

    // Members are initialised in the order of declaration: `state` and `lower` must stay above the
    // features built from them.
    BattleState& state;
    Lower lower;

    PlayerFrame frame{state, lower};
    AvatarGestures gestures{state, lower.View.Sights(), lower.Showroom.Stage()};
};

PlayerFacade::PlayerFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// Defined here because `unique_ptr` needs the complete `Features` to delete it.
PlayerFacade::~PlayerFacade() = default;

void PlayerFacade::UpdatePlayer(float dt) { _features->frame.UpdatePlayer(dt); }

PlayerFrame& PlayerFacade::Frame() { return _features->frame; }
AvatarGestures& PlayerFacade::Gestures() { return _features->gestures; }

void PlayerFacade::ResetForMatch() { _features->frame.ResetForMatch(); }

} // namespace lumivex
