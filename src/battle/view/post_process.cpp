/*
 * Runs the camera's image through two shader passes: one fills a smaller bloom buffer, the other
 * combines it with the image into the destination. imageEffect picks the look by tier and has
 * SetSunGlow supply the sun's values before either pass runs. The material is created on first
 * use, kept between frames and destroyed with the component.
 */
#include "battle/view/post_process.h"

#include "settings/player_settings.h"

#include <algorithm>
#include <string_view>

namespace lumivex {

namespace {

constexpr std::string_view kShader = "Lumivex/UltraPostProcess";
constexpr int kBloomPass = 0, kCombinePass = 1;
constexpr int kMinBloomSide = 64;
constexpr float kBloomThreshold = 0.9f;
constexpr float kMinFacing = 0.1f; ///< the cosine of the angle between the view and the sun

struct PostLook {
    float bloomIntensity, sharpenStrength, vibrance, maxSunVisibility;
};
constexpr PostLook kHighLook{
    .bloomIntensity = 0.22f, .sharpenStrength = 0.30f, .vibrance = 1.06f, .maxSunVisibility = 0.42f};
constexpr PostLook kUltraLook{
    .bloomIntensity = 0.34f, .sharpenStrength = 0.48f, .vibrance = 1.18f, .maxSunVisibility = 0.65f};

} // namespace

bool UltraPostProcessController::EnsureMaterial() {
    if (!_postMat && eng::shaderExists(kShader)) _postMat = eng::Material::create(kShader);
    return _postMat;
}

void UltraPostProcessController::imageEffect(eng::RenderTarget& source, eng::RenderTarget* destination) {
    const int tier = LumivexSettings::Instance().EffectiveQualityTier();
    // Disabling only spares later frames. This one still needs its destination written, hence the
    // plain copy below.
    if (tier < kPostProcessTier) setEnabled(false);
    if (tier < kPostProcessTier || !EnsureMaterial()) {
        eng::blit(&source, destination);
        return;
    }

    const PostLook& look = tier > kPostProcessTier ? kUltraLook : kHighLook;
    _postMat->setNumber("_BloomThreshold", kBloomThreshold);
    _postMat->setNumber("_BloomIntensity", look.bloomIntensity);
    _postMat->setNumber("_SharpenStrength", look.sharpenStrength);
    _postMat->setNumber("_PostVibrance", look.vibrance);
    SetSunGlow(look.maxSunVisibility);

    // A quarter of each side, but at least 64: 1920 by 1080 gives 480 by 270, while a height of
    // 200 gives 64 instead of 50. The buffer is temporary and must be released after the combine
    // pass has read it.
    const eng::Ref<eng::RenderTarget> bloom =
        eng::RenderTarget::temporary({.width = std::max(source.width() / 4, kMinBloomSide),
                                      .height = std::max(source.height() / 4, kMinBloomSide),
                                      .depthBits = 0,
                                      .format = source.settings().format});
    eng::blit(&source, bloom, _postMat, kBloomPass);
    _postMat->setTexture("_BloomTex", bloom);
    eng::blit(&source, destination, _postMat, kCombinePass);
    eng::RenderTarget::release(bloom);
}

bool UltraPostProcessController::IsSunAhead() const {
    constexpr float kThickFog = 0.002f;
    return glm::dot(eng::normalizeSafe(SunDirection), object().forward()) > kMinFacing &&
           eng::environment().fogDensity < kThickFog;
}

void UltraPostProcessController::SetSunGlow(float maxVisibility) {
    constexpr float kSunDistance = 480;
    // These values stand when no glow shows. Both are written on every call, because the kept
    // material would otherwise hold the last frame's sun.
    glm::vec2 screenPosition(0.72f, 0.78f);
    float visibility = 0;

    const eng::Ref<eng::Camera> camera = object().get<eng::Camera>();
    const glm::vec3 toSun = eng::normalizeSafe(SunDirection);
    if (camera && IsSunAhead()) {
        const glm::vec3 viewport = camera->worldToViewport(object().position() + toSun * kSunDistance);
        if (viewport.z > 0) {
            const float facing = glm::dot(toSun, object().forward());
            // The glow grows from the edge of the facing test instead of popping in: a facing of
            // 0.1 gives 0, 0.5 gives 0.58, and from about 0.79 the factor is 1.
            visibility = maxVisibility * eng::clamp01((facing - kMinFacing) * 1.45f) * SunExposure;
            // A sun beyond the screen is pinned to its edge, so 1.3 becomes 1.
            screenPosition = {eng::clamp01(viewport.x), eng::clamp01(viewport.y)};
        }
    }
    _postMat->setVector("_SunScreenPos", {screenPosition, 0, 0});
    _postMat->setNumber("_SunVisibility", visibility);
}

void UltraPostProcessController::destroyedNow() {
    eng::destroy(_postMat.get());
    _postMat = nullptr;
}

} // namespace lumivex
