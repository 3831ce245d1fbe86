/*
 * Keeps the player's missions, from the starting list through counted progress to the single
 * payout of each reward; progress and claims find an entry by its Id.
 */
#include "progression/growth/mission_log.h"

#include "progression/growth/mission_entry.h"
#include "progression/wallet.h"

#include <algorithm>

namespace lumivex {

// Replaces the whole list, so earlier progress and claims are lost.
void MissionLog::InitializeMissions() {
    // Id, title, description, target, progress, gold, stars, stones.
    _player.Missions = {
        {"kill_10", "Xạ Thủ Tiên Phong", "Hạ gục 10 kẻ địch trong Chiến Trường", 10, 0, 3500, 200, 6},
        {"win_1", "Chiến Thắng Đầu Tiên", "Giành 1 trận thắng bất kỳ (Đấu Đội / Chiếm Cứ / Săn Boss)", 1, 0,
         5000, 350, 8},
        {"enh_1", "Thợ Rèn Vũ Khí", "Cường hóa vũ khí thành công 1 lần", 1, 0, 2500, 150, 6},
        {"chest_1", "Thợ Săn Kho Báu", "Mở 1 Bảo Rương May Mắn", 1, 0, 3000, 250, 6},
    };
}

void MissionLog::RecordMissionProgress(std::string_view missionId, int amount) {
    for (MissionEntry& mission : _player.Missions) {
        // Progress stops at the target: 8 of 10 plus 5 gives 10. The sum is made in 64 bits so
        // that a large amount can't overflow.
        if (mission.Id == missionId && !mission.Claimed)
            mission.Progress = static_cast<int>(
                std::min<std::int64_t>(mission.Target, std::int64_t{mission.Progress} + amount));
    }
    _changes.NotifyChanged();
}

bool MissionLog::TryClaimMissionReward(std::string_view missionId) {
    // An unknown, an unfinished and an already claimed mission all give false.
    const auto mission = std::ranges::find(_player.Missions, missionId, &MissionEntry::Id);
    if (mission == _player.Missions.end() || mission->Claimed || mission->Progress < mission->Target)
        return false;
    mission->Claimed = true;
    Earn(_player.LocalGold, mission->RewardGold);
    Earn(_player.LocalStars, mission->RewardStars);
    _changes.NotifyChanged();
    return true;
}

} // namespace lumivex
