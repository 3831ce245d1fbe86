#pragma once

#include "net/socket_message.h"

#include <algorithm>
#include <initializer_list>
#include <limits>
#include <stdexcept>
#include <string>
#include <string_view>

namespace local_service {

/// Limits of texts in UTF-16 units.
inline constexpr int kMaxNameLength = 64;
inline constexpr int kMaxChatLength = 120;

inline constexpr int kBadRequest = 400;
inline constexpr int kUnauthorized = 401;
inline constexpr int kForbidden = 403;
inline constexpr int kNotFound = 404;
inline constexpr int kConflict = 409;

/// Ends a request with a status and a text for the player. Whatever the request has stored is rolled back.
struct Refusal : std::runtime_error {
    explicit Refusal(const std::string& text, int code = kBadRequest)
        : std::runtime_error(text), status(code) {}
    int status;
};

/// A JSON object that came from a client. A missing or mistyped value reads as the fallback.
class Incoming {
public:
    /// Accepts raw control characters inside strings. Throws `eng::JsonError` unless it is an object.
    explicit Incoming(std::string_view text);

    /// In bytes.
    std::size_t Size() const { return _size; }
    bool Has(std::string_view key) const { return static_cast<bool>(_document.root().member(key)); }
    template <class T> T Get(std::string_view key, T fallback = {}) const {
        eng::json::readValue(_document.root().member(key), fallback);
        return fallback;
    }
    int Int(std::string_view key, int low, int high, int fallback = 0) const {
        return std::clamp(Get(key, fallback), low, high);
    }
    /// Trimmed, and truncated at a character boundary.
    std::string Text(std::string_view key, int maxLength = kMaxNameLength, std::string fallback = {}) const;
    /// Overwrites the fields that the message has.
    template <class Record> void ReadInto(Record& record) const {
        eng::json::readValue(_document.root(), record);
    }
    /// Calls the handler with the message, if it is one of the list that clients send.
    template <class Messages, class Handler> bool Read(const Handler& handler) const {
        return Messages::template Read<lumivex::MessageSender::Client>(_document.root(), handler);
    }

private:
    std::size_t _size;
    eng::json::Document _document;
};

/// A JSON object with exactly the keys that were added, in that order. To the client an absent key and an
/// empty value mean different things.
class Outgoing {
public:
    static Outgoing Ok() { return Outgoing().Add("ok", true); }
    template <class Message> static Outgoing Of(Message message) {
        using lumivex::MessageSender;
        static_assert(!lumivex::MessageType<MessageSender::Service, Message>().empty());
        Outgoing json = Outgoing().Add("type", lumivex::MessageType<MessageSender::Service, Message>());
        lumivex::VisitMessageFields<MessageSender::Service>(
            message, [&](std::string_view name, const auto& value) { json.AddMessageField(name, value); });
        return json;
    }

    template <class T> Outgoing& Add(std::string_view key, const T& value) {
        AddKey(key);
        if constexpr (std::is_same_v<T, Outgoing>)
            _text += value.Text();
        else
            eng::json::writeValue(_text, value);
        return *this;
    }
    template <class Record> Outgoing& AddFields(Record record) {
        engFields(record, [&](const char* name, const auto& field) { Add(name, field); });
        return *this;
    }
    /// Passes on those of the keys that the message has with a value of this type.
    template <class T> Outgoing& Copy(const Incoming& from, std::initializer_list<std::string_view> keys) {
        for (const std::string_view key : keys) {
            if (from.Has(key)) Add(key, from.Get<T>(key));
        }
        return *this;
    }

    std::string Text() const { return _text + '}'; }

private:
    template <class T> void AddMessageField(std::string_view name, const T& value) {
        if constexpr (eng::json::IsOptional<T>::value) {
            if (value) AddMessageField(name, *value);
        } else if constexpr (std::is_same_v<T, glm::vec3>) {
            for (int axis = 0; axis < 3; ++axis) Add(lumivex::AxisKey(name, axis), value[axis]);
        } else {
            Add(name, value);
        }
    }
    void AddKey(std::string_view key);
    std::string _text = "{";
};

/// Valid UTF-8, trimmed, and at most `maxLength` UTF-16 units.
std::string CleanText(std::string_view text, int maxLength = kMaxNameLength);

/// Sums of money and scores are formed in 64 bits and then held in this range.
constexpr int ClampAmount(std::int64_t amount) {
    return static_cast<int>(std::clamp<std::int64_t>(amount, 0, std::numeric_limits<int>::max()));
}

} // namespace local_service
