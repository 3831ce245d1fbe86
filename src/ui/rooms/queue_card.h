/*
 * Declares a card whose constructor builds the widgets and whose Show methods then write into
 * them. A line-up has ten optional players, one team at indexes 0 to 4 and the other at 5 to 9,
 * where an empty entry is a slot still being filled. The card keeps the last line-up and repaints
 * only the entries in which a new one differs.
 */
#pragma once
#include "content/game_mode.h"
#include "content/occupation.h"
#include "engine/ui.h"
#include "engine/ui_text.h"

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

/// The widgets of the matchmaking queue. They are built once for each run and updated every frame.
class QueueCard {
public:
    static constexpr int kTeamSize = 5, kSlots = 2 * kTeamSize;

    /// A real player in a slot.
    struct Player {
        std::string Name;
        lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
        int RankTier = 1;
        bool IsLocal = false;
        // Compares all four fields, so a new rank tier alone is enough to repaint the slot.
        bool operator==(const Player&) const = default;
    };
    /// The blue column, then the red one.
    using Lineup = std::array<std::optional<Player>, kSlots>;

    QueueCard(eng::Object& overlay, std::string_view queueName, int partySize,
              std::function<void()> onCancel);

    void ShowElapsed(float seconds);
    void TurnRing(float dt);
    void ShowMode(GameMode engineMode, int zombieSubMode);
    void ShowModeLine(std::string_view line);
    void ShowStatus(std::string_view status, const eng::Color& color);
    std::string StatusText() const;
    void ShowLineup(const Lineup& lineup, bool showsRedTeam);
    void ShowPing(int milliseconds);

private:
    struct Slot {
        eng::Ref<eng::Image> Background, ClassIcon;
        eng::Ref<eng::Text> Name, Subtitle;
    };

    void BuildTitleBar(eng::Object* card, std::string_view queueName);
    void BuildSlots(eng::Object* card);
    void BuildClock(eng::Object* card, int partySize);
    void BuildModePill(eng::Object* card, std::string_view queueName);
    void PaintSlot(int index);

    std::array<Slot, kSlots> _slots;
    // What the slots display now; change an entry only together with a call of `PaintSlot`.
    Lineup _lineup;
    eng::Ref<eng::Text> _modeLine, _status, _timer, _ping, _redHeader;
    eng::Ref<eng::Image> _ring, _modeIcon;
    float _ringDegrees = 0;
};

} // namespace lumivex
