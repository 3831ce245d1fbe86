/*
 * Drives the battle camera through sights, walls, actors, the countdown and the front view, and
 * checks where it stands, how wide it sees and what it leaves out. Each test places a lone hero in
 * a scene, changes his weapon, his input or the boxes and actors around him, and steps the battle
 * so that the camera can follow. SmoothedCamDist is the boom, the camera's distance behind the
 * hero: 3.28 in the open, shorter before walls and 0 in an optical scope. Many expected numbers
 * follow from that distance and from box faces, which lie half a box's size from its centre.
 */
#include "battle/view/battle_camera.h"

#include "battle/actors/actor_life.h"
#include "battle/feeds/feeds_facade.h"
#include "battle/feeds/plate_feed.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "battle/view/scope.h"
#include "engine/random.h"
#include "tests/battle/lone_hero.h"

#include <vector>

namespace lumivex {
namespace {

TEST(BattleCamera, EachKindOfSightHasItsRig) {
    using Mode = WeaponScopeOverlayMode;
    struct Case {
        std::string_view weapon;
        Mode overlay;
        // A boom of 0 puts the camera at the hero himself, which is why his body must then be
        // hidden.
        float fieldOfView, boom;
    };
    const Case cases[] = {
        {"SniperRifle", Mode::SniperOptical, 24, 0},   {"bow", Mode::CrossbowOptical, 24, 0},
        {"grenade", Mode::GrenadeArcSight, 40, 1.85f}, {"machinegun", Mode::HeavyBraceSight, 40, 1.85f},
        {"shield", Mode::ShieldGuard, 40, 1.85f},      {"rpg", Mode::ReflexSight, 40, 1.85f}};
    LoneHero hero;
    const auto renderers = hero.State().Body->PlayerGo->getAllInSubtree<eng::SkinnedRenderer>();
    ASSERT_GE(renderers.size(), 2u);
    // Switched off before any aiming, so that a scope which simply enables every renderer on
    // leaving would be caught.
    renderers[1]->setEnabled(false);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.weapon);
        hero.HoldClass(c.weapon);
        hero.Input().AimToggled = true;
        // A second is enough for zoom and boom to settle within the 0.01 allowed below.
        hero.Run(1);
        EXPECT_EQ(hero.View().Sights().ScopeOverlayMode(), c.overlay);
        EXPECT_NEAR(hero.Camera().fieldOfView, c.fieldOfView, 0.01f);
        EXPECT_NEAR(hero.State().Aim->SmoothedCamDist, c.boom, 0.01f);
        EXPECT_EQ(renderers[0]->enabled(), c.boom > 0);
        EXPECT_EQ(eng::findObject("ShieldGuardAura3D") != nullptr, c.overlay == Mode::ShieldGuard);

        hero.Input().AimToggled = false;
        hero.Run(1);
        EXPECT_NEAR(hero.Camera().fieldOfView, 62, 0.01f);
        EXPECT_TRUE(renderers[0]->enabled());
        EXPECT_FALSE(renderers[1]->enabled()) << "the scope restores only what it hid";
    }
}

TEST(BattleCamera, ChangingTheRigKeepsTheCrosshairOnItsPoint) {
    LoneHero hero;
    hero.AddBox({0, 0, 12}, {40, 20, 1});
    hero.PlaceHero(hero.HeroPosition(), 20, -8);
    hero.Run(0.5f);
    // Follows the ray through the middle of the screen to the plane z 11.5, the near face of the
    // box centred at 12 with a depth of 1. Dividing by direction.z turns the distance along z into
    // a length along the ray.
    const auto aimedPoint = [&] {
        const eng::Ray ray = hero.Camera().viewportRay({0.5f, 0.5f});
        return ray.at((11.5f - ray.origin.z) / ray.direction.z);
    };
    const glm::vec3 point = aimedPoint();
    // The sniper rifle moves the camera to the hero and the other weapon keeps it behind him. From
    // both places the middle of the screen must still meet the same point of the wall, or the aim
    // would jump with each change.
    for (const std::string_view weapon : {"sniperrifle", "smg"}) {
        hero.HoldClass(weapon);
        for (const bool aiming : {true, false}) {
            hero.Input().AimToggled = aiming;
            hero.Frames();
            EXPECT_LT(glm::distance(aimedPoint(), point), 0.02f) << weapon << aiming;
        }
    }
}

TEST(BattleCamera, TheBoomYieldsToWallsButNotToActors) {
    LoneHero hero;
    // A reference to the live value, read again after each step.
    const float& boom = hero.State().Aim->SmoothedCamDist;
    // Stands right on the line between camera and shoulder. The boom must stay at 3.28 all the
    // same.
    hero.AddActor(0.58f, -1.5f);
    hero.StepHero(1);
    EXPECT_NEAR(boom, 3.28f, 0.01f);
    // The near face is at z -1.66 + 0.5 = -1.16. The boom of 0.86 leaves a gap of 0.3 before it.
    const auto wall = hero.AddBox({0, 0, -1.66f}, {20, 20, 1});
    hero.StepHero(0.3f);
    EXPECT_NEAR(boom, 0.86f, 0.01f);
    eng::destroy(wall);
    hero.StepHero(0.1f);
    // The missing 3.28 - 0.86 = 2.42 shrinks by the factor e in 0.1 s, so about 0.89 is left and
    // the boom is near 2.39.
    EXPECT_NEAR(boom, 3.28f - 2.42f / 2.718f, 0.02f) << "it extends more slowly";
}

TEST(BattleCamera, HidesWhoStandsInTheWay) {
    struct Case {
        const char* where;
        float right, ahead;
        BattleTeam team;
        bool aiming, hidden;
    };
    // Without the scope the camera is about 3.3 m behind the hero, so an actor at -1.8 stands in
    // front of it. Enemies stay visible there, since hiding them would hide a threat.
    const Case cases[] = {
        {"a teammate right before the camera", 0.4f, -1.8f, BattleTeam::Local, false, true},
        {"a teammate beside the hero", 0.8f, 0, BattleTeam::Local, false, false},
        {"a teammate before the scope", 0.2f, 1.2f, BattleTeam::Local, true, true},
        {"an enemy behind the hero", 0.4f, -1.8f, BattleTeam::Opponents, false, false},
    };
    LoneHero hero;
    hero.HoldClass("sniperrifle");
    for (const Case& c : cases) {
        SCOPED_TRACE(c.where);
        BotActor& actor = hero.AddActor(c.right, c.ahead, c.team);
        // Lasts longer than the 0.52 s stepped below. The enemy's case expects his plate to be
        // listed, so he has to count as revealed until then.
        actor.CrosshairRevealTimer = 1;
        hero.Input().AimToggled = c.aiming;
        hero.StepHero(0.5f);
        const auto renderer = actor.Root->getInSubtree<eng::SkinnedRenderer>();
        // Added after the actor was hidden. The short step that follows must bring new children to
        // the hidden layer as well, or effects would float without their owner.
        const auto effect = eng::createShape(eng::Shape::Cube, "Effect", actor.Root);
        hero.StepHero(0.02f);
        // Hidden means that the part's layer is missing from the camera's mask; the renderer
        // itself is not asked.
        for (const eng::Object* part : {&renderer->object(), effect.get()})
            EXPECT_EQ((hero.Camera().layerMask & eng::layerBit(part->layer())) == 0, c.hidden);
        std::vector<OverheadActorPlateData> plates;
        hero.Battle().Feeds().Plates().FillOverheadActorPlates(plates);
        EXPECT_EQ(plates.empty(), c.hidden);

        // Out of the way again, the actor has to return to layer 0.
        actor.Root->setPosition({0, hero.Floor, 9});
        hero.StepHero(0.1f);
        EXPECT_EQ(renderer->object().layer(), 0);
        // Removed so that the next case finds no plate but that of its own actor.
        hero.Battle().Actors().Life().Remove(actor);
    }
}

TEST(BattleCamera, NeverShowsTheInsideOfAWall) {
    LoneHero hero(Occupation::Guardian, 30);
    // A very wide picture moves the side corners of the near plane far out, which makes them the
    // first to enter a wall.
    hero.Camera().ownAspect = 21.0f / 9;
    // A low, narrow hall with a pillar in it.
    const std::vector<eng::Bounds> solids{{{-2.5f, 0, 0}, {1, 9, 9}},
                                          {{2.5f, 0, 0}, {1, 9, 9}},
                                          {{0, 0, -4}, {9, 9, 1}},
                                          {{0, 0, 4}, {9, 9, 1}},
                                          {{0, hero.Floor + 3.4f, 0}, {9, 1, 9}},
                                          {{0.5f, 0, 1.2f}, {0.2f, 9, 0.2f}}};
    for (const eng::Bounds& solid : solids) hero.AddBox(solid.center, solid.size());

    // The fixed seed repeats the same walk on each run, so the move number in a failure message
    // leads back to the same situation.
    eng::Random random(5);
    for (int move = 0; move < 300; ++move) {
        hero.Input().JoystickMove =
            eng::normalizeSafe(glm::vec2(random.range(-1.0f, 1.0f), random.range(-1.0f, 1.0f)));
        hero.Input().SwipeLookDelta = {random.range(-300.0f, 300.0f), random.range(-120.0f, 120.0f)};
        // The periods 7, 5, 2 and 11 have no common factor and meet again only after 770 moves, so
        // the 300 moves keep combining jump, aim, weapon and front view in new ways.
        hero.Input().JumpQueued = move % 7 == 0;
        hero.Input().AimToggled = move % 5 >= 3;
        hero.HoldClass(move % 2 == 0 ? "sniperrifle" : "smg");
        hero.State().Aim->IsFrontPreviewCameraActive = move % 11 == 0;
        for (int frame = 0; frame < 10; ++frame) {
            hero.Frames();
            // The four corners of the near plane are the closest points the camera can draw. One
            // of them inside a box would show the box from within.
            for (const glm::vec2& corner : {glm::vec2(0, 0), {0, 1}, {1, 0}, {1, 1}}) {
                const glm::vec3 point = hero.Camera().viewportToWorld({corner, hero.Camera().nearPlane});
                ASSERT_GT(point.y, hero.Floor - 0.05f) << "move " << move;
                for (const eng::Bounds& solid : solids)
                    ASSERT_FALSE(solid.contains(point)) << "move " << move;
            }
        }
    }
}

TEST(BattleCamera, KeepsItsDistanceAlongAWall) {
    LoneHero hero;
    // The wall's face is at x 0.32, nearer than the camera's usual 0.58 to the side. The camera
    // has to give way sideways and keep its full 3.28 behind the hero.
    hero.AddBox({0.82f, 0, 0}, {1, 20, 40});
    hero.Input().JoystickMove = {0.3f, 0.9f};
    hero.Run(1);
    EXPECT_NEAR(hero.HeroPosition().z - hero.CameraPosition().z, 3.28f, 0.02f);
    EXPECT_FALSE(hero.State().Aim->PlayerHiddenForScope);
}

TEST(BattleCamera, TheCountdownsFlightEndsWithoutAJump) {
    LoneHero hero;
    // Taken before the countdown is set, as the place the flight has to arrive at.
    const glm::vec3 gameplay = hero.CameraPosition();
    hero.State().Match->PreMatchCountdownRemaining = 2;
    hero.Frames();
    EXPECT_GE(hero.CameraPosition().y, 23);
    EXPECT_EQ(hero.Camera().fieldOfView, 58);
    hero.RunUntil([&] { return hero.State().Match->PreMatchCountdownRemaining < 0.03f; }, 3);
    // The countdown must still be running, or the distance would be measured on the ordinary
    // camera and prove nothing about the flight's end.
    ASSERT_TRUE(hero.State().Match->IsInPreMatchCountdown());
    EXPECT_LT(glm::distance(hero.CameraPosition(), gameplay), 0.1f);
}

TEST(BattleCamera, TheFrontViewFacesTheHero) {
    LoneHero hero;
    hero.View().Camera().ToggleFrontPreviewCamera();
    hero.Frames();
    EXPECT_NEAR(hero.CameraPosition().z, 2.856f, 0.01f);
    // A negative z means that the camera, now in front of the hero, looks back at him.
    EXPECT_LT(hero.Camera().object().forward().z, -0.98f);
}

} // namespace
} // namespace lumivex
