#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"
#include "ui/hud/touch_widgets.h"

#include <functional>
#include <string_view>

namespace lumivex {
class HudControlRegistry;
}

namespace lumivex::hud {

/// Whether the fire buttons stay in place instead of following the finger.
bool ShouldLockFireButtonDuringScope();

/// The left fire button, and the right thumb cluster with its buttons to fire, move and aim.
class ActionButtons {
public:
    void BuildLeftFire(eng::Object& panel, HudControlRegistry& controls);
    void BuildRightCluster(eng::Object& panel, HudControlRegistry& controls,
                           std::function<void()> cycleWeapon);
    /// Right after the layout has placed and scaled the buttons.
    void AdoptLayout(float clusterScale);
    /// Lets go of both fire buttons, wherever the fingers are.
    void ReleaseFire();

    void UpdateDetonate(const BattleState& state);
    void UpdateWing(const BattleState& state);
    void UpdateRoll(const BattleState& state);
    void UpdateAim(const Frame& frame);

    eng::Object& Cluster() const { return *_cluster; }

private:
    struct RoundButton {
        std::string_view Name, Key;
        glm::vec2 Position;
        float Size;
        std::string_view Silhouette;
        float IconInset;
    };

    /// The caller connects the button.
    ButtonRef CreateFrostedSilhouetteBtn(HudControlRegistry& controls, const RoundButton& look);
    eng::Ref<AimFireHoldWidget> AddFireButton(std::string_view name, eng::Object& parent,
                                              const Placement& placement, float iconInset);
    void BuildDetonate(HudControlRegistry& controls);
    void BuildRoll(HudControlRegistry& controls);
    void BuildAim(HudControlRegistry& controls);
    void BuildWing(HudControlRegistry& controls);

    ObjectRef _cluster;
    eng::Ref<AimFireHoldWidget> _leftFire, _rightFire, _aim;
    ButtonRef _detonate, _roll, _wing;
    ImageRef _rollCooldown, _aimDisc, _wingEnergy;
    Label _detonateText, _rollText, _wingText;
};

} // namespace lumivex::hud
