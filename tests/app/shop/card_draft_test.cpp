/*
 * Checks the rules for editing an avatar card draft and the arithmetic of shop prices, without a
 * lobby or a service. The draft tests call the free functions on a fresh AvatarCardDefinition and
 * look at its fields, so the order of calls within a test is part of what is checked. The price
 * tests run tables of inputs and expected results.
 */
#include "content/catalogs/shop_catalog.h"
#include "engine/text.h"
#include "progression/player_state.h"
#include "progression/shop/purchases.h"
#include "ui/lobby/cards/card_draft.h"

#include <gtest/gtest.h>

#include <tuple>

using namespace lumivex;
using enum AvatarPart;

namespace {

constexpr eng::Color kRed{1, 0, 0};

TEST(CardDraft, ASeventhLayerDropsTheOldestAndASecondTapTakesOneOff) {
    for (const AvatarPart type : {Decal, MovableTrinket, AboveNeckTrinket, UpperTrinket, LowerTrinket}) {
        AvatarCardDefinition draft;
        // Seven parts go in and six stay: part1 is dropped, and part2, now the oldest, is reported
        // as the current one.
        for (int i = 1; i <= 7; ++i) ApplyPartToDraftAvatarCard(draft, type, eng::format("part{0}", i));
        EXPECT_EQ(CountEquippedMultiPartsOnDraft(draft, type), 6);
        EXPECT_EQ(GetCurrentPartTokenOnDraft(draft, type), "part2");
        if (type == Decal) {
            EXPECT_EQ(draft.DressLayers.back().Order, 46);
        }
        // The token matches in spite of its case, so this second tap takes part4 off and doesn't
        // add a layer.
        EXPECT_EQ(ApplyPartToDraftAvatarCard(draft, type, "PART4"), "");
        EXPECT_FALSE(IsPartEquippedOnDraft(draft, type, "part4"));
        ApplyPartToDraftAvatarCard(draft, type, "");
        EXPECT_TRUE(IsPartEquippedOnDraft(draft, type, ""));
        // Each call counts once: seven additions, the one that takes part4 off and the last one
        // make nine.
        EXPECT_EQ(draft.EditRevision, 9);
    }
}

TEST(CardDraft, TypesThatShareAListLeaveEachOtherAlone) {
    for (const auto& [kept, changed] : {std::pair{Underwear, Outerwear},
                                        {Outerwear, Underwear},
                                        {MovableTrinket, AboveNeckTrinket},
                                        {AboveNeckTrinket, MovableTrinket}}) {
        AvatarCardDefinition draft;
        ApplyPartToDraftAvatarCard(draft, kept, "same");
        // Both types get the same token, so code that searched by token alone would change the
        // wrong entry. Comparing the JSON also catches a changed order or colour.
        const std::string before = eng::toJson(draft.DressLayers) + eng::toJson(draft.TrinketsAboveNeck);
        ApplyPartToDraftAvatarCard(draft, changed, "same");
        ApplyColorToDraftAvatarPart(draft, changed, 0, kRed, "same");
        ApplyPartToDraftAvatarCard(draft, changed, "");
        EXPECT_EQ(eng::toJson(draft.DressLayers) + eng::toJson(draft.TrinketsAboveNeck), before);
    }
}

TEST(CardDraft, AColourGoesToTheFocusedLayerOrToAll) {
    // Only a focus that names an existing layer limits the colour. With no focus, or with one that
    // isn't there, both layers turn red.
    for (const auto& [focused, firstColored] : {std::pair{"b", false}, {"", true}, {"gone", true}}) {
        AvatarCardDefinition draft;
        ApplyPartToDraftAvatarCard(draft, Decal, "a");
        ApplyPartToDraftAvatarCard(draft, Decal, "b");
        // Colour indices start at 0, so index 2 is C3 and the layer counts three colours.
        ApplyColorToDraftAvatarPart(draft, Decal, 2, kRed, focused);
        EXPECT_EQ(draft.DressLayers[0].C3 == kRed, firstColored) << focused;
        EXPECT_EQ(draft.DressLayers[1].C3, kRed);
        EXPECT_EQ(draft.DressLayers[1].ColorCount, 3);
    }
}

TEST(CardDraft, PlainSkinsKeepTheirToneAndEarsFollowIt) {
    AvatarCardDefinition draft;
    ApplyColorToDraftAvatarPart(draft, Skin, 0, kRed, "");
    // The ear is never coloured itself: it takes the red that the skin already has.
    ApplyPartToDraftAvatarCard(draft, Ear, "ear");
    ApplyPartToDraftAvatarCard(draft, Skin, "onecolor_other");
    EXPECT_EQ(draft.Skin.C1, kRed);
    EXPECT_EQ(draft.Ear.C1, kRed);
    ApplyPartToDraftAvatarCard(draft, Skin, "striped");
    EXPECT_NE(draft.Skin.C1, kRed);
}

TEST(CardDraft, FacePartsKeepTheirPlacementWithinLimits) {
    AvatarCardDefinition draft;
    for (const AvatarPart type : {Eye, Mouth, Nose}) {
        ApplyPartToDraftAvatarCard(draft, type, "first");
        // Twenty steps of 1.08 multiply the scale by about 4.66. The eye and the mouth stop at
        // their limits, while the nose may pass 50.
        for (int i = 0; i < 20; ++i) NudgeDraftFacePart(draft, type, {.Offset = {0.01f, 0}, .Scale = 1.08f});
    }
    ApplyPartToDraftAvatarCard(draft, Eye, "second");
    EXPECT_NEAR(draft.Eye.RightOffset.x, -0.355f, 1e-5f);
    EXPECT_EQ(draft.Eye.RightScale, glm::vec2(1.65f));
    EXPECT_EQ(draft.Mouth.LeftScale, glm::vec2(3.2f, 1.8f));
    EXPECT_GT(draft.Nose.LeftScale.x, 50);
    ApplyPartToDraftAvatarCard(draft, Nose, "JIU_NOSE");
    EXPECT_EQ(draft.Nose.LeftScale, glm::vec2(16.8f));
    // The reset goes to the common 11.2, not to the 16.8 that this nose brought with it.
    NudgeDraftFacePart(draft, Nose, {.Reset = true});
    EXPECT_EQ(draft.Nose.LeftScale, glm::vec2(11.2f));
}

TEST(ShopPrices, DiscountsRoundHalvesToEvenAndNeverReachZero) {
    // Half of 5 is 2.5 and gives 2, half of 7 is 3.5 and gives 4. A base of 0 costs 1200, a
    // discount of 120 is held at 95 and one of -5 at 0. The last row needs more than 32 bits if
    // the price is multiplied before it is divided.
    for (const auto& [base, discount, price] : {std::tuple{0, 0, 1200},
                                                {1250, 10, 1125},
                                                {5, 50, 2},
                                                {7, 50, 4},
                                                {10, 95, 1},
                                                {1000, 120, 50},
                                                {1000, -5, 1000},
                                                {2000000000, 50, 1000000000}}) {
        ShopItemRecord item;
        item.GoldPrice = base;
        EXPECT_EQ(ShopItemPrice(item, discount), price) << base << " at " << discount;
    }
}

TEST(ShopPrices, ACardIsPaidInStampsThenStarsThenGold) {
    using Balances = std::tuple<int, int, int>;
    // The price is 149 stamps, else 149 stars, else 9900 gold. Currencies aren't mixed, and 9899
    // gold buys nothing.
    for (const auto& [before, after] : {std::pair<Balances, Balances>{{200, 500, 0}, {51, 500, 0}},
                                        {{100, 500, 0}, {100, 351, 0}},
                                        {{100, 100, 20000}, {100, 100, 10100}},
                                        {{100, 100, 9899}, {100, 100, 9899}}}) {
        PlayerState player;
        // The tuple holds references, so assigning to it fills the player and comparing it reads
        // what the purchase left.
        auto balances = std::tie(player.LocalTem, player.LocalStars, player.LocalGold);
        balances = before;
        EXPECT_EQ(TryBuyAvatarCard(player, {}).Success, before != after);
        EXPECT_EQ(balances, after);
    }
}

} // namespace
