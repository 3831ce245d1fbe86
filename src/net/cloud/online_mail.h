#pragma once

#include "engine/task.h"
#include "progression/outcome.h"

#include <string>
#include <string_view>

namespace lumivex {

class CloudContext;
class ProfileSync;
struct MailEntry;

/// Claims mails and redeems gift codes at the service, grants the reward and saves. Messages are ready to
/// show.
class OnlineMail {
public:
    OnlineMail(CloudContext& context, ProfileSync& profile) : _context(context), _profile(profile) {}

    /// `mail` may be null. It is read inside the call only; the mail is found again by its id afterwards.
    eng::Task<Outcome> ClaimOnlineMailAsync(const MailEntry* mail);
    eng::Task<Outcome> RedeemGiftcodeAsync(std::string_view rawCode);

private:
    struct Claim;
    eng::Task<Outcome> SendClaim(const Claim& claim);

    CloudContext& _context;
    ProfileSync& _profile;
};

} // namespace lumivex
