#include "net/cloud/json_message.h"

#include "engine/text.h"

#include <fmt/format.h>

#include <cmath>

namespace lumivex {
namespace {

float FiniteOrZero(float value) { return std::isfinite(value) ? value : 0.0f; }

} // namespace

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

JsonMessage& JsonMessage::Vector(std::string_view prefix, const glm::vec3& value, int decimals) {
    for (int axis = 0; axis < 3; ++axis) Fixed(std::string(prefix) + "XYZ"[axis], value[axis], decimals);
    return *this;
}

} // namespace lumivex
