/*
 * Plays real matches in several modes, photographs an object that belongs to the mode and checks
 * that hiding it changes the screen. The usual path is to play without drawing until the object is
 * ready, stand the hero near it, then compare two frozen frames. The last test instead samples the
 * bots' positions for two minutes and paints them over a view from above. References into the
 * match are fetched after each start, because some tests start more than one.
 */
#include "battle/modes/modes_facade.h"
#include "battle/modes/treasure.h"
#include "battle/state/arena_layout.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/mode_goals.h"
#include "content/game_mode.h"
#include "engine/graphics/device.h"
#include "engine/scene/frame_hooks.h"
#include "tests/support/pictures.h"
#include "tests/support/scripted_hero.h"
#include "tests/support/stage.h"

#include <memory>
#include <tuple>
#include <utility>

namespace lumivex {
namespace {

class ModePicturesTest : public PictureTest {
protected:
    void SetUp() override {
        PictureTest::SetUp();
        setSize(960, 540);
        _match = std::make_unique<BattleMatch>();
    }
    void TearDown() override {
        _match.reset();
        PictureTest::TearDown();
    }
    BattleMatch& Match() { return *_match; }
    BattleState& State() { return _match->State(); }

    /// Draws nothing meanwhile.
    bool PlayUntil(const std::function<bool()>& done, float maxSeconds) {
        // The hook is shared by the whole engine, so it is emptied just for this run and put back
        // before the next picture is needed.
        const auto draw = std::exchange(eng::detail::frameHooks().drawCameras, [] {});
        // A condition that stays false turns this into a plain wait of maxSeconds; callers doing
        // so ignore the result.
        const bool reached = _match->RunUntil(done, maxSeconds);
        eng::detail::frameHooks().drawCameras = draw;
        return reached;
    }

    /// Puts the hero at a distance from a point and lets the camera settle on it.
    eng::Bitmap Watch(const glm::vec3& point, const glm::vec3& offset, const std::string& name) {
        Match().Input().ResetAll();
        // Hits taken while the camera settles must not kill the hero, or the view would change.
        State().Vitals->PlayerHp = State().Vitals->PlayerMaxHp = 1e6f;
        // The hero stands at point + offset, so -offset leads back to the point: with {-6, 0, -2}
        // he faces along {6, 0, 2}.
        Match().PlaceHero(point + offset, eng::yawOf(-offset), 4);
        PlayUntil([] { return false; }, 0.4f);
        return frame(name);
    }

    /// Whether hiding the object changes the picture.
    bool Shows(eng::Object& object) {
        // Battle and clock both stand still, so the hidden object is what differs between the two
        // frames.
        Match().Battle().SetPaused(true);
        eng::setTimeScale(0);
        eng::runFrame();
        const eng::Bitmap with = eng::gfx::readScreen();
        object.setActive(false);
        eng::runFrame();
        const eng::Bitmap without = eng::gfx::readScreen();
        object.setActive(true);
        eng::setTimeScale(1);
        Match().Battle().SetPaused(false);

        int changed = 0;
        for (int y = 0; y < with.height; ++y) {
            for (int x = 0; x < with.width; ++x)
                changed += stage::near(with.at(x, y), without.at(x, y), 24) ? 0 : 1;
        }
        // 150 pixels are about 0.03 percent of 960 x 540, which ignores a few stray pixels but
        // still notices a small prop.
        return changed > 150;
    }

private:
    std::unique_ptr<BattleMatch> _match;
};

TEST_F(ModePicturesTest, Domination) {
    Match().Start({.Map = "LEVEL1", .Mode = GameMode::Domination});
    const DominationGoal& point = State().Goals->Domination;
    ASSERT_TRUE(PlayUntil([&] { return State().Goals->Prompt.ActiveCtfZoneBlueCount > 0; }, 60));
    Watch(State().Arena->CaptureCenter, {-6, 0, -2}, "mode_domination");
    EXPECT_TRUE(Shows(*point.DominationRingGo));
}

TEST_F(ModePicturesTest, Flags) {
    Match().Start({.Map = "LEVEL7", .Mode = GameMode::CaptureTheFlag, .Bots = 4});
    const CtfFlagpoleState& pole = State().Goals->Flags.CtfPoles.at(1);
    ASSERT_TRUE(PlayUntil([&] { return pole.IsHoistedTop; }, 60));
    Watch(pole.Position, {-4, 0, -8}, "mode_flags");
    EXPECT_TRUE(Shows(*pole.FlagSlider));
}

TEST_F(ModePicturesTest, Treasure) {
    Match().Start({.Map = "LEVEL19", .Mode = GameMode::Treasure});
    const TreasureGoal& treasure = State().Goals->Treasure;
    Watch(treasure.TreasureResetPos, {-4, 0, -1}, "mode_treasure_chest");
    EXPECT_TRUE(Shows(*treasure.TreasureChestGo));
    Match().Battle().Modes().Chest().CompletePlayerEquipTreasure();
    // At 6 units from the vault the chest has to stay on the hero, since a delivery clears the
    // visual that the next check dereferences.
    Watch(treasure.BlueTreasureVaultGo->position(), {6, 0, 0}, "mode_treasure_carried");
    EXPECT_TRUE(Shows(*treasure.PlayerCarriedFlagVisual));
}

TEST_F(ModePicturesTest, Zombies) {
    Match().Start({.Map = "LEVEL38", .Mode = GameMode::Zombie});
    ASSERT_TRUE(PlayUntil([&] { return State().Goals->Zombies.ZombieInfectionStarted; }, 13));
    eng::Object& mother = *State().Actors[0].Root;
    ASSERT_TRUE(PlayUntil([&] { return mother.position().y < 0.2f; }, 20));
    // The offset points from the actor to the middle of the map: for an actor at x = 10 it is -4
    // along x.
    Watch(mother.position(), eng::normalizeSafe(-eng::flat(mother.position())) * 4.0f, "mode_zombies");
    EXPECT_TRUE(Shows(mother));
}

TEST_F(ModePicturesTest, BossRaid) {
    Match().Start({.Map = "LEVEL10002", .Mode = GameMode::BossRaid});
    PlayUntil([] { return false; }, 8);
    eng::Object& boss = *State().Actors[3].Root;
    Watch(boss.position(), {-8, 0, 2}, "mode_boss_raid");
    EXPECT_TRUE(Shows(boss));
}

TEST_F(ModePicturesTest, TutorialAndPark) {
    Match().Battle().StartNoviceTutorialBattle();
    PlayUntil([] { return false; }, 3.5f);
    picture("mode_tutorial");
    EXPECT_TRUE(Shows(*State().Goals->Tutorial.TutorialTargets.at(2)));

    Match().Start({.Mode = GameMode::Park});
    PlayUntil([] { return false; }, 3.5f);
    picture("mode_park");
    EXPECT_TRUE(Shows(*State().Actors[1].Root));
}

TEST_F(ModePicturesTest, TheBotsPathsFromAbove) {
    setSize(800, 800);
    for (const auto& [map, mode, name] :
         {std::tuple("LEVEL13", GameMode::TeamBattle, "bot_paths_team_battle"),
          std::tuple("LEVEL19", GameMode::Treasure, "bot_paths_treasure")}) {
        Match().Start({.Map = map, .Mode = mode});
        std::vector<std::pair<glm::vec3, bool>> steps;
        // The condition doubles as a sampler: it records each living bot with its side and returns
        // false, so the run lasts the full 120 seconds.
        PlayUntil(
            [&] {
                for (const BotActor& bot : *State().Actors) {
                    if (bot.Alive) steps.emplace_back(bot.Root->position(), bot.IsAlly());
                }
                return false;
            },
            120);

        const ArenaLayout& arena = *State().Arena;
        Match().Battle().SetPaused(true);
        eng::environment().fog = eng::FogKind::Off;
        eng::Camera& camera = *State().Aim->MainCamera;
        camera.object().setPositionAndRotation({0, 60, 0}, eng::euler(90, 0, 0));
        camera.orthographic = true;
        // Half the height covers the larger bound plus a margin of 2, and the square picture makes
        // the width equal. Bounds of 40 and 50 would give 52, so 104 units across 800 pixels.
        camera.orthographicHalfHeight = std::max(arena.MapBoundMaxX, arena.MapBoundMaxZ) + 2;
        eng::runFrame();
        eng::Bitmap picture = eng::gfx::readScreen();
        // Paints a square of 2 * radius + 1 pixels a side. The point must project inside the
        // picture, with the radius to spare.
        const auto mark = [&](const glm::vec3& point, const eng::Pixel& color, int radius) {
            const glm::ivec3 pixel = camera.worldToScreen(point);
            for (int y = pixel.y - radius; y <= pixel.y + radius; ++y) {
                for (int x = pixel.x - radius; x <= pixel.x + radius; ++x) picture.at(x, y) = color;
            }
        };
        for (const auto& [point, ally] : steps)
            mark(point, ally ? eng::Pixel{0, 60, 255, 255} : eng::Pixel{230, 0, 0, 255}, 0);
        for (const MapWaypoint& waypoint : arena.ActiveMapNav->Waypoints)
            mark(waypoint.Position, {0, 0, 0, 255}, 1);
        savePicture(picture, name);
        camera.orthographic = false;

        // Both sides get more than halfway to the middle of the map.
        for (const bool ally : {true, false}) {
            const glm::vec3& enemyBase = ally ? arena.RedBasePos : arena.BlueBasePos;
            // With the map's middle at the origin, the dot product is 0 there and minus the
            // squared length at a base straight opposite. For an enemy base at x = 40 the limit is
            // -800, so one step beyond x = -20 is enough.
            EXPECT_TRUE(std::any_of(steps.begin(), steps.end(), [&](const auto& step) {
                return step.second == ally &&
                       glm::dot(step.first, enemyBase) > -0.5f * eng::lengthSquared(enemyBase);
            })) << name;
        }
    }
}

} // namespace
} // namespace lumivex
