#include "avatar/wings/wing_flap.h"
#include "avatar/wings/wing_mount.h"
#include "tests/avatar/hero_stage.h"

namespace lumivex {
namespace {

class WingPictures : public HeroStage {
protected:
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
        for (const bool back : {false, true}) {
            const Winged winged =
                With(wing, {1.5f * static_cast<float>(column), 0, back ? -1.8f : 0}, back ? 20.0f : 200.0f);
            ASSERT_TRUE(winged.flap) << wing;
            Run(winged, 0.5f);
        }
        ++column;
    }
    Look({3.75f, 2.3f, -10.5f}, {3.75f, 0.62f, -0.9f}, 19);
    frame("wings_standing");
}

TEST_F(WingPictures, InFlight) {
    setSize(1800, 1000);
    int column = 0;
    for (const char* wing : kWings) {
        for (const bool later : {false, true}) {
            const Winged winged = With(wing, {1.5f * static_cast<float>(column), later ? 1.6f : 0.25f, 0},
                                       later ? 30.0f : 150.0f);
            winged.hero.Animator->IsActivelyWingFlying = true;
            winged.hero.Animator->PlayFlyState();
            winged.flap->IsInBattle = winged.flap->IsActiveWingFlight = winged.flap->IsGlidingOrAirborne =
                true;
            Run(winged, later ? 1.02f : 0.75f);
        }
        ++column;
    }
    Look({3.75f, 1.9f, -9.2f}, {3.75f, 1.45f, 0}, 30);
    frame("wings_in_flight");
}

} // namespace
} // namespace lumivex
