#pragma once

#include "content/catalogs/avatar_card.h"

#include <functional>

/// Parses cards from their text form. A part is a tuple: "{'guardman_trousers',11,1,3,115,139,149}" holds the
/// token, then numbers; non-numeric fields are skipped.
namespace lumivex {

using CardTranslator = std::function<std::string(std::string_view key, std::string_view fallback)>;

/// The cards of "avatar_cards.json" in their order. Without a translator the display key is the name.
std::vector<AvatarCardRef> ParseCardsJson(std::string_view jsonText, const CardTranslator& translator);

/// The unparsed strings of a card's parts.
struct RawCardSpecs {
    std::string_view skin, eye, mouth, nose, ear, beard, hair, helmet;
    std::string_view underwear, trousers, shoes, outerwear, glove;
    std::string_view immobile, immobileUp, immobileDown;
};
AvatarCardRef BuildCardFromRawSpecs(int sid, std::string_view dispKey, std::string_view dispName, int grade,
                                    const RawCardSpecs& parts);
/// Helmets that cover the whole head, including the face.
bool IsMask(std::string_view helmet);
/// All masks but the gas mask, which leaves the ears free.
bool CoversEars(std::string_view helmet);

std::string FriendlyFallbackName(int sid, std::string_view key);

/// The string under that key of a card's avatar object; empty if missing.
std::string_view ExtractField(std::string_view avatarObjText, std::string_view fieldName);
std::vector<float> ParseNums(std::string_view csv);
/// Three numbers from `idx` on as a colour; grey when any is missing.
eng::Color Rgb255(const std::vector<float>& n, int idx);

std::vector<AvatarPartSpec> ParseStandardList(std::string_view raw);
// The first tuple of the text; a part without a name when there is none or it is too short.
AvatarPartSpec ParseStandardFirst(std::string_view raw);
AvatarPartSpec ParseEyeSpec(std::string_view raw);
AvatarPartSpec ParseFaceSingleSpec(std::string_view raw);
AvatarEarSpec ParseEarSpec(std::string_view raw);
void AddDressSpecs(std::vector<AvatarPartSpec>& target, std::string_view raw, std::string_view folderTag,
                   int orderBias);

} // namespace lumivex
