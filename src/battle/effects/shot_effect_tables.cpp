/*
 * Chooses the effects of a shot or an explosion from a weapon class or explosion kind and from
 * markers inside the model id. Nothing is loaded or kept here: both public functions just fill a
 * small struct of paths, scales and lifts, and the caller spawns what has a path. The class or
 * kind is decided first and the markers then vary the result. Where several markers are tested in
 * turn, the first match wins, so their order matters. The markers are in lower case, so the id has
 * to be lowered before the call.
 */
#include "battle/effects/shot_effect_tables.h"

#include "battle/effects/effect_paths.h"
#include "content/catalogs/name_parts.h"
#include "content/thrown_items.h"

namespace lumivex {

namespace {

constexpr std::string_view kBowExplosion = "vfx/vfx_s_bow_explosion.vfx.cache";
constexpr std::string_view kFestiveBowExplosion = "vfx/vfx_s_bow_22_explosion.vfx.cache";
constexpr std::string_view kFireworkExplosion = "vfx/vfx_grenade_explosion_firework.vfx.cache";

/// The effects of a gun that doesn't belong to the "_88" set.
MuzzleEffects GunEffects(WeaponClass weaponClass, std::string_view model) {
    const auto has = [&](std::string_view marker) { return Contains(model, marker); };
    if (weaponClass == WeaponClass::SniperRifle) {
        return {.Flash = "vfx/vfx_sniperrifle_01_mzflash_3rd.vfx.cache",
                .Shell = "vfx/vfx_sniperrifle_01_bullets_out_3rd.vfx.cache"};
    }
    if (weaponClass == WeaponClass::Shotgun) {
        return {.Flash = "vfx/vfx_shotgun_01_mzflash_3rd.vfx.cache",
                .Shell = "vfx/vfx_shotgun_bullets_out_3rd.vfx.cache"};
    }
    if (weaponClass == WeaponClass::Pistol) {
        return {.Flash = "vfx/vfx_pistol_01_mzflash_3rd.vfx.cache",
                .Shell = "vfx/vfx_pistol_01_bullets_out_3rd.vfx.cache"};
    }
    if (weaponClass == WeaponClass::Smg) {
        // Flash and shell are chosen apart from each other. An id with "ak74" but neither "mk18"
        // nor "_08" gets the common flash with its own shell.
        return {.Flash = has("mk18") || has("_08") ? "vfx/vfx_mk18_muzzle_flash_3rd.vfx.cache"
                                                   : "vfx/vfx_smg_01_mzflash_3rd.vfx.cache",
                .Shell = has("ak74") ? "vfx/vfx_smg_ak74_bullets_out_3rd.vfx.cache"
                                     : "vfx/vfx_smg_01_bullets_out_3rd.vfx.cache"};
    }
    if (weaponClass == WeaponClass::MachineGun) {
        return {.Flash = has("_08") ? "vfx/vfx_machinegun_08_mzflash_3rd.vfx.cache"
                                    : "vfx/vfx_machinegun_01_mzflash_3rd.vfx.cache",
                .Shell = has("_02") || has("ichigoz1_machinegun")
                             ? "vfx/vfx_machinegun_02_bullout_3rd.vfx.cache"
                             : "vfx/vfx_machinegun_01_bullets_out_3rd.vfx.cache"};
    }
    if (weaponClass == WeaponClass::Rpg || weaponClass == WeaponClass::GrenadeLauncher) {
        // Both launchers share one flash, which a grenade launcher shows at 0.78 of its size and
        // without a backfire. Shells fly out for "ichigoz1_" models alone.
        return {.Flash = "vfx/vfx_rpg_01_mzflash_3rd.vfx.cache",
                .Shell = has("ichigoz1_") ? "vfx/vfx_mk18_bullets_out_3rd.vfx.cache" : "",
                .FlashScale = weaponClass == WeaponClass::Rpg ? 1 : 0.78f,
                .Backfire = weaponClass == WeaponClass::Rpg ? "vfx/vfx_rpg_gun_backfire.vfx.cache" : ""};
    }
    // The empty flash also tells ChooseMuzzleEffects to leave such a class without effects, even
    // for a "_88" model.
    return {};
}

ExplosionEffects BowExplosion(std::string_view model) {
    // The short form sets path and scale in field order, so Lift stays at 0.08 and Life at 0.
    if (Contains(model, "_88"))
        return {.Main = {kBowExplosion, 0.9f}, .Extra = {"vfx/vfx_hachau_star_exp.vfx.cache", 1.08f}};
    if (Contains(model, "ichigoz1_bow")) {
        return {.Main = {.Path = "vfx/vfx_ichigoz1_bow_3.vfx.cache",
                         .Scale = 1.12f,
                         .Lift = 0.12f,
                         .Life = 0.85f},
                .Extra = {kBowExplosion, 1.05f}};
    }
    // This comes after the "ichigoz1_bow" test, so an id with both markers gets that bow's own
    // pair.
    if (Contains(model, "_22")) {
        return {.Main = {kFestiveBowExplosion, 1.02f},
                .Extra = {.Path = kFireworkExplosion, .Scale = 1.08f, .Lift = 0.1f}};
    }
    return {.Main = {Contains(model, "_29") ? kFestiveBowExplosion : kBowExplosion, 1.05f}};
}

// A launcher shell looks only for the two festive markers. Anything else takes path, scale and
// lift from the entry of the thrown item, so a new throwable is set up there and not here.
ExplosionEffect GrenadeExplosion(bool isShell, std::string_view model) {
    if (isShell) {
        const bool festive = Contains(model, "_22") || Contains(model, "_29");
        return festive ? ExplosionEffect{kFireworkExplosion, 1.15f}
                       : ExplosionEffect{kGrenadeExplosionVfx, 1.12f};
    }
    const ThrownExplosion& explosion = ThrownItemOf(model).Explosion;
    return {explosion.Path, explosion.Scale, explosion.Lift};
}

} // namespace

MuzzleEffects ChooseMuzzleEffects(WeaponClass weaponClass, std::string_view model) {
    if (weaponClass == WeaponClass::Bow) return {.SocketGlow = kBowGlowVfx};
    if (weaponClass == WeaponClass::Crossbow) return {.SocketGlow = kCrossbowGlowVfx};
    MuzzleEffects effects = GunEffects(weaponClass, model);
    // Just flash and shell are replaced. FlashScale and Backfire stay, so a "_88" grenade launcher
    // still flashes at 0.78 and a "_88" rocket launcher keeps its backfire.
    if (!effects.Flash.empty() && Contains(model, "_88")) {
        effects.Flash = "vfx/vfx_hachau_mzflash_3rd.vfx.cache";
        effects.Shell = "vfx/vfx_hachau_bul_3rd.vfx.cache";
    }
    return effects;
}

ExplosionEffects ChooseExplosionEffects(ExplosionKind kind, bool poisonCloud, std::string_view model) {
    // The kinds that return from this switch ignore poisonCloud: a rocket with the flag set still
    // shows its blast. Launcher shells and the kinds without a case go on below.
    switch (kind) {
    case ExplosionKind::ArrowRain:
        return {.Main = {kBowExplosion, 0.96f}};
    case ExplosionKind::SmokeArrow:
        return {.Main = {kBowExplosion, 1.02f}};
    case ExplosionKind::Bow:
        return BowExplosion(model);
    case ExplosionKind::Crossbow:
        return {.Main = {.Path = kPlagueVfx, .Lift = 0.1f},
                .Extra = {.Path = "vfx/vfx_crossbow_pestilence.vfx.cache", .Scale = 1.08f, .Lift = 0.12f}};
    case ExplosionKind::Rocket:
    case ExplosionKind::Trap:
        return {.Main = {.Path = Contains(model, "_22")   ? kFireworkExplosion
                                 : Contains(model, "_29") ? kFestiveBowExplosion
                                                          : kGrenadeExplosionVfx,
                         .Scale = kind == ExplosionKind::Trap ? 1.12f : 1.25f,
                         .Lift = 0.1f}};
    default:
        break;
    }
    // Tested before the model, so a poison cloud looks the same whichever item or shell released
    // it.
    if (poisonCloud) {
        return {.Main = {.Path = kGasCloudVfx, .Scale = 1.08f, .Lift = 0.1f},
                .Extra = {.Path = kPoisonExplosionVfx, .Scale = 1.12f, .Lift = 0.1f}};
    }
    return {.Main = GrenadeExplosion(kind == ExplosionKind::LauncherShell, model)};
}

} // namespace lumivex
