#pragma once

#include "engine/particles.h"

#include <string_view>
#include <vector>

namespace lumivex {

/// A push-back shockwave or a weaken mark, built from code. It steps itself and destroys its object at its
/// end. Nothing in the game spawns one.
class LxLegendsShockwaveVfxInstance final : public eng::Component {
public:
    using Instance = eng::Ref<LxLegendsShockwaveVfxInstance>;

    /// Both parents may be none.
    static Instance SpawnPushBackFx(const glm::vec3& worldCenterPos, eng::Object* followTarget,
                                    eng::Object* fallbackParent);
    /// Lasts 0.55 to 2.5 seconds.
    static Instance SpawnWeakenFx(eng::Object* enemyRoot, const glm::vec3& worldCenterPos, float durationSec);
    static int ActivePushBackCount();
    static int ActiveWeakenCount();
    /// By hand, while nothing steps by itself.
    static void StepAllActiveInstances(float dt);
    /// From the built-in mesh text, or a plain band without a usable one.
    static eng::Ref<eng::Mesh> GetOrLoadCurvedRingMesh();

    bool IsWeakenDebuff() const { return _isWeakenDebuff; }
    float Elapsed() const { return _elapsed; }
    float TotalDuration() const { return _totalDuration; }

    void StepInstance(float dt, bool simulateParticlesManually);
    void update() override;
    void destroyedNow() override;

private:
    struct GyroRingLayer {
        float Delay = 0, Life = 0;
        float StartScale = 1, EndScale = 1;
        glm::vec3 TumbleDegPerSec{0};
        float LocalSpinZDegPerSec = 0;
        eng::Color StartCol, MidCol, EndCol;
        bool FlattenGroundWave = false;
        eng::Ref<eng::Object> Node;
        eng::Ref<eng::Material> Mat;
    };

    void BuildPushBackHierarchy();
    void BuildWeakenHierarchy(float duration);
    eng::Object& AddEmitter(std::string_view name, eng::ParticleSettings settings, eng::Texture* texture);
    eng::Object& AddRing(std::string_view name, GyroRingLayer layer, eng::Mesh* mesh, eng::Texture* texture,
                         const eng::Color& tint);
    void StartAndPrimeParticles();
    void UpdateRingLayers(float dt);

    bool _isWeakenDebuff = false;
    float _elapsed = 0, _totalDuration = 0;
    std::vector<eng::Ref<eng::ParticleSystem>> _particles;
    std::vector<GyroRingLayer> _rings;
};

} // namespace lumivex
