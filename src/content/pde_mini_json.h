#pragma once

#include "engine/text.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

/// Lenient parsing of configuration files and server replies: slightly malformed JSON still yields data, and
/// never throws. Records with fixed fields are read with `eng::fromJson` instead.
namespace lumivex {

/// A parsed JSON value. Accessing it as the wrong type gives an empty result, so a path can be followed
/// without a check at each step: `root["shop"]["categories"].Members()`. Returned references point into the
/// value, so keep the root in a variable while reading (access through a temporary does not compile).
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

    /// True for null or a missing member.
    bool Absent() const { return std::holds_alternative<std::monostate>(_value); }
    bool IsText() const { return std::holds_alternative<std::string>(_value); }
    bool IsNumber() const {
        return std::holds_alternative<std::int64_t>(_value) || std::holds_alternative<double>(_value);
    }
    bool IsList() const { return std::holds_alternative<std::vector<JsonValue>>(_value); }
    bool IsObject() const { return std::holds_alternative<Object>(_value); }

    /// Looks up a member case-insensitively; returns the absent value if not found.
    const JsonValue& operator[](std::string_view key) const&;
    const JsonValue& operator[](std::string_view key) const&& = delete;
    /// Members in source order. For keys that differ only in case, the last value is stored at the first
    /// key's position. Empty unless this is an object.
    const std::vector<Member>& Members() const&;
    const std::vector<Member>& Members() const&& = delete;
    /// Empty unless this is an array.
    const std::vector<JsonValue>& Items() const&;
    const std::vector<JsonValue>& Items() const&& = delete;

    /// Converts numbers, booleans (1 and 0) and numeric strings; nullopt otherwise.
    std::optional<double> Number() const;
    /// Like `Number`, rounded to the nearest integer, ties to even; nullopt if out of range.
    std::optional<int> Integer() const;
    std::optional<std::int64_t> Integer64() const;
    /// Accepts only the literals true and false.
    std::optional<bool> Flag() const;
    /// The string value; empty for other types.
    const std::string& Text() const&;
    const std::string& Text() const&& = delete;
    /// Any scalar as a string ("12", "0.5", "True"); nullopt for the absent value, arrays and objects.
    std::optional<std::string> TextForm() const;

    /// Makes this an object if it isn't one, and replaces the value of a key that it has already.
    void Set(std::string key, JsonValue value);

private:
    struct Object {
        std::vector<Member> members;
        std::vector<std::uint32_t> hashes; ///< case-insensitive key hashes, one per member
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
    /// follows the first value is ignored. Returns the absent value for empty input and for values nested
    /// deeper than 256.
    static JsonValue Deserialize(std::string_view json);
};

/// Adds every "key": "text" pair at any depth; numbers, booleans and arrays are skipped. A pair whose value
/// has an invalid escape is skipped and logged.
void ParseSimpleJsonDictionaryText(std::string_view json, eng::OrderedMap<std::string>& target,
                                   bool overwrite);
/// The same for a file; does nothing if the file is missing.
void LoadSimpleJsonDictionary(const std::string& path, eng::OrderedMap<std::string>& target, bool overwrite);

/// The first number under the key "version" anywhere in the text; 0 without one, or when it is too large.
int ExtractJsonVersionInt(std::string_view json);

} // namespace lumivex
