/*
 * Checks how avatars are put together from small made-up meshes, pictures, skeletons and clips
 * that each test mounts in the virtual archive. The first group covers weights, textures and the
 * parts of a card, the second what moves with a hero: face, weapons, glow, wings and pets, and
 * finally bosses. Content has to be mounted before the code that loads it runs. Tests that need a
 * player's own look create LumivexGameSystems over preferences in memory and clear the scene at
 * the end.
 */
#include "avatar/actors/boss_builder.h"
#include "avatar/actors/weapon_mount.h"
#include "avatar/art_folder.h"
#include "avatar/card_dresser.h"
#include "avatar/cards/effective_card.h"
#include "avatar/companions/pet_companion.h"
#include "avatar/companions/refit_glow.h"
#include "avatar/face/face_animator.h"
#include "avatar/parts/rigid_parts.h"
#include "avatar/parts/skinned_part.h"
#include "avatar/textures/face_decals.h"
#include "avatar/textures/skin_texture.h"
#include "avatar/wings/wing_flap.h"
#include "avatar/wings/wing_mount.h"
#include "content/catalogs/card_catalog.h"
#include "content/catalogs/model_catalog.h"
#include "engine/clock.h"
#include "engine/graphics/texture_device.h"
#include "engine/mesh.h"
#include "models/material_factory.h"
#include "progression/cards/diy_appearance.h"
#include "progression/cards/diy_profile.h"
#include "progression/game_systems.h"
#include "tests/models/animation_fixture.h"
#include "tests/support/preferences_in_memory.h"
#include "tools/sample_content/formats/image_file.h"
#include "tools/sample_content/formats/mesh_file.h"

#include <gmock/gmock.h>

using namespace lumivex;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class AvatarParts : public AnimationTest {
protected:
    // The bytes are always TGA, even where the path ends in .dds, so loading these pictures must
    // not depend on the ending.
    static void PutPicture(const std::string& path, const eng::Bitmap& picture) {
        auto& archive = LumivexDataManager::Instance()->Archives().EnsureVirtualPdeMounted();
        archive.MountVirtualRaw("check", path, sample::TgaFile(picture));
    }
    /// A box bound to one bone; without a bone it is not skinned.
    static void PutMesh(const std::string& id, const std::string& bone = {},
                        const glm::vec3& place = glm::vec3(0), const glm::vec3& size = glm::vec3(0.2f)) {
        sample::Shape box = sample::Box(size).Move(place).Paint(sample::Tone::Blue);
        // Every corner gives its full weight to bone index 0, which the list of names below ties
        // to the wanted bone. Weights and names therefore have to be set together.
        if (!bone.empty()) box.weights.assign(box.positions.size(), {{0, 0, 0, 0}, {1, 0, 0, 0}});
        sample::MeshFile file = sample::PaletteMesh(box);
        if (!bone.empty()) file.bones = {bone};
        Put(id + ".mesh.cache", file.Bytes());
    }
    /// The names of a character's skinned parts, in the order of attachment.
    static std::vector<std::string> SkinnedParts(const eng::Object& character) {
        std::vector<std::string> names;
        for (const auto& child : character.children()) {
            if (child->get<eng::SkinnedRenderer>()) names.push_back(child->name());
        }
        return names;
    }
};

TEST_F(AvatarParts, HairSwingsMoreAtTheBackThanOverTheFace) {
    const auto hero = MakeHero();
    const std::string id = AvatarArt("head/hair/mesh_test");
    PutMesh(id, "head", {0, 1.1f, 0}, {0.3f, 0.3f, 0.3f});
    // The same option is used when trinkets are compared below; it lets the attachment move part
    // of the weights to spring bones.
    const auto hair = AttachSkinnedMeshPart(hero->object(), *hero, id, {.AllowSecondaryClothWeights = true});
    ASSERT_TRUE(hair);
    const eng::Mesh::Data& data = hair->get<eng::SkinnedRenderer>()->mesh()->data();
    // Finds the largest share of the hair tip bone among the corners of one side. The box reaches
    // 0.15 to either side of its middle, so z above 0.1 picks its front face. All four slots are
    // searched, because the bone may sit in any of them.
    const auto share = [&](bool front) {
        float most = 0;
        for (std::size_t i = 0; i < data.positions.size(); ++i) {
            if ((data.positions[i].z > 0.1f) != front) continue;
            for (std::size_t k = 0; k < 4; ++k) {
                if (data.weights[i].bone[k] == BoneRig::SecondaryHairTipBoneIdx)
                    most = std::max(most, data.weights[i].weight[k]);
            }
        }
        return most;
    };
    EXPECT_GT(share(false), 0.5f);
    EXPECT_GT(share(true), 0);
    EXPECT_GT(hero->DebugSecondaryWeightedVertexCount, 0);
    // A mesh that does not exist yields an empty handle and no half-made part.
    EXPECT_FALSE(AttachSkinnedMeshPart(hero->object(), *hero, "mesh/none"));
}

TEST(BoneWeights, AreRedistributedForASpringBone) {
    // Four bones are already in use, so one has to go when bone 70 joins. The asked share of 0.9
    // is cut to 0.8, and the sum of 1 shows that the remaining bones share the other 0.2.
    const eng::BoneWeight three{{1, 2, 3, 4}, {0.5f, 0.3f, 0.1f, 0.1f}};
    const eng::BoneWeight blended = BlendBoneWeightWithSecondary(three, 70, 0.9f);
    EXPECT_EQ(blended.bone, (std::array<std::uint16_t, 4>{70, 1, 2, 3})) << "the fourth bone gives way";
    EXPECT_FLOAT_EQ(blended.weight[0], 0.8f) << "never more than that";
    EXPECT_NEAR(blended.weight[0] + blended.weight[1] + blended.weight[2] + blended.weight[3], 1, 1e-5f);
    // A negative share leaves the weight exactly as it was.
    EXPECT_EQ(BlendBoneWeightWithSecondary(three, 70, -1), three);
    // Scaled by 0.8, the shares 0.6, 0.3 and 0.1 come to 0.48, 0.24 and 0.08, which puts the new
    // bone with its 0.2 in third place.
    const eng::BoneWeight mixed{{1, 2, 3, 0}, {0.1f, 0.6f, 0.3f, 0}};
    EXPECT_EQ(BlendBoneWeightWithSecondary(mixed, 70, 0.2f).bone, (std::array<std::uint16_t, 4>{2, 3, 70, 1}))
        << "the strongest first, whatever the order was";
    // An all-zero weight has nothing to scale. The spring bone is expected in the first slot and 1
    // - 0.3 = 0.7 in the second, so this case is not ordered by strength.
    const eng::BoneWeight none = BlendBoneWeightWithSecondary({}, 70, 0.3f);
    EXPECT_EQ(none.bone[0], 70);
    EXPECT_FLOAT_EQ(none.weight[1], 0.7f);
}

/// A grid whose cells are told apart by their red.
eng::Bitmap Grid(int columns, int rows, int cell) {
    eng::Bitmap picture(columns * cell, rows * cell);
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            // Rows count from the bottom while y starts at the other end: with four rows, y 0 lies
            // in row 3. The red is ten times the column plus the row, so up to ten rows stay
            // distinct.
            const int row = rows - 1 - y / cell;
            picture.at(x, y) = {static_cast<std::uint8_t>(x / cell * 10 + row), 0, 0, 255};
        }
    }
    return picture;
}

TEST_F(AvatarParts, FaceFramesAreCutFromTheirGrid) {
    eng::Bitmap grid = Grid(4, 4, 64);
    // Only the alpha is cleared. The cell keeps its red of 13, so a frame cut from it by mistake
    // would show up below.
    for (int y = 0; y < 64; ++y) {
        for (int x = 64; x < 128; ++x) grid.at(x, y).a = 0; // column 1, row 3 is empty
    }
    PutPicture(AvatarArt("head/eye/tex_test_c.dds"), grid);
    AvatarPartSpec eye;
    eye.Name = "test";
    FaceDecalSheet art({"eye", eye, kEyeGrid, 7, 0});
    const auto red = [&](int column, int row) {
        return art.BuildFaceDecalFrameTexture(column, row)->bitmap().at(32, 32).r;
    };
    EXPECT_EQ(red(0, 0), 0);
    EXPECT_EQ(red(2, 1), 21);
    // Column 9 is brought back to 3, the last of the grid, which gives 3 * 10 + 0.
    EXPECT_EQ(red(9, 0), 30) << "outside counts as the last one";
    // Asked twice, so that a repeated request has to give the same answer as the first.
    for (int time = 0; time < 2; ++time)
        EXPECT_EQ(red(1, 3), 0) << "the first frame stands in for an empty one";
    const eng::Bitmap& frame = art.BuildFaceDecalFrameTexture()->bitmap();
    // The outermost two columns of pixels are made clear, although the grid is opaque there.
    EXPECT_EQ(frame.at(1, 30).a, 0);
    EXPECT_EQ(frame.at(2, 30).a, 255);
    AvatarPartSpec missing;
    missing.Name = "missing";
    EXPECT_FALSE(FaceDecalSheet({"eye", missing, kEyeGrid, 7, 0}).BuildFaceDecalFrameTexture());
}

TEST_F(AvatarParts, MouthsStayAtOneHeight) {
    // Draws a bar two rows high, so its height can be read from the alpha of single rows.
    const auto mouth = [](int row) {
        eng::Bitmap picture(32, 32);
        for (int x = 8; x < 24; ++x) picture.at(x, row) = picture.at(x, row + 1) = {200, 0, 0, 255};
        return eng::Texture::create(picture);
    };
    const auto reference = mouth(16), high = mouth(22), near = mouth(17);
    // The bar at rows 22 and 23 has to move by six to reach the reference at 16 and 17, which
    // leaves row 22 clear. A bar only one row off is not worth a new texture, and the very same
    // one comes back.
    const auto aligned = AlignDecalFrameVerticallyToReference(high, reference, "check_high");
    EXPECT_EQ(aligned->bitmap().at(10, 16).a, 255);
    EXPECT_EQ(aligned->bitmap().at(10, 22).a, 0);
    EXPECT_EQ(AlignDecalFrameVerticallyToReference(near, reference, "check_near"), near);
}

TEST(FaceDecals, NosesAreMadeToFit) {
    AvatarPartSpec nose;
    nose.Name = "X_Jiu_Nose";
    // Each value here is one that the function replaces: a scale of zero, an offset too far to the
    // side and a colour close to black. The expected numbers pin its results, so a change of its
    // constants has to be repeated here.
    nose.LeftScale = glm::vec2(0);
    nose.LeftOffset = {0.3f, 0};
    nose.C1 = {0.01f, 0.01f, 0.01f};
    const AvatarPartSpec fit = NormalizeNoseSpec(nose);
    EXPECT_EQ(fit.LeftScale, glm::vec2(16.8f));
    EXPECT_NEAR(fit.LeftOffset.x, 0.15f, 1e-6f);
    EXPECT_NEAR(fit.LeftOffset.y, -0.2847f, 1e-6f);
    EXPECT_FLOAT_EQ(fit.C1.r, 0.36f);
    // With the mirror flag set, both axes are turned around: 0.2 becomes 0.8 and 0.3 becomes 0.7.
    const auto mirrored = MakeFaceUvTransform({0, 0}, 0, {1, 1}, true, {1, 1});
    EXPECT_NEAR(mirrored({0.2f, 0.3f}).x, 0.8f, 1e-6f);
    EXPECT_NEAR(mirrored({0.2f, 0.3f}).y, 0.7f, 1e-6f);
}

TEST_F(AvatarParts, HeroesWithTheSameCardNumberWearTheirOwnClothes) {
    PutPicture(AvatarArt("dress/trousers/tex_a_c.dds"), eng::Bitmap(8, 8, {255, 0, 0, 255}));
    PutPicture(AvatarArt("dress/trousers/tex_b_c.dds"), eng::Bitmap(8, 8, {0, 255, 0, 255}));
    AvatarCardDefinition first;
    first.Sid = 950001;
    first.EditRevision = 2;
    first.DressLayers.emplace_back().Name = "trousers/a";
    // A copy with the same card number and the same revision, so only the name of the trousers
    // tells the two apart.
    AvatarCardDefinition second = first;
    second.DressLayers[0].Name = "trousers/b";
    // Nobody reads the texture later on, but here it still waits for a device.
    const auto middle = [](const AvatarCardDefinition& card, bool dressed = true,
                           const CustomAvatarDiyProfile* diy = nullptr) {
        // Pixel (99, 99) lies where the trousers cover the body, so its colour tells which pair
        // was painted, or that none was.
        return BuildBodyAndHeadSkinTexture(card, dressed, diy, {})->device().bitmap.at(99, 99);
    };
    EXPECT_EQ(middle(first).r, 255);
    EXPECT_EQ(middle(second).g, 255);
    // Comparing the handles shows that equal input gives one shared texture and not merely an
    // equal picture.
    EXPECT_EQ(BuildBodyAndHeadSkinTexture(first, true, nullptr, {}),
              BuildBodyAndHeadSkinTexture(first, true, nullptr, {}));
    EXPECT_EQ(middle(first, false).r, 204) << "the head wears no trousers";

    // Differs from the first card in its number and its trousers. Neither may matter for the
    // undressed head, so the same texture is expected.
    AvatarCardDefinition other = second;
    other.Sid = 950002;
    EXPECT_EQ(BuildBodyAndHeadSkinTexture(other, false, nullptr, {}),
              BuildBodyAndHeadSkinTexture(first, false, nullptr, {}))
        << "equal faces are one";

    // An official card, and one of another player under its number.
    const auto official = std::make_shared<AvatarCardDefinition>(first);
    official->Sid = 100001;
    official->EditRevision = 0;
    // The catalogue shares this object, so later changes to the card through the pointer are seen
    // there too.
    LumivexDataManager::Instance()->Cards().AvatarCards = {official};
    AvatarCardDefinition pretender = *official;
    pretender.DressLayers[0].Name = "trousers/b";
    EXPECT_EQ(middle(pretender).g, 255);
    EXPECT_EQ(middle(*official).r, 255);
    // Equal content at another address must still find the same texture.
    const AvatarCardDefinition copy = *official;
    EXPECT_EQ(BuildBodyAndHeadSkinTexture(copy, true, nullptr, {}),
              BuildBodyAndHeadSkinTexture(*official, true, nullptr, {}));

    // Clears the clothes of the card in the catalogue itself, after textures were already built
    // from it; the result must not come from those.
    official->DressLayers.clear();
    CustomAvatarDiyProfile diy;
    diy.SetPart(static_cast<int>(AvatarPart::Trousers), "b");
    EXPECT_EQ(middle(*official, true, &diy).g, 255) << "own trousers over a card without any clothes";
    PutPicture(AvatarArt("decal/tex_star_c.dds"), eng::Bitmap(8, 8, {0, 0, 255, 255}));
    diy.SetPart(static_cast<int>(AvatarPart::Decal), "star");
    EXPECT_EQ(middle(*official, false, &diy).b, 255) << "the head has the own decal and no trousers";
}

TEST_F(AvatarParts, HairIsAttachedBeforeTheHelmet) {
    PutMesh(AvatarArt("head/hair/mesh_curls"), "head");
    PutMesh(AvatarArt("head/helmet/mesh_cap"), "head");
    AvatarCardDefinition card;
    card.Hair.Name = "curls";
    card.Helmet.Name = "cap";
    const auto hero = MakeHero();
    ASSERT_TRUE(BuildCardOntoCharacter(&hero->object(), hero.get(), &card, {}, false));
    // The matcher compares the order too, and the children keep the order in which they were
    // attached.
    EXPECT_THAT(SkinnedParts(hero->object()), ElementsAre(HasSubstr("curls"), HasSubstr("cap")));
}

TEST_F(AvatarParts, TrinketsThatLookAlikeAreOnePart) {
    PutPicture(sample::kPalettePath, eng::Bitmap(8, 8, {255, 0, 0, 255}));
    PutMesh(AvatarArt("trinket/upperbody/mesh_bag"), "chest");
    PutMesh(AvatarArt("trinket/upperbody/mesh_cape"), "chest");
    PutMesh(AvatarArt("trinket/lowerbody/mesh_belt"), "hip");
    AvatarCardDefinition card;
    // The cape has a colour slot of its own, while bag and belt can share one material and are
    // joined even though they come from different lists.
    card.TrinketsUpper = {{.Name = "bag"}, {.Name = "cape", .ColorCount = 1}};
    card.TrinketsLower = {{.Name = "belt"}};
    const auto dressed = [&] {
        const auto hero = MakeHero();
        EXPECT_TRUE(BuildCardOntoCharacter(&hero->object(), hero.get(), &card, {}, false));
        // The joined part carries the name of its first piece, so the belt no longer appears under
        // its own.
        EXPECT_THAT(SkinnedParts(hero->object()), ElementsAre("mesh_bag", "mesh_cape"))
            << "a colour of its own keeps the cape apart";
        return hero;
    };
    const auto hero = dressed();
    const auto joined = hero->object().find("mesh_bag")->get<eng::SkinnedRenderer>()->mesh();
    // A second hero gets the very same mesh object, not a second joined copy.
    EXPECT_EQ(dressed()->object().find("mesh_bag")->get<eng::SkinnedRenderer>()->mesh(), joined);

    // The pieces are attached singly and laid out triangle corner by triangle corner, bag before
    // belt. Going through the indices makes the comparison independent of how the joined mesh
    // numbers or shares its vertices.
    eng::Mesh::Data expected;
    for (const char* name : {"trinket/upperbody/mesh_bag", "trinket/lowerbody/mesh_belt"}) {
        const auto alone = AttachSkinnedMeshPart(hero->object(), *hero, AvatarArt(name),
                                                 {.AllowSecondaryClothWeights = true});
        const eng::Mesh::Data& data = alone->get<eng::SkinnedRenderer>()->mesh()->data();
        for (const std::uint32_t corner : data.submeshes[0]) {
            expected.positions.push_back(data.positions[corner]);
            expected.weights.push_back(data.weights[corner]);
        }
    }
    const eng::Mesh::Data& data = joined->data();
    // The sizes have to agree before the loop, which reads both lists by the same index.
    ASSERT_EQ(data.submeshes[0].size(), expected.positions.size());
    for (std::size_t i = 0; i < expected.positions.size(); ++i) {
        EXPECT_EQ(data.positions[data.submeshes[0][i]], expected.positions[i]);
        EXPECT_EQ(data.weights[data.submeshes[0][i]], expected.weights[i]);
    }
}

TEST_F(AvatarParts, EarsShowWhenAMaskIsTakenOff) {
    PutMesh(AvatarArt("head/ear/mesh_avatar_ear_left"));
    // Declared before the game systems are created, so that they find these preferences, and kept
    // until the test ends.
    const PreferencesInMemory stored;
    CustomAvatarDiyProfile& diy =
        eng::Object::create("player")->add<LumivexGameSystems>()->Appearance().AvatarDiy();
    AvatarCardDefinition card;
    card.Helmet.Name = "tinman_helmet";
    // The case without an own skin comes first, because the part stays in the profile once it is
    // set.
    for (const bool hasOwnSkin : {false, true}) {
        if (hasOwnSkin) diy.SetPart(static_cast<int>(AvatarPart::Skin), "onecolor_skin");
        const auto hero = MakeHero();
        ASSERT_TRUE(BuildCardOntoCharacter(&hero->object(), hero.get(), &card, {}, true));
        // The mesh exists in both rounds, so a missing ear is a decision of the dresser and not a
        // failed load.
        EXPECT_EQ(!!hero->object().findInSubtree("Ear_L"), hasOwnSkin);
    }
    eng::clearScene();
}

TEST_F(AvatarParts, EarsFollowTheOwnSkinWhateverTheyAreCalled) {
    // The palette serves as its own mask, so its red takes the first colour.
    PutPicture(sample::kPalettePath, eng::Bitmap(8, 8, {255, 0, 0, 255}));
    for (const char* ear : {"avatar_ear", "pointed_ear"}) PutMesh(AvatarArt("head/ear/mesh_", ear, "_left"));
    const PreferencesInMemory stored;
    CustomAvatarDiyProfile& diy =
        eng::Object::create("player")->add<LumivexGameSystems>()->Appearance().AvatarDiy();
    const auto card = std::make_shared<AvatarCardDefinition>();
    // Catalogue and test share this card, so the ear names set in the loop reach both.
    LumivexDataManager::Instance()->Cards().AvatarCards = {card};
    card->Skin.Name = "onecolor_skin";
    // The card brings an ear colour of its own, which the colour of the player's skin has to
    // override.
    card->Ear.ColorCount = 1;
    // Dresses a fresh hero and reads one pixel of the left ear. The flag decides whether the
    // player's own look is laid over the card.
    const auto red = [](const AvatarCardDefinition& worn, bool customized) {
        const auto hero = MakeHero();
        EXPECT_TRUE(BuildCardOntoCharacter(&hero->object(), hero.get(), &worn, {}, customized));
        const auto ear = hero->object().findInSubtree("Ear_L")->get<eng::MeshRenderer>();
        return ear->materials().front()->mainTexture()->device().bitmap.at(0, 0).r;
    };
    for (const char* skin : {"onecolor_skin", "twocolor_skin"}) {
        for (const char* ear : {"", "avatar_ear", "pointed_ear"}) {
            card->Ear.Name = ear;
            diy.SetPart(static_cast<int>(AvatarPart::Skin), skin, eng::Color(0.2f, 0, 0));
            // 102 of 255 is 0.4, twice the 0.2 that was set as the skin's red.
            EXPECT_EQ(red(*card, true), 102) << skin << ear;
            // Other players get a card with the look already merged into it, so it is worn here
            // with the flag off and must give the same colour.
            const AvatarCardRef seen = BuildEffectiveCardDefinition(Occupation::Guardian, 0, 0, 0, &diy, {});
            EXPECT_EQ(red(*seen, false), 102) << "seen by others: " << skin << ear;
        }
    }
    eng::clearScene();
}

TEST_F(AvatarParts, OnlyTheMovableChannelOfACustomLookGivesMovableTrinkets) {
    // Both meshes are there, so the missing moon below cannot be blamed on a missing file.
    for (const char* name : {"trinket/movable/mesh_star", "trinket/movable/mesh_moon"})
        PutMesh(AvatarArt(name), "head");
    const PreferencesInMemory stored;
    CustomAvatarDiyProfile& diy =
        eng::Object::create("player")->add<LumivexGameSystems>()->Appearance().AvatarDiy();
    diy.SetPart(static_cast<int>(AvatarPart::MovableTrinket), "custom/star");
    diy.SetPart(static_cast<int>(AvatarPart::AboveNeckTrinket), "custom/moon");
    const AvatarCardDefinition card;
    const auto hero = MakeHero();
    ASSERT_TRUE(BuildCardOntoCharacter(&hero->object(), hero.get(), &card, {}, true));
    EXPECT_THAT(SkinnedParts(hero->object()), ElementsAre(HasSubstr("star")));
    eng::clearScene();
}

TEST_F(AvatarParts, FacesBlinkUnlessAnExpressionIsSet) {
    const auto root = eng::Object::create("hero");
    const auto eye = root->add<eng::MeshRenderer>(
        eng::shapeMesh(eng::Shape::Quad), std::vector{eng::Material::create(SafeFindFallbackShader())});
    const auto face = root->add<ChibiFaceExpressionAnimator>();
    face->LeftEyeRenderer = eye;
    // Named after their index, so that a test can tell from the texture's name which frame is
    // shown.
    for (int i = 0; i < 4; ++i)
        face->EyeFrames.push_back(eng::Texture::create(eng::Bitmap(4, 4), false, fmt::format("{}", i)));
    face->InitializeFrames();
    // Frames are shown through an override on the renderer and not by changing the material, so
    // this is where to look.
    const auto shown = [&] { return eye->overrides().find("_MainTex")->texture->name(); };
    EXPECT_EQ(shown(), "0");
    bool closed = false;
    // 300 steps of 0.016 s make 4.8 s, in which frame 2, the closed eye, has to turn up at least
    // once.
    for (int i = 0; i < 300; ++i) {
        face->StepAnimation(0.016f);
        closed |= shown() == "2";
    }
    EXPECT_TRUE(closed) << "within five seconds";
    // Asks for eye frame 3 for one second. After 0.9 s it still holds; the next 0.2 s pass the
    // limit and the face goes back to its own rhythm.
    face->SetExpressionState(3, 0, 1);
    face->StepAnimation(0.9f);
    EXPECT_EQ(shown(), "3");
    face->StepAnimation(0.2f);
    EXPECT_NE(shown(), "3");
}

TEST_F(AvatarParts, TheCloakHidesTheFaceUntilItIsRemoved) {
    const auto root = eng::Object::create("hero");
    const auto own = eng::Material::create(SafeFindFallbackShader()),
               cloak = eng::Material::create(SafeFindFallbackShader());
    // Both materials use the same shader, and this name sets the cloak apart.
    cloak->setName("StealthGhostCloakMat");
    const auto eye = root->add<eng::MeshRenderer>(eng::shapeMesh(eng::Shape::Quad), std::vector{own});
    const auto face = root->add<ChibiFaceExpressionAnimator>();
    face->RightEyeRenderer = eye;
    face->EyeFrames = {eng::Texture::create(eng::Bitmap(4, 4))};
    face->InitializeFrames();
    eye->setMaterials({cloak});
    // The override has to go while the cloak is on, since it would paint the eye's texture over
    // the cloak. Once the own material is back, another refresh must set it again.
    face->ForceRefreshFaceFrames();
    EXPECT_TRUE(eye->overrides().empty());
    eye->setMaterials({own});
    face->ForceRefreshFaceFrames();
    EXPECT_TRUE(eye->overrides().find("_MainTex"));
}

TEST_F(AvatarParts, WeaponsAreSwappedWithAllTheirParts) {
    PutMesh("mesh/weapon/smg_01/rv1_lod0");
    PutMesh("mesh/weapon/smg_01/mz1_lod0");
    PutMesh("mesh/weapon/shield_01/rvr1_lod0");
    PutMesh("mesh/weapon/shield_01/rvl1_lod0");
    // Built after the meshes are mounted, so that it can find these weapons.
    LumivexDataManager::Instance()->Models().BuildModelCatalog();
    const auto hero = MakeHero();
    const WeaponSockets sockets = CreateWeaponSockets(hero->object(), *hero);
    const auto count = [](const eng::Ref<eng::Object>& socket) { return socket->childCount(); };

    const auto tip = EquipWeaponOnSockets(sockets.Right, sockets.Left, "smg_01", 0);
    ASSERT_TRUE(tip);
    EXPECT_NEAR(glm::distance(tip->localPosition(), glm::vec3(0, 0.14f, 0.52f)), 0, 1e-5f);
    EXPECT_EQ(count(sockets.Right), 3) << "the gun, its magazine and the muzzle";
    // The right hand falls from three children to two, its mesh and the muzzle, which shows that
    // the old weapon was removed and not added to.
    EquipWeaponOnSockets(sockets.Right, sockets.Left, "shield_01", 20);
    EXPECT_EQ(count(sockets.Right), 2);
    EXPECT_EQ(count(sockets.Left), 1);
    // Level 20 is high enough for a glow, and the left hand's piece must have one as well.
    EXPECT_TRUE(sockets.Left->child(0)->find("WeaponRefitVfx"));
    EXPECT_FALSE(EquipWeaponOnSockets(sockets.Right, sockets.Left, "", 0));
    EXPECT_EQ(count(sockets.Right) + count(sockets.Left), 0);
}

TEST_F(AvatarParts, GlowsGrowWithTheRefit) {
    PutMesh("mesh/weapon/smg_01/rv1_lod0");
    // The levels lie on both sides of each threshold: a glow begins at 10 and changes at 16 and at
    // 20. The node counts fix the make-up of each tier, so a changed effect needs new numbers.
    const struct {
        int level, tier, nodes;
    } cases[] = {{9, 0, 0}, {10, 1, 19}, {15, 1, 19}, {16, 2, 24}, {19, 2, 24}, {20, 3, 31}};
    const auto weapon = eng::Object::create("weapon");
    // One weapon goes through all levels, so each glow has to replace the one before; otherwise
    // the children would add up.
    for (const auto& [level, tier, nodes] : cases) {
        EXPECT_EQ(ResolveTier(level), tier) << level;
        AttachToWeapon(weapon, level, false, {});
        const auto glow = weapon->getInSubtree<WeaponRefitVfxController>();
        EXPECT_EQ(glow ? glow->DebugActiveVfxNodeCount() : 0, nodes) << level;
    }
    EXPECT_EQ(weapon->childCount(), 1) << "one glow takes the other's place";
}

TEST_F(AvatarParts, WingsFollowTheirOwner) {
    // Several wings borrow a skeleton and clips, not always from the same wing: wing25 takes the
    // skeleton of wing24 and the clips of wing23. Capitals and a trailing blank do not matter, and
    // wing77, which has no entry of its own, keeps its name for both.
    const struct {
        const char *token, *skeleton, *clips;
    } rigs[] = {{"wing13", "wing12", "wing12"},
                {"Wing25 ", "wing24", "wing23"},
                {"wing33", "wing33", "wing36"},
                {"wing77", "wing77", "wing77"},
                {"", "wing01", "wing01"}};
    for (const auto& [token, skeleton, clips] : rigs) {
        EXPECT_EQ(ResolveWingRigMapping(token).SkelToken, skeleton) << token;
        EXPECT_EQ(ResolveWingRigMapping(token).AnimFolder, clips) << token;
    }
    const std::string id = AvatarArt("indie/wing/mesh_wing07_indie_lod0");
    PutMesh(id, "chest", {}, {3, 0.5f, 0.1f});
    // The content is mounted under wing03, because that is where wing07 gets its skeleton and
    // clips.
    Put("skeleton/wing03.skel.cache",
        sample::SkeletonFile({{"root", -1}, {"chest", 0}, {"wing_l", 1}, {"wing_r", 1}}));
    PutClip("animation/character/indie/wing/wing03/idle.anim.cache");
    PutClip("animation/character/indie/wing/wing03/fly.anim.cache");
    PutClip("animation/character/indie/wing/wing03/regain.anim.cache");
    const auto hero = MakeHero();
    const auto mount = AttachWingToUpperBack(hero->object(), *hero, id);
    ASSERT_TRUE(mount);
    // The box is 3 wide, so a scale of 0.46 leaves about 1.38.
    EXPECT_NEAR(mount->localScale().x, 0.46f, 0.01f) << "three metres are too wide for this back";
    const auto flap = mount->get<WingFlapAnimator>();
    const auto clip = [&] { return std::string(flap->WingSkeleton->ActiveClipName()); };
    EXPECT_NE(clip().find("/idle."), std::string::npos);
    // The flag alone changes nothing yet; the clip is chosen in the next step. Leaving flight
    // passes through the regain clip first, and 25 steps of 0.016 s, 0.4 s in all, are enough to
    // finish it and return to idle.
    flap->IsActiveWingFlight = true;
    flap->StepFlap(0.016f);
    EXPECT_NE(clip().find("/fly."), std::string::npos);
    flap->IsActiveWingFlight = false;
    flap->StepFlap(0.016f);
    EXPECT_NE(clip().find("/regain."), std::string::npos);
    for (int i = 0; i < 25; ++i) flap->StepFlap(0.016f);
    EXPECT_NE(clip().find("/idle."), std::string::npos);

    PutMesh("mesh/scene/arena/ground");
    // The mesh exists, so the refusal is due to its path, which does not name a wing.
    EXPECT_FALSE(AttachWingToUpperBack(hero->object(), *hero, "mesh/scene/arena/ground"))
        << "other players say which wing they wear";
}

TEST_F(AvatarParts, AWingWithABrokenSkeletonStillFlaps) {
    const std::string id = AvatarArt("indie/wing/mesh_wing01_indie_lod0");
    PutMesh(id);
    // Forty equal bytes are no skeleton file. The wing must still be mounted, with its mesh
    // unskinned.
    Put("skeleton/wing01.skel.cache", eng::Bytes(40, 7));
    const auto hero = MakeHero();
    const auto mount = AttachWingToUpperBack(hero->object(), *hero, id);
    ASSERT_TRUE(mount && mount->find("wing01_Mesh"));
    // Without bones the flapping shows in the scale of the mount, so it is remembered before the
    // steps.
    const float scale = mount->localScale().x;
    for (int i = 0; i < 20; ++i) mount->get<WingFlapAnimator>()->StepFlap(0.016f);
    EXPECT_NE(mount->localScale().x, scale);
}

TEST_F(AvatarParts, PetsKeepUp) {
    // The species is the folder after "pet", in small letters. Where the file follows directly,
    // its name without the ending is taken.
    EXPECT_EQ(ExtractPetSpecies("mesh/character/pet/Dog/mesh_dog"), "dog");
    EXPECT_EQ(ExtractPetSpecies("pet/mesh_cat.mesh"), "mesh_cat");
    EXPECT_EQ(ExtractPetSpecies(""), "bird");
    const std::string id = AvatarArt("indie/pet/bird/mesh_bird");
    PutMesh(id);
    const auto pet = SpawnAnimatedPet(id, 0);
    ASSERT_TRUE(pet);
    const auto controller = pet->get<PetCompanionController>();
    EXPECT_FALSE(controller->HasSkeleton());
    // Level 0 is raised to 1, the lowest level a pet can have here.
    EXPECT_EQ(controller->PetLevel, 1);
    const auto away = [&](const glm::vec3& owner) { return glm::distance(pet->position(), owner); };
    controller->FollowOwner({9, 0, 0}, eng::kIdentity, 0, 0.016f);
    EXPECT_LT(away({9, 0, 0}), 1) << "from far away it jumps";
    // The pet is now within 6 of its owner. That is near enough to walk, so a single frame must
    // leave most of the way; the 90 frames that follow, 1.44 s, bring it close.
    controller->FollowOwner({14, 0, 0}, eng::kIdentity, 5, 0.016f);
    EXPECT_GT(away({14, 0, 0}), 4);
    for (int i = 0; i < 90; ++i) controller->FollowOwner({14, 0, 0}, eng::kIdentity, 0, 0.016f);
    EXPECT_LT(away({14, 0, 0}), 1);
    controller->TriggerHelpSkill();
    EXPECT_TRUE(pet->find("PetHelpClawFx")->active());
    // 25 steps of 0.08 s make two seconds, by which time the claw effect must have ended.
    for (int i = 0; i < 25; ++i) controller->StepPet(0.08f);
    EXPECT_FALSE(pet->find("PetHelpClawFx")->active());
}

TEST_F(AvatarParts, PetsMoveAtTheirOwnPace) {
    const std::string id = AvatarArt("indie/pet/dog/mesh_dog");
    PutMesh(id, "chest");
    Put("skeleton/dog.skel.cache", sample::SkeletonFile({{"root", -1}, {"pelvis", 0}, {"chest", 1}}));
    // 30 frames a second: in ten seconds the chest moves ten metres.
    PutClip("animation/character/indie/pet/dog/idle.anim.cache", 301, "chest", 10);
    // Measures how far the clip carries the chest in 60 frames, after five frames to settle. At
    // 1/60 s a frame that is one second and one metre; a pet stepped by its owner and by itself as
    // well would come to two.
    const auto moved = [&](const char* owner) {
        const auto pet = SpawnAnimatedPet(id, 1);
        pet->setParent(eng::Object::create(owner), eng::Keep::Local);
        const auto chest = pet->findInSubtree("chest");
        for (int i = 0; i < 5; ++i) eng::runFrame();
        const float before = chest->localPosition().x;
        for (int i = 0; i < 60; ++i) eng::runFrame();
        return chest->localPosition().x - before;
    };
    eng::clocks::fixFrameTime(1 / 60.0f);
    EXPECT_NEAR(moved("LumivexChibiHero"), 1, 0.05f);
    EXPECT_NEAR(moved("somebody who steps no pet"), 1, 0.05f);
    // The fixed frame time is shared by the whole program, so it is put back for the tests that
    // follow.
    eng::clocks::fixFrameTime(0);
}

TEST_F(AvatarParts, BossesCarryMoreWithEachStage) {
    const std::string folder = "mesh/character/thirdperson/boss/";
    for (const char* key : {"boss_01_01", "boss_01_02", "boss_01_03"})
        PutMesh(folder + key + "/mesh", "chest");
    // Skeleton and clips exist for the first boss only, so the later stages have to borrow them.
    Put("skeleton/boss_01_01.skel.cache",
        sample::SkeletonFile({{"root", -1}, {"chest", 0}, {"Gun_L", 1}, {"Gun_R", 1}}));
    PutClip(WeaponClipPath("boss_01_01", "stdidle"));
    PutClip(WeaponClipPath("boss_01_01", "stdborn"));
    for (const char* arm : {"lt", "rt", "hlt", "hrt", "hmt"}) {
        for (const char* stage : {"001", "002", "003"}) {
            // Yields names such as ba01armlt_001, used for the folder and the file alike. All arms
            // exist for all stages, so the number of weapons found is the builder's choice and not
            // a matter of missing files.
            const std::string name = fmt::format("ba01arm{}_{}", arm, stage);
            PutMesh(fmt::format("mesh/weapon/{0}/{0}", name));
        }
    }
    // Stages 2 and 3 carry more weapons than the skeleton has gun bones, so the others must find a
    // place without one.
    const struct { int stage, weapons; } cases[] = {{1, 2}, {2, 4}, {3, 5}};
    for (const auto& [stage, weapons] : cases) {
        const BuiltActor boss = BuildAnimatedBossOrMonster({}, stage, false);
        ASSERT_TRUE(boss.Animator);
        int found = 0;
        boss.Root->forSubtree(
            [&](eng::Object& object) { found += object.name().starts_with("BossWeapon_"); });
        EXPECT_EQ(found, weapons) << stage;
        EXPECT_TRUE(boss.Root->findInSubtree("BossSkinnedMesh"));
        // A boss enters with its birth clip, although the idle clip is there too.
        EXPECT_NE(boss.Animator->ActiveActionClipName().find("stdborn"), std::string_view::npos);
    }
    // No mesh is mounted for this boss. The root must still exist for callers to place, and the
    // empty animator tells them that nothing can be played.
    const BuiltActor broken = BuildAnimatedBossOrMonster(folder + "boss_09_01/mesh", 1, false);
    EXPECT_TRUE(broken.Root);
    EXPECT_FALSE(broken.Animator);
}

} // namespace
