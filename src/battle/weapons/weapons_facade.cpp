#include "battle/weapons/weapons_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct WeaponsFacade::Features {
    Features(BattleState&, const Lower&) {}
};

WeaponsFacade::WeaponsFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
WeaponsFacade::~WeaponsFacade() = default;

void WeaponsFacade::ResetForMatch() {}

} // namespace lumivex
