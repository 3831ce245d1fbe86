#pragma once

#include "engine/graphics/device.h"
#include "engine/graphics/shader_table.h"

/// The programs of all shaders, compiled when the device starts; those that read shadow maps, when the first
/// ones are drawn.
namespace eng::gfx {

// Units beyond the material's own textures.
inline constexpr int kShadowUnit = 4, kDepthUnit = 5, kNoiseUnit = 6;
/// The unit of an effect's texture: the first four take those of a material.
constexpr int effectUnit(int texture) { return texture < 4 ? texture : texture + 3; }

struct ProgramKind {
    ShaderKind shader = ShaderKind::Lit;
    bool skinned = false, cutout = false;
    bool coverage = false;  ///< cutouts discard individual MSAA samples
    bool depthOnly = false; ///< for shadow maps
    bool shadows = false;   ///< lit surfaces read the shadow maps
    bool effects = false;   ///< each vertex refers to its effect's data; see EffectData
};

void startPrograms();
void stopPrograms();
/// Null if it failed to compile; nothing is drawn then.
const Program* programFor(const ProgramKind& kind);
/// Full-screen programs: see `drawFullScreen`.
enum class ScreenProgram { Copy, CopyTinted, Bloom, Finish, Count };
const Program* screenProgram(ScreenProgram which);
/// Draws one full-screen triangle with the current program and state.
void drawFullScreen();

/// A tiling noise texture: red has puffs, green wisps, blue and alpha grain.
const Texture& noiseTexture();
/// Waves for water without a bump map.
const Texture& rippleTexture();

} // namespace eng::gfx
