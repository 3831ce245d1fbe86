/*
 * Plays matches through the HUD with simulated fingers, mouse and keys, then checks both the
 * battle state they change and what the HUD shows. Most tests enter the lobby, start a match, look
 * up a control's centre by name and touch it there. The first argument of touch is the finger,
 * which stays down until Ended or Cancelled arrives for the same number, so several can be held at
 * once. Settings are a shared instance and, where a test depends on one, are set before the step
 * that reads them.
 */
#include "battle/combat/combat_facade.h"
#include "battle/combat/hero_damage.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "battle/view/graphics_tier.h"
#include "battle/view/view_facade.h"
#include "content/occupation.h"
#include "engine/display.h"
#include "engine/render.h"
#include "progression/items/quick_item_catalog.h"
#include "progression/items/quick_items.h"
#include "tests/app/hud_fixture.h"
#include "ui/features.h"
#include "ui/hud/bitmap_digits.h"
#include "ui/hud/control_registry.h"

namespace lumivex {
namespace {

using eng::TouchPhase;
using glm::vec2;
using HudControls = HudTest;

TEST_F(HudControls, AnchoredScoreDigitsFallBackToText) {
    const auto plate = eng::Object::create("plate");
    const auto text = eng::Object::create("text", plate)->add<eng::Text>("", 20);
    std::array<hud::ImageRef, 3> slots;
    for (hud::ImageRef& slot : slots) slot = eng::Object::create("digit", plate)->add<eng::Image>();
    hud::DigitSheet sheet("ui/ingamef/skin_ingame_b01_number0_9.tga", 10);

    // 42 needs two of the three slots: the 2 lands in slot 1, while slot 2 and the text are
    // hidden.
    hud::ApplyScoreDigits(slots, text, 42, sheet);
    EXPECT_EQ(slots[1]->sprite().get(), sheet.Digit(2));
    EXPECT_FLOAT_EQ(slots[0]->rectangle().anchorMin().x, 0.23f);
    EXPECT_FALSE(slots[2]->object().active() || text->object().active());

    // Six digits do not fit into three slots, so the images give way to the text, which is capped
    // at 9999. The same objects are used again, so the text hidden by the first call has to come
    // back.
    hud::ApplyScoreDigits(slots, text, 123456, sheet);
    EXPECT_EQ(text->text(), "9999");
    EXPECT_TRUE(text->object().active() && !slots[0]->object().active());
}

TEST_F(HudControls, ThreeFingersMoveAimAndFireAtOnce) {
    enterLobby();
    startMatch({});
    const glm::vec3 start = state().Body->Position();
    const float yaw = state().Aim->Yaw;
    const int ammo = state().Loadout->ActiveWeapon().CurrentAmmo;
    const vec2 stick = centerOf("JoyBg"), free(700, 500), fire = centerOf("FireBtn");

    touch(0, TouchPhase::Began, stick);
    touch(1, TouchPhase::Began, free);
    touch(2, TouchPhase::Began, fire);
    // Screen y grows upwards, so 80 pixels up pushes the stick forward.
    touch(0, TouchPhase::Moved, stick + vec2(0, 80));
    // Thirty moves of 4 pixels swipe 120 to the right. The game advances during these touches,
    // which gives the hero time to walk and fire without a call to run.
    for (int step = 1; step <= 30; ++step) touch(1, TouchPhase::Moved, free + vec2(4 * step, 0));
    EXPECT_GT(glm::distance(state().Body->Position(), start), 1);
    // deltaAngle takes the short way round, so a turn from 359 to 1 counts as 2 and not as -358.
    EXPECT_GT(eng::deltaAngle(yaw, state().Aim->Yaw), 3);
    EXPECT_LT(state().Loadout->ActiveWeapon().CurrentAmmo, ammo);
    EXPECT_EQ(text("HudWpn_0/AmmoCnt"), std::to_string(state().Loadout->ActiveWeapon().CurrentAmmo));

    // The second fire button goes down before the first finger is lifted, so at least one of them
    // is held throughout. Firing may stop only when both are up.
    touch(3, TouchPhase::Began, centerOf("LeftFireBtn"));
    touch(2, TouchPhase::Ended, fire);
    EXPECT_TRUE(state().Input->FireHeld) << "the other fire button is still held";
    touch(3, TouchPhase::Ended, centerOf("LeftFireBtn"));
    EXPECT_FALSE(state().Input->FireHeld);
    // Lifting the fire fingers must not disturb the stick, which finger 0 still holds.
    EXPECT_GT(state().Input->JoystickMove.y, 0.99f);
    touch(0, TouchPhase::Ended, stick);
    touch(1, TouchPhase::Ended, free);
    EXPECT_EQ(state().Input->JoystickMove, vec2(0));
}

TEST_F(HudControls, AQualityDropDoesNotTurnTheViewUnderARestingFinger) {
    enterLobby();
    LumivexSettings::Instance().GraphicsQuality = 2;
    startMatch({});
    // Positions are kept as fractions because a quality drop shrinks the screen. A finger resting
    // at 0.6 of a width of 1000 is at pixel 600, but at 480 once the width is 800; that jump of
    // 120 must not count as a swipe.
    const vec2 look = vec2(0.6f, 0.7f), fire = centerOf("FireBtn") / vec2(eng::screenSize());
    const auto both = [&](TouchPhase phase) {
        // Only fed here; the touch call that follows carries both fingers forward together.
        eng::feed::touch(0, phase, look * vec2(eng::screenSize()));
        touch(1, phase, fire * vec2(eng::screenSize()));
    };
    both(TouchPhase::Began);
    // Quality starts at 2, which leaves room for two drops.
    for (const int drop : {1, 2}) {
        const float yaw = state().Aim->Yaw, pitch = state().Aim->Pitch;
        const glm::ivec2 before = eng::screenSize();
        LumivexSettings::Instance().RuntimeAdaptiveTierDrop = drop;
        battle().View().Tier().ApplyEffectiveBattleGraphicsTier();
        // Were the screen not smaller, the fingers' pixels would not change and the checks below
        // would prove nothing.
        ASSERT_LT(eng::screenSize().x, before.x);
        // Real fingers never rest completely.
        for (int frame = 0; frame < 5; ++frame) {
            both(TouchPhase::Moved);
            EXPECT_NEAR(state().Input->SwipeLookDelta.x, 0, 0.01f);
        }
        EXPECT_NEAR(eng::deltaAngle(yaw, state().Aim->Yaw), 0, 1) << "no more than the recoil";
        // Finger 1 keeps firing, so the pitch is allowed more room than the yaw.
        EXPECT_NEAR(pitch, state().Aim->Pitch, 3);
    }
    both(TouchPhase::Ended);
}

TEST_F(HudControls, AFloatingStickInTheRightHalfStaysUnderTheThumb) {
    enterLobby();
    LumivexSettings& settings = LumivexSettings::Instance();
    settings.JoystickFloating = true;
    // The numbers are the offset in x and y, the scale and the opacity. The offset has to carry
    // the stick past the middle of the screen, which the ASSERT below confirms.
    settings.SetHudControl("joy", 600, 200, 1, 1);
    startMatch({});
    const glm::vec3 start = state().Body->Position();
    const vec2 ring = centerOf("JoyBg");
    ASSERT_GT(ring.x, kWidth / 2);
    // Two pixels off the centre is too little to walk. The ring must stay within one pixel of its
    // place, so it neither jumps away nor snaps to the thumb.
    touch(0, TouchPhase::Began, ring + vec2(2, 0));
    run(0.3f);
    EXPECT_LT(glm::distance(centerOf("JoyBg"), ring), 1);
    EXPECT_LT(glm::distance(state().Body->Position(), start), 0.1f);
    touch(0, TouchPhase::Moved, ring + vec2(0, 80));
    run(0.3f);
    EXPECT_GT(state().Input->JoystickMove.y, 0.99f);
    touch(0, TouchPhase::Ended, ring);
}

TEST_F(HudControls, TheDeadCanLeave) {
    enterLobby();
    startMatch({});
    battle().Combat().ToHero().KillPlayerOutOfBounds();
    run(0.1f);
    ASSERT_TRUE(shown("RespawnOvl"));
    // Both taps have to get through while the respawn overlay is up.
    tap("PauseBtn");
    tap("PExit");
    EXPECT_EQ(screen(), ScreenState::Lobby);
}

TEST_F(HudControls, ThumbsThatAreBackBeforeTheHeroWorkWithHim) {
    enterLobby();
    startMatch({});
    const vec2 stick = centerOf("JoyBg"), fire = centerOf("FireBtn");
    battle().Combat().ToHero().KillPlayerOutOfBounds();
    run(0.1f);
    ASSERT_TRUE(shown("RespawnOvl"));
    // Both fingers land while the hero is dead and are not moved or lifted until he is back.
    // Firing must not start yet.
    touch(0, TouchPhase::Began, stick + vec2(0, 60));
    touch(1, TouchPhase::Began, fire);
    EXPECT_FALSE(state().Input->FireHeld);
    // Waits out what is left of the timer. The touches from before must now take effect without a
    // new Began.
    run(state().Vitals->RespawnTimer + 0.1f);
    ASSERT_FALSE(shown("RespawnOvl"));
    EXPECT_TRUE(state().Input->FireHeld);
    EXPECT_GT(state().Input->JoystickMove.y, 0.9f);
    touch(0, TouchPhase::Ended, stick);
    touch(1, TouchPhase::Ended, fire);
    EXPECT_FALSE(state().Input->FireHeld);
}

TEST_F(HudControls, JumpWorksRightAfterTheMapThatLayOverItIsClosed) {
    enterLobby();
    startMatch({});
    // Looked up before the map opens, since the map will cover this point.
    const vec2 jump = centerOf("JumpBtn");
    tap("RadarBg");
    ASSERT_TRUE(shown("FullMapFrame"));
    // The map takes this tap and closes. The next touch at the same point has to reach the button
    // again.
    tapAt(jump);
    ASSERT_FALSE(shown("FullMapFrame"));
    touch(0, TouchPhase::Began, jump);
    EXPECT_TRUE(state().Input->JumpHeld);
    touch(0, TouchPhase::Ended, jump);
}

TEST_F(HudControls, NothingStaysHeldAfterACancelOrWhenTheScreenGoes) {
    enterLobby();
    const std::string_view held[] = {"JoyBg", "FireBtn", "JumpBtn"};
    // The first round cancels the touches; the second hides the HUD and sends no touch event at
    // all.
    for (const bool cancel : {true, false}) {
        startMatch({});
        for (int finger = 0; finger < 3; ++finger)
            touch(finger, TouchPhase::Began, centerOf(held[finger]) + vec2(20, 0));
        // A reference to the live state, so the checks below see the values after the release.
        const MobileTouchInputState& input = *state().Input;
        ASSERT_TRUE(input.FireHeld && input.JumpHeld && input.JoystickMove.x > 0);
        if (!cancel) find("BattleHudScreen")->setActive(false);
        // Cancelled arrives at (0, 0), far from the controls, so the release has to go by the
        // finger and not by its position.
        for (int finger = 0; cancel && finger < 3; ++finger) touch(finger, TouchPhase::Cancelled, vec2(0));
        EXPECT_FALSE(input.FireHeld) << cancel;
        EXPECT_FALSE(input.JumpHeld) << cancel;
        EXPECT_EQ(input.JoystickMove, vec2(0)) << cancel;
    }
    // In the second round the fingers were never lifted, so they are released here.
    for (int finger = 0; finger < 3; ++finger) touch(finger, TouchPhase::Ended, vec2(0));
}

TEST_F(HudControls, ButtonsReachTheBattle) {
    enterLobby();
    growAccount();
    startMatch({});
    tap("RollBtn");
    run(0.1f);
    EXPECT_GT(state().Motion->RollTimer, 0);
    EXPECT_TRUE(shown("RollCdFill"));
    run(1);

    // With one round left there is something to reload.
    state().Loadout->ActiveWeapon().CurrentAmmo = 1;
    tap("RelBtn");
    run(0.1f);
    EXPECT_TRUE(shown("CrosshairReloadBanner"));
    tap("HudWpn_2");
    EXPECT_EQ(state().Loadout->ActiveWeaponSlot, 2);
    // From slot 2 the swap leads to slot 0.
    tap("SwapBtn");
    EXPECT_EQ(state().Loadout->ActiveWeaponSlot, 0);

    run(1);
    // Health is set low so that the skill's healing shows: it has to rise from 100 to above 500.
    state().Vitals->PlayerHp = 100;
    tap("SkillBtn_0");
    run(0.1f);
    EXPECT_GT(state().Vitals->PlayerHp, 500);
    EXPECT_TRUE(shown("SkillBtn_0/CdFill"));

    state().Vitals->PlayerHp = 100;
    // Read before the tap, because using the item lowers it. With a stock of 5 the slot must then
    // show x4.
    const int stock = player().BattleItems().GetBattleMedicineCount(
        player().BattleItems().GetEquippedBattleQuickItem(0)->Id);
    tap("HudItem_0");
    run(0.1f);
    EXPECT_EQ(text("HudItem_0/QtyNum"), "x" + std::to_string(stock - 1));
    EXPECT_TRUE(shown("HudItem_0/ItemCdFill"));

    tap("TabKdBtn");
    EXPECT_EQ(text("BlueSbPillColumn/PillRow_0/Nm"), "alice");
    tap("CloseSbPill");
    EXPECT_FALSE(shown("TabScoreboardOvl"));
    tap("EmoteHudBtn");
    tap("GestureBtn_gesture_salute");
    EXPECT_TRUE(toastSays("Chào Quân Lễ"));

    tap("PauseBtn");
    EXPECT_TRUE(state().Match->IsPaused);
    tap("PResume");
    EXPECT_FALSE(state().Match->IsPaused);
    tap("PauseBtn");
    tap("PExit");
    EXPECT_EQ(screen(), ScreenState::Lobby);
    EXPECT_FALSE(state().Match->InBattle);
}

TEST_F(HudControls, TheMouseOperatesTheControlsAndTabShowsTheScores) {
    enterLobby();
    startMatch({});
    const auto mouse = [](vec2 pixel, bool down) {
        // The pointer moves one frame before the button changes, so a press starts at the given
        // pixel and a release is preceded by a drag to it.
        eng::feed::mouse(pixel);
        eng::runFrame();
        eng::feed::key(eng::Key::MouseLeft, down);
        eng::runFrame();
    };
    const float yaw = state().Aim->Yaw;
    const vec2 fire = centerOf("FireBtn"), roll = centerOf("RollBtn");
    mouse(fire, true);
    EXPECT_TRUE(state().Input->FireHeld);
    // The button is still down while the pointer travels 100 pixels, so the drag turns the view
    // before the release ends the firing.
    mouse(fire + vec2(100, 0), false);
    run(0.2f);
    EXPECT_FALSE(state().Input->FireHeld);
    EXPECT_GT(eng::deltaAngle(yaw, state().Aim->Yaw), 1);
    mouse(roll, true);
    // The release is 50 pixels away from the press, and the roll must happen all the same.
    mouse(roll + vec2(50, 0), false);
    EXPECT_GT(state().Motion->RollTimer, 0);

    // The scoreboard shows only while Tab is down.
    for (const bool down : {true, false}) {
        eng::feed::key(eng::Key::Tab, down);
        eng::runFrame();
        EXPECT_EQ(shown("TabScoreboardOvl"), down);
    }
}

TEST_F(HudControls, TheKeyOfASkillTakesTheChestBesideTheHeroAndNeverDropsIt) {
    enterLobby();
    growAccount();
    startMatch({.Map = "LEVEL14", .Mode = GameMode::Treasure});
    const TreasureGoal& treasure = state().Goals->Treasure;
    // Puts the hero one unit beside the chest, within reach of it.
    state().Body->PlayerGo->setPosition(treasure.TreasureChestGo->position() + eng::kRight);
    run(0.1f);
    // In the first round E picks up the chest and skill 1 stays unused, so its cooldown is 0. In
    // the second the hero already carries the chest, so E uses the skill and he must keep what he
    // carries.
    for (const bool carries : {false, true}) {
        ASSERT_EQ(treasure.PlayerCarryingTreasure, carries);
        for (const bool down : {true, false}) {
            eng::feed::key(eng::Key::E, down);
            eng::runFrame();
        }
        run(0.8f);
        EXPECT_TRUE(treasure.PlayerCarryingTreasure);
        EXPECT_EQ(state().Loadout->SkillCooldowns[1] > 0, carries);
    }
}

TEST_F(HudControls, TheScopeClearsTheEdgesAndStaysInTheMiddleBesideANotch) {
    enterLobby("alice", Occupation::Assassin);
    startMatch({});
    // The safe area starts 90 pixels from the left edge. The scope is still checked against the
    // middle of the whole screen, to within half a pixel.
    eng::setSafeArea({90, 0, kWidth - 90, kHeight});
    run(0.1f);
    tap("AdsBtn");
    run(0.1f);
    ASSERT_TRUE(shown("ScopeLens"));
    EXPECT_FALSE(shown("RadarBg") || shown("VitalBox") || shown("HudWpn_0") || shown("Crosshair"));
    const auto reticle = TryGetRenderedReticlePhysicalScreenPositions(ui());
    EXPECT_LT(glm::distance(reticle->Scope, vec2(kWidth, kHeight) / 2.0f), 0.5f);
    // The crosshair is hidden here but still has a position, which has to agree with the scope's.
    EXPECT_LT(glm::distance(reticle->Crosshair, reticle->Scope), 0.5f);
    tap("ZoomToggleBtn");
    run(0.1f);
    EXPECT_EQ(text("ZoomToggleBtn"), "ZOOM: 5.0x");

    // Faded out, but still there for the thumb.
    EXPECT_EQ(ui().Features().Hud.Controls().Find("pause")->AlphaGroup->alpha, 0);
    touch(0, TouchPhase::Began, centerOf("PauseBtn"));
    touch(0, TouchPhase::Ended, centerOf("PauseBtn"));
    tap("PClose");
    // The second tap on the aim button leaves the scope, and the controls at the edges come back.
    tap("AdsBtn");
    run(0.1f);
    EXPECT_TRUE(shown("RadarBg") && shown("VitalBox") && shown("HudWpn_0") && shown("Crosshair"));
}

TEST_F(HudControls, ADragOnTheAimButtonLooksAroundAndOnlyATapAims) {
    enterLobby();
    startMatch({});
    LumivexSettings::Instance().FixedAimScopeButton = false;
    const auto drag = [](float distance) {
        const vec2 button = centerOf("AdsBtn");
        touch(0, TouchPhase::Began, button);
        // Four equal moves, so a drag of 24 passes through 6, 12, 18 and 24 pixels.
        for (int step = 1; step <= 4; ++step)
            touch(0, TouchPhase::Moved, button + vec2(distance * static_cast<float>(step) / 4, 0));
        touch(0, TouchPhase::Ended, button + vec2(distance, 0));
        run(0.3f);
    };
    const float yaw = state().Aim->Yaw;
    // 24 pixels is a drag: it turns the view and leaves aiming off. The 6 pixels after it still
    // count as a tap and switch aiming on.
    drag(24);
    EXPECT_FALSE(state().Input->AimToggled);
    EXPECT_GT(eng::deltaAngle(yaw, state().Aim->Yaw), 0.5f);
    drag(6);
    EXPECT_TRUE(state().Input->AimToggled) << "a tap may wobble";

    LumivexSettings::Instance().FixedAimScopeButton = true;
    // Aiming is on at this point, so false below means that the drag of 15 pixels counted as a tap
    // and toggled it off.
    drag(15);
    EXPECT_FALSE(state().Input->AimToggled) << "a fixed button has no other use for a drag";
    const float fixedYaw = state().Aim->Yaw;
    // At 60 pixels the finger ends off the button. Aiming stays off, and the view must not turn
    // either.
    drag(60);
    EXPECT_FALSE(state().Input->AimToggled) << "the finger was lifted elsewhere";
    EXPECT_NEAR(eng::deltaAngle(fixedYaw, state().Aim->Yaw), 0, 0.1f);
}

TEST_F(HudControls, ASwipeUnderThePauseMenuIsForgotten) {
    enterLobby();
    startMatch({});
    const vec2 free(700, 500);
    // The finger goes down before the menu opens and stays down until after it closes.
    touch(1, TouchPhase::Began, free);
    tap("PauseBtn");
    const float yaw = state().Aim->Yaw;
    // Ten moves add up to 400 pixels while the game is paused. None of that may be saved up and
    // applied after PResume, hence the wait before the yaw is compared.
    for (int step = 1; step <= 10; ++step) touch(1, TouchPhase::Moved, free + vec2(40 * step, 0));
    tap("PResume");
    run(0.3f);
    EXPECT_NEAR(eng::deltaAngle(yaw, state().Aim->Yaw), 0, 0.1f);
    touch(1, TouchPhase::Ended, free);
}

TEST_F(HudControls, TheTutorialsArrowPointsAtWhatItAsksFor) {
    enterLobby();
    battle().StartNoviceTutorialBattle();
    ShowScreen(ScreenState::Battle);
    const std::pair<int, const char*> steps[]{
        {0, "JoyBg"}, {2, "FireBtn"}, {3, "WingFlyBtn"}, {4, "HudWpn_1"}};
    for (const auto& [step, control] : steps) {
        // Setting the step directly spares the test from playing through the tutorial.
        state().Goals->Tutorial.TutorialStep = step;
        eng::runFrame();
        const vec2 offset = centerOf("TutArrow") - centerOf(control);
        EXPECT_NEAR(offset.x, 0, 1) << control;
        // A positive offset puts the arrow above the control.
        EXPECT_GT(offset.y, 0) << control;
    }
    state().Goals->Tutorial.TutorialStep = 5;
    eng::runFrame();
    // From here the target is an object in the world, so its place on the screen comes from the
    // camera. It is projected after the frame has run, to match the view for which the arrow was
    // placed.
    const glm::vec3 chest =
        state().Aim->MainCamera->worldToScreen(state().Goals->Tutorial.TutorialChestTr->position());
    EXPECT_NEAR(centerOf("TutArrow").x, chest.x, 2);
    EXPECT_GT(centerOf("TutArrow").y, chest.y);
}

TEST_F(HudControls, AnItemSlotThatWasMovedCoversNoOther) {
    enterLobby();
    LumivexSettings& settings = LumivexSettings::Instance();
    settings.WeaponSwitcherStyle = 0; // The wheel
    startMatch({});
    // The signed distance from one slot's centre to the next; it turns negative when the next one
    // lies to the left.
    const auto gap = [](int slot) {
        return centerOf(eng::format("HudItem_{0}", slot + 1)).x -
               centerOf(eng::format("HudItem_{0}", slot)).x;
    };
    const float apart = gap(0);
    EXPECT_NEAR(centerOf("HudItem_1").x, kWidth / 2, 1);
    // With a spacing of 100, for example, this slot goes from 100 right of the middle one to 320
    // left of it. Then gap(1) is -320 and the distance to slot 0 is 220, both more than one
    // spacing, so nothing overlaps.
    settings.SetHudControl("itemslot2", -420, 0, 1, 1);
    settings.SaveAndApply();
    eng::runFrame();
    // The two slots that were not moved keep their distance.
    EXPECT_NEAR(gap(0), apart, 1);
    EXPECT_LT(gap(1), -apart);
    EXPECT_GT(centerOf("HudItem_0").x - centerOf("HudItem_2").x, apart);
}

TEST_F(HudControls, EveryControlKeepsThePlayersLayout) {
    enterLobby();
    startMatch({});
    LumivexSettings& settings = LumivexSettings::Instance();
    for (const std::string_view key : kHudControlKeys) settings.SetHudControl(key, 12, -7, 1.2f, 0.5f);
    settings.SaveAndApply();
    // Switching weapons and aiming both change the HUD, and neither may undo the player's offset,
    // scale or opacity.
    tap("HudWpn_1");
    tap("AdsBtn");
    run(0.5f);
    const HudControlRegistry& controls = ui().Features().Hud.Controls();
    // Equal counts, together with finding each key below, mean that the registry holds no control
    // beyond those the player can arrange.
    EXPECT_EQ(controls.All().size(), kHudControlKeys.size());
    for (const std::string_view key : kHudControlKeys) {
        const HudControl* control = controls.Find(key);
        ASSERT_TRUE(control) << key;
        // The offset is added to the control's own base position, so each control shifts by the
        // same amount from wherever it normally sits.
        EXPECT_EQ(control->Rect->anchoredPosition(), control->BasePos + vec2(12, -7)) << key;
        EXPECT_NEAR(control->Rect->object().localScale().x, 1.2f, 0.04f) << key;
        EXPECT_NEAR(control->AlphaGroup->alpha, 0.5f, 0.021f) << key;
    }
}

} // namespace
} // namespace lumivex
