/*
 * Works out how a player's own choices lie over a card: which parts count as chosen, how they
 * become part specs, where face parts sit, and what is worn on the head or as clothing. ChosenPart
 * decides for each part between player and card, and MakeSpecFromDiy turns a choice into a spec.
 * The Place functions then add the player's adjustments to a base placement. Nothing is kept
 * between calls, so results depend on the arguments and constants alone.
 */
#include "avatar/cards/custom_appearance.h"

#include "content/catalogs/avatar_card_builder.h"
#include "progression/cards/avatar_cards.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr float kRadians = 0.017453292f;

/// The position of a chosen piece of clothing in a card's layer order.
struct DressSlot {
    AvatarPart part;
    std::string_view folder;
    int order;
};
// The orders leave room for several tokens per slot: trousers can use 2 to 11 before reaching
// shoes at 12. Underwear must come before outerwear and start below zero, because the sign is what
// separates the two in their common folder.
constexpr DressSlot kDressSlots[] = {
    {AvatarPart::Underwear, "outerwear/", -20}, {AvatarPart::Trousers, "trousers/", 2},
    {AvatarPart::Shoes, "shoes/", 12},          {AvatarPart::Outerwear, "outerwear/", 25},
    {AvatarPart::Glove, "glove/", 32},          {AvatarPart::Decal, "decal/", 40},
};

/// Underwear and outerwear share a folder and are told apart by their order.
bool Replaces(const DressSlot& slot, const AvatarPartSpec& layer) {
    if (!eng::startsWithCaseless(layer.Name, slot.folder)) return false;
    if (slot.part == AvatarPart::Underwear) return layer.Order < 0;
    if (slot.part == AvatarPart::Outerwear) return layer.Order >= 0;
    return true;
}

/// Under a mask that is taken off.
AvatarPartSpec DefaultHair() {
    AvatarPartSpec hair;
    hair.Name = "guardman_hair_lod0";
    hair.ColorCount = 2;
    hair.C1 = {0.24f, 0.16f, 0.10f};
    hair.C2 = {0.45f, 0.30f, 0.18f};
    return hair;
}

// A null profile gives false, since ChosenPart accepts null. Helmet is not listed because
// ResolveHeadWear has already returned when one is chosen.
bool HasOwnHeadPart(const CustomAvatarDiyProfile* diy) {
    using enum AvatarPart;
    for (const AvatarPart part : {Skin, Eye, Mouth, Nose, Ear, Beard, Hair}) {
        if (ChosenPart(diy, part)) return true;
    }
    return false;
}

} // namespace

bool IsMadeByPlayer(const AvatarCardDefinition& card) {
    return card.IsCustomDiyCard || IsCustomCreatedAvatarCard(card.Sid);
}

// The pointer refers into the profile's own map, so it must not outlive the profile or a change to
// that entry. An empty token counts as no choice, whereas kNothingWorn is a choice, namely to wear
// nothing there.
const DiyPartChannelConfig* ChosenPart(const CustomAvatarDiyProfile* diy, AvatarPart part) {
    if (!diy) return nullptr;
    const auto chosen = diy->Parts.find(static_cast<int>(part));
    return chosen == diy->Parts.end() || chosen->second.Token.empty() ? nullptr : &chosen->second;
}

AvatarPartSpec MakeSpecFromDiy(const DiyPartChannelConfig& part, const std::optional<eng::Color>& dye) {
    AvatarPartSpec spec;
    // For kNothingWorn the name stays empty, which makes the spec test as absent while its colours
    // are still filled in.
    if (part.Token != kNothingWorn) spec.Name = part.Token;
    spec.ColorCount = std::max(1, part.ColorCount);
    spec.C1 = dye.value_or(part.C1);
    spec.C2 = part.C2;
    spec.C3 = part.C3;
    return spec;
}

// Own hair or an own helmet settles the whole head, so choosing only hair also drops the card's
// helmet. Otherwise the card's hair and helmet stay, undyed, unless the helmet is a mask and the
// player chose some head part. HidesFace is set only when the mask stays on.
HeadWear ResolveHeadWear(const AvatarCardDefinition& card, const CustomAvatarDiyProfile* diy,
                         const std::optional<eng::Color>& dye) {
    const DiyPartChannelConfig *hair = ChosenPart(diy, AvatarPart::Hair),
                               *helmet = ChosenPart(diy, AvatarPart::Helmet);
    HeadWear worn;
    if (hair) worn.Hair = MakeSpecFromDiy(*hair, dye);
    if (helmet) worn.Helmet = MakeSpecFromDiy(*helmet, dye);
    // Taking the hat off shows the hair below it.
    if (helmet && !worn.Helmet && !hair) worn.Hair = card.Hair ? card.Hair : DefaultHair();
    if (hair || helmet) return worn;

    worn.Hair = card.Hair;
    if (!IsMask(card.Helmet.Name)) {
        worn.Helmet = card.Helmet;
    } else if (HasOwnHeadPart(diy)) {
        // With the mask gone a card without hair would show a bare head.
        if (!worn.Hair) worn.Hair = DefaultHair();
    } else {
        worn.Helmet = card.Helmet;
        worn.HidesFace = true;
    }
    return worn;
}

std::vector<std::string> SplitPartTokens(std::string_view token) {
    std::vector<std::string> tokens = eng::split(token, '|');
    for (std::string& each : tokens) each = eng::trim(each);
    // Erasing after the trim also removes tokens of spaces only: " a | |b" gives "a" and "b".
    std::erase(tokens, "");
    return tokens;
}

AvatarPartSpec DefaultEyePlacement() {
    AvatarPartSpec eye;
    eye.LeftOffset = {0.155f, -0.148f};
    eye.RightOffset = {-0.155f, -0.148f};
    eye.LeftRot = 0.06f;
    eye.RightRot = -0.06f;
    eye.LeftScale = eye.RightScale = glm::vec2(0.95f);
    return eye;
}

AvatarPartSpec DefaultMouthPlacement() {
    AvatarPartSpec mouth;
    mouth.LeftOffset = {0.001f, -0.044f};
    mouth.LeftScale = {1.95f, 0.975f};
    return mouth;
}

// Only the scale depends on the token: 16.8 is one and a half times the usual 11.2.
AvatarPartSpec DefaultNosePlacement(std::string_view noseToken) {
    AvatarPartSpec nose;
    nose.LeftOffset = {-0.0063f, -0.2847f};
    nose.LeftScale = glm::vec2(eng::containsCaseless(noseToken, "jiu_nose") ? 16.8f : 11.2f);
    return nose;
}

// The horizontal offset and the turn change sign for the right eye. From the default placement, an
// offset of (0.01, 0.02) puts the left eye at (0.165, -0.128) and the right at (-0.165, -0.128).
void PlaceEye(AvatarPartSpec& eye, const AvatarPartSpec& base, const CustomAvatarDiyProfile& diy) {
    const float turn = diy.EyeRotDeg * kRadians;
    eye.LeftOffset = base.LeftOffset + diy.EyeOffset;
    eye.LeftRot = base.LeftRot + turn;
    eye.LeftScale = base.LeftScale * diy.EyeScaleMul;
    eye.RightOffset = base.RightOffset + glm::vec2(-diy.EyeOffset.x, diy.EyeOffset.y);
    eye.RightRot = base.RightRot - turn;
    eye.RightScale = base.RightScale * diy.EyeScaleMul;
}

void PlaceMouth(AvatarPartSpec& mouth, const AvatarPartSpec& base, const CustomAvatarDiyProfile& diy) {
    mouth.LeftOffset = base.LeftOffset + diy.MouthOffset;
    mouth.LeftRot = base.LeftRot;
    mouth.LeftScale = base.LeftScale * diy.MouthScaleMul;
}

void PlaceNose(AvatarPartSpec& nose, const AvatarPartSpec& base, const CustomAvatarDiyProfile& diy) {
    nose.LeftOffset = base.LeftOffset + diy.NoseOffset;
    nose.LeftRot = base.LeftRot;
    nose.LeftScale = base.LeftScale * diy.NoseScaleMul;
}

void ReplaceDressLayers(std::vector<AvatarPartSpec>& layers, const CustomAvatarDiyProfile& diy,
                        const std::optional<eng::Color>& dye) {
    for (const DressSlot& slot : kDressSlots) {
        const DiyPartChannelConfig* const chosen = ChosenPart(&diy, slot.part);
        if (!chosen) continue;
        // Old layers go before new ones are added, so a slot never removes its own additions.
        // Fresh underwear also survives the later outerwear pass, as its order is negative for the
        // first twenty tokens.
        std::erase_if(layers, [&](const AvatarPartSpec& layer) { return Replaces(slot, layer); });
        int order = slot.order;
        for (const std::string& token : SplitPartTokens(chosen->Token)) {
            AvatarPartSpec layer = MakeSpecFromDiy(*chosen, dye);
            layer.Name = std::string(slot.folder) + token;
            // Each further token lies one step higher: "a|b" for shoes gives "shoes/a" at 12 and
            // "shoes/b" at 13.
            layer.Order = order++;
            layers.push_back(std::move(layer));
        }
    }
}

} // namespace lumivex
