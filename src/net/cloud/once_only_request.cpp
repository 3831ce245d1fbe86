/*
 * Sends a request that must take effect only once, repeating it until an answer comes or the
 * session ends. It waits for its turn with the profile first, and every repeat carries the same
 * request id, by which the service can recognize it.
 */
#include "net/cloud/once_only_request.h"

#include "engine/store.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_http.h"

#include <algorithm>
#include <array>
#include <utility>

namespace lumivex {
namespace {

// Pauses double from 100 to 1600 ms and then stay at 2000. The reported pause must be a value in
// that row, as it is compared for equality; 800 is met once, so the toast appears once.
constexpr int kFirstPauseMs = 100, kLongestPauseMs = 2000;
/// A shorter break passes unnoticed.
constexpr int kReportedPauseMs = 8 * kFirstPauseMs;

/// No answer at all, or that of a gateway which got none. The service may have done what was asked.
bool IsAnswerLost(const WebReply& reply) {
    constexpr int kBadGateway = 502, kGatewayTimeout = 504;
    return !reply.transportError.empty() || reply.code == kBadGateway || reply.code == kGatewayTimeout;
}

// 16 random bytes, written as 32 hex digits.
std::string NewRequestId() {
    std::array<std::uint8_t, 16> bytes{};
    eng::secureRandom(bytes);
    return eng::hex(bytes);
}

} // namespace

eng::Task<OnceOnlyReply> SendOnceOnlyAsync(CloudContext& context, ProfileSync& profile,
                                           const CloudEndpoint& endpoint, std::string body,
                                           bool paysFromWallet) {
    const SessionTicket ticket = context.Ticket();
    OnceOnlyReply answer;
    answer.Turn = co_await profile.TakeTurnAsync();
    const bool needsSave = paysFromWallet || !profile.Unsent().AnsweredRequest().empty();
    // Nothing was sent here; the caller can tell by the empty RequestId.
    if (needsSave && !answer.Turn.ServiceIsUpToDate) co_return answer;
    answer.RequestId = NewRequestId();
    ProfileSync::NoSaves untilAnswered(profile);
    int pauseMs = kFirstPauseMs;
    // If the session ends meanwhile, Reply holds the last lost answer, or its default if nothing
    // was sent.
    while (ticket.IsCurrent() && context.State.IsOnlineAuthenticated) {
        answer.Reply = co_await SendCloudHttpAsync(context.State, endpoint, body, "", kRequestIdHeader,
                                                   answer.RequestId);
        if (!IsAnswerLost(answer.Reply)) break;
        untilAnswered.TakeLong();
        if (pauseMs == kReportedPauseMs) context.Events.ToastRequested.raise(kNotConnectedText);
        co_await eng::delayMs(pauseMs);
        pauseMs = std::min(pauseMs * 2, kLongestPauseMs);
    }
    co_return answer;
}

} // namespace lumivex
