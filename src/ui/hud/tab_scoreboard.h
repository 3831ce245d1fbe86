#pragma once

#include "battle/feeds/scoreboard_feed.h"
#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

#include <array>
#include <optional>
#include <vector>

namespace lumivex::hud {

/// Kills, deaths, assists and score of everybody, shown while it is pinned or the Tab key is held.
class TabScoreboard {
public:
    void BuildTabScoreboardOverlay(eng::Object& panel);
    void SetPinned(bool pinned);
    void TogglePinned() { SetPinned(!_pinned); }
    void Update(LumivexBattleController& battle);
    bool IsShown() const { return _overlay->active(); }
    eng::Object& Root() const { return *_overlay; }

private:
    struct ScoreboardUiRow {
        ImageRef Bg, PortraitImg, ClassBadgeImg;
        Label NameTxt;
        std::array<Label, 4> Numbers; ///< kills, deaths, assists, score
        std::optional<Occupation> LastOcc;
    };
    struct Side {
        std::array<ScoreboardUiRow, 6> Rows;
        std::vector<ScoreboardRowData> Data;
    };

    void BuildScoreboardTeamPanel(Side& side, bool isBlue, float left, float right);
    static ScoreboardUiRow BuildRow(eng::Object& column, int index);
    void RefreshTabScoreboardUi(LumivexBattleController& battle);
    static void ApplyScoreboardPool(Side& side);

    ObjectRef _overlay;
    Side _red, _blue;
    bool _pinned = false;
};

} // namespace lumivex::hud
