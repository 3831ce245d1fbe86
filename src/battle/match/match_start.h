#pragma once

#include "battle/match/match_facade.h"
#include "engine/object.h"

#include <string>

namespace lumivex {

struct MatchSetup;
class HeroSpawn;
class MatchFrame;

/// The music of a match on that map.
std::string_view MusicKey(const MatchSetup& setup, std::string_view mapCode);

/// Turns the lobby's selection into a running match, within one call.
class MatchStart {
public:
    MatchStart(BattleState& state, const MatchFacade::Lower& folders, HeroSpawn& hero, MatchFrame& frame)
        : _state(state), _folders(folders), _hero(hero), _frame(frame) {}

    /// Replaces a match that still runs. Whatever is missing or damaged falls back: a flat floor for the map.
    void StartBattle();
    /// On the tutorial's map, or on the selected one when that is missing.
    void StartNoviceTutorialBattle();

private:
    void SettleMode(const std::string& mapCode);
    void ArmCountdown();
    void StartMusic(const std::string& mapCode);
    eng::Ref<eng::Object> LoadMap() const;
    void JoinRoom();

    BattleState& _state;
    MatchFacade::Lower _folders;
    HeroSpawn& _hero;
    MatchFrame& _frame;
};

} // namespace lumivex
