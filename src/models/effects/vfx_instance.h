#pragma once

#include "engine/particles.h"
#include "engine/trail.h"

#include <string>
#include <vector>

namespace lumivex {

/// The component on the root of every playing effect; manages its age, lifetime and moving parts.
class PdeVfxInstance final : public eng::Component {
public:
    /// All live instances, in start order.
    static std::vector<eng::Ref<PdeVfxInstance>>& ActiveInstances();

    std::string VfxPath;
    float TotalDuration = 1.6f;
    float HardLifeLimitSec = 0;         ///< 0 means no limit
    float OneShotReplayIntervalSec = 0; ///< 0 means no replay
    bool IsLooping = false;
    float OrbitSpinDegPerSec = 0; ///< about its own up axis

    /// Call once, after all emitters are added. Negligibly short limits are treated as unset.
    void Initialize(std::string_view vfxPath, float totalDuration, bool isLooping,
                    std::vector<eng::Ref<eng::ParticleSystem>> systems,
                    std::vector<eng::Ref<eng::TrailRenderer>> trails, float hardLifeLimitSec = 0,
                    float oneShotReplayIntervalSec = 0);
    /// Steps manually when automatic stepping is off; in the running game the frame loop does it.
    void StepVfx(float dt);
    /// Keeps children between the effect and the camera, at their own heights.
    void ConfigureHorizontalCameraPull(std::vector<eng::Ref<eng::Object>> children, std::vector<float> baseY,
                                       float pullDist);
    void ApplyHorizontalCameraPull();
    /// No new particles; live ones finish.
    void BeginGracefulStop();
    /// Lets it live for so many seconds from now. False if it is ending already.
    bool Prolong(float seconds);
    int EmitterCount() const { return static_cast<int>(_systems.size() + _trails.size()); }

    void update() override;
    void lateUpdate() override;
    void becameEnabled() override;
    void becameDisabled() override;
    void destroyedNow() override;

private:
    void Register();
    void Unregister();
    void Advance(float dt);
    void Replay();
    void StepPreview(float dt);
    void EndIfFinished();

    float _simTime = 0, _nextOneShotReplayAt = 0;
    bool _stoppingForLifeLimit = false;
    std::vector<eng::Ref<eng::ParticleSystem>> _systems;
    std::vector<eng::Ref<eng::TrailRenderer>> _trails;
    std::vector<eng::Ref<eng::Object>> _horizCamPullChildren;
    std::vector<float> _horizCamPullBaseY;
    float _horizCamPullDist = 0;
    bool _editSimStarted = false;
    glm::vec3 _lastEditPos{0};
    bool _hasLastEditPos = false;
};

} // namespace lumivex
