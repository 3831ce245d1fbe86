#include "avatar/actors/hero_builder.h"
#include "content/catalogs/avatar_card_builder.h"
#include "fuzz/sample_game.h"

#include <cstdlib>

/// The card file, and a card as other players send it, which must survive being sent on and being worn.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    lumivex::ParseCardsJson(text, nullptr);
    lumivex::ParseEarSpec(text);
    lumivex::ParseEyeSpec(text);
    if (const lumivex::AvatarCardRef card = lumivex::CardFromJson(text)) {
        const std::string sent = eng::toJson(*card);
        const lumivex::AvatarCardRef again = lumivex::CardFromJson(sent);
        if (!again || eng::toJson(*again) != sent) std::abort();

        SampleContent();
        eng::destroyNow(lumivex::BuildAnimatedChibiHero({.ExplicitCard = card}).Root);
        eng::runFrame();
    }
    return 0;
}
