/*
 * Reads and edits the parts, colours and face placement of a draft avatar card. A part type leads
 * either to a field of its own, through SlotOf, or to a row of kListSlots that tells which entries
 * of a shared list belong to it; ears are handled apart. Putting a part on takes its colours from
 * the content store's template or, failing that, from the defaults here, and one-colour skins pass
 * their tone on to the ears. Applying, colouring and nudging each raise the draft's EditRevision
 * at their end or start, even if nothing changed.
 */
#include "ui/lobby/cards/card_draft.h"

#include "avatar/cards/part_pool.h"
#include "content/archive_store.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "engine/text.h"

#include <algorithm>
#include <utility>

namespace lumivex {

using namespace eng;
using enum AvatarPart;

namespace {

constexpr std::string_view kMovableFolder = "custom/";
constexpr int kFirstDecalOrder = 40;
constexpr float kNoseScale = 11.2f, kLargeNoseScale = 16.8f;

/// The field of a type that has one of its own; none for ears and for types kept in lists.
template <class Card> auto* SlotOf(Card& card, AvatarPart type) {
    switch (type) {
    case Skin:
        return &card.Skin;
    case Eye:
        return &card.Eye;
    case Mouth:
        return &card.Mouth;
    case Nose:
        return &card.Nose;
    case Beard:
        return &card.Beard;
    case Hair:
        return &card.Hair;
    case Helmet:
        return &card.Helmet;
    default:
        // A null pointer of the same type as the other returns; a bare nullptr would break the
        // deduction of the return type.
        return decltype(&card.Skin){};
    }
}

/// Where the parts of a type lie in one of the card's lists, which several types may share.
struct ListSlot {
    AvatarPart Type;
    std::vector<AvatarPartSpec> AvatarCardDefinition::*List;
    std::string_view Folder;
    int Order = 0;

    bool Holds(const AvatarPartSpec& part) const {
        // Movable and above-neck trinkets share one list: the first kind is known by its custom/
        // folder, the second by not having it.
        if (Type == AboveNeckTrinket) return !startsWithCaseless(part.Name, kMovableFolder);
        if (!startsWithCaseless(part.Name, Folder)) return false;
        // The under and the outer layer share a folder and differ only by the sign of their order.
        return (Type != Underwear && Type != Outerwear) || (part.Order < 0) == (Order < 0);
    }
    // Holds is asked first, since substr throws when the name is shorter than the folder. The name
    // "trousers/x1" matches the token "X1".
    bool Is(const AvatarPartSpec& part, std::string_view token) const {
        return Holds(part) && equalCaseless(std::string_view(part.Name).substr(Folder.size()), token);
    }
    auto HoldsPart() const {
        return [this](const AvatarPartSpec& part) { return Holds(part); };
    }
    auto IsToken(std::string_view token) const {
        return [this, token](const AvatarPartSpec& part) { return Is(part, token); };
    }
};

// Dress layers are sorted by these orders: underwear -20, trousers 2, shoes 12, outerwear 25,
// gloves 32, decals from 40 on. Each multi-layer type needs a row here, because the equip queries
// dereference what ListSlotOf finds.
constexpr ListSlot kListSlots[]{
    {Underwear, &AvatarCardDefinition::DressLayers, "outerwear/", -20},
    {Outerwear, &AvatarCardDefinition::DressLayers, "outerwear/", 25},
    {Trousers, &AvatarCardDefinition::DressLayers, "trousers/", 2},
    {Glove, &AvatarCardDefinition::DressLayers, "glove/", 32},
    {Shoes, &AvatarCardDefinition::DressLayers, "shoes/", 12},
    {Decal, &AvatarCardDefinition::DressLayers, "decal/", kFirstDecalOrder},
    {MovableTrinket, &AvatarCardDefinition::TrinketsAboveNeck, kMovableFolder},
    {AboveNeckTrinket, &AvatarCardDefinition::TrinketsAboveNeck},
    {UpperTrinket, &AvatarCardDefinition::TrinketsUpper},
    {LowerTrinket, &AvatarCardDefinition::TrinketsLower},
};

const ListSlot* ListSlotOf(AvatarPart type) {
    const auto found = std::ranges::find(kListSlots, type, &ListSlot::Type);
    return found == std::end(kListSlots) ? nullptr : found;
}

PartColors DefaultColors(const AvatarCardDefinition& draft, AvatarPart type) {
    switch (type) {
    case Skin:
        return {.Count = 1, .C1 = kDefaultSkinColor};
    case Eye:
        return {.C1 = {0.06f, 0.06f, 0.08f}, .C2 = {0.18f, 0.12f, 0.09f}, .C3 = {0.14f, 0.58f, 0.88f}};
    case Mouth:
        return {.Count = 2, .C1 = {0.28f, 0.12f, 0.12f}, .C2 = {0.78f, 0.26f, 0.28f}};
    case Nose:
        return {.Count = 1, .C1 = {0.42f, 0.24f, 0.18f}};
    case Ear:
        return {.Count = 1, .C1 = draft.Skin ? draft.Skin.C1 : kDefaultSkinColor};
    case Beard:
        return {.Count = 2, .C1 = {0.24f, 0.17f, 0.13f}};
    case Hair:
        return {.C1 = {0.22f, 0.15f, 0.11f}, .C2 = {0.40f, 0.28f, 0.18f}, .C3 = {0.88f, 0.70f, 0.24f}};
    case Decal:
        return {.Count = 1, .C1 = {0.75f, 0.22f, 0.22f}, .C2 = {1, 1, 1}};
    default:
        return {};
    }
}

template <class Part> void SetColors(Part& part, const PartColors& colors) {
    part.ColorCount = colors.Count;
    part.C1 = colors.C1;
    part.C2 = colors.C2;
    part.C3 = colors.C3;
}

template <class Part> void SetChannel(Part& part, int channel, const Color& color) {
    // Raises the count but never lowers it: colouring channel 2 of a one-colour part gives a count
    // of 3, and C2 then counts with the value it already had.
    part.ColorCount = std::max(part.ColorCount, channel + 1);
    (channel == 0 ? part.C1 : channel == 1 ? part.C2 : part.C3) = color;
}

PartColors ColorsFor(const AvatarCardDefinition& draft, AvatarPart type, std::string_view token) {
    return ResolvePcPartTemplateColors(type, token, DefaultColors(draft, type));
}

// Only eyes get right-hand values, as a mirror of the left. A type other than eye and mouth gets
// the nose's placement, so call this for movable face parts alone.
void ResetPlacement(AvatarPartSpec& part, AvatarPart type) {
    part.LeftRot = 0;
    if (type == Eye) {
        part.LeftOffset = {0.155f, -0.148f};
        part.RightOffset = {-0.155f, -0.148f};
        part.LeftRot = 0.06f;
        part.RightRot = -0.06f;
        part.LeftScale = part.RightScale = glm::vec2(0.94f);
    } else if (type == Mouth) {
        part.LeftOffset = {0.001f, -0.044f};
        part.LeftScale = {1.9f, 0.95f};
    } else {
        part.LeftOffset = {-0.006f, -0.285f};
        part.LeftScale = glm::vec2(kNoseScale);
    }
}

// Empties the slot first and then restores only what the new part inherits: placement for eyes,
// mouth and nose, colours between two one-colour skins.
void PutIntoSlot(AvatarCardDefinition& draft, AvatarPartSpec& slot, AvatarPart type, std::string_view token) {
    const AvatarPartSpec old = std::exchange(slot, {});
    if (token.empty()) return;
    if (IsMovableFacePart(type)) {
        slot = old;
        if (!old) ResetPlacement(slot, type);
        // A new nose keeps the shift and turn of the old one but not its size: tokens with
        // jiu_nose start at 16.8, the rest at 11.2.
        if (type == Nose)
            slot.LeftScale = glm::vec2(containsCaseless(token, "jiu_nose") ? kLargeNoseScale : kNoseScale);
    }
    slot.Name = token;
    SetColors(slot, ColorsFor(draft, type, token));
    if (type != Skin || !IsOneColorSkin(token)) return;
    // Runs after the template colours were set, to overwrite them: a swap between one-colour skins
    // keeps the chosen tone. With an old skin of another kind, or none, the template's colours
    // stay.
    if (IsOneColorSkin(old.Name)) SetColors(slot, {std::max(old.ColorCount, 1), old.C1, old.C2, old.C3});
    if (draft.Ear) draft.Ear.C1 = slot.C1;
}

void PutEars(AvatarCardDefinition& draft, std::string_view token) {
    constexpr int kLastSkinColoredEarType = 1;
    if (token.empty() || !draft.Ear) draft.Ear = {};
    if (token.empty()) return;
    const PartColors colors = ColorsFor(draft, Ear, token);
    draft.Ear.Name = token;
    SetColors(draft.Ear, colors);
    // A token without a template resolves to EarType 0, so it too takes the skin's first colour
    // when the skin has only one.
    if (colors.EarType <= kLastSkinColoredEarType && IsOneColorSkin(draft.Skin.Name))
        draft.Ear.C1 = draft.Skin.C1;
}

/// False when it only took something off.
bool PutIntoList(AvatarCardDefinition& draft, const ListSlot& listSlot, std::string_view token) {
    std::vector<AvatarPartSpec>& parts = draft.*listSlot.List;
    const bool layered = IsMultiLayerPcAvatarPartType(listSlot.Type);
    // A single-layer type is emptied before each choice, so the token search below finds nothing
    // and the part goes on again even if it was worn. A layered type keeps its parts unless the
    // token is empty.
    if (token.empty() || !layered) std::erase_if(parts, listSlot.HoldsPart());
    // This erase does the toggling: when it removes a match, nothing is added. With an empty token
    // it is not run at all.
    const bool adds = !token.empty() && std::erase_if(parts, listSlot.IsToken(token)) == 0;
    if (adds) {
        const auto count = static_cast<int>(std::ranges::count_if(parts, listSlot.HoldsPart()));
        if (count >= kMaxLayeredParts) parts.erase(std::ranges::find_if(parts, listSlot.HoldsPart()));
        AvatarPartSpec part;
        part.Name = std::string(listSlot.Folder).append(token);
        // The count was taken before the drop above. Decals put on in turn get 40, 41 and so on up
        // to 45; a seventh replaces the first and gets 46.
        part.Order = listSlot.Order + (listSlot.Type == Decal ? count : 0);
        SetColors(part, ColorsFor(draft, listSlot.Type, token));
        parts.push_back(std::move(part));
    }
    // Stable, so that parts of equal order stay in the order they were put on, as when an eighth
    // decal also gets 46.
    if (listSlot.List == &AvatarCardDefinition::DressLayers)
        std::ranges::stable_sort(parts, {}, &AvatarPartSpec::Order);
    return adds;
}

void ColorSkin(AvatarCardDefinition& draft, int channel, const Color& color) {
    if (draft.Skin) {
        SetChannel(draft.Skin, channel, color);
    } else {
        // With no skin on, a plain one is created and takes the colour in its first channel,
        // whichever channel was asked for.
        draft.Skin = {};
        draft.Skin.Name = kPlainSkinToken;
        SetChannel(draft.Skin, 0, color);
    }
    if (channel == 0 && draft.Ear) SetChannel(draft.Ear, 0, color);
}

/// A skin that would get neither an icon nor its colours is not offered.
bool IsPresentableSkin(LumivexDataManager& content, const std::string& token) {
    const std::string icon = "ui/avatarui/itemicons/" + lower(token) + ".tga";
    PartColors colors;
    // The icon counts in its cached or its plain form. If neither is there, only the success of
    // the template lookup matters; the colours it writes are thrown away.
    return content.Archives().HasPdeEntry(icon + ".cache") || content.Archives().HasPdeEntry(icon) ||
           content.Cards().TryGetPcAvatarPartTemplate(static_cast<int>(Skin), token, colors.Count, colors.C1,
                                                      colors.C2, colors.C3, colors.EarType);
}

} // namespace

bool IsOneColorSkin(std::string_view token) { return startsWithCaseless(token, "onecolor"); }

// Starts with the creation pool and appends catalogue tokens that are new, have an asset and, for
// skins, are presentable. The plain skin is then moved to the front, or dropped if it has no
// asset.
std::vector<std::string> GetFullPcWorkshopPartPool(LumivexDataManager& content, Occupation occ, int gender,
                                                   AvatarPart type) {
    const int typeId = static_cast<int>(type);
    const CardCatalog& cards = content.Cards();
    std::vector<std::string> pool = GetCreationPartPool(occ, gender, typeId);
    if (const auto listed = cards.AvatarPartsByType.find(typeId); listed != cards.AvatarPartsByType.end()) {
        for (const std::string& token : listed->second) {
            if (token.empty() || std::ranges::count(pool, token) > 0) continue;
            if (cards.HasValidAvatarPartAsset(typeId, token) &&
                (type != Skin || IsPresentableSkin(content, token)))
                pool.push_back(token);
        }
    }
    if (type == Skin) {
        std::erase(pool, kPlainSkinToken);
        if (cards.HasValidAvatarPartAsset(typeId, kPlainSkinToken))
            pool.emplace(pool.begin(), kPlainSkinToken);
    }
    return pool;
}

std::string FindDressTokenOnDraft(const AvatarCardDefinition& draft, std::string_view prefix,
                                  std::optional<bool> negativeOrderOnly) {
    for (const AvatarPartSpec& layer : draft.DressLayers) {
        if (startsWithCaseless(layer.Name, prefix) &&
            (!negativeOrderOnly || *negativeOrderOnly == (layer.Order < 0)))
            return layer.Name.substr(prefix.size());
    }
    return {};
}

std::string GetCurrentPartTokenOnDraft(const AvatarCardDefinition& draft, AvatarPart type) {
    if (type == Ear) return draft.Ear.Name;
    if (const AvatarPartSpec* slot = SlotOf(draft, type)) return slot->Name;
    const ListSlot* listSlot = ListSlotOf(type);
    if (!listSlot) return {};
    if (type == Underwear || type == Outerwear)
        return FindDressTokenOnDraft(draft, listSlot->Folder, type == Underwear);
    const std::vector<AvatarPartSpec>& parts = draft.*listSlot->List;
    const auto first = std::ranges::find_if(parts, listSlot->HoldsPart());
    return first == parts.end() ? "" : first->Name.substr(listSlot->Folder.size());
}

bool IsPartEquippedOnDraft(const AvatarCardDefinition& draft, AvatarPart type, std::string_view token) {
    if (token.empty()) return CountEquippedMultiPartsOnDraft(draft, type) == 0;
    if (!IsMultiLayerPcAvatarPartType(type))
        return equalCaseless(GetCurrentPartTokenOnDraft(draft, type), token);
    const ListSlot& listSlot = *ListSlotOf(type);
    return std::ranges::any_of(draft.*listSlot.List, listSlot.IsToken(token));
}

int CountEquippedMultiPartsOnDraft(const AvatarCardDefinition& draft, AvatarPart type) {
    if (!IsMultiLayerPcAvatarPartType(type)) return GetCurrentPartTokenOnDraft(draft, type).empty() ? 0 : 1;
    const ListSlot& listSlot = *ListSlotOf(type);
    return static_cast<int>(std::ranges::count_if(draft.*listSlot.List, listSlot.HoldsPart()));
}

PartColors ResolvePcPartTemplateColors(AvatarPart type, std::string_view token, const PartColors& fallback) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    PartColors colors;
    if (content && !token.empty() &&
        content->Cards().TryGetPcAvatarPartTemplate(static_cast<int>(type), token, colors.Count, colors.C1,
                                                    colors.C2, colors.C3, colors.EarType))
        return colors;
    // Built from the fallback alone, so whatever a failed lookup wrote into colors is dropped, and
    // EarType is 0.
    return {std::clamp(fallback.Count, 1, 3), fallback.C1, fallback.C2, fallback.C3};
}

std::string ApplyPartToDraftAvatarCard(AvatarCardDefinition& draft, AvatarPart type, std::string_view token) {
    // An own copy, since token may view a name in the draft that the edit below replaces.
    std::string focused(token);
    if (type == Ear) {
        PutEars(draft, focused);
    } else if (AvatarPartSpec* slot = SlotOf(draft, type)) {
        PutIntoSlot(draft, *slot, type, focused);
    } else if (const ListSlot* listSlot = ListSlotOf(type);
               listSlot && !PutIntoList(draft, *listSlot, focused)) {
        // Nothing new was put on: the token was empty or its part was toggled off, so no part is
        // in focus.
        focused.clear();
    }
    ++draft.EditRevision;
    return focused;
}

void ApplyColorToDraftAvatarPart(AvatarCardDefinition& draft, AvatarPart type, int channel,
                                 const Color& color, std::string_view focusedToken) {
    if (type == Skin) {
        ColorSkin(draft, channel, color);
    } else if (type == Ear) {
        if (draft.Ear) SetChannel(draft.Ear, channel, color);
    } else if (AvatarPartSpec* slot = SlotOf(draft, type)) {
        if (*slot) SetChannel(*slot, channel, color);
    } else if (const ListSlot* listSlot = ListSlotOf(type)) {
        // A focused part that is on gets the colour alone. When the focused token is not on under
        // this type, the colour goes to each part the type holds.
        const bool focusedOnly = IsMultiLayerPcAvatarPartType(type) && !focusedToken.empty() &&
                                 IsPartEquippedOnDraft(draft, type, focusedToken);
        for (AvatarPartSpec& part : draft.*listSlot->List) {
            if (focusedOnly ? listSlot->Is(part, focusedToken) : listSlot->Holds(part))
                SetChannel(part, channel, color);
        }
    }
    ++draft.EditRevision;
}

void NudgeDraftFacePart(AvatarCardDefinition& draft, AvatarPart type, const FaceNudge& nudge) {
    ++draft.EditRevision;
    if (!IsMovableFacePart(type)) return;
    AvatarPartSpec& part = *SlotOf(draft, type);
    if (!part) return;
    if (nudge.Reset) return ResetPlacement(part, type);

    part.LeftOffset += nudge.Offset;
    part.LeftRot += nudge.Rotation;
    part.LeftScale *= nudge.Scale;
    if (type == Eye) {
        // The x offset and the turn are mirrored, y is shared. An offset of -0.012 moves resting
        // eyes from 0.155 and -0.155 to 0.143 and -0.143, closer together.
        part.RightOffset += glm::vec2(-nudge.Offset.x, nudge.Offset.y);
        part.RightRot -= nudge.Rotation;
        part.RightScale = part.LeftScale = glm::clamp(part.LeftScale, 0.45f, 1.65f);
    } else if (type == Mouth) {
        // From 1.9 by 0.95 both axes reach the lower bounds together, but upwards x stops at 3.2
        // when y is about 1.6, and y may go on to 1.8.
        part.LeftScale = glm::clamp(part.LeftScale, glm::vec2(0.8f, 0.4f), glm::vec2(3.2f, 1.8f));
    }
}

std::string_view ResolvePcTryOnReactionKey(AvatarPart type) {
    // The range test relies on the order of AvatarPart from Eye to Helmet. Types that no test
    // matches get the general reaction at the end.
    if (type >= Eye && type <= Helmet) return "head_change";
    if (type == Underwear || type == Outerwear || type == UpperTrinket) return "body_change";
    if (type == Trousers || type == Shoes || type == LowerTrinket) return "leg_change";
    return "character_change";
}

} // namespace lumivex
