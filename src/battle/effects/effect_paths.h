/*
 * Gives names to effect paths as compile-time constants, so features that play the same effect
 * cannot drift apart in spelling. The views point to string literals, so they depend on no
 * initialisation order and stay valid for the whole run. A path also serves as a key: DashTrails
 * clears and looks up the running accelerate effect by its constant. Changing a value therefore
 * changes both what is played and what is looked up.
 */
#pragma once

#include <string_view>

/// The archive effects that more than one feature of the battle plays.
namespace lumivex {

// Skills, and what runs on an actor for a while.

inline constexpr std::string_view kHealVfx = "vfx/vfx_skill_1_cast_effect.vfx.cache";
inline constexpr std::string_view kShieldVfx = "vfx/vfx_skill_7_cast_effect.vfx.cache";
// Goes with the shield effect above, so check it whenever that path is changed.
inline constexpr float kShieldVfxHeight = 0.74f; ///< the middle of the body
inline constexpr std::string_view kStealthVfx = "vfx/vfx_skill_13_cast_effect.vfx.cache";
inline constexpr std::string_view kShockwaveVfx = "vfx/vfx_skill_19_cast_effect.vfx.cache";
inline constexpr std::string_view kSpeedBoostVfx = "vfx/vfx_skill_25_cast_effect.vfx.cache";
inline constexpr std::string_view kDashCastVfx = "vfx/vfx_skill_31_cast_effect.vfx.cache";
// DashTrails uses this path to clear and count the effect on the hero, so whoever starts it there
// must pass the same path.
inline constexpr std::string_view kDashAccelerateVfx = "vfx/vfx_t_accelerate.vfx.cache";
// This path and the next differ only in the last digit; swapping them would still compile and play
// the other effect.
inline constexpr std::string_view kConductionVfx = "vfx/vfx_biochemistry_effect_transmission1.vfx.cache";
inline constexpr std::string_view kConductionHealVfx = "vfx/vfx_biochemistry_effect_transmission2.vfx.cache";
// The path is spelled differently from the constant's name; it is the path that has to match the
// asset.
inline constexpr std::string_view kLifeBloodVfx = "vfx/vfx_biochemistry_lifebiood.vfx.cache";
// This path and the next two share one stem and differ by the digits 1, 2 and 3; the claw scratch
// adds a word to the same stem.
inline constexpr std::string_view kOverreactionVfx = "vfx/vfx_biochemistry_effect_excite1.vfx.cache";
inline constexpr std::string_view kOverreactionEndVfx = "vfx/vfx_biochemistry_effect_excite2.vfx.cache";
inline constexpr std::string_view kOverreactionGlowVfx = "vfx/vfx_biochemistry_effect_excite3.vfx.cache";
inline constexpr std::string_view kClawScratchVfx = "vfx/vfx_biochemistry_effect_excite_scratch.vfx.cache";
inline constexpr std::string_view kTransferStoredVfx = "vfx/vfx_p_transfer_absorb.vfx.cache";
inline constexpr std::string_view kTransferReleaseVfx = "vfx/vfx_p_transfer_release.vfx.cache";
inline constexpr std::string_view kProtectionHaloVfx = "vfx/vfx_halo_defend.vfx.cache";
inline constexpr std::string_view kBossShieldVfx = "vfx/vfx_b2_shield.vfx.cache";
inline constexpr std::string_view kFireAuraVfx = "vfx/vfx_aureole_fire.vfx.cache";
inline constexpr std::string_view kLightningAuraVfx = "vfx/vfx_boss_jingtong_ele.vfx.cache";
// Same stem as the lightning aura, told apart only by the ending.
inline constexpr std::string_view kRegenerationVfx = "vfx/vfx_boss_jingtong_ele_by.vfx.cache";
inline constexpr std::string_view kHealCrossVfx = "vfx/vfx_s_huoli_blue_cross.vfx.cache";

// Conditions.

inline constexpr std::string_view kPoisonVfx = "vfx/vfx_t_poison.vfx.cache";
inline constexpr std::string_view kPlagueVfx = "vfx/vfx_crossbow_pestilence2.vfx.cache";
inline constexpr std::string_view kPuppetVfx = "vfx/vfx_biochemistry_effect_puppet.vfx.cache";
inline constexpr std::string_view kBurnVfx = "vfx/vfx_b2_fire1.vfx.cache";
inline constexpr std::string_view kSlowVfx = "vfx/vfx_b2_decelerate.vfx.cache";
inline constexpr std::string_view kConcussHeadVfx = "vfx/vfx_concuss_head.vfx.cache";
inline constexpr std::string_view kWeakenedVfx = "vfx/vfx_s_vitals.vfx.cache";

// Weapons and impacts.

inline constexpr std::string_view kBowGlowVfx = "vfx/vfx_s_bow_glow.vfx.cache";
inline constexpr std::string_view kCrossbowGlowVfx = "vfx/vfx_s_crossbow_glow.vfx.cache";
inline constexpr std::string_view kKnifeTrailVfx = "vfx/vfx_knives_trail.vfx.cache";
inline constexpr std::string_view kHachauArrowTrailVfx = "vfx/vfx_hachau_arr_trail.vfx.cache";
inline constexpr std::string_view kSmokeArrowVfx = "vfx/vfx_guardian_smoke_arrow.vfx.cache";
inline constexpr std::string_view kBulletBodyVfx = "vfx/vfx_bullet_body.vfx.cache";
inline constexpr std::string_view kBulletMetalVfx = "vfx/vfx_bullet_metal.vfx.cache";
inline constexpr std::string_view kSparkVfx = "vfx/vfx_skill_spark.vfx.cache";
inline constexpr std::string_view kGrenadeExplosionVfx = "vfx/vfx_grenade_explosion.vfx.cache";
inline constexpr std::string_view kPoisonExplosionVfx = "vfx/vfx_grenade_explosion_poison.vfx.cache";
inline constexpr std::string_view kGasCloudVfx = "vfx/vfx_grenadelauncher_effect_mephitis.vfx.cache";
inline constexpr std::string_view kBossShockwaveVfx = "vfx/vfx_boss4_shockwave.vfx.cache";

// The rest.

inline constexpr std::string_view kRollSmokeVfx = "vfx/vfx_roll_smoke.vfx.cache";
// Shares its stem with the blue glow below and with the heal cross, which is listed among the
// skills.
inline constexpr std::string_view kSmokePuffVfx = "vfx/vfx_s_huoli_smoke.vfx.cache";
inline constexpr std::string_view kBlueGlowVfx = "vfx/vfx_s_huoli_blue.vfx.cache";
inline constexpr std::string_view kGoldGlowVfx = "vfx/vfx_s_bao_gold.vfx.cache";
inline constexpr std::string_view kHeroBirthVfx = "vfx/vfx_hero_birth.vfx.cache";

} // namespace lumivex
