#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Configuration texts ("shop_config.json") and the order in which everything is read from them.
namespace lumivex {

/// Gives a text from a bundle or a download; it counts from the next load on. A folder in front of the name
/// is dropped, a blank name ignored.
void SetVirtualConfigText(std::string_view fileName, std::string jsonText);
/// The text that counts: a downloaded file, else one given in memory, else the built-in one, else one beside
/// the program. Old downloads of "map_logic_spawns.json" step back behind a newer built-in one.
std::optional<std::string> TryReadConfigText(std::string_view fileName);
/// The downloaded file of that name, else the one beside the program; empty without any.
std::string ResolveConfigPath(std::string_view fileName);

/// Reads all configuration, at the start and whenever content has changed.
class Configuration {
public:
    /// One step of the load. A step that fails is logged, and the next one runs.
    struct Step {
        std::string Name;
        std::function<void()> Run;
    };
    /// Later steps read what earlier ones filled: the content store gives them in their order.
    explicit Configuration(std::vector<Step> steps) : _steps(std::move(steps)) {}
    void LoadStreamingConfigs();

private:
    std::vector<Step> _steps;
};

} // namespace lumivex
