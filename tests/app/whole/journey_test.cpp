/*
 * Plays a session through the touch screen: the tutorial, a team battle, a purchase, a second
 * battle with the bought weapon, and a restart that must bring back name, rank, gold and weapon.
 * In the fights three fingers steer, aim and fire. Before each frame the battle's state is read
 * anew and turned into touches, so the hero corrects his course and aim as enemies move. The
 * tutorial has to come first, as it also finds the place of the stick that the later matches use.
 */
#include "battle/arena/combat_rays.h"
#include "battle/arena/navigation.h"
#include "battle/arena/visibility.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "content/catalogs/weapon_classes.h"
#include "content/maps/map_nav_data.h"
#include "engine/clock.h"
#include "engine/geometry.h"
#include "engine/input.h"
#include "engine/render.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "tests/app/hud_fixture.h"
#include "ui/rooms/room_state.h"

#include <cmath>
#include <functional>
#include <optional>
#include <string>

namespace lumivex {
namespace {

using glm::vec2;
using glm::vec3;

/// A finger on the screen. What it is told takes effect in the next frame.
class Finger {
public:
    explicit Finger(int id) : _id(id) {}

    /// Comes down on `start` in one frame, and stays at `offset` from there in the following ones.
    void Hold(const vec2& start, const vec2& offset = {}) {
        // An empty _pixel means that the finger is up. The first call touches down at `start` even
        // if an offset is given, since a stick or a swipe is measured from where the touch began;
        // the next call moves to the offset.
        eng::feed::touch(_id, _pixel ? eng::TouchPhase::Moved : eng::TouchPhase::Began,
                         _pixel ? start + offset : start);
        _pixel = start + offset;
    }
    /// Moves on by `step`, and starts over when it has gone too far.
    void Swipe(const vec2& start, const vec2& step) {
        constexpr float kReach = 150;
        if (!_pixel) return Hold(start);
        // With steps of 60 pixels the offsets are 0, 60 and 120. The next would be 180, beyond the
        // reach of 150, so the finger lifts and the call after that begins again at `start`.
        const vec2 offset = *_pixel + step - start;
        if (glm::length(offset) > kReach) return Lift();
        Hold(start, offset);
    }
    void Lift() {
        // A finger that is already up sends nothing, so Lift may be called in every frame.
        if (_pixel) eng::feed::touch(_id, eng::TouchPhase::Ended, *_pixel);
        _pixel.reset();
    }

private:
    int _id;
    std::optional<vec2> _pixel;
};

/// A new player's first session, by touches only. The game's state is read where a player would look at the
/// screen. Only the waits are cut short: the queue's and the rest of a match's clock.
class Journey : public HudTest {
protected:
    static constexpr float kFrameSeconds = 1 / 30.0f;

    // The waiting time is a global that joinTeamBattle changes, so later tests in the same process
    // need the old value back.
    ~Journey() override { MatchmakingAutoBotFallbackSeconds = _fallbackSeconds; }

    /// Calls `act` before each frame until `done` holds. The limit is game time, so a busy machine is no
    /// different from an idle one.
    [[nodiscard]] bool playUntil(const std::function<bool()>& done, const std::function<void()>& act,
                                 float limitSeconds = 20) {
        eng::clocks::fixFrameTime(kFrameSeconds);
        // The default limit of 20 seconds comes to about 600 frames.
        for (float seconds = 0; seconds < limitSeconds && !done(); seconds += kFrameSeconds) {
            act();
            eng::runFrame();
        }
        // Asked once more after the loop, so that a condition which the last frame fulfilled still
        // counts.
        const bool reached = done();
        // Whether or not the goal was reached, no finger may stay down, or the hero would go on
        // walking or firing in the next step. The short run lets the lifting take effect.
        for (Finger* finger : {&_mover, &_looker, &_shooter}) finger->Lift();
        run(0.05f);
        return reached;
    }

    // Pushes the stick towards the goal, around obstacles. The way is found in world directions,
    // while the stick works relative to the hero's view, so his yaw is turned back first. At yaw
    // 0, a direction of (0, 0, 1) becomes an offset of (0, 60) pixels.
    void walkTo(const vec3& goal) {
        constexpr float kStickPixels = 60;
        const vec3 hero = state().Body->Position();
        const vec3 ahead = eng::euler(0, -state().Aim->Yaw, 0) *
                           SteerBotDirectionAroundObstacles(state(), _navigator, hero, goal - hero);
        _mover.Hold(_stick, kStickPixels * vec2(ahead.x, ahead.z));
    }

    /// The next point on the way that a bot would take to the nearest enemy.
    vec3 towardsAnEnemy() {
        constexpr float kReached = 1.2f;
        constexpr int kFramesPerPath = 90;
        const vec3 hero = state().Body->Position();
        std::optional<vec3> goal;
        // Picks the nearest present enemy by straight distance, not by the length of the way.
        for (const BotActor& actor : *state().Actors) {
            if (!actor.IsPresent() || !IsEnemyOfLocalPlayer(state(), actor)) continue;
            const vec3 position = actor.Root->position();
            if (!goal || glm::distance(hero, position) < glm::distance(hero, *goal)) goal = position;
        }
        // With no enemy present the hero's own place is the goal, which gives walkTo a zero
        // direction.
        if (!goal) return hero;

        // The path holds indices into the map's waypoints. `next` reads the front one, so it may
        // be called only while the path is not empty.
        auto& path = _navigator.PathWaypoints;
        const auto next = [&] { return state().Arena->ActiveMapNav->Waypoints[path.front()].Position; };
        // A new path is computed on the first call of a match and then every 90 frames, which is 3
        // seconds, because the enemy moves meanwhile.
        if (_huntFrames++ % kFramesPerPath == 0) ComputeWaypointPath(state(), _navigator, hero, *goal);
        while (!path.empty() && eng::flatDistance(hero, next()) < kReached) path.pop_front();
        // Past the last waypoint, the rest of the way leads straight to the enemy.
        return path.empty() ? *goal : next();
    }

    /// Swipes the crosshair towards the point, and fires while it is on it.
    void shootAt(const vec3& point) {
        constexpr float kPixelsPerDegree = 1.5f, kMaxStep = 60, kOnTargetDegrees = 3;
        const eng::Object& camera = state().Aim->MainCamera->object();
        // Both directions have length one, so the arcsine of y is their elevation. The error below
        // is therefore yaw and pitch in degrees.
        const vec3 wanted = glm::normalize(point - camera.position()), view = camera.forward();
        const vec2 error(eng::deltaAngle(eng::yawOf(view), eng::yawOf(wanted)),
                         glm::degrees(std::asin(wanted.y) - std::asin(view.y)));
        // An error of 10 degrees gives a step of 15 pixels; one of 50 degrees would give 75 and is
        // cut to 60. The step shrinks as the aim closes in, which keeps the crosshair from
        // swinging past the target.
        _looker.Swipe(vec2(kWidth, kHeight) / 2.0f,
                      glm::clamp(error * kPixelsPerDegree, -kMaxStep, kMaxStep));
        if (glm::length(error) < kOnTargetDegrees)
            _shooter.Hold(centerOf("FireBtn"));
        else
            _shooter.Lift();
    }

    void finishTutorial() {
        const TutorialGoal& course = state().Goals->Tutorial;
        // The condition keeps only the pointer, which is enough for the string literals passed
        // here.
        const auto prompts = [](const char* step) { return [step] { return showsText(step); }; };
        // The return ends the loop at the first active target, so the aim stays on one target
        // until it is gone.
        const auto shootTargets = [&] {
            for (const auto& target : course.TutorialTargets) {
                if (target->active()) return shootAt(target->position() + eng::kUp);
            }
        };
        const auto walkToChest = [&] { walkTo(course.TutorialChestTr->position()); };
        _stick = centerOf("JoyBg");
        ASSERT_TRUE(playUntil(prompts("BƯỚC 2/6"), walkToChest));
        ASSERT_TRUE(playUntil(prompts("BƯỚC 4/6"), shootTargets));
        tap("WingFlyBtn");
        ASSERT_TRUE(playUntil(prompts("BƯỚC 5/6"), [] {})) << "the tutorial lends wings";
        tap("HudWpn_1");
        ASSERT_TRUE(playUntil([] { return shown("RBack"); }, walkToChest)) << text("TutTxt");
    }

    /// From the battlefield's page, through the queue.
    static void joinTeamBattle() {
        // The long wait keeps bots out until the player is seen as the room's one member. Setting
        // it to 0 afterwards ends the queue at once.
        MatchmakingAutoBotFallbackSeconds = 1000;
        for (const char* button : {"ChienTruongModeOnlyCard_0", "BtnChienTruongReady", "BtnEnterNow"})
            tap(button);
        const LiveRoom& room = LumivexCloudOnlineService::Instance()->Room();
        ASSERT_TRUE(runUntil([&] { return room.ActiveRoomMembers().size() == 1; }, 60));
        MatchmakingAutoBotFallbackSeconds = 0;
        ASSERT_TRUE(runUntil([] { return screen() == ScreenState::Battle; }, 60));
    }

    /// Hunts until a shot has hurt an enemy, then lets the time run out.
    void playMatch() {
        // Makes towardsAnEnemy compute a path in its first frame, in place of following waypoints
        // from the match before.
        _huntFrames = 0;
        // Declared before the subscription that writes to it, so that it outlives it.
        bool hit = false;
        const auto heard = state().Events->OnHitTarget.subscribe([&](int, bool) { hit = true; });
        const auto fight = [&] {
            const vec3 eye = state().Body->Position() + eng::kUp;
            walkTo(towardsAnEnemy());
            // The feet follow the path to the nearest enemy, while the aim takes the first one in
            // the list that is in sight; these may be two different actors. For a hit height of
            // 1.8 the aim is 0.99 above the actor's root.
            for (const BotActor& actor : *state().Actors) {
                if (!actor.IsPresent() || !IsEnemyOfLocalPlayer(state(), actor)) continue;
                const vec3 chest = actor.Root->position() + eng::kUp * (0.55f * actor.HitHeight);
                if (HasCombatWorldLineOfSight(state(), eye, chest)) return shootAt(chest);
            }
        };
        ASSERT_TRUE(playUntil([&] { return hit; }, fight, 180))
            << "the hero stands at " << state().Body->Position().x << ", " << state().Body->Position().z;
        // One frame's worth of time is left, so the match ends through its own clock.
        state().Match->MatchTimeRemaining = kFrameSeconds;
        ASSERT_TRUE(playUntil([] { return shown("RBack"); }, [] {}));
    }

    static void flipACardAndLeave() {
        tap("FlipCard_2");
        run(0.7f);
        EXPECT_EQ(text("FlipCard_2/Sub"), "ĐÃ NHẬN ✓");
        tap("RBack");
        ASSERT_EQ(screen(), ScreenState::Lobby);
    }

    static std::string weaponInHand() {
        return ExtractWeaponFolderToken(state().Loadout->ActiveWeapon().ModelId);
    }

private:
    const float _fallbackSeconds = MatchmakingAutoBotFallbackSeconds;
    // The taps of the screen driver use finger 0.
    Finger _mover{1}, _looker{2}, _shooter{3};
    vec2 _stick{0};
    // Carries the hero's path as a bot carries its own. It is not added to the battle's actors.
    BotActor _navigator;
    int _huntFrames = 0;
};

TEST_F(Journey, ANewPlayerLearnsPlaysBuysAWeaponAndFindsEverythingAgainTheNextDay) {
    signIn("alice", true);
    type("CharNameInput", "Bé Ngọc");
    tap("EnterLobbyBtn");
    ASSERT_TRUE(runUntil([] { return shown("GoNovice"); }, 60));
    const int startingGold = player().LocalGold;
    tap("GoNovice");
    ASSERT_NO_FATAL_FAILURE(finishTutorial());
    EXPECT_GE(player().LocalGold, startingGold + 5000);
    ASSERT_NO_FATAL_FAILURE(flipACardAndLeave());
    EXPECT_EQ(text("HdrName"), "Bé Ngọc");

    tap("HubPlate_Battlefield");
    ASSERT_NO_FATAL_FAILURE(joinTeamBattle());
    // The wings were lent for the tutorial only.
    EXPECT_FALSE(shown("WingFlyBtn"));
    const std::string firstWeapon = weaponInHand();
    ASSERT_NO_FATAL_FAILURE(playMatch());
    ASSERT_NO_FATAL_FAILURE(flipACardAndLeave());

    // The service's prices rebuild the panel.
    bool pricesCame = false;
    // Subscribed before the tab is tapped, so that an early answer cannot be missed.
    const auto heard =
        LumivexCloudOnlineService::Instance()->Events().LobbyRightContentRebuildRequested.subscribe(
            [&] { pricesCame = true; });
    tap("NavTab_3");
    ASSERT_TRUE(runUntil([&] { return pricesCame; }, 60));
    const int goldBeforeBuying = player().LocalGold;
    tapText("MUA NGAY"); // a copy of an owned one would stay in the bag
    EXPECT_LT(player().LocalGold, goldBeforeBuying);
    // The newest weapon stands last in the inventory.
    const std::string bought = ExtractWeaponFolderToken(player().WeaponInventory.back()->Resource);
    // If both were the same, finding the bought weapon in hand after the next start would prove
    // nothing.
    ASSERT_NE(bought, firstWeapon);

    tap("NavTab_0");
    ASSERT_NO_FATAL_FAILURE(joinTeamBattle());
    // No tap has equipped the weapon; the purchase alone has to put it into the hero's hand.
    EXPECT_EQ(weaponInHand(), bought);
    ASSERT_NO_FATAL_FAILURE(playMatch());
    ASSERT_NO_FATAL_FAILURE(flipACardAndLeave());
    // Read after the last match and its card, so that these are the final values which the restart
    // has to preserve.
    const int gold = player().LocalGold;
    const std::string rank = text("HdrRank");

    restart();
    tap("SavedAccountsDropdownBtn");
    tap("SavedAcc_0/PickAcc");
    tap("LoginBtn");
    ASSERT_TRUE(runUntil([] { return screen() == ScreenState::CharSelect; }, 60));
    tap("EnterExistingRoleBtn");
    ASSERT_TRUE(runUntil([] { return screen() == ScreenState::Lobby; }, 60))
        << "the tutorial is not offered again";
    EXPECT_EQ(text("HdrName"), "Bé Ngọc");
    EXPECT_EQ(text("HdrRank"), rank);
    EXPECT_EQ(player().LocalGold, gold);
    EXPECT_EQ(ExtractWeaponFolderToken(state().Loadout->EquippedWeaponId()), bought);
}

} // namespace
} // namespace lumivex
