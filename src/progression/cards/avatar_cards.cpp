/*
 * Creates, edits, deletes and hands out avatar cards, and keeps three places in step: the player's
 * custom card records, the sets of owned sids and the content store's card list. A draft is cloned
 * and normalised, gets a sid and a price, and is then shared by the record and the list. Profiles
 * remember the worn card by sid and by index in that list, so a change that moves entries has to
 * correct the indices as well. Registration must run before code relies on custom cards being in
 * the list. Events are raised once the data is consistent.
 */
#include "progression/cards/avatar_cards.h"

#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "progression/cards/card_gems.h"
#include "progression/profiles/class_profile.h"
#include "progression/wallet.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr int kBlankSid = 950000;
constexpr int kMaxEmotion = 8;

// Parts without a name are dropped, so the copy can be shorter and positions in it can differ from
// the source.
std::vector<AvatarPartSpec> CloneNamed(const std::vector<AvatarPartSpec>& parts) {
    std::vector<AvatarPartSpec> copies;
    for (const AvatarPartSpec& part : parts) {
        if (part) copies.push_back(ClonePartSpec(part));
    }
    return copies;
}

// Compares the squared length, so the limit corresponds to a length of 0.00001.
bool IsZero(const glm::vec2& scale) { return glm::dot(scale, scale) < 1e-10f; }

auto WithSid(int sid) {
    return [sid](const AvatarCardRef& card) { return card && card->Sid == sid; };
}
auto HoldsSid(int sid) {
    return
        [sid](const CustomCreatedAvatarCardRecord& record) { return record.Card && record.Card->Sid == sid; };
}

// A known sid is replaced in place and a new one goes to the end. Either way the other cards keep
// their index, so worn indices stay valid.
void PutIntoCatalog(LumivexDataManager& content, const AvatarCardRef& card) {
    auto& cards = content.Cards().AvatarCards;
    const auto known = std::ranges::find_if(cards, WithSid(card->Sid));
    if (known == cards.end())
        cards.push_back(card);
    else
        *known = card;
}

/// The sid names the worn card; its index is that of the present list, -1 while the list lacks it. Profiles
/// saved without a sid get it here.
void FindWornCard(CharacterSlotIsolatedProfile& profile, const std::vector<AvatarCardRef>& cards) {
    int& index = profile.EquippedAvatarCardIndex;
    int& sid = profile.EquippedAvatarCardSid;
    if (sid > 0) {
        const auto worn = std::ranges::find_if(cards, WithSid(sid));
        // The sid is kept when the card is missing, so a later call can find the card once it is
        // registered.
        index = worn == cards.end() ? -1 : static_cast<int>(worn - cards.begin());
    } else if (index >= 0 && index < std::ssize(cards) && cards[index]) {
        sid = cards[index]->Sid;
    }
}

} // namespace

AvatarCardRef CreateBlankHumanSkinAvatarCard() {
    // Shared by all drafts of the process; the first one gets 2001.
    static int nextBlankDraftRevision = 2000;
    auto card = std::make_shared<AvatarCardDefinition>();
    card->Sid = kBlankSid;
    card->DisplayKey = "custom_avatar_blank";
    card->DisplayName = "Avatar Mới";
    card->Grade = 4;
    card->Price = kCustomCardPrice;
    card->IsCustomDiyCard = true;
    card->EditRevision = ++nextBlankDraftRevision;
    card->Skin.Name = "onecolor_skin";
    card->Skin.ColorCount = 1;
    card->Skin.C1 = kDefaultSkinColor;
    return card;
}

AvatarPartSpec ClonePartSpec(const AvatarPartSpec& source) {
    if (!source) return {};
    AvatarPartSpec copy = source;
    // A scale of zero counts as not set and becomes 1.
    if (IsZero(copy.LeftScale)) copy.LeftScale = glm::vec2(1);
    if (IsZero(copy.RightScale)) copy.RightScale = glm::vec2(1);
    return copy;
}

AvatarCardRef CloneAvatarCardDefinition(const AvatarCardDefinition* source) {
    if (!source) return CreateBlankHumanSkinAvatarCard();
    // Copies every field first; the lines below then correct those that need it. The source stays
    // unchanged.
    auto card = std::make_shared<AvatarCardDefinition>(*source);
    card->Grade = std::max(2, source->Grade);
    if (source->Price <= 0) card->Price = kCustomCardPrice;
    card->IsCustomDiyCard = source->IsCustomDiyCard || IsCustomCreatedAvatarCard(source->Sid);
    // Runs the seven single parts through the same normalisation. A part field that is added to
    // the definition has to be listed here too, or its zero scales are copied as they are.
    for (AvatarPartSpec AvatarCardDefinition::*part :
         {&AvatarCardDefinition::Skin, &AvatarCardDefinition::Eye, &AvatarCardDefinition::Mouth,
          &AvatarCardDefinition::Nose, &AvatarCardDefinition::Beard, &AvatarCardDefinition::Hair,
          &AvatarCardDefinition::Helmet})
        (*card).*part = ClonePartSpec((*source).*part);
    if (!source->Ear) card->Ear = {};
    card->DressLayers = CloneNamed(source->DressLayers);
    card->TrinketsAboveNeck = CloneNamed(source->TrinketsAboveNeck);
    card->TrinketsUpper = CloneNamed(source->TrinketsUpper);
    card->TrinketsLower = CloneNamed(source->TrinketsLower);
    return card;
}

// Starts at the blank sid, so an empty list gives 950001. Gaps are not filled, but once the
// highest card is deleted its sid is given out again. Deletion therefore has to clear what is
// stored under the sid.
int NextCustomCardSid(const std::vector<CustomCreatedAvatarCardRecord>& cards) {
    int last = kBlankSid;
    for (const CustomCreatedAvatarCardRecord& known : cards) {
        if (known.Card) last = std::max(last, known.Card->Sid);
    }
    return last + 1;
}

void AvatarCards::EnsureCustomAvatarCardsRegistered(LumivexDataManager* content) {
    // Null means the global store; without that one either, nothing is registered.
    if (!content) content = LumivexDataManager::Instance();
    if (!content) return;
    for (const CustomCreatedAvatarCardRecord& record : _player.CustomAvatarCards) {
        if (!record.Card) continue;
        PutIntoCatalog(*content, record.Card);
        _player.OwnedCardSids.add(record.Card->Sid);
    }
    // Comes after the loop above because the search needs the complete list: a worn custom card
    // that isn't in it yet would get index -1.
    for (CharacterSlotIsolatedProfile& profile : *_player._charProfiles)
        FindWornCard(profile, content->Cards().AvatarCards);
}

// The sids come from the player's records, so this has to run while those still belong to the
// account that is leaving. The records themselves stay.
void AvatarCards::UnregisterCustomAvatarCards() {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content) return;
    for (const CustomCreatedAvatarCardRecord& record : _player.CustomAvatarCards) {
        if (record.Card) RemoveFromCatalog(*content, record.Card->Sid);
    }
}

int AvatarCards::GetCustomCardEmotionIndex(int sid) const {
    const auto record = std::ranges::find_if(_player.CustomAvatarCards, HoldsSid(sid));
    return record == _player.CustomAvatarCards.end() ? 0 : std::clamp(record->EmotionIndex, 0, kMaxEmotion);
}

SavedCardOutcome AvatarCards::SaveOrBuyCustomAvatarCard(LumivexDataManager* content,
                                                        const AvatarCardDefinition* draft,
                                                        std::string_view cardName, int emotionIndex,
                                                        bool payWithStars, int editingSid) {
    if (!draft || !content) return {Refused("Dữ liệu thẻ Avatar chưa sẵn sàng!")};
    // Puts the list and the worn indices in order before a card is replaced or added.
    EnsureCustomAvatarCardsRegistered(content);
    auto& records = _player.CustomAvatarCards;
    auto record = std::ranges::find_if(records, HoldsSid(editingSid));
    // Both conditions must hold. A custom sid without a record is not an edit: it leads to a
    // purchase under a new sid.
    const bool editing = IsCustomCreatedAvatarCard(editingSid) && record != records.end();
    int sid = editingSid;
    if (!editing) {
        // The last point at which the save can be refused, so a player who can't pay gets no
        // record.
        if (!TrySpend(payWithStars ? _player.LocalStars : _player.LocalTem, kCustomCardPrice))
            return {Refused(eng::format("Không đủ {0} {1} để tạo Thẻ Avatar!", kCustomCardPrice,
                                        payWithStars ? "Sao" : "Tem"))};
        sid = NextCustomCardSid(records);
        // Adding to the vector can invalidate the iterator found above, so the new one is taken
        // from the insertion.
        record = records.insert(records.end(), CustomCreatedAvatarCardRecord{});
    }

    // A separate copy, so later changes to the draft don't reach the saved card.
    const AvatarCardRef card = CloneAvatarCardDefinition(draft);
    card->Sid = sid;
    card->IsCustomDiyCard = true;
    // A draft with revision 2001 is saved as 2002; negative revisions end at 1.
    card->EditRevision = std::max(1, draft->EditRevision + 1);
    // A blank name is replaced by a numbered one: sid 950003 gives #3.
    card->DisplayName =
        eng::blank(cardName) ? eng::format("Avatar Tự Tạo #{0}", sid - kBlankSid) : eng::trim(cardName);
    card->DisplayKey = eng::format("custom_avatar_{0}", sid);
    // Cloning has already raised the grade to at least 2, so it ends between 2 and 5.
    card->Grade = std::min(5, card->Grade);
    card->Price = kCustomCardPrice;

    record->Card = card;
    record->EmotionIndex = std::clamp(emotionIndex, 0, kMaxEmotion);
    // An owner that is already set stays, even if the card is edited while another class is
    // active.
    if (record->OwnerOccupation <= Occupation::None) record->OwnerOccupation = _player._activeProfileOcc;
    record->CreatedIso = eng::isoUtcNow();
    PutIntoCatalog(*content, card);
    _player.OwnedCardSids.add(sid);
    _changes.CardsChanged.raise();
    _changes.NotifyChanged();

    if (editing) return {Done(eng::format("Đã lưu cập nhật Thẻ Avatar [{0}]!", card->DisplayName)), card};
    return {Done(eng::format("Đã tạo thành công Thẻ Avatar [{0}] (-{1} {2})!", card->DisplayName,
                             kCustomCardPrice, payWithStars ? "Sao" : "Tem")),
            card};
}

void AvatarCards::RemoveFromCatalog(LumivexDataManager& content, int cardSid) {
    auto& cards = content.Cards().AvatarCards;
    // Goes backwards so that erasing doesn't shift entries still to be visited, and goes on after
    // a match, which also removes duplicates.
    for (int index = static_cast<int>(cards.size()) - 1; index >= 0; --index) {
        if (!WithSid(cardSid)(cards[index])) continue;
        cards.erase(cards.begin() + index);
        // Equipped cards are identified by index.
        for (CharacterSlotIsolatedProfile& profile : *_player._charProfiles) {
            // With index 5 removed, a profile wearing 5 loses its card, one wearing 7 moves to 6,
            // and one wearing 3 stays.
            if (profile.EquippedAvatarCardIndex == index)
                profile.EquippedAvatarCardIndex = -1, profile.EquippedAvatarCardSid = 0;
            else if (profile.EquippedAvatarCardIndex > index)
                --profile.EquippedAvatarCardIndex;
        }
        // Raised when list and profiles already agree. Listeners that hold an index of their own
        // have to shift it in the same way.
        _changes.CardRemovedAtIndex.raise(index);
    }
}

void AvatarCards::TakeOutGems(int cardSid) {
    // Extracting takes the entry out of the map at once, so the gems can't be returned twice.
    if (const auto sockets = _player.CardEmbeddedGems.extract(cardSid)) {
        for (const int socket : sockets.mapped()) {
            if (socket == 0) continue;
            const Gem gem = GemIn(socket);
            Earn(_player.OwnedGems[gem.Color][gem.Level - 1], 1);
        }
    }
    // A later card with the same sid then starts with the default sockets.
    _player.CardUnlockedSocketMasks.erase(cardSid);
}

Outcome AvatarCards::TryDeleteAvatarCard(LumivexDataManager* content, int cardSid) {
    if (cardSid <= 0 || !_player.OwnedCardSids.contains(cardSid))
        return Refused("Thẻ Avatar này chưa sở hữu nên không thể xóa!");
    const bool custom = IsCustomCreatedAvatarCard(cardSid);
    // The last owned card can't be deleted unless it is custom.
    if (!custom && _player.OwnedCardSids.size() <= 1)
        return Refused("Phải giữ lại ít nhất 1 Thẻ Avatar trong túi!");
    _player.OwnedCardSids.erase(cardSid);
    if (custom) {
        std::erase_if(_player.CustomAvatarCards, HoldsSid(cardSid));
        // A custom card ceases to exist, so it leaves the lists of every class. A built-in card is
        // just taken from the active set above.
        for (CharacterSlotIsolatedProfile& profile : *_player._charProfiles)
            std::erase(profile.OwnedCardSids, cardSid);
        TakeOutGems(cardSid);
        if (content) RemoveFromCatalog(*content, cardSid);
    }
    _changes.CardsChanged.raise();
    _changes.NotifyChanged();
    return Done("Đã xóa Thẻ Avatar khỏi danh sách sở hữu!");
}

void AvatarCards::UnlockAvatarCardForOccupation(int cardSid, Occupation targetOcc) {
    if (cardSid <= 0) return;
    for (const Occupation occ : kOccupations) {
        // None and lower values let every class through; a value beyond the known classes is
        // clamped to one of them.
        if (targetOcc > Occupation::None && occ != ClampOccupation(targetOcc)) continue;
        std::vector<int>& owned = _player._charProfiles[occ].OwnedCardSids;
        if (std::ranges::find(owned, cardSid) == owned.end()) owned.push_back(cardSid);
        // The active class has a second, live set of sids that must match its profile.
        if (occ == _player._activeProfileOcc) _player.OwnedCardSids.add(cardSid);
    }
}

} // namespace lumivex
