#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

#include <array>

namespace lumivex {
class HudControlRegistry;
}

namespace lumivex::hud {

/// The orbs of the active skills in the right thumb cluster. A slot without a skill has no orb.
class SkillButtons {
public:
    void Build(eng::Object& cluster, HudControlRegistry& controls);
    /// Leaves the orbs hidden in the park.
    void Update(const Frame& frame);

private:
    struct Orb {
        ImageRef Disc, Cooldown, Padlock;
        ArchiveIcon Icon;
        Label Seconds;
    };

    std::array<Orb, 4> _orbs;
};

} // namespace lumivex::hud
