/*
 * Drives one hero through simulated input and checks how weapons and avatar gestures respond. The
 * weapon tests write held or queued flags into the hero's input, let time pass, and then read
 * ammo, aim and enemy health from the live battle state. Equip and SetFire do the shared setup,
 * and Equip has to come before a test takes its ammo reading. The gesture tests call the chat text
 * resolver directly or ask the battle's gesture object to play a clip.
 */
#include "battle/actors/actor_life.h"
#include "battle/player/avatar_gestures.h"
#include "battle/state/battle_tables.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/touch_input.h"
#include "battle/view/scope.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/occupation.h"
#include "tests/battle/lone_hero.h"

#include <utility>

namespace lumivex {
namespace {

// Puts the weapon into slot 0 and lets one second pass before handing it out. The result refers to
// the live slot, so callers see ammo change through it without another lookup.
WeaponSlotDef& Equip(LoneHero& hero, const std::string& folder) {
    hero.Battle().Weapons().Slots().EquipWeaponToSlot(0, "mesh/weapon/" + folder + "/rv1_lod0");
    hero.Run(1);
    return hero.State().Loadout->WeaponSlots[0];
}

// The flag stays as set after the call returns. A release is therefore a second call with false,
// and time has to pass between the two for the game to see both states.
void SetFire(LoneHero& hero, bool held, float seconds = 0.05f) {
    hero.Input().FireHeld = held;
    hero.Run(seconds);
}

TEST(ActionInput, TheSniperScopesWhileHeldAndFiresOnRelease) {
    LoneHero hero(Occupation::Assassin);
    const WeaponSlotDef& rifle = Equip(hero, "sniperrifle_01");
    const int full = rifle.CurrentAmmo;
    // Half a second of holding opens the scope but spends no ammo; the shot comes with the release
    // further down.
    SetFire(hero, true, 0.5f);
    EXPECT_TRUE(hero.View().Sights().IsUsingSniperScope());
    EXPECT_EQ(rifle.CurrentAmmo, full);
    hero.Input().SniperZoomToggleQueued = true;
    hero.Run(1);
    EXPECT_NEAR(hero.Camera().fieldOfView, 14, 0.01f);
    SetFire(hero, false);
    EXPECT_EQ(rifle.CurrentAmmo, full - 1);
    // Both flags must be false: the release ends the aim and also drops the high zoom that was
    // toggled during the hold.
    EXPECT_FALSE(hero.Input().AimToggled || hero.State().Aim->SniperHighZoom);

    hero.Run(3);
    // Ammo is read again after the pause, so nothing that changed during it counts against the
    // roll.
    const int before = rifle.CurrentAmmo;
    SetFire(hero, true);
    hero.Input().DodgeRollQueued = true;
    hero.Run(1);
    SetFire(hero, false);
    EXPECT_EQ(rifle.CurrentAmmo, before) << "a roll cancels the hold without a shot";

    // With this setting off the press itself fires: one round is gone although the trigger has not
    // been released.
    LumivexSettings::Instance().SniperHoldToScopeReleaseToFire = false;
    SetFire(hero, true);
    EXPECT_EQ(rifle.CurrentAmmo, before - 1);
}

TEST(ActionInput, TheLaunchersTriggerDetonatesBeforeItFiresAgain) {
    LoneHero hero(Occupation::Chemist);
    const WeaponSlotDef& launcher = Equip(hero, "grenadelauncher_01");
    const int& ready = hero.State().Loadout->ActiveRemoteDetonatableCount;
    SetFire(hero, true);
    SetFire(hero, false, 0.3f);
    ASSERT_EQ(ready, 1);
    const int ammo = launcher.CurrentAmmo;
    // One long press does one thing. It detonates the waiting grenade, and holding on for two
    // seconds does not launch another, so ammo stays equal.
    SetFire(hero, true, 2);
    EXPECT_EQ(ready, 0);
    EXPECT_EQ(launcher.CurrentAmmo, ammo);
    // Only a release followed by a new press launches again.
    SetFire(hero, false);
    SetFire(hero, true);
    EXPECT_EQ(ready, 1);
}

TEST(ActionInput, AutomaticFireNeedsAnEnemyUnderTheCrosshair) {
    LoneHero hero;
    const WeaponSlotDef& gun = Equip(hero, "smg_01");
    const int full = gun.CurrentAmmo;
    LumivexSettings::Instance().AutoFire = true;
    // The enemy starts 5 units to the side at depth 8, where no shot may be fired. Moving it to x
    // = 0.58 at the same depth brings it under the crosshair.
    const BotActor& enemy = hero.AddActor(5, 8);
    hero.StepHero(0.3f);
    EXPECT_EQ(gun.CurrentAmmo, full);
    enemy.Root->setPosition({0.58f, hero.Floor + 0.5f, 8});
    hero.StepHero(0.3f);
    EXPECT_LT(gun.CurrentAmmo, full);
    EXPECT_LT(enemy.Hp, enemy.MaxHp);
}

TEST(ActionInput, ABladeStrikesByItselfWhoeverIsInItsReach) {
    LoneHero hero;
    LumivexSettings::Instance().AutoFire = true;
    for (const char* blade : {"knives_01", "shield_01"}) {
        hero.Battle().Weapons().Slots().EquipWeaponToSlot(0, eng::format("mesh/weapon/{0}/rv1_lod0", blade));
        // Tries 1, 1.25 and so on up to 4.75 units, with a new enemy and the hero back at the
        // origin for each distance.
        for (float distance = 1; distance < 5; distance += 0.25f) {
            BotActor& enemy = hero.AddActor(0.58f, distance);
            enemy.Root->setPosition({0.58f, hero.Floor + 0.5f, distance});
            hero.PlaceHero({0, hero.Floor, 0});
            // Serves as a marker. A strike restarts the timer and leaves it below 9, while a
            // second without a strike lets it grow past 9.
            hero.State().Loadout->TimeSinceLastShot = 9;
            hero.StepHero(1);
            const bool hasStruck = hero.State().Loadout->TimeSinceLastShot < 9;
            // Swing and damage must agree at every distance. Up to 2 units a swing is required;
            // beyond that either outcome passes, as long as no swing misses and no damage comes
            // without one.
            EXPECT_EQ(hasStruck, enemy.Hp < enemy.MaxHp) << blade << " " << distance;
            if (distance <= 2) {
                EXPECT_TRUE(hasStruck) << blade << " " << distance;
            }
            hero.Battle().Actors().Life().Remove(enemy);
        }
    }
}

TEST(Gestures, ChatTextsChooseTheirClip) {
    // Slash commands match regardless of case and surrounding spaces, but need the slash: "gg"
    // alone gives an empty clip. A phrase or a bracketed clip key is also found inside a longer
    // message.
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"  /WAVE ", "gesture_beck"},
        {"gg", ""},
        {"/gg", "gesture_congratulate"},
        {"Anh em CỨU VỚI nào", "gesture_help"},
        {"[gesture_pity02] ôi", "gesture_pity02"},
        {"/charge2", "gesture_charge02"},
        {"/hiphop", "gesture_street1"},
        {"/dancec", "dancec"},
        {" ", ""},
    };
    for (const auto& [text, clip] : cases) EXPECT_EQ(ResolveGestureClipFromChatText(text), clip) << text;
}

TEST(Gestures, EndTheAimButNotARoll) {
    LoneHero hero;
    AvatarGestures& gestures = hero.Battle().Player().Gestures();
    hero.Input().AimToggled = true;
    // The roll outlasts the first request, which is refused, and has run out after the 0.2 seconds
    // below. The accepted gesture then clears the aim toggle.
    hero.State().Motion->RollTimer = 0.1f;
    EXPECT_FALSE(gestures.TriggerOriginalAvatarGesture("gesture_salute"));
    hero.Run(0.2f);
    EXPECT_TRUE(gestures.TriggerOriginalAvatarGesture("gesture_salute"));
    EXPECT_FALSE(hero.Input().AimToggled);
    hero.Battle().EnterShowroomMode();
    EXPECT_TRUE(gestures.TriggerOriginalAvatarGesture("gesture_beck"));
}

// Walks the offered list itself, so an option added there is tested without a change here.
TEST(Gestures, EveryOfferedOnePlays) {
    BattleMatch match;
    match.Start({.Map = kFlatFloor, .Bots = 0});
    for (const OfficialGestureOption& gesture : OfficialOriginalAvatarGestures())
        EXPECT_TRUE(match.Battle().Player().Gestures().TriggerOriginalAvatarGesture(gesture.ClipKey))
            << gesture.ClipKey;
}

} // namespace
} // namespace lumivex
