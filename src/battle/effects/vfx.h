#pragma once

#include "engine/object.h"

#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

struct BattleState;
struct BotActor;

inline constexpr eng::Color ColGoldVfx{1, 0.84f, 0.22f, 0.96f};

/// How an archive effect is played.
struct VfxOptions {
    glm::quat Rotation = eng::kIdentity; ///< in world space
    eng::Object* Parent = nullptr;       ///< none is the battle root
    float Scale = 1;
    bool Loop = false;
    float Life = 0; ///< seconds; 0 keeps the effect's own
};

/// The look of an additive quad.
struct QuadLook {
    std::string_view Texture; ///< a missing one gives a soft disc
    eng::Color Tint;
    float Scale = 1;
};

/// The battle's effect primitives: archive effects, timed effects on actors, and textured quads.
class Vfx {
public:
    explicit Vfx(BattleState& state) : _state(state) {}

    /// None for a missing effect, and for a parent that belongs to somebody in stealth.
    eng::Ref<eng::Object> SpawnAuthenticPcVfx(std::string_view vfxPath, const glm::vec3& worldPos,
                                              const VfxOptions& options = {});

    /// One looping effect per host and path: a second call replaces the first. The offset is along the
    /// world's axes.
    eng::Ref<eng::Object> AttachTimedPcBuffVfx(eng::Object* host, std::string_view vfxPath, float duration,
                                               float scale = 1, const glm::vec3& offset = eng::kZero);
    void ClearTimedPcBuffVfx(const eng::Object* host, std::string_view vfxPath);
    /// Also ends the effects below the host that were never registered. Those that loop without a limit stay:
    /// they belong to its wings, weapon or card.
    void PurgeAllTimedBuffVfxForHost(eng::Object* host);
    /// None once it has ended.
    eng::Ref<eng::Object> FindTimedPcBuffVfx(const eng::Object* host, std::string_view vfxPath) const;

    /// Lies flat under the battle root, has a material of its own and belongs to the caller.
    eng::Ref<eng::Object> CreateVfxBeaconQuad(const glm::vec3& pos, const QuadLook& look);
    /// A flat quad that grows to the look's scale, then ends.
    void SpawnVfxRing(const glm::vec3& pos, const QuadLook& look, float duration);
    /// A flash that faces the camera and grows, then ends.
    void SpawnBillboardFx(const glm::vec3& pos, QuadLook look, float duration);
    /// Builds a flat quad under the hero if the slot is empty, and shows it. None without a hero.
    eng::Ref<eng::Object> EnsurePersistentAuraQuad(eng::Ref<eng::Object>& slot, std::string_view name,
                                                   const QuadLook& look, float yOffset);

    /// Grows and ends the rings and billboards.
    void UpdateQuads(float dt);
    int ActiveQuadCount() const { return static_cast<int>(_quads.size()); }
    void ResetForMatch();

private:
    struct TimedEffect {
        int HostId = 0;
        std::string Path;
        eng::Ref<eng::Object> Go;

        bool Is(const eng::Object& host, std::string_view path) const;
    };
    struct GrowingQuad {
        eng::Ref<eng::Object> Go;
        float Life = 0, MaxLife = 0;
        bool Billboard = false;
        float StartScale = 0, TargetScale = 0;
    };

    bool BelongsToStealthedActor(const eng::Object& node) const;

    BattleState& _state;
    std::vector<TimedEffect> _activeBuffVfx;
    std::vector<GrowingQuad> _quads;
};

/// An additive quad on a model; the look's scale multiplies `localScale`.
eng::Ref<eng::Object> AddVfxChildQuad(eng::Object* parent, std::string_view name, const glm::vec3& localPos,
                                      const glm::vec3& localEuler, const glm::vec3& localScale,
                                      const QuadLook& look);
/// Gives a quad the battle camera's rotation. Nothing happens without either.
void FaceBattleCamera(const BattleState& state, eng::Object* quad);

} // namespace lumivex
