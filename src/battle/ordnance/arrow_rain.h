#pragma once

#include "engine/object.h"

#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

struct BattleState;
class CombatFacade;
class Deployables;
class EffectsFacade;
class Projectiles;

/// Marked circles of the local side into which arrows fall while five waves of damage sweep them. Nothing in
/// the game casts it: the skill "Mưa Tên" is `GuardianSkills::CastArrowVolley`.
class ArrowRain {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        CombatFacade& Combat;
        Deployables& Placed;
        Projectiles& Flying;
    };
    ArrowRain(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    void SpawnOverheadArrowRainZone(const glm::vec3& groundCenter, float radius, int skillLv,
                                    std::string_view arrowMeshPath);
    void UpdateArrowRainZones(float dt);

    int DebugActiveArrowRainZoneCount() const { return static_cast<int>(_arrowRainZones.size()); }
    void ResetForMatch() { _arrowRainZones.clear(); }

private:
    struct ActiveArrowRainZone {
        eng::Ref<eng::Object> RingGo, RotatingReticle;
        glm::vec3 Center{0};
        float Radius = 0;
        float Elapsed = 0;
        float SpawnAccum = 0;
        float WaveTickTimer = 0.16f;
        int RemainingWaves = 5, RemainingArrows = 0;
        int Damage = 0; ///< of each wave
        std::string ArrowMeshPath;
    };

    void BuildTargetRing(ActiveArrowRainZone& zone) const;
    void SpawnSingleFallingRainArrow(const ActiveArrowRainZone& zone, int index) const;
    void ApplyArrowRainWaveDamage(const ActiveArrowRainZone& zone) const;

    BattleState& _state;
    Dependencies _uses;
    std::vector<ActiveArrowRainZone> _arrowRainZones;
};

} // namespace lumivex
