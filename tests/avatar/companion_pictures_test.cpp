/*
 * Stages heroes, wings, glowing weapons, pets and a throne, and hands each scene to picture()
 * under a name of its own, with a few checks on the way. The fixtures add helpers to HeroStage
 * that spawn an actor and step it by hand in frames of 1/60 s, so the phase of an animation
 * follows from the stepped time and not from the speed of the machine. Many actors are held only
 * by handles local to a loop, so the pictures count on the scene keeping them until the end of the
 * test.
 */
#include "avatar/companions/pet_companion.h"
#include "avatar/parts/skinned_part.h"
#include "avatar/wings/wing_flap.h"
#include "models/rank_throne.h"
#include "progression/chests/chest_catalog.h"
#include "tests/avatar/hero_stage.h"

#include <array>

namespace lumivex {
namespace {

class WingPictures : public HeroStage {
protected:
    // Body and wing have separate animators, so the wing's is kept beside the hero and both can be
    // stepped together.
    struct Winged {
        BuiltActor hero;
        eng::Ref<WingFlapAnimator> flap;
    };
    static Winged With(const std::string& wing, const glm::vec3& place, float yaw) {
        Winged winged;
        winged.hero = BuildAnimatedChibiHero(
            {.WeaponId = "smg_01",
             .WingMeshId = "mesh/character/thirdperson/avatar/indie/wing/mesh_" + wing + "_indie_lod0"});
        Place(winged.hero, place, yaw);
        winged.flap = winged.hero.Root->getInSubtree<WingFlapAnimator>(true);
        return winged;
    }
    // Advances body and wing by the same frames, so that both show the same moment. The time is
    // counted down and a remainder costs a whole step: 1.02 s is 61.2 frames and takes 62.
    static void Run(const Winged& winged, float seconds) {
        for (; seconds > 0; seconds -= 1 / 60.0f) {
            winged.hero.Animator->StepAnimation(1 / 60.0f);
            winged.flap->StepFlap(1 / 60.0f);
        }
        winged.hero.Animator->DisableAutoLateUpdate = true;
    }
};

constexpr const char* kWings[] = {"wing01", "wing03", "wing07", "wing12", "wing13", "wing17"};

TEST_F(WingPictures, Standing) {
    setSize(1800, 1000);
    int column = 0;
    for (const char* wing : kWings) {
        // Each wing appears twice in its column: from the front at z 0, and from behind at z -1.8,
        // nearer to the camera.
        for (const bool back : {false, true}) {
            const Winged winged =
                With(wing, {1.5f * static_cast<float>(column), 0, back ? -1.8f : 0}, back ? 20.0f : 200.0f);
            // Run calls through this handle, so an empty one has to end the test here.
            ASSERT_TRUE(winged.flap) << wing;
            Run(winged, 0.5f);
        }
        ++column;
    }
    // Six columns 1.5 apart reach from x 0 to 7.5, and the camera stands at their middle, 3.75. A
    // longer list of wings needs a new position.
    Look({3.75f, 2.3f, -10.5f}, {3.75f, 0.62f, -0.9f}, 19);
    picture("wings_standing");
}

/// Everything that chests hold.
TEST_F(WingPictures, WholeCollection) {
    setSize(2000, 1100);
    int place = 0;
    for (const PcChestFeaturedWing& wing : BuildAll40FeaturedWings()) {
        // Ten to a row, with the rows stacked upwards: place 23 is column 3 of row 2, at x 4.05
        // and y 3.4. The division has to stay in whole numbers, or the rows would climb like
        // stairs.
        const glm::vec3 at(1.35f * static_cast<float>(place % 10), 1.7f * static_cast<float>(place / 10), 0);
        const Winged winged = With(wing.WingId, at, 20);
        ASSERT_TRUE(winged.flap) << wing.WingId;
        Run(winged, 0.3f);
        ++place;
    }
    Look({6.1f, 3.6f, -17}, {6.1f, 3.15f, 0}, 28.5f);
    picture("wings_all");
}

TEST_F(WingPictures, InFlight) {
    setSize(1800, 1000);
    int column = 0;
    for (const char* wing : kWings) {
        for (const bool later : {false, true}) {
            const Winged winged = With(wing, {1.5f * static_cast<float>(column), later ? 1.6f : 0.25f, 0},
                                       later ? 30.0f : 150.0f);
            // Body and wing take their flight state from separate flags, so both sides are set,
            // and before Run, which turns them into a pose.
            winged.hero.Animator->IsActivelyWingFlying = true;
            winged.hero.Animator->PlayFlyState();
            winged.flap->IsInBattle = winged.flap->IsActiveWingFlight = winged.flap->IsGlidingOrAirborne =
                true;
            Run(winged, later ? 1.02f : 0.75f);
        }
        ++column;
    }
    Look({3.75f, 1.9f, -9.2f}, {3.75f, 1.45f, 0}, 30);
    picture("wings_in_flight");
}

TEST_F(WingPictures, TrailsBehindAFlyingHero) {
    setSize(1400, 700);
    // Aimed before anything flies, because the returned camera is switched off during the frames
    // below.
    eng::Camera& eye = Look({1.2f, 2.2f, -8}, {1.2f, 1.5f, 0}, 30);
    std::vector<Winged> flyers;
    for (const char* wing : {"wing01", "wing17"}) {
        // The size before the push is the index of the flyer: wing01 starts at y 2.1 and z 0,
        // wing17 at y 0.8 and z -0.5.
        const float place = static_cast<float>(flyers.size());
        flyers.push_back(With(wing, {-3.5f, 2.1f - 1.3f * place, -0.5f * place}, 90));
        flyers.back().hero.Animator->PlayFlyState();
        flyers.back().hero.Animator->IsActivelyWingFlying = true;
        flyers.back().flap->IsInBattle = flyers.back().flap->IsActiveWingFlight = true;
    }
    const BuiltActor standing = With("wing03", {3.6f, 0, 0}, 200).hero;
    eye.setEnabled(false); // the frames in between are not drawn
    // Whole engine frames are run here instead of Run, with the heroes moving between them.
    // Seventy moves of 0.07 carry each flyer 4.9 along x, from -3.5 to 1.4.
    for (int i = 0; i < 70; ++i) {
        for (const Winged& winged : flyers)
            winged.hero.Root->setPosition(winged.hero.Root->position() + glm::vec3(0.07f, 0, 0));
        eng::runFrame();
    }
    eye.setEnabled(true);
    EXPECT_FALSE(flyers[0].flap->FlightTrailVfxRoots.empty());
    EXPECT_FALSE(standing.Root->getInSubtree<WingFlapAnimator>(true)->AmbientEquipVfxRoots.empty());
    picture("wing_effects");
}

/// Weapons at the levels where their glow begins and changes.
class GlowPictures : public HeroStage {};

TEST_F(GlowPictures, RefittedWeapons) {
    setSize(1600, 900);
    Look({2.1f, 1.1f, -6.2f}, {2.1f, 0.72f, 0}, 27);
    int row = 0;
    // The first entry names its type and thereby fixes the element type of the list; the second
    // can then be a plain brace list. Both rows need three weapons, one for each level below.
    for (const auto& weapons :
         {std::array{"smg_01", "knives_01", "shield_01"}, {"sniperrifle_01", "rpg_01", "bow_01"}}) {
        for (const int level : {10, 16, 20}) {
            // Whole-number division turns the levels into columns: 10 / 6 - 1 is 0, 16 / 6 - 1 is
            // 1 and 20 / 6 - 1 is 2. Other levels need another formula, since the column also
            // picks the weapon.
            const int column = level / 6 - 1;
            const char* weapon = weapons[static_cast<std::size_t>(column)];
            const BuiltActor hero = BuildAnimatedChibiHero({.WeaponId = weapon, .WeaponRefitLevel = level});
            Place(hero,
                  {1.35f * static_cast<float>(column) + 0.65f * static_cast<float>(row), 0,
                   1.3f * static_cast<float>(row)},
                  140);
            hero.Animator->SetInCombatStance(true);
            Step(*hero.Animator, 0.5f);
            hero.Animator->DisableAutoLateUpdate = true;
        }
        ++row;
    }
    picture("weapon_glow");
}

/// Flashes, shots and glows begin there.
TEST_F(GlowPictures, MuzzlesLieAtTheWeaponsEnds) {
    for (const char* weapon : {"smg_01", "shotgun_05", "machinegun_01", "rpg_01", "sniperrifle_09",
                               "pistol_01", "knives_01", "grenadelauncher_01", "sprayer_01", "crossbow_01"}) {
        const BuiltActor hero = Hero({0, 0, 0}, weapon);
        const auto mesh = hero.WeaponSocketR->getInSubtree<eng::MeshRenderer>(true);
        ASSERT_TRUE(mesh) << weapon;
        const float end = mesh->mesh()->bounds().high().z;
        EXPECT_NEAR(hero.MuzzleTip->localPosition().z, end, 0.05f) << weapon;
    }
}

class PetPictures : public HeroStage {
protected:
    // The species serves as folder and as mesh name, so "cat" loads pet/cat/mesh_cat.
    static eng::Ref<PetCompanionController> Pet(const std::string& species, const glm::vec3& place, int level,
                                                float yaw = 160) {
        const auto pet = SpawnAnimatedPet(
            "mesh/character/thirdperson/avatar/indie/pet/" + species + "/mesh_" + species, level);
        pet->setPositionAndRotation(place, eng::euler(0, yaw, 0));
        return pet->get<PetCompanionController>();
    }
    static void Run(PetCompanionController& pet, float seconds) {
        for (; seconds > 0; seconds -= 1 / 60.0f) pet.StepPet(1 / 60.0f);
    }
};

TEST_F(PetPictures, WithAuraAndTricks) {
    setSize(1600, 900);
    Look({1.9f, 1.25f, -5.4f}, {1.9f, 0.55f, 0.3f}, 33);
    int row = 0;
    for (const char* species : {"bird", "cat"}) {
        const float z = row == 0 ? 0.9f : -0.5f;
        for (int column = 0; column < 5; ++column) {
            // Levels by column are 1, 1, 6, 6 and 12; column 1 is also turned to show the pet from
            // behind.
            const auto pet = Pet(species, {0.95f * static_cast<float>(column), row == 0 ? 0.25f : 0, z},
                                 column < 2   ? 1
                                 : column < 4 ? 6
                                              : 12,
                                 column == 1 ? 20.0f : 150.0f);
            ASSERT_TRUE(pet->HasSkeleton()) << species;
            if (column == 2) pet->SetShowroomMoving(true);
            // Every column runs 0.1 s longer than the one before, so neighbours are not caught in
            // the same phase. Column 3 then goes on to about 5 s, and column 4 is caught 0.62 s
            // into its help skill.
            Run(*pet, 0.5f + 0.1f * static_cast<float>(column));
            if (column == 3) Run(*pet, 4.2f);
            if (column == 4) {
                pet->TriggerHelpSkill();
                Run(*pet, 0.62f);
            }
        }
        ++row;
    }
    const BuiltActor hero = Hero({-0.9f, 0, 0.4f}, "smg_01", 170);
    Step(*hero.Animator, 0.5f);
    hero.Animator->DisableAutoLateUpdate = true;
    picture("pets");
}

TEST_F(PetPictures, RingsAndBadges) {
    setSize(1200, 700);
    for (const auto& [x, ring, badge] :
         {std::tuple{-0.45f, "ring01", "badge08"}, {0.45f, "ring07", "badge01"}}) {
        const BuiltActor hero = Hero({x, 0, 0}, "", 180);
        const std::string folder = "mesh/character/thirdperson/avatar/indie/";
        // A ring consists of a left and a right mesh, while the badge is a single one.
        for (const char* side : {"l", "r"})
            EXPECT_TRUE(AttachSkinnedMeshPart(*hero.Root, *hero.Animator,
                                              folder + "ring/mesh_" + ring + "_indie_" + side + "_lod0"));
        EXPECT_TRUE(
            AttachSkinnedMeshPart(*hero.Root, *hero.Animator, folder + "badge/mesh_" + badge + "_lod0"));
        hero.Animator->PlayDirectAvatarClip("idlea", true);
        Step(*hero.Animator, 0.5f);
        hero.Animator->DisableAutoLateUpdate = true;
    }
    Look({0, 0.85f, -2.2f}, {0, 0.6f, 0}, 32);
    picture("jewels");
}

// Uses the fixture only for its stage; there is no pet in this picture.
TEST_F(PetPictures, Throne) {
    setSize(900, 900);
    const auto throne = InstantiateRankThrone(9);
    ASSERT_TRUE(throne);
    throne->setPositionAndRotation({0, 0.752f, 0}, eng::euler(0, 165, 0));
    Look({0.3f, 1.5f, -4.4f}, {0, 0.85f, 0}, 32);
    picture("throne");
}

} // namespace
} // namespace lumivex
