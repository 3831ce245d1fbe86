/*
 * Photographs the hero standing, running, acting and in various moods, for people to compare by
 * eye. Each hero is built at its place, given something to play and stepped by hand to a chosen
 * moment; the tests check nothing else themselves.
 */
#include "tests/avatar/hero_stage.h"

#include <fmt/format.h>

#include <functional>

namespace lumivex {
namespace {

class HeroPictures : public HeroStage {};

TEST_F(HeroPictures, Standing) {
    setSize(1000, 1000);
    const BuiltActor hero = Hero({0, 0, 0});
    Step(*hero.Animator, 0.5f);
    hero.Animator->DisableAutoLateUpdate = true;
    // The same pose is taken twice, with only the camera moving from the front to the back.
    Look({0.9f, 1.1f, -2.6f}, {0, 0.66f, 0}, 34);
    picture("hero_standing");
    Look({-0.6f, 1.2f, 2.6f}, {0, 0.66f, 0}, 34);
    picture("hero_from_behind");
}

TEST_F(HeroPictures, Running) {
    setSize(1600, 420);
    std::vector<BuiltActor> strip;
    for (int i = 0; i < 8; ++i) {
        const BuiltActor hero = Hero({1.2f * static_cast<float>(i), 0, 0}, "smg_01", 90);
        // Switched off before the loop, so that the steps below alone decide the phase.
        hero.Animator->DisableAutoLateUpdate = true;
        // Each a bit further into the cycle of half a second.
        for (int step = 0; step < 32 + 4 * i; ++step) {
            // A cycle takes 30 steps, so hero 0 stops at step 32, two steps into its second cycle,
            // and hero 7 at step 60, the end of it.
            hero.Animator->UpdateLocomotion({.localMoveDir = {0, 1}, .worldSpeedMps = 3.04f});
            hero.Animator->StepAnimation(1 / 60.0f);
        }
        strip.push_back(hero);
    }
    Look({4.2f, 0.8f, -12}, {4.2f, 0.62f, 0}, 12.5f);
    picture("hero_run");
}

TEST_F(HeroPictures, Actions) {
    setSize(1600, 900);
    int place = 0;
    // Places follow the order of the calls: the first six stand in the back row, shifted by half a
    // gap of 1.3 to show between the six in front. The play callback runs before the stepping, so
    // the seconds count from the start of its action.
    const auto pose = [&](const char* weapon, float seconds,
                          const std::function<void(PdeSkeletonAnimator&)>& play) {
        const float column = static_cast<float>(place % 6);
        const BuiltActor hero = place < 6 ? Hero({1.3f * column + 0.65f, 0, 0}, weapon, 150)
                                          : Hero({1.3f * column, 0, -2.1f}, weapon, 150);
        hero.Animator->DisableAutoLateUpdate = true;
        hero.Animator->SetInCombatStance(true);
        play(*hero.Animator);
        Step(*hero.Animator, seconds);
        ++place;
    };
    pose("smg_01", 0.5f, [](auto& hero) { hero.AimPitchDeg = -40; });
    pose("smg_01", 0.5f, [](auto& hero) { hero.AimPitchDeg = 40; });
    pose("smg_01", 0.22f, [](auto& hero) {
        hero.TriggerActionOverlay("stdrollforward", {.fullBody = true, .lockLegsWhenMoving = true});
    });
    pose("smg_01", 0.7f, [](auto& hero) { hero.TriggerActionOverlay("stdreload", {}); });
    pose("smg_01", 1.2f, [](auto& hero) { hero.PlayLxChibiDeathClip("smg_01", false, 1); });
    pose("smg_01", 0.8f, [](auto& hero) { hero.PlayLxChibiMatchEndClip(true, false); });
    pose("sniperrifle_01", 0.5f, [](auto&) {});
    pose("rpg_01", 0.5f, [](auto&) {});
    pose("bow_01", 0.5f, [](auto&) {});
    pose("knives_01", 0.5f, [](auto&) {});
    pose("shield_01", 0.5f, [](auto&) {});
    pose("smg_01", 0.9f, [](auto& hero) { hero.PlayOriginalGesture("gesture_salute"); });
    Look({3.4f, 5, -8.4f}, {3.4f, 0.45f, -0.9f}, 35);
    picture("hero_actions");
}

TEST_F(HeroPictures, Moods) {
    setSize(1600, 900);
    int place = 0;
    // Seven to a row: 8 cards, 7 gestures, 5 cuts and a dance make 21 heroes, three full rows. One
    // more would open a fourth row nearer to the camera.
    const auto show = [&](const std::string& weapon, float seconds,
                          const std::function<void(PdeSkeletonAnimator&)>& play) {
        const BuiltActor hero = Hero(
            {1.15f * static_cast<float>(place % 7), 0, -1.9f * static_cast<float>(place / 7)}, weapon, 165);
        hero.Animator->DisableAutoLateUpdate = true;
        play(*hero.Animator);
        Step(*hero.Animator, seconds);
        ++place;
    };
    // The name has a fixed zero before the digit, which holds up to card 9.
    for (int card = 1; card <= 8; ++card)
        show("", 0.4f, [&](auto& hero) { hero.PlayAvatarShowroomIdle(fmt::format("card_0{}", card)); });
    for (const char* gesture : {"congratulate", "charge", "defiance", "disdain", "help", "pity", "beck"})
        show("", 0.8f, [&](auto& hero) { hero.PlayOriginalGesture(fmt::format("gesture_{}", gesture)); });
    // The blend of 0.01 s is over long before the 0.24 s at which the cut is shown.
    for (const char* cut : {"stdidle", "stdshoot1", "stdshoot2", "stdshoot3", "stdspurt1"})
        show("knives_01", 0.24f,
             [&](auto& hero) { hero.TriggerActionOverlay(cut, {.fullBody = true, .blendIn = 0.01f}); });
    show("", 0.1f, [](auto& hero) { hero.PlayAvatarShowroomIdle("danceb"); });
    Look({3.45f, 5.2f, -9.5f}, {3.45f, 0.2f, -1.6f}, 36);
    picture("hero_moods");
}

} // namespace
} // namespace lumivex
