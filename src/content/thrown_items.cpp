/*
 * Finds the data of a thrown grenade by looking for each row's folder inside a model's name. Rows
 * are tried from the top and the first match wins; a name that matches none gets `kPlain`.
 */
#include "content/thrown_items.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr std::string_view kFirework = "vfx/vfx_grenade_explosion_firework.vfx.cache";

// Kept out of the table, so it doesn't appear in `AllThrownItems`.
constexpr ThrownItem kPlain{.Folder = "grenade_01"};
// A row names only what differs from the defaults in `ThrownItem`. An omitted `Trail` or `Path`
// means the standard effect, while `{}` means none: "grenade_92" has no trail or explosion effect,
// but keeps the default damage of 550.
constexpr ThrownItem kItems[] = {
    {.Folder = "grenade_91",
     .Damage = 650,
     .Effect = ThrownEffect::Concussion,
     .OpensPetals = true,
     .Trail = {},
     .Explosion = {.Scale = 1.18f, .Lift = 0.1f}},
    {.Folder = "grenade_92",
     .Effect = ThrownEffect::Smoke,
     .OpensPetals = true,
     .Trail = {},
     .Explosion = {.Path = {}}},
    {.Folder = "grenade_93",
     .Damage = 680,
     .Effect = ThrownEffect::MagneticField,
     .OpensPetals = true,
     .Trail = {},
     .Explosion = {.Path = {}}},
    {.Folder = "grenade_52",
     .Damage = 880,
     .Radius = 4.6f,
     .MinWeaponRadius = 5.5f,
     .OpensPetals = true,
     .Trail = "vfx/vfx_grenade_52_trail.vfx.cache",
     .Explosion = {.Path = "vfx/vfx_grenade_52_explosion.vfx.cache", .Scale = 1.15f}},
    {.Folder = "grenade_22",
     .Explosion = {.Path = "vfx/vfx_s_grenade_explosion_22.vfx.cache", .Scale = 1.15f}},
    {.Folder = "grenade_29", .Explosion = {.Path = kFirework, .Scale = 1.15f}},
    {.Folder = "grenade_49",
     .Explosion = {.Path = "vfx/vfx_grenade_explosion_heart.vfx.cache", .Scale = 1.15f}},
    {.Folder = "grenade_50",
     .Explosion = {.Path = "vfx/vfx_grenade_explosion_turkey.vfx.cache", .Scale = 1.15f}},
    {.Folder = "grenade_88", .Trail = "vfx/vfx_grenade_88_trail.vfx.cache"},
    {.Folder = "ichigoz1_grenade", .Trail = "vfx/vfx_ichigoz1_grenade_trail.vfx.cache"},
};

} // namespace

const std::span<const ThrownItem> AllThrownItems = kItems;

// The result refers to static data, so it may be kept. "mesh/weapon/grenade_52/" finds the row
// with 880 damage.
const ThrownItem& ThrownItemOf(std::string_view model) {
    const auto* found = std::ranges::find_if(
        kItems, [&](const ThrownItem& item) { return model.find(item.Folder) != std::string_view::npos; });
    return found == std::end(kItems) ? kPlain : *found;
}

} // namespace lumivex
