#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace lumivex {

/// What a login reply holds. The text is scanned, not parsed: a value ends at its first double quote, and its
/// escapes stay as they are.
struct LoginReply {
    std::optional<std::string> token;
    std::optional<std::string> error;
    std::optional<std::string> clientVersion;
    std::optional<int> buildNumber;
    bool forceUpdate = false;
};

/// Takes linear time, whatever the text.
LoginReply ScanLoginReply(std::string_view body);

} // namespace lumivex
