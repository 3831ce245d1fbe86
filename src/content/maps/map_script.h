#pragma once

#include "content/maps/map_level.h"
#include "engine/store.h"

#include <functional>

/// Extracts metadata from the compiled scripts of the maps. The scripts never run: their code is traced just
/// far enough to see what they pass to a few well-known calls.
///
/// There are two readers, and they differ on purpose: the metadata reader enters nested functions and accepts
/// both call forms, while the visuals reader traces only the main function and expects method calls.
namespace lumivex {

/// Reads the map metadata: centre and size, dead zones, flags, domination point, vaults. A damaged script
/// yields the data before the damage. Returns false if nothing, or only a red vault, was found.
bool TryParseLua51MapScript(eng::ByteView bytes, MapLevelRecord& record);

/// An effect that plays continuously at a fixed map position.
struct PcLevelAmbientParticle {
    std::string VfxPath;
    glm::vec3 WorldPosition{0};
};

/// A map's visual settings.
struct PcLevelVisualConfig {
    std::string LevelCode;
    bool HasSunDirection = false;
    glm::vec3 SunDirection{0.45f, 0.78f, -0.43f};
    bool HasFog = false;
    float FogStart = 45, FogEnd = 360;
    eng::Color FogColor{0.68f, 0.86f, 0.98f};
    float LightmapIntensity = 1.95f;
    float CharacterLightIntensity = 1.45f;
    std::vector<PcLevelAmbientParticle> AmbientParticles; ///< six at most
};
using LevelVisualRef = std::shared_ptr<const PcLevelVisualConfig>;

/// `hasEntry` tells whether the archives hold an effect. Null for a chunk that can't be read.
LevelVisualRef ParseLevelVisuals(eng::ByteView bytes, std::string_view levelCode,
                                 const std::function<bool(std::string_view path)>& hasEntry);

} // namespace lumivex
