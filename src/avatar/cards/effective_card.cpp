/*
 * Builds one complete card from the class's card and the player's own choices. The catalogue card
 * is cloned first, and then face, head, clothing and trinkets are written into the clone in turn.
 * Each step reads what the card held before replacing it, so card placements and hair can serve as
 * a base for the player's parts. The dye reaches beard, head wear, clothing and trinkets, but not
 * the face parts or ears.
 */
#include "avatar/cards/effective_card.h"

#include "avatar/cards/custom_appearance.h"
#include "content/data_manager.h"
#include "progression/cards/avatar_cards.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr std::string_view kMovable = "custom/";

bool IsMovable(const AvatarPartSpec& trinket) { return eng::startsWithCaseless(trinket.Name, kMovable); }

/// Combines the revisions of the card and the custom appearance; wraps rather than overflows.
int AddRevisions(int card, int own) {
    // The extra one changes the revision even when the profile's own is zero: 3 and 0 give 4, 3
    // and 4 give 8. Unsigned arithmetic is used because signed overflow is undefined.
    return static_cast<int>(static_cast<std::uint32_t>(card) + static_cast<std::uint32_t>(own) + 1);
}

// Eye, mouth and nose take name and colours from the player but start from the card's placement,
// or a default if the card has none. The old part must therefore be read before it is overwritten.
void MergeFace(AvatarCardDefinition& card, const CustomAvatarDiyProfile& diy) {
    if (const auto* skin = ChosenPart(&diy, AvatarPart::Skin)) card.Skin = MakeSpecFromDiy(*skin);
    if (const auto* chosen = ChosenPart(&diy, AvatarPart::Eye)) {
        AvatarPartSpec eye = MakeSpecFromDiy(*chosen);
        PlaceEye(eye, card.Eye ? card.Eye : DefaultEyePlacement(), diy);
        card.Eye = std::move(eye);
    }
    if (const auto* chosen = ChosenPart(&diy, AvatarPart::Mouth)) {
        AvatarPartSpec mouth = MakeSpecFromDiy(*chosen);
        PlaceMouth(mouth, card.Mouth ? card.Mouth : DefaultMouthPlacement(), diy);
        card.Mouth = std::move(mouth);
    }
    if (const auto* chosen = ChosenPart(&diy, AvatarPart::Nose)) {
        // The default is built even when the card has a nose, because its scale depends on the
        // chosen token and may still be needed below.
        AvatarPartSpec nose = MakeSpecFromDiy(*chosen), base = DefaultNosePlacement(chosen->Token);
        if (card.Nose) {
            const glm::vec2 usual = base.LeftScale;
            base = card.Nose;
            // Some cards carry a nose without a size.
            if (base.LeftScale.x <= 0.2f) base.LeftScale = usual;
        }
        PlaceNose(nose, base, diy);
        card.Nose = std::move(nose);
    }
    if (const auto* chosen = ChosenPart(&diy, AvatarPart::Ear)) {
        // Fields are set one by one so that the ear keeps the card's placement, which a fresh spec
        // would reset.
        card.Ear.Name = chosen->Token;
        card.Ear.ColorCount = std::max(1, chosen->ColorCount);
        card.Ear.C1 = chosen->C1;
        card.Ear.C2 = chosen->C2;
        card.Ear.C3 = chosen->C3;
    } else if (const auto skin = diy.OwnSkinColor()) {
        // Without an own ear, the card's ear follows the player's skin colour so that the two
        // match.
        card.Ear.ColorCount = 1;
        card.Ear.C1 = *skin;
    }
}

/// The chosen trinkets of one kind replace those that `replaced` names.
template <class Replaced>
void MergeTrinkets(std::vector<AvatarPartSpec>& trinkets, const CustomAvatarDiyProfile& diy, AvatarPart part,
                   const std::optional<eng::Color>& dye, Replaced replaced) {
    const DiyPartChannelConfig* const chosen = ChosenPart(&diy, part);
    if (!chosen) return;
    // Entries without a name are left in the list.
    std::erase_if(trinkets, [&](const AvatarPartSpec& trinket) { return trinket && replaced(trinket); });
    for (std::string& token : SplitPartTokens(chosen->Token)) {
        AvatarPartSpec trinket = MakeSpecFromDiy(*chosen, dye);
        if (part == AvatarPart::MovableTrinket) {
            // The prefix is stripped and put back so that it appears exactly once and in lower
            // case: "star" and "Custom/star" both become "custom/star". A bare "custom/" names
            // nothing and is skipped.
            if (eng::startsWithCaseless(token, kMovable)) token.erase(0, kMovable.size());
            if (token.empty()) continue;
            token.insert(0, kMovable);
        }
        trinket.Name = std::move(token);
        trinkets.push_back(std::move(trinket));
    }
}

} // namespace

AvatarCardRef BuildEffectiveCardDefinition(Occupation occupation, int gender, int formIdx,
                                           int selectedCardIndex, const CustomAvatarDiyProfile* diy,
                                           const std::optional<eng::Color>& customDye) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    const AvatarCardRef worn =
        content ? content->Cards().GetDefaultCardForOccupation(occupation, selectedCardIndex, gender, formIdx)
                : nullptr;
    // Working on a clone keeps the catalogue's card unchanged for its other users. The clone is
    // dereferenced on the next line, so it must exist even when there was no card to copy.
    AvatarCardRef merged = CloneAvatarCardDefinition(worn.get());
    if (IsMadeByPlayer(*merged) || !diy || !diy->HasAnyOverride()) return merged;

    AvatarCardDefinition& card = *merged;
    card.EditRevision = AddRevisions(card.EditRevision, diy->Revision);
    MergeFace(card, *diy);
    if (const auto* chosen = ChosenPart(diy, AvatarPart::Beard))
        card.Beard = MakeSpecFromDiy(*chosen, customDye);
    // Resolved in full before either field is written, since the result can depend on both the
    // card's hair and its helmet.
    HeadWear head = ResolveHeadWear(card, diy, customDye);
    card.Hair = std::move(head.Hair);
    card.Helmet = std::move(head.Helmet);
    ReplaceDressLayers(card.DressLayers, *diy, customDye);
    // New layers were appended at the end, so they have to be sorted in. Stability keeps a
    // remaining card layer beneath a new one of equal order.
    std::ranges::stable_sort(card.DressLayers, {}, &AvatarPartSpec::Order);

    const auto all = [](const AvatarPartSpec&) { return true; };
    // Both kinds share this list, and the prefix tells them apart. The second call removes only
    // unprefixed trinkets, so the movable ones just added stay.
    MergeTrinkets(card.TrinketsAboveNeck, *diy, AvatarPart::MovableTrinket, customDye, IsMovable);
    MergeTrinkets(card.TrinketsAboveNeck, *diy, AvatarPart::AboveNeckTrinket, customDye,
                  std::not_fn(IsMovable));
    MergeTrinkets(card.TrinketsUpper, *diy, AvatarPart::UpperTrinket, customDye, all);
    MergeTrinkets(card.TrinketsLower, *diy, AvatarPart::LowerTrinket, customDye, all);
    return merged;
}

} // namespace lumivex
