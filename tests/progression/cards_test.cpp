/*
 * Tests the avatar cards a player designs, the gems set into cards, and the parts and colours a
 * design is made of. Own designs are saved by the player and also placed in the shared card list
 * behind the configured ones, so both sides are checked after a purchase, a deletion or a reload.
 * Gems move between the counts in the bag and the sockets of a card, where a number holds kind and
 * level together. The tests of parts work on a CustomAvatarDiyProfile alone and use the card list
 * just for part templates.
 */
#include "progression/cards/card_gems.h"
#include "progression/cards/diy_appearance.h"
#include "progression/profiles/class_profile.h"
#include "tests/progression/player_fixture.h"

#include <algorithm>

namespace lumivex {
namespace {

class Cards : public PlayerTest {
protected:
    // The two configured cards take indices 0 and 1, so the first own design lands at index 2.
    Cards() : content(addContent()) {
        for (const int sid : {100001, 100002}) {
            auto card = std::make_shared<AvatarCardDefinition>();
            card->Sid = sid;
            content.Cards().AvatarCards.push_back(card);
        }
    }
    // Passing 0 as the last argument asks for a new card, not an edit. The result is the new
    // card's Sid, or 0 if the purchase is refused.
    int Buy(const char* name = "", int grade = 3) {
        AvatarCardDefinition draft = *CreateBlankHumanSkinAvatarCard();
        draft.Grade = grade;
        const auto saved = player->Cards().SaveOrBuyCustomAvatarCard(&content, &draft, name, 12, true, 0);
        return saved.SavedCard ? saved.SavedCard->Sid : 0;
    }
    std::vector<int> Listed() {
        std::vector<int> sids;
        for (const AvatarCardRef& card : content.Cards().AvatarCards) sids.push_back(card->Sid);
        return sids;
    }

    LumivexDataManager& content;
};

TEST_F(Cards, ArePaidForOnceAndEditedFreely) {
    // Exactly the price, so the stars end at 0 and a second purchase must fail.
    player->LocalStars = 149;
    AvatarCardDefinition draft = *CreateBlankHumanSkinAvatarCard();
    draft.Grade = 9;
    // No card has the number 950'007, so this counts as a purchase and the card gets the first
    // free number, 950'001. A blank name is replaced by a numbered one, grade 9 is lowered to 5
    // and emotion 12 to 8.
    const auto bought = player->Cards().SaveOrBuyCustomAvatarCard(&content, &draft, " ", 12, true, 950'007);
    ASSERT_TRUE(bought.SavedCard);
    EXPECT_EQ(bought.Message, "Đã tạo thành công Thẻ Avatar [Avatar Tự Tạo #1] (-149 Sao)!");
    EXPECT_EQ(std::tuple(bought.SavedCard->Sid, bought.SavedCard->Grade, bought.SavedCard->Price),
              std::tuple(950'001, 5, 149));
    EXPECT_EQ(player->Cards().GetCustomCardEmotionIndex(950'001), 8);
    EXPECT_EQ(player->LocalStars, 0);
    EXPECT_REFUSED(player->Cards().SaveOrBuyCustomAvatarCard(&content, &draft, "", 0, true, 0),
                   "Không đủ 149 Sao để tạo Thẻ Avatar!");
    draft.Grade = 0;
    // The stars are at 0 here, so an edit that cost something would be refused. The name looks
    // like a placeholder and must reach the message as it is.
    const auto edited = player->Cards().SaveOrBuyCustomAvatarCard(&content, &draft, "{0}", -1, true, 950'001);
    EXPECT_EQ(edited.Message, "Đã lưu cập nhật Thẻ Avatar [{0}]!");
    EXPECT_EQ(edited.SavedCard->Grade, 2);
    EXPECT_EQ(Listed(), (std::vector{100'001, 100'002, 950'001}));
    // The list has to hold the very card that was returned, not an older object with the same Sid.
    EXPECT_EQ(content.Cards().AvatarCards.back(), edited.SavedCard);
}

TEST_F(Cards, AreWornAgainAfterEveryLoadOfTheConfiguration) {
    Buy("Một");
    restart();
    EXPECT_EQ(Listed(), (std::vector{100'001, 100'002, 950'001}));
    // Drops the own card, as a fresh load of the configuration would. The event has to bring it
    // back.
    content.Cards().AvatarCards.resize(2);
    content.ConfigurationLoaded.raise();
    EXPECT_EQ(Listed(), (std::vector{100'001, 100'002, 950'001}));
    EXPECT_EQ(content.Cards().AvatarCards[2]->DisplayName, "Một");
    EXPECT_TRUE(player->OwnedCardSids.contains(950'001));
}

TEST_F(Cards, DeletingOneLeavesTheOthersWorn) {
    const int first = Buy(), second = Buy();
    // Gunner wears the first design at index 2 and Assassin the second at index 3. Deleting the
    // first must take Gunner's card off and move Assassin's index to 2, or Assassin would point
    // past the end.
    player->_charProfiles[Occupation::Gunner].EquippedAvatarCardIndex = 2;
    player->_charProfiles[Occupation::Assassin].EquippedAvatarCardIndex = 3;
    std::vector<int> removed;
    const auto heardRemoval =
        player->CardRemovedAtIndex.subscribe([&](int index) { removed.push_back(index); });
    EXPECT_DONE(player->Cards().TryDeleteAvatarCard(&content, first),
                "Đã xóa Thẻ Avatar khỏi danh sách sở hữu!");
    EXPECT_EQ(removed, std::vector{2});
    EXPECT_EQ(player->_charProfiles[Occupation::Gunner].EquippedAvatarCardIndex, -1);
    EXPECT_EQ(
        content.Cards().AvatarCards[player->_charProfiles[Occupation::Assassin].EquippedAvatarCardIndex]->Sid,
        second);

    // With one owned card left, the two refusals show the order of the checks: a card that isn't
    // owned is named as such before the minimum of one card matters.
    player->OwnedCardSids = {100'001};
    EXPECT_REFUSED(player->Cards().TryDeleteAvatarCard(&content, 100'001),
                   "Phải giữ lại ít nhất 1 Thẻ Avatar trong túi!");
    EXPECT_REFUSED(player->Cards().TryDeleteAvatarCard(&content, second),
                   "Thẻ Avatar này chưa sở hữu nên không thể xóa!");
}

TEST_F(Cards, AnOwnDesignBelongsToEveryClassAndGivesItsGemsBack) {
    const int own = Buy();
    // 13 is kind 1 at level 3 and comes back as OwnedGems[1][2]; 25 is kind 2 at level 5 and comes
    // back as OwnedGems[2][4].
    player->Gems().GetOrCreateCardGems(own) = {13, 0, 25, 0, 0};
    const auto gems = player->OwnedGems;
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Chemist);
    EXPECT_TRUE(player->OwnedCardSids.contains(own));
    EXPECT_TRUE(player->Cards().TryDeleteAvatarCard(&content, own));
    EXPECT_EQ(player->OwnedGems[1][2], gems[1][2] + 1);
    EXPECT_EQ(player->OwnedGems[2][4], gems[2][4] + 1);
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Guardian);
    EXPECT_FALSE(player->OwnedCardSids.contains(own));
    // Gems left behind under the deleted number would turn up in the new card for free.
    EXPECT_EQ(player->Gems().GetOrCreateCardGems(Buy())[0], 0) << "the next one may get the same number";
}

TEST_F(Cards, GemsGoInAndOutOfSockets) {
    constexpr int kCard = 100'001, kOther = 100'002;
    CardGems& gems = player->Gems();
    // Just enough for one gem of level 3, so the gold is at 0 afterwards and the socket can't be
    // paid for with it.
    player->LocalGold = 3000;
    player->OwnedGems[1][2] = 1;
    // Sockets count from 0 in calls and from 1 in messages.
    EXPECT_REFUSED(gems.TryEmbedGemOnCard(kCard, 2, 1, 3),
                   "Ô ngọc #3 đang khóa! Hãy bấm [Đục] trước khi khảm.");
    EXPECT_DONE(gems.TryEmbedGemOnCard(kCard, 0, 1, 3), "Đã khảm Hoàng Ngọc (+DEF Giáp) Lv.3 vào khe #1!");
    EXPECT_EQ(gems.GetOrCreateCardGems(kCard)[0], 13);
    EXPECT_EQ(player->LocalGold, 0);
    EXPECT_REFUSED(gems.TryEmbedGemOnCard(kCard, 0, 1, 3),
                   "Không còn Hoàng Ngọc (+DEF Giáp) Lv.3 trong túi!");
    EXPECT_DONE(gems.TryDrillCardSocket(kCard, 2), "Đã Đục mở khóa lỗ ngọc #3 trên Thẻ #100001!");
    player->SocketDrillCount = 0;
    EXPECT_REFUSED(gems.TryDrillCardSocket(kCard, 3), "Cần 1 Mũi Khoan hoặc 5,000 Vàng để Đục ô ngọc!");

    player->LocalGold = 5000;
    // The gem already in the target, kind 0 at level 5, makes way for the inherited 13 and goes
    // back to the bag. Open sockets move along, so the source is left with nothing for a second
    // try.
    gems.GetOrCreateCardGems(kOther)[0] = 5;
    EXPECT_TRUE(gems.TryInheritAvatarCardGems(kCard, kOther));
    EXPECT_EQ(gems.GetOrCreateCardGems(kOther)[0], 13);
    EXPECT_EQ(player->OwnedGems[0][4], 1);
    EXPECT_TRUE(gems.IsCardSocketUnlocked(kOther, 2));
    EXPECT_FALSE(gems.IsCardSocketUnlocked(kCard, 2));
    EXPECT_REFUSED(gems.TryInheritAvatarCardGems(kCard, kOther),
                   "Thẻ nguồn chưa có lỗ ngọc mới hoặc viên ngọc nào để kế thừa!");
    EXPECT_DONE(gems.TryRemoveGemFromCard(kOther, 0), "Đã gỡ Hoàng Ngọc (+DEF Giáp) Lv.3 về túi!");

    // Three gems of level 4, held at index 3, make one of level 5.
    player->OwnedGems[3][3] = 3;
    player->LocalGold = 8000;
    EXPECT_DONE(gems.TryCompoundGem(3, 4), "Ghép thành công: Nhận 1 Lam Ngọc (+Xuyên/Bạo Kích) Lv.5!");
    EXPECT_REFUSED(gems.TryCompoundGem(3, 5), "Ngọc đã đạt cấp tối đa (Lv.5)!");
}

TEST_F(Cards, GemsOfTheWornCardCountWithTheDefencePointsOfTheBossInUse) {
    constexpr int kFirst = 100'001, kOther = 100'002, kNone = -1;
    CardGems& gems = player->Gems();
    // One gem of each kind, all at level 5, so each bonus comes from a single gem.
    gems.GetOrCreateCardGems(kFirst) = {5, 15, 25, 35, 0};
    // The points belong to boss 0. With that boss in use the bonuses grow by half, for instance Hp
    // from 210 to 315; with boss 1 or none they stay.
    player->BossMasteryDefendPoints = {5000, 0, 0, 0};
    struct {
        int Boss;
        float Factor;
    } const cases[] = {{kNone, 1}, {0, 1.5f}, {1, 1}};
    for (const auto& [boss, factor] : cases) {
        SCOPED_TRACE(boss);
        player->EquippedBossSkillIndex = boss;
        // Passing -1 instead of a card must give the same sums as naming the first card.
        for (const int worn : {kFirst, kNone}) {
            const GemBonuses bonus = gems.GetCardGemStatBonuses(worn);
            EXPECT_FLOAT_EQ(bonus.Hp, 210 * factor);
            EXPECT_FLOAT_EQ(bonus.Defence, 0.08f * factor);
            EXPECT_FLOAT_EQ(bonus.RegenPer2s, 16 * factor);
            EXPECT_FLOAT_EQ(bonus.CritChance, 0.075f * factor);
        }
        EXPECT_EQ(gems.GetCardGemStatBonuses(kOther).Hp, 0);
        const GemAttributes shown = gems.GetCardPcDisplayAttributes(kFirst);
        EXPECT_EQ((std::array{shown.Vit, shown.Def, shown.Regen, shown.Sta}),
                  factor > 1 ? (std::array{135, 105, 90, 120}) : (std::array{90, 70, 60, 80}));
    }
}

TEST_F(Cards, PartsBringTheirColours) {
    CustomAvatarDiyProfile diy;
    diy.SetPart(7, "hair_01");
    EXPECT_FLOAT_EQ(diy.Parts[7].C1.r, 0.22f);
    // A colour given once survives choosing the same part again, whatever the case of its name.
    // Another hair starts from the default colour.
    diy.SetPart(7, "hair_01", eng::Color(1, 0, 0));
    diy.SetPart(7, "HAIR_01");
    EXPECT_EQ(diy.Parts[7].C1.r, 1);
    diy.SetPart(7, "hair_02");
    EXPECT_FLOAT_EQ(diy.Parts[7].C1.r, 0.22f);
    // A template's colours run from 0 to 255 and are scaled to 0 to 1.
    content.Cards().PcAvatarPartTemplates.set("7:hair_03", {7, "hair_03", 1, 255, 0, 0});
    diy.SetPart(7, "hair_03");
    EXPECT_EQ(std::tuple(diy.Parts[7].ColorCount, diy.Parts[7].C1.r), std::tuple(1, 1.0f));

    // Ears follow the skin: colouring part 1 colours part 5 as well. One plain skin hands its
    // colour to the next, while the tattooed one brings its own.
    diy.SetPart(5, "ear_01");
    diy.SetPart(1, "onecolor_skin", eng::Color(0, 0, 1));
    diy.SetPart(1, "onecolor_skin2");
    EXPECT_EQ(diy.Parts[1].C1.b, 1);
    diy.SetChannelColor(1, 0, {0, 1, 0}, nullptr);
    EXPECT_EQ(diy.Parts[5].C1.g, 1);
    diy.SetPart(1, "tattoo_skin");
    EXPECT_FLOAT_EQ(diy.Parts[1].C1.g, 165 / 255.0f);

    diy.SetChannelColor(1, 0, {1, 0, 0}, nullptr);
    diy.SetPart(5, "ear_02");
    EXPECT_EQ(diy.Parts[5].C1.r, 1) << "new ears have the skin's colour too";

    AvatarCardDefinition card;
    // Colouring a part that isn't overridden yet starts from what the card wears, here the coat
    // with two colours. Setting the third channel raises the count to 3 and leaves the coat's red
    // alone.
    card.DressLayers = {{.Name = "outerwear/shirt", .Order = -1},
                        {.Name = "Outerwear/coat", .Order = 2, .ColorCount = 2, .C1 = {1, 0, 0}}};
    diy.SetChannelColor(10, 2, {0, 1, 0}, &card);
    EXPECT_EQ(diy.GetToken(10), "coat");
    EXPECT_EQ(diy.Parts[10].ColorCount, 3);
    EXPECT_EQ(diy.Parts[10].C1, eng::Color(1, 0, 0)) << "the card's other colours stay";

    diy.ClearAll();
    EXPECT_FALSE(diy.HasAnyOverride());
    // A turned eye counts as a change even though no part is set.
    diy.EyeRotDeg = 0.2f;
    EXPECT_TRUE(diy.HasAnyOverride());
}

TEST_F(Cards, TrinketsPileUpToALimit) {
    CustomAvatarDiyProfile diy;
    // The result tells whether the trinket is on afterwards. At the limit of 2 the oldest one
    // gives way, so "a" is gone once "c" is added. Names are trimmed and compared without case, so
    // "B" takes "b" off.
    EXPECT_TRUE(diy.ToggleMultiAccessoryToken(16, " a ", 2));
    EXPECT_TRUE(diy.ToggleMultiAccessoryToken(16, "b", 2));
    EXPECT_TRUE(diy.ToggleMultiAccessoryToken(16, "c", 2));
    EXPECT_EQ(diy.GetToken(16), "b|c");
    EXPECT_FALSE(diy.ToggleMultiAccessoryToken(16, "B", 2));
    EXPECT_FALSE(diy.ToggleMultiAccessoryToken(16, "c", 2));
    EXPECT_FALSE(diy.HasAnyOverride());
}

} // namespace
} // namespace lumivex
