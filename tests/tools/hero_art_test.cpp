/*
 * Checks that the art which the hero cards and the creation screen refer to is in the archives,
 * and that the body mesh is skinned sensibly. The card tests walk the official cards by class,
 * gender and form, reading them through the data manager that the fixture creates. One test draws
 * all of those cards into a single picture for the eye to judge. The skinning test needs no
 * archives and works on the generated mesh alone.
 */
#include "content/archive_store.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "tests/support/pictures.h"
#include "tools/sample_content/hero/hero_body.h"
#include "tools/sample_content/hero/hero_skeleton.h"

#include "avatar/actors/hero_builder.h"
#include "avatar/cards/part_pool.h"
#include "engine/mesh.h"

#include <gtest/gtest.h>

using namespace lumivex;

namespace {

/// Over the archives that the build has written.
class HeroArt : public PictureTest {
protected:
    // The data manager comes after the base set-up and before any test body, because Cards()
    // dereferences its instance without a check.
    void SetUp() override {
        PictureTest::SetUp();
        eng::Object::create("content")->add<LumivexDataManager>();
    }
    static CardCatalog& Cards() { return LumivexDataManager::Instance()->Cards(); }
    // A card need not fill every part: an empty one is skipped, while a named one must have an
    // asset of exactly this type.
    static void ExpectArt(AvatarPart type, const AvatarPartSpec& part, const std::string& card) {
        if (!part) return;
        EXPECT_TRUE(Cards().HasValidAvatarPartAsset(static_cast<int>(type), part.Name)) << card << part.Name;
    }
};

TEST_F(HeroArt, CoversEveryOfficialCard) {
    int cards = 0;
    for (const auto& genders : Cards().OfficialClassPresetCards) {
        for (const auto& forms : genders) {
            for (const AvatarCardRef& card : forms) {
                ASSERT_TRUE(card);
                ++cards;
                const std::string name = card->DisplayKey + ": ";
                ExpectArt(AvatarPart::Skin, card->Skin, name);
                ExpectArt(AvatarPart::Eye, card->Eye, name);
                ExpectArt(AvatarPart::Mouth, card->Mouth, name);
                ExpectArt(AvatarPart::Nose, card->Nose, name);
                ExpectArt(AvatarPart::Hair, card->Hair, name);
                ExpectArt(AvatarPart::Helmet, card->Helmet, name);
                for (const AvatarPartSpec& part : card->TrinketsUpper)
                    ExpectArt(AvatarPart::UpperTrinket, part, name);
                for (const AvatarPartSpec& part : card->TrinketsLower)
                    ExpectArt(AvatarPart::LowerTrinket, part, name);
                // The texture's file name gets a prefix after the first slash: a layer "a/b" is
                // looked up as "a/tex_b_c.dds" in the dress folder. Without a slash, find() gives
                // npos, npos + 1 wraps to 0, and the prefix goes to the front.
                for (const AvatarPartSpec& layer : card->DressLayers) {
                    EXPECT_TRUE(LumivexDataManager::Instance()->Archives().HasPdeEntry(
                        "mesh/character/thirdperson/avatar/dress/" +
                        std::string(layer.Name).insert(layer.Name.find('/') + 1, "tex_") + "_c.dds"))
                        << name << layer.Name;
                }
            }
        }
    }
    // Four classes, two genders and three forms make 24. The fixed count also catches an empty or
    // shortened table, over which the loops would pass without checking anything.
    EXPECT_EQ(cards, 24);
}

TEST_F(HeroArt, AllClassesInAPicture) {
    setSize(1600, 900);
    const auto sun = eng::Object::create("Sun")->add<eng::Light>();
    sun->color = {1, 0.96f, 0.88f};
    sun->shadows = eng::ShadowKind::Soft;
    sun->object().setRotation(eng::euler({38, -28, 0}));
    const auto camera = eng::Object::create("Camera")->add<eng::Camera>();
    camera->object().setTaggedMainCamera(true);
    camera->clear = eng::Clear::Color;
    camera->background = {0.55f, 0.74f, 0.90f, 1};
    // A narrow view from about 11.6 units away keeps the front and back rows at nearly the same
    // size.
    camera->fieldOfView = 21;
    camera->object().setPosition({0, 4.4f, -11});
    camera->object().lookAt({0, 0.72f, 0});
    eng::createShape(eng::Shape::Plane)
        ->get<eng::MeshRenderer>()
        ->ownMaterial()
        ->setMainColor({0.62f, 0.78f, 0.66f});

    // A row for each form; the men of all classes to the left of the women.
    for (int form = 0; form < 3; ++form) {
        // Each class takes two neighbouring columns, one for each gender: column 5 gives
        // kOccupations[2] and gender 1.
        for (int column = 0; column < 8; ++column) {
            HeroAppearance look;
            look.Occupation = kOccupations[column / 2];
            look.ExplicitCard =
                Cards().OfficialClassPresetCards[look.Occupation][static_cast<std::size_t>(column % 2)]
                                                [static_cast<std::size_t>(form)];
            const BuiltActor hero = BuildAnimatedChibiHero(look);
            ASSERT_TRUE(hero.Root);
            // Columns are 0.82 apart and centred, so an even row runs from -2.87 to 2.87. The
            // middle row is shifted by half a column, 0.41, so that its heroes show in the gaps.
            // The half turn makes them face the camera, which stands at negative z.
            hero.Root->setPositionAndRotation(
                {(static_cast<float>(column) - 3.5f + 0.5f * static_cast<float>(form % 2)) * 0.82f, 0,
                 static_cast<float>(form) * 1.25f - 1.2f},
                eng::euler({0, 180, 0}));
        }
    }
    frame("heroes_of_all_classes");
}

// Two entries are the least that leave a player a choice, so a pool with a single part fails as
// well as an empty one.
TEST_F(HeroArt, OffersSomethingOfEveryKindToEveryone) {
    for (const Occupation occupation : kOccupations) {
        for (int gender = 0; gender < 2; ++gender) {
            for (const AvatarPart type :
                 {AvatarPart::Skin, AvatarPart::Eye, AvatarPart::Mouth, AvatarPart::Nose, AvatarPart::Hair,
                  AvatarPart::Outerwear, AvatarPart::Trousers})
                EXPECT_GE(GetCreationPartPool(occupation, gender, static_cast<int>(type)).size(), 2u)
                    << NumberOf(occupation) << gender << static_cast<int>(type);
        }
    }
}

// Guards against vertices that would be dragged along by a distant bone or by a limb of the other
// side when the hero moves.
TEST(HeroBody, IsSkinnedToNearbyBones) {
    const sample::MeshFile body = sample::HeroBodyMesh();
    const sample::Shape& shape = body.pieces[0].shape;
    ASSERT_EQ(shape.weights.size(), shape.positions.size());
    for (std::size_t i = 0; i < shape.positions.size(); ++i) {
        const eng::BoneWeight& weight = shape.weights[i];
        float sum = 0;
        // Each vertex has four weights. Those below 0.1 still count towards the sum, which must be
        // 1, but pull too little for the position checks to matter.
        for (std::size_t k = 0; k < 4; ++k) {
            sum += weight.weight[k];
            if (weight.weight[k] < 0.1f) continue;
            const sample::HeroBone& bone = sample::kHeroSkeleton.at(weight.bone[k]);
            // The second check multiplies the two x positions, so opposite sides give a negative
            // product and a bone on the centre line gives 0. The tolerance lets a vertex cross the
            // middle slightly: 0.1 times -0.01 passes, 0.1 times -0.05 does not.
            ASSERT_LT(glm::distance(bone.position, shape.positions[i]), 0.26f) << bone.name;
            // Nothing of the right side follows the left one.
            ASSERT_GE(bone.position.x * shape.positions[i].x, -0.002f) << bone.name;
        }
        ASSERT_NEAR(sum, 1, 0.001f);
    }
}

} // namespace
