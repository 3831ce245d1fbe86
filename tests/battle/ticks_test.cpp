/*
 * Plays a battle frame by frame and watches one health value to check that damage or healing over
 * time comes in steps of the right size, spacing and number. A table row names the hero's
 * occupation, whose health to watch, the expected steps and a function that sets the effect going
 * on a new scene. The same row runs at 30 and at 120 frames a second, so an effect that depends on
 * the frame rate fails at one of them. The clock is the frame number divided by the rate, and a
 * tick is a frame after which the health differs.
 */
#include "battle/combat/combat_facade.h"
#include "battle/combat/conditions.h"
#include "battle/ordnance/arrow_rain.h"
#include "battle/ordnance/deployables.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/skills/item_use.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/touch_input.h"
#include "progression/cards/card_gems.h"
#include "progression/growth/skill_ids.h"
#include "progression/items/quick_items.h"
#include "tests/support/firing_range.h"

#include <gtest/gtest.h>

#include <ostream>
#include <vector>

namespace lumivex {
namespace {

/// A hero with 28 % of his health, a wounded ally on his left and an enemy 2 m ahead.
struct Scene : FiringRange {
    // The base is built first, so AddDummy already has a battle to work on. Hero and ally both
    // start below full health; otherwise a heal could be cut off at the maximum and its tick would
    // go unseen.
    Scene(Occupation occupation, float rate)
        : FiringRange(occupation, rate), Ally(AddDummy(-2, 0, BattleTeam::Local)), Enemy(AddDummy(0, 2)) {
        State().Vitals->PlayerMaxHp = 10000;
        State().Vitals->PlayerHp = 2800;
        Ally.Hp -= 10000;
    }
    Conditions& HeroConditions() { return Battle().Combat().HeroConditions(); }
    void Gas(BattleTeam ownerTeam) {
        Battle().Ordnance().Placed().SpawnGasPoisonCloud(HeroPosition(), 100, ownerTeam,
                                                         ownerTeam == BattleTeam::Local);
    }
    // Slot 0 is only queued here. The cast itself happens in the frames the test plays afterwards,
    // so the first tick falls inside the watched time.
    void CastAtLevel3(int skillId) {
        Learn(skillId, 3);
        Input().SkillQueued = 0;
    }
    void EquipBossSkill(int index) {
        Player().EquippedBossSkillIndex = index;
        Player().BossSkillLevels.at(static_cast<std::size_t>(index)) = 2;
    }

    // Held for the whole scene, so the references AddDummy returns must stay valid when further
    // actors are added.
    BotActor &Ally, &Enemy;
};

enum class Who { Hero, Ally, Enemy };

struct TickCase {
    const char* Name;
    // The type is qualified because the member has the same name; an unqualified Occupation would
    // change its meaning inside the struct.
    lumivex::Occupation Occupation;
    Who Target;
    float Change;   ///< of its health, by each tick
    float Interval; ///< seconds
    std::size_t Ticks;
    // A plain function pointer, so the lambdas in the table cannot capture and have to reach
    // everything through the scene.
    void (*Start)(Scene& scene);
};
// GoogleTest finds this by argument-dependent lookup, and PrintToStringParamName turns its output
// into the test's name. Names must therefore be unique and made of letters, digits and
// underscores.
void PrintTo(const TickCase& tick, std::ostream* out) { *out << tick.Name; }

// Long enough for three ticks of 2 s, at 2, 4 and 6 s, and too short for a fourth at 8 s.
constexpr float kWatchedSeconds = 6.8f;

const TickCase kTicks[] = {
    {"PoisonOnTheHero", Occupation::Guardian, Who::Hero, -100, 2, 3,
     [](Scene& s) { s.HeroConditions().InflictPlayerPoison(6, 100, "Enemy"); }},
    {"BurnOnTheHero", Occupation::Guardian, Who::Hero, -40, 1, 4,
     [](Scene& s) { s.HeroConditions().InflictPlayerBurn(4, 40, "Enemy"); }},
    {"GasOnTheHero", Occupation::Guardian, Who::Hero, -70, 1.4f, 5,
     [](Scene& s) {
         // With this timer set, the row expects 70 from each tick of a cloud spawned with 100.
         s.State().Status->PlayerPoisonResistTimer = 60;
         s.Gas(BattleTeam::Opponents);
     }},
    {"GasOnAnEnemy", Occupation::Chemist, Who::Enemy, -100, 1.4f, 5,
     [](Scene& s) {
         s.Enemy.PoisonTickAccum = -kWatchedSeconds; // Keeps the poison's own ticks out of the count.
         s.Gas(BattleTeam::Local);
     }},
    {"PlagueFromOverreaction", Occupation::Chemist, Who::Enemy, -140, 2, 3,
     [](Scene& s) { s.CastAtLevel3(kSkillOverreaction); }},
    {"ArrowRainWaves", Occupation::Guardian, Who::Enemy, -345, 0.42f, 5,
     [](Scene& s) {
         s.Battle().Ordnance().Rain().SpawnOverheadArrowRainZone(s.Enemy.Root->position(), 4, 3, "");
     }},
    {"BurningAura", Occupation::Guardian, Who::Enemy, -2500, 0.9f, 8,
     [](Scene& s) { s.EquipBossSkill(kBossSkillFire); }},
    {"BeaconOnTheHero", Occupation::Guardian, Who::Hero, 250, 2, 4,
     [](Scene& s) {
         // A full ally leaves the hero as the wounded one; the next row turns this round.
         s.Ally.Hp = s.Ally.MaxHp;
         s.CastAtLevel3(kSkillHealingBeacon);
     }},
    {"BeaconOnAnAlly", Occupation::Guardian, Who::Ally, 250, 2, 4,
     [](Scene& s) {
         s.State().Vitals->PlayerHp = s.State().Vitals->PlayerMaxHp;
         s.CastAtLevel3(kSkillHealingBeacon);
     }},
    {"Bandage", Occupation::Guardian, Who::Hero, 42, 2, 3,
     [](Scene& s) {
         s.Player().BattleItems().EquipBattleQuickItem(0, "bengdai");
         s.Battle().Skills().Items().UseBattleQuickItem(0);
     }},
    {"Tenacity", Occupation::Gunner, Who::Hero, 80, 2, 3,
     [](Scene& s) { s.Learn(kSkillTenacity, 3, false); }},
    {"RegenerationGem", Occupation::Guardian, Who::Hero, 16, 2, 3,
     [](Scene& s) { s.Player().CardEmbeddedGems[GemCardOf(SelectedCardSid(*s.State().Setup))] = {25}; }},
    {"RegenerationFieldOnTheHero", Occupation::Guardian, Who::Hero, 82.5f, 1.65f, 3,
     [](Scene& s) { s.EquipBossSkill(kBossSkillLightning); }},
    {"RegenerationFieldOnAnAlly", Occupation::Guardian, Who::Ally, 64, 1.65f, 3,
     [](Scene& s) { s.EquipBossSkill(kBossSkillLightning); }},
};

class EachTick : public testing::TestWithParam<TickCase> {};

TEST_P(EachTick, KeepsAmountAndIntervalAt30And120FramesASecond) {
    const TickCase& tick = GetParam();
    for (const float rate : {30.0f, 120.0f}) {
        SCOPED_TRACE(rate);
        Scene scene(tick.Occupation, rate);
        tick.Start(scene);
        // Each branch is a float lvalue, so the reference is bound to the live field and follows
        // it from frame to frame. A copy would never change.
        const float& health = tick.Target == Who::Hero   ? scene.State().Vitals->PlayerHp
                              : tick.Target == Who::Ally ? scene.Ally.Hp
                                                         : scene.Enemy.Hp;
        std::vector<float> times;
        // Rounding keeps a product just below a whole number from losing a frame: 6.8 s are 204
        // frames at 30 and 816 at 120.
        for (int frame = 0; frame < eng::roundEven(kWatchedSeconds * rate); ++frame) {
            const float before = health;
            scene.PlayFrame();
            // Two ticks in one frame would count as one of double size, and a change from any
            // other source would count as a tick. Either fails the checks, so a row must keep
            // other effects off its target.
            if (health == before) continue;
            EXPECT_NEAR(health - before, tick.Change, 0.01f);
            times.push_back(static_cast<float>(frame) / rate);
        }
        EXPECT_EQ(times.size(), tick.Ticks);
        // A tick can only land on a frame, so a gap may miss the interval by up to one frame. At
        // 30 frames a second 0.42 s is 12.6 frames, which shows as 12 or 13, or 0.4 or 0.433 s.
        for (std::size_t i = 1; i < times.size(); ++i)
            EXPECT_NEAR(times[i] - times[i - 1], tick.Interval, 1 / rate + 1e-3f);
    }
}

INSTANTIATE_TEST_SUITE_P(Ticks, EachTick, testing::ValuesIn(kTicks), testing::PrintToStringParamName());

} // namespace
} // namespace lumivex
