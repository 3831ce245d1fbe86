#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace lumivex {

struct WeaponMechSpec;

/// The weapon classes that bots handle differently.
enum class BotWeaponClass {
    Other,
    Pistol,
    MachineGun,
    Shotgun,
    SniperRifle,
    Rpg,
    GrenadeLauncher,
    Bow,
    Crossbow,
    Sprayer,
    Knives
};

/// What follows from the model id of a bot's weapon. Finding it out takes look-ups by name, so it is kept.
struct BotWeapon {
    explicit BotWeapon(std::string_view modelId);

    std::string ModelId;
    std::shared_ptr<const WeaponMechSpec> Mechanics; ///< none without a content store
    std::string ClassWord;                           ///< in lower case
    BotWeaponClass Class = BotWeaponClass::Other;
    std::string KillIconPath;
    std::string ProjectileMeshPath; ///< empty for a weapon without one
    bool HasLongRange = false;

    bool IsSingleShot() const;
    /// Seconds between the shots of a burst.
    float ShotInterval() const;
    /// Of one shot or pellet, before variance and critical hits.
    int BaseDamage() const;
};

} // namespace lumivex
