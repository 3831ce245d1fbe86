#include "engine/text.h"

#include <fmt/format.h>

#include <algorithm>

namespace eng {
namespace {

/// What stands behind the colon of "{0:N0}".
struct Spec {
    bool shortest = false;
    bool commas = false;
    bool dropZeros = false; ///< of the decimals
    int digits = 1;         ///< at least so many before the point
    int decimals = 0;
};

/// False for anything that this formatter doesn't know.
bool parseSpec(std::string_view text, Spec& spec) {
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

/// `digits` is the plain number with all its decimals.
void appendNumber(std::string& out, std::string digits, const Spec& spec) {
    if (digits.starts_with('-')) {
        digits.erase(0, 1);
        if (digits.find_first_of("123456789") != std::string::npos) out += '-'; // never "-0"
    }
    std::size_t point = std::min(digits.find('.'), digits.size());
    if (spec.dropZeros && point < digits.size()) {
        digits.erase(digits.find_last_not_of('0') + 1);
        if (digits.ends_with('.')) digits.pop_back();
    }
    for (; point < static_cast<std::size_t>(spec.digits); ++point) digits.insert(0, 1, '0');
    if (spec.commas) {
        for (std::size_t at = point; at > 3; at -= 3) digits.insert(at - 3, 1, ',');
    }
    out += digits;
}

} // namespace

std::string formatList(std::string_view pattern, std::initializer_list<FormatArgument> arguments) {
    using Kind = FormatArgument::Kind;
    std::string out;
    out.reserve(pattern.size() + arguments.size() * 8);
    for (std::size_t at = 0; at < pattern.size();) {
        const std::size_t open = std::min(pattern.find('{', at), pattern.size());
        out.append(pattern, at, open - at);
        at = open;
        if (at == pattern.size()) break;
        const std::size_t close = pattern.find('}', open);
        if (close == std::string_view::npos) return out.append(pattern, open);
        std::size_t number = 0, digit = open + 1;
        while (digit < close && digit < open + 4 && pattern[digit] >= '0' && pattern[digit] <= '9')
            number = number * 10 + static_cast<std::size_t>(pattern[digit++] - '0');
        Spec spec;
        const bool known =
            digit > open + 1 && number < arguments.size() &&
            (digit == close ||
             (pattern[digit] == ':' && parseSpec(pattern.substr(digit + 1, close - digit - 1), spec)));
        if (!known) {
            out += pattern[at++];
            continue;
        }
        if (digit == close) spec.shortest = true;
        at = close + 1;
        const FormatArgument& argument = arguments.begin()[number];
        if (argument._kind == Kind::Text) {
            out += argument._text;
        } else if (argument._kind == Kind::Integer) {
            std::string digits = fmt::format("{}", argument._integer);
            if (!spec.shortest && !spec.dropZeros && spec.decimals > 0)
                digits.append(".").append(static_cast<std::size_t>(spec.decimals), '0');
            appendNumber(out, std::move(digits), spec);
        } else if (spec.shortest || !std::isfinite(argument._number)) {
            out += argument._kind == Kind::Float ? shortest(static_cast<float>(argument._number))
                                                 : shortest(argument._number);
        } else {
            appendNumber(out, fmt::format("{:.{}f}", argument._number, spec.decimals), spec);
        }
    }
    return out;
}

} // namespace eng
