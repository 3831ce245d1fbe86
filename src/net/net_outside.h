#pragma once

#include "content/occupation.h"
#include "engine/task.h"

#include <array>
#include <functional>
#include <optional>
#include <string>

namespace lumivex {

/// What the battle controller has selected, for profile saves and for the other members of a room.
struct BattleSelection {
    Occupation SelectedOccupation = Occupation::Guardian;
    int SelectedAvatarCardIndex = -1;
    float PlayerMaxHp = 0;
    /// The `ModelId` of each weapon slot; none where the slot does not exist.
    std::array<std::optional<std::string>, 3> WeaponModelIds;
    bool InBattle = false;
};

/// What the network code asks of the battle and the patch updater, which lie above it. `app/` sets them; an
/// empty one stands for a manager that does not exist.
struct NetOutside {
    std::function<std::optional<BattleSelection>()> Battle;

    std::function<bool()> IsForceUpdateLocked;
    std::function<eng::Task<bool>()> VerifyClientIsLatestAsync;
    std::function<void(const std::string& requiredVersion, int requiredBuild, bool autoQuitGame)>
        TriggerMandatoryClientUpdateLock;
    std::function<void(std::function<void(const std::string&)> onStatus)> StartBackgroundIncrementalCheck;
    /// Sets the updater's `HasPendingPostBattleHotfix`.
    std::function<void()> MarkPendingPostBattleHotfix;
    /// Puts the hotfix rules back onto a shop catalog that was just rebuilt.
    std::function<void()> ApplyHotfixShopRules;
};

inline NetOutside& OutsideOfNet() {
    static NetOutside outside;
    return outside;
}

} // namespace lumivex
