#pragma once

#include <array>
#include <string_view>

namespace lumivex {

/// What flies or explodes. It selects the look, the sound and the rules of an impact.
enum class ExplosionKind {
    Grenade,
    Rocket,
    LauncherShell,
    Bow,
    Crossbow,     ///< the explosion of a bolt
    CrossbowBolt, ///< the bolt itself
    RainShaft,
    Trap,
    ArrowRain,
    SmokeArrow,
};

/// The word by which sound cues know the kind.
constexpr std::string_view ExplosionKindName(ExplosionKind kind) {
    constexpr std::array<std::string_view, 10> kNames{
        "grenade",          "rpg",  "gl",         "bow",        "crossbow", "crossbow_bolt",
        "arrow_rain_shaft", "trap", "arrow_rain", "smoke_arrow"};
    return kNames[static_cast<int>(kind)];
}

constexpr bool IsBoltKind(ExplosionKind kind) {
    return kind == ExplosionKind::Crossbow || kind == ExplosionKind::CrossbowBolt;
}
/// These stick where they hit instead of exploding.
constexpr bool IsArrowKind(ExplosionKind kind) {
    return IsBoltKind(kind) || kind == ExplosionKind::Bow || kind == ExplosionKind::RainShaft;
}

} // namespace lumivex
