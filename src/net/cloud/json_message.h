#pragma once

#include "net/socket_message.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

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
    template <class Enum>
    requires std::is_enum_v<Enum> JsonMessage& Int(std::string_view key, Enum value) {
        return Int(key, static_cast<std::int64_t>(value));
    }
    JsonMessage& Flag(std::string_view key, bool value);
    /// JSON has no infinity and no NaN: both are written as 0.
    JsonMessage& Float(std::string_view key, float value);
    JsonMessage& Fixed(std::string_view key, float value, int decimals);

    std::string Json() const { return '{' + _members + '}'; }

private:
    JsonMessage& Raw(std::string_view key, std::string_view value);

    std::string _members;
};

namespace detail {

void WriteFloatField(JsonMessage& json, std::string_view name, float value);
void WriteVectorField(JsonMessage& json, std::string_view name, const glm::vec3& value);

template <class Field> void WriteMessageField(JsonMessage& json, std::string_view name, const Field& value) {
    if constexpr (eng::json::IsOptional<Field>::value) {
        if (value) WriteMessageField(json, name, *value);
    } else if constexpr (std::is_same_v<Field, std::string>) {
        json.Text(name, value);
    } else if constexpr (std::is_same_v<Field, bool>) {
        json.Flag(name, value);
    } else if constexpr (std::is_same_v<Field, float>) {
        WriteFloatField(json, name, value);
    } else if constexpr (std::is_same_v<Field, glm::vec3>) {
        WriteVectorField(json, name, value);
    } else {
        json.Int(name, static_cast<std::int64_t>(value));
    }
}

} // namespace detail

/// What the client sends for a message of `RoomMessages` or `LobbyMessages`.
template <class Message> std::string ClientMessageJson(Message message) {
    JsonMessage json(MessageType<MessageSender::Client, Message>());
    VisitMessageFields<MessageSender::Client>(message, [&](std::string_view name, const auto& value) {
        detail::WriteMessageField(json, name, value);
    });
    return json.Json();
}

} // namespace lumivex
