#pragma once

#include "engine/object.h"

namespace eng {
class CharacterController;
}

namespace lumivex {

class PdeSkeletonAnimator;
class PetCompanionController;
class WingFlapAnimator;

/// The scene objects of the local hero. All are none outside a match.
struct HeroBody {
    eng::Ref<eng::Object> PlayerGo;
    eng::Ref<eng::CharacterController> PlayerCc;
    eng::Ref<PdeSkeletonAnimator> PlayerAnimator;
    eng::Ref<eng::Object> PlayerWeaponSocket, PlayerLeftWeaponSocket;
    eng::Ref<eng::Object> PlayerMuzzleTip;
    eng::Ref<eng::Object> PlayerContactShadow;
    eng::Ref<eng::Object> BattlePet; ///< a child of the battle root, not of the hero
    eng::Ref<PetCompanionController> BattlePetCtrl;
    eng::Ref<WingFlapAnimator> PlayerWingFlap;

    /// The origin without a hero.
    glm::vec3 Position() const { return PlayerGo ? PlayerGo->position() : eng::kZero; }
};

} // namespace lumivex
