#pragma once

#include "engine/asset.h"
#include "engine/object.h"

#include <vector>

namespace eng {
class LineRenderer;
}

namespace lumivex {

struct BattleState;
struct PlacedDeployable;

struct WavePulse {
    eng::Object* FollowAnchor = nullptr; ///< the centre for as long as it exists
    glm::vec3 FixedOrigin{0};
    float MaxRadius = 0;
    eng::Color BaseColor;
    float InitialPhase01 = 0; ///< the fraction of its life that the ring skips
    float Duration = 0;
};

/// Flat rings that grow over an area while they fade in and out.
class WaveRings {
public:
    explicit WaveRings(BattleState& state) : _state(state) {}

    void EmitHealingSoundWavePulse(const WavePulse& pulse);
    /// A ring over the beacon's reach, in its side's colour.
    void EmitBeaconWave(const PlacedDeployable& beacon, float initialPhase01 = 0);
    void AttachHealingBeaconPerimeterAndInitialWaves(const PlacedDeployable& beacon);
    void UpdateHealingSoundWaves(float dt);

    /// For lines that show their own colours.
    eng::Material* GetOrCreateSoundWaveMaterial();
    int DebugActiveHealingWaveCount() const { return static_cast<int>(_rings.size()); }
    void ResetForMatch() { _rings.clear(); }

private:
    struct HealingSoundWaveRing {
        eng::Ref<eng::Object> Go, SoftRippleDisc, FollowAnchor;
        eng::Ref<eng::LineRenderer> Line;
        eng::Ref<eng::Material> DiscMaterial;
        glm::vec3 FixedOrigin{0};
        float MaxRadius = 0;
        float Elapsed = 0, Duration = 0;
        eng::Color BaseColor;
    };

    static void UpdateSingleHealingWaveGeometry(const HealingSoundWaveRing& ring);
    eng::Texture* GetOrCreateNeutralSoftWaveTexture();

    BattleState& _state;
    std::vector<HealingSoundWaveRing> _rings;
    eng::Ref<eng::Material> _sharedSoundWaveMat;
    eng::Ref<eng::Texture> _neutralSoftWaveTex;
};

} // namespace lumivex
