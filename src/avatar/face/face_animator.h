#pragma once

#include "engine/render.h"
#include "models/animation/face_expression.h"

#include <string_view>
#include <vector>

namespace lumivex {

/// The hero's face: blinks, smiles, and holds an expression when asked to. On the hero's root object; the
/// card builder gives it its renderers and frames. Steps itself with real time.
class ChibiFaceExpressionAnimator final : public FaceExpression {
public:
    eng::Ref<eng::Renderer> LeftEyeRenderer, RightEyeRenderer, MouthRenderer;
    std::vector<eng::Ref<eng::Texture>> EyeFrames;   ///< open, half closed, closed, happy
    std::vector<eng::Ref<eng::Texture>> MouthFrames; ///< neutral, then three smiles

    /// Call after the renderers and frames are set.
    void InitializeFrames();
    void SetExpressionState(int eyeFrameIdx, int mouthFrameIdx, float holdSeconds) override;
    void ClearForcedExpression();
    /// Cycles through three expressions and returns the name of the current one.
    std::string_view CyclePreviewExpression();

    void StepAnimation(float dt);
    void update() override;

    // An out-of-range index is clamped.
    void ApplyEyeFrame(int idx);
    void ApplyMouthFrame(int idx);
    /// Call after the hero's materials are replaced.
    void ForceRefreshFaceFrames();

private:
    static void ApplyTexture(eng::Renderer* renderer, eng::Texture* texture);

    float _blinkCountdown = 2.6f;
    float _blinkPhase = -1; ///< seconds into the blink; negative when not blinking
    float _smileTimer = 0;
    float _forcedHoldTimer = 0;
    int _forcedEyeIdx = -1, _forcedMouthIdx = -1;
    int _previewCycleMode = 0;
    int _lastEyeIdx = -1, _lastMouthIdx = -1;
};

} // namespace lumivex
