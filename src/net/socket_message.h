#pragma once

#include "engine/object.h"
#include "engine/record.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>

/// What the text messages of both sockets have in common. A message is a plain record. It names its type for
/// each direction in which it is sent, and lists its fields once:
///
///     struct RoomWave {
///         static constexpr const char *ToService = "wave", *ToClient = "player_waved";
///         int gesture = 0;
///         int slotId = 0; ///< set by the service
///     };
///     ENG_RECORD(RoomWave, gesture)
///     SET_BY_SERVICE(RoomWave, slotId)
///
/// Field names are the JSON keys. A missing key keeps the field's initial value, and an empty optional field
/// is left out. A vector `pos` is sent as `posX`, `posY` and `posZ`. Clients don't send the fields that the
/// service sets, and the service doesn't read them.
namespace lumivex {

#define SET_BY_SERVICE(Type, ...)                                                                            \
    template <class Visit> void serviceFields(Type& record, Visit&& visit) {                                 \
        ENG_EXPAND(ENG_EACH_FIELD(__VA_ARGS__))                                                              \
    }

enum class MessageSender { Client, Service };

/// Empty for a message that this side doesn't send.
template <MessageSender Sender, class Message> constexpr std::string_view MessageType() {
    if constexpr (Sender == MessageSender::Client && requires { Message::ToService; })
        return Message::ToService;
    else if constexpr (Sender == MessageSender::Service && requires { Message::ToClient; })
        return Message::ToClient;
    else
        return "";
}

/// Calls `visit(name, field)` for each field that this side sends.
template <MessageSender Sender, class Message, class Visit>
void VisitMessageFields(Message& message, const Visit& visit) {
    constexpr bool kSetByService = requires { serviceFields(message, visit); };
    if constexpr (eng::json::Described<Message>)
        engFields(message, visit);
    else
        static_assert(std::is_empty_v<Message> || kSetByService,
                      "list the fields of this message with ENG_RECORD");
    if constexpr (kSetByService && Sender == MessageSender::Service) serviceFields(message, visit);
}

/// For `pos` and axis 1: "posY".
inline std::string AxisKey(std::string_view vector, int axis) { return std::string(vector) + "XYZ"[axis]; }

namespace detail {

template <class Field> void ReadMessageField(eng::json::Node object, const char* name, Field& field) {
    if constexpr (std::is_same_v<Field, glm::vec3>) {
        for (int axis = 0; axis < 3; ++axis)
            eng::json::readValue(object.member(AxisKey(name, axis)), field[axis]);
    } else if constexpr (std::is_same_v<Field, std::optional<glm::vec3>>) {
        for (int axis = 0; axis < 3 && !field; ++axis) {
            if (object.member(AxisKey(name, axis))) ReadMessageField(object, name, field.emplace(0.0f));
        }
    } else {
        eng::json::readValue(object.member(name), field);
    }
}

} // namespace detail

template <class Message> struct MessageEvent : eng::Event<const Message&> {
    // NOLINTNEXTLINE(bugprone-suspicious-stringview-data-usage): a literal, so it ends with a zero.
    MessageEvent() : eng::Event<const Message&>(MessageType<MessageSender::Service, Message>().data()) {}
};

/// All messages of one socket.
template <class... Messages> struct MessageList {
    /// One object for each message.
    template <template <class> class Holder> using ForEach = std::tuple<Holder<Messages>...>;

    template <MessageSender Sender, class Message>
    static constexpr bool IsSentBy = (std::is_same_v<Message, Messages> || ...) &&
                                     !MessageType<Sender, Message>().empty();

    /// Calls the handler with the message that the object holds; it must accept each one that the sender may
    /// send. False for any other type.
    template <MessageSender Sender, class Handler>
    static bool Read(eng::json::Node object, const Handler& handler) {
        std::string type;
        object.member("type").read(type);
        return (ReadIfOfType<Sender, Messages>(object, type, handler) || ...);
    }

private:
    template <MessageSender Sender, class Message, class Handler>
    static bool ReadIfOfType(eng::json::Node object, std::string_view type, const Handler& handler) {
        if constexpr (!MessageType<Sender, Message>().empty()) {
            if (type != MessageType<Sender, Message>()) return false;
            Message message;
            VisitMessageFields<Sender>(message, [&](const char* name, auto& field) {
                detail::ReadMessageField(object, name, field);
            });
            handler(message);
            return true;
        } else {
            return false;
        }
    }
};

/// For the client. Ignores an empty text and unknown types. Throws eng::JsonError for any other text that is
/// not a JSON object, before the handler is called.
template <class Messages, class Handler>
void ReadServiceMessage(std::string_view json, const Handler& handler) {
    if (json.empty()) return;
    const eng::json::Document document(json);
    if (!document.root().isObject()) throw eng::JsonError("not a JSON object");
    Messages::template Read<MessageSender::Service>(document.root(), handler);
}

// On both sockets

/// The first byte of a binary ping. A number of 4 bytes follows, which the pong repeats.
inline constexpr std::uint8_t kFrameKindPing = 126;
inline constexpr std::uint8_t kFrameKindPong = 127;
inline constexpr std::size_t kPingFrameSize = 5;

/// The service answers it itself, before a room or the lobby sees it.
struct SocketPing {
    static constexpr const char* ToService = "ping";
    int seq = 0;
    std::int64_t clientTs = 0;
};
ENG_RECORD(SocketPing, seq, clientTs)

/// Repeats the ping.
struct SocketPong {
    static constexpr const char* ToClient = "pong";
    int seq = 0;
    std::int64_t clientTs = 0;
};
SET_BY_SERVICE(SocketPong, seq, clientTs)

struct SystemToast {
    static constexpr const char* ToClient = "system_toast";
    std::string text;
};
SET_BY_SERVICE(SystemToast, text)

} // namespace lumivex
