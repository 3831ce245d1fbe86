#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

namespace lumivex {
class HudControlRegistry;
class MobileUIManager;
struct ScoreboardRowData;
} // namespace lumivex

namespace lumivex::hud {

/// What replaces the combat controls in the social park: a stay timer, four buttons and the list of players.
/// It is built on the first visit.
class ParkOverlay {
public:
    ParkOverlay(MobileUIManager& ui, const HudControlRegistry& controls) : _ui(ui), _controls(controls) {}

    /// True when the combat controls have just come back, and need their layout.
    bool SyncV512InParkSocialHudOverlay(eng::Object& panel, const Frame& frame);
    /// The list is refilled when it is next shown.
    void ForgetPlayers();

private:
    void Build(eng::Object& panel);
    void BuildButtons();
    void UpdateStayTimer(const BattleState& state);
    void FillPlayerList(LumivexBattleController& battle);
    void AddPlayerRow(int index, const ScoreboardRowData& player);
    void LeavePark();

    MobileUIManager& _ui;
    const HudControlRegistry& _controls;
    ObjectRef _root, _board, _rows;
    Label _stayText, _boardTitle;
    ImageRef _stayFill;
    unsigned _listedVisitors = 0;
};

} // namespace lumivex::hud
