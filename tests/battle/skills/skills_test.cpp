/*
 * Casts hero, bot and boss skills and uses battle items on a firing range, then checks health,
 * shields, timers, projectiles, toasts and messages to the room. A shared scene supplies a hero
 * short of health, a wounded ally and an enemy. Two parameterised suites, one over a table of
 * skills and one over the item list, run at 30 and 120 frames a second to show that results do not
 * hang on the frame step. A skill is learnt into slot 0 before it is cast, and its cooldown has to
 * be cleared before that slot can cast again.
 */
#include "battle/actors/hero_buffs.h"
#include "battle/actors/item_cooldowns.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/skills/boss_skills.h"
#include "battle/skills/bot_skills.h"
#include "battle/skills/item_use.h"
#include "battle/skills/skill_casting.h"
#include "battle/skills/skill_slots.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "content/thrown_items.h"
#include "engine/geometry.h"
#include "engine/trail.h"
#include "models/animation/skeleton_animator.h"
#include "models/model_factory.h"
#include "progression/growth/skill_ids.h"
#include "progression/items/quick_items.h"
#include "tests/support/firing_range.h"
#include "tests/support/recording_room.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace lumivex {
namespace {

/// A hero with 1,000 of 3,000 health, a wounded ally on his left and an enemy 4 m ahead.
struct Scene : FiringRange {
    Scene(Occupation occupation, float rate = 60)
        : FiringRange(occupation, rate), Ally(AddDummy(-3, 0, BattleTeam::Local)), Enemy(AddDummy(0, 4)) {
        // Fixed health makes the expected sums independent of the class, and the ally's gap of
        // 10000 is wide enough that the heals tested here are not cut off at his maximum.
        Vitals.PlayerMaxHp = 3000;
        Vitals.PlayerHp = 1000;
        Ally.Hp -= 10000;
    }
    float AllyHealed() const { return Ally.Hp - (Ally.MaxHp - 10000); }

    BotActor &Ally, &Enemy;
    // The base is constructed before these members, so the match state already exists when the
    // references are bound.
    HeroVitals& Vitals = *State().Vitals;
    HeroStatus& Status = *State().Status;
};

struct SkillCase {
    const char* Name;
    Occupation Class;
    int SkillId;
    // Null keeps the weapons the class starts with.
    const char* Weapon; ///< in the second slot
    float Cooldown;     ///< at level 3
    // Runs straight after the cast, and may play more time or cast again itself.
    void (*Check)(Scene& scene);
};
// GoogleTest finds this by overload and uses the text as the test's name, so names in the table
// must be unique and made of letters, digits or underscores.
void PrintTo(const SkillCase& skill, std::ostream* out) { *out << skill.Name; }

const SkillCase kSkills[] = {
    {"Cure", Occupation::Guardian, kSkillCure, nullptr, 20,
     [](Scene& s) {
         // Hero and ally gain the same 800 at level 3; the hero goes from 1000 to 1800, below his
         // maximum of 3000.
         EXPECT_EQ(s.Vitals.PlayerHp, 1800);
         EXPECT_EQ(s.AllyHealed(), 800);
     }},
    {"Shockwave", Occupation::Guardian, kSkillShockwave, nullptr, 15,
     [](Scene& s) {
         EXPECT_GT(s.Enemy.BlastKnockbackVel.z, 6);
         EXPECT_EQ(s.Ally.BlastKnockbackVel, eng::kZero);
         EXPECT_EQ(s.Lost(s.Enemy), 0);
     }},
    {"ArrowVolley", Occupation::Guardian, kSkillArrowRain, "bow_01", 12,
     [](Scene& s) {
         // The runner leaves the first slot active, so holding the bow here shows that the cast
         // itself switched weapons.
         EXPECT_EQ(s.Weapon().WeaponClass, WeaponClass::Bow);
         EXPECT_EQ(s.State().Probes->DebugLastArrowShowerVolleyCount, 4);
         s.Play(0.3f);
         EXPECT_GE(s.Hits.size(), 4u);
         EXPECT_EQ(s.Weapon().CurrentAmmo, 1);
     }},
    {"HealingBeacon", Occupation::Guardian, kSkillHealingBeacon, nullptr, 20,
     [](Scene& s) {
         ASSERT_EQ(s.State().Field->Deployables.size(), 1u);
         EXPECT_NEAR(eng::flatDistance(s.State().Field->Deployables[0]->Go->position(), s.HeroPosition()),
                     2.15f, 0.01f);
         s.Play(0.5f);
         EXPECT_EQ(s.Vitals.PlayerHp, 1250);
     }},
    {"Shield", Occupation::Gunner, kSkillShield, nullptr, 21,
     [](Scene& s) {
         EXPECT_EQ(s.Vitals.PlayerShield, 810);
         EXPECT_EQ(s.Ally.ShieldHp, 810);
         EXPECT_EQ(s.Enemy.ShieldHp, 0);
     }},
    {"SpeedBoost", Occupation::Gunner, kSkillGallop, nullptr, 15,
     [](Scene& s) {
         EXPECT_EQ(s.Status.SpeedBoostTimer, 5);
         // The ally's timer may already have lost a frame, which is 0.033 s at the slower rate.
         EXPECT_NEAR(s.Ally.SpeedTimer, 5, 0.04f);
     }},
    {"Stealth", Occupation::Assassin, kSkillStealth, nullptr, 18,
     [](Scene& s) {
         EXPECT_EQ(s.Status.StealthTimer, 20);
         EXPECT_TRUE(s.Status.IsPlayerStealthApplied);
     }},
    {"Dash", Occupation::Assassin, kSkillDash, "knives_01", 20,
     [](Scene& s) {
         // The start is read after the cast, yet the distance still comes to about 8, so the dash
         // covers its ground during the time played here. The speed bonus that follows has already
         // begun to run down by the last check.
         const glm::vec3 start = s.HeroPosition();
         s.Play(0.9f);
         EXPECT_EQ(s.Lost(s.Enemy), eng::roundEven(1.61f * static_cast<float>(s.Weapon().BaseDamage)));
         EXPECT_NEAR(eng::flatDistance(s.HeroPosition(), start), 8, 1);
         EXPECT_NEAR(s.State().Motion->Dash.SpurtPostSpeedTimer, 2.85f, 0.1f);
     }},
    {"Trap", Occupation::Assassin, kSkillTrap, nullptr, 21,
     [](Scene& s) {
         ASSERT_EQ(s.State().Field->Deployables.size(), 1u);
         EXPECT_EQ(s.State().Field->Deployables[0]->PowerValue, 560);
         // The enemy is put right on the trap, and 1.7 s are played to let it go off.
         s.MoveDummy(s.Enemy, s.State().Field->Deployables[0]->Go->position(), 0);
         s.Play(1.7f);
         EXPECT_GT(s.Lost(s.Enemy), 0);
     }},
    {"Conduction", Occupation::Chemist, kSkillConduction, nullptr, 6,
     [](Scene& s) {
         // The cast costs the hero 300 health and gives the ally 348, which is 1.16 times as much.
         EXPECT_EQ(s.Vitals.PlayerHp, 700);
         EXPECT_NEAR(s.AllyHealed(), 348, 0.01f);
         EXPECT_FLOAT_EQ(s.Status.Conducted(100), 172);
     }},
    {"Overreaction", Occupation::Chemist, kSkillOverreaction, nullptr, 26,
     [](Scene& s) {
         EXPECT_EQ(s.Vitals.PlayerHp, 2980);
         // Clearing the cooldown allows a second cast while the first still acts. The maximum is
         // then 3000 + 1980 = 4980, not 6960, so the bonus does not stack, and it is gone after
         // 8.1 s.
         s.State().Loadout->SkillCooldowns[0] = 0;
         s.Cast();
         EXPECT_EQ(s.Vitals.PlayerMaxHp, 4980);
         s.Play(8.1f);
         EXPECT_EQ(s.Vitals.PlayerMaxHp, 3000);
     }},
};

class EachSkill : public testing::TestWithParam<SkillCase> {};

TEST_P(EachSkill, ActsAlikeAt30And120FramesASecond) {
    const SkillCase& skill = GetParam();
    std::vector<float> lost;
    for (const float rate : {30.0f, 120.0f}) {
        SCOPED_TRACE(rate);
        Scene scene(skill.Class, rate);
        if (skill.Weapon) scene.Hold(skill.Weapon, 1);
        // The skill's weapon goes into the second slot and the first is made active again, so a
        // skill that needs it has to find and draw it.
        scene.Slots().SwitchToWeaponSlot(0, false);
        scene.Learn(skill.SkillId, 3);
        scene.AimAt(scene.Enemy);
        scene.Play(0.5f);
        scene.Cast();
        EXPECT_EQ(scene.State().Loadout->SkillCooldowns[0], skill.Cooldown);
        skill.Check(scene);
        lost.push_back(scene.Lost(scene.Enemy));
    }
    // Damage must match exactly, with no tolerance, so a hit that scaled with the frame step or
    // struck once more at one rate would fail here.
    EXPECT_EQ(lost[0], lost[1]);
}

INSTANTIATE_TEST_SUITE_P(Skills, EachSkill, testing::ValuesIn(kSkills), testing::PrintToStringParamName());

TEST(SkillCasting, ARefusalSaysWhyAndStartsNoCooldown) {
    const struct {
        Occupation Class;
        int SkillId, Level;
        const char* Reason;
    } cases[] = {
        {Occupation::Guardian, -1, 0, "Chưa trang bị kỹ năng vào ô này!"},
        {Occupation::Guardian, kSkillVitals, 1, "Đây là kỹ năng Bị động, không thể bấm kích hoạt!"},
        {Occupation::Guardian, kSkillCure, 0, "Chưa học kỹ năng Trị Liệu!"},
        {Occupation::Guardian, kSkillArrowRain, 1, "Mưa Tên chỉ dùng được khi có Cung trong 3 ô vũ khí!"},
        {Occupation::Assassin, kSkillDash, 1, "Phi Đột chỉ dùng được khi có Dao trong 3 ô vũ khí!"},
        {Occupation::Chemist, kSkillConduction, 1, "HP dưới 10% không thể dùng Sinh Mệnh Truyền Đạo!"},
    };
    for (const auto& test : cases) {
        FiringRange range(test.Class);
        HeroLoadout& loadout = *range.State().Loadout;
        // Filling the three slots with the first weapon takes away a bow or knives from the rows
        // that need one.
        loadout.WeaponSlots[1] = loadout.WeaponSlots[2] = loadout.WeaponSlots[0];
        // At 10.4 % of the maximum the Chemist is still refused, so the limit lies slightly above
        // the 10 % named in the message. The other rows are refused for reasons that have nothing
        // to do with health.
        range.State().Vitals->PlayerHp = range.State().Vitals->PlayerMaxHp * 0.104f;
        range.Learn(test.SkillId, test.Level);
        range.Cast();
        // Comparing the whole list also proves that a refusal shows one toast and no more.
        EXPECT_EQ(range.Toasts, std::vector<std::string>{test.Reason});
        EXPECT_EQ(loadout.SkillCooldowns[0], 0);
    }
}

TEST(SkillCasting, SlotsBeyondTheClassAreEmpty) {
    FiringRange range(Occupation::Gunner);
    range.Learn(kSkillShield, 5);
    // The skill is written straight into the third slot, as a stored loadout might hold it. The
    // sync must leave that slot unnamed and unusable, while the first gets its icon and the level
    // 5 cooldown of 18.
    range.Player().EquippedActiveSkills[Occupation::Gunner][2] = kSkillShield;
    SkillSlots& slots = range.Battle().Skills().Slots();
    slots.SyncSkillSlotMetadata();
    const HeroLoadout& loadout = *range.State().Loadout;
    EXPECT_EQ(loadout.SkillIconPaths[0], "ui/skinf/lobby/shield.tga");
    EXPECT_EQ(loadout.SkillMaxCooldowns[0], 18);
    EXPECT_EQ(loadout.SkillNames[2], "");
    EXPECT_FALSE(slots.CanUseActiveSkillSlot(2));
}

TEST(SkillCasting, TheRoomHearsOfCastsHealsAndPushes) {
    RecordingRoom room;
    room.members.resize(3);
    Scene scene(Occupation::Guardian);
    scene.State().Outside->Room = &room;
    scene.Ally.IsRemoteOnlinePlayer = scene.Enemy.IsRemoteOnlinePlayer = true;
    scene.Ally.RemoteOnlineSlotId = 2;
    // Both are wounded, but the ally's ratio halves his heal: 420 becomes the 210 sent to the
    // room. The hero still gains the full 420 and reports 1420.
    scene.Ally.DeepWoundTimer = scene.Status.PlayerWoundTimer = 5;
    scene.Ally.DeepWoundHealReduceRatio = 0.5f;
    scene.Enemy.RemoteOnlineSlotId = 3;
    scene.Enemy.WeaponModelId = "mesh/weapon/shield_01/rvr1_lod0";
    for (const int skill : {kSkillCure, kSkillShockwave, kSkillHealingBeacon}) {
        scene.Learn(skill, 1);
        // The three skills share slot 0, so the cooldown left by one would block the next.
        scene.State().Loadout->SkillCooldowns[0] = 0;
        scene.Battle().Skills().Casting().ActivateSkill(0);
    }
    ASSERT_EQ(room.Sent<RoomActionVfx>().size(), 3u);
    for (const RoomActionVfx& cast : room.Sent<RoomActionVfx>()) EXPECT_EQ(cast.extra, "1") << cast.skillId;
    EXPECT_EQ(room.Sent<RoomSkillState>().at(0).hp, 1420);
    EXPECT_EQ(room.Sent<RoomAllyBuff>().at(0).value, 210);
    EXPECT_EQ(room.Sent<RoomKnockback>().at(0).targetSlot, 3);
    // The push weakens with distance: at 4 of 6 metres 12 * (1 - 0.26 * 4 / 6) is 9.92, and the
    // factor 0.42 brings it to about 4.17.
    EXPECT_NEAR(room.Sent<RoomKnockback>().at(0).force, 12 * (1 - 0.26f * 4 / 6) * 0.42f, 0.01f);
    // The match merely borrows the room, so it is detached before the scene is torn down.
    scene.State().Outside->Room = nullptr;
}

TEST(Dash, FromStealthItCutsDeeperAndFiringEndsIt) {
    Scene scene(Occupation::Assassin);
    // This dummy stands behind the enemy at 9 m and stays unhurt, because the shot ends the dash.
    const BotActor& beyond = scene.AddDummy(0, 9);
    scene.Hold("knives_01");
    scene.Learn(kSkillDash, 1);
    scene.Learn(kSkillPoisonBlade, 5, false);
    scene.Status.StealthTimer = 10;
    scene.Cast();
    scene.Play(0.5f);
    // Firing halfway through sets the dash timer to exactly zero; the time played after it would
    // reveal a second hit.
    scene.Tap();
    EXPECT_EQ(scene.State().Motion->Dash.SpurtDashTimer, 0);
    scene.Play(0.4f);
    ASSERT_EQ(scene.Hits.size(), 1u);
    // Both factors are multiplied before the single rounding; rounding after each could differ by
    // a point.
    EXPECT_EQ(scene.Hits[0].Damage,
              eng::roundEven(1.35f * 1.39f * static_cast<float>(scene.Weapon().BaseDamage)));
    EXPECT_EQ(scene.Enemy.PoisonDmgPerTick, 260);
    EXPECT_EQ(scene.Lost(beyond), 0);
}

TEST(Stealth, AScopeNeitherShowsItsEffectsNorLetsThePetIntoView) {
    FiringRange range(Occupation::Assassin);
    range.Hold("sniperrifle_01");
    range.Learn(kSkillStealth, 1);
    HeroBody& body = *range.State().Body;
    const auto glow = eng::Object::create("Glow", body.PlayerGo)->add<eng::TrailRenderer>(nullptr);
    body.BattlePet = eng::Object::create("Pet", range.State().Match->BattleRoot);
    // The assertion leaves just this lambda when it fails, not the test around it.
    const auto scope = [&](bool on) {
        range.Input().AimToggled = on;
        range.Play(0.1f);
        ASSERT_EQ(range.State().Aim->PlayerHiddenForScope, on);
    };

    scope(true);
    // Stealth begins while the scope already hides the hero. Leaving the scope must not switch the
    // glow back on, since stealth is still running.
    range.Cast();
    EXPECT_TRUE(range.State().Aim->PlayerHiddenForScope);
    scope(false);
    EXPECT_FALSE(glow->enabled());

    scope(true);
    // Now the order is reversed: stealth runs out while the scope is up. The pet has to stay
    // hidden until the scope is lowered, and then the glow and the pet both return.
    range.State().Status->StealthTimer = 0.01f;
    range.Play(0.1f);
    EXPECT_FALSE(body.BattlePet->active());
    scope(false);
    EXPECT_TRUE(glow->enabled());
    EXPECT_TRUE(body.BattlePet->active());
}

TEST(HeroBuffs, SpecialSkillsRespectTheirOwnCooldowns) {
    FiringRange range(Occupation::Assassin);
    HeroBuffs& buffs = range.Battle().Actors().Buffs();
    EXPECT_FALSE(buffs.TryProcPassiveCounterRecon());
    range.Learn(kSkillCounterRecon, 2, false);
    // The duration is 1.3 while the skill is ready and 0 once it has fired, so it has to be read
    // before the proc.
    EXPECT_FLOAT_EQ(buffs.GetPassiveRadarFireRevealDuration(), 1.3f);
    EXPECT_TRUE(buffs.TryProcPassiveCounterRecon());
    EXPECT_FALSE(buffs.TryProcPassiveCounterRecon());
    EXPECT_EQ(buffs.GetPassiveRadarFireRevealDuration(), 0);

    range.Learn(kSkillBattleRefresh, 3, false);
    auto& cooldowns = range.State().Loadout->SkillCooldowns;
    // The first trigger takes 10 down to 8.5 and the second is held back by the skill's own
    // cooldown, or the value would be lower still. A slot with 0.04 s left is not touched.
    cooldowns = {10, 0.04f, 0, 0};
    buffs.TriggerBattleRefreshCooldownReduction();
    buffs.TriggerBattleRefreshCooldownReduction();
    EXPECT_FLOAT_EQ(cooldowns[0], 8.5f);
    EXPECT_FLOAT_EQ(cooldowns[1], 0.04f);
}

class EachItem : public testing::TestWithParam<int> {};

TEST_P(EachItem, ActsAlikeAt30And120FramesASecond) {
    const BattleQuickItemDef& item = AllBattleQuickItems[GetParam()];
    constexpr int kSeconds = 6;
    for (const float rate : {30.0f, 120.0f}) {
        SCOPED_TRACE(std::string(item.Id) + " at " + std::to_string(rate));
        Scene scene(Occupation::Guardian, rate);
        scene.MoveDummy(scene.Enemy, scene.HeroPosition() + eng::kForward * 14.0f, 180);
        scene.AimAt(scene.Enemy);
        QuickItems& stock = scene.Player().BattleItems();
        stock.EquipBattleQuickItem(1, item.Id);
        // Counted after equipping, so the difference below is due to use alone. The second use is
        // refused and must not take another item from the stock.
        const int count = stock.GetBattleMedicineCount(item.Id);
        ItemUse& items = scene.Battle().Skills().Items();

        EXPECT_TRUE(items.UseBattleQuickItem(1));
        EXPECT_FALSE(items.UseBattleQuickItem(1));
        EXPECT_EQ(stock.GetBattleMedicineCount(item.Id), count - 1);
        // An item that names a grenade model is thrown and puts one projectile in the air; the
        // others put none there.
        const bool thrown = !item.ThrowsGrenadeModel.empty();
        EXPECT_EQ(scene.Battle().Ordnance().Flying().Active().size(), thrown ? 1u : 0u);
        // The extra 0.2 s lets a tick due at the sixth second arrive at both frame rates.
        scene.Play(kSeconds + 0.2f);

        // An item without ticks heals once. One with a tick of 2 s, for instance, would heal three
        // times in the six seconds.
        const int ticks = item.TickSeconds > 0 ? kSeconds / item.TickSeconds : 1;
        EXPECT_EQ(scene.Vitals.PlayerHp, 1000 + ticks * item.HealAmount);
        EXPECT_EQ(scene.Vitals.PlayerShield, item.ShieldAmount);
        EXPECT_EQ(scene.Status.PlayerPoisonResistTimer > 0, item.ResistsPoison);
        EXPECT_NEAR(scene.Status.BattleItemCooldowns[1], item.CooldownSec - kSeconds - 0.2f, 0.01f);
        EXPECT_TRUE(scene.Battle().Ordnance().Flying().Active().empty());
        // Whatever the hand held during use, the weapon's model has to be back in it.
        EXPECT_EQ(scene.State().Body->PlayerAnimator->ActiveWeaponModelId(), scene.Weapon().ModelId);
    }
}

TEST(ThrownItems, HaveAModelEach) {
    const BattleMatch match;
    for (const ThrownItem& item : AllThrownItems)
        EXPECT_TRUE(InstantiateModel(fmt::format("mesh/weapon/{}/rv1_lod0", item.Folder))) << item.Folder;
}

// The range follows the size of the item list, so an added item is tested without a change here.
// The parameter is its index.
INSTANTIATE_TEST_SUITE_P(Items, EachItem, testing::Range(0, static_cast<int>(AllBattleQuickItems.size())));

TEST(ItemUse, CleansingCountsConditionsAndTheCooldownFollowsTheItemThroughDeath) {
    Scene scene(Occupation::Guardian);
    QuickItems& stock = scene.Player().BattleItems();
    ItemUse& items = scene.Battle().Skills().Items();
    // Three conditions are set, but the kit lifts two, poison and wound, and the toast counts
    // those. The magnetic slow keeps its 5 seconds.
    scene.Status.PlayerPoisonTimer = scene.Status.PlayerWoundTimer = scene.Status.PlayerMagneticSlowTimer = 5;
    stock.EquipBattleQuickItem(2, "leechdom_first_aid_kit");
    // The kit sits in slot 2 and is used through index 7, so both must lead to the same slot.
    ASSERT_TRUE(items.UseBattleQuickItem(7));
    EXPECT_TRUE(scene.Toasts.back().ends_with(" • Đã hóa giải 2 hiệu ứng xấu!"));
    EXPECT_EQ(scene.Status.PlayerMagneticSlowTimer, 5);
    EXPECT_EQ(scene.Vitals.PlayerHp, 1220);

    // The kit moves to another slot and the hero's effects end as on death, yet the full 90 s
    // still apply: the cooldown belongs to the item, not to the slot.
    stock.EquipBattleQuickItem(0, "leechdom_first_aid_kit");
    stock.EquipBattleQuickItem(2, "");
    scene.Battle().Actors().Buffs().EndAllOnDeath();
    EXPECT_FALSE(items.UseBattleQuickItem(0));
    EXPECT_TRUE(scene.Toasts.back().ends_with(" đang hồi (90.0s)!"));
    EXPECT_FALSE(items.UseBattleQuickItem(2));
    EXPECT_TRUE(scene.Toasts.back().starts_with("Ô 6 đang trống"));

    // With the cooldown gone and the stock used up, the refusal can come from the empty stock
    // alone. It must not start a new cooldown.
    scene.Status.MedicineCooldownByRes.clear();
    while (stock.TryConsumeBattleMedicine("leechdom_first_aid_kit")) {
    }
    EXPECT_FALSE(items.UseBattleQuickItem(0));
    EXPECT_TRUE(scene.Toasts.back().starts_with("Đã hết ["));
    EXPECT_FALSE(scene.Battle().Actors().Cooldowns().IsBattleQuickItemOnCooldown(0));
}

TEST(BotSkills, TheSecondSkillDependsOnTheTargetsDistance) {
    Scene scene(Occupation::Guardian);
    BotActor& bot = scene.Enemy;
    const auto& placed = scene.State().Field->Deployables;
    const auto castFrom = [&](Occupation occupation, float distance) {
        bot.Occupation = occupation;
        scene.MoveDummy(bot, scene.HeroPosition() + eng::kForward * distance, 180);
        scene.Battle().Skills().OfBots().CastBotClassSkill(bot, 1, scene.State().Body->PlayerGo);
    };
    // The distances lie 5 cm either side of 6 m. Beyond it the Guardian sets down a beacon;
    // nearer, he pushes the hero away, towards negative z because the bot stands ahead.
    castFrom(Occupation::Guardian, 6.05f);
    ASSERT_EQ(placed.size(), 1u);
    EXPECT_FALSE(placed[0]->IsTrap);
    castFrom(Occupation::Guardian, 5.95f);
    EXPECT_NEAR(scene.State().Motion->BlastKnockbackVel.z, -11.5f, 0.01f);
    // For the Assassin the border lies between 4.15 and 4.25 m: beyond it he winds up a dash
    // towards the hero, nearer he lays a trap for his own team.
    castFrom(Occupation::Assassin, 4.25f);
    EXPECT_FLOAT_EQ(bot.SpurtWindupTimer, 0.34f);
    EXPECT_NEAR(bot.SpurtDashDir.z, -1, 1e-4f);
    castFrom(Occupation::Assassin, 4.15f);
    ASSERT_EQ(placed.size(), 2u);
    EXPECT_TRUE(placed[1]->IsTrap);
    EXPECT_EQ(placed[1]->OwnerTeam, BattleTeam::Opponents);
}

TEST(BotSkills, HealsReachOnlyTheCastersSide) {
    Scene scene(Occupation::Guardian);
    BotSkills& skills = scene.Battle().Skills().OfBots();
    scene.Enemy.Occupation = Occupation::Chemist;
    skills.CastBotClassSkill(scene.Enemy, 0, nullptr);
    // The sum stays at 1000 because the enemy's cast adds nothing to the hero or the ally.
    EXPECT_EQ(scene.Vitals.PlayerHp + scene.AllyHealed(), 1000);
    scene.Ally.Occupation = Occupation::Guardian;
    skills.CastBotClassSkill(scene.Ally, 0, nullptr);
    EXPECT_EQ(scene.Vitals.PlayerHp, 1420);
    // The casting ally gains 420 like the hero and a further 336, which is 80 % of it, or 756 in
    // all.
    EXPECT_EQ(scene.AllyHealed(), 420 + 336);
}

TEST(BossSkills, TheCycleWaitsForATargetAndGainsTheShieldInStageTwo) {
    FiringRange range;
    BotActor& boss = range.AddDummy(0, 20, BattleTeam::Opponents, ActorKind::Boss);
    BattleState& state = range.State();
    // The skill update is called directly with a chosen distance and time step, so no frames run
    // and the boss's place on the range does not matter.
    const auto update = [&](float distance, float dt) {
        range.Battle().Skills().OfBosses().UpdateBossRaidCombatSkills(boss, state.Body->PlayerGo, distance,
                                                                      dt);
    };
    const auto rockets = [&] { return range.Battle().Ordnance().Flying().Active(); };
    const auto lost = [&] { return state.Vitals->PlayerMaxHp - state.Vitals->PlayerHp; };
    // At 61 m nothing is fired, however much time passes. The next call adds no time at all and
    // still fires, so the cycle was waiting for a target rather than for its timer.
    update(61, 10);
    EXPECT_TRUE(rockets().empty());
    update(20, 0);
    ASSERT_EQ(rockets().size(), 3u);
    EXPECT_EQ(rockets()[0].Damage, 173);
    update(20, 4.7f); // a shockwave, too far away
    EXPECT_EQ(lost(), 0);
    update(20, 4.7f);
    EXPECT_NEAR(lost(), 155, 15);
    // Stage two adds a shield after the skills seen so far. The steps of 4.7 s outlast the wait
    // between skills, which is reset to 4 here.
    state.Goals->Boss.BossCurrentStage = 2;
    update(20, 4.7f);
    EXPECT_EQ(boss.ShieldHp, 3200);
    EXPECT_EQ(state.Goals->Boss.BossRaidSkillTimer, 4);
}

} // namespace
} // namespace lumivex
