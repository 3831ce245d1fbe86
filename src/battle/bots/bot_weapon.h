#pragma once

#include "content/weapon_class.h"

#include <memory>
#include <string>
#include <string_view>

namespace lumivex {

struct WeaponMechSpec;

/// What follows from the model id of a bot's weapon. Finding it out takes look-ups by name, so it is kept.
struct BotWeapon {
    explicit BotWeapon(std::string_view modelId);

    std::string ModelId;
    std::shared_ptr<const WeaponMechSpec> Mechanics; ///< none without a content store
    WeaponClass Class = WeaponClass::Smg;
    std::string KillIconPath;
    std::string ProjectileMeshPath; ///< empty for a weapon without one

    const WeaponTraits& Traits() const { return TraitsOf(Class); }
    /// Seconds between the shots of a burst.
    float ShotInterval() const;
    /// Of one shot or pellet, before variance and critical hits.
    int BaseDamage() const;
};

} // namespace lumivex
