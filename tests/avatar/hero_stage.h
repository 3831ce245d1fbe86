/*
 * Sets up a floor and a soft extra light on top of ModelStage, and offers helpers to build, place
 * and step heroes for the picture tests.
 */
#pragma once

#include "avatar/actors/hero_builder.h"
#include "models/material_factory.h"
#include "tests/models/model_stage.h"

#include <string>

namespace lumivex {

/// Actors of the sample content on a plain floor, for people to look at.
class HeroStage : public ModelStage {
protected:
    void SetUp() override {
        ModelStage::SetUp();
        // A skip during SetUp keeps the test body from running, while TearDown still follows; the
        // base is therefore set up first.
        if (!LumivexDataManager::Instance()->Archives().HasLivePde())
            GTEST_SKIP() << "without the sample content";
        const auto floor = eng::createShape(eng::Shape::Plane, "Floor");
        floor->setLocalScale(3);
        const auto stone = CreateLumivexMaterial(nullptr, 0);
        stone->setMainColor({0.74f, 0.76f, 0.68f});
        floor->get<eng::Renderer>()->setMaterials({stone});
        const auto fill = eng::Object::create("Fill")->add<eng::Light>();
        fill->color = {0.62f, 0.82f, 1};
        fill->intensity = 0.3f;
        fill->object().setRotation(eng::euler(15, 160, 0));
    }

    static void Place(const BuiltActor& actor, const glm::vec3& place, float yaw = 180) {
        actor.Root->setPositionAndRotation(place, eng::euler(0, yaw, 0));
    }
    static BuiltActor Hero(const glm::vec3& place, std::string weapon = "smg_01", float yaw = 180) {
        BuiltActor hero = BuildAnimatedChibiHero({.WeaponId = std::move(weapon)});
        Place(hero, place, yaw);
        return hero;
    }
    // Whole frames only, rounded up: 0.22 s is 13.2 frames and takes 14 steps, while zero or less
    // takes none.
    static void Step(PdeSkeletonAnimator& animator, float seconds) {
        for (; seconds > 0; seconds -= 1 / 60.0f) animator.StepAnimation(1 / 60.0f);
    }
};

} // namespace lumivex
