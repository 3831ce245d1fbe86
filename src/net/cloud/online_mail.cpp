/*
 * Turns a mail or a gift code into a claim and sends it so that it counts once even if the answer
 * gets lost. Both public calls only check their input and fill in a Claim; SendClaim does the
 * rest. It grants the reward while it holds the turn that keeps saves waiting, gives the turn
 * back, and then saves.
 */
#include "net/cloud/online_mail.h"

#include "engine/text.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_grants.h"
#include "net/cloud/cloud_http.h"
#include "net/cloud/json_message.h"
#include "net/cloud/once_only_request.h"
#include "net/cloud/profile_sync.h"
#include "progression/game_systems.h"
#include "progression/rewards/mail_entry.h"

#include <exception>
#include <optional>

namespace lumivex {

// What differs between the two kinds of claim. SendClaim takes it by reference across its waits,
// which works because each caller keeps it in its own frame until SendClaim has finished.
struct OnlineMail::Claim {
    const CloudEndpoint& endpoint;
    std::string body;
    // Empty for a gift code, and an empty optional equals no mail id, so no mail is marked as
    // claimed then.
    std::optional<int> mailId;
    std::string successPrefix;
    const char* refusedText;
    const char* errorPrefix;
};

eng::Task<Outcome> OnlineMail::ClaimOnlineMailAsync(const MailEntry* mail) {
    if (!mail || mail->Claimed) co_return Refused("Thư này đã nhận trước đó.");
    const Claim claim{.endpoint = endpoints::kMailClaim,
                      .body = JsonMessage().Int("mailId", mail->Id).Json(),
                      .mailId = mail->Id,
                      .successPrefix = "Nhận Thư GM thành công",
                      .refusedText = "Không thể nhận thư lúc này.",
                      .errorPrefix = "Lỗi mạng khi nhận thư: "};
    co_return co_await SendClaim(claim);
}

eng::Task<Outcome> OnlineMail::RedeemGiftcodeAsync(std::string_view rawCode) {
    // Spaces around the code and its case do not matter: " ab12 " is sent as "AB12".
    const std::string code = eng::upper(eng::trim(rawCode));
    if (code.empty()) co_return Refused("Vui lòng nhập Mã Quà Tặng (Giftcode)!");
    const Claim claim{.endpoint = endpoints::kGiftcodeRedeem,
                      .body = JsonMessage().Text("code", code).Json(),
                      .successPrefix = "Nhập Giftcode [" + code + "] thành công",
                      .refusedText = "Giftcode không hợp lệ!",
                      .errorPrefix = "Lỗi kết nối máy chủ: "};
    co_return co_await SendClaim(claim);
}

eng::Task<Outcome> OnlineMail::SendClaim(const Claim& claim) {
    if (!_context.State.IsOnlineAuthenticated) co_return Refused(kNotConnectedText);
    const SessionTicket ticket = _context.Ticket();
    try {
        // Declared outside the block because the summary needs the reward after the turn has been
        // given back.
        std::optional<CloudClaimResponseDto> record;
        {
            // The answer holds the turn that SaveProfileToCloudAsync waits for. Without the inner
            // block, the save below would wait for a turn that this very call still holds.
            const OnceOnlyReply answer =
                co_await SendOnceOnlyAsync(_context, _profile, claim.endpoint, claim.body, false);
            if (answer.Reply.code == 0) co_return Refused(kNotConnectedText);
            record = ReadCloudRecord<CloudClaimResponseDto>(answer.Reply.text);
            if (!answer.Reply.ok || !record || !record->ok || !ticket.IsCurrent())
                co_return Refused(ErrorOr(record, claim.refusedText));
            if (LumivexGameSystems* const systems = LumivexGameSystems::Instance()) {
                // A pull may have replaced the list while the request ran.
                for (MailEntry& mail : systems->Mails) {
                    if (mail.IsOnlineServerMail && mail.Id == claim.mailId) mail.Claimed = true;
                }
                const CloudContext::ApplyingScope applying(_context);
                if (record->reward) ApplyClaimedRewardToSystems(*systems, *record->reward);
                // Recorded together with the reward and before the turn ends, so no waiting save
                // can go out with one but not the other.
                _profile.Unsent().Answered(answer.RequestId);
            }
        }
        co_await _profile.SaveProfileToCloudAsync();
        co_return Done(FormatRewardSummary(claim.successPrefix, record->reward));
    } catch (const std::exception& failure) {
        co_return Refused(std::string(claim.errorPrefix) + failure.what());
    }
}

} // namespace lumivex
