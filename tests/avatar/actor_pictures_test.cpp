/*
 * Takes pictures of bosses, minions and mutants in chosen poses, for a person to look at; the few
 * assertions only check that an actor was built and has its parts. Each test sets the picture's
 * size and camera, builds actors in a row and steps their animators by hand to the wanted moment.
 * Their automatic updates are off by the time a picture is taken, so that drawing a frame doesn't
 * move a pose on.
 */
#include "avatar/actors/boss_builder.h"
#include "avatar/actors/mutant_builder.h"
#include "models/effects/vfx_player.h"
#include "tests/avatar/hero_stage.h"

#include <array>

namespace lumivex {
namespace {

class BossPictures : public HeroStage {
protected:
    // The automatic update is switched off at once, so a boss moves only through later calls of
    // Step. The yaw is in degrees.
    static BuiltActor Boss(const std::string& key, int stage, const glm::vec3& place, float yaw = 155) {
        BuiltActor boss =
            BuildAnimatedBossOrMonster("mesh/character/thirdperson/boss/" + key + "/mesh", stage, false);
        Place(boss, place, yaw);
        boss.Animator->DisableAutoLateUpdate = true;
        return boss;
    }
};

TEST_F(BossPictures, AllWithTheirStages) {
    setSize(1800, 1100);
    Look({0, 6.5f, -26}, {0, 2.5f, 0}, 29);
    // Each counter numbers its own row and goes up only when that row is chosen. First stages
    // stand in front at -7.2, -2.4, 2.4 and 7.2; the five later stages stand behind, from -9.2 to
    // 9.2 in steps of 4.6.
    int front = 0, back = 0;
    for (const auto& [key, stages] :
         {std::pair{"boss_01_01", 3}, {"boss_02_01", 2}, {"boss_03_01", 2}, {"boss_04_01", 2}}) {
        for (int stage = 1; stage <= stages; ++stage) {
            const bool first = stage == 1;
            const BuiltActor boss = Boss(key, stage,
                                         first ? glm::vec3(-7.2f + 4.8f * static_cast<float>(front++), 0, -2)
                                               : glm::vec3(-9.2f + 4.6f * static_cast<float>(back++), 0, 4));
            ASSERT_TRUE(boss.Animator) << key;
            // Long enough for the boss to have finished arriving, which the picture of its moves
            // shows in the earlier seconds.
            Step(*boss.Animator, 3.2f);
        }
    }
    const BuiltActor hero = Hero({0, 0, -5}, "smg_01", 200);
    Step(*hero.Animator, 0.5f);
    hero.Animator->DisableAutoLateUpdate = true;
    picture("bosses");
    // Only the camera moves; nobody is stepped in between, so both pictures show the same poses.
    Look({-3.5f, 5.0f, 17.5f}, {-6.8f, 2.6f, 4}, 34);
    picture("bosses_from_behind");
}

TEST_F(BossPictures, ArrivingWalkingAndShooting) {
    setSize(1800, 700);
    Look({0, 3.2f, -19}, {0, 1.8f, 0}, 21);
    for (int i = 0; i < 5; ++i) {
        const BuiltActor boss =
            Boss("boss_01_01", 1, {-6.6f + 3.5f * static_cast<float>(i), 0, 0}, i < 3 ? 180.0f : 110.0f);
        // Three bosses are caught at 0.1, 0.65 and 1.2 s of their arrival. The other two get 3 s
        // first, so that walking and shooting start from a finished arrival.
        Step(*boss.Animator, i < 3 ? 0.1f + 0.55f * static_cast<float>(i) : 3);
        if (i == 3) boss.Animator->PlayWeaponState("stdrunforward");
        if (i == 4) boss.Animator->TriggerActionOverlay("stdshoot", {.fullBody = true});
        // Time counted from the start of the move: 0.4 s into the walk and 0.12 s into the shot.
        if (i > 2) Step(*boss.Animator, i == 3 ? 0.4f : 0.12f);
    }
    picture("boss_moves");
}

TEST_F(BossPictures, Skills) {
    setSize(1800, 700);
    Look({0, 3.2f, -19}, {0, 1.8f, 0}, 21);
    // A clip listed twice is shown at two moments, each on its own boss, so 0.68 and 0.95 s of the
    // shockwave stand side by side.
    const struct {
        const char* clip;
        float seconds;
    } moments[] = {{"stdshockwave", 0.68f},
                   {"stdshockwave", 0.95f},
                   {"stdfinalfire", 0.8f},
                   {"stdfinalfire", 1.2f},
                   {"stdshield", 0.7f}};
    int place = 0;
    for (const auto& [clip, seconds] : moments) {
        const BuiltActor boss =
            Boss("boss_03_01", 1, {-6.8f + 3.5f * static_cast<float>(place++), 0, 0}, 140);
        Step(*boss.Animator, 3);
        boss.Animator->TriggerActionOverlay(clip, {.fullBody = true});
        Step(*boss.Animator, seconds);
    }
    picture("boss_skills");
}

/// Seen from some steps away, after a few frames.
TEST_F(BossPictures, Effects) {
    setSize(1800, 700);
    eng::Camera& eye = Look({0, 5, -22}, {0, 2, 0}, 30);
    // Places are relative to the boss, which is turned by 180 degrees, so x and z change sign. For
    // an unscaled root at x = -9, the rocket's (1.05, 2.55, 1) lands at (-10.05, 2.55, -1).
    const struct {
        const char* name;
        glm::vec3 place;
        float scale;
    } effects[] = {{"boss_attack_rocket", {1.05f, 2.55f, 1}, 0.95f},
                   {"boss_shockwave", {0, 0.25f, 0}, 0.95f},
                   {"b2_shield", {0, 1.45f, 0}, 1.25f},
                   {"boss_erupt", {0, 0.2f, 0}, 0.95f}};
    int number = 0;
    for (const auto& [name, place, scale] : effects) {
        const BuiltActor boss = Boss("boss_01_01", 1, {-9 + 6.0f * static_cast<float>(number++), 0, 0}, 180);
        Step(*boss.Animator, 3);
        const eng::Object& root = *boss.Root;
        // The name is turned into a string first, because two character pointers can't be joined
        // with a plus.
        PdeVfxPlayer::Spawn("vfx/vfx_" + std::string(name) + ".vfx.cache", root.pointToWorld(place),
                            root.rotation(), nullptr, scale, false);
    }
    for (int i = 0; i < 3; ++i) eng::runFrame();
    picture("boss_effects_early");
    // The effects go on for twelve more frames, fifteen in all, while this camera draws none of
    // them. It is back on before the second picture.
    eye.setEnabled(false);
    for (int i = 0; i < 12; ++i) eng::runFrame();
    eye.setEnabled(true);
    picture("boss_effects");
}

TEST_F(BossPictures, Minions) {
    setSize(1200, 700);
    Look({0.4f, 1.6f, -7.5f}, {0.4f, 0.85f, 0}, 28);
    for (int kind = 0; kind < 3; ++kind) {
        // Minions have no mesh path; their kind alone, 0 to 2, chooses the looks.
        const BuiltActor minion = BuildAnimatedBossOrMonster({}, 1, true, kind);
        Place(minion, {-1.6f + 1.8f * static_cast<float>(kind), 0, 0}, 160);
        Step(*minion.Animator, 3);
        minion.Animator->DisableAutoLateUpdate = true;
    }
    const BuiltActor hero = Hero({3.2f, 0, 0}, "smg_01", 200);
    Step(*hero.Animator, 0.5f);
    hero.Animator->DisableAutoLateUpdate = true;
    picture("minions");
}

class MutantPictures : public HeroStage {};

TEST_F(MutantPictures, SixKindsAndTheirHunter) {
    setSize(1800, 1000);
    Look({0, 1.8f, -11}, {0, 0.7f, 0}, 22);
    // Kinds 0 to 5 are mutants and 6 is the hunter, which is built with the hero flag and a blue
    // colour.
    for (int kind = 0; kind < 7; ++kind) {
        const float x = -3.3f + 1.1f * static_cast<float>(kind);
        for (const bool back : {false, true}) {
            const BuiltMutant mutant = BuildAnimatedZombieOrHeroActor(
                kind, kind == 6, kind == 6 ? eng::Color(0.2f, 0.6f, 1) : eng::Color(0.9f, 0.25f, 0.2f));
            // The back row is spread a little to make up for its distance: 3.3 at 11 units from
            // the camera and 3.76 at 13 appear at almost the same angle, so the two views of a
            // kind line up.
            Place(mutant, {back ? x * 1.14f : x, 0, back ? 2.0f : 0}, back ? 30.0f : 170.0f);
            // Body and head, then what this kind wears over them.
            constexpr std::array<std::size_t, 7> kParts{5, 4, 4, 4, 4, 4, 5};
            EXPECT_EQ(mutant.Root->getAllInSubtree<eng::SkinnedRenderer>(true).size(),
                      kParts[static_cast<std::size_t>(kind)])
                << kind;
            Step(*mutant.Animator, 0.5f);
            mutant.Animator->DisableAutoLateUpdate = true;
        }
    }
    picture("mutants");
    Look({0, 1.25f, -6.2f}, {0, 0.72f, 0}, 27);
    picture("mutants_close");
}

} // namespace
} // namespace lumivex
