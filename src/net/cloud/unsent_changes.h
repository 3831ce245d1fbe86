#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

struct CloudProfileDto;
struct CloudProfileSaveRequestDto;

/// Remembers on the device whether it holds changes that the service hasn't got, and on which of the
/// service's copies they were made. After a crash or an outage the next sign-in goes on from them.
class UnsentChanges {
public:
    /// The local state was replaced by this copy.
    void TookCopy(const CloudProfileDto& profile);
    bool Any() { return Load().Unsent; }
    /// Whether the local state is this copy without a change.
    bool IsSameAs(const CloudProfileDto& profile);
    /// Call after every save on the device, so that both are written together.
    void Changed();

    struct Save {
        std::string Digest;
        int Changes = 0;
    };
    /// A save is being sent; pass the result on once it was accepted.
    Save Sending(const std::string& envelopeJson, int gold, int tem);
    void Accepted(const Save& save);

    /// The service has changed the stored wallet, and the local one with it. A negative amount stands for an
    /// unchanged one.
    void TookWallet(int gold, int tem);
    /// The service is asked to take the price of something that was already paid here. Call `Charged` when it
    /// has answered; without an answer, it may have taken the gold or not.
    void Charging(int gold);
    void Charged(int gold);
    /// The reply to this request was applied, but no save has carried its effect yet.
    void Answered(const std::string& requestId);
    /// That request, or empty.
    const std::string& AnsweredRequest() { return Load().AnsweredRequest; }

    struct WalletChange {
        std::int64_t Gold = 0, Tem = 0;
    };
    /// Set if the local state is this copy plus changes that were never sent: what the service has done to
    /// the wallet since. `answerIsSettled` tells that the service has undone or replaced the effect of the
    /// answered request for another device, unless it got a save with that effect.
    std::optional<WalletChange> SinceCopy(const CloudProfileDto& profile, bool answerIsSettled);
    /// The local state has taken over what the service did.
    void GoesOnFrom(const CloudProfileDto& profile);

    // Another account takes over the device
    /// Keeps the owner's state until he signs in here again. Only the accounts that were here last are kept.
    void SetAside(const std::string& owner, const CloudProfileSaveRequestDto& state);
    /// Hands out this account's state and goes on with what was known about it; none if nothing was kept.
    std::optional<CloudProfileSaveRequestDto> TakeBack(std::string_view owner);
    /// As `AnsweredRequest`, for an account that was set aside.
    static std::string AnsweredRequestOf(std::string_view owner);

    struct Copy {
        std::string Digest; ///< of the envelope
        int Gold = 0, Tem = 0;
        int OpenCharge = 0;       ///< the gold that unanswered purchases may have taken from it
        bool HoldsAnswer = false; ///< was sent after the answered request
    };
    struct Stored {
        bool Unsent = false;
        /// The last copy that the service is known to have, then those sent since without a reply.
        std::vector<Copy> Copies;
        std::string AnsweredRequest;
    };

private:
    Stored& Load();
    void Store() const;

    std::optional<Stored> _stored;
    int _changes = 0, _changesWhenAnswered = 0;
};

/// Neither case nor the composition of letters tells accounts apart.
bool IsSameAccount(std::string_view a, std::string_view b);

} // namespace lumivex
