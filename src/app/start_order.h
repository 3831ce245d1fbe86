#pragma once

#include <functional>
#include <span>

namespace eng {
class Object;
}

namespace lumivex {

/// One step of the start.
struct StartStep {
    const char* Name;
    std::function<void(eng::Object& root)> Start;
};

/// Managers, in the order in which they need each other.
std::span<const StartStep> ManagerSteps();
/// The first thing that the player sees, when the game's archives are there.
std::span<const StartStep> InterfaceSteps();
/// The same once the missing archives or the first packs have come.
std::span<const StartStep> AfterDownloadSteps();

} // namespace lumivex
