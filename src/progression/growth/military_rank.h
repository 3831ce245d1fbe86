#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

namespace lumivex {

class VipPass;

struct MilitaryRankInfo {
    int Tier = 1;
    std::string Name;
    int RequiredMedals = 0; ///< display only
    int RequiredHonor = 0;
    int HpBonus = 0, DamageBonusPct = 0;
    int DailyGoldSalary = 0;
};
/// Fourteen ranks in order. Live rules may change them.
std::vector<MilitaryRankInfo>& MilitaryRankLadder();
int GetRequiredHonorForRankTier(int tier);

struct RankStep {
    bool Promoted = false;
    int OldTier = 1;
    const MilitaryRankInfo* Current = nullptr;
};
struct MatchRewards {
    int Honor = 0, Gold = 0, Medals = 0;
    bool Promoted = false;
    std::string Summary;
};

/// Rank is derived from the honor earned in matches.
class MilitaryRank {
public:
    MilitaryRank(PlayerState& player, PlayerChanges& changes, const VipPass& vip)
        : _player(player), _changes(changes), _vip(vip) {}

    const MilitaryRankInfo& GetCurrentRankInfo() const;
    RankStep SyncMilitaryRankFromCombatHonor();
    /// Call once per finished match.
    MatchRewards RecordMatchCombatRankProgress(bool won, int kills, int assists);
    /// Always refused: ranks can't be bought.
    Outcome TryPromoteMilitaryRank();
    Outcome ClaimDailyRankSalary();

private:
    PlayerState& _player;
    PlayerChanges& _changes;
    const VipPass& _vip;
};

} // namespace lumivex
