#pragma once

#include "progression/player_state.h"

#include <string_view>

namespace lumivex {

class Arsenal;

/// One row, with all that the player wears on the rank stage.
struct LeaderboardEntryInfo {
    std::string Account;    ///< tells players apart
    std::string PlayerName; ///< of the hero; several players may use the same one
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    int RankTier = 1;
    std::string GuildName;
    int BattleForce = 0, HonorPoints = 0, ExpeditionScore = 0, GuildContribution = 0;
    int CardIndex = -1;              ///< -1 is the class's own outfit
    int Gender = -1, FormIndex = -1; ///< of that outfit; -1 if unknown
    std::string WeaponId;
    int WeaponRefitLevel = 0;
    std::string SecondaryWeaponId;
    int SecondaryRefitLevel = 0;
    std::string MeleeWeaponId;
    int MeleeRefitLevel = 0;
    std::string WingMeshId;
    std::string Ring1Res, Ring2Res;
    std::string BadgeRes;
    std::string PetId;
    int PetLevel = 1;
    bool IsLocalPlayer = false;

    // A slot without a weapon shows the first one.
    const std::string& GetWeaponAtSlot(int slot) const;
    int GetRefitAtSlot(int slot) const;
};

/// The local player's leaderboard data that the player state doesn't hold.
struct LocalRankRow {
    std::string Name;
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    std::string PrimaryWeapon; ///< if empty, the equipped weapon is used
    int RefitLevel = -1;       ///< if negative, the equipped weapon's level is used
    int CardIndex = -1;        ///< -1 without a card
    int BattleForce = 0;
};

/// What the matches so far count on the expedition board.
int ExpeditionScoreOf(const PlayerState& player);

class Leaderboard {
public:
    Leaderboard(const PlayerState& player, const Arsenal& arsenal) : _player(player), _arsenal(arsenal) {}

    /// By battle force (0), honor (1), expedition score (2) or guild contribution (3), highest first. Equal
    /// players keep the order of the service, so that all of them see the same places.
    std::vector<LeaderboardEntryInfo> BuildLeaderboardEntries(int category, const LocalRankRow& local) const;

private:
    LeaderboardEntryInfo LocalRow(const LocalRankRow& local) const;

    const PlayerState& _player;
    const Arsenal& _arsenal;
};

} // namespace lumivex
