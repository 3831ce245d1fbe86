/*
 * Renders card portraits and checks both the pictures and the cache behind them. SaveSheet takes a
 * list of cards through the renderer, reads each texture back and lays the pictures out in one
 * saved sheet, failing when a sprite comes back twice. The other tests compare sprites: an equal
 * one means a cache hit, a different one a fresh render. The cache outlives a single call, so
 * TearDown empties it after each test.
 */
#include "avatar/card_portraits.h"
#include "content/catalogs/card_catalog.h"
#include "engine/render.h"
#include "progression/game_systems.h"
#include "tests/avatar/hero_stage.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

namespace lumivex {
namespace {

class CardPortraits : public HeroStage {
protected:
    /// Their portraits side by side; no two may be the same.
    static void SaveSheet(const std::vector<AvatarCardRef>& cards, int columns, const std::string& name) {
        constexpr int width = 320, height = 448;
        // Rounds up so that a row that isn't full still gets its space: 7 cards in 6 columns give
        // (7 + 5) / 6 = 2 rows.
        const int rows = (static_cast<int>(cards.size()) + columns - 1) / columns;
        eng::Bitmap sheet(width * columns, height * rows);
        std::vector<eng::Ref<eng::Sprite>> portraits;
        for (const AvatarCardRef& card : cards) {
            const auto portrait = RenderAvatarCardPortraitSprite(card.get(), false);
            ASSERT_TRUE(portrait);
            // Compares sprites rather than pixels, so it catches two different cards that share
            // one cache entry.
            EXPECT_EQ(std::ranges::count(portraits, portrait), 0) << card->DisplayKey;
            const auto copy = eng::RenderTarget::create(
                {.width = portrait->texture()->width(), .height = portrait->texture()->height()});
            eng::blit(portrait->texture(), copy);
            const eng::Bitmap picture = copy->read();
            // Has to hold before the copy below, which reads width pixels from each of height rows
            // without checking.
            ASSERT_EQ(std::pair(picture.width, picture.height), std::pair(width, height));
            const int place = static_cast<int>(portraits.size());
            // The first row of cards gets the highest y. With 12 cards in 6 columns, place 0 has
            // bottom 448, while place 7 has left 320 and bottom 0.
            const int left = place % columns * width, bottom = (rows - 1 - place / columns) * height;
            for (int y = 0; y < height; ++y)
                std::copy_n(&picture.at(0, y), width, &sheet.at(left, bottom + y));
            portraits.push_back(portrait);
        }
        savePicture(sheet, name);
    }
    void TearDown() override {
        InvalidateCardPortraitCache();
        HeroStage::TearDown();
    }
};

TEST_F(CardPortraits, OfficialCards) {
    std::vector<AvatarCardRef> cards;
    for (const auto& genders : LumivexDataManager::Instance()->Cards().OfficialClassPresetCards) {
        for (const auto& forms : genders) cards.insert(cards.end(), forms.begin(), forms.end());
    }
    SaveSheet(cards, 6, "card_portraits");
}

TEST_F(CardPortraits, Emotions) {
    const auto card =
        LumivexDataManager::Instance()->Cards().GetDefaultCardForOccupation(Occupation::Assassin, -1, 1, 0);
    std::vector<AvatarCardRef> cards;
    for (int emotion = 0; emotion <= 8; ++emotion) {
        // Each emotion gets its own copy, so the catalog's card keeps its EmotionIndex.
        cards.push_back(std::make_shared<AvatarCardDefinition>(*card));
        cards.back()->EmotionIndex = emotion;
    }
    SaveSheet(cards, 9, "card_emotions");
}

TEST_F(CardPortraits, AreCachedAndLeakNoObjects) {
    const auto sun = eng::findObject("Sun")->get<eng::Light>();
    const std::uint32_t mask = sun->layerMask;
    const std::size_t objects = eng::rootObjects().size();
    AvatarCardDefinition card =
        *LumivexDataManager::Instance()->Cards().GetDefaultCardForOccupation(Occupation::Guardian);
    const auto first = RenderAvatarCardPortraitSprite(&card, false);
    EXPECT_EQ(RenderAvatarCardPortraitSprite(&card, false), first);
    card.EmotionIndex = 5;
    // The card's address hasn't changed, so the cache must tell portraits apart by the card's
    // contents.
    EXPECT_NE(RenderAvatarCardPortraitSprite(&card, false), first);
    // Whatever a render does to the light or adds to the scene must be undone by the time it
    // returns.
    EXPECT_EQ(sun->layerMask, mask);
    EXPECT_EQ(eng::rootObjects().size(), objects);
    InvalidateCardPortraitCache();
    card.EmotionIndex = 0;
    EXPECT_NE(RenderAvatarCardPortraitSprite(&card, false), first);
}

TEST_F(CardPortraits, OnlyTheLastOnesAreKept) {
    AvatarCardDefinition shown =
        *LumivexDataManager::Instance()->Cards().GetDefaultCardForOccupation(Occupation::Guardian);
    AvatarCardDefinition edited = shown;
    RenderAvatarCardPortraitSprite(&shown, false);
    // The shown card is asked for after every edit, so it stays recently used while 70 revisions
    // pass. Evicting by creation order would drop it.
    for (edited.EditRevision = 1; edited.EditRevision <= 70; ++edited.EditRevision) {
        RenderAvatarCardPortraitSprite(&edited, false);
        RenderAvatarCardPortraitSprite(&shown, false);
    }
    EXPECT_TRUE(IsAvatarCardPortraitCached(shown, false));
    // The loop ended with the revision at 71, so it is set back to look up the oldest and the
    // newest edit.
    edited.EditRevision = 1;
    EXPECT_FALSE(IsAvatarCardPortraitCached(edited, false));
    edited.EditRevision = 70;
    EXPECT_TRUE(IsAvatarCardPortraitCached(edited, false));
}

TEST_F(CardPortraits, ShowTheBadgeThatIsWornNow) {
    const auto player = eng::Object::create("LumivexGameSystems")->add<LumivexGameSystems>();
    const AvatarCardRef card =
        LumivexDataManager::Instance()->Cards().GetDefaultCardForOccupation(Occupation::Guardian);
    const auto before = RenderAvatarCardPortraitSprite(card.get(), true);
    player->EquippedBadgeRes = "badge01";
    EXPECT_NE(RenderAvatarCardPortraitSprite(card.get(), true), before);
    player->EquippedBadgeRes = "badge08";
    // The initial badge and badge08 must lead to the same cached sprite, which also has to survive
    // the render for badge01.
    EXPECT_EQ(RenderAvatarCardPortraitSprite(card.get(), true), before);
}

} // namespace
} // namespace lumivex
