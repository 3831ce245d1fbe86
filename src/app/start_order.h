#pragma once

#include <functional>
#include <span>

namespace eng {
class Object;
}

namespace lumivex {

/// One stop of the start. A manager that isn't built yet has no function and is stepped over.
struct StartStep {
    const char* Name;
    std::function<void(eng::Object& root)> Start;
};

/// Managers, in the order in which they need each other.
std::span<const StartStep> ManagerSteps();
/// The first thing that the player sees, when the game's archives are there.
std::span<const StartStep> InterfaceSteps();
/// The same once the missing archives have come.
std::span<const StartStep> AfterDownloadSteps();
/// Downloads the missing archives, then calls `onReady`; empty until there is a patch updater.
using BaseDownload = std::function<void(std::function<void()> onReady)>;
const BaseDownload& RequiredBaseDownload();

} // namespace lumivex
