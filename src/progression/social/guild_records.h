#pragma once

#include "content/occupation.h"
#include "engine/record.h"

#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

struct GuildMemberEntry {
    std::string Name;
    std::string RoleTitle;
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    int Level = 0;
    int Contribution = 0;
    bool Online = false;
};
ENG_RECORD(GuildMemberEntry, Name, RoleTitle, Occupation, Level, Contribution, Online)

/// Stands in place of a guild's name for players without one.
inline constexpr std::string_view kNoGuildName = "Chiến Binh Tự Do";

/// The player's guild.
struct GuildStateData {
    bool HasGuild = false;
    std::string GuildName;
    int BadgeIndex = 1;
    std::string Manifesto;
    int GuildLevel = 1; ///< 1 to 10
    int GuildFunds = 12000;
    int GuildCoins = 350;
    int MyContribution = 0;
    bool CheckedInToday = false;
    std::vector<GuildMemberEntry> Members;

    /// As all players read it in the ranking.
    std::string PublicName() const {
        return HasGuild && !GuildName.empty() ? GuildName : std::string(kNoGuildName);
    }
};
ENG_RECORD(GuildStateData, HasGuild, GuildName, BadgeIndex, Manifesto, GuildLevel, GuildFunds, GuildCoins,
           MyContribution, CheckedInToday, Members)

} // namespace lumivex
