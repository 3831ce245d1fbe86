#include "net/sockets/lua_light_parser.h"

#include "engine/text.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <unordered_set>

namespace lumivex {
namespace {

constexpr std::size_t kNotFound = std::string_view::npos;
constexpr int kServerCharacterBattleForce = 3500;

bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }

bool IsWordLetter(char letter) {
    const auto byte = static_cast<unsigned char>(letter);
    return IsDigit(letter) || letter == '_' || byte >= 0x80 || ((byte | 0x20) >= 'a' && (byte | 0x20) <= 'z');
}

std::string_view SkipSpace(std::string_view text) {
    return text.substr(std::min(text.find_first_not_of(" \t\r\n\f\v"), text.size()));
}

// Each gives the length of the value that the text starts with, or 0.

std::size_t Unsigned(std::string_view text) {
    return static_cast<std::size_t>(std::find_if_not(text.begin(), text.end(), IsDigit) - text.begin());
}

std::size_t Signed(std::string_view text) {
    if (!text.starts_with('-')) return Unsigned(text);
    const std::size_t digits = Unsigned(text.substr(1));
    return digits == 0 ? 0 : digits + 1;
}

std::size_t Quoted(std::string_view text) {
    if (!text.starts_with('"')) return 0;
    for (std::size_t i = 1; i < text.size(); i += text[i] == '\\' ? 2 : 1) {
        if (text[i] == '"') return i + 1;
    }
    return 0;
}

std::size_t True(std::string_view text) {
    const std::size_t length = text.starts_with('1') ? 1 : text.starts_with("true") ? 4 : 0;
    return length < text.size() && IsWordLetter(text[length]) ? 0 : length;
}

/// Walks a text from left to right.
class Scanner {
public:
    explicit Scanner(std::string_view text) : _text(text) {}

    /// The value of the next assignment of the key that `measure` accepts; the scanner moves behind it.
    std::optional<std::string_view> Next(std::string_view key, std::size_t (*measure)(std::string_view)) {
        for (std::size_t at = _text.find(key, _position); at != kNotFound; at = _text.find(key, at + 1)) {
            const std::string_view before = _text.substr(0, at);
            if (!before.empty() && IsWordLetter(before.back())) continue;
            std::string_view rest = _text.substr(at + key.size());
            if (before.ends_with("[\"") && rest.starts_with("\"]")) rest.remove_prefix(2);
            rest = SkipSpace(rest);
            if (!rest.starts_with('=')) continue;
            rest = SkipSpace(rest.substr(1));
            if (const std::size_t length = measure(rest); length > 0) {
                _position = _text.size() - rest.size() + length;
                return rest.substr(0, length);
            }
        }
        _position = _text.size();
        return std::nullopt;
    }

private:
    std::string_view _text;
    std::size_t _position = 0;
};

/// Takes "\u" and four hex digits off the front.
std::optional<char32_t> TakeCodeUnit(std::string_view& text) {
    constexpr std::size_t kLength = 6;
    if (text.size() < kLength || !text.starts_with("\\u")) return std::nullopt;
    std::uint16_t unit = 0;
    if (std::from_chars(text.data() + 2, text.data() + kLength, unit, 16).ptr != text.data() + kLength)
        return std::nullopt;
    text.remove_prefix(kLength);
    return unit;
}

std::optional<char32_t> TakeCodePoint(std::string_view& text) {
    const std::optional<char32_t> first = TakeCodeUnit(text);
    if (!first || *first < 0xD800 || *first > 0xDFFF) return first;
    std::string_view rest = text;
    const std::optional<char32_t> second = TakeCodeUnit(rest);
    if (*first > 0xDBFF || !second || *second < 0xDC00 || *second > 0xDFFF) return U'\uFFFD';
    text = rest;
    return 0x10000 + ((*first - 0xD800) << 10) + (*second - 0xDC00);
}

std::string Unquote(std::string_view quoted) {
    constexpr std::string_view kEscapes = "abfnrtv";
    constexpr std::string_view kEscaped = "\a\b\f\n\r\t\v";
    std::string text;
    std::string_view rest = quoted.substr(1, quoted.size() - 2);
    while (!rest.empty()) {
        if (const std::optional<char32_t> letter = TakeCodePoint(rest)) {
            eng::appendUtf8(text, *letter);
        } else if (rest.size() >= 2 && rest[0] == '\\') {
            const std::size_t escape = kEscapes.find(rest[1]);
            text += escape == kNotFound ? rest[1] : kEscaped[escape];
            rest.remove_prefix(2);
        } else {
            text += rest[0];
            rest.remove_prefix(1);
        }
    }
    return text;
}

} // namespace

bool LuaLightParser::IsOk(std::string_view text) {
    const std::string lowered = eng::lower(text);
    return Scanner(lowered).Next("ok", True).has_value();
}

int LuaLightParser::ExtractInt(std::string_view text, std::string_view key, int fallback) {
    return eng::parseInt(Scanner(text).Next(key, Signed).value_or("")).value_or(fallback);
}

std::string LuaLightParser::ExtractString(std::string_view text, std::string_view key,
                                          std::string_view fallback) {
    const std::optional<std::string_view> quoted = Scanner(text).Next(key, Quoted);
    return quoted ? Unquote(*quoted) : std::string(fallback);
}

std::optional<std::vector<RemoteCharacterInfo>> LuaLightParser::ParseCharacterList(std::string_view text) {
    std::vector<RemoteCharacterInfo> characters;
    std::unordered_set<int> ids;
    Scanner scanner(text);
    for (;;) {
        const auto idDigits = scanner.Next("id", Unsigned);
        const auto name = scanner.Next("name", Quoted);
        const auto levelDigits = scanner.Next("level", Unsigned);
        const auto occupationDigits = scanner.Next("occupation", Unsigned);
        if (!idDigits || !name || !levelDigits || !occupationDigits) return characters;

        const std::optional<int> id = eng::parseInt(*idDigits);
        if (id && !ids.insert(*id).second) continue;
        const std::optional<int> level = eng::parseInt(*levelDigits);
        const std::optional<int> occupation = eng::parseInt(*occupationDigits);
        if (!id || !level || !occupation) return std::nullopt;
        characters.push_back(
            {*id, Unquote(*name), *level, Occupation{*occupation}, kServerCharacterBattleForce});
    }
}

} // namespace lumivex
