#pragma once

#include "engine/curve.h"
#include "engine/store.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Effect files of the archives, ".vfx.cache". Values are in the authoring tool's conventions; the effect
/// player converts them to particles.
namespace lumivex {

/// Both 0 to 1.
struct ParsedPdeVfxKey {
    float Time = 0, Value = 0;

    ParsedPdeVfxKey() = default;
    ParsedPdeVfxKey(float time, float value) : Time(time), Value(value) {}
};

/// Seconds and degrees; positions and velocities in the scene's axes.
struct ParsedPdeVfxEmitter {
    std::string Name;
    std::string TexturePath;
    std::string ShaderName; ///< empty when there is none
    std::string MeshPath;   ///< of mesh emitters
    bool SimSpaceWorld = false;
    std::uint32_t RenderType = 0; ///< 0 and 1 billboards, 2 meshes, 3 and 4 trails
    std::uint32_t QuotaU8 = 0;    ///< particles, 1 to 160
    glm::vec3 LocalOffset{0};
    float EmitCountF27 = 0;
    std::uint32_t BurstMulU43 = 0;
    float ConePitchDeg = 0, ConeYawDeg = 0, ConeSpreadDeg = 0;
    bool IsOneShotU107 = false;
    float EmitIntervalF123 = 0;
    float StartDelay = 0, Duration = 0;
    glm::vec3 BoxVolume{0};
    float Lifetime = 0, LifetimeVar = 0;
    std::uint32_t OrientModeU267 = 0; ///< 1 and 2 horizontal, 3 vertical
    float StartRotDeg = 0, StartRotVarDeg = 0, RotSpeedDeg = 0;
    float AspectWidthF319 = 1, AspectHeightF323 = 1;
    float StartSize = 0, StartSizeVar = 0;
    glm::vec3 StartVelocity{0}; ///< y is always 0
    float ConeSpeed = 0, ConeSpeedVar = 0, RadialSpeed = 0, GravityY = 0;
    eng::Color ColorRgb;
    float StartAlpha = 1, StartAlphaVar = 0;
    float HdrIntensityBoost = 1;
    bool AlphaBlended = false; ///< otherwise additive
    bool IsGroundHorizontal = false, IsVerticalBillboard = false;
    int UvTilesX = 1, UvTilesY = 1;
    float AnimSpeedF20 = 0;
    std::uint32_t AnimFpsU24 = 0;
    std::optional<eng::Curve> EmitRateCurve, SizeCurve, SizeCurveX, SizeCurveY;
    bool HasDynamicColorGradient = false;
    eng::Gradient AlphaGradient;
};

struct ParsedPdeVfxAsset {
    std::string VirtualPath; ///< normalized
    std::vector<ParsedPdeVfxEmitter> Emitters;
};

/// Null if there is no usable emitter. Invalid numbers are replaced; never throws.
std::shared_ptr<const ParsedPdeVfxAsset> ParseVfxCache(std::string_view vfxVirtualPath, eng::ByteView bytes);

/// Reads a float from a possibly truncated file. Returns `fallback` if it is missing, NaN or beyond a
/// million.
float SafeFloat(eng::ByteView bytes, std::int64_t offset, float fallback, float minVal, float maxVal);

} // namespace lumivex
