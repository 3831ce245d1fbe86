/*
 * Checks how a player's stored card, own custom parts and hair dye are merged into the card that
 * is shown, and which parts and icons the editors get. A test first puts its images into the
 * sample package, then calls Start, which writes the package and creates the data manager; cards
 * and part lists are added to that manager afterwards. Most results come from
 * BuildEffectiveCardDefinition, which returns a merged card and leaves the stored one alone.
 */
#include "avatar/cards/effective_card.h"
#include "avatar/cards/part_icons.h"
#include "avatar/cards/part_pool.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "progression/cards/diy_profile.h"
#include "tests/support/game_folders.h"
#include "tests/support/preferences_in_memory.h"
#include "tools/sample_content/package.h"

#include <gtest/gtest.h>

namespace lumivex {
namespace {

const std::string kAvatar = "mesh/character/thirdperson/avatar/";

class AvatarCards : public ::testing::Test {
protected:
    // The scene goes first, while the folders and the package that its manager was started from
    // still exist.
    ~AvatarCards() override { eng::clearScene(); }

    // Images must be in the package before this call. The files are written first and the resource
    // list refreshed next, so that the new manager finds them.
    LumivexDataManager& Start() {
        package.Write(eng::files::packageFolder());
        eng::resources::refresh();
        return *eng::Object::create()->add<LumivexDataManager>();
    }
    /// A card of the card file; it is equipped by its index.
    AvatarCardDefinition& AddCard(LumivexDataManager& content, int sid) {
        // The list holds shared pointers, so the returned reference stays good when more cards are
        // added, but not once the manager is gone.
        auto& cards = content.Cards().AvatarCards;
        cards.push_back(std::make_shared<AvatarCardDefinition>());
        cards.back()->Sid = sid;
        return *cards.back();
    }
    AvatarCardRef Effective(const CustomAvatarDiyProfile& diy, const std::optional<eng::Color>& dye = {}) {
        // The last zero equips the first card in the list. The profile is passed by address, as
        // callers may also have none.
        return BuildEffectiveCardDefinition(Occupation::Guardian, 0, 0, 0, &diy, dye);
    }

    GameFolders folders;
    PreferencesInMemory stored;
    sample::Package package;
};

// Joins name and order, as in "decal/a@40", so that one comparison covers both as well as the
// sequence.
std::vector<std::string> Names(const std::vector<AvatarPartSpec>& parts) {
    std::vector<std::string> names;
    for (const AvatarPartSpec& part : parts) names.push_back(part.Name + "@" + std::to_string(part.Order));
    return names;
}
using Texts = std::vector<std::string>;

TEST_F(AvatarCards, TheCustomAppearanceOverridesTheCard) {
    AvatarCardDefinition& card = AddCard(Start(), 100'500);
    card.EditRevision = 2;
    card.Nose.Name = "some_nose";
    card.Nose.LeftScale = glm::vec2(0.15f);
    // Of these four only the inner layer at -2 survives. The cape chosen below takes the place of
    // the other outerwear, and the chosen decals replace the old one.
    card.DressLayers = {{.Name = "outerwear/inner", .Order = -2},
                        {.Name = "outerwear/inner2", .Order = 8},
                        {.Name = "outerwear/coat", .Order = 12},
                        {.Name = "Decal/old", .Order = 50}};
    card.TrinketsAboveNeck = {{.Name = "custom/hat"}, {.Name = "glasses"}};

    CustomAvatarDiyProfile diy;
    diy.SetPart(2, "new_eye");
    diy.SetPart(4, "Jiu_Nose");
    diy.SetPart(7, "new_hair", eng::Color(0, 0, 1));
    diy.SetPart(10, "cape");
    // Several parts can share one text, split at the bars. Empty pieces are dropped, so "a||b"
    // gives two decals, at 40 and 41, and " monocle |" gives one trimmed name.
    diy.SetPart(14, "a||b");
    diy.SetPart(16, " monocle |");
    diy.EyeOffset = {0.01f, 0.02f};
    diy.EyeRotDeg = 10;
    diy.EyeScaleMul = 1.1f;
    diy.Revision = 4;
    const AvatarCardRef seen = Effective(diy, eng::Color(1, 0, 0));

    // 2 from the card and 4 from the profile make 6, and the merge adds one more.
    EXPECT_EQ(seen->EditRevision, 7);
    // The two eyes mirror each other: a shift of 0.01 moves the left one to 0.165 and the right
    // one to -0.165, while the height changes alike for both. The 10 degrees become 0.1745
    // radians, added on the left and subtracted on the right.
    EXPECT_FLOAT_EQ(seen->Eye.LeftOffset.x, 0.165f);
    EXPECT_FLOAT_EQ(seen->Eye.RightOffset.x, -0.165f);
    EXPECT_FLOAT_EQ(seen->Eye.RightOffset.y, -0.128f);
    EXPECT_FLOAT_EQ(seen->Eye.LeftRot, 0.06f + 0.17453292f);
    EXPECT_FLOAT_EQ(seen->Eye.RightRot, -0.06f - 0.17453292f);
    EXPECT_FLOAT_EQ(seen->Eye.LeftScale.x, 1.045f);
    EXPECT_FLOAT_EQ(seen->Nose.LeftScale.x, 16.8f);
    // The dye wins over the blue that the profile chose for the hair, and the eyes keep their own
    // colour.
    EXPECT_EQ(seen->Hair.C1.r, 1); // dyed
    EXPECT_FLOAT_EQ(seen->Eye.C1.r, 0.05f);
    EXPECT_EQ(Names(seen->DressLayers),
              (Texts{"outerwear/inner@-2", "outerwear/cape@25", "decal/a@40", "decal/b@41"}));
    EXPECT_EQ(Names(seen->TrinketsAboveNeck), (Texts{"custom/hat@0", "monocle@0"}));
    EXPECT_EQ(card.DressLayers.size(), 4u) << "the stored card was changed";

    // The bow replaces the card's hat, its name is put in lower case, and a bare "custom/" adds
    // nothing. The monocle belongs to another part number and stays.
    diy.SetPart(15, "Custom/bow|custom/");
    EXPECT_EQ(Names(Effective(diy)->TrinketsAboveNeck), (Texts{"custom/bow@0", "monocle@0"}));
}

TEST_F(AvatarCards, OthersSeeTheSameHeadAsThePlayer) {
    // The first two masks are removed, and the first row, left without hair, gets a default. An
    // ordinary cap stays until the player chooses hair; a chosen helmet in turn removes the card's
    // hair.
    const struct {
        const char *CardHair, *Mask, *OwnHair, *OwnHelmet; ///< own parts beside a skin tone
        const char *Hair, *Helmet;
    } cases[]{{"", "shenghuanan00_helmet", "", "", "guardman_hair_lod0", ""},
              {"curls", "tinman_helmet", "", "", "curls", ""},
              {"curls", "cap", "", "", "curls", "cap"},
              {"curls", "cap", "plait", "", "plait", ""},
              {"curls", "cap", "", "crown", "", "crown"}};
    AvatarCardDefinition& card = AddCard(Start(), 100'500);
    for (const auto& c : cases) {
        card.Hair.Name = c.CardHair;
        card.Helmet.Name = c.Mask;
        CustomAvatarDiyProfile diy;
        // Gives the profile one part in every row, so that it isn't empty where neither hair nor
        // helmet is chosen.
        diy.SetPart(1, "onecolor_skin");
        // Tests the first character, so an empty text means that nothing was chosen.
        if (*c.OwnHair) diy.SetPart(7, c.OwnHair);
        if (*c.OwnHelmet) diy.SetPart(8, c.OwnHelmet);
        const AvatarCardRef seen = Effective(diy);
        EXPECT_EQ(seen->Hair.Name, c.Hair) << c.Mask << c.OwnHair << c.OwnHelmet;
        EXPECT_EQ(seen->Helmet.Name, c.Helmet) << c.Mask << c.OwnHair << c.OwnHelmet;
    }
}

TEST_F(AvatarCards, SomeCardsAreNotOverridden) {
    AvatarCardDefinition& card = AddCard(Start(), 950'001);
    card.EditRevision = 5;
    CustomAvatarDiyProfile diy;
    // Not even a dye changes a card with this number.
    EXPECT_EQ(Effective(diy, eng::Color(1, 0, 0))->EditRevision, 5);
    diy.SetPart(7, "new_hair");
    EXPECT_EQ(Effective(diy)->EditRevision, 5) << "a player's own card";
    EXPECT_FALSE(Effective(diy)->Hair);
    // The same stored card with another number is now overridden, so the number decides.
    card.Sid = 100'500;
    EXPECT_EQ(Effective(diy)->Hair.Name, "new_hair");
    card.EditRevision = diy.Revision = 2'147'483'647;
    // Twice the largest int wraps to -2, which stays negative even with one more added. A revision
    // can therefore only be compared for being different, not for being newer.
    EXPECT_LT(Effective(diy)->EditRevision, 0); // wraps

    // With no equipped card (-1) and no profile, a preset is used; form 5 ends as number 2 instead
    // of failing.
    EXPECT_EQ(BuildEffectiveCardDefinition(Occupation::Gunner, 1, 5, -1, nullptr, {})->DisplayKey,
              "sys_gunner_female_2");
    eng::clearScene();
    // Without a data manager there is still a blank card and not a null one.
    EXPECT_EQ(Effective(diy)->DisplayKey, "custom_avatar_blank");
}

TEST_F(AvatarCards, EditorsOfferWhatHasArt) {
    const eng::Bitmap grey(4, 4, {128, 128, 128, 255});
    for (const char* token : {"guardman_trousers", "femalecommandos_trousers", "other_trousers"})
        package.Image(kAvatar + "dress/trousers/tex_" + token + "_c.dds", grey);
    for (const char* token : {"onecolor_skin", "tattoo_skin"})
        package.Image(kAvatar + "skin/tex_" + token + "_c.dds", grey);
    LumivexDataManager& content = Start();
    // "gone_trousers" is listed but has no image, so it must not be offered.
    content.Cards().AvatarPartsByType[11] = {"guardman_trousers", "other_trousers", "gone_trousers"};
    content.Cards().AvatarPartsByType[1] = {"tattoo_skin", "Onecolor_Skin"};
    // The pair for this occupation and gender comes first although the list lacks it, because its
    // image exists. An unknown occupation, as in the next check, gets just the listed parts that
    // have art.
    EXPECT_EQ(GetCreationPartPool(Occupation::Chemist, 1, 11),
              (Texts{"femalecommandos_trousers", "guardman_trousers", "other_trousers"}));
    EXPECT_EQ(GetCreationPartPool(Occupation{9}, 0, 11), (Texts{"guardman_trousers", "other_trousers"}));
    // The plain skin leads although it is listed second and with capitals.
    EXPECT_EQ(GetCreationPartPool(Occupation::Guardian, 0, 1), (Texts{"onecolor_skin", "tattoo_skin"}));
    EXPECT_TRUE(GetCreationPartPool(Occupation::Guardian, 0, 19).empty());
}

TEST_F(AvatarCards, PartsHaveIcons) {
    // A grid of eyes: the first frame is red.
    eng::Bitmap eyes(16, 16, {0, 0, 255, 255});
    // The sheet is four by four frames of 4 pixels, and the first one sits at x 0, y 12, which is
    // the rectangle expected below.
    for (int y = 12; y < 16; ++y) {
        for (int x = 0; x < 4; ++x) eyes.at(x, y) = {255, 0, 0, 255};
    }
    package.Image(kAvatar + "head/eye/tex_one_eye_c.dds", eyes);
    package.Image(kAvatar + "dress/shoes/tex_boots_c.dds", eng::Bitmap(4, 4, {100, 100, 100, 255}));
    package.Image(kAvatar + "dress/shoes/tex_boots_m.dds", eng::Bitmap(4, 4, {255, 0, 0, 255}));
    package.Image("ui/avatarui/itemicons/shenghuanan00_helmet_lod0.tga", eng::Bitmap(8, 8, {9, 9, 9, 255}));
    LumivexDataManager& content = Start();
    // The key joins part number and name; the last three values are the red, green and blue that
    // tint the part.
    content.Cards().PcAvatarPartTemplates.set("13:boots", {13, "boots", 1, 255, 0, 0});

    // A leading space and capitals don't matter when a part is looked up.
    const auto eye = ResolveAvatarPartIconSprite(" One_Eye", 2);
    ASSERT_TRUE(eye);
    EXPECT_EQ(std::tuple(eye->rect().x, eye->rect().y, eye->rect().width), std::tuple(0.0f, 12.0f, 4.0f));
    const auto boots = ResolveAvatarPartIconSprite("boots", 13);
    ASSERT_TRUE(boots);
    // Where the mask is red, the grey of 100 is doubled and multiplied by the template's pure red,
    // which gives 200, 0, 0.
    EXPECT_EQ(boots->texture()->bitmap().at(1, 1), (eng::Pixel{200, 0, 0, 255}));
    // The same sprite object comes back, so the tinting isn't done again for each request.
    EXPECT_EQ(ResolveAvatarPartIconSprite("boots", 13), boots);
    EXPECT_FALSE(ResolveAvatarPartIconSprite("", 13));

    EXPECT_EQ(GetDefaultPresetHeadIconPath(Occupation::Chemist, 0, 0),
              "ui/avatarui/itemicons/shenghuanan00_helmet_lod0.tga");
    // Values outside the range are brought back into it: form 9 gives the icon numbered 02, and a
    // gender of -2 is accepted.
    EXPECT_EQ(GetDefaultPresetHeadIconPath(Occupation::Guardian, -2, 9),
              "ui/avatarui/itemicons/guardman02_hair_lod0.tga");
    // A width of 8 shows that the sprite really comes from the image packed above.
    EXPECT_EQ(GetDefaultPresetHeadIconSprite(Occupation::Chemist, 0, 0)->texture()->width(), 8);
}

} // namespace
} // namespace lumivex
