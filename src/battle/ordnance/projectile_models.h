#pragma once

#include "engine/asset.h"
#include "engine/object.h"

#include <string_view>

namespace eng {
class Mesh;
}

namespace lumivex {

struct BattleState;
struct ProjectileLaunch;
class Vfx;

/// An arrow or bolt whose tip lies at its root and points along the root's forward axis.
struct AlignedArrow {
    eng::Ref<eng::Object> Root; ///< none when the model is missing
    float ShaftLength = 0;
};
/// An embedded one sinks its tip a little past the root.
AlignedArrow BuildAuthenticAlignedArrowOrBoltObject(std::string_view meshPath, bool isCrossbow,
                                                    bool isEmbedded);

/// What projectiles look like.
class ProjectileModels {
public:
    ProjectileModels(BattleState& state, Vfx& vfx) : _state(state), _vfx(vfx) {}

    /// The model with its trails at the start of its flight; a coloured shape where there is no model. None
    /// without a running match.
    eng::Ref<eng::Object> BuildFlyingObject(const ProjectileLaunch& launch);
    /// None when the built-in mesh is missing or unusable.
    eng::Ref<eng::Object> BuildLxLegendsChibiArrowObject(bool isEmbedded, bool attachFlightTrail);
    /// For the glow of a burning fuse.
    static eng::Ref<eng::Material> CreateFuseMaterial(const eng::Color& tint);

private:
    eng::Mesh* GetOrLoadLxLegendsChibiArrowMesh();
    void AttachChibiFlightTrail(eng::Object& root);
    void AttachTrails(eng::Object& object, const ProjectileLaunch& launch, std::string_view modelText,
                      float shaftLength);

    BattleState& _state;
    Vfx& _vfx;
    eng::Ref<eng::Mesh> _chibiArrowMesh;
    eng::Ref<eng::Material> _chibiArrowMat, _chibiArrowTrailMat;
};

} // namespace lumivex
