/*
 * Builds the ordered list of part tokens that one class and gender can choose from for a part
 * type. The class's own tokens come first and the catalog's tokens of that type follow without
 * repeats. A last pass then drops every token the catalog has no valid asset for.
 */
#include "avatar/cards/part_pool.h"

#include "avatar/cards/part_pool_table.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "content/occupation.h"

#include <algorithm>

namespace lumivex {
namespace {

// Zero and negative genders count as male. Part types without a class list give an empty string,
// so their pool comes from the catalog alone.
std::string_view OwnTokens(Occupation occ, int gender, AvatarPart part) {
    const bool male = gender < 1;
    const ClassParts& parts = kClassParts[occ][male ? 0 : 1];
    switch (part) {
    case AvatarPart::Eye:
        return parts.eyes;
    case AvatarPart::Mouth:
        return parts.mouths;
    case AvatarPart::Nose:
        return kNoses;
    case AvatarPart::Hair:
        return parts.hairs;
    case AvatarPart::Helmet:
        return occ == Occupation::Chemist && male ? kChemistHelmets : "";
    case AvatarPart::Outerwear:
        return parts.outerwear;
    case AvatarPart::Trousers:
        return parts.trousers;
    default:
        return "";
    }
}

} // namespace

std::vector<std::string> GetCreationPartPool(Occupation occ, int gender, int partType) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content) return {};
    CardCatalog& cards = content->Cards();
    std::vector<std::string> pool =
        eng::split(OwnTokens(occ, gender, static_cast<AvatarPart>(partType)), ' ', true);
    // The comparison is case-sensitive, so two spellings of one token would both stay.
    if (const auto all = cards.AvatarPartsByType.find(partType); all != cards.AvatarPartsByType.end()) {
        for (const std::string& token : all->second) {
            if (std::ranges::find(pool, token) == pool.end()) pool.push_back(token);
        }
    }
    // Removing every casing first leaves the plain skin in the pool once, at the front.
    if (partType == static_cast<int>(AvatarPart::Skin)) {
        std::erase_if(pool,
                      [](const std::string& token) { return eng::equalCaseless(token, kPlainSkinToken); });
        pool.insert(pool.begin(), std::string(kPlainSkinToken));
    }
    // Runs last so that table tokens and the plain skin are checked too.
    std::erase_if(pool,
                  [&](const std::string& token) { return !cards.HasValidAvatarPartAsset(partType, token); });
    return pool;
}

} // namespace lumivex
