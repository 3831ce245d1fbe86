/*
 * Plays long random sequences of player actions and checks that nothing gets lost, doubled or
 * negative. One fixture holds the actions, the wrappers that compare the state before and after an
 * action, and the rules that hold between actions; one test runs it on a healthy player, another
 * on cloud profiles with damaged values. Its draws come from one generator with a fixed seed, so
 * adding or moving a draw changes all steps after it. The last test stands apart: it forks a
 * process that plays and saves, kills it, and reads its file back.
 */
#include "engine/record.h"
#include "progression/chests/chest_machine.h"
#include "progression/growth/boss_mastery.h"
#include "progression/growth/military_rank.h"
#include "progression/growth/skill_book.h"
#include "progression/items/quick_items.h"
#include "progression/items/ring_box.h"
#include "progression/profiles/class_profile.h"
#include "progression/rewards/daily_renewal.h"
#include "progression/rewards/mailbox.h"
#include "progression/rewards/vip_pass.h"
#include "progression/social/auction_house.h"
#include "progression/social/auction_listing.h"
#include "progression/weapons/stat_formulas.h"
#include "progression/weapons/weapon_bag.h"
#include "progression/weapons/weapon_refit.h"
#include "progression/weapons/weapon_workshop.h"
#include "tests/progression/player_fixture.h"
#include "tests/support/temp_folder.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <csignal>
#include <set>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace lumivex {
namespace {

/// Everything a player does, in any order.
class AnyOrder : public PlayerTest {
protected:
    // The upper end is excluded, as the uses as an index show: dice(4) gives 0 to 3.
    int dice(int sides) { return _order.range(0, sides); }
    // Needs at least one owned weapon, since there is no index to draw from an empty list. check()
    // asserts that every class has one.
    WeaponRef anyWeapon() {
        const WeaponList all = player->Weapons().GetAllOwnedWeaponsAcrossAllClasses();
        return all[dice(static_cast<int>(all.size()))];
    }
    // Two calls may give the same id, so refits and transfers also meet a weapon paired with
    // itself.
    std::string anyId() { return anyWeapon()->InstanceId; }

    void step() {
        static constexpr const char* kResources[] = {"smg_05",     "bow_50",     "rpg_02",    "knives_07",
                                                     "sprayer_06", "grenade_62", "shield_09", "pistol_02"};
        const Occupation occ{dice(4)};
        // Gives -5 to 54. As an index, class, count or price it is often out of range, and the
        // calls below have to cope with that.
        const int n = dice(60) - 5;
        // The bound has to match the case labels, 0 to 25; a new case is not reached until it is
        // raised.
        switch (dice(26)) {
        case 0:
            keepingWeapons([&] { player->Profiles().SwitchActiveCharacterSlot(Occupation{n}, dice(9)); });
            break;
        case 1:
            keepingAll([&] { restart(); });
            break;
        case 2:
            // Nothing that came with it may be lost by the next change.
            keepingAll([&] {
                player->Profiles().ImportCloudEnvelopeJson(player->Profiles().ExportCloudEnvelopeJson());
                player->NotifyChanged();
            });
            break;
        case 3:
            give(kResources[dice(8)], n, n);
            break;
        case 4:
            // An empty second id tries the refit without a material weapon.
            player->Refit().TryRefitWeapon(anyId(), dice(2) ? anyId() : "", dice(2), dice(2));
            break;
        case 5:
            player->Refit().TryTransferWeaponExpOnlyWithCookingOil(anyId(), anyId());
            break;
        case 6:
            player->Refit().TryQuickRefitToMilestone(anyId(), n);
            break;
        case 7:
            player->Workshop().TryFuseWeaponAttribute(anyId(), dice(2));
            break;
        case 8:
            player->Workshop().TryDecomposeWeapon(anyId());
            break;
        case 9:
            player->Workshop().TryBuyWorkshopMaterial(dice(2) ? "lock" : "translation");
            break;
        case 10:
            player->Bag().TryDeleteOrDecomposeBagWeapon(anyId());
            break;
        case 11:
            keepingWeapons([&] { player->Bag().AutoSortWeaponBag(occ); });
            break;
        case 12:
            player->Bag().TryRenewAllBagItems();
            break;
        case 13:
            player->Chests().TryBuyPcChests(n, n, dice(2));
            break;
        case 14:
            player->Chests().TryBuyPcChestKeys(n, n);
            break;
        case 15:
            player->Chests().OpenPcChestBatchRich(n, n, player->ActiveProfileOccupation());
            break;
        case 16:
            player->Auction().TryRegisterWeaponForAuction(anyId(), 50, 50 + n, n);
            break;
        case 17:
            // The list may be empty, and then there is no first lot to cancel.
            if (!player->AuctionListings.empty())
                player->Auction().TryCancelOwnAuctionListing(player->AuctionListings[0].LotId);
            break;
        case 18:
            player->Auction().TryExchangeTemAndGold(dice(2), n);
            break;
        case 19:
            player->Mail().ClaimMailEntryRewardsLocally(
                player->Mails[dice(static_cast<int>(player->Mails.size()))]);
            break;
        case 20:
            player->Rank().RecordMatchCombatRankProgress(dice(2), n, n);
            break;
        case 21:
            player->Skills().UpgradeSkill(dice(45));
            break;
        case 22:
            player->Bosses().TryBuyBossBook(dice(5), n);
            player->Bosses().TryUpgradeBossSkill(n);
            break;
        case 23:
            player->Rings().GrantRingToInventory(n > 20 ? "ring07" : "ring05", true);
            player->NotifyChanged();
            break;
        case 24:
            player->Vip().TryRechargeOrExchangePackage(n);
            break;
        case 25:
            // The second draw makes this about one step in 26 x 20 = 520, some 38 in a run of
            // 20,000, so what other steps build up has time to grow.
            if (dice(20) == 0) player->Slots().DeleteCharacterSlot(occ);
            break;
        }
    }

    std::set<std::string> allIds() {
        std::set<std::string> ids;
        for (const WeaponRef& weapon : player->Weapons().GetAllOwnedWeaponsAcrossAllClasses())
            ids.insert(weapon->InstanceId);
        return ids;
    }
    // Compares ids only, so the work may alter or move weapons but neither lose nor add one. A
    // doubled id vanishes in the set; check() finds that.
    template <class Work> void keepingWeapons(Work work) {
        const std::set<std::string> before = allIds();
        work();
        EXPECT_EQ(allIds(), before);
    }
    // Stricter than keepingWeapons(): the whole exported profile must come out letter for letter
    // the same.
    template <class Work> void keepingAll(Work work) {
        player->NotifyChanged(); // a refused refit may have filled in a weapon's experience
        const std::string before = player->Profiles().ExportCloudEnvelopeJson();
        work();
        const std::string after = player->Profiles().ExportCloudEnvelopeJson();
        if (after == before) return;
        const auto at = std::ranges::mismatch(before, after).in1 - before.begin();
        // The window starts 200 characters before the first difference, or at 0: a difference at
        // 1000 shows 800 to 1099. Both texts agree up to the difference, so the start lies within
        // each of them and substr() cannot throw.
        const std::size_t from = std::max<std::ptrdiff_t>(0, at - 200);
        ADD_FAILURE() << "was " << before.substr(from, 300) << "\nis  " << after.substr(from, 300);
    }

    // An ASSERT leaves only this function. The loop that called it stops through HasFailure().
    void check() {
        for (const int amount :
             {player->LocalGold, player->LocalStars, player->LocalTem, player->LocalMedals,
              player->SteelCount, player->CompositeCount, player->LuckGearCount, player->TranslationGearCount,
              player->AbrasiveCount, player->PropertyLockCount, player->SkillPoints, player->ChestKeys,
              player->CommonBossBookCount})
            ASSERT_GE(amount, 0);
        for (const auto* counts : {&player->OwnedChestCounts, &player->OwnedChestKeyCounts}) {
            for (const int count : *counts) ASSERT_GE(count, 0);
        }
        const Occupation active = player->ActiveProfileOccupation();
        // Declared outside the loop, so an id must be unique over all classes together, while
        // `worn` starts afresh for each class.
        std::set<std::string> ids;
        for (const Occupation occ : kOccupations) {
            // The active class has its live weapons in the player itself; the others have theirs
            // in their profiles.
            const WeaponList& weapons =
                occ == active ? player->WeaponInventory : player->_charProfiles[occ].Weapons;
            ASSERT_FALSE(weapons.empty());
            for (const WeaponRef& weapon : weapons) {
                ASSERT_TRUE(ids.insert(weapon->InstanceId).second) << weapon->InstanceId << " is there twice";
                ASSERT_TRUE(CanOccupationEquipOwnedWeapon(occ, weapon.get()))
                    << weapon->Resource << " of class " << NumberOf(occ);
                ASSERT_TRUE(weapon->Grade >= 1 && weapon->Grade <= 5 && weapon->RefitLevel >= 0 &&
                            weapon->RefitLevel <= 20);
            }
            std::set<std::string> worn;
            // Empty ids are unfilled slots and may repeat.
            for (const std::string& id : player->EquippedWeaponInstanceIds[occ])
                ASSERT_TRUE(id.empty() || worn.insert(id).second) << id << " is in two slots";
        }
        // What was saved reads back equal.
        const std::string stored = store->getText("LX_IsolatedCharProfiles_v46");
        ASSERT_EQ(eng::toJson(*eng::fromJson<AllCharacterProfilesEnvelope>(stored)), stored);
    }

    // GoogleTest builds a new fixture for each test, so both tests start from the same seed.
    eng::Random _order{11};
};

TEST_F(AnyOrder, LosesNothing) {
    // check() runs as early as i = 0 and parses the stored text, so there has to be one even if
    // the first step changes nothing.
    player->NotifyChanged(); // a new player is stored by his first change
    for (int i = 0; i < 20'000 && !HasFailure(); ++i) {
        SCOPED_TRACE(i);
        const std::size_t owned = player->Weapons().GetAllOwnedWeaponsAcrossAllClasses().size();
        step();
        if (i % 10 == 0) check();
        // Keeps the weapon lists, and with them the time per step, from growing without end. It
        // comes after check(), so the state that a step left is looked at before it is thrown
        // away.
        if (owned > 400) player->ResetAllClassSlotsForFreshOnlineAccount();
    }
}

/// The text with some of its values replaced; names of fields stay.
std::string Spoilt(const std::string& json, eng::Random& chance) {
    // Limits of a 32-bit int, values beyond them, null and a wrong type. Each entry is valid JSON,
    // so the text still parses and the reader has to deal with the values themselves.
    static constexpr const char* kNumbers[] = {"-2147483648", "2147483647",  "3e38", "-1", "0",
                                               "12",          "99999999999", "null", "[]"};
    static constexpr const char* kTexts[] = {
        "\"\"", "\"W1001\"", "\"mesh/weapon/\"", "\"wing13\"", "\"{0:N0} %s\"", "\"rpg_02\"", "null", "7"};
    std::string spoilt;
    // Each pass takes one piece: a whole string, a whole number or a single character. true and
    // false are therefore copied letter by letter and never replaced.
    for (std::size_t at = 0; at < json.size();) {
        std::size_t end = at + 1;
        const bool text = json[at] == '"';
        const bool number = json[at] == '-' || std::isdigit(static_cast<unsigned char>(json[at]));
        if (text) end = json.find('"', end) + 1;
        // Runs to the next separator, so sign, fraction and exponent stay in one piece.
        if (number) end = json.find_first_of(",]}", at);
        // A string followed by a colon is a field name. This relies on JSON written without spaces
        // before the colon.
        const bool value = number || (text && json[end] != ':');
        // About one value in 60 is replaced. The draw is made for values only, because && stops
        // before it otherwise.
        if (value && chance.range(0, 60) == 0)
            spoilt += text ? kTexts[chance.range(0, 8)] : kNumbers[chance.range(0, 9)];
        else
            spoilt.append(json, at, end - at);
        at = end;
    }
    return spoilt;
}

TEST_F(AnyOrder, AnyCloudProfileCanBePlayed) {
    // Fills the profile with some variety before it is exported, so there is more to spoil.
    for (int i = 0; i < 30; ++i) step();
    const std::string good = player->Profiles().ExportCloudEnvelopeJson();
    for (int round = 0; round < 300 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        // Each round spoils the same good text, so damage does not pile up from round to round.
        player->Profiles().ImportCloudEnvelopeJson(Spoilt(good, _order));
        player->Daily().RenewIfDayChanged(); // as after every sign-in
        for (const Occupation occ : kOccupations) {
            // Makes the profile of this class the live one; WeaponInventory below then holds its
            // weapons.
            player->Profiles().SwitchActiveCharacterSlot(occ);
            std::set<std::string> ids;
            for (const WeaponRef& weapon : player->WeaponInventory) {
                EXPECT_TRUE(!weapon->InstanceId.empty() && ids.insert(weapon->InstanceId).second);
                EXPECT_TRUE(weapon->Grade >= 1 && weapon->Grade <= 5 && weapon->RefitLevel <= 20);
                // The result does not matter here, only that the damaged values can be worked
                // with.
                player->Stats().ComputeWeaponExactStatDamageAndCrit(weapon.get());
            }
            for (int slot = 0; slot < 3; ++slot) {
                EXPECT_TRUE(player->Weapons().GetEquippedWeaponInstance(occ, slot));
                player->Stats().GetWeaponBonusMag(occ, slot);
            }
            player->Stats().GetBonusMaxHp(100'001);
        }
        // Playing on shows whether a repaired profile also stands up to changes, restarts and
        // exports.
        for (int i = 0; i < 20; ++i) step();
    }
}

/// Kills at every match and keeps a weapon's level equal to it. All of it belongs to one change. Writes a
/// byte to `progress` whenever its changes have reached the disk.
[[noreturn]] void PlayUntilKilled(const std::string& file, int progress) {
    // Opened after the fork, so the store belongs to this process alone.
    eng::Preferences store(file);
    eng::replacePreferences(&store);
    LumivexGameSystems& player = *eng::Object::create()->add<LumivexGameSystems>();
    for (;;) {
        // Goes on from the count that was loaded, so the number rises across rounds.
        const int n = player.TotalCombatKills + 1;
        // The same number goes to four places: two player fields, a weapon and the profile of
        // another class. A save holding only part of a change would show up as different numbers.
        player.TotalCombatKills = n;
        player.LocalMedals = n;
        player.WeaponInventory.back()->RefitExp = n;
        player._charProfiles[Occupation::Chemist].HonorPoints = n;
        player.NotifyChanged();
        store.endFrame();
        // Three changes in four are not waited for, so the kill can strike while writes are still
        // under way.
        if (n % 4 != 0) continue;
        store.wait();
        // _exit() skips the exit handlers and destructors copied from the test process.
        if (write(progress, "", 1) != 1) _exit(1);
    }
}

TEST(Killed, AtAnyMomentTheSaveIsConsistent) {
    const TempFolder folder;
    const std::string file = folder / "p.db";
    int last = 0;
    for (int round = 0; round < 20; ++round) {
        std::array<int, 2> progress{};
        ASSERT_EQ(pipe(progress.data()), 0);
        const pid_t child = fork();
        if (child == 0) PlayUntilKilled(file, progress[1]);
        // While the parent held the writing end open, read() would block forever if the child died
        // before its first byte. Closed, it returns 0 and the expectation fails.
        close(progress[1]);
        char byte = 0;
        EXPECT_EQ(read(progress[0], &byte, 1), 1);
        // Rounds wait from 0 to 19 x 1733 = 32,927 microseconds, so the kill falls at different
        // points of the child's work.
        std::this_thread::sleep_for(std::chrono::microseconds(round * 1'733));
        // SIGKILL cannot be caught, so the child has no chance to finish a write. waitpid() then
        // makes sure it is gone before the file is opened again.
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        close(progress[0]);

        eng::Preferences store(file);
        eng::replacePreferences(&store);
        const eng::Ref<LumivexGameSystems> player = eng::Object::create()->add<LumivexGameSystems>();
        const int n = player->TotalCombatKills;
        // The byte came after a finished save at a multiple of 4. With last = 10 the child goes on
        // at 11 and reports at 12, so at least 12 must be found.
        EXPECT_GT(n, last);
        last = n;
        if (n > 0) {
            EXPECT_EQ(player->LocalMedals, n);
            EXPECT_EQ(player->WeaponInventory.back()->RefitExp, n);
            EXPECT_EQ(player->_charProfiles[Occupation::Chemist].HonorPoints, n);
        }
        // The objects go first, while their store still exists. Then the global pointer is
        // cleared, because `store` is local to this round.
        eng::clearScene();
        eng::replacePreferences(nullptr);
    }
    // Every round should reach a further multiple of 4, so 20 rounds make at least 80.
    EXPECT_GT(last, 40) << "the child hardly played";
}

} // namespace
} // namespace lumivex
