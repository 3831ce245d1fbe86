/*
 * Finds the text of a configuration file among several sources and runs the load steps. Names are
 * first cut down to a bare file name, so an override is stored and looked up under the same key.
 * TryReadConfigText takes the first usable text in its order of sources, and LoadStreamingConfigs
 * runs the steps in the order given to the constructor.
 */
#include "content/configuration.h"

#include "content/archive_store.h"
#include "content/pde_mini_json.h"
#include "engine/log.h"
#include "engine/store.h"
#include "engine/text.h"

#include <exception>

namespace lumivex {

namespace {

// Created on first use, so a text can be supplied even while other statics are still being
// initialised.
eng::OrderedMap<std::string>& VirtualConfigs() {
    static eng::OrderedMap<std::string> texts;
    return texts;
}

/// Names also come from downloads, so only a bare file name may become part of a path.
std::string FileNameOf(std::string_view path) {
    // Without a separator find_last_of returns npos, and adding 1 wraps to 0, which keeps the
    // whole name.
    std::string name(path.substr(path.find_last_of("/\\") + 1));
    return eng::blank(name) || name == "." || name == ".." ? std::string() : name;
}

std::optional<std::string> BuiltInText(std::string_view name) {
    return eng::resources::text("ServerConfig/" + std::string(name.substr(0, name.find_last_of('.'))));
}

} // namespace

std::string HotConfigDir() { return eng::files::path(eng::files::dataFolder(), "HotConfig"); }

void SetVirtualConfigText(std::string_view fileName, std::string jsonText) {
    const std::string name = FileNameOf(fileName);
    if (!name.empty()) VirtualConfigs().set(name, std::move(jsonText));
}

std::string ResolveConfigPath(std::string_view fileName) {
    const std::string name = FileNameOf(fileName);
    if (name.empty()) return {};
    const std::string beside = eng::files::path(eng::files::packageFolder(), "data/ServerConfig");
    for (const std::string& folder : {HotConfigDir(), beside}) {
        std::string file = eng::files::path(folder, name);
        if (eng::files::exists(file)) return file;
    }
    return {};
}

std::optional<std::string> TryReadConfigText(std::string_view fileName) {
    const std::string name = FileNameOf(fileName);
    if (name.empty()) return std::nullopt;

    // Bots navigate by this file: a copy downloaded before the program was updated must not bring back old
    // maps.
    std::optional<std::string> builtIn;
    int oldest = 0;
    const bool versioned = eng::equalCaseless(name, "map_logic_spawns.json");
    if (versioned) {
        builtIn = BuiltInText(name);
        oldest = builtIn ? ExtractJsonVersionInt(*builtIn) : 0;
    }
    // Empty text doesn't count. With a built-in version 5, a download of version 4 is passed over
    // and one of version 5 is used.
    const auto isCurrent = [&](const std::string& text) {
        return !text.empty() && (!builtIn || ExtractJsonVersionInt(text) >= oldest);
    };

    if (auto hot = eng::files::readText(eng::files::path(HotConfigDir(), name)); hot && isCurrent(*hot))
        return hot;
    if (const std::string* given = VirtualConfigs().find(name); given && isCurrent(*given)) return *given;
    // Other files fetch their built-in text only now: had it been set earlier, isCurrent would
    // have compared versions for them too.
    if (!versioned) builtIn = BuiltInText(name);
    if (builtIn && !builtIn->empty()) return builtIn;
    const std::string file = ResolveConfigPath(name);
    return file.empty() ? std::nullopt : eng::files::readText(file);
}

void Configuration::LoadStreamingConfigs() {
    for (const Step& step : _steps) {
        try {
            step.Run();
        } catch (const std::exception& error) {
            eng::logError("[Data] Failed to load {}: {}", step.Name, error.what());
        }
    }
}

} // namespace lumivex
