#pragma once

#include "engine/object.h"

#include <optional>
#include <string>

namespace lumivex {

enum class BattleTeam;

/// A kill by the local player.
struct KillBannerEvent {
    int Streak = 0;
    bool IsFirstBlood = false;
    bool IsHeadshot = false;
    bool IsRevenge = false; ///< the victim was the last to kill the local player
    std::string VictimName;
    std::string WeaponIconPath;
};

/// Raised synchronously inside the rule that causes them. Listeners never start or leave a match.
struct BattleEvents {
    using Text = const std::string&;

    /// Killer, victim, the killer's team, the weapon's icon.
    eng::Event<Text, Text, BattleTeam, Text> OnKillFeed{"OnKillFeed"};
    /// The new streak, on every kill by the local player.
    eng::Event<int> OnKillStreakBanner{"OnKillStreakBanner"};
    eng::Event<const KillBannerEvent&> OnKillBannerDetailed{"OnKillBannerDetailed"};
    /// Damage, critical.
    eng::Event<int, bool> OnHitTarget{"OnHitTarget"};
    /// World position, damage, critical, headshot.
    eng::Event<glm::vec3, int, bool, bool> OnDamageDealt3D{"OnDamageDealt3D"};
    eng::Event<> OnPlayerDamaged{"OnPlayerDamaged"};
    /// Where the attacker stands, if that is known.
    eng::Event<std::optional<glm::vec3>> OnPlayerDamagedDirectional{"OnPlayerDamagedDirectional"};
    /// Whether the local side won.
    eng::Event<bool> OnMatchFinished{"OnMatchFinished"};
    /// Slot, weapon name.
    eng::Event<int, Text> OnWeaponSwitched{"OnWeaponSwitched"};
    /// Any message of the battle that is shown as a toast.
    eng::Event<Text> OnSupplyPickupToast{"OnSupplyPickupToast"};
};

} // namespace lumivex
