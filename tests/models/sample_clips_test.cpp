#include "engine/clock.h"
#include "tests/models/animation_fixture.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/mount.h"
#include "tools/sample_content/package.h"

#include <cmath>

using namespace lumivex;

namespace {

class SampleClips : public AnimationTest {
protected:
    SampleClips() {
        eng::clocks::fixFrameTime(1 / 60.0f);
        eng::clocks::beginFrame();
        sample::Package package;
        sample::MakeHeroClips(package);
        sample::MakeBossClips(package);
        sample::Mount(package);
    }
    ~SampleClips() override { eng::clocks::fixFrameTime(0); }

    static eng::Object& Bone(const PdeSkeletonAnimator& hero, std::string_view name) {
        return *hero.Rig.Bone(hero.Rig.SkeletonData->BoneIndex(name));
    }
};

TEST_F(SampleClips, PlantedFeetDoNotSlideAndHandsHoldTheWeapon) {
    constexpr float speed = 3, dt = 1 / 60.0f;
    for (int heading = 0; heading < 360; heading += 45) {
        const auto hero = MakeHero();
        hero->SetInCombatStance(true);
        const glm::vec3 way = eng::forwardOfYaw(static_cast<float>(heading));
        float slid = 0, carried = 0;
        glm::vec3 last[2];
        for (int frame = 0; frame < 150; ++frame) {
            hero->UpdateLocomotion({.localMoveDir = {way.x, way.z}, .worldSpeedMps = speed});
            hero->object().setPosition(hero->object().position() + way * speed * dt);
            hero->StepAnimation(dt);
            EXPECT_LT(glm::distance(Bone(*hero, "hand_r").position(), Bone(*hero, "handweapon_r").position()),
                      0.05f);
            const char* feet[] = {"ankle_l", "ankle_r"};
            for (std::size_t i = 0; i < 2; ++i) {
                const glm::vec3 foot = Bone(*hero, feet[i]).position();
                if (frame > 60 && foot.y < 0.056f && last[i].y < 0.056f) {
                    slid += glm::distance(glm::vec2(foot.x, foot.z), glm::vec2(last[i].x, last[i].z));
                    carried += speed * dt;
                }
                last[i] = foot;
            }
        }
        EXPECT_GT(carried, 0.5f) << heading;
        EXPECT_LT(slid, 0.3f * carried) << heading;
    }
}

TEST_F(SampleClips, BossesStepThroughTheSameCode) {
    const auto boss = MakeHero("skeleton/boss_01_01.skel.cache");
    boss->WeaponAnimSet = "boss_01_01";
    float highest = 0;
    for (int frame = 0; frame < 60; ++frame) {
        boss->UpdateLocomotion({.localMoveDir = {0, 1}, .worldSpeedMps = 3});
        boss->StepAnimation(1 / 60.0f);
        highest = std::max(highest, Bone(*boss, "fl_leg").position().y);
    }
    EXPECT_GT(highest, 1.5f) << "it lifts its legs";
    boss->TriggerActionOverlay("stdshoot", {});
    Step(*boss, 0.1f);
    EXPECT_NE(boss->ActiveActionClipName(), "");
    boss->TriggerActionOverlay("stdunknown", {});
    EXPECT_NE(boss->ActiveActionClipName().find("stdshoot"), std::string_view::npos)
        << "bosses fall back on it";
}

} // namespace
