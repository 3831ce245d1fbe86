#pragma once

#include "battle/effects/explosion_kind.h"
#include "content/weapon_class.h"

#include <string_view>

/// Which archive effects a shot or an explosion shows. Model ids are in lower case; an empty path is no
/// effect.
namespace lumivex {

struct MuzzleEffects {
    std::string_view Flash, Shell;
    float FlashScale = 1;
    std::string_view Backfire;   ///< behind the muzzle
    std::string_view SocketGlow; ///< at the muzzle, following the weapon
};
MuzzleEffects ChooseMuzzleEffects(WeaponClass weaponClass, std::string_view model);

struct ExplosionEffect {
    std::string_view Path;
    float Scale = 1;
    float Lift = 0.08f;
    float Life = 0;
};
struct ExplosionEffects {
    ExplosionEffect Main, Extra;
};
ExplosionEffects ChooseExplosionEffects(ExplosionKind kind, bool poisonCloud, std::string_view model);

} // namespace lumivex
