/*
 * Appends single values as JSON text to the end of the caller's string; commas, colons and
 * brackets are left to the caller. Strings are repaired if they aren't valid UTF-8, then copied in
 * runs between the characters that need escaping.
 */
#include "engine/record.h"
#include "engine/text.h"

#include <charconv>

namespace eng::json {
namespace {

template <class T> void writeInteger(std::string& out, T value) {
    // The longest 64-bit integer takes 20 characters, sign included, so the conversion can't run
    // out of room.
    char buffer[24];
    out.append(buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr);
}

/// Characters that JSON must escape.
bool special(char c) { return c == '"' || c == '\\' || static_cast<std::uint8_t>(c) < 0x20; }

} // namespace

void write(std::string& out, bool value) { out += value ? "true" : "false"; }
void write(std::string& out, std::int64_t value) { writeInteger(out, value); }
void write(std::string& out, std::uint64_t value) { writeInteger(out, value); }
// JSON has no notation for infinity or NaN, so they are written as 0.
void write(std::string& out, float value) { out += std::isfinite(value) ? shortest(value) : "0"; }
void write(std::string& out, double value) { out += std::isfinite(value) ? shortest(value) : "0"; }

void write(std::string& out, std::string_view value) {
    constexpr char kDigits[] = "0123456789abcdef";
    // Declared out here because `value` may view it until the function returns.
    std::string sanitized;
    if (!validUtf8(value)) {
        // It could not be parsed back, which would lose the whole record.
        sanitized = fromUtf32(toUtf32(value));
        value = sanitized;
    }
    out += '"';
    for (std::size_t from = 0; from < value.size();) {
        std::size_t end = from;
        while (end < value.size() && !special(value[end])) ++end;
        out.append(value, from, end - from);
        if (end == value.size()) break;
        const char c = value[end];
        switch (c) {
        case '"':
            out += "\\\"";
            break;
        case '\\':
            out += "\\\\";
            break;
        case '\n':
            out += "\\n";
            break;
        case '\r':
            out += "\\r";
            break;
        case '\t':
            out += "\\t";
            break;
        default:
            out.append("\\u00").append({kDigits[c >> 4], kDigits[c & 15]});
            break;
        }
        from = end + 1;
    }
    out += '"';
}

} // namespace eng::json
