/*
 * Checks that each setting touched here takes effect in a match that is already running. A test
 * starts a match, measures something such as a turn of the view, an ammunition count or a sound
 * peak, changes a row through the settings dialog, closes it and measures again. Measurements are
 * mostly compared with earlier ones instead of fixed amounts. Changes add up within a test, so the
 * order of steps matters, and the match must be started before the helpers read its state.
 */
#include "battle/actors/actor_factory.h"
#include "battle/actors/actors_facade.h"
#include "battle/state/battle_probes.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_loadout.h"
#include "content/occupation.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/input/input_state.h"
#include "engine/text.h"
#include "tests/app/hud_fixture.h"
#include "tests/support/sound_probe.h"
#include "ui/routes/settings.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>

namespace lumivex {
namespace {

using eng::TouchPhase;
using glm::vec2;

/// Changes settings through the dialog in a running match, and plays on.
class SettingEffects : public HudTest {
protected:
    // The order counts: open() turns the value into the number in the tab's name, so kSensitivity
    // taps SettingsNav_2.
    enum Page { kLayout, kControls, kSensitivity, kSoundAndGraphics };
    static constexpr vec2 kFreeArea{700, 500};

    static void play(Occupation occupation = Occupation::Guardian) {
        enterLobby("alice", occupation);
        startMatch({});
    }
    static void open(Page page) {
        OpenSettingsModal();
        tap(eng::format("SettingsNav_{0}", static_cast<int>(page)));
    }
    // Closing by a button would apply all settings once more, and so hide a row that does not.
    static void close() {
        CloseActiveModal();
        run(0.1f);
    }
    static void choose(Page page, std::string_view option) {
        open(page);
        tap(option);
        close();
    }
    static void slide(Page page, std::string_view row, float pixels) {
        open(page);
        drag(eng::format("{0}/Handle", row), {pixels, 0});
        close();
    }

    /// The degrees that the view turns to the right for a short swipe from there.
    static float turnBySwipe(const vec2& from) {
        // Five moves of 20 pixels make a swipe of 100. The yaw is read again only after the
        // release and a short wait, and deltaAngle keeps the result right when the yaw wraps past
        // a full circle.
        const float yaw = state().Aim->Yaw;
        touch(0, TouchPhase::Began, from);
        for (int step = 1; step <= 5; ++step) touch(0, TouchPhase::Moved, from + vec2(20 * step, 0));
        run(0.2f);
        touch(0, TouchPhase::Ended, from + vec2(100, 0));
        run(0.2f);
        return eng::deltaAngle(yaw, state().Aim->Yaw);
    }
    /// The yaw and pitch that a short turn of the phone adds.
    static vec2 turnByGyroscope() {
        const vec2 before(state().Aim->Yaw, state().Aim->Pitch);
        eng::feed::gyroscope({-0.4f, -0.4f, 0});
        run(0.1f);
        // The zero reading ends the turn; without it the wait below would go on adding to the
        // angle.
        eng::feed::gyroscope({});
        run(0.2f);
        return {eng::deltaAngle(before.x, state().Aim->Yaw), state().Aim->Pitch - before.y};
    }
    static void fireOnce() {
        tap("FireBtn");
        run(0.1f);
    }
};

TEST_F(SettingEffects, SensitivitiesAndTurningWithTheButtons) {
    play();
    const float look = turnBySwipe(kFreeArea);
    ASSERT_GT(look, 5);
    slide(kSensitivity, "RowSensLook", 500);
    // Dividing by the earlier turn cancels the swipe's length, leaving the ratio of the two
    // sensitivities: 2 / 1.4, about 1.43.
    EXPECT_NEAR(turnBySwipe(kFreeArea) / look, 2 / 1.4f, 0.02f);

    // A swipe that starts on the fire button also shoots, so recoil gets into the yaw. That is why
    // the checks here are looser than the one for the free area.
    const float firing = turnBySwipe(centerOf("FireBtn"));
    ASSERT_GT(firing, 3);
    slide(kSensitivity, "RowSensFire", 500);
    EXPECT_GT(turnBySwipe(centerOf("FireBtn")), 2 * firing);
    choose(kControls, "RowRotFire/Opt_1");
    EXPECT_NEAR(turnBySwipe(centerOf("FireBtn")), 0, 1.5f) << "only the recoil";

    run(3);
    tap("AdsBtn");
    run(0.5f);
    const float aiming = turnBySwipe(kFreeArea);
    slide(kSensitivity, "RowSensAds", 500);
    // Both swipes are made while aiming, so the ratio, about 5.9, comes from the aiming
    // sensitivity alone.
    EXPECT_NEAR(turnBySwipe(kFreeArea) / aiming, 2 / 0.34f, 0.1f);

    EXPECT_NEAR(turnBySwipe(centerOf("AdsBtn")), 0, 0.1f);
    choose(kControls, "RowFixedAim/Opt_1");
    EXPECT_GT(turnBySwipe(centerOf("AdsBtn")), 3);
}

TEST_F(SettingEffects, TheViewTurnsWithThePhoneHeldOnEitherSide) {
    play();
    choose(kControls, "RowGyroMode/Opt_0");
    for (const bool landscapeRight : {false, true}) {
        // `turn` is about the player's axes: right, up, toward him. The phone's right edge points up or down.
        const auto look = [&](const glm::vec3& turn) {
            // Holding the phone the other way round is a half turn about the axis toward the
            // player: x and y change sign and z stays. A right turn of -0.4 about y thus becomes
            // -0.4 on the first axis for one side and 0.4 for the other, yet must move the view
            // alike.
            const float side = landscapeRight ? -1 : 1;
            const vec2 before(state().Aim->Yaw, state().Aim->Pitch);
            eng::feed::gyroscope(eng::input::landscapeRate({side * turn.y, -side * turn.x, turn.z}),
                                 landscapeRight);
            run(0.1f);
            eng::feed::gyroscope({});
            run(0.2f);
            return vec2(eng::deltaAngle(before.x, state().Aim->Yaw), state().Aim->Pitch - before.y);
        };
        const vec2 right = look({0, -0.4f, 0}), up = look({0.4f, 0, 0}), rolled = look({0, 0, 0.4f});
        EXPECT_GT(right.x, 1);
        EXPECT_NEAR(right.y, 0, 0.01f);
        // Pitch falls as the view rises, so looking up gives a negative change.
        EXPECT_LT(up.y, -1);
        EXPECT_NEAR(up.x, 0, 0.01f);
        EXPECT_LT(glm::length(rolled), 0.01f);
    }
}

TEST_F(SettingEffects, TheGyroscope) {
    play();
    EXPECT_EQ(turnByGyroscope(), vec2(0));
    choose(kControls, "RowGyroMode/Opt_0");
    const vec2 usual = turnByGyroscope();
    ASSERT_GT(std::min(std::abs(usual.x), std::abs(usual.y)), 1);
    // Compares each axis with the first turn, which the assertion above keeps well away from zero.
    // The settings accumulate: after both inversions, the longer horizontal slide is expected at
    // -1.65, not 1.65.
    const auto expectTimesUsual = [&](const vec2& factor) {
        const vec2 measured = turnByGyroscope() / usual;
        EXPECT_NEAR(measured.x, factor.x, 0.03f);
        EXPECT_NEAR(measured.y, factor.y, 0.03f);
    };
    choose(kControls, "RowGyroInvH/Opt_1");
    expectTimesUsual({-1, 1});
    choose(kControls, "RowGyroInvV/Opt_1");
    expectTimesUsual({-1, -1});
    slide(kControls, "RowGyroHoriz", 500);
    expectTimesUsual({-1.65f, -1});
    slide(kControls, "RowGyroVert", -500);
    expectTimesUsual({-1.65f, -0.36f});

    // With this option the gyroscope turns the view only while aiming.
    choose(kControls, "RowGyroMode/Opt_1");
    expectTimesUsual({0, 0});
    tap("AdsBtn");
    run(0.3f);
    EXPECT_GT(std::abs(turnByGyroscope().x), 1);
}

TEST_F(SettingEffects, AimAssistAndAutomaticFire) {
    play();
    BotActor& enemy = battle().Actors().Factory().CreateBot({.Name = "Enemy", .Team = BattleTeam::Opponents});
    // Puts the enemy back before each frame, 7 units ahead of the camera and lowered so that the
    // line of sight passes at 0.7 of its hit height. With a height of 2, the root is 1.4 below
    // that line. Refilling its health keeps it alive under fire.
    const auto faceTheEnemy = [&] {
        for (int frame = 0; frame < 10; ++frame) {
            const eng::Object& camera = state().Aim->MainCamera->object();
            enemy.Root->setPosition(camera.position() + camera.rotation() * eng::kForward * 7.0f -
                                    eng::kUp * 0.7f * enemy.HitHeight);
            enemy.SpawnProtection = 0;
            enemy.Hp = enemy.MaxHp = 1e6f;
            eng::runFrame();
        }
    };
    faceTheEnemy();
    EXPECT_TRUE(state().Probes->DebugAimAssistTargetAcquired);
    choose(kControls, "RowAimAssist/Opt_1");
    // Both later checks use this count: it must hold with automatic fire off and drop once it is
    // on, even with aim assist still disabled.
    const int ammo = state().Loadout->ActiveWeapon().CurrentAmmo;
    faceTheEnemy();
    EXPECT_FALSE(state().Probes->DebugAimAssistTargetAcquired);
    EXPECT_EQ(state().Loadout->ActiveWeapon().CurrentAmmo, ammo);
    choose(kControls, "RowAutoFire/Opt_0");
    faceTheEnemy();
    EXPECT_LT(state().Loadout->ActiveWeapon().CurrentAmmo, ammo);
}

TEST_F(SettingEffects, ASniperFiresOnReleaseOrOnPress) {
    play(Occupation::Assassin);
    for (const bool onRelease : {true, false}) {
        choose(kControls, onRelease ? "RowSniperHold/Opt_0" : "RowSniperHold/Opt_1");
        run(2);
        const int ammo = state().Loadout->ActiveWeapon().CurrentAmmo;
        const vec2 fire = press("FireBtn");
        run(0.4f);
        EXPECT_EQ(shown("ScopeLens"), onRelease);
        // The round leaves on press or on release, but just one is spent either way, so the count
        // after the release is the same in both passes.
        EXPECT_EQ(state().Loadout->ActiveWeapon().CurrentAmmo, onRelease ? ammo : ammo - 1);
        release(fire);
        run(0.1f);
        EXPECT_EQ(state().Loadout->ActiveWeapon().CurrentAmmo, ammo - 1);
    }
}

TEST_F(SettingEffects, TheLayoutTheStickAndTheWeaponSwitch) {
    play();
    // The slot expected once slot 1 has fired its last round; Opt_2 stays there.
    for (const auto& [option, slotAfter] : {std::pair{"Opt_0", 0}, {"Opt_1", 2}, {"Opt_2", 1}}) {
        choose(kControls, eng::format("RowAutoSwitchWpn/{0}", option));
        // Going through slot 0 first gives every pass the same previous weapon, whatever slot the
        // last pass ended on.
        tap("HudWpn_0");
        tap("HudWpn_1");
        run(3);
        state().Loadout->ActiveWeapon().CurrentAmmo = 1;
        fireOnce();
        EXPECT_EQ(state().Loadout->ActiveWeaponSlot, slotAfter) << option;
    }
    EXPECT_FALSE(shown("CircularWeaponWheelHud"));
    choose(kControls, "StyleCard_0");
    EXPECT_TRUE(shown("CircularWeaponWheelHud"));

    const auto stickComesToTheThumb = [] {
        // The thumb lands 150 pixels from the centre, and the stick is measured while the touch is
        // still down.
        const vec2 rest = centerOf("JoyBg"), thumb = rest + vec2(120, 90);
        touch(0, TouchPhase::Began, thumb);
        const bool moved = glm::distance(centerOf("JoyBg"), rest) > 50;
        touch(0, TouchPhase::Ended, thumb);
        return moved;
    };
    EXPECT_FALSE(stickComesToTheThumb());
    choose(kControls, "RowFixedMove/Opt_1");
    EXPECT_TRUE(stickComesToTheThumb());

    const vec2 fire = centerOf("FireBtn");
    choose(kLayout, "HudLayoutCard_1");
    EXPECT_GT(glm::distance(centerOf("FireBtn"), fire), 30);
}

TEST_F(SettingEffects, FrameRateAndQuality) {
    play();
    EXPECT_TRUE(shown("FpsPing"));
    choose(kSoundAndGraphics, "RowShowFps/Opt_1");
    EXPECT_FALSE(shown("FpsPing"));
    choose(kSoundAndGraphics, "RowFpsCap/Opt_0");
    EXPECT_EQ(eng::display().targetFrameRate, 30);
    choose(kSoundAndGraphics, "Gfx_0");
    EXPECT_EQ(eng::quality().shadows, eng::ShadowQuality::Off);
    EXPECT_EQ(eng::screenSize().y, 648);
    choose(kSoundAndGraphics, "Gfx_2");
    EXPECT_EQ(eng::quality().shadows, eng::ShadowQuality::Hard);

    const auto playSlowly = [] {
        // 150 frames of 0.1 seconds are 15 seconds at 10 frames per second. The usual frame time
        // is put back because later steps depend on it.
        eng::clocks::fixFrameTime(0.1f);
        for (int frame = 0; frame < 150; ++frame) eng::runFrame();
        eng::clocks::fixFrameTime(1 / 60.0f);
    };
    playSlowly();
    EXPECT_EQ(eng::quality().shadows, eng::ShadowQuality::Off);
    choose(kSoundAndGraphics, "RowAutoAdaptFps/Opt_1");
    playSlowly();
    // Gfx_2 is not picked again: switching the adaptation off must bring back the chosen quality
    // and keep it through another slow stretch.
    EXPECT_EQ(eng::quality().shadows, eng::ShadowQuality::Hard);
}

TEST_F(SettingEffects, VolumesMuteAndSpeaker) {
    eng::SoundMix mix;
    play();
    const auto loudness = [&](bool firing) {
        // Lets earlier sounds fade before the recording is cleared, so that the peak belongs to
        // this measurement.
        run(2);
        mix.clear();
        if (firing) fireOnce();
        run(0.5f);
        return peak(mix, 0, 10);
    };
    constexpr float kAudible = 0.01f;
    // One source is silenced at a time: with effects at zero the music must be what is heard, and
    // later, with music at zero, the shot.
    slide(kSoundAndGraphics, "RowSfxVol", -500);
    EXPECT_GT(loudness(false), kAudible) << "the music";
    slide(kSoundAndGraphics, "RowBgmVol", -500);
    EXPECT_EQ(loudness(true), 0);
    slide(kSoundAndGraphics, "RowSfxVol", 500);
    EXPECT_GT(loudness(true), kAudible) << "the shot";

    // With both volumes up again, silence can come only from the master switch.
    slide(kSoundAndGraphics, "RowBgmVol", 500);
    choose(kSoundAndGraphics, "RowSoundMaster/Opt_1");
    EXPECT_EQ(loudness(true), 0);
    choose(kSoundAndGraphics, "RowSoundMaster/Opt_0");
    EXPECT_GT(loudness(false), kAudible);

    choose(kSoundAndGraphics, "RowVoiceSpk/Opt_1");
    tap("VoiceSpkBtn");
    // The button toggles, so a message that the speaker is now on proves that the setting had
    // turned it off.
    EXPECT_TRUE(toastSays("Đã BẬT Loa")) << "it was off";
}

} // namespace
} // namespace lumivex
