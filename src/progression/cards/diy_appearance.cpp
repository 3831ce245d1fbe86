/*
 * Replaces the appearance of the class being edited with a random one: it clears the profile,
 * picks a token for each of ten part types from the content store and hands it to SetPart with
 * three colours.
 */
#include "progression/cards/diy_appearance.h"

#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "engine/random.h"

namespace lumivex {

void DiyAppearance::RandomizeChibiDiy(LumivexDataManager* content) {
    if (!content) return;
    CustomAvatarDiyProfile& diy = AvatarDiy();
    diy.ClearAll();
    const auto anyHue = [&](float saturation, float value) {
        return eng::fromHsv(_random.unit(), saturation, value);
    };
    for (const AvatarPart part : {AvatarPart::Skin, AvatarPart::Eye, AvatarPart::Mouth, AvatarPart::Nose,
                                  AvatarPart::Ear, AvatarPart::Hair, AvatarPart::Outerwear,
                                  AvatarPart::Trousers, AvatarPart::Glove, AvatarPart::Shoes}) {
        // A type with nothing on offer stays unset after the clearing, and the index below needs a
        // list that is not empty.
        const auto offered = content->Cards().AvatarPartsByType.find(static_cast<int>(part));
        if (offered == content->Cards().AvatarPartsByType.end() || offered->second.empty()) continue;
        const std::vector<std::string>& tokens = offered->second;
        const std::string& token = tokens[_random.range(0, static_cast<int>(tokens.size()))];
        const eng::Color first =
            part == AvatarPart::Skin ? eng::Color(0.84f, 0.70f, 0.60f) : anyHue(0.55f, 0.85f);
        const eng::Color second = anyHue(0.45f, 0.9f), third = anyHue(0.5f, 0.8f);
        diy.SetPart(static_cast<int>(part), token, first, second, third);
    }
    // Sent once after the loop, so listeners see the finished outfit and not ten half-dressed
    // ones.
    _changes.NotifyChanged();
}

} // namespace lumivex
