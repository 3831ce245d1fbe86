#pragma once

#include "models/effects/effect_file.h"

#include <string>
#include <string_view>

/// Traits inferred from an effect's names. Emitters were authored for another engine; how they are rendered
/// here depends on substrings of their paths, textures and names.
namespace lumivex {

struct EffectTraits {
    explicit EffectTraits(std::string_view path);

    std::string Path; ///< normalized
    bool trailLike, shieldLike, aureoleDefense, aureoleFire, aureole, lavaShield, skill7Cast, selfBomb, halo,
        vitality, samurai, concussion, magneticField, smoke, ringFilter, skill19Cast, shockReceive, quickCast,
        keepsHeight, muzzle, trail, wing;
};

/// One emitter within its effect.
struct EmitterTraits {
    EmitterTraits(const EffectTraits& effect, const ParsedPdeVfxEmitter& emitter);

    std::string_view Texture;
    std::string Name; ///< in lower case
    bool ground, defenseDisc, defenseColumn, aureoleGround, aureoleParticles, aureoleFireBurst, selfBombRing,
        selfBombFlare;

    bool TextureHas(std::string_view part) const { return Texture.find(part) != std::string_view::npos; }
    bool NameHas(std::string_view part) const { return Name.find(part) != std::string::npos; }
    /// A glow that isn't the rising one.
    bool PlainGlow() const { return TextureHas("vfx_glow") && !TextureHas("glow_up"); }
};

/// The file name without its last two extensions: "vfx/a/vfx_hit.vfx.cache" gives "vfx_hit".
std::string_view BareEffectName(std::string_view path);

} // namespace lumivex
