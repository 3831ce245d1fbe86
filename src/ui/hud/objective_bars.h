#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

#include <array>

namespace lumivex::hud {

/// What the modes show of their objectives: flag poles, the treasure, the boss, and the button and progress
/// bar of a timed action.
class ObjectiveBars {
public:
    void Build(eng::Object& panel);

    void UpdateBossBar(const Frame& frame);
    void UpdateFlagStrip(const BattleState& state);
    void UpdateTreasureLine(const BattleState& state);
    void UpdateInteractButton(const BattleState& state);
    void UpdateChannelBar(const BattleState& state);

    /// Whether a bar lies below the top scoreboard.
    bool IsTopBarShown() const {
        return _flagStrip->active() || _treasureBar->active() || _bossBar->active();
    }
    eng::Object& InteractButton() const { return *_interactButton; }
    eng::Object& BossBar() const { return *_bossBar; }

private:
    struct PoleCell {
        ObjectRef Root;
        ArchiveIcon Flag;
        Label Status;
    };

    void BuildFlagStrip(eng::Object& panel);
    void BuildTreasureLine(eng::Object& panel);
    void BuildInteractButton(eng::Object& panel);
    void BuildChannelBar(eng::Object& panel);
    void BuildBossBar(eng::Object& panel);

    ObjectRef _flagStrip, _treasureBar, _interactButton, _channelBar, _bossBar;
    std::array<PoleCell, 4> _poles;
    Label _treasureText, _interactText, _channelText, _bossName;
    ArchiveIcon _interactIcon;
    ImageRef _interactKey, _channelFill, _bossFill;
    std::string _lastBossName;
    bool _bossNameIncludesStage = false;
};

} // namespace lumivex::hud
