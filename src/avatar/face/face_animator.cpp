/*
 * Picks an eye frame and a mouth frame in each step and puts them on the face renderers as texture
 * overrides. A held expression comes first; once its time is up, the blink cycle and the changing
 * smiles take over. The last index given to the eyes and the mouth is remembered, so repeating a
 * frame costs nothing, but a material swapped underneath goes unnoticed until
 * `ForceRefreshFaceFrames` runs.
 */
#include "avatar/face/face_animator.h"

#include "engine/clock.h"
#include "engine/random.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

constexpr std::string_view kCloakMaterial = "StealthGhostCloakMat";

/// The frame at that index, clamped; the first is substituted for a missing one.
eng::Texture* FrameAt(const std::vector<eng::Ref<eng::Texture>>& frames, int index) {
    // The index must already be in range and the list not empty; both callers see to that.
    eng::Texture* frame = frames[static_cast<std::size_t>(index)];
    return frame ? frame : frames.front().get();
}

// A blink half closes the eyes at once, closes them at 0.05 s, half opens them at 0.14 s and opens
// them at 0.19 s.
int BlinkFrame(float phase) {
    if (phase < 0.05f) return 1;
    if (phase < 0.14f) return 2;
    return phase < 0.19f ? 1 : 0;
}

} // namespace

void ChibiFaceExpressionAnimator::InitializeFrames() {
    // Spreads the first blink over 2.4 to 3.68 s by object, so that a group does not blink in
    // unison: id 20 gives 20 % 17 = 3 and so 2.64 s.
    _blinkCountdown = static_cast<float>(object().id() % 17) * 0.08f + 2.4f;
    _blinkPhase = -1;
    ApplyEyeFrame(0);
    ApplyMouthFrame(0);
}

void ChibiFaceExpressionAnimator::ApplyTexture(eng::Renderer* renderer, eng::Texture* texture) {
    if (!renderer || !renderer->enabled() || !texture) return;
    const eng::Ref<eng::Material> material = renderer->material();
    if (!material) return;
    // A cloaked face must not show its textures. The caller has already recorded the index, so the
    // face needs a forced refresh once the cloak is gone.
    if (material->name() == kCloakMaterial) {
        renderer->overrides().clear();
        return;
    }
    renderer->overrides().setTexture("_MainTex", texture);
}

void ChibiFaceExpressionAnimator::ApplyEyeFrame(int idx) {
    if (EyeFrames.empty()) return;
    idx = std::clamp(idx, 0, static_cast<int>(EyeFrames.size()) - 1);
    if (idx == _lastEyeIdx) return;
    _lastEyeIdx = idx;
    for (eng::Renderer* eye : {LeftEyeRenderer.get(), RightEyeRenderer.get()})
        ApplyTexture(eye, FrameAt(EyeFrames, idx));
}

void ChibiFaceExpressionAnimator::ApplyMouthFrame(int idx) {
    if (MouthFrames.empty()) return;
    idx = std::clamp(idx, 0, static_cast<int>(MouthFrames.size()) - 1);
    if (idx == _lastMouthIdx) return;
    _lastMouthIdx = idx;
    ApplyTexture(MouthRenderer, FrameAt(MouthFrames, idx));
}

void ChibiFaceExpressionAnimator::ForceRefreshFaceFrames() {
    // An index of -1 matches no frame, which gets the calls below past their check for a repeated
    // one.
    const int eye = std::max(std::exchange(_lastEyeIdx, -1), 0),
              mouth = std::max(std::exchange(_lastMouthIdx, -1), 0);
    ApplyEyeFrame(eye);
    ApplyMouthFrame(mouth);
}

void ChibiFaceExpressionAnimator::SetExpressionState(int eyeFrameIdx, int mouthFrameIdx, float holdSeconds) {
    _forcedEyeIdx = eyeFrameIdx;
    _forcedMouthIdx = mouthFrameIdx;
    _forcedHoldTimer = holdSeconds;
    ApplyEyeFrame(eyeFrameIdx);
    ApplyMouthFrame(mouthFrameIdx);
}

void ChibiFaceExpressionAnimator::ClearForcedExpression() {
    _forcedHoldTimer = 0;
    _forcedEyeIdx = _forcedMouthIdx = -1;
    ApplyEyeFrame(0);
    ApplyMouthFrame(0);
}

std::string_view ChibiFaceExpressionAnimator::CyclePreviewExpression() {
    _previewCycleMode = (_previewCycleMode + 1) % 3;
    if (_previewCycleMode == 1) {
        SetExpressionState(2, 0, 2.2f);
        return "Chớp Mắt & Cười Tươi";
    }
    if (_previewCycleMode == 2) {
        SetExpressionState(1, 3, 2.2f);
        return "Mắt Cười Híp & Rạng Rỡ";
    }
    ClearForcedExpression();
    return "Mở Mắt & Mỉm Cười Tự Nhiên";
}

void ChibiFaceExpressionAnimator::update() { StepAnimation(eng::unscaledDeltaTime()); }

void ChibiFaceExpressionAnimator::StepAnimation(float dt) {
    if (dt <= 0) dt = 0.016f;
    if (_forcedHoldTimer > 0) {
        _forcedHoldTimer -= dt;
        if (_forcedEyeIdx >= 0) ApplyEyeFrame(_forcedEyeIdx);
        if (_forcedMouthIdx >= 0) ApplyMouthFrame(_forcedMouthIdx);
        // When the hold runs out, this same step goes on to blinking and smiling, which stood
        // still meanwhile.
        if (_forcedHoldTimer > 0) return;
        _forcedEyeIdx = _forcedMouthIdx = -1;
    }
    if (_blinkPhase >= 0) {
        _blinkPhase += dt;
        ApplyEyeFrame(BlinkFrame(_blinkPhase));
        if (_blinkPhase >= 0.2f) {
            _blinkPhase = -1;
            _blinkCountdown = 2.6f + eng::random().range(0.0f, 1.4f);
        }
    } else {
        _blinkCountdown -= dt;
        ApplyEyeFrame(0);
        if (_blinkCountdown <= 0) _blinkPhase = 0;
    }
    _smileTimer += dt;
    // Each smile lasts 3.4 s: at 7.5 s the division truncates to 2, which picks frame 3.
    constexpr int smiles[] = {0, 1, 3};
    ApplyMouthFrame(smiles[static_cast<int>(_smileTimer / 3.4f) % 3]);
}

} // namespace lumivex
