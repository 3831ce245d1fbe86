#pragma once

#include "engine/asset.h"
#include "engine/object.h"

#include <string_view>

namespace lumivex {

struct BattleState;
class CameraStack;
struct PcLevelVisualConfig;

enum class SkyMode { Day = 0, Sunset = 1, Night = 2, BossDusk = 3 };

// Map codes are compared exactly, in upper case.
bool IsNightMapCode(std::string_view code);
bool IsSunsetMapCode(std::string_view code);
SkyMode SkyModeOfMap(std::string_view code, bool isBoss);

/// Sky, sun, fog and ambient light of a match, with lanterns, sun shafts and floating particles.
class Atmosphere {
public:
    Atmosphere(BattleState& state, CameraStack& cameras) : _state(state), _cameras(cameras) {}

    /// Needs the surveyed arena. What it creates is destroyed with the battle root.
    void ApplyHyperRealisticMapAtmosphere(std::string_view mapCodeUpper, bool isBoss);

private:
    void PlaceSun(SkyMode mode);
    void ApplyLook(SkyMode mode);
    void ApplyMapScript(const PcLevelVisualConfig& script);
    void SpawnNightMapWarmLanternLights();
    void SpawnCourtyardSunbeams(bool isNight);
    void SpawnChibiMapAtmosphereParticles(SkyMode mode);

    BattleState& _state;
    CameraStack& _cameras;
    eng::Ref<eng::Material> _battleSkyMat;
    eng::Ref<eng::Object> _sunbeamGodRayRoot;
};

} // namespace lumivex
