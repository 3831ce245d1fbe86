#pragma once

namespace eng {
class Object;
}

namespace lumivex {

class KeptScroll;
struct LobbyServices;

/// The job skills of the selected class with its active slots or, when `special`, its special skills.
void BuildSkillsPanel(const LobbyServices& game, eng::Object& panel, bool special, KeptScroll& scroll);

} // namespace lumivex
