#pragma once

#include "engine/text.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

/// Lenient reading of configuration files and server replies: a slightly malformed text still yields data,
/// and nothing here ever throws for one. Records with fixed fields are read with `eng::fromJson` instead.
namespace lumivex {

/// One value of a parsed text. Asking a value for something it isn't gives nothing, so a path can be walked
/// without a test at each step: `root["shop"]["categories"].Members()`. What it hands out lives in the value:
/// keep the root in a variable while you read (the compiler refuses to read from a temporary).
class JsonValue {
public:
    struct Member;

    JsonValue() = default;
    explicit JsonValue(bool flag);
    explicit JsonValue(std::int64_t number);
    explicit JsonValue(double number);
    explicit JsonValue(std::string text);
    explicit JsonValue(std::vector<JsonValue> items);
    static JsonValue EmptyObject();

    /// Null, or a member that isn't there.
    bool Absent() const { return std::holds_alternative<std::monostate>(_value); }
    bool IsText() const { return std::holds_alternative<std::string>(_value); }
    bool IsNumber() const {
        return std::holds_alternative<std::int64_t>(_value) || std::holds_alternative<double>(_value);
    }
    bool IsList() const { return std::holds_alternative<std::vector<JsonValue>>(_value); }
    bool IsObject() const { return std::holds_alternative<Object>(_value); }

    /// A member by its key, whose case doesn't matter; the absent value when there is none.
    const JsonValue& operator[](std::string_view key) const&;
    const JsonValue& operator[](std::string_view key) const&& = delete;
    /// Members in the order of the text; of keys that differ only in case the last value stands at the first
    /// one's place. Nothing for anything but an object.
    const std::vector<Member>& Members() const&;
    const std::vector<Member>& Members() const&& = delete;
    /// Nothing for anything but a list.
    const std::vector<JsonValue>& Items() const&;
    const std::vector<JsonValue>& Items() const&& = delete;

    /// Numbers, flags as 1 and 0, and texts that hold a number; none for the rest.
    std::optional<double> Number() const;
    /// The same to the nearest integer, halves to even; none where it doesn't fit.
    std::optional<int> Integer() const;
    std::optional<std::int64_t> Integer64() const;
    /// Only true and false themselves.
    std::optional<bool> Flag() const;
    /// The text itself, empty for anything else.
    const std::string& Text() const&;
    const std::string& Text() const&& = delete;
    /// Any single value as text ("12", "0.5", "True"); none for the absent value, lists and objects.
    std::optional<std::string> TextForm() const;

    /// Makes this an object if it isn't one, and replaces the value of a key that it has already.
    void Set(std::string key, JsonValue value);

private:
    struct Object {
        std::vector<Member> members;
        std::vector<std::uint32_t> hashes; ///< of the keys without case, one per member
        std::vector<std::uint32_t> table;  ///< open addressing, member index + 1; only for many members
        std::size_t find(std::string_view key, std::uint32_t hash) const;
        void insertIntoTable(std::uint32_t member);
    };
    std::variant<std::monostate, bool, std::int64_t, double, std::string, std::vector<JsonValue>, Object>
        _value;
};

struct JsonValue::Member {
    std::string Key;
    JsonValue Value;
};
inline JsonValue::JsonValue(bool flag) : _value(flag) {}
inline JsonValue::JsonValue(std::int64_t number) : _value(number) {}
inline JsonValue::JsonValue(double number) : _value(number) {}
inline JsonValue::JsonValue(std::string text) : _value(std::move(text)) {}
inline JsonValue::JsonValue(std::vector<JsonValue> items) : _value(std::move(items)) {}

struct PdeMiniJson {
    /// Missing commas, colons and closing brackets are tolerated, a stray character reads as 0, and what
    /// follows the first value is ignored. The absent value for an empty text, and for whatever is nested
    /// deeper than 256.
    static JsonValue Deserialize(std::string_view json);
};

/// Adds every "key": "text" pair of the text, however deep it is nested; numbers, flags and lists are passed
/// over. A pair whose text has an escape that doesn't exist is skipped and logged.
void ParseSimpleJsonDictionaryText(std::string_view json, eng::OrderedMap<std::string>& target,
                                   bool overwrite);
/// The same from a file; nothing happens without one.
void LoadSimpleJsonDictionary(const std::string& path, eng::OrderedMap<std::string>& target, bool overwrite);

/// The first number under the key "version" anywhere in the text; 0 without one, or when it is too large.
int ExtractJsonVersionInt(std::string_view json);

} // namespace lumivex
