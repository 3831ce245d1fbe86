#pragma once

#include "content/game_mode.h"
#include "content/occupation.h"
#include "content/teams.h"

#include <string>

namespace lumivex {

/// Values of `MatchSetup::SelectedZombieSubMode`.
inline constexpr int kZombieInfection = 0, kZombieSaviour = 1, kZombieWerewolfNight = 2;
/// When no more humans are left, each player among them becomes the hero.
constexpr int MostHeroes(int zombieSubMode) { return zombieSubMode == kZombieSaviour ? 3 : 2; }

/// What the lobby's search for a match looks for.
enum class QueueMode {
    QuickMatch = 0, ///< any map between players, in its official mode
    TeamBattle = 1,
    Domination = 2,
    CaptureTheFlag = 3,
    Treasure = 4,
    FreeForAll = 5,
    Zombie = 6,
    BossRaid = 7,
};

/// What the lobby chose for the next match. It outlives matches.
struct MatchSetup {
    GameMode SelectedGameMode = GameMode::TeamBattle; ///< the start corrects one that the map doesn't support
    int SelectedMapIndex = 0; ///< into `MapCatalog::MapLevels`; out of range means no map record
    std::string SelectedMapSceneId = "mesh/scene/level13";
    std::string SelectedMapDisplayName = "Mũi Aegean";
    std::string SelectedMapMinimapPath = "ui/mapsandbg/maptextures/level13_map_image.dds";
    std::string SelectedMapPreviewPath = "ui/mapsandbg/previewmaps/skinc_smallmap_level13.tga";
    std::string SelectedMapLoadingPath = "ui/mapsandbg/loading/skind_loadingmap_level19.dds";
    std::string SelectedBossModelId = "mesh/character/thirdperson/boss/boss_01_01/mesh";
    int SelectedZombieSubMode = kZombieInfection;
    Occupation SelectedOccupation = Occupation::Guardian;
    int SelectedAvatarCardIndex = -1; ///< -1 is the class's default card
    QueueMode SelectedMatchmakingQueueMode = QueueMode::QuickMatch;
    int BotDifficultyTier = 1;
    bool PendingNoviceTutorialStart = false; ///< consumed by the next start

    int CustomPracticeRoomMaxPlayers = 0; ///< 0 takes the mode's default
    int CustomPracticeBotCount = -1;      ///< negative fills the free slots
    MapSide CustomPracticePlayerTeam = MapSide::Blue;
    bool CustomPracticeRoomAutoBalance = true;

    // The social park. Its time and rewards add up over all visits of a run.
    int ActiveParkChannelId = 1;
    std::string ActiveParkChannelName;
    int ActiveParkVisitorTargetCount = 0;
    double ParkStayElapsedSeconds = 0;
    int ParkPeriodicRewardsEarned = 0;
};

} // namespace lumivex
