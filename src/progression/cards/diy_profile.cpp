/*
 * Edits a custom appearance, kept as a map from part type to a token and three colours, and reads
 * the matching parts from a card. When a token changes, KeepsColors decides whether the colours
 * stay; otherwise they come from the content store's template or, failing that, from a table by
 * part type. The ears follow the skin through ColorEarsLikeSkin. SetPart,
 * ToggleMultiAccessoryToken, SetChannelColor and ClearAll raise Revision on every call, even if
 * the result is the same as before.
 */
#include "progression/cards/diy_profile.h"

#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "engine/text.h"

#include <algorithm>
#include <cmath>

namespace lumivex {
namespace {

// The same grey as the default colours of DiyPartChannelConfig. OwnSkinColor takes it to mean that
// the skin has no single colour, so the two values must stay equal.
constexpr eng::Color kGrey{0.5f, 0.5f, 0.5f};

constexpr int Type(AvatarPart part) { return static_cast<int>(part); }

// Tokens with this prefix differ in shape or name only as far as colours go: going from one to
// another keeps the chosen skin colour.
bool IsPlainSkin(std::string_view token) { return eng::startsWithCaseless(token, "onecolor"); }

struct Colors {
    int Count;
    eng::Color C1, C2, C3;
};
// The fallback when no template is found. Channels beyond Count are filled with grey, and types
// not named here get three grey channels.
Colors ColorsByType(int partType) {
    switch (static_cast<AvatarPart>(partType)) {
    case AvatarPart::Skin:
    case AvatarPart::Ear:
        return {1, kDefaultSkinColor, kGrey, kGrey};
    case AvatarPart::Eye:
        return {3, {0.05f, 0.05f, 0.07f}, {0.20f, 0.13f, 0.09f}, {0.06f, 0.48f, 0.74f}};
    case AvatarPart::Mouth:
        return {2, {0.14f, 0.06f, 0.06f}, {0.82f, 0.28f, 0.30f}, kGrey};
    case AvatarPart::Nose:
        return {1, {0.36f, 0.21f, 0.16f}, kGrey, kGrey};
    case AvatarPart::Beard:
    case AvatarPart::Hair:
        return {3, {0.22f, 0.15f, 0.11f}, {0.38f, 0.26f, 0.18f}, {0.88f, 0.70f, 0.24f}};
    default:
        return {3, kGrey, kGrey, kGrey};
    }
}

/// The card's first dress layer of that kind, without its folder.
AvatarPartSpec DressLayer(const AvatarCardDefinition& card, std::string_view folder, int partType) {
    for (const AvatarPartSpec& layer : card.DressLayers) {
        if (!eng::startsWithCaseless(layer.Name, folder)) continue;
        // Underwear and outerwear share one folder and differ by the sign of Order. A layer
        // "outerwear/coat" with Order 2 is passed over for underwear and returned as "coat" for
        // outerwear.
        if (partType == Type(AvatarPart::Underwear) && layer.Order >= 0) continue;
        if (partType == Type(AvatarPart::Outerwear) && layer.Order < 0) continue;
        AvatarPartSpec part = layer;
        part.Name.erase(0, folder.size());
        return part;
    }
    return {};
}

AvatarPartSpec EarPart(const AvatarEarSpec& ear) {
    return {.Name = ear.Name, .ColorCount = ear.ColorCount, .C1 = ear.C1, .C2 = ear.C2, .C3 = ear.C3};
}

// Compares the squared length, which saves a root: 1e-10 stands for a shift of 0.00001.
bool IsMoved(const glm::vec2& offset) { return glm::dot(offset, offset) >= 1e-10f; }
// A scale of 1.005 still counts as unchanged, one of 1.02 does not.
bool IsScaled(float scale) { return std::abs(scale - 1) > 0.01f; }

} // namespace

AvatarPartSpec PartOfCard(const AvatarCardDefinition& card, int partType) {
    switch (static_cast<AvatarPart>(partType)) {
    case AvatarPart::Skin:
        return card.Skin;
    case AvatarPart::Eye:
        return card.Eye;
    case AvatarPart::Mouth:
        return card.Mouth;
    case AvatarPart::Nose:
        return card.Nose;
    case AvatarPart::Ear:
        return EarPart(card.Ear);
    case AvatarPart::Beard:
        return card.Beard;
    case AvatarPart::Hair:
        return card.Hair;
    case AvatarPart::Helmet:
        return card.Helmet;
    case AvatarPart::Underwear:
    case AvatarPart::Outerwear:
        return DressLayer(card, "outerwear/", partType);
    case AvatarPart::Trousers:
        return DressLayer(card, "trousers/", partType);
    case AvatarPart::Glove:
        return DressLayer(card, "glove/", partType);
    case AvatarPart::Shoes:
        return DressLayer(card, "shoes/", partType);
    case AvatarPart::Decal:
        return DressLayer(card, "decal/", partType);
    default:
        return {};
    }
}

bool KeepsColors(std::string_view oldToken, std::string_view newToken) {
    return eng::equalCaseless(oldToken, newToken) || (IsPlainSkin(oldToken) && IsPlainSkin(newToken));
}

std::string CustomAvatarDiyProfile::GetToken(int partType) const {
    const auto part = Parts.find(partType);
    return part == Parts.end() ? "" : part->second.Token;
}

// A skin entry without a token does not count, since the card's own skin shows then.
std::optional<eng::Color> CustomAvatarDiyProfile::OwnSkinColor() const {
    const auto skin = Parts.find(Type(AvatarPart::Skin));
    if (skin == Parts.end() || skin->second.Token.empty() || skin->second.C1 == kGrey) return {};
    return skin->second.C1;
}

// Recolours only ears that are already chosen and never adds an entry. Without an own skin colour
// the ears keep theirs.
void CustomAvatarDiyProfile::ColorEarsLikeSkin() {
    const auto ear = Parts.find(Type(AvatarPart::Ear));
    if (ear != Parts.end()) ear->second.C1 = OwnSkinColor().value_or(ear->second.C1);
}

void CustomAvatarDiyProfile::ApplyAuthenticDefaultPartColors(int partType, DiyPartChannelConfig& part,
                                                             std::string_view explicitToken) {
    const std::string_view tokens = explicitToken.empty() ? std::string_view(part.Token) : explicitToken;
    // Of several tokens the last one decides, which is the newest: for "a|b" the template of b is
    // looked up.
    const std::vector<std::string> pieces = eng::split(tokens, '|', true);
    int earType = 0;
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (content && !pieces.empty() &&
        content->Cards().TryGetPcAvatarPartTemplate(partType, pieces.back(), part.ColorCount, part.C1,
                                                    part.C2, part.C3, earType)) {
        part.ColorCount = std::max(1, part.ColorCount);
        return;
    }
    // Reached without a content store, a token or a template. All four values are overwritten, so
    // nothing that the failed lookup may have written remains.
    const Colors colors = ColorsByType(partType);
    part.ColorCount = colors.Count;
    part.C1 = colors.C1;
    part.C2 = colors.C2;
    part.C3 = colors.C3;
}

void CustomAvatarDiyProfile::SetPart(int partType, std::string_view token,
                                     const std::optional<eng::Color>& c1, const std::optional<eng::Color>& c2,
                                     const std::optional<eng::Color>& c3) {
    ++Revision;
    if (token.empty()) {
        Parts.erase(partType);
        return;
    }
    DiyPartChannelConfig& part = GetOrCreate(partType);
    // The old token is taken out before the comparison. For a part that was just created it is
    // empty, so a new part gets its default colours.
    const std::string previous = std::exchange(part.Token, std::string(token));
    if (!KeepsColors(previous, token)) {
        ApplyAuthenticDefaultPartColors(partType, part);
        // Done for both types because either may be chosen first: new ears take the colour of the
        // present skin, and a new skin passes its default colour to the present ears.
        if (partType == Type(AvatarPart::Skin) || partType == Type(AvatarPart::Ear)) ColorEarsLikeSkin();
    }
    // Given colours come last, or the defaults above would overwrite them.
    if (c1) part.C1 = *c1;
    if (c2) part.C2 = *c2;
    if (c3) part.C3 = *c3;
}

// With a limit of 2, adding c to "a|b" drops a and gives "b|c"; toggling b after that leaves "c"
// and returns false. Tokens are compared without regard to case.
bool CustomAvatarDiyProfile::ToggleMultiAccessoryToken(int partType, std::string_view rawToken,
                                                       int maxLayered) {
    ++Revision;
    const std::string token = eng::trim(rawToken);
    if (token.empty()) {
        Parts.erase(partType);
        return false;
    }
    DiyPartChannelConfig& part = GetOrCreate(partType);
    std::vector<std::string> tokens = eng::split(part.Token, '|', true);
    for (std::string& each : tokens) each = eng::trim(each);
    const auto worn =
        std::ranges::find_if(tokens, [&](const auto& each) { return eng::equalCaseless(each, token); });
    const bool added = worn == tokens.end();
    if (added) {
        // The check for an empty list matters when the limit is 0 or less: there is nothing to
        // erase then, and the token is still added.
        if (!tokens.empty() && static_cast<int>(tokens.size()) >= maxLayered) tokens.erase(tokens.begin());
        tokens.push_back(token);
    } else {
        tokens.erase(worn);
    }
    if (tokens.empty()) {
        Parts.erase(partType);
        return false;
    }
    part.Token = eng::join(tokens, "|");
    // The part has one set of colours for all its tokens. An added token brings its own; removing
    // one leaves the colours as they are.
    if (added) ApplyAuthenticDefaultPartColors(partType, part, token);
    return added;
}

void CustomAvatarDiyProfile::SetChannelColor(int partType, int channelIdx, const eng::Color& color,
                                             const AvatarCardDefinition* fallbackCard) {
    ++Revision;
    DiyPartChannelConfig& part = GetOrCreate(partType);
    const bool skin = partType == Type(AvatarPart::Skin);
    // Copies the card's part first, so that dyeing one channel does not turn the others grey.
    if (part.Token.empty()) {
        const AvatarPartSpec worn = fallbackCard ? PartOfCard(*fallbackCard, partType) : AvatarPartSpec();
        if (worn) {
            part = {worn.Name, worn.ColorCount, worn.C1, worn.C2, worn.C3};
        } else if (skin) {
            // The skin needs a token here, because OwnSkinColor ignores a skin without one and the
            // ears would not follow.
            part.Token = kPlainSkinToken;
            ApplyAuthenticDefaultPartColors(partType, part);
        }
    }
    // Widens the part to reach the dyed channel: channel 2 on a part with one colour gives 3.
    // Indexes above 2 count as the third channel, here and in the next line.
    part.ColorCount = std::max({1, part.ColorCount, std::min(channelIdx, 2) + 1});
    (channelIdx == 0 ? part.C1 : channelIdx == 1 ? part.C2 : part.C3) = color;
    if (skin && channelIdx == 0) ColorEarsLikeSkin();
}

void CustomAvatarDiyProfile::ClearAll() {
    // The assignment below resets Revision too. Going on from the old value, such as 7 to 8, lets
    // a renderer that remembers 7 notice the clearing.
    const int revision = Revision + 1;
    *this = {};
    Revision = revision;
}

// Any entry in Parts counts, whatever its token. Tiny offsets, turns and scales are ignored, so
// rounding does not make an untouched face look edited.
bool CustomAvatarDiyProfile::HasAnyOverride() const {
    return !Parts.empty() || IsMoved(EyeOffset) || IsMoved(MouthOffset) || IsMoved(NoseOffset) ||
           std::abs(EyeRotDeg) > 0.1f || IsScaled(EyeScaleMul) || IsScaled(MouthScaleMul) ||
           IsScaled(NoseScaleMul);
}

} // namespace lumivex
