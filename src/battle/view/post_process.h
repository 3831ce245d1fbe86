#pragma once

#include "engine/render.h"

namespace lumivex {

/// The lowest quality tier with post-processing, HDR and MSAA.
inline constexpr int kPostProcessTier = 3;

/// Bloom, sharpening, vibrance and sun glow on the battle camera. The camera stack enables it in battle; it
/// disables itself when the quality tier drops below `kPostProcessTier`.
class UltraPostProcessController final : public eng::Component {
public:
    /// Towards the sun. Zero shows no glow.
    glm::vec3 SunDirection{0};
    /// How much of the sun the scene leaves visible, from 0 to 1.
    float SunExposure = 1;

    /// False when the camera looks away from the sun, or in fog.
    bool IsSunAhead() const;

    /// False while the shader is missing; the image then passes through unchanged.
    bool EnsureMaterial();

    bool hasImageEffect() const override { return true; }
    void imageEffect(eng::RenderTarget& source, eng::RenderTarget* destination) override;
    void destroyedNow() override;

private:
    void SetSunGlow(float maxVisibility);

    eng::Ref<eng::Material> _postMat;
};

} // namespace lumivex
