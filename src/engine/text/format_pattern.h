#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

namespace eng::detail {

/// The format specifier after the colon in "{0:N0}".
struct NumberFormat {
    bool shortest = false;
    bool commas = false;
    bool dropZeros = false; ///< drops trailing zeros of the decimals
    int digits = 1;         ///< min digits before the decimal point
    int decimals = 0;
};

/// False for anything that this formatter doesn't know.
constexpr bool parseNumberFormat(std::string_view text, NumberFormat& spec) {
    if (text.empty()) {
        spec.shortest = true;
        return true;
    }
    const char kind = text.front();
    if (kind == 'N' || kind == 'F' || kind == 'D') {
        text.remove_prefix(1);
        int count = 0;
        for (const char c : text) {
            if (c < '0' || c > '9' || count > 9) return false;
            count = count * 10 + c - '0';
        }
        spec.commas = kind == 'N';
        if (kind == 'D')
            spec.digits = std::max(count, 1);
        else
            spec.decimals = text.empty() ? 2 : count;
        return true;
    }
    const std::size_t point = std::min(text.find('.'), text.size());
    const std::string_view whole = text.substr(0, point);
    const std::string_view decimals = text.substr(std::min(point + 1, text.size()));
    if (whole.empty() || whole.find_first_not_of('0') != std::string_view::npos) return false;
    if (decimals.find_first_not_of('0') != std::string_view::npos &&
        decimals.find_first_not_of('#') != std::string_view::npos)
        return false;
    spec.digits = static_cast<int>(whole.size());
    spec.decimals = static_cast<int>(decimals.size());
    spec.dropZeros = decimals.starts_with('#');
    return true;
}

struct Placeholder {
    std::size_t argument = 0;
    std::size_t length = 0; ///< Including both braces.
    NumberFormat format;
};

/// `text` begins with an opening brace. Empty unless that brace opens "{n}" or "{n:format}" of an argument.
constexpr std::optional<Placeholder> parsePlaceholder(std::string_view text, std::size_t argumentCount) {
    const std::size_t close = text.find('}');
    if (close == std::string_view::npos) return std::nullopt;
    Placeholder found{.length = close + 1};
    std::size_t at = 1;
    while (at < close && at < 4 && text[at] >= '0' && text[at] <= '9')
        found.argument = found.argument * 10 + static_cast<std::size_t>(text[at++] - '0');
    if (at == 1 || found.argument >= argumentCount) return std::nullopt;
    if (at != close && text[at] != ':') return std::nullopt;
    const std::size_t start = std::min(at + 1, close);
    if (!parseNumberFormat(text.substr(start, close - start), found.format)) return std::nullopt;
    return found;
}

constexpr bool isValidPattern(std::string_view pattern, std::size_t argumentCount) {
    for (std::size_t at = 0; at < pattern.size(); ++at) {
        if (pattern[at] == '{' && !parsePlaceholder(pattern.substr(at), argumentCount)) return false;
    }
    return true;
}

/// Never defined: calling it causes a compile error that shows this name.
void formatPatternHasUnknownPlaceholder();

/// The pattern of `format`. A string literal is checked at compile time; other strings are taken as they are.
template <std::size_t ArgumentCount> struct FormatPattern {
    template <std::size_t N> consteval FormatPattern(const char (&literal)[N]) : text(literal) {
        if (!isValidPattern(text, ArgumentCount)) formatPatternHasUnknownPlaceholder();
    }
    template <class T>
    requires(!std::is_array_v<T> && std::is_convertible_v<const T&, std::string_view>)
        FormatPattern(const T& pattern)
        : text(pattern) {}

    std::string_view text;
};

} // namespace eng::detail
