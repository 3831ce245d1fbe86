/*
 * Plays the generated clips of heroes and bosses through the animator and checks what the joints
 * do and which clip is running. The fixture makes the clips and mounts them for each test, with
 * the frame time held at 1/60 of a second. Some tests follow joints frame by frame, others trigger
 * an action and compare the name of the active clip. One reads the game's source files to learn
 * which clips have to exist, so it needs the source tree at run time.
 */
#include "engine/clock.h"
#include "engine/text.h"
#include "tests/models/animation_fixture.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/mount.h"
#include "tools/sample_content/package.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <set>

using namespace lumivex;

namespace {

class SampleClips : public AnimationTest {
protected:
    SampleClips() {
        eng::clocks::fixFrameTime(1 / 60.0f);
        eng::clocks::beginFrame();
        sample::Package package;
        sample::MakeHeroClips(package);
        sample::MakeHeroActions(package);
        sample::MakeBossClips(package);
        sample::Mount(package);
    }
    // The fixed frame time belongs to the engine's clock, not to this fixture; left in place, it
    // would reach the tests that follow.
    ~SampleClips() override { eng::clocks::fixFrameTime(0); }

    static eng::Object& Bone(const PdeSkeletonAnimator& hero, std::string_view name) {
        // The name must be one that the skeleton has, as the bone found is dereferenced at once.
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
            // The hero is never turned, so local and world directions agree and heading 90 is a
            // step sideways. The test itself moves the object, 3 / 60 = 0.05 a frame, and does so
            // before StepAnimation, so that the joints are read at the new place.
            hero->UpdateLocomotion({.localMoveDir = {way.x, way.z}, .worldSpeedMps = speed});
            hero->object().setPosition(hero->object().position() + way * speed * dt);
            hero->StepAnimation(dt);
            EXPECT_LT(glm::distance(Bone(*hero, "hand_r").position(), Bone(*hero, "handweapon_r").position()),
                      0.05f);
            const char* feet[] = {"ankle_l", "ankle_r"};
            for (std::size_t i = 0; i < 2; ++i) {
                const glm::vec3 foot = Bone(*hero, feet[i]).position();
                // A foot counts as planted when it is below 0.056 in this frame and the last. The
                // first 61 frames, in which the gait sets in, are left out.
                if (frame > 60 && foot.y < 0.056f && last[i].y < 0.056f) {
                    slid += glm::distance(glm::vec2(foot.x, foot.z), glm::vec2(last[i].x, last[i].z));
                    // The way that the body covers meanwhile. A foot dragged along stiffly would
                    // slide just as far, so the limit is a share of it.
                    carried += speed * dt;
                }
                last[i] = foot;
            }
        }
        // Takes more than ten planted frames of 0.05 each, so that the ratio below doesn't rest on
        // a moment's contact.
        EXPECT_GT(carried, 0.5f) << heading;
        EXPECT_LT(slid, 0.3f * carried) << heading;
    }
}

/// The clips that the game's sources name: in full, or as a gesture, a dance or a card's pose.
std::set<std::string> ClipsNamedInSources() {
    // One of the four groups matches at a time, and the quotes at both ends make it a whole
    // literal: a name put together from parts is not found.
    const std::regex clip(
        "\"(?:(animation/character/[a-z0-9_/]+\\.anim\\.cache)|(gesture_[a-z0-9]+)|(dance[a-z])|"
        "(card_[0-9]+))\"");
    std::set<std::string> paths;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(LUMIVEX_PICTURES "/../../src")) {
        if (entry.path().extension() != ".cpp") continue;
        std::ifstream file(entry.path());
        const std::string text(std::istreambuf_iterator<char>(file), {});
        // The iterators point into text, so it has to be a named string that outlives the loop.
        for (std::sregex_iterator found(text.begin(), text.end(), clip), end; found != end; ++found) {
            const std::smatch& name = *found;
            paths.insert(name[1].matched   ? name[1].str()
                         : name[2].matched ? GestureClipPath(name[2].str())
                         : name[3].matched ? AvatarClipPath(name[3].str())
                                           : "animation/character/card/" + name[4].str() + ".anim.cache");
        }
    }
    return paths;
}

TEST_F(SampleClips, NoneIsMissing) {
    std::set<std::string> missing;
    for (const std::string& clip : ClipsNamedInSources()) {
        if (!LoadOrGetClip(clip)) missing.insert(clip);
    }
    // The dash tries these before the clips that every blade has.
    const std::string chibi = "animation/character/lx_chibi/";
    // The comparison is exact: it also fails once one of the four exists or is no longer named in
    // the sources.
    EXPECT_EQ(missing,
              (std::set{chibi + "phidot_luoihai.anim.cache", chibi + "phidot_maycua_satthu.anim.cache",
                        chibi + "st_spurt.anim.cache", chibi + "st_spurt_custom.anim.cache"}));
    for (const bool victory : {false, true}) {
        for (const bool best : {false, true})
            EXPECT_TRUE(MakeHero()->PlayLxChibiMatchEndClip(victory, best)) << victory << best;
    }
    for (const char* killer :
         {"knives_01", "sniperrifle_01", "shotgun_01", "shield_01", "rpg_01", "smg_01"}) {
        // Six killers by 21 styles, each with a fresh hero, and none may end in the standard
        // death.
        for (int style = 0; style < 21; ++style) {
            const auto hero = MakeHero();
            EXPECT_TRUE(hero->PlayLxChibiDeathClip(killer, false, style));
            EXPECT_NE(hero->ActiveClipName(), ChibiClipPath("death_standard")) << killer << style;
        }
    }
}

/// An action that a weapon lacks comes from another weapon, which is held elsewhere: the hands jump there.
TEST_F(SampleClips, EveryWeaponHasItsOwnActions) {
    constexpr const char* kHandling[] = {"stdchange",   "stdjumpdown", "stdrollforward", "stdrollfront",
                                         "stdrollback", "stdrollleft", "stdrollright"};
    const auto expect = [](const char* weapon, std::string_view action, std::string_view set) {
        const auto hero = MakeHero();
        hero->SetWeaponAnimFolderFromModel(weapon);
        hero->TriggerActionOverlay(action, {});
        EXPECT_EQ(hero->ActiveActionClipName(), WeaponClipPath(set, action)) << weapon;
    };
    // First the weapon's model, then the set that must supply the clip. Weapons with higher
    // numbers share set 01 of their family, while crossbow_01 uses that of crossbow_03.
    for (const auto& [weapon, set] : {std::pair{"smg_01", "smg_01"},
                                      {"shotgun_06", "shotgun_01"},
                                      {"machinegun_06", "machinegun_01"},
                                      {"sniperrifle_06", "sniperrifle_01"},
                                      {"rpg_02", "rpg_01"},
                                      {"grenadelauncher_02", "grenadelauncher_01"},
                                      {"sprayer_06", "sprayer_01"},
                                      {"crossbow_01", "crossbow_03"},
                                      {"pistol_02", "pistol_01"},
                                      {"bow_01", "bow_01"},
                                      {"grenade_01", "grenade_01"}}) {
        for (const char* action : kHandling) expect(weapon, action, set);
        for (const char* action : {"stdshoot", "stdreload"}) expect(weapon, action, set);
    }
    for (const char* action : kHandling) expect("shield_01", action, "shield_01");
    // Blades share their clips with the claws of mutants.
    for (const char* weapon : {"knives_01", "stick_sh01", "knives_sh01", "knives_sh03", "knives_sh06"}) {
        for (const char* action : kHandling) expect(weapon, action, "knives_01");
        for (const char* action : {"stdattack1", "stdshoot"}) expect(weapon, action, "knives_01");
    }
    // A shield is handled with its own clips but strikes with those of the blades.
    expect("shield_01", "stdattack1", "knives_01");
}

TEST_F(SampleClips, AThrowLooksLikeOneWithAnyWeaponInHand) {
    for (const char* weapon : {"smg_01", "shotgun_01", "knives_01", "grenade_01"}) {
        const auto hero = MakeHero();
        hero->SetWeaponAnimFolderFromModel(weapon);
        // Doesn't go by the weapon folder set above, unlike the actions that TriggerActionOverlay
        // starts.
        hero->TriggerGrenadeThrowAction();
        EXPECT_EQ(hero->ActiveActionClipName(), WeaponClipPath("grenade_01", "stdshoot")) << weapon;
    }
}

TEST_F(SampleClips, BossesStepThroughTheSameCode) {
    const auto boss = MakeHero("skeleton/boss_01_01.skel.cache");
    boss->WeaponAnimSet = "boss_01_01";
    float highest = 0;
    // One second on the spot: the object isn't moved, so the height comes from the joints alone.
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
