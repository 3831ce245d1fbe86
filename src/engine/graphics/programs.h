#pragma once

#include "engine/graphics/device.h"
#include "engine/graphics/shader_table.h"

/// The programs of all shaders, compiled when the device starts.
namespace eng::gfx {

// Units beyond the material's own textures.
inline constexpr int kShadowUnit = 4, kDepthUnit = 5, kNoiseUnit = 6;

struct ProgramKind {
    ShaderKind shader = ShaderKind::Lit;
    bool skinned = false, cutout = false;
    bool coverage = false;  ///< cut-outs switch off single samples
    bool depthOnly = false; ///< for shadow maps
};

void startPrograms();
void stopPrograms();
/// None where it didn't compile; nothing is drawn then.
const Program* programFor(const ProgramKind& kind);
/// Draws over the whole target: see `drawEverywhere`.
enum class ScreenProgram { Copy, CopyTinted, Bloom, Finish, Count };
const Program* screenProgram(ScreenProgram which);
/// One triangle that covers the target, with the program and state that are set.
void drawEverywhere();

/// A cloudy picture that repeats: red has puffs, green wisps, blue and alpha grain.
const Texture& noiseTexture();
/// Waves for water without a bump map.
const Texture& rippleTexture();

} // namespace eng::gfx
