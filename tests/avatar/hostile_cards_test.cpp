/*
 * Dresses heroes in cards whose numbers are extreme and checks that an ordinary hero beside them
 * looks the same with and without them. The altered cards keep the number of the official card, so
 * the two can be told apart only by their content.
 */
#include "avatar/card_portraits.h"
#include "content/catalogs/card_catalog.h"
#include "tests/avatar/hero_stage.h"

#include <string_view>
#include <vector>

namespace lumivex {
namespace {

class HostileCards : public HeroStage {
protected:
    /// The card as another player might send it: its parts are real, its numbers are not. The card's own
    /// number stays.
    static AvatarCardRef WithNumbers(const AvatarCardDefinition& card, const std::string& number) {
        const std::string sent = eng::toJson(card);
        std::string hostile;
        for (std::size_t i = 0; i < sent.size(); ++i) {
            hostile += sent[i];
            // Only a number directly after a colon is replaced; those inside plain arrays stay.
            // With 3e38, {"Sid":7,"A":1.5} becomes {"Sid":7,"A":3e38}. Stepping back by one lets
            // the loop copy the comma or brace itself.
            const bool begins =
                sent[i] == ':' && std::string_view("-0123456789").find(sent[i + 1]) != std::string_view::npos;
            if (!begins || hostile.ends_with("\"Sid\":")) continue;
            hostile += number;
            i = sent.find_first_of(",}", i) - 1;
        }
        return CardFromJson(hostile);
    }
};

TEST_F(HostileCards, ChangeNothingButTheirOwnHero) {
    const auto& cards = LumivexDataManager::Instance()->Cards();
    const AvatarCardRef official = cards.GetDefaultCardForOccupation(Occupation::Gunner, -1, 0, 0);
    const auto dress = [](const AvatarCardRef& card, const glm::vec3& place) {
        const BuiltActor hero = BuildAnimatedChibiHero({.WeaponId = "smg_01", .ExplicitCard = card});
        Place(hero, place);
        hero.Animator->DisableAutoLateUpdate = true;
        return hero;
    };
    Look({0, 1, -5}, {0, 0.7f, 0}, 40);
    std::vector<BuiltActor> strangers;
    int place = 0;
    // Close to the largest float, too small for a normal float, and both ends of a 32-bit integer.
    for (const char* number : {"3e38", "-3e38", "1e-40", "2147483647", "-2147483648", "0"}) {
        const AvatarCardRef card = WithNumbers(*official, number);
        ASSERT_TRUE(card) << number;
        EXPECT_EQ(card->Sid, official->Sid);
        strangers.push_back(dress(card, {-1.0f - 0.4f * static_cast<float>(place++), 0, 0.5f}));
        RenderAvatarCardPortraitSprite(card.get(), false);
    }
    const BuiltActor hero = dress(official, {1, 0, 0});
    const eng::Bitmap among = frame("hostile_cards");
    for (const BuiltActor& stranger : strangers) eng::destroyNow(stranger.Root);
    const eng::Bitmap alone = frame("hostile_cards_gone");

    int different = 0;
    // The strangers stand at x -1 to -3 and the hero at x 1, so only the right 40 percent of the
    // columns are compared.
    for (int y = 0; y < alone.height; ++y) {
        for (int x = alone.width * 6 / 10; x < alone.width; ++x)
            different += among.at(x, y) != alone.at(x, y);
    }
    EXPECT_EQ(different, 0);
}

} // namespace
} // namespace lumivex
