/*
 * Plays ten minutes of battle with one class and then checks that a pause clears away objects,
 * projectiles, effects and materials. The watch records the scene right after the match starts, so
 * what the start itself creates counts as permanent. During the fight the hero turns, fires, uses
 * skills and swaps equipment on a fixed schedule of whole seconds, and materials are noted once a
 * second. Then hero and bots fall silent, deployables and effects get time to run out, and what is
 * left is compared.
 */
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/ordnance/stuck_arrows.h"
#include "battle/skills/item_use.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_field.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/occupation.h"
#include "engine/render.h"
#include "models/effects/vfx_instance.h"
#include "progression/growth/skill_ids.h"
#include "progression/items/quick_item_catalog.h"
#include "progression/items/quick_items.h"
#include "progression/weapons/arsenal.h"
#include "tests/support/battle_match.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace lumivex {
namespace {

/// Remembers the children of the battle root at the start, and the materials of all that came later.
class SceneWatch {
public:
    explicit SceneWatch(const eng::Object& root) : _root(root) {
        for (const auto& child : root.children()) _permanent.insert(child.id());
    }
    // Returns names, not a count, so that a failed comparison prints what was left. Ids decide
    // what is new, so a newcomer that shares its name with a permanent child is still found.
    std::vector<std::string> Newcomers() const {
        std::vector<std::string> names;
        for (const auto& child : _root.children()) {
            if (!_permanent.contains(child.id())) names.push_back(child->name());
        }
        return names;
    }
    // Sees only what exists at the moment of the call; a material that comes and goes between two
    // calls is missed. For a known id emplace keeps the first entry, so the watch holds a single
    // reference to each material.
    void NoteMaterials() {
        for (const auto& child : _root.children()) {
            if (_permanent.contains(child.id())) continue;
            for (const auto& renderer : child->getAllInSubtree<eng::Renderer>(true)) {
                for (const auto& material : renderer->materials())
                    _materials.emplace(material.id(), material);
            }
        }
    }
    /// The recorded materials that are still referenced elsewhere.
    int MaterialsStillHeld() const {
        // The map itself holds one reference, so a count of 1 means that nobody else uses the
        // material.
        return static_cast<int>(std::ranges::count_if(
            _materials, [](const auto& seen) { return eng::useCount(seen.second) > 1; }));
    }

private:
    // Kept by reference, so the root must outlive the watch.
    const eng::Object& _root;
    std::set<int> _permanent;
    std::map<int, eng::Ref<eng::Material>> _materials;
};

void LearnEverySkill(Occupation occupation) {
    const PerClass<std::vector<int>> activeSkills{
        {{kSkillCure, kSkillShockwave, kSkillArrowRain, kSkillHealingBeacon},
         {kSkillShield, kSkillGallop},
         {kSkillStealth, kSkillDash, kSkillTrap},
         {kSkillConduction, kSkillOverreaction}}};
    LumivexGameSystems& player = BattleMatch::Player();
    // The ranges include both ends, so ids between the two named ones also get level 5.
    for (const auto& [first, last] :
         {std::pair(kSkillCure, kSkillHealingBeacon), std::pair(kSkillConduction, kSkillOverreaction),
          std::pair(kSkillScout, kSkillSmokeArrow)}) {
        for (int skill = first; skill <= last; ++skill) player.SkillLevelsById[skill] = 5;
    }
    std::ranges::copy(activeSkills[occupation], player.EquippedActiveSkills[occupation].begin());
}

/// Each turn equips the next weapons of the class and the next quick items.
void RotateEquipment(BattleMatch& match, Occupation occupation, int turn) {
    const PerClass<std::vector<std::string>> weapons{{{"smg", "shotgun", "bow", "grenade"},
                                                      {"machinegun", "rpg", "shield"},
                                                      {"sniperrifle", "pistol", "knives"},
                                                      {"crossbow", "sprayer", "grenadelauncher"}}};
    LumivexGameSystems& player = BattleMatch::Player();
    const std::vector<std::string>& own = weapons[occupation];
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot) {
        // Turn 0 starts with the first weapon, turn 1 with the second, and the modulo wraps: with
        // three weapons, turn 2 puts the third into slot 0 and goes on with the first.
        const WeaponRef weapon = player.Weapons().AddWeaponInstance(
            {.Resource = "mesh/weapon/" + own[(turn + slot) % own.size()] + "_01/rv1_lod0"});
        EXPECT_TRUE(match.Battle().Weapons().Slots().EquipWeaponInstanceToSlot(slot, weapon.get(), true));
    }
    for (int slot = 0; slot < kBattleItemSlots; ++slot) {
        // Each turn moves on by a whole set of slots, so no item repeats until the list has been
        // gone through.
        const int item = (turn * kBattleItemSlots + slot) % static_cast<int>(AllBattleQuickItems.size());
        player.BattleItems().EquipBattleQuickItem(slot, AllBattleQuickItems[item].Id);
    }
}

class LongFight : public testing::TestWithParam<Occupation> {};

TEST_P(LongFight, LeavesNothingBehindAfterAPause) {
    constexpr int kFightSeconds = 600;
    BattleMatch match(7);
    const MatchOptions options{.Occupation = GetParam(), .Players = 8};
    match.Select(options);
    LearnEverySkill(GetParam());
    match.Start(options);
    BattleState& state = match.State();
    SceneWatch scene(*state.Match->BattleRoot);

    for (int second = 0; second < kFightSeconds; ++second) {
        state.Match->ScoreBlue = state.Match->ScoreRed = 0; // Nobody may win.
        // Set again each second, so the clock cannot end the match before the fight is over.
        state.Match->MatchTimeRemaining = 600;
        if (second % 60 == 0) RotateEquipment(match, GetParam(), second / 60);
        // Nine seconds make a full circle.
        state.Aim->Yaw += 40;
        // Fires for three seconds and rests for one. The requested slot moves on every four
        // seconds, so each request comes with a fresh press of the trigger.
        match.Input().FireHeld = second % 4 != 3;
        match.Input().SelectWeaponSlotQueued = second / 4 % kBattleWeaponSlots;
        match.Input().SkillQueued = second % kBattleSkillSlots;
        match.Battle().Skills().Items().UseBattleQuickItem(second % kBattleItemSlots);
        match.Run(1);
        scene.NoteMaterials();
    }
    // Without a kill the checks below could pass although hardly anything had happened.
    ASSERT_FALSE(match.Kills.empty());

    match.Input().ResetAll();
    // A respawn time of 9999 seconds far exceeds the 181 + 30 that the test still runs, so no bot
    // returns to leave something new.
    for (BotActor& actor : *state.Actors) {
        actor.Alive = false;
        actor.RespawnTimer = 9999;
    }
    // A trap waits up to three minutes for a victim.
    ASSERT_TRUE(match.RunUntil([&] { return state.Field->Deployables.empty(); }, 181));
    match.Run(30);

    EXPECT_EQ(scene.Newcomers(), std::vector<std::string>{});
    OrdnanceFacade& ordnance = match.Battle().Ordnance();
    EXPECT_TRUE(ordnance.Flying().Active().empty() && ordnance.Arrows().Active().empty());
    EffectsFacade& effects = match.Battle().Effects();
    EXPECT_EQ(effects.Shots().ActiveDecalCount() + effects.Shots().ActiveBulletVisualCount() +
                  effects.Fx().ActiveQuadCount(),
              0);
    // An effect that is still alive must loop and have either no limit, written as 0, or one above
    // 600 seconds. A limit of exactly 600 fails.
    for (const auto& effect : PdeVfxInstance::ActiveInstances()) {
        const bool endless =
            effect->IsLooping && (effect->HardLifeLimitSec == 0 || effect->HardLifeLimitSec > 600);
        EXPECT_TRUE(endless) << effect->VfxPath;
    }
    EXPECT_LT(scene.MaterialsStillHeld(), 80) << "caches keep one material for each look, not for each shot";
}

INSTANTIATE_TEST_SUITE_P(EveryClass, LongFight, testing::ValuesIn(kOccupations));

} // namespace
} // namespace lumivex
