#pragma once

#include "engine/asset.h"
#include "engine/object.h"

namespace lumivex {

struct ActiveMagneticFieldZone;
struct BattleState;
class Vfx;
enum class BattleTeam;

/// Of what grenades leave.
inline constexpr float kSmokeSeconds = 5, kMagneticFieldSeconds = 10, kGrenadeZoneRadius = 5;

/// Smoke that blocks sight, and magnetic fields that slow enemies and clear smoke.
class Zones {
public:
    Zones(BattleState& state, Vfx& vfx) : _state(state), _vfx(vfx) {}

    /// False when a magnetic field or, for a grenade, a healing aegis keeps the smoke out.
    bool TrySpawnSmokeCoverZone(const glm::vec3& hitPos, float radius, float durationSec, bool isSmokeArrow);
    void SpawnMagneticFieldZone(const glm::vec3& hitPos, float radius, float durationSec,
                                BattleTeam ownerTeam);
    void UpdateTacticalBombZones(float dt);

private:
    bool IsSmokeKeptOut(const glm::vec3& hitPos, float radius, bool isSmokeArrow) const;
    glm::vec3 ZoneCenterBelow(const glm::vec3& hitPos) const;
    void AddSmokeGroundVolume(eng::Object& root, float scale, float duration);
    eng::Texture* GetSoftVolumetricSmokeTexture();
    void ApplyMagneticZoneSlowPulse(const ActiveMagneticFieldZone& zone, bool spawnVfx);

    BattleState& _state;
    Vfx& _vfx;
    eng::Ref<eng::Texture> _softVolumetricSmokeTex;
};

} // namespace lumivex
