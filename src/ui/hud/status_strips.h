#pragma once

#include "battle/feeds/status_feed.h"
#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

#include <array>
#include <vector>

namespace lumivex {
class HudControlRegistry;
}

namespace lumivex::hud {

/// The orbs of the boss skill and the passive skills, in two centred rows below the radar.
class PassiveStrip {
public:
    void Build(eng::Object& panel, HudControlRegistry& controls);
    void RefreshPassiveUnderMapStrip(const Frame& frame);
    eng::Object& Root() const { return *_root; }

private:
    struct Orb {
        ImageRef Disc, Glow;
        ArchiveIcon Icon;
        Label Badge;
    };

    ObjectRef _root;
    std::array<Orb, 10> _orbs;
    std::vector<PassiveHudSkillEntry> _entries;
};

/// The running buffs and conditions with their seconds, in the upper left corner.
class BuffStrip {
public:
    void Build(eng::Object& panel);
    void Update(const Frame& frame);
    eng::Object& Root() const { return *_root; }

private:
    struct Orb {
        ImageRef Disc;
        ArchiveIcon Icon;
        Label Seconds;
    };

    ObjectRef _root;
    std::array<Orb, 6> _orbs;
    std::vector<ActiveBuffHudEntry> _entries;
};

} // namespace lumivex::hud
