#pragma once

#include "models/animation/bone_rig.h"
#include "models/animation/step_state.h"

#include <optional>

namespace lumivex {

/// A weapon bone in the space of the hand that holds it.
struct Grip {
    int hand = -1; ///< -1 for no grip
    BoneTransform transform;
};

/// What the grips need to know of the weapon that is held.
struct HeldWeapon {
    bool leftHandPrimary = false;   ///< bows and the like: the left hand may be the main hand
    bool twoHandedForegrip = false; ///< long guns: the left hand holds the foregrip
    bool dualBlades = false;
};

/// Keeps weapons in the hands after the body was posed: using the clips' own tracks, else the grip of the
/// weapon set's idle clip, else a fixed one; and pulls the left hand onto the foregrip of long guns.
class WeaponGrips {
public:
    /// Reads the grips from the first frame of the weapon set's idle clip.
    void RefreshCachedWeaponGripFromIdle(const BoneRig& rig, const ClipSample& idle,
                                         const HeldWeapon& weapon);
    /// Discards the cached grips when the weapon set changes.
    void Forget();
    bool HasRightGrip() const { return _cachedValidGrip[0].hand >= 0; }
    int DebugCachedGripHandIdxR() const { return _cachedValidGrip[0].hand; }

    /// Positions both sockets and the left arm.
    void Hold(const BoneRig& rig, const eng::Object& owner, const StepFrame& step, const HeldWeapon& weapon,
              bool inFlight);

private:
    enum Side { Right, Left };

    bool TryLockWeaponSocketToChestFrame(const BoneRig& rig, const StepFrame& step, Side side) const;
    void LockWeaponSocketToHand(const BoneRig& rig, const StepFrame& step, const HeldWeapon& weapon,
                                Side side);
    void SolveTwoBoneForegripIkL(const BoneRig& rig, const eng::Object& owner, const StepFrame& step,
                                 const HeldWeapon& weapon, bool inFlight);

    Grip _cachedValidGrip[2];                           ///< of the idle clip
    Grip _smoothedGrip[2];                              ///< as applied in the last step
    std::optional<BoneTransform> _cachedForegripInWepR; ///< the left hand in the right weapon's space
    float _foregripIkBlendL = 0;
};

} // namespace lumivex
