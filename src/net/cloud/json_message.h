#pragma once

#include "engine/space.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace lumivex {

/// For a value between double quotes: escapes backslashes, quotes and line feeds and drops carriage returns.
/// Tabs stay raw, as the service expects them.
std::string EscapeJson(std::string_view text);

/// Writes one flat JSON object, without spaces and with the keys in the order of the calls.
class JsonMessage {
public:
    JsonMessage() = default;
    /// A socket message, whose first key is "type".
    explicit JsonMessage(std::string_view type) { Text("type", type); }

    JsonMessage& Text(std::string_view key, std::string_view value);
    JsonMessage& Int(std::string_view key, std::int64_t value);
    JsonMessage& Flag(std::string_view key, bool value);
    /// JSON has no infinity and no NaN: both are written as 0.
    JsonMessage& Float(std::string_view key, float value);
    JsonMessage& Fixed(std::string_view key, float value, int decimals);
    /// Three keys: the prefix with X, Y and Z.
    JsonMessage& Vector(std::string_view prefix, const glm::vec3& value, int decimals);

    std::string Json() const { return '{' + _members + '}'; }

private:
    JsonMessage& Raw(std::string_view key, std::string_view value);

    std::string _members;
};

} // namespace lumivex
