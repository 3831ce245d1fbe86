#pragma once

#include <cstdint>
#include <string_view>

/// A clip's traits are derived from its archive path, once, when the clip is loaded.
namespace lumivex {

enum class ClipTrait : std::uint32_t {
    Roll = 1 << 0,
    Running = 1 << 1,
    Shoot = 1 << 2,
    Gesture = 1 << 3,      ///< or a dance
    Spurt = 1 << 4,        ///< or another full-body skill
    SkillOrThrow = 1 << 5, ///< from the folders of skills and throwables
    Change = 1 << 6,       ///< a weapon switch
    Reload = 1 << 7,
    Throw = 1 << 8,
    FreesLeftHand = 1 << 9, ///< reload, throw, sniper shot, skill
    HidesWeapon = 1 << 10,
    ThirdPerson = 1 << 11, ///< of a weapon set
    Chibi = 1 << 12,
    Avatar = 1 << 13,
    AvatarIdle = 1 << 14,
    Card = 1 << 15,
    Fly = 1 << 16,
    Gaddi = 1 << 17, ///< one costume with a walk of its own
    StandingIdle = 1 << 18,
    Lobby = 1 << 19,
    Turn = 1 << 20,
    Death = 1 << 21,
};

class ClipTraits {
public:
    ClipTraits() = default;
    explicit ClipTraits(std::string_view name);
    bool Has(ClipTrait trait) const { return (_bits & static_cast<std::uint32_t>(trait)) != 0; }

private:
    std::uint32_t _bits = 0;
};

} // namespace lumivex
