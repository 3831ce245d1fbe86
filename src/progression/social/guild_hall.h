#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <array>
#include <string_view>

namespace lumivex {

inline constexpr int kMaxGuildNameLength = 14, kMaxManifestoLength = 90;

struct GuildPresetInfo {
    std::string_view Name;
    int BadgeIndex;
    int Level;
    int MemberCount, MaxMembers;
    std::string_view LeaderName;
    std::string_view Manifesto;
};
extern const std::array<GuildPresetInfo, 4> PresetPublicGuilds;
extern const std::array<int, 26> AvailableGuildBadgeNumbers;

/// The player's guild. It is local only, with sample members.
class GuildHall {
public:
    GuildHall(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    void InitializeGuild();
    Outcome TryCreateGuild(std::string_view rawName, int badgeIdx, std::string_view rawManifesto);
    /// Refused while the player is in a guild.
    Outcome TryJoinPresetGuild(int presetIdx);
    /// There is no limit on how often this is called.
    Outcome TryGuildDailyDonate();
    void LeaveGuild();

private:
    PlayerState& _player;
    PlayerChanges& _changes;
};

} // namespace lumivex
