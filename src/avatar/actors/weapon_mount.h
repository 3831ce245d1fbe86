#pragma once

#include "engine/object.h"

#include <string_view>

namespace lumivex {

class PdeSkeletonAnimator;

/// The sockets that follow the hands.
struct WeaponSockets {
    eng::Ref<eng::Object> Right, Left;
};
WeaponSockets CreateWeaponSockets(eng::Object& root, const PdeSkeletonAnimator& animator);

/// Clears the sockets and attaches the weapon: main mesh, off-hand mesh, magazine or loaded projectile, and
/// the effects of its set or refit level. Returns the muzzle object, or null for an empty id. The left socket
/// may be null.
eng::Ref<eng::Object> EquipWeaponOnSockets(eng::Object* rightSocket, eng::Object* leftSocket,
                                           std::string_view weaponId, int refitLevel = -1);

/// Opens a petal grenade and loops the other clip afterwards. False when nothing could be played.
bool TriggerMechanicalGrenadePetalOpen(eng::Object* grenadeRoot, float speed = 1,
                                       std::string_view loopAfterwards = {});
bool TriggerHealingBeaconClose(eng::Object* beaconRoot);

} // namespace lumivex
