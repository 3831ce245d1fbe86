/*
 * Replaces the placeholders of a pattern with its arguments. `formatList` copies the text between
 * braces and lets `parsePlaceholder` judge each brace; numbers are printed with their decimals and
 * then finished by `appendNumber`. Text arguments ignore the number format.
 */
#include "engine/text.h"

#include <fmt/format.h>

#include <algorithm>

namespace eng {
namespace {

using detail::NumberFormat;

/// `digits` is the plain number with all its decimals.
void appendNumber(std::string& out, std::string digits, const NumberFormat& spec) {
    if (digits.starts_with('-')) {
        digits.erase(0, 1);
        // With two decimals, -0.004 arrives as "-0.00" and leaves as "0.00".
        if (digits.find_first_of("123456789") != std::string::npos) out += '-'; // never "-0"
    }
    std::size_t point = std::min(digits.find('.'), digits.size());
    // For "0.##", "1.50" becomes "1.5" and "2.00" becomes "2". Without a point nothing is cut, so
    // 100 keeps its zeros.
    if (spec.dropZeros && point < digits.size()) {
        digits.erase(digits.find_last_not_of('0') + 1);
        if (digits.ends_with('.')) digits.pop_back();
    }
    for (; point < static_cast<std::size_t>(spec.digits); ++point) digits.insert(0, 1, '0');
    if (spec.commas) {
        // Goes from right to left, so earlier positions stay valid: "1234567" becomes "1234,567",
        // then "1,234,567".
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
        const auto placeholder = detail::parsePlaceholder(pattern.substr(open), arguments.size());
        if (!placeholder) {
            // Only the brace is copied and the scan goes on behind it, so "{x} {0}" with 5 gives
            // "{x} 5".
            out += pattern[at++];
            continue;
        }
        at += placeholder->length;
        const NumberFormat& spec = placeholder->format;
        const FormatArgument& argument = arguments.begin()[placeholder->argument];
        if (argument._kind == Kind::Text) {
            out += argument._text;
        } else if (argument._kind == Kind::Integer) {
            std::string digits = fmt::format("{}", argument._integer);
            // Zeros are appended as text, because a detour through double would lose digits of
            // large integers.
            if (!spec.shortest && !spec.dropZeros && spec.decimals > 0)
                digits.append(".").append(static_cast<std::size_t>(spec.decimals), '0');
            appendNumber(out, std::move(digits), spec);
        } else if (spec.shortest || !std::isfinite(argument._number)) {
            // Infinity and NaN come here too, as padding and commas would garble them. The cast
            // back to float makes 0.1f print as "0.1" and not with the digits of its double value.
            out += argument._kind == Kind::Float ? shortest(static_cast<float>(argument._number))
                                                 : shortest(argument._number);
        } else {
            appendNumber(out, fmt::format("{:.{}f}", argument._number, spec.decimals), spec);
        }
    }
    return out;
}

} // namespace eng
