#pragma once

#include <functional>
#include <span>

namespace eng {
class Object;
}

namespace lumivex {

/// One startup step.
struct StartStep {
    const char* Name;
    std::function<void(eng::Object& root)> Start;
};

/// The managers, in dependency order.
std::span<const StartStep> ManagerSteps();
/// The first UI shown when the game's archives are present.
std::span<const StartStep> InterfaceSteps();
/// The first UI shown once the missing archives or the first packs have been downloaded.
std::span<const StartStep> AfterDownloadSteps();

} // namespace lumivex
