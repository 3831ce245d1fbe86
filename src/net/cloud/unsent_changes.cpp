#include "net/cloud/unsent_changes.h"

#include "engine/record.h"
#include "engine/store.h"
#include "net/cloud/cloud_records.h"
#include "progression/stored_record.h"

#include <algorithm>
#include <utility>

namespace lumivex {

ENG_RECORD(UnsentChanges::Copy, Digest, Gold, Tem)
ENG_RECORD(UnsentChanges::Stored, Unsent, Copies, AnsweredRequest)

namespace {

constexpr std::string_view kKey = "LX_UnsentChanges_v1";
constexpr std::size_t kMaxCopies = 16;

UnsentChanges::Copy CopyOf(const std::string& envelopeJson, int gold, int tem) {
    return {.Digest = eng::sha256(eng::bytesOf(envelopeJson)), .Gold = gold, .Tem = tem};
}

} // namespace

UnsentChanges::Stored& UnsentChanges::Load() {
    if (!_stored) _stored = ReadStoredRecord<Stored>(kKey).value_or(Stored());
    return *_stored;
}

void UnsentChanges::Store() const {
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
    if (std::exchange(Load().Unsent, true)) return;
    Store();
}

UnsentChanges::Save UnsentChanges::Sending(const std::string& envelopeJson, int gold, int tem) {
    std::vector<Copy>& copies = Load().Copies;
    if (copies.size() >= kMaxCopies) copies.erase(copies.begin() + 1);
    copies.push_back(CopyOf(envelopeJson, gold, tem));
    Store();
    return {copies.back().Digest, _changes};
}

void UnsentChanges::Accepted(const Save& save) {
    Stored& stored = Load();
    // Later ones may be on their way.
    const auto accepted = std::find_if(stored.Copies.rbegin(), stored.Copies.rend(),
                                       [&](const Copy& copy) { return copy.Digest == save.Digest; });
    if (accepted != stored.Copies.rend()) stored.Copies.erase(stored.Copies.begin(), accepted.base() - 1);
    stored.Unsent = save.Changes != _changes;
    if (save.Changes >= _changesWhenAnswered) stored.AnsweredRequest.clear();
    Store();
}

void UnsentChanges::TookWallet(int gold, int tem) {
    std::vector<Copy>& copies = Load().Copies;
    if (copies.empty()) return;
    copies.back().Gold = gold;
    copies.back().Tem = tem;
    Store();
}

void UnsentChanges::Answered(const std::string& requestId) {
    Load().AnsweredRequest = requestId;
    Changed();
    _changesWhenAnswered = _changes;
    Store();
}

void UnsentChanges::GoesOnFrom(const CloudProfileDto& profile) {
    Load().Copies = {CopyOf(profile.envelopeJson, profile.gold, profile.tem)};
    Store();
}

std::optional<UnsentChanges::WalletChange> UnsentChanges::SinceCopy(const CloudProfileDto& profile) {
    const Stored& stored = Load();
    if (!stored.Unsent) return std::nullopt;
    const Copy now = CopyOf(profile.envelopeJson, profile.gold, profile.tem);
    const Copy* known = nullptr;
    for (const Copy& copy : stored.Copies) {
        // The same state may have been sent twice, with the wallet changed in between.
        if (copy == now) return WalletChange();
        if (copy.Digest == now.Digest) known = &copy;
    }
    if (!known) return std::nullopt;
    return WalletChange{std::int64_t{now.Gold} - known->Gold, std::int64_t{now.Tem} - known->Tem};
}

} // namespace lumivex
