/*
 * Checks effects that work on the hero over time: timed statuses, passive skills, boss skills and
 * the pet. Each test writes timers, health or skill levels straight into the shared state, steps
 * the battle, and compares health or speed with exact numbers. Skill levels and equipment live in
 * the player profile rather than the battle, so tests set them there before the step that should
 * notice them.
 */
#include "battle/combat/combat_facade.h"
#include "battle/combat/hero_damage.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/touch_input.h"
#include "content/occupation.h"
#include "progression/growth/skill_ids.h"
#include "tests/battle/lone_hero.h"

#include <string>

namespace lumivex {
namespace {

TEST(StatusTimers, OverdriveTakesItsHealthBonusBack) {
    LoneHero hero(Occupation::Chemist);
    BattleState& state = hero.State();
    state.Status->OverdriveTimer = 0.1f;
    state.Status->BioOverreactionBonusMaxHp = 500;
    state.Vitals->PlayerMaxHp = 2500;
    state.Vitals->PlayerHp = 2400;
    hero.Run(0.2f);
    // Maximum health gives up the bonus of 500 when the timer runs out, and the current 2400 is
    // cut to the new limit of 2000.
    EXPECT_EQ(state.Vitals->PlayerMaxHp, 2000);
    EXPECT_EQ(state.Vitals->PlayerHp, 2000);
}

TEST(StatusTimers, ConductionRaisesAHealOverTime) {
    LoneHero hero;
    BattleState& state = hero.State();
    state.Vitals->PlayerHp = 1000;
    state.Status->GuardianCureHotTimer = 1;
    state.Status->GuardianCureHotPerSec = 100;
    state.Status->ConductionTimer = 5;
    hero.Run(2);
    // The heal alone would add 100 in its one second. Conduction makes it 145, and the margin of 3
    // allows for the frame steps.
    EXPECT_NEAR(state.Vitals->PlayerHp, 1145, 3);
}

TEST(StatusTimers, TheAimSinksBackOnlyAfterTheBurst) {
    LoneHero hero;
    BattleState& state = hero.State();
    state.Aim->PendingRecoilClimbPitch = state.Aim->SustainedClimbPitch = 10;
    state.Loadout->TimeSinceLastShot = 0;
    // Still within the burst, the whole climb of 10 shows in the pitch. Once shooting has paused,
    // 6.8 of it sinks back and 3.2 remains.
    hero.Run(0.15f);
    EXPECT_NEAR(state.Aim->Pitch, -10, 0.05f);
    hero.Run(1.4f);
    EXPECT_NEAR(state.Aim->Pitch, -3.2f, 0.01f);
}

TEST(PassiveEffects, TenacityHealsBelowHalfHealth) {
    LoneHero hero(Occupation::Gunner);
    LoneHero::Player().SkillLevelsById[kSkillTenacity] = 3;
    HeroVitals& vitals = *hero.State().Vitals;
    // Set far beyond the test's length so that no pet help adds to the health being counted.
    hero.State().Status->PetAssistTimer = 99;
    const float start = vitals.PlayerHp = vitals.PlayerMaxHp / 2 - 100;
    hero.Run(2.1f);
    // One heal of 80 comes within 2.1 seconds, and just one more in the six seconds after that.
    EXPECT_EQ(vitals.PlayerHp, start + 80);
    hero.Run(6);
    EXPECT_EQ(vitals.PlayerHp, start + 160);
}

TEST(PassiveEffects, StoredDamageBurstsWhenFullAndAnEnemyIsNear) {
    LoneHero hero(Occupation::Gunner);
    LoneHero::Player().SkillLevelsById[kSkillTransfer] = 2;
    // The enemy at 7 units is too far away to set off the burst but still within its reach; the
    // one at 9 is outside both. The ally is close and must be spared.
    const BotActor &far = hero.AddActor(7, 0), &outside = hero.AddActor(-9, 0),
                   &ally = hero.AddActor(0, -1, BattleTeam::Local);
    float& stored = hero.State().Status->StoredTransferDmg;
    stored = 550;
    hero.StepHero(0.1f);
    EXPECT_EQ(stored, 550) << "nobody is near";

    const BotActor& near = hero.AddActor(0, 2);
    // One point below the threshold of 550 nothing happens, even with an enemy 2 units away.
    stored = 549;
    hero.StepHero(0.1f);
    EXPECT_EQ(near.Hp, 5000);
    stored = 550;
    hero.StepHero(0.1f);
    EXPECT_EQ(stored, 0);
    EXPECT_EQ(near.Hp, 5000 - 420);
    EXPECT_EQ(far.Hp, 5000 - 420);
    EXPECT_EQ(outside.Hp + ally.Hp, 10000);
}

TEST(PassiveEffects, OverdrivePoisonsEnemiesInTouchRange) {
    LoneHero hero(Occupation::Chemist);
    // The two enemies stand on either side of the touch range, at 2.5 and 3.2 units.
    const BotActor &near = hero.AddActor(2.5f, 0), &far = hero.AddActor(-3.2f, 0);
    hero.State().Status->OverdriveTimer = 5;
    hero.StepHero(0.1f);
    EXPECT_TRUE(near.IsPlagueInfected && near.PoisonFromLocalPlayer);
    EXPECT_EQ(near.PoisonDmgPerTick, 140);
    EXPECT_EQ(far.PoisonTimer, 0);
}

class BossSkillPassive : public testing::Test {
protected:
    void Equip(int skill) {
        LoneHero::Player().EquippedBossSkillIndex = skill;
        LoneHero::Player().BossSkillLevels.at(static_cast<std::size_t>(skill)) = 1;
        // Steps once at full health to show that the passive stays idle, and only then lowers
        // health to 300. Time spent in the caller afterwards is what triggers the skill.
        hero.StepHero(0.1f);
        EXPECT_FALSE(state.Status->IsBossSkillProcActive) << "at full health";
        state.Vitals->PlayerHp = 300;
        state.Status->PetAssistTimer = 99;
    }
    // Takes a full second to reach speed, so a second of the passive's healing or damage has also
    // passed when it returns.
    float RunningSpeed() {
        hero.Input().JoystickMove = {0, -1};
        hero.StepHero(1);
        return glm::length(state.Motion->SmoothedHorizVel);
    }

    LoneHero hero;
    // Bound to the hero declared above it, so the order of these two members must stay.
    BattleState& state = hero.State();
};

TEST_F(BossSkillPassive, IronWallLiftsTheLowHealthSlow) {
    Equip(kBossSkillIronWall);
    // At 300 health the speed would normally be 3.76 * 0.9; here the reduction is gone.
    EXPECT_NEAR(RunningSpeed(), 3.76f, 0.01f);
    EXPECT_TRUE(state.Status->IsBossSkillProcActive);
}

TEST_F(BossSkillPassive, TheBurningAuraTakesAFractionOfHealthButAtLeast28) {
    BotActor &strong = hero.AddActor(4, 0), &weak = hero.AddActor(-4, 0);
    weak.Hp = weak.MaxHp = 400;
    Equip(kBossSkillFire);
    hero.StepHero(1);
    // Two ticks fall into this second. Each takes 225 of 5000, which is 4.5 percent; the same
    // share of 400 would be 18, so the minimum of 28 applies.
    EXPECT_EQ(strong.Hp, 5000 - 2 * 225);
    EXPECT_EQ(weak.Hp, 400 - 2 * 28);
}

TEST_F(BossSkillPassive, RegenerationHealsAndSpeedsUpHeroAndAllies) {
    BotActor& ally = hero.AddActor(3, 0, BattleTeam::Local);
    ally.Hp = 100;
    Equip(kBossSkillLightning);
    // The low health slow remains, and the skill's bonus is multiplied onto it: about 3.96. The
    // second spent running also brings the healing checked next.
    EXPECT_NEAR(RunningSpeed(), 3.76f * 0.9f * 1.17f, 0.01f);
    EXPECT_FLOAT_EQ(state.Vitals->PlayerHp, 300 + 38 * 1.65f);
    EXPECT_EQ(ally.Hp, 150);
    EXPECT_GT(ally.SpeedTimer, 0);
}

TEST_F(BossSkillPassive, TheBarrierExplodesAtItsEndAndWaitsForItsCooldown) {
    const BotActor& enemy = hero.AddActor(3, 0);
    Equip(kBossSkillBarrier);
    // After 7.9 seconds the shield is still up and the enemy unhurt. By 15.8 it has exploded and
    // not yet returned, and by 16.2 the cooldown is over.
    hero.StepHero(7.9f);
    EXPECT_EQ(state.Vitals->PlayerShield, 400);
    EXPECT_EQ(enemy.Hp, 5000);
    hero.StepHero(7.9f);
    EXPECT_EQ(state.Vitals->PlayerShield, 0);
    EXPECT_LT(enemy.Hp, 5000);
    hero.StepHero(0.4f);
    EXPECT_EQ(state.Vitals->PlayerShield, 400);
}

TEST(PetFollow, ThePetKeepsUpAndHealsAWoundedHeroEvery11Seconds) {
    BattleMatch match;
    const std::string pet = "mesh/character/thirdperson/avatar/indie/pet/bird/mesh_bird";
    // Owned and equipped before Start, so that the battle begins with the pet present.
    BattleMatch::Player().OwnedPets.add(pet);
    BattleMatch::Player().EquippedPetId = pet;
    match.Start({.Map = kFlatFloor, .Bots = 0});
    BattleState& state = match.State();
    ASSERT_TRUE(state.Body->BattlePetCtrl);
    match.Input().JoystickMove = {0, 1};
    match.Run(7);
    EXPECT_LT(glm::distance(state.Body->BattlePet->position(), match.HeroPosition()), 2.5f);
    match.Input().JoystickMove = {};
    state.Vitals->PlayerHp = 1000;
    // The first heal of 180 falls within these 10.5 seconds and the second within the next one.
    match.Run(10.5f);
    EXPECT_EQ(state.Vitals->PlayerHp, 1180);
    match.Run(1);
    EXPECT_EQ(state.Vitals->PlayerHp, 1360);

    const eng::Ref<eng::Object> claws = state.Body->BattlePet->findInSubtree("PetHelpClawFx");
    ASSERT_TRUE(claws->active());
    match.Battle().Combat().ToHero().ApplyDamageToPlayer(90000, "", "");
    // Shorter than the respawn delay, so the hero is still dead when the claw effect is checked.
    match.Run(2);
    ASSERT_FALSE(state.Vitals->PlayerAlive);
    EXPECT_FALSE(claws->active());
}

} // namespace
} // namespace lumivex
