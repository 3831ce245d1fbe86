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
/// forgets its answer with the next one. One that is paid from the saved wallet isn't sent while that is out
/// of date; its reply is empty then.
eng::Task<OnceOnlyReply> SendOnceOnlyAsync(CloudContext& context, ProfileSync& profile,
                                           const CloudEndpoint& endpoint, std::string body,
                                           bool paysFromWallet);

} // namespace lumivex
