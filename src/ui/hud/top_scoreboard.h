#pragma once

#include "content/game_mode.h"
#include "ui/hud/bitmap_digits.h"
#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

#include <optional>
#include <utility>

namespace lumivex {
class HudControlRegistry;
}

namespace lumivex::hud {

/// Scores and clocks at the top centre, in one of three layouts. Red stands on the left.
class TopScoreboard {
public:
    void Build(eng::Object& panel, HudControlRegistry& controls);
    /// Shows and fills the layout of the running mode; in the park none.
    void SyncTopScoreboardForMode(const Frame& frame);
    eng::Object& Root() const { return *_root; }

private:
    /// One side of the domination layout.
    struct Occupier {
        ImageRef Row, Glow;
        GlyphRow Timer;
    };

    void BuildModeLayout();
    void BuildTeamLayout();
    void BuildDominationLayout();
    void DrawTeamLayout(const BattleState& state);
    void DrawDominationLayout(const BattleState& state);
    void DrawModeLayout(const BattleState& state, GameMode mode);
    void ApplyModeArt(GameMode mode, int zombieSubMode);
    void DrawScore(GlyphRow& row, int score, glm::vec2 center, const Color& tint, bool twoDigits = false);
    void DrawClock(GlyphRow& row, float seconds, const GlyphLayout& layout, const Color& tint = kWhite);

    DigitSheet _scoreDigits{"ui/ingamef/skin_ingame_b01_number0_9.tga", 10};
    DigitSheet _clockDigits{"ui/ingamef/skin_ingame_s_number0_9.tga", 11};
    ObjectRef _root, _modeRoot, _teamRoot, _dominationRoot;

    ArchiveIcon _modeFrame;
    ImageRef _modeCrest, _modeClockIcon;
    std::optional<std::pair<GameMode, int>> _modeArt; ///< the mode and sub-mode that frame and crest show
    GlyphRow _modeTimer, _modeLeft, _modeRight;
    GlyphRow _teamTimer, _teamRed, _teamBlue;
    GlyphRow _dominationTimer;
    Occupier _redOccupier, _blueOccupier;
};

} // namespace lumivex::hud
