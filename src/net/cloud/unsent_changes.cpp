/*
 * Keeps on the device which of the service's copies the local state builds on, each by the digest
 * of its envelope and its wallet. `Sending` appends a copy, `Accepted` drops those before the
 * accepted one, and `SinceCopy` finds a fetched profile among them. `Load` reads the current
 * record once, and `Store` writes it whole. The change counters live in memory only, so a `Save`
 * can be compared only within one run. Records of other accounts lie under a second key until
 * `TakeBack` makes one current.
 */
#include "net/cloud/unsent_changes.h"

#include "engine/record.h"
#include "engine/store.h"
#include "engine/text.h"
#include "net/cloud/cloud_records.h"
#include "progression/stored_record.h"

#include <algorithm>
#include <utility>

namespace lumivex {

ENG_RECORD(UnsentChanges::Copy, Digest, Gold, Tem, OpenCharge, HoldsAnswer)
ENG_RECORD(UnsentChanges::Stored, Unsent, Copies, AnsweredRequest)

namespace {

struct AccountSetAside {
    std::string Owner;
    UnsentChanges::Stored Changes;
    CloudProfileSaveRequestDto State;
};
ENG_RECORD(AccountSetAside, Owner, Changes, State)

struct AccountsSetAside {
    std::vector<AccountSetAside> Accounts; ///< oldest first
};
ENG_RECORD(AccountsSetAside, Accounts)

constexpr std::string_view kKey = "LX_UnsentChanges_v1";
constexpr std::string_view kSetAsideKey = "LX_UnsentChangesOfOthers_v1";
// Counts the front copy too, which leaves room for 15 later ones.
constexpr std::size_t kMaxCopies = 16;
/// As many as the login screen remembers.
constexpr std::size_t kMaxSetAside = 10;

AccountsSetAside LoadSetAside() {
    return ReadStoredRecord<AccountsSetAside>(kSetAsideKey).value_or(AccountsSetAside());
}

void StoreSetAside(const AccountsSetAside& others) {
    eng::Preferences& store = eng::preferences();
    // Without the key, `LoadSetAside` gives the same empty list.
    if (others.Accounts.empty())
        store.erase(kSetAsideKey);
    else
        store.setText(kSetAsideKey, eng::toJson(others));
    store.flush();
}

// The result points into `others`, so it ends with that list and with any change to its length.
auto FindOwner(AccountsSetAside& others, std::string_view owner) {
    return std::ranges::find_if(
        others.Accounts, [&](const AccountSetAside& account) { return IsSameAccount(account.Owner, owner); });
}

// The digest covers the exact bytes: the same JSON with other spacing counts as another copy. The
// open charge starts at 0 and `HoldsAnswer` at false.
UnsentChanges::Copy CopyOf(const std::string& envelopeJson, int gold, int tem) {
    return {.Digest = eng::sha256(eng::bytesOf(envelopeJson)), .Gold = gold, .Tem = tem};
}

} // namespace

bool IsSameAccount(std::string_view a, std::string_view b) {
    return eng::equalCaseless(eng::composed(a), eng::composed(b));
}

UnsentChanges::Stored& UnsentChanges::Load() {
    if (!_stored) _stored = ReadStoredRecord<Stored>(kKey).value_or(Stored());
    return *_stored;
}

void UnsentChanges::Store() const {
    // `_stored` must be set by now, through `Load` or by assignment.
    eng::preferences().setText(kKey, eng::toJson(*_stored));
    eng::preferences().flush();
}

void UnsentChanges::TookCopy(const CloudProfileDto& profile) {
    _stored =
        Stored{.Copies = {CopyOf(profile.envelopeJson, profile.gold, profile.tem)}, .AnsweredRequest = {}};
    Store();
}

void UnsentChanges::Changed() {
    ++_changes;
    // Only the first change since the last accepted save is written; later ones would store the
    // same record again.
    if (std::exchange(Load().Unsent, true)) return;
    Store();
}

bool UnsentChanges::IsSameAs(const CloudProfileDto& profile) {
    const Stored& stored = Load();
    return !stored.Unsent && !stored.Copies.empty() &&
           stored.Copies.back().Digest == CopyOf(profile.envelopeJson, 0, 0).Digest;
}

UnsentChanges::Save UnsentChanges::Sending(const std::string& envelopeJson, int gold, int tem) {
    std::vector<Copy>& copies = Load().Copies;
    // Drops the second copy, not the front one, which is the last that the service is known to
    // have.
    if (copies.size() >= kMaxCopies) copies.erase(copies.begin() + 1);
    // This save may overtake a purchase.
    const int openCharge = copies.empty() ? 0 : copies.back().OpenCharge;
    copies.push_back(CopyOf(envelopeJson, gold, tem));
    copies.back().OpenCharge = openCharge;
    copies.back().HoldsAnswer = !AnsweredRequest().empty();
    Store();
    return {copies.back().Digest, _changes};
}

void UnsentChanges::Accepted(const Save& save) {
    Stored& stored = Load();
    // Later ones may be on their way.
    const auto accepted = std::find_if(stored.Copies.rbegin(), stored.Copies.rend(),
                                       [&](const Copy& copy) { return copy.Digest == save.Digest; });
    // With copies A, B, C and B accepted, B and C remain: `base() - 1` is the forward iterator to
    // B itself. An unknown digest removes nothing.
    if (accepted != stored.Copies.rend()) stored.Copies.erase(stored.Copies.begin(), accepted.base() - 1);
    // A save sent at change 5 and accepted at change 6 leaves the record unsent.
    stored.Unsent = save.Changes != _changes;
    // If the reply was applied as change 7, a save from change 7 on carries its effect, and one
    // from change 6 doesn't.
    if (save.Changes >= _changesWhenAnswered) stored.AnsweredRequest.clear();
    Store();
}

void UnsentChanges::TookWallet(int gold, int tem) {
    std::vector<Copy>& copies = Load().Copies;
    if (copies.empty()) return;
    if (gold >= 0) copies.back().Gold = gold;
    if (tem >= 0) copies.back().Tem = tem;
    Store();
}

void UnsentChanges::Charging(int gold) {
    // Any of these copies may be the one that the service still holds, so each gets the charge.
    for (Copy& copy : Load().Copies) copy.OpenCharge += gold;
    Store();
}

void UnsentChanges::Charged(int gold) {
    // A copy that replaced the list after `Charging` has no open charge, so the difference could
    // fall below 0.
    for (Copy& copy : Load().Copies) copy.OpenCharge = std::max(copy.OpenCharge - gold, 0);
    Store();
}

void UnsentChanges::Answered(const std::string& requestId) {
    Load().AnsweredRequest = requestId;
    Changed();
    _changesWhenAnswered = _changes;
    // `Changed` writes nothing if the record was already unsent, so the request needs this write.
    Store();
}

void UnsentChanges::GoesOnFrom(const CloudProfileDto& profile) {
    Stored& stored = Load();
    const Copy now = CopyOf(profile.envelopeJson, profile.gold, profile.tem);
    // The service holds a save that was sent after the answer, so the request is settled. This
    // must be checked before the copies are replaced.
    if (std::ranges::any_of(stored.Copies,
                            [&](const Copy& copy) { return copy.HoldsAnswer && copy.Digest == now.Digest; }))
        stored.AnsweredRequest.clear();
    stored.Copies = {now};
    Store();
}

std::optional<UnsentChanges::WalletChange> UnsentChanges::SinceCopy(const CloudProfileDto& profile,
                                                                    bool answerIsSettled) {
    const Stored& stored = Load();
    if (!stored.Unsent) return std::nullopt;
    const bool needsAnswer = answerIsSettled && !stored.AnsweredRequest.empty();
    const Copy now = CopyOf(profile.envelopeJson, profile.gold, profile.tem);
    std::optional<WalletChange> change;
    // A later match replaces an earlier one, until one shows no difference.
    for (const Copy& copy : stored.Copies) {
        if (copy.Digest != now.Digest || (needsAnswer && !copy.HoldsAnswer)) continue;
        change = {std::int64_t{now.Gold} - copy.Gold, std::int64_t{now.Tem} - copy.Tem};
        // An open charge explains a loss but never makes a gain: with 30 open, a fall from 100 to
        // 60 counts as -10, and one to 90 as 0.
        if (change->Gold < 0) change->Gold = std::min<std::int64_t>(change->Gold + copy.OpenCharge, 0);
        // The same state may have been sent twice, with the wallet changed in between.
        if (change->Gold == 0 && change->Tem == 0) break;
    }
    return change;
}

void UnsentChanges::SetAside(const std::string& owner, const CloudProfileSaveRequestDto& state) {
    AccountsSetAside others = LoadSetAside();
    if (const auto known = FindOwner(others, owner); known != others.Accounts.end())
        others.Accounts.erase(known);
    // The owner's former entry is already gone, so signing out again pushes nobody else out.
    if (others.Accounts.size() >= kMaxSetAside) others.Accounts.erase(others.Accounts.begin());
    others.Accounts.push_back({.Owner = owner, .Changes = Load(), .State = state});
    StoreSetAside(others);
}

std::optional<CloudProfileSaveRequestDto> UnsentChanges::TakeBack(std::string_view owner) {
    AccountsSetAside others = LoadSetAside();
    const auto known = FindOwner(others, owner);
    if (known == others.Accounts.end()) return std::nullopt;
    _stored = std::move(known->Changes);
    // Both parts are moved out before the erase, which shifts later entries into this place.
    CloudProfileSaveRequestDto state = std::move(known->State);
    others.Accounts.erase(known);
    StoreSetAside(others);
    Store();
    return state;
}

std::string UnsentChanges::AnsweredRequestOf(std::string_view owner) {
    AccountsSetAside others = LoadSetAside();
    const auto known = FindOwner(others, owner);
    return known == others.Accounts.end() ? std::string() : known->Changes.AnsweredRequest;
}

} // namespace lumivex
