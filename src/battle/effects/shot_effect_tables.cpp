#include "battle/effects/shot_effect_tables.h"

#include "battle/effects/effect_paths.h"
#include "content/catalogs/name_parts.h"
#include "content/weapon_class.h"

namespace lumivex {

namespace {

constexpr std::string_view kBowExplosion = "vfx/vfx_s_bow_explosion.vfx.cache";
constexpr std::string_view kFestiveBowExplosion = "vfx/vfx_s_bow_22_explosion.vfx.cache";
constexpr std::string_view kFireworkExplosion = "vfx/vfx_grenade_explosion_firework.vfx.cache";

/// The effects of a gun that doesn't belong to the "_88" set.
MuzzleEffects GunEffects(std::string_view weaponClass, std::string_view model) {
    using namespace weapon_class;
    const auto has = [&](std::string_view marker) { return Contains(model, marker); };
    if (weaponClass == kSniperRifle) {
        return {.Flash = "vfx/vfx_sniperrifle_01_mzflash_3rd.vfx.cache",
                .Shell = "vfx/vfx_sniperrifle_01_bullets_out_3rd.vfx.cache"};
    }
    if (weaponClass == kShotgun) {
        return {.Flash = "vfx/vfx_shotgun_01_mzflash_3rd.vfx.cache",
                .Shell = "vfx/vfx_shotgun_bullets_out_3rd.vfx.cache"};
    }
    if (weaponClass == kPistol) {
        return {.Flash = "vfx/vfx_pistol_01_mzflash_3rd.vfx.cache",
                .Shell = "vfx/vfx_pistol_01_bullets_out_3rd.vfx.cache"};
    }
    if (weaponClass == kSmg) {
        return {.Flash = has("mk18") || has("_08") ? "vfx/vfx_mk18_muzzle_flash_3rd.vfx.cache"
                                                   : "vfx/vfx_smg_01_mzflash_3rd.vfx.cache",
                .Shell = has("ak74") ? "vfx/vfx_smg_ak74_bullets_out_3rd.vfx.cache"
                                     : "vfx/vfx_smg_01_bullets_out_3rd.vfx.cache"};
    }
    if (weaponClass == kMachineGun) {
        return {.Flash = has("_08") ? "vfx/vfx_machinegun_08_mzflash_3rd.vfx.cache"
                                    : "vfx/vfx_machinegun_01_mzflash_3rd.vfx.cache",
                .Shell = has("_02") || has("ichigoz1_machinegun")
                             ? "vfx/vfx_machinegun_02_bullout_3rd.vfx.cache"
                             : "vfx/vfx_machinegun_01_bullets_out_3rd.vfx.cache"};
    }
    if (weaponClass == kRpg || weaponClass == kGrenadeLauncher) {
        return {.Flash = "vfx/vfx_rpg_01_mzflash_3rd.vfx.cache",
                .Shell = has("ichigoz1_") ? "vfx/vfx_mk18_bullets_out_3rd.vfx.cache" : "",
                .FlashScale = weaponClass == kRpg ? 1 : 0.78f,
                .Backfire = weaponClass == kRpg ? "vfx/vfx_rpg_gun_backfire.vfx.cache" : ""};
    }
    return {};
}

ExplosionEffects BowExplosion(std::string_view model) {
    if (Contains(model, "_88"))
        return {.Main = {kBowExplosion, 0.9f}, .Extra = {"vfx/vfx_hachau_star_exp.vfx.cache", 1.08f}};
    if (Contains(model, "ichigoz1_bow")) {
        return {.Main = {.Path = "vfx/vfx_ichigoz1_bow_3.vfx.cache",
                         .Scale = 1.12f,
                         .Lift = 0.12f,
                         .Life = 0.85f},
                .Extra = {kBowExplosion, 1.05f}};
    }
    if (Contains(model, "_22")) {
        return {.Main = {kFestiveBowExplosion, 1.02f},
                .Extra = {.Path = kFireworkExplosion, .Scale = 1.08f, .Lift = 0.1f}};
    }
    return {.Main = {Contains(model, "_29") ? kFestiveBowExplosion : kBowExplosion, 1.05f}};
}

ExplosionEffect GrenadeExplosion(bool isShell, std::string_view model) {
    const auto has = [&](std::string_view marker) { return Contains(model, marker); };
    if (has("grenade_52")) return {"vfx/vfx_grenade_52_explosion.vfx.cache", 1.15f};
    if (has("grenade_91")) return {.Path = kBowExplosion, .Scale = 1.18f, .Lift = 0.1f};
    if (has("grenade_92") || has("grenade_93")) return {};
    if (has("grenade_49")) return {"vfx/vfx_grenade_explosion_heart.vfx.cache", 1.15f};
    if (has("grenade_29") || has("firework") || (isShell && (has("_22") || has("_29"))))
        return {kFireworkExplosion, 1.15f};
    if (has("grenade_50") || has("turkey")) return {"vfx/vfx_grenade_explosion_turkey.vfx.cache", 1.15f};
    if (has("_22")) return {"vfx/vfx_s_grenade_explosion_22.vfx.cache", 1.15f};
    return {isShell ? kGrenadeExplosionVfx : kBowExplosion, 1.12f};
}

} // namespace

MuzzleEffects ChooseMuzzleEffects(std::string_view weaponClass, std::string_view model) {
    if (weaponClass == weapon_class::kBow) return {.SocketGlow = kBowGlowVfx};
    if (weaponClass == weapon_class::kCrossbow) return {.SocketGlow = kCrossbowGlowVfx};
    MuzzleEffects effects = GunEffects(weaponClass, model);
    if (!effects.Flash.empty() && Contains(model, "_88")) {
        effects.Flash = "vfx/vfx_hachau_mzflash_3rd.vfx.cache";
        effects.Shell = "vfx/vfx_hachau_bul_3rd.vfx.cache";
    }
    return effects;
}

ExplosionEffects ChooseExplosionEffects(ExplosionKind kind, bool poisonCloud, std::string_view model) {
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
    if (poisonCloud) {
        return {.Main = {.Path = kGasCloudVfx, .Scale = 1.08f, .Lift = 0.1f},
                .Extra = {.Path = kPoisonExplosionVfx, .Scale = 1.12f, .Lift = 0.1f}};
    }
    return {.Main = GrenadeExplosion(kind == ExplosionKind::LauncherShell, model)};
}

bool IsTacticalGrenadeModel(std::string_view model) {
    return Contains(model, "grenade_91") || Contains(model, "grenade_92") || Contains(model, "grenade_93");
}

} // namespace lumivex
