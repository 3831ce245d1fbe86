/*
 * Turns match results into honor, gold, medals and experience, and derives the rank from the total
 * honor. A match adds its honor first, then recomputes the rank from the ladder, then raises the
 * change event once. The stored rank decides the daily salary. The VIP bonus applies to gold and
 * experience, while honor stays as earned, so it doesn't speed up promotion.
 */
#include "progression/growth/military_rank.h"

#include "progression/player_limits.h"
#include "progression/rewards/vip_pass.h"
#include "progression/wallet.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr int kSalaryMedals = 80;

// Tiers count from 1 and positions from 0, so tier n must sit at position n - 1. Tier 0 gives the
// first rank, 20 the last, and an empty ladder a default without name or salary.
const MilitaryRankInfo& RankOf(int tier) {
    static const MilitaryRankInfo none;
    const std::vector<MilitaryRankInfo>& ladder = MilitaryRankLadder();
    return ladder.empty() ? none : ladder[std::clamp(tier, 1, static_cast<int>(ladder.size())) - 1];
}

int Raised(float bonus, std::int64_t amount) {
    return eng::roundEven((1 + bonus) * static_cast<float>(amount));
}

} // namespace

// Callers get the one shared list, so a change applies to later lookups too. Required honor must
// rise from entry to entry, as the rank search relies on it.
std::vector<MilitaryRankInfo>& MilitaryRankLadder() {
    // Tier, name, medals, honor, health, damage, salary.
    static std::vector<MilitaryRankInfo> ladder{
        {1, "Tân Binh", 0, 0, 0, 0, 800},
        {2, "Binh Nhì", 100, 260, 0, 0, 1100},
        {3, "Binh Nhất", 200, 620, 0, 0, 1400},
        {4, "Hạ Sĩ", 300, 1100, 0, 0, 1800},
        {5, "Trung Sĩ", 400, 1750, 0, 0, 2200},
        {6, "Thượng Sĩ", 500, 2600, 0, 0, 2700},
        {7, "Thiếu Úy", 650, 3650, 0, 0, 3300},
        {8, "Trung Úy", 800, 4950, 0, 0, 4000},
        {9, "Đại Úy", 1000, 6500, 0, 0, 4800},
        {10, "Thiếu Tá", 1200, 8400, 0, 0, 5800},
        {11, "Trung Tá", 1500, 10700, 0, 0, 7000},
        {12, "Đại Tá", 1800, 13500, 0, 0, 8500},
        {13, "Thiếu Tướng", 2200, 16800, 0, 0, 10500},
        {14, "Đại Nguyên Soái", 2800, 21000, 0, 0, 14000},
    };
    return ladder;
}

int GetRequiredHonorForRankTier(int tier) { return RankOf(tier).RequiredHonor; }

const MilitaryRankInfo& MilitaryRank::GetCurrentRankInfo() const { return RankOf(_player.MilitaryRankTier); }

RankStep MilitaryRank::SyncMilitaryRankFromCombatHonor() {
    RankStep step;
    step.OldTier = std::clamp(_player.MilitaryRankTier, 1, kMaxRankTier);
    // Starts from tier 1 each time, and the last entry reached wins: 5000 honor passes 4950 but
    // not 6500, giving tier 8. The tier can also fall; only a rise counts as a promotion.
    int tier = 1;
    for (const MilitaryRankInfo& rank : MilitaryRankLadder()) {
        if (rank.RequiredHonor <= _player.HonorPoints) tier = std::clamp(rank.Tier, 1, kMaxRankTier);
    }
    _player.MilitaryRankTier = tier;
    step.Promoted = tier > step.OldTier;
    // Points into the shared ladder, so don't keep it across a change of the ladder.
    step.Current = &GetCurrentRankInfo();
    return step;
}

MatchRewards MilitaryRank::RecordMatchCombatRankProgress(bool won, int kills, int assists) {
    const std::int64_t killed = std::max(0, kills);
    Earn(_player.MatchesPlayedCount, 1);
    if (won) Earn(_player.MatchesWonCount, 1);
    Earn(_player.TotalCombatKills, killed);

    MatchRewards rewards;
    // A win with 10 kills and 5 assists gives 30 + 160 + 120 = 310 honor, 650 + 350 = 1000 gold
    // before the bonus, and 30 + 45 = 75 medals.
    Earn(rewards.Honor, std::int64_t{6} * std::max(0, assists) + 16 * killed + (won ? 120 : 45));
    rewards.Gold = Raised(_vip.GetVipGoldBonusPct(), (won ? 650 : 280) + 35 * killed);
    Earn(rewards.Medals, 3 * killed + (won ? 45 : 18));
    Earn(_player.PlayerExp, Raised(_vip.GetVipExpBonusPct(), rewards.Honor));
    Earn(_player.HonorPoints, rewards.Honor);
    Earn(_player.LocalGold, rewards.Gold);
    Earn(_player.LocalMedals, rewards.Medals);

    const RankStep step = SyncMilitaryRankFromCombatHonor();
    const MilitaryRankInfo rank = *step.Current;
    rewards.Promoted = step.Promoted;
    rewards.Summary = step.Promoted ? eng::format("THĂNG CẤP QUÂN HÀM: {0} (Bậc {1}/14)! +{2} Chiến Công",
                                                  rank.Name, rank.Tier, rewards.Honor)
                                    : eng::format("+{0} Điểm Chiến Công ({1} {2:N0})", rewards.Honor,
                                                  rank.Name, _player.HonorPoints);
    _changes.NotifyChanged();
    return rewards;
}

// The refusal still recomputes and stores the tier, but raises no event.
Outcome MilitaryRank::TryPromoteMilitaryRank() {
    return Refused("Quân Hàm (" + SyncMilitaryRankFromCombatHonor().Current->Name +
                   ") chỉ thăng bậc tự động khi thi đấu Đấu Trường tích lũy Điểm Chiến Công!");
}

Outcome MilitaryRank::ClaimDailyRankSalary() {
    if (_player.ClaimedRankSalaryToday) return Refused("Hôm nay bạn đã nhận Lương Quân Hàm rồi!");
    // A copy, since name and salary are read again after the event, when a listener may have
    // changed the ladder.
    const MilitaryRankInfo rank = GetCurrentRankInfo();
    _player.ClaimedRankSalaryToday = true;
    Earn(_player.LocalGold, rank.DailyGoldSalary);
    Earn(_player.LocalMedals, kSalaryMedals);
    _changes.NotifyChanged();
    return Done(eng::format("Đã nhận Lương Quân Hàm {0}: +{1:N0} Vàng, +80 Huân Chương!", rank.Name,
                            rank.DailyGoldSalary));
}

} // namespace lumivex
