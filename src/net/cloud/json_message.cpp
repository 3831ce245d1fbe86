/*
 * Builds a flat JSON object by appending members to one string, and rounds numbers by the name of
 * their field. The public writers turn a value into JSON text and pass it to `Raw`, which adds key
 * and separators. For floats and vectors, the helpers in `detail` look up the decimals first and
 * then choose the writer.
 */
#include "net/cloud/json_message.h"

#include "engine/text.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

namespace lumivex {
namespace {

constexpr int kDefaultVectorDecimals = 3;

/// Floats and vectors that aren't listed here are sent in full, and with three decimals.
constexpr struct {
    std::string_view Name;
    int Decimals;
} kRoundedFields[] = {{"pos", 2},  {"dir", 3},      {"yaw", 1},         {"force", 2},
                      {"lift", 2}, {"duration", 2}, {"bossHpRatio", 3}, {"shieldDurSec", 1}};

// Needs the exact field name: "yaw" gives 1, so 12.34 is sent as 12.3. An unlisted name gives no
// value, and the caller picks its own default.
std::optional<int> DecimalsOf(std::string_view name) {
    const auto* found = std::ranges::find(kRoundedFields, name, [](const auto& field) { return field.Name; });
    return found == std::end(kRoundedFields) ? std::nullopt : std::optional(found->Decimals);
}

float FiniteOrZero(float value) { return std::isfinite(value) ? value : 0.0f; }

} // namespace

// Works byte by byte, which leaves UTF-8 intact, since the bytes of its longer characters never
// equal an ASCII one. A carriage return with a line feed becomes a backslash and an n.
std::string EscapeJson(std::string_view text) {
    std::string escaped;
    escaped.reserve(text.size());
    for (const char letter : text) {
        if (letter == '\r') continue;
        if (letter == '\\' || letter == '"' || letter == '\n') escaped += '\\';
        escaped += letter == '\n' ? 'n' : letter;
    }
    return escaped;
}

// Escapes neither part, so the key must be plain and the value finished JSON. On an empty message,
// 7 under "seq" gives "seq":7, and the next member starts with a comma.
JsonMessage& JsonMessage::Raw(std::string_view key, std::string_view value) {
    _members.append(_members.empty() ? "\"" : ",\"").append(key).append("\":").append(value);
    return *this;
}

JsonMessage& JsonMessage::Text(std::string_view key, std::string_view value) {
    return Raw(key, '"' + EscapeJson(value) + '"');
}

JsonMessage& JsonMessage::Int(std::string_view key, std::int64_t value) {
    return Raw(key, std::to_string(value));
}

JsonMessage& JsonMessage::Flag(std::string_view key, bool value) {
    return Raw(key, value ? "true" : "false");
}

JsonMessage& JsonMessage::Float(std::string_view key, float value) {
    return Raw(key, eng::shortest(FiniteOrZero(value)));
}

JsonMessage& JsonMessage::Fixed(std::string_view key, float value, int decimals) {
    return Raw(key, fmt::format("{:.{}f}", FiniteOrZero(value), decimals));
}

namespace detail {

void WriteFloatField(JsonMessage& json, std::string_view name, float value) {
    if (const std::optional<int> decimals = DecimalsOf(name))
        json.Fixed(name, value, *decimals);
    else
        json.Float(name, value);
}

void WriteVectorField(JsonMessage& json, std::string_view name, const glm::vec3& value) {
    // The decimals belong to the vector's name, not to the axis key. A "pos" of (1.234, 0, 5) is
    // written as 1.23, 0.00 and 5.00.
    for (int axis = 0; axis < 3; ++axis)
        json.Fixed(AxisKey(name, axis), value[axis], DecimalsOf(name).value_or(kDefaultVectorDecimals));
}

} // namespace detail

} // namespace lumivex
