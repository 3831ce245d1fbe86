#pragma once

#include "battle/effects/explosion_kind.h"
#include "content/weapon_class.h"
#include "engine/asset.h"
#include "engine/object.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace eng {
class Mesh;
}

namespace lumivex {

struct BattleState;
class Vfx;

inline constexpr std::string_view kGunTrailTexture = "vfx/textures/vfx_gun_trail2.dds";

struct DecalLook {
    std::string_view Texture;
    float Size = 1;
    float Duration = 1;
    bool AdditiveGlow = false;
};

/// The visuals of shots and explosions: muzzle flashes, shells, streaks, holes and scorch marks.
class ShotVisuals {
public:
    ShotVisuals(BattleState& state, Vfx& vfx) : _state(state), _vfx(vfx) {}

    /// The socket may be none.
    void SpawnWeaponMuzzleAndShellPcVfx(WeaponClass weaponClass, std::string_view modelId,
                                        const glm::vec3& muzzlePos, const glm::vec3& aimDir,
                                        eng::Object* weaponSocket);
    /// The streak of a hitscan shot. A speed of 1 or less takes the weapon class's own.
    void SpawnTravellingSingleBulletRound(const glm::vec3& from, const glm::vec3& to, WeaponClass weaponClass,
                                          std::string_view vfxTexPath, const eng::Color& tint,
                                          float speedOverride = 0);
    /// A solid bullet instead of a streak.
    void SpawnBulletVisual(const glm::vec3& from, const glm::vec3& to, WeaponClass weaponClass,
                           float speedOverride = 0);
    /// A beam that stands still along the whole path.
    void SpawnTexturedTracer(const glm::vec3& from, const glm::vec3& to, std::string_view vfxTexPath,
                             const eng::Color& color, float width, float duration);
    /// Beyond 48 decals, the oldest is removed.
    void SpawnPcSurfaceDecal(const glm::vec3& hitPos, const glm::vec3& hitNormal, const DecalLook& look);
    /// Sound, ground marks and effects; it hurts nobody.
    void SpawnExplosionFx(const glm::vec3& pos, float radius, bool poisonCloud, ExplosionKind kind,
                          std::string_view weaponModelId = {});

    void Update(float dt);
    int ActiveBulletVisualCount() const { return static_cast<int>(_bulletVisuals.size()); }
    int ActiveTracerCount() const { return static_cast<int>(_tracers.size()); }
    int ActiveDecalCount() const { return static_cast<int>(_surfaceDecals.size()); }
    void ResetForMatch();

private:
    struct TracerBeam {
        eng::Ref<eng::Object> Go;
        float Life = 0;
    };
    struct BulletVisual {
        eng::Ref<eng::Object> Go;
        glm::vec3 StartPos{0}, EndPos{0};
        float Elapsed = 0, Duration = 0;
        bool IsTexturedQuad = false;
    };
    /// Streaks and decals never change their material, so all of one look share it.
    enum class Surface { Streak, Decal, GlowingDecal };
    struct SharedMaterial {
        Surface Kind;
        std::string Texture;
        eng::Color Tint;
        eng::Ref<eng::Material> Material;
    };

    eng::Material* MaterialFor(Surface kind, std::string_view texturePath, const eng::Color& tint = {});
    eng::Mesh* GetOrCreateQuadrantDecalMesh(int quadrantIndex);
    eng::Ref<eng::Object> CreateStreakQuad(std::string_view name, const glm::vec3& pos,
                                           const glm::vec3& direction, eng::Material* material) const;

    BattleState& _state;
    Vfx& _vfx;
    std::vector<TracerBeam> _tracers, _surfaceDecals;
    std::vector<BulletVisual> _bulletVisuals;
    std::vector<SharedMaterial> _materials;
    std::array<eng::Ref<eng::Mesh>, 4> _quadrantDecalMeshes;
};

} // namespace lumivex
