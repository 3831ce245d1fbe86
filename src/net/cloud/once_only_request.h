#pragma once

#include "net/cloud/profile_sync.h"
#include "net/web_request.h"

#include <string>

namespace lumivex {

class CloudContext;
struct CloudEndpoint;

struct OnceOnlyReply {
    /// Keep it until the answer is applied.
    ProfileSync::Turn Turn;
    WebReply Reply;
    std::string RequestId;
};

/// Sends a request that gives or takes something and must do so once, though its answer may get lost: it is
/// repeated under the same id until one arrives or the session ends. Saves wait meanwhile, since the service
/// forgets its answer with the next one. The reply is empty when nothing was sent: the service keeps one
/// answer, so the previous one has to be saved first, and what is paid from the saved wallet needs an up to
/// date one.
eng::Task<OnceOnlyReply> SendOnceOnlyAsync(CloudContext& context, ProfileSync& profile,
                                           const CloudEndpoint& endpoint, std::string body,
                                           bool paysFromWallet);

} // namespace lumivex
