#pragma once

#include "ui/hud/bitmap_digits.h"
#include "ui/hud/hud_label.h"

#include <array>
#include <string>
#include <string_view>

namespace lumivex {
struct KillBannerEvent;
enum class BattleTeam;
} // namespace lumivex

namespace lumivex::hud {

/// The latest kills of the match, the newest on top.
class KillFeed {
public:
    void Build(eng::Object& panel);
    /// Keeps the rows off the weapon wheel and the skill buttons, which reach higher on a wide screen.
    void AdoptLayout(float panelHeight, float clusterScale, bool hasWheel);
    /// Draws the rows over everything that the panel holds by now. They take no touches.
    void Raise();
    /// `team` is the killer's.
    void HandleKillFeed(std::string_view killer, std::string_view victim, BattleTeam team,
                        std::string_view iconPath);
    void Update(float dt);
    void Clear();

private:
    struct Kill {
        std::string Killer, Victim;
        bool ByLocalSide = false;
        SpriteRef WeaponIcon;
        float SecondsLeft = 0;
    };
    struct Row {
        ObjectRef Root;
        Label Killer, Victim;
        ImageRef WeaponIcon;
    };
    static constexpr int kRows = 4;

    std::array<Kill, kRows> _kills;
    std::array<Row, kRows> _rows;
};

/// The medal and streak count for a kill by the local player.
class KillBanner {
public:
    void Build(eng::Object& panel);
    void HandleKillStreak(int streak);
    void HandleKillBannerDetailed(const KillBannerEvent& kill);
    void Update(float dt);
    void Hide();
    bool IsShown() const { return _root->active(); }

private:
    DigitSheet _streakDigits{"ui/ingamef/skin_ingame_kill_number0_9.tga", 10};
    ObjectRef _root, _multiplier;
    ImageRef _medal, _tens, _ones;
    float _secondsLeft = 0;
};

} // namespace lumivex::hud
