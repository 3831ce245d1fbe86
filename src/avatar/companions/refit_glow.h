#pragma once

#include "engine/asset.h"
#include "engine/object.h"

#include <string_view>
#include <vector>

namespace lumivex {

/// The glow of a weapon refitted to level 10 and above: blue, orange from 16, red from 20. Steps itself after
/// all updates.
class WeaponRefitVfxController final : public eng::Component {
public:
    int Tier() const { return _tier; }
    void StepVfx(float dt);
    void lateUpdate() override;

    int DebugActiveVfxNodeCount() const { return static_cast<int>(_nodes.size()); }
    bool DebugHasCircularHaloRings() const { return false; }

    /// Builds the glow between two points on the weapon.
    void BuildVisuals(const eng::Bounds& bounds, const glm::vec3& start, const glm::vec3& end, int tier,
                      bool isMeleeOrShield);

private:
    struct VfxNode {
        eng::Ref<eng::Object> Tr;
        eng::Ref<eng::Material> Mat;
        glm::vec3 BaseLocalPos{0}, BaseScale{1};
        float Phase = 0, Speed = 0;
        bool Billboard = false; ///< faces the camera
        bool Flicker = false;
        float OrbitRadius = 0;
        glm::vec2 UvTiling{1}, UvScroll{0};
    };
    std::vector<VfxNode> _nodes;
    int _tier = 0;
    float _time = 0;
};

/// Replaces the weapon's glow with the one for its current level; there is no glow below 10.
void AttachToWeapon(eng::Object* weapon, int refitLevel, bool isMeleeOrShield, std::string_view weaponFolder);
/// 0 to 3.
int ResolveTier(int refitLevel);
/// For user interfaces; silver without a glow.
eng::Color ResolveTierAccentColor(int refitLevel);

} // namespace lumivex
