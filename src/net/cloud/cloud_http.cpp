/*
 * Turns an endpoint entry and its parameters into one request and sends it. The URL is the current
 * base address, the path and the query, joined as they stand. Endpoints without `withAuth` return
 * the plain send, while the others pass through a wrapper that gives the date of a good reply to
 * the player's clock.
 */
#include "net/cloud/cloud_http.h"

#include "net/cloud/cloud_state.h"
#include "net/net_settings.h"
#include "progression/game_systems.h"
#include "progression/player_clock.h"

#include <utility>

namespace lumivex {
namespace {

eng::Task<WebReply> TakeTimeOf(eng::Task<WebReply> answer) {
    WebReply reply = co_await answer;
    LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    if (reply.ok && systems) systems->Clock().TakeServiceTime(reply.date);
    co_return reply;
}

} // namespace

// Not a coroutine: the URL, body and token are copied before it returns, so a later sign-out does
// not change a request already built.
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
    if (!endpoint.withAuth) return SendWebRequestAsync(std::move(options));
    if (!endpoint.finishOnExit) return TakeTimeOf(SendWebRequestAsync(std::move(options)));

    // Moving the options out makes this lambda good for one call.
    auto send = [options = std::move(options)]() mutable { return SendWebRequestAsync(std::move(options)); };
    return TakeTimeOf(eng::runBackground(send));
}

} // namespace lumivex
