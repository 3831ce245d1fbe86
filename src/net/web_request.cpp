#include "net/web_request.h"

#include "net/net_settings.h"

#include <cstdint>
#include <utility>

namespace lumivex {
namespace {

/// Several times the largest profile that the service accepts.
constexpr std::int64_t kMaxReplyBytes = std::int64_t{16} << 20;

} // namespace

eng::HttpOptions MakeJsonRequest(HttpMethod method, std::string url, std::string jsonBody, int timeoutSec) {
    eng::HttpOptions options(std::move(url), method);
    if (!jsonBody.empty()) options.headers.emplace_back("Content-Type", "application/json");
    options.headers.emplace_back("X-Client-Version", kClientVersion);
    options.headers.emplace_back("X-Client-Build", std::to_string(kClientBuild));
    options.body = std::move(jsonBody);
    options.timeoutSeconds = static_cast<float>(timeoutSec);
    options.maxBodyBytes = kMaxReplyBytes;
    return options;
}

eng::Task<WebReply> SendWebRequestAsync(eng::HttpOptions options) {
    const eng::HttpRequest request(std::move(options));
    co_await request.finished();
    WebReply reply{request.succeeded(), request.status(), request.body(), request.error()};
    co_return reply;
}

eng::Task<WebReply> SendWebJsonAsync(HttpMethod method, std::string url, std::string jsonBody,
                                     int timeoutSec) {
    return SendWebRequestAsync(MakeJsonRequest(method, std::move(url), std::move(jsonBody), timeoutSec));
}

} // namespace lumivex
