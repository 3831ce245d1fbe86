#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace lumivex {

/// What a grenade does where it bursts, beside its damage.
enum class ThrownEffect : std::uint8_t { Blast, Concussion, Smoke, MagneticField };

struct ThrownExplosion {
    std::string_view Path = "vfx/vfx_s_bow_explosion.vfx.cache"; ///< empty for none
    float Scale = 1.12f, Lift = 0.08f;
};

/// A grenade that is thrown, as a battle item or as a weapon.
struct ThrownItem {
    std::string_view Folder; ///< of its model, below "mesh/weapon/"
    int Damage = 550;        ///< as a battle item; a weapon has its own
    float Radius = 5;
    float MinWeaponRadius = 0; ///< of the weapon
    ThrownEffect Effect = ThrownEffect::Blast;
    bool OpensPetals = false; ///< and tumbles; its model has the skeleton and clips of "grenade_52"
    std::string_view Trail = "vfx/vfx_grenade_trail.vfx.cache"; ///< empty for none
    ThrownExplosion Explosion{};
};

extern const std::span<const ThrownItem> AllThrownItems;

/// By a folder, a model id or any lower-case text that contains the folder. An unknown grenade gets a plain
/// one's row.
const ThrownItem& ThrownItemOf(std::string_view model);

} // namespace lumivex
