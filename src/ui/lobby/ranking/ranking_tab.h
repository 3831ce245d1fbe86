#pragma once

#include "engine/object.h"
#include "engine/task.h"
#include "progression/social/online_world.h"
#include "ui/lobby/ranking/rank_stage.h"
#include "ui/widgets/kept_scroll.h"

#include <string>
#include <vector>

namespace lumivex {

struct LeaderboardEntryInfo;
struct LobbyServices;
class MobileUIManager;

/// The leaderboards: a table, and the selected player's hero on a stage of its own.
class RankingTab {
public:
    explicit RankingTab(MobileUIManager& ui) : _ui(ui) {}

    void BuildTab6RankAndLeaderboard(eng::Object& panel);
    void BuildPcRanking3DLeaderboardPanel(const LobbyServices& game, eng::Object& parent);
    /// The shown board, best first, with the player's own row among the cached ones.
    std::vector<LeaderboardEntryInfo> Rows(const LobbyServices& game) const;
    RankStage& Stage() { return _stage; }

    // Both take effect with the next build.
    int Category = 0; ///< 0 battle force, 1 merit, 2 expedition, 3 corps
    int SelectedEntryIdx = 0;

private:
    static constexpr double kNeverFetched = -99; ///< long before the game started, in real seconds

    void BuildBoardTabs(eng::Object& parent);
    void BuildTable(eng::Object& parent, const std::vector<LeaderboardEntryInfo>& rows);
    void BuildViewport(eng::Object& card, const LobbyServices& game, const LeaderboardEntryInfo& row);
    void BuildWeaponSlot(eng::Object& card, const LobbyServices& game, const LeaderboardEntryInfo& row,
                         int slot);
    void BuildStageButtons(eng::Object& card);
    eng::Routine FetchBoard();
    void SelectBoard(int category);
    void SelectRow(int row, const std::string& account);

    MobileUIManager& _ui;
    RankStage _stage;
    KeptScroll _tableScroll;
    int _inspectedRow = -1; ///< as last drawn
    std::string _inspectedAccount;
    double _boardFetchedAt = kNeverFetched;
    std::vector<CloudLeaderboardEntryDto> _drawnBoard;
};

} // namespace lumivex
