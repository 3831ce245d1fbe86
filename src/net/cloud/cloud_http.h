#pragma once

#include "net/web_request.h"

#include <string>
#include <string_view>

namespace lumivex {

struct CloudState;

/// One call of the cloud service's HTTP API.
struct CloudEndpoint {
    HttpMethod method;
    std::string_view path;
    bool withAuth;
    int timeoutSec;
    /// The program waits briefly for this call when it ends.
    bool finishOnExit = false;
};

namespace endpoints {
inline constexpr CloudEndpoint kBootstrap{HttpMethod::Get, "/api/online/bootstrap", true, 12};
inline constexpr CloudEndpoint kProfileSave{HttpMethod::Post, "/api/online/profile/save", true, 10, true};
inline constexpr CloudEndpoint kProfilePull{HttpMethod::Get, "/api/online/profile/pull", true, 9};
inline constexpr CloudEndpoint kShop{HttpMethod::Get, "/api/online/shop", false, 8};
inline constexpr CloudEndpoint kMailClaim{HttpMethod::Post, "/api/online/mails/claim", true, 9};
inline constexpr CloudEndpoint kGiftcodeRedeem{HttpMethod::Post, "/api/online/giftcode/redeem", true, 9};
inline constexpr CloudEndpoint kAuctionList{HttpMethod::Get, "/api/online/auction/list", true, 8};
inline constexpr CloudEndpoint kAuctionCreate{HttpMethod::Post, "/api/online/auction/create", true, 9};
inline constexpr CloudEndpoint kAuctionBid{HttpMethod::Post, "/api/online/auction/bid", true, 9};
inline constexpr CloudEndpoint kAuctionBuyout{HttpMethod::Post, "/api/online/auction/buyout", true, 9};
inline constexpr CloudEndpoint kAuctionCancel{HttpMethod::Post, "/api/online/auction/cancel", true, 9};
inline constexpr CloudEndpoint kChestsBuy{HttpMethod::Post, "/api/online/chests/buy", true, 8};
inline constexpr CloudEndpoint kLeaderboard{HttpMethod::Get, "/api/online/leaderboard", true, 9};
inline constexpr CloudEndpoint kRoomsCreate{HttpMethod::Post, "/api/online/rooms/create", true, 9};
inline constexpr CloudEndpoint kRoomsMatchmake{HttpMethod::Post, "/api/online/rooms/matchmake", true, 9};
inline constexpr CloudEndpoint kPing{HttpMethod::Get, "/api/online/ping", false, 5};
inline constexpr CloudEndpoint kPingProbe{HttpMethod::Get, kPing.path, false, 4};
inline constexpr CloudEndpoint kEdgeRtt{HttpMethod::Head, "/api/online/edge-rtt", false, 3};
} // namespace endpoints

/// Names a request that must take effect once, however often it is sent.
inline constexpr std::string_view kRequestIdHeader = "X-Request-Id";
/// In a bootstrap: the request whose answer this device has applied, but not saved to the service.
inline constexpr std::string_view kAnsweredRequestHeader = "X-Answered-Request";

/// Reads the token inside the call. Nothing is retried or logged. A header without a value is left out. An
/// answer to the signed-in player also sets his clock.
eng::Task<WebReply> SendCloudHttpAsync(const CloudState& state, const CloudEndpoint& endpoint,
                                       std::string_view jsonBody = "", std::string_view query = "",
                                       std::string_view headerName = "", std::string_view headerValue = "");

} // namespace lumivex
