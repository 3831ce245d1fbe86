/*
 * Runs the player's guild: founding, joining a preset one, donating and leaving, all on the single
 * GuildStateData that PlayerState holds. Each action checks its conditions first, then takes any
 * gold from LocalGold, then changes the guild and calls NotifyChanged, so a refusal leaves
 * everything as it was. InitializeGuild only resets the state and notifies nobody. The player's
 * own member row is found by the start of its name, which ties the rows written on founding and
 * joining to the donation code.
 */
#include "progression/social/guild_hall.h"

#include "progression/social/guild_records.h"
#include "progression/wallet.h"

#include <algorithm>

namespace lumivex {
namespace {

// The messages below spell these amounts out, so change both together. The coins of a donation are
// also its contribution points.
constexpr int kFoundingGold = 10000, kDonatedGold = 2000, kCoinsPerDonation = 150;
// Leaving level L takes L times this sum in the funds: 45,000 at level 3.
constexpr int kMaxLevel = 10, kFundsPerLevel = 15000;
/// The player's own row among the members begins with it.
constexpr std::string_view kOwnMember = "Bạn (";

} // namespace

// TryJoinPresetGuild takes a position in this table, so reordering the rows changes which guild an
// index means.
const std::array<GuildPresetInfo, 4> PresetPublicGuilds{{
    {"Thần Tốc VN", 8, 5, 38, 50, "SátThủĐêm", "Đoàn kết • Chiến thắng mọi đấu trường 5v5 & Boss!"},
    {"Lam Ma Hội", 14, 4, 29, 40, "HộVệThép", "Săn Boss Viễn Chinh mỗi tối 20h, hỗ trợ tân binh!"},
    {"Bách Phát", 23, 6, 46, 50, "XạThủ99", "Tuyển cao thủ Pháo Thủ & Bác Học Điên leo Quân Hàm."},
    {"Tinh Anh LX", 31, 3, 19, 30, "NữVươngCung", "Vui là chính — giao lưu mỗi ngày nhận Guild Coin!"},
}};
// The numbers have gaps, such as 3 and 17, so a badge must be looked up here and not checked
// against a range.
const std::array<int, 26> AvailableGuildBadgeNumbers{1,  2,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13, 14,
                                                     15, 16, 18, 19, 20, 23, 25, 27, 29, 30, 31, 34, 37};

void GuildHall::InitializeGuild() {
    *_player.Guild = {};
    // The same badge that TryCreateGuild falls back on.
    _player.Guild->BadgeIndex = 8;
}

Outcome GuildHall::TryCreateGuild(std::string_view rawName, int badgeIdx, std::string_view rawManifesto) {
    const std::string name = eng::trim(rawName), manifesto = eng::trim(rawManifesto);
    if (name.empty() || eng::length16(name) > kMaxGuildNameLength)
        return Refused("Tên Guild phải trong phạm vi 1 - 14 kí tự!");
    if (eng::length16(manifesto) > kMaxManifestoLength) return Refused("Tuyên Ngôn Guild tối đa 90 kí tự!");
    // Comes last among the checks, so that a bad name or manifesto costs no gold.
    if (!TrySpend(_player.LocalGold, kFoundingGold))
        return Refused(eng::format("Cần {0:N0} Vàng để tạo Guild!", kFoundingGold));

    GuildStateData& guild = *_player.Guild;
    const bool known =
        std::ranges::find(AvailableGuildBadgeNumbers, badgeIdx) != AvailableGuildBadgeNumbers.end();
    guild.HasGuild = true;
    guild.GuildName = name;
    // An unknown badge is replaced, not refused.
    guild.BadgeIndex = known ? badgeIdx : 8;
    guild.Manifesto = manifesto.empty() ? "Chung tay xây dựng quân đoàn vững mạnh!" : manifesto;
    guild.CheckedInToday = false;
    guild.GuildLevel = 1;
    // Five donations of 2,000 raise this to 15,000, which is enough for level 2.
    guild.GuildFunds = 5000;
    guild.GuildCoins = 500;
    guild.MyContribution = 100;
    // The player's row must begin with kOwnMember, or donations won't update it. Its 100 points
    // repeat MyContribution above.
    guild.Members = {{"Bạn (Hội Trưởng)", "Hội Trưởng", _player.ActiveProfileOccupation(), 30, 100, true},
                     {"LinhXạThủ", "Phó Hội", Occupation::Gunner, 28, 85, true},
                     {"ẢnhSátThủ", "Tinh Anh", Occupation::Assassin, 26, 60, true},
                     {"DrĐộcDược", "Thành Viên", Occupation::Chemist, 24, 40, false}};
    _changes.NotifyChanged();
    return Done("Thiết lập Guild [" + name + "] thành công! (-10,000 Vàng)");
}

Outcome GuildHall::TryJoinPresetGuild(int presetIdx) {
    if (presetIdx < 0 || presetIdx >= static_cast<int>(PresetPublicGuilds.size()))
        return Refused("Không tìm thấy Guild!");
    GuildStateData& guild = *_player.Guild;
    if (guild.HasGuild) return Refused("Hãy rời Guild hiện tại trước khi gia nhập Guild khác!");
    const GuildPresetInfo& preset = PresetPublicGuilds[presetIdx];
    guild.HasGuild = true;
    guild.GuildName = preset.Name;
    guild.BadgeIndex = preset.BadgeIndex;
    guild.Manifesto = preset.Manifesto;
    guild.GuildLevel = preset.Level;
    // Stays below the 15,000 per level that the next level needs. A level 5 guild starts with
    // 62,500 of 75,000 and rises on the seventh donation.
    guild.GuildFunds = preset.Level * 12500;
    // Added to the balance, because coins survive leaving a guild.
    Earn(guild.GuildCoins, 250);
    guild.MyContribution = 0;
    guild.CheckedInToday = false;
    guild.Members = {{std::string(preset.LeaderName), "Hội Trưởng", Occupation::Guardian, 30, 2400, true},
                     {"Bạn (Thành Viên)", "Thành Viên", _player.ActiveProfileOccupation(), 30, 0, true},
                     {"ChiếnBinhLX", "Tinh Anh", Occupation::Gunner, 27, 980, true},
                     {"TiểuHồngNgọc", "Thành Viên", Occupation::Assassin, 25, 420, false}};
    _changes.NotifyChanged();
    return Done("Đã gia nhập Guild [" + std::string(preset.Name) + "]!");
}

Outcome GuildHall::TryGuildDailyDonate() {
    GuildStateData& guild = *_player.Guild;
    if (!guild.HasGuild) return Refused("Bạn chưa tham gia Guild!");
    if (!TrySpend(_player.LocalGold, kDonatedGold)) return Refused("Cần 2,000 Vàng để Cống Hiến Guild!");
    Earn(guild.GuildFunds, kDonatedGold);
    Earn(guild.GuildCoins, kCoinsPerDonation);
    Earn(guild.MyContribution, kCoinsPerDonation);
    // Runs after MyContribution has grown, so the member row shows the new total.
    for (GuildMemberEntry& member : guild.Members) {
        if (member.Name.starts_with(kOwnMember)) member.Contribution = guild.MyContribution;
    }
    // Funds are compared but not spent, and one donation raises the level by one at most.
    if (guild.GuildLevel < kMaxLevel && guild.GuildFunds >= guild.GuildLevel * kFundsPerLevel)
        ++guild.GuildLevel;
    _changes.NotifyChanged();
    return Done("Cống hiến +2,000 Quỹ Guild thành công: Nhận +150 Xu Guild!");
}

// Coins, funds, level and badge stay in the state. Joining a preset guild overwrites all of these
// but the coins.
void GuildHall::LeaveGuild() {
    _player.Guild->HasGuild = false;
    _player.Guild->GuildName.clear();
    _player.Guild->Members.clear();
    _player.Guild->MyContribution = 0;
    _changes.NotifyChanged();
}

} // namespace lumivex
