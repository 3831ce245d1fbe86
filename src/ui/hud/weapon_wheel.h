#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

#include <array>
#include <functional>

namespace lumivex::hud {

struct WeaponReadout;

/// The round weapon switcher that a setting shows in place of the hotbar's weapon slots.
class WeaponWheel {
public:
    void Build(eng::Object& panel, const std::function<void()>& cycleWeapon,
               const std::function<void(int)>& selectWeapon);
    /// After a change of weapons or of the active slot.
    void SyncWeapons(const BattleState& state);
    void Update(const WeaponReadout& weapon);
    eng::Object& Root() const { return *_root; }

private:
    struct Satellite {
        ImageRef Disc, Icon;
    };

    ObjectRef _root;
    ImageRef _ammoArc, _activeIcon;
    Label _ammo;
    std::array<Satellite, 3> _satellites;
};

} // namespace lumivex::hud
