/*
 * Builds the match features once and hands out references to them, which stay valid as long as the
 * facade lives.
 */
#include "battle/match/match_facade.h"

#include "battle/match/class_defaults.h"
#include "battle/match/hero_spawn.h"
#include "battle/match/lobby_entry.h"
#include "battle/match/match_frame.h"
#include "battle/match/match_start.h"

namespace lumivex {

/// Each feature may use those before it.
struct MatchFacade::Features {
    Features(BattleState& state, const Lower& lower)
        : classes(state, lower.Showroom, lower.Skills), lobby(state, lower), hero(state, lower),
          frame(state, lower), start(state, lower, hero, frame) {}

    // The order is binding: members are constructed as declared, and MatchStart receives
    // references to hero and frame, so both must stand above it.
    ClassDefaults classes;
    LobbyEntry lobby;
    HeroSpawn hero;
    MatchFrame frame;
    MatchStart start;
};

MatchFacade::MatchFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// Defined here because unique_ptr can delete Features only where the type is complete.
MatchFacade::~MatchFacade() = default;

ClassDefaults& MatchFacade::Classes() { return _features->classes; }
LobbyEntry& MatchFacade::Lobby() { return _features->lobby; }
HeroSpawn& MatchFacade::Hero() { return _features->hero; }
MatchFrame& MatchFacade::Frame() { return _features->frame; }
MatchStart& MatchFacade::Start() { return _features->start; }

} // namespace lumivex
