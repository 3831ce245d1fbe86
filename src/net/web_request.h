#pragma once

#include "engine/network.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace lumivex {

using HttpMethod = eng::HttpOptions::Method;

/// The token is not valid, or no longer.
inline constexpr int kHttpUnauthorized = 401;
/// The request is larger than the service accepts.
inline constexpr int kHttpPayloadTooLarge = 413;
/// The service's answer to a client that is too old, and what the player is told then.
inline constexpr int kHttpUpgradeRequired = 426;
inline constexpr const char* kNewVersionText = "Đã có phiên bản mới! Vui lòng cập nhật phiên bản mới nhất.";

struct WebReply {
    bool ok = false; ///< the transfer ended without an error, with a status of 2xx
    int code = 0;    ///< 0 when no reply arrived
    std::string text;
    std::string transportError; ///< empty when the transfer ended without an error
    std::int64_t date = 0;      ///< when it was sent, in Unix milliseconds; 0 if it doesn't say
};

/// "Sun, 06 Nov 1994 08:49:37 GMT" in Unix milliseconds; 0 for any other text.
std::int64_t ReadHttpDate(std::string_view text);

/// A request with the client's identity headers, and with a JSON body unless that is empty.
eng::HttpOptions MakeJsonRequest(HttpMethod method, std::string url, std::string jsonBody, int timeoutSec);
/// Network failures are reported in the reply; nothing is logged.
eng::Task<WebReply> SendWebRequestAsync(eng::HttpOptions options);
eng::Task<WebReply> SendWebJsonAsync(HttpMethod method, std::string url, std::string jsonBody,
                                     int timeoutSec);

} // namespace lumivex
