/*
 * Times two changes to a player's saved state: a kill counted in a large profile, and a batch of
 * chests opened by a new player. Both run on a fixture with its own preferences file, shop list
 * and seeded random source. Before each timed part the store finishes its earlier writes, so that
 * one iteration's saving does not weigh on the next.
 */
#include "benchmarks/target.h"

#include "content/catalogs/shop_catalog.h"
#include "content/data_manager.h"
#include "engine/random.h"
#include "engine/store.h"
#include "progression/chests/chest_machine.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_catalog.h"
#include "progression/profiles/class_profile.h"
#include "progression/profiles/class_profiles.h"
#include "progression/weapons/arsenal.h"
#include "tests/support/game_folders.h"

namespace {

using namespace lumivex;

const Target profileChange{"ProfileChange", 12};
const Target chestOpen{"ChestOpen/count:10", 5};

/// A player on a store of his own, as the game has it.
struct Game {
    Game() {
        // The store is put in place before the components are made, so that they start out on it.
        eng::replacePreferences(&store);
        content = eng::Object::create()->add<LumivexDataManager>().get();
        content->Shop().ShopItems.clear();
        static constexpr const char* kKinds[] = {"smg",     "bow",    "rpg",    "knives",
                                                 "sprayer", "pistol", "shield", "crossbow"};
        for (int i = 0; i < 700; ++i) {
            ShopItemRecord item;
            item.Sid = i + 1;
            item.ShopTab = ShopItemKind::Weapon;
            // The number is padded to two digits: item 83 is knives_03, item 95 is crossbow_15.
            // Kind and number repeat together every 80 items, so the 700 items share 80 resources.
            item.Resource = std::string(kKinds[i % 8]) + (i % 80 < 10 ? "_0" : "_") + std::to_string(i % 80);
            item.DisplayName = "Vũ khí " + std::to_string(i);
            item.Subtype = 1 + i % 16;
            item.Grade = 2 + i % 4;
            content->Shop().ShopItems.push_back(std::move(item));
        }
        player = eng::Object::create()->add<LumivexGameSystems>(&chance).get();
    }
    ~Game() {
        // The scene goes first, while the store and the random source its components were given
        // still exist. Members are destroyed only after this body.
        eng::clearScene();
        eng::replacePreferences(nullptr);
    }

    /// Four classes with 200 weapons each, full cards and skills.
    void grow() {
        static constexpr const char* kOfClass[] = {"smg_05", "rpg_05", "knives_05", "sprayer_05"};
        const PlayerChanges::SaveBatch batch(*player);
        for (int i = 0; i < 800; ++i) {
            // Weapon 6 is knives_05 with a fusion value of 0.6, and the value differs from weapon
            // to weapon.
            NewWeapon weapon{i, "mesh/weapon/" + std::string(kOfClass[i % 4]) + "/rv1_lod0",
                             "Súng Máy Gatling Giáng Sinh"};
            player->Weapons().AddWeaponInstanceForChestDrop(weapon, Occupation::Guardian)->FusionAttrValue =
                0.1f * static_cast<float>(i);
        }
        for (const Occupation occ : kOccupations) {
            // The upper bound is left out, so each class gets the same 199 cards.
            for (int sid = 100'001; sid < 100'200; ++sid) {
                player->OwnedCardSids.add(sid);
                player->_charProfiles[occ].OwnedCardSids.push_back(sid);
            }
        }
        for (const OfficialSkillDef& skill : AllOfficialSkills()) player->SkillLevelsById[skill.Id] = 5;
    }

    GameFolders folders;
    TempFolder folder;
    // Declared after its folder, so that it is destroyed before the folder is.
    eng::Preferences store{folder / "p.db"};
    eng::Random chance{5};
    // Both components belong to the scene, and these pointers end with it.
    LumivexDataManager* content = nullptr;
    LumivexGameSystems* player = nullptr;
};

/// What a kill costs the main thread: the change, and the end of the frame that hands it to the store.
void ProfileChange(benchmark::State& state) {
    Game game;
    game.grow();
    for (auto _ : state) {
        state.PauseTiming();
        game.store.wait();
        state.ResumeTiming();
        // Each iteration changes a value, so there is something new to save.
        ++game.player->TotalCombatKills;
        game.player->NotifyChanged();
        // Called directly instead of through a whole frame, so no other frame work is timed.
        game.store.endFrame();
    }
}
BENCHMARK(ProfileChange)->Unit(benchmark::kMicrosecond);

/// Chests of a new player: the weapons won are taken away again, so that every opening finds the same bag.
void ChestOpen(benchmark::State& state) {
    Game game;
    const int count = static_cast<int>(state.range(0));
    const std::size_t bag = game.player->WeaponInventory.size();
    for (auto _ : state) {
        state.PauseTiming();
        // New weapons lie at the end of the list, so cutting it to its first length takes away
        // just the winnings.
        game.player->WeaponInventory.resize(bag);
        for (const Occupation occ : kOccupations) game.player->_charProfiles[occ].Weapons.resize(5);
        // As many keys as chests, refilled each time, so that the whole batch can be opened.
        game.player->OwnedChestCounts[0] = game.player->OwnedChestKeyCounts[0] = count;
        // The reset itself is handed over and written before the timer resumes.
        game.store.endFrame();
        game.store.wait();
        state.ResumeTiming();
        benchmark::DoNotOptimize(game.player->Chests().OpenPcChestBatchRich(0, count, Occupation::Guardian));
    }
}
BENCHMARK(ChestOpen)->ArgName("count")->Arg(10)->Unit(benchmark::kMicrosecond);

} // namespace
