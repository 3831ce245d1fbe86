#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Configuration texts ("shop_config.json") and the order in which everything is read from them.
namespace lumivex {

/// Supplies a file's contents from a bundle or download, effective from the next load. A leading folder is
/// stripped from the name, and a blank name is ignored.
void SetVirtualConfigText(std::string_view fileName, std::string jsonText);
/// Returns the effective contents, in order of precedence: downloaded file, in-memory override, built-in
/// resource, file beside the executable. A newer built-in "map_logic_spawns.json" takes precedence over an
/// old download.
std::optional<std::string> TryReadConfigText(std::string_view fileName);
/// The downloaded file of that name, else the one beside the executable; empty if neither exists.
std::string ResolveConfigPath(std::string_view fileName);

/// Reads all configuration, at startup and whenever content has changed.
class Configuration {
public:
    /// One step of the load. A step that fails is logged, and the next one runs.
    struct Step {
        std::string Name;
        std::function<void()> Run;
    };
    /// Later steps depend on earlier ones; the content store passes them in order.
    explicit Configuration(std::vector<Step> steps) : _steps(std::move(steps)) {}
    void LoadStreamingConfigs();

private:
    std::vector<Step> _steps;
};

} // namespace lumivex
