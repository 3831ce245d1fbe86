#include "engine/text.h"

#include <charconv>
#include <cmath>
#include <cstdlib>
#include <system_error>

namespace eng {
namespace {

/// Strips surrounding spaces and one leading "+".
std::string_view numberPart(std::string_view text) {
    constexpr std::string_view kSpaces = " \t\r\n\v\f";
    const std::size_t first = text.find_first_not_of(kSpaces);
    if (first == std::string_view::npos) return {};
    text = text.substr(first, text.find_last_not_of(kSpaces) - first + 1);
    if (text.front() == '+') {
        text.remove_prefix(1);
        if (text.starts_with('-') || text.starts_with('+')) return {};
    }
    return text;
}

template <class T> std::optional<T> parseInteger(std::string_view text) {
    text = numberPart(text);
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (text.empty() || error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}

// The phones' standard library reads no floating-point numbers with std::from_chars. These two go by the C
// locale, which the program never leaves.
void read(const char* text, char** end, float& value) { value = std::strtof(text, end); }
void read(const char* text, char** end, double& value) { value = std::strtod(text, end); }

template <class T> std::optional<T> parseReal(std::string_view text) {
    const std::string number(numberPart(text));
    // Only digits make a number here; the library would also take "inf" and "nan".
    if (number.empty() || number.find_first_not_of("0123456789.-+eE") != std::string::npos)
        return std::nullopt;
    T value{};
    char* end = nullptr;
    read(number.c_str(), &end, value);
    // Underflow gives zero, overflow infinity.
    if (end != number.c_str() + number.size() || !std::isfinite(value)) return std::nullopt;
    return value;
}

template <class T> std::string shortestOf(T value) {
    if (!std::isfinite(value)) return value != value ? "NaN" : value < 0 ? "-Infinity" : "Infinity";
    if (value == 0) return "0";
    char buffer[64];
    // Uses fixed notation while the digit count is still readable.
    const T size = std::abs(value);
    const auto format =
        size >= T(1e-5) && size < T(1e15) ? std::chars_format::fixed : std::chars_format::scientific;
    const auto result = std::to_chars(buffer, buffer + sizeof buffer, value, format);
    return {buffer, result.ptr};
}

} // namespace

std::optional<int> parseInt(std::string_view text) { return parseInteger<int>(text); }
std::optional<std::int64_t> parseInt64(std::string_view text) { return parseInteger<std::int64_t>(text); }
std::optional<float> parseFloat(std::string_view text) { return parseReal<float>(text); }
std::optional<double> parseDouble(std::string_view text) { return parseReal<double>(text); }

std::string shortest(float value) { return shortestOf(value); }
std::string shortest(double value) { return shortestOf(value); }

} // namespace eng
