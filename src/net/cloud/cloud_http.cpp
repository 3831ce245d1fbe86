#include "net/cloud/cloud_http.h"

#include "net/cloud/cloud_state.h"
#include "net/net_settings.h"

#include <utility>

namespace lumivex {

eng::Task<WebReply> SendCloudHttpAsync(const CloudState& state, const CloudEndpoint& endpoint,
                                       std::string_view jsonBody, std::string_view query,
                                       std::string_view headerName, std::string_view headerValue) {
    std::string url = CurrentNetSettings().HttpBaseUrl;
    url.append(endpoint.path).append(query);
    eng::HttpOptions options =
        MakeJsonRequest(endpoint.method, std::move(url), std::string(jsonBody), endpoint.timeoutSec);
    if (endpoint.withAuth && !state.AuthToken.empty())
        options.headers.emplace_back("Authorization", "Bearer " + state.AuthToken);
    if (!headerValue.empty()) options.headers.emplace_back(headerName, headerValue);
    if (!endpoint.finishOnExit) return SendWebRequestAsync(std::move(options));

    auto send = [options = std::move(options)]() mutable { return SendWebRequestAsync(std::move(options)); };
    return eng::runBackground(send);
}

} // namespace lumivex
