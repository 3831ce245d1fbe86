/*
 * Calls the sprite getters one after another in a single timed iteration and drops the results, so
 * the figure is the total of 71 calls. Nothing is requested before the clock starts, because a
 * sprite fetched earlier could hide its first cost. A new HUD sprite has to be added to this list
 * to be part of the figure.
 */
#include "benchmarks/target.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/hud_plates.h"
#include "ui/sprites/panels.h"
#include "ui/sprites/reticle_and_bars.h"
#include "ui/sprites/scopes.h"
#include "ui/sprites/silhouettes.h"
#include "ui/sprites/touch_controls.h"

namespace {

using namespace lumivex;

// The library appends the fixed iteration count to the benchmark's name, so this text has to
// change together with Iterations(1).
const Target target{"SpriteKit/iterations:1", 10'000};

/// Everything the HUD asks for when it is built the first time; it happens once, so it is measured once.
void SpriteKit(benchmark::State& state) {
    for (auto _ : state) {
        GetV48JoystickRingSprite();
        GetV48JoystickPuckSprite();
        GetV48FrostedCircleButtonSprite(false);
        GetV48FrostedCircleButtonSprite(true);
        GetV48GoldenSkillOrbSprite(false);
        GetV48GoldenSkillOrbSprite(true);
        GetV48GoldenPassiveOrbSprite();
        GetV48GoldenOrbRimBezelSprite();
        GetV48MinimapCircleMaskSprite();
        GetV48CircularMinimapBezelSprite();
        GetFpsFireButtonSprite();
        for (const char* role : {"gold", "emerald", "cyan"}) GetFpsActionCircleSprite(role);
        for (const char* kind : {"ads", "jump", "roll", "reload", "swap"}) GetFpsIconSprite(kind);
        for (const char* kind :
             {"eye", "padlock", "pause", "gear", "heart", "wing", "reload_bullet", "bullet45", "speaker",
              "mic", "kd_bars", "swap_arrows", "ads_scope", "roll_boot", "jump_boot", "report_shield"}) {
            GetV48ActionSilhouetteSprite(kind);
        }
        // Each flag value makes 11 calls, seven sprites and four weapon slot levels, so both
        // together make 22.
        for (const bool flag : {false, true}) {
            GetV48DualArcReticleSprite(flag, false);
            GetV48DualArcReticleSprite(flag, true);
            GetV48SquareHotbarSlotSprite(flag);
            GetV48SkewedParallelogramSprite(flag);
            BuildSniperScopeSpriteInternal(flag);
            Get3DKillFeedPlateSprite(flag);
            GetPcCircularScoreMedallionSprite(flag);
            for (const int level : {0, 10, 16, 20}) Get3DWeaponSlotSprite(level, flag);
        }
        Get3DConsoleFrameSprite();
        Get3DKillBannerCrestSprite();
        GetSniperHipCrosshairSprite();
        GetHitMarkerXSprite();
        GetForgeGlowSprite();
        Get3DCylindricalBarSprite();
        GetChibiRoundedSprite();
        // The cast turns 0 to 6 into themes, so the bound has to follow the enumeration when
        // themes are added or removed.
        for (int theme = 0; theme < 7; ++theme) GetOmbreCapsuleSprite(static_cast<OmbreTheme>(theme), false);
    }
}
BENCHMARK(SpriteKit)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
