#pragma once

#include "content/maps/map_level.h"
#include "engine/store.h"

#include <functional>

/// Facts from the compiled scripts of the maps. The scripts never run: their code is followed just far enough
/// to see what they pass to a few well-known calls.
///
/// There are two readers, and they differ on purpose: the map facts look into nested functions and take calls
/// in both forms, the visuals follow the main function alone and expect method calls.
namespace lumivex {

/// The map facts: centre and size, dead zones, flags, domination point, vaults. What a damaged script says
/// before its damage counts. False when there was nothing but a red vault at most.
bool TryParseLua51MapScript(eng::ByteView bytes, MapLevelRecord& record);

/// An effect that always plays at a place of the map.
struct PcLevelAmbientParticle {
    std::string VfxPath;
    glm::vec3 WorldPosition{0};
};

/// How a map looks.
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

/// `hasEntry` tells whether the archives hold an effect. None for a chunk that can't be read.
LevelVisualRef ParseLevelVisuals(eng::ByteView bytes, std::string_view levelCode,
                                 const std::function<bool(std::string_view path)>& hasEntry);

} // namespace lumivex
