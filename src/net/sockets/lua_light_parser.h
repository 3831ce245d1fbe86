#pragma once

#include "net/network_state.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

/// Picks values out of the game server's Lua-table texts, in linear time. A key is matched as a whole word or
/// in the form ["key"], and its first assignment of the wanted kind counts.
struct LuaLightParser {
    /// Whether `ok` is set to 1 or true, ignoring case.
    static bool IsOk(std::string_view text);
    /// The fallback also for a number that does not fit.
    static int ExtractInt(std::string_view text, std::string_view key, int fallback);
    /// With its backslash escapes resolved.
    static std::string ExtractString(std::string_view text, std::string_view key, std::string_view fallback);
    /// Each run of id, name, level and occupation is one character; a repeated id is skipped. None when a
    /// number does not fit.
    static std::optional<std::vector<RemoteCharacterInfo>> ParseCharacterList(std::string_view text);
};

} // namespace lumivex
