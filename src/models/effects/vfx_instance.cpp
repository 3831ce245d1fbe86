/*
 * Runs a playing effect from its start to its destruction: ages it, restarts its one-shot
 * emitters, stops them at the life limit and removes the object. In the running game update and
 * lateUpdate drive it; otherwise StepVfx does, and also simulates the particles. Both paths add to
 * _simTime, against which the replay time, total duration and life limit are compared. Initialize
 * must come first, as it hands over the emitters and resets that clock.
 */
#include "models/effects/vfx_instance.h"

#include "engine/clock.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

using eng::Ref;

std::vector<Ref<PdeVfxInstance>>& PdeVfxInstance::ActiveInstances() {
    // The vector is never deleted, so instances destroyed while the program exits can still
    // unregister.
    static auto& all = *new std::vector<Ref<PdeVfxInstance>>;
    if (all.capacity() == 0) all.reserve(64);
    return all;
}

void PdeVfxInstance::Register() {
    auto& all = ActiveInstances();
    if (std::none_of(all.begin(), all.end(), [this](const auto& other) { return other.id() == id(); }))
        all.push_back(this);
}
// Runs on disabling and on destruction; the second call finds nothing to erase. A loop over
// ActiveInstances that disables instances must allow for the list shrinking.
void PdeVfxInstance::Unregister() {
    std::erase_if(ActiveInstances(), [this](const auto& other) { return other.id() == id(); });
}
void PdeVfxInstance::becameEnabled() { Register(); }
void PdeVfxInstance::becameDisabled() { Unregister(); }
void PdeVfxInstance::destroyedNow() { Unregister(); }

void PdeVfxInstance::Initialize(std::string_view vfxPath, float totalDuration, bool isLooping,
                                std::vector<Ref<eng::ParticleSystem>> systems,
                                std::vector<Ref<eng::TrailRenderer>> trails, float hardLifeLimitSec,
                                float oneShotReplayIntervalSec) {
    VfxPath = vfxPath;
    TotalDuration = std::max(totalDuration, 0.45f);
    HardLifeLimitSec = hardLifeLimitSec > 0.05f ? hardLifeLimitSec : 0;
    OneShotReplayIntervalSec = oneShotReplayIntervalSec > 0.15f ? oneShotReplayIntervalSec : 0;
    IsLooping = isLooping;
    _systems = std::move(systems);
    _trails = std::move(trails);
    _simTime = 0;
    _stoppingForLifeLimit = false;
    _nextOneShotReplayAt = OneShotReplayIntervalSec;
    _editSimStarted = false;
    _lastEditPos = object().position();
    _hasLastEditPos = true;
    Register();
    if (eng::playing()) {
        for (const auto& system : _systems) {
            if (system) system->play();
        }
        return;
    }
    for (const auto& trail : _trails) {
        if (trail) trail->add(trail->object().position());
    }
    // Shows a first frame at once. The step is shorter than the least duration, 0.45 s, and than a
    // limit that counts, above 0.05 s, so it can't end the effect.
    StepVfx(0.02f);
}

void PdeVfxInstance::Advance(float dt) {
    _simTime += dt;
    if (std::abs(OrbitSpinDegPerSec) > 0.1f) object().turn({0, OrbitSpinDegPerSec * dt, 0});
}

void PdeVfxInstance::update() {
    // A battle clamps its steps too, so that a buff and its effect end together after a return to the game.
    constexpr float kMaxStep = 0.05f;
    Advance(std::min(eng::deltaTime(), kMaxStep));
    Replay();
    EndIfFinished();
}

void PdeVfxInstance::lateUpdate() { ApplyHorizontalCameraPull(); }

void PdeVfxInstance::StepVfx(float dt) {
    // Written this way to reject NaN too, which would spoil _simTime for good.
    if (!(dt > 0)) return;
    Advance(dt);
    ApplyHorizontalCameraPull();
    if (!eng::playing()) StepPreview(dt);
    EndIfFinished();
}

void PdeVfxInstance::Replay() {
    if (_stoppingForLifeLimit || OneShotReplayIntervalSec <= 0.15f || _simTime < _nextOneShotReplayAt) return;
    // A replay shortly before the end would be cut off.
    if (HardLifeLimitSec > 0.05f && HardLifeLimitSec <= _simTime + 0.35f) return;
    // Adds to the planned time, not the current one, so late frames don't shift the rhythm. A
    // replay skipped by the return above stays due and can still fire if Prolong moves the limit.
    _nextOneShotReplayAt += OneShotReplayIntervalSec;
    for (const auto& system : _systems) {
        if (!system) continue;
        system->stop();
        system->play();
    }
}

void PdeVfxInstance::StepPreview(float dt) {
    const glm::vec3 position = object().position(), offset = position - _lastEditPos;
    const bool moved = _hasLastEditPos && glm::dot(offset, offset) > 0.0004f;
    _lastEditPos = position;
    _hasLastEditPos = true;
    for (const auto& trail : _trails) {
        if (trail && (moved || trail->pointCount() == 0)) trail->add(trail->object().position());
    }
    // The age of a looping effect wraps: 3.5 s with a duration of 1.6 s shows 0.3 s.
    const float target = IsLooping && TotalDuration > 0.2f ? std::fmod(_simTime, TotalDuration) : _simTime;
    // World-space particles stay where they were emitted, so while the effect moves they advance
    // by dt and keep their trail. Otherwise the absolute age is simulated.
    const bool continuous = _editSimStarted && dt <= 0.08f && moved;
    for (const auto& system : _systems) {
        if (!system) continue;
        if (continuous && system->settings.worldSpace)
            system->simulate(dt);
        else
            system->simulate(std::max(target, 0.02f), true);
    }
    _editSimStarted = true;
}

// A life limit ends looping effects too. With a limit of 3 s, emission stops at 3 s and the object
// goes at 3.55 s, which leaves live particles 0.55 s to fade.
void PdeVfxInstance::EndIfFinished() {
    float end = TotalDuration;
    if (HardLifeLimitSec > 0.05f && _simTime >= HardLifeLimitSec) {
        BeginGracefulStop();
        end = HardLifeLimitSec + 0.55f;
    } else if (IsLooping) {
        return;
    }
    if (_simTime >= end) eng::destroy(&object());
}

bool PdeVfxInstance::Prolong(float seconds) {
    // Too late by then: the systems and trails have been stopped, and a longer limit would not
    // restart them.
    if (_stoppingForLifeLimit) return false;
    HardLifeLimitSec = _simTime + seconds;
    return true;
}

void PdeVfxInstance::BeginGracefulStop() {
    // EndIfFinished calls this on each step after the limit; the flag makes the repeats do
    // nothing.
    if (_stoppingForLifeLimit) return;
    _stoppingForLifeLimit = true;
    for (const auto& system : _systems) {
        if (system) system->stop();
    }
    for (const auto& trail : _trails) {
        if (trail) trail->emitting = false;
    }
}

void PdeVfxInstance::ConfigureHorizontalCameraPull(std::vector<Ref<eng::Object>> children,
                                                   std::vector<float> baseY, float pullDist) {
    _horizCamPullChildren = std::move(children);
    _horizCamPullBaseY = std::move(baseY);
    _horizCamPullDist = pullDist;
    ApplyHorizontalCameraPull();
}

void PdeVfxInstance::ApplyHorizontalCameraPull() {
    if (_horizCamPullChildren.empty() || _horizCamPullDist <= 0.001f) return;
    Ref<eng::Camera> camera = eng::mainCamera();
    if (!camera) {
        for (const auto& other : eng::findComponents<eng::Camera>()) {
            if (other->target() || !other->activeAndEnabled()) continue;
            camera = other;
            break;
        }
    }
    const glm::vec3 position = object().position();
    // Stands in if there is no camera, or if it is almost straight above or below, where the
    // horizontal offset is too short to normalize.
    glm::vec3 direction{0, 0, -1};
    if (camera) {
        glm::vec3 offset = camera->object().position() - position;
        offset.y = 0;
        if (glm::dot(offset, offset) > 0.0004f) direction = glm::normalize(offset);
    }
    for (std::size_t i = 0; i < _horizCamPullChildren.size(); ++i) {
        eng::Object* child = _horizCamPullChildren[i];
        if (!child) continue;
        const float height = i < _horizCamPullBaseY.size() ? _horizCamPullBaseY[i] : 0.72f;
        // Computed from the root on each call, so the pull doesn't add up over frames. A camera 3
        // away in x and 4 in z, with a pull of 0.5, moves the child by 0.3 and 0.4.
        child->setPosition(position + direction * _horizCamPullDist + glm::vec3(0, height, 0));
    }
}

} // namespace lumivex
