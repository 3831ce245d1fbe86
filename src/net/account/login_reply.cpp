/*
 * Picks a few values out of a login reply by searching for their quoted keys, without building a
 * JSON tree. One search loop serves all keys, and a small reader for each kind of value decides
 * whether a match counts.
 */
#include "net/account/login_reply.h"

#include "engine/text.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr std::size_t kNotFound = std::string_view::npos;

std::string_view SkipSpace(std::string_view text) {
    // For blank text the search gives npos, which substr would reject with an exception; the
    // minimum turns it into an empty view.
    return text.substr(std::min(text.find_first_not_of(" \t\r\n\f\v"), text.size()));
}

/// The first value behind the quoted key and a colon that `readValue` accepts.
template <class Read>
std::optional<std::string> FirstValue(std::string_view body, std::string_view key, Read readValue) {
    const std::string quoted = '"' + std::string(key) + '"';
    // A match that is not a key, or whose value is refused, is passed over. In
    // {"kind":"token","token":"x"} the first hit is followed by a comma, so the second one
    // supplies x.
    for (std::size_t at = body.find(quoted); at != kNotFound; at = body.find(quoted, at + 1)) {
        const std::string_view rest = SkipSpace(body.substr(at + quoted.size()));
        if (!rest.starts_with(':')) continue;
        const std::string_view value = readValue(SkipSpace(rest.substr(1)));
        if (!value.empty()) return std::string(value);
    }
    return std::nullopt;
}

// Missing quotes and an empty string both give an empty view, which the caller treats as no value.
std::string_view QuotedText(std::string_view text) {
    const std::size_t end = text.starts_with('"') ? text.find('"', 1) : kNotFound;
    return end == kNotFound ? std::string_view() : text.substr(1, end - 1);
}

// Stops at the first other character: "12ab" gives 12, while "-5" gives nothing.
std::string_view Digits(std::string_view text) {
    return text.substr(0, text.find_first_not_of("0123456789"));
}

} // namespace

LoginReply ScanLoginReply(std::string_view body) {
    return {.token = FirstValue(body, "token", QuotedText),
            .error = FirstValue(body, "error", QuotedText),
            .clientVersion = FirstValue(body, "clientVersion", QuotedText),
            .buildNumber = eng::parseInt(FirstValue(body, "buildNumber", Digits).value_or("")),
            .forceUpdate = eng::containsCaseless(body, "\"forceUpdate\":true")};
}

} // namespace lumivex
