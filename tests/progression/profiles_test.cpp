/*
 * Follows the progress of the classes between three places: the player's live fields, the profile
 * kept for each class, and the JSON envelope that is both stored and exchanged with the cloud.
 * Switching or loading a class moves data between live fields and profiles, while gold and steel
 * are shared by the classes. The tests change or damage one of these places, load or import it,
 * and often restart to see what was really saved. The last group does the same for the character
 * slots and their one-line text.
 */
#include "engine/log.h"
#include "engine/record.h"
#include "progression/cards/avatar_cards.h"
#include "progression/cards/diy_profile.h"
#include "progression/growth/skill_book.h"
#include "progression/items/quick_items.h"
#include "progression/profiles/class_profile.h"
#include "progression/profiles/class_slot.h"
#include "progression/rewards/sign_in_calendar.h"
#include "progression/social/guild_hall.h"
#include "progression/weapons/stat_formulas.h"
#include "tests/progression/player_fixture.h"

#include <algorithm>
#include <set>

namespace lumivex {
namespace {

class Profiles : public PlayerTest {
protected:
    AllCharacterProfilesEnvelope exported() {
        return *eng::fromJson<AllCharacterProfilesEnvelope>(player->Profiles().ExportCloudEnvelopeJson());
    }
    void import(const AllCharacterProfilesEnvelope& envelope) {
        player->Profiles().ImportCloudEnvelopeJson(eng::toJson(envelope));
    }
    // The kept profile, not the live fields: for the active class, a change made here shows only
    // after a load.
    CharacterSlotIsolatedProfile& stored(Occupation occ) { return player->_charProfiles[occ]; }
};

TEST_F(Profiles, EachClassKeepsItsOwn) {
    give("smg_05");
    player->SkillPoints = 3;
    player->PlayerExp = 99'999;
    player->LocalGold = 77;
    player->EquippedActiveSkills[Occupation::Guardian] = {3, 0, -1, -1};
    player->ClassDiyProfiles[Occupation::Guardian].SetPart(7, "hair_01", eng::Color(1, 0, 0));
    player->ClassDiyProfiles[Occupation::Guardian].EyeScaleMul = 0.06f;
    // The 11 belongs to the class being left: after the restart it is read back as the Guardian's
    // card index. The switch must save the Guardian's seven weapons and 3 skill points before the
    // Assassin's five weapons and 20 points take their place.
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Assassin, 11);
    EXPECT_EQ(player->ActiveProfileOccupation(), Occupation::Assassin);
    EXPECT_EQ(player->SkillPoints, 20);
    EXPECT_EQ(player->WeaponInventory.size(), 5u);
    EXPECT_EQ(player->LocalGold, 77);

    restart();
    EXPECT_EQ(player->ActiveProfileOccupation(), Occupation::Assassin);
    EXPECT_EQ(player->LocalGold, 77);
    EXPECT_EQ(player->Profiles().GetEquippedAvatarCardIndexForSlot(Occupation::Guardian), 11);
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Guardian);
    EXPECT_EQ(player->WeaponInventory.size(), 7u);
    EXPECT_EQ(player->SkillPoints, 3);
    EXPECT_EQ(player->PlayerExp, 99'999);
    EXPECT_EQ(player->EquippedActiveSkills[Occupation::Guardian], (std::array{3, 0, -1, -1}));
    EXPECT_EQ(player->ClassDiyProfiles[Occupation::Guardian].GetToken(7), "hair_01");
    EXPECT_EQ(player->ClassDiyProfiles[Occupation::Guardian].Parts[7].C1.r, 1);
    EXPECT_EQ(player->ClassDiyProfiles[Occupation::Guardian].EyeScaleMul, 0.06f);
}

TEST_F(Profiles, LoadingRepairsWhatWasStored) {
    CharacterSlotIsolatedProfile& profile = stored(Occupation::Gunner);
    profile.SpecialSkillPoints = 0;
    profile.SkillPoints = -5;
    profile.BossSkillLevels = {1, 1};
    // Two entries where the player has four. The first is kept, 300 here and 700 below; the second
    // becomes 500, from 300 as well as from 600; the two that are absent become 0.
    profile.BossMasteryAttackPoints = {300, 300};
    profile.BossMasteryDefendPoints = {700, 600};
    profile.EquippedBossSkillIndex = 7;
    profile.PetLevel = 0;
    profile.MilitaryRankTier = 20;
    // Small enough to be replaced by 1, while the 0.06 of the test before is kept.
    profile.EyeScaleMul = 0.05f;
    profile.OwnedPets = {"pet01"};
    profile.EquippedPetId = "pet02";
    profile.OwnedBadges = {""};
    // The doubled 4 leaves an empty slot, which is -1. Skill 0 is among the Guardian's start slots
    // but is not kept for the Gunner.
    profile.ActiveSkillSlots = {4, 4, 0};
    // The machine gun twice, and nothing in the last slot.
    profile.EquippedWeaponIds = {"W1007", "W1007"};
    player->Profiles().LoadProfileIntoActiveRuntime(Occupation::Gunner);

    EXPECT_EQ(player->SpecialSkillPoints, 20);
    EXPECT_EQ(player->SkillPoints, 0);
    EXPECT_EQ(player->BossMasteryAttackPoints, (std::array{300, 500, 0, 0}));
    EXPECT_EQ(player->BossMasteryDefendPoints, (std::array{700, 500, 0, 0}));
    EXPECT_EQ(player->EquippedBossSkillIndex, 3);
    EXPECT_EQ(player->PetLevel, 1);
    EXPECT_EQ(player->MilitaryRankTier, 14);
    EXPECT_EQ(player->ClassDiyProfiles[Occupation::Gunner].EyeScaleMul, 1);
    EXPECT_EQ(player->EquippedPetId, "");
    EXPECT_EQ(player->OwnedBadges.values(), (std::vector<std::string>{"badge08", "badge01"}));
    EXPECT_EQ(player->EquippedActiveSkills[Occupation::Gunner], (std::array{4, -1, -1, -1}));
    // The first W1007 stays; the doubled slot and the absent one are filled with other weapons of
    // the class.
    EXPECT_EQ(player->EquippedWeaponInstanceIds[Occupation::Gunner],
              (std::array<std::string, 3>{"W1007", "W1008", "W1009"}));
}

TEST_F(Profiles, WeaponsGoToTheClassThatUsesThem) {
    // A clone, because the lists hold shared pointers: a new id on the original would change the
    // Gunner's own weapon too.
    auto gun = CloneWeaponInstance(stored(Occupation::Gunner).Weapons[0].get());
    gun->InstanceId = "W9";
    stored(Occupation::Guardian).Weapons.push_back(gun);
    // The second load must find nothing left to move, or the Gunner would get W9 again.
    for (int twice = 0; twice < 2; ++twice)
        player->Profiles().LoadProfileIntoActiveRuntime(Occupation::Guardian);
    EXPECT_EQ(player->WeaponInventory.size(), 6u);
    EXPECT_EQ(stored(Occupation::Guardian).Weapons.size(), 6u);
    EXPECT_EQ(std::ranges::count(stored(Occupation::Gunner).Weapons, "W9",
                                 [](const auto& weapon) { return weapon->InstanceId; }),
              1);
}

TEST_F(Profiles, AFifthClassIsDividedAmongTheFour) {
    AllCharacterProfilesEnvelope envelope = exported();
    const auto weapon = [](const char* id, const char* resource, int subtype) {
        auto made = std::make_shared<OwnedWeaponInstance>();
        made->InstanceId = id;
        made->Resource = resource;
        made->Subtype = subtype;
        // The mask has one bit for each class, 1 << index: 16 is a fifth class, 1 the Guardian and
        // 4 the Assassin.
        made->OccupationMask = 16;
        made->IsStarter = true;
        return made;
    };
    // The mask names none of the four, so the kind of weapon has to decide: the bow goes to the
    // Guardian, the knives to the Assassin. W3 counts as a bow already owned in spite of its
    // upper-case path, which leaves 6 + 1 weapons.
    envelope.Profiles.emplace_back().Weapons = {weapon("W1", "mesh/weapon/bow_50/rv1_lod0", 12),
                                                weapon("W2", "mesh/weapon/knives_50/rv1_lod0", 6),
                                                weapon("W3", "MESH/weapon/bow_01/rv1_lod0", 12)};
    import(envelope);
    ASSERT_EQ(player->WeaponInventory.size(), 7u); // the third one is there already
    EXPECT_EQ(player->WeaponInventory.back()->OccupationMask, 1);
    EXPECT_FALSE(player->WeaponInventory.back()->IsStarter);
    EXPECT_EQ(stored(Occupation::Assassin).Weapons.back()->OccupationMask, 4);
    EXPECT_EQ(exported().Profiles.size(), 4u);
}

// The import has to reach the live fields as well as the kept profiles. The gift that follows is
// added to the live inventory, and saving stale live fields would bring back the old experience
// and refit level.
TEST_F(Profiles, AnImportIsNotOverwrittenByWhatComesNext) {
    AllCharacterProfilesEnvelope cloud = exported();
    cloud.SharedGold = 1;
    cloud.SharedSteel = 9;
    cloud.NextInstanceSeq = 1200;
    // There is no such class, so the Guardian is active afterwards. Below, the chest count of -3
    // becomes 0, the empty quick slot stays empty and "none" turns into bandage_02.
    cloud.ActiveOcc = Occupation{9};
    cloud.ChestCounts = {-3, 4};
    cloud.BattleItemsCsv = "food_ham,,none";
    cloud.Profiles[0].PlayerExp = 500'000;
    cloud.Profiles[0].Weapons[0]->RefitLevel = 12;
    // The higher counter wins, 1510 over 1200, so the gift gets W1510 and ids already handed out
    // on this device are not used again.
    player->_nextInstanceSeq = 1510;
    import(cloud);
    // A game master's gift arrives before the class is chosen.
    give("smg_06");

    const AllCharacterProfilesEnvelope now = exported();
    EXPECT_EQ(now.Profiles[0].PlayerExp, 500'000);
    EXPECT_EQ(now.Profiles[0].Weapons[0]->RefitLevel, 12);
    EXPECT_EQ(now.Profiles[0].Weapons.size(), 7u);
    EXPECT_EQ(now.Profiles[0].Weapons.back()->InstanceId, "W1510");
    EXPECT_EQ(player->LocalGold, 250'000); // money comes apart from it
    EXPECT_EQ(player->SteelCount, 9);
    EXPECT_EQ(player->ActiveProfileOccupation(), Occupation::Guardian);
    EXPECT_EQ(player->OwnedChestCounts[0], 0);
    EXPECT_EQ(player->OwnedChestCounts[1], 4);
    EXPECT_EQ(player->EquippedBattleItems, (std::array<std::string, 3>{"food_ham", "", "bandage_02"}));
    restart();
    EXPECT_EQ(player->PlayerExp, 500'000);
}

TEST_F(Profiles, AStoredTextThatDoesNotParseIsBackedUpOnce) {
    player->NotifyChanged();
    std::string cut = eng::preferences().getText("LX_IsolatedCharProfiles_v46");
    // Without its last brace the text no longer parses. The same cut text serves for both keys,
    // since only the failure to read it matters.
    cut.pop_back();
    for (const std::string key : {"LX_IsolatedCharProfiles_v46", "LX_CustomAvatarCards_v531"}) {
        const eng::LogCapture log;
        // The same damaged text is met at two starts. The second must recognise it as backed up
        // already, or each start would leave another copy.
        for (int start = 0; start < 2; ++start) {
            eng::preferences().setText(key, cut);
            restart();
            player->NotifyChanged();
        }
        EXPECT_EQ(eng::preferences().getText(key + "_unreadable_1"), cut);
        EXPECT_FALSE(eng::preferences().has(key + "_unreadable_2"));
        EXPECT_TRUE(log.contains(key + " can't be read"));
    }
}

TEST_F(Profiles, DamagedTextsChangeNothing) {
    const std::string before = player->Profiles().ExportCloudEnvelopeJson();
    AllCharacterProfilesEnvelope three = exported();
    three.SharedSteel = 1;
    // With three profiles the envelope is dropped as a whole, so the steel of 1 is not taken
    // either.
    three.Profiles.pop_back();
    import(three);
    player->Profiles().ImportCloudEnvelopeJson("");
    player->Profiles().ImportCloudEnvelopeJson("[1,2]");
    // Broken JSON throws, unlike the empty text and the array above, but it has to do so before
    // anything changes, as the comparison below shows.
    EXPECT_THROW(player->Profiles().ImportCloudEnvelopeJson("{\"Profiles\":[{}"), eng::JsonError);
    EXPECT_EQ(player->Profiles().ExportCloudEnvelopeJson(), before);

    // A class without weapons keeps what it has here.
    AllCharacterProfilesEnvelope empty = exported();
    empty.Profiles[2] = {};
    import(empty);
    EXPECT_EQ(stored(Occupation::Assassin).Weapons.size(), 5u);

    store->setText("LX_IsolatedCharProfiles_v46", "{\"Profiles\":");
    restart();
    EXPECT_EQ(player->WeaponInventory.size(), 6u);
}

TEST_F(Profiles, ImportedWeaponsCanBeEquippedAndDecomposed) {
    // The visit makes the Gunner's weapons known as worn on this device, W1007 among them. The
    // import has to replace that record even though the class is not active.
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Gunner);
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Guardian);
    AllCharacterProfilesEnvelope cloud = exported();
    WeaponList& weapons = cloud.Profiles[0].Weapons;
    // One id is blank and the next lines make another one double. Both weapons need ids of their
    // own, and the worn slots must follow, because they refer to weapons by id.
    weapons[0]->InstanceId = "";
    weapons[4]->InstanceId = weapons[3]->InstanceId;
    weapons[4]->FusionAttrType = 2;
    weapons[4]->FusionAttrValue = 3e38f;
    cloud.Profiles[1].EquippedWeaponIds = {"W1008", "W1009", "W1010"};
    // One step past the largest int would overflow the counter. The two gifts at the end, one
    // before and one after a restart, must still get different ids.
    cloud.NextInstanceSeq = std::numeric_limits<int>::max();
    import(cloud);
    std::set<std::string> ids;
    for (const WeaponRef& weapon : player->WeaponInventory) ids.insert(weapon->InstanceId);
    EXPECT_EQ(ids.size(), 6u);
    EXPECT_FALSE(ids.contains(""));
    for (const std::string& worn : player->EquippedWeaponInstanceIds[Occupation::Guardian])
        EXPECT_TRUE(ids.contains(worn));
    // Puts the weapon with the value of 3e38 into slot 0, the slot whose bonus is then read and
    // must stay within 100.
    player->EquippedWeaponInstanceIds[Occupation::Guardian][0] = player->WeaponInventory[4]->InstanceId;
    EXPECT_LE(player->Stats().GetWeaponBonusMag(Occupation::Guardian, 0), 100);
    // This device wore another one in that class.
    EXPECT_FALSE(player->Weapons().IsWeaponEquippedAnywhere("W1007"));

    const std::string last = give("smg_06")->InstanceId;
    restart();
    EXPECT_NE(give("smg_06")->InstanceId, last);
}

TEST_F(Profiles, TheStoredTextIsThePlainRecord) {
    give("smg_06", 3, 4);
    player->NotifyChanged();
    // Renamed after a first save, with the list itself unchanged, so the second save has to notice
    // a change inside a weapon. The quotes, the accents and the line break must also survive the
    // JSON.
    player->WeaponInventory[0]->DisplayName = "Súng \"của\" tôi\n";
    player->NotifyChanged();
    const std::string text = store->getText("LX_IsolatedCharProfiles_v46");
    const auto envelope = eng::fromJson<AllCharacterProfilesEnvelope>(text);
    ASSERT_TRUE(envelope);
    EXPECT_EQ(eng::toJson(*envelope), text);
    EXPECT_EQ(envelope->Profiles[0].Weapons[0]->DisplayName, "Súng \"của\" tôi\n");
    EXPECT_EQ(envelope->BattleItemsCsv, "bandage_02,leechdom_first_aid_kit,leechdom_cardiac");
    // Field order is part of the check. The starters end at W1021 and the gift is W1022, so the
    // counter stands at 1023.
    EXPECT_TRUE(text.starts_with(R"({"ActiveOcc":0,"NextInstanceSeq":1023,"SharedGold":250000,)"))
        << text.substr(0, 99);
}

TEST_F(Profiles, NothingIsSavedWhileAClassLoads) {
    // Listeners still hear of the change while this is set; only the copy into the profile is held
    // back. A save in the middle of a load could write the fields of one class into another.
    player->_isLoadingProfileRuntime = true;
    player->PlayerExp = 1;
    player->NotifyChanged();
    player->_isLoadingProfileRuntime = false;
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(stored(Occupation::Guardian).PlayerExp, 18'500);
}

class Slots : public PlayerTest {};

TEST_F(Slots, AreWrittenAndReadAsOneText) {
    // The signs | and ; separate classes and fields in the text, so they are taken out of the
    // name, as are the outer blanks. Gender 5 becomes 1, form 7 becomes 2 and level 0 becomes 1;
    // the blank name below gets a default.
    player->Slots().SaveCharacterToClassSlot(Occupation::Guardian, " An|h;Hùng ", 5, 7, 0);
    player->Slots().SaveCharacterToClassSlot(Occupation::Assassin, "  ", 1, 2, 30);
    const std::string text = player->Slots().ExportCloudSlotsString();
    EXPECT_EQ(text, "1;AnhHùng;1;2;1|0;;0;0;1|1;ChienBinhVN;1;2;30|0;;0;0;1");
    restart();
    EXPECT_EQ(player->Slots().ExportCloudSlotsString(), text);
    EXPECT_TRUE(player->HasCompletedNovicePrompt);
    EXPECT_EQ(player->SelectedGender, 1);

    // Four fields leave a class alone; non-numeric fields are 0.
    player->Slots().ImportCloudSlotsString("0;x;0;0|1;B;5;-3;abc");
    EXPECT_TRUE(player->SavedClassSlots[Occupation::Guardian].Created);
    const SavedClassCharacterSlot& slot = player->SavedClassSlots[Occupation::Gunner];
    EXPECT_EQ(std::tuple(slot.Created, slot.Name, slot.Gender, slot.DefaultFormIndex, slot.Level),
              std::tuple(true, std::string("B"), 1, 0, 0));
}

TEST_F(Slots, ADeletedCharacterIsReset) {
    player->Slots().SaveCharacterToClassSlot(Occupation::Guardian, "A", 0, 0, 30);
    player->PlayerExp = 1'000'000;
    // Saved first, so that the deletion has to reset what is stored and not just the live fields.
    player->NotifyChanged();
    player->Slots().DeleteCharacterSlot(Occupation::Guardian);
    EXPECT_FALSE(player->Slots().HasAnyCreatedCharacter());
    EXPECT_EQ(player->PlayerExp, 18'500);
    EXPECT_EQ(player->WeaponInventory.size(), 3u) << "no spare weapons to sell again and again";
    restart();
    EXPECT_EQ(player->PlayerExp, 18'500);
    EXPECT_FALSE(player->SavedClassSlots[Occupation::Guardian].Created);
}

TEST_F(Slots, AFreshAccountHasTheStartValues) {
    // The whole envelope is compared as text, so the id counter, the active class and the shared
    // goods must all return to their start. The restart at the end shows that the reset was saved
    // as well.
    const std::string start = player->Profiles().ExportCloudEnvelopeJson();
    player->LocalGold = 3;
    player->SteelCount = 0;
    player->OwnedChestKeyCounts[0] = 4;
    player->BagPages = 7;
    player->OwnedGems[1][3] = 9;
    player->HasUsedVipTrial = true;
    player->Guilds().TryJoinPresetGuild(1);
    player->SignIn().TryClaimDailyCalendarSign(false);
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Chemist);
    player->BattleItems().EquipBattleQuickItem(0, "food_ham");
    player->ResetAllClassSlotsForFreshOnlineAccount();
    EXPECT_EQ(player->Profiles().ExportCloudEnvelopeJson(), start);
    restart();
    EXPECT_EQ(player->Profiles().ExportCloudEnvelopeJson(), start);
}

} // namespace
} // namespace lumivex
