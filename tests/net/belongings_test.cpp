#include "content/catalogs/card_catalog.h"
#include "engine/random.h"
#include "net/cloud/json_message.h"
#include "net/cloud/online_auction.h"
#include "net/cloud/online_mail.h"
#include "progression/cards/avatar_cards.h"
#include "progression/cards/card_gems.h"
#include "progression/chests/chest_machine.h"
#include "progression/growth/boss_mastery.h"
#include "progression/growth/military_rank.h"
#include "progression/growth/mission_log.h"
#include "progression/items/quick_items.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slots.h"
#include "progression/rewards/mail_entry.h"
#include "progression/rewards/sign_in_calendar.h"
#include "progression/rewards/vip_pass.h"
#include "progression/social/auction_listing.h"
#include "progression/social/guild_hall.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_bag.h"
#include "progression/weapons/weapon_refit.h"
#include "tests/net/cloud_client.h"

#include <array>
#include <cstdlib>
#include <functional>
#include <map>
#include <set>

namespace lumivex {
namespace {

/// What a player could turn into money or weapons, wherever it is at present, and everything else as text.
struct Belongings {
    std::int64_t Gold = 0, Tem = 0, Stars = 0;
    std::multiset<std::string> Weapons; ///< names
    std::string Rest;

    friend bool operator==(const Belongings&, const Belongings&) = default;
};

std::string Difference(const std::string& was, const std::string& is) {
    const auto at = static_cast<std::size_t>(std::ranges::mismatch(was, is).in1 - was.begin());
    const std::size_t from = at < 150 ? 0 : at - 150;
    return "\nwas " + was.substr(from, 250) + "\nis  " + is.substr(from, 250);
}

void PrintTo(const Belongings& all, std::ostream* out) {
    *out << all.Gold << " gold, " << all.Tem << " tem, " << all.Stars << " stars, weapons:";
    for (const std::string& name : all.Weapons) *out << ' ' << name;
}

/// Two accounts on two devices, and a seller who always has something on offer. The player acts at random,
/// quits, is killed, loses replies and changes the device and the account. All that this test knows about an
/// account is what it owned at last; while a trade was cut off there are two possibilities.
class Belonging : public CloudClientTest {
protected:
    static constexpr std::array kNames{"an", "binh"};

    explicit Belonging(std::uint64_t seed) : _chance(seed) {
        for (auto& device : _devices) device = std::make_unique<eng::Preferences>("");
        eng::files::setFolders(dataFolder.emplace().path(), LUMIVEX_PACKAGE);
        eng::resources::refresh();
        _seller = std::make_unique<ScriptedClient>(service->Url(), "seller");
        Enter();
    }
    ~Belonging() override {
        EndGame();
        eng::replacePreferences(nullptr);
    }
    void TestBody() override {}

public:
    static void Play(std::uint64_t seed, int steps) {
        SCOPED_TRACE(seed);
        Belonging test(seed);
        for (int i = 0; i < steps && !HasFailure(); ++i) {
            SCOPED_TRACE(i);
            const int what = test.Dice(10);
            if (what < 7)
                test.Act();
            else if (what < 9)
                test.Trade();
            else
                test.ChangeSession();
        }
    }

protected:
    int Dice(int sides) { return _chance.range(0, sides); }
    std::string NewName() { return "v" + std::to_string(++_names); }

    // What is owned

    Belongings Present() const {
        auto envelope =
            *eng::fromJson<AllCharacterProfilesEnvelope>(player->Profiles().ExportCloudEnvelopeJson());
        Belongings all{.Gold = player->LocalGold, .Tem = player->LocalTem, .Stars = player->LocalStars};
        const auto addWeapon = [&](const std::string& name, int grade, int refit) {
            all.Weapons.insert(name + "/" + std::to_string(grade) + "/" + std::to_string(refit));
        };
        for (CharacterSlotIsolatedProfile& profile : envelope.Profiles) {
            for (const WeaponRef& weapon : profile.Weapons)
                addWeapon(weapon->DisplayName, weapon->Grade, weapon->RefitLevel);
            profile.Weapons.clear();
        }
        for (const MailEntry& mail : player->Mails) {
            if (mail.Claimed || !mail.IsOnlineServerMail) continue;
            all.Gold += mail.GiftGold;
            all.Tem += mail.GiftTem;
            if (!mail.GiftWeaponName.empty())
                addWeapon(mail.GiftWeaponName, mail.GiftWeaponGrade, mail.GiftWeaponRefit);
        }
        for (const PcAuctionListing& lot : player->AuctionListings) {
            if (lot.IsOwnListing) addWeapon(lot.DisplayName, lot.Grade, lot.RefitLevel);
            if (lot.LocalIsHighestBidder) all.Tem += lot.CurrentBidTem;
        }
        envelope.SharedGold = envelope.SharedTem = envelope.SharedStars = envelope.NextInstanceSeq = 0;
        all.Rest = eng::toJson(envelope) + player->Slots().ExportCloudSlotsString();
        return all;
    }
    /// Each account has one character.
    Occupation Hero() const { return kOccupations.at(_account); }
    std::vector<Belongings>& Possible() { return _possible[_account]; }
    void Check(const char* when) {
        const Belongings present = Present();
        if (std::ranges::count(Possible(), present) == 0) {
            for (const Belongings& owned : Possible())
                ADD_FAILURE() << when << " there are " << testing::PrintToString(present) << "\ninstead of "
                              << testing::PrintToString(owned) << Difference(owned.Rest, present.Rest);
        }
        Possible() = {present};
    }

    // Sessions

    void Enter() {
        eng::replacePreferences(_devices[_device].get());
        StartManagers(true);
        SignInAgain();
    }
    void SignInAgain() {
        const std::string name = kNames[_account];
        const bool isNew = Possible().empty();
        SignIn(name, isNew);
        ASSERT_TRUE(cloud->IsOnlineAuthenticated());
        if (isNew) {
            player->Slots().SaveCharacterToClassSlot(Hero(), name, 0, 0, 30);
            player->Profiles().SwitchActiveCharacterSlot(Hero());
            // One of the two welcome mails holds medicine.
            for (std::size_t i = 0; i < player->Mails.size(); ++i)
                Await(cloud->Mail().ClaimOnlineMailAsync(&player->Mails[i]));
            Possible() = {Present()};
        }
        Check("after signing in");
    }
    void Quit() {
        if (Dice(2)) {
            // Killed: nothing is sent any more.
            cloud->Profile().UnhookSystemsChangeEvents();
            cloud->Profile().DropPendingSave();
        }
        EndGame();
    }
    void ChangeSession() {
        const int how = Dice(5);
        if (how == 0) {
            PlayOnAfterASignInElsewhere();
            return SignInAgain();
        }
        if (how < 3) {
            // Whoever puts a device away has been in the lobby for a second.
            EXPECT_TRUE(Await(cloud->Profile().SaveProfileToCloudAsync()));
            (how == 1 ? _device : _account) ^= 1;
        }
        Quit();
        Enter();
    }
    void PlayOnAfterASignInElsewhere() {
        bool told = false;
        const eng::Subscription telling =
            cloud->Events().OnForcedDisconnect.subscribe([&](const std::string& reason) {
                told = true;
                EXPECT_EQ(reason, "Phiên đăng nhập đã hết hạn.");
            });
        PostJson(service->Url() + "/api/login",
                 JsonMessage().Text("username", kNames[_account]).Text("password", kPassword).Json());
        for (int i = 0; i < 3; ++i) Act();
        eng::clocks::fixFrameTime(0.05f);
        EXPECT_TRUE(RunUntil([&] { return told; }));
        eng::clocks::fixFrameTime(0);
    }

    // Actions

    /// What only concerns this device, so that its result is simply taken over.
    void Act() {
        const int sid = 100'001 + Dice(3);
        const Occupation occ = player->ActiveProfileOccupation();
        const std::function<void()> actions[] = {
            [&] { player->Gems().TryDrillCardSocket(sid, Dice(5)); },
            [&] { player->Gems().TryEmbedGemOnCard(sid, Dice(5), Dice(4), 1 + Dice(2)); },
            [&] { player->Gems().TryRemoveGemFromCard(sid, Dice(5)); },
            [&] { player->Bosses().TryBuyBossBook(Dice(5), 6); },
            [&] { player->Bosses().TryUpgradeBossSkill(Dice(4)); },
            [&] { player->Bosses().TrySweepExpeditionStage("LEVEL10002", "x", false); },
            [&] { player->Guilds().TryJoinPresetGuild(Dice(4)); },
            [&] { player->Guilds().TryGuildDailyDonate(); },
            [&] { player->SignIn().TryClaimDailyCalendarSign(Dice(2) == 0); },
            [&] { player->SignIn().TryClaimCumulativeSignReward(2); },
            [&] { player->Rank().ClaimDailyRankSalary(); },
            [&] { player->MissionProgress().RecordMissionProgress("kill_10", Dice(6)); },
            [&] { player->MissionProgress().TryClaimMissionReward("kill_10"); },
            [&] { player->Vip().TryActivateVipLevel(Dice(3) - 1); },
            [&] { player->Bag().TryExpandBagPages(); },
            [&] { player->Chests().TryBuyPcChests(Dice(3), 2); },
            [&] { player->Chests().TryBuyPcChestKeys(Dice(3), 2); },
            [&] { player->Chests().OpenPcChestBatchRich(Dice(3), 1, occ); },
            [&] { player->Chests().TryClaimPcChestMilestone(Dice(5), occ); },
            [&] { BuyOwnCard(); },
            [&] { WearAnything(); },
            [&] { player->Profiles().SwitchActiveCharacterSlot(Hero()); },
            [&] {
                player->Weapons().GiveWonWeapon({.Resource = "smg_05", .Name = NewName(), .Grade = 5}, occ);
            },
            [&] { player->Refit().TryQuickRefitToMilestone(AnyWeapon()->InstanceId, 1 + Dice(4)); },
            [&] { player->BattleItems().TryBuyBattleMedicinePack("bengdai"); },
        };
        actions[Dice(static_cast<int>(std::size(actions)))]();
        Possible() = {Present()};
    }
    WeaponRef AnyWeapon() {
        return player->WeaponInventory[Dice(static_cast<int>(player->WeaponInventory.size()))];
    }
    void BuyOwnCard() {
        player->Cards().SaveOrBuyCustomAvatarCard(LumivexDataManager::Instance(),
                                                  CreateBlankHumanSkinAvatarCard().get(), NewName(), 0,
                                                  Dice(2) == 0, 0);
    }
    /// As the showroom and the shop do it.
    void WearAnything() {
        const auto cards = std::ssize(LumivexDataManager::Instance()->Cards().AvatarCards);
        player->Profiles().SetEquippedAvatarCardIndexForActiveSlot(Dice(static_cast<int>(cards) + 1) - 1);
        player->OwnedPets.add("pet01");
        player->EquippedPetId = Dice(2) ? "pet01" : "";
        player->SyncActiveCharacterProfile(true);
    }

    // Calls that take effect at the service

    /// The reply may get lost, for good if the game ends before the repetition.
    void Call(const std::string& path, const Belongings& whenDone,
              const std::function<eng::Task<Outcome>()>& start) {
        const int fate = Dice(4);
        if (fate < 2) service->Disturb(path, local_service::Disturbance{.cutAfterBytes = 0});
        const std::size_t before = Requests(path).size();
        eng::Task<Outcome> call = start();
        if (fate < 2) {
            EXPECT_TRUE(RunUntil([&] { return Requests(path).size() > before || call.done(); }));
            if (fate == 0) {
                Quit();
                service->Disturb(path, std::nullopt);
                Possible().push_back(whenDone);
                return Enter();
            }
            service->Disturb(path, std::nullopt);
        }
        if (Await(std::move(call))) Possible() = {whenDone};
        Await(cloud->Profile().PullGmSyncNowAsync());
        Check(path.c_str());
    }
    void Trade() {
        OnlineAuction& auction = cloud->Auction();
        Belongings now = Possible().front();
        const std::string name = NewName();
        _seller->Post("/auction/create",
                      R"({"resource":"smg_06","displayName":")" + name +
                          R"(","grade":4,"refitLevel":3,"startTem":60,"buyoutTem":100,"durationHours":48})");
        ASSERT_TRUE(Await(auction.FetchOnlineAuctionListingsAsync()));
        const auto offered = std::ranges::find(player->AuctionListings, name, &PcAuctionListing::DisplayName);
        ASSERT_NE(offered, player->AuctionListings.end());
        const int offeredId = offered->LotId;
        const auto own = std::ranges::find(player->AuctionListings, true, &PcAuctionListing::IsOwnListing);
        const auto mail = std::ranges::find_if(
            player->Mails, [](const MailEntry& entry) { return entry.IsOnlineServerMail && !entry.Claimed; });

        const int what = Dice(5);
        if (what == 0) {
            now.Tem -= 100;
            now.Weapons.insert(name + "/4/3");
            Call("/api/online/auction/buyout", now,
                 [&] { return auction.BuyoutOnlineAuctionListingAsync(offeredId); });
        } else if (what == 1) {
            const WeaponRef weapon = AnyWeapon();
            if (player->Weapons().IsWeaponEquippedAnywhere(weapon->InstanceId)) return;
            now.Gold -= 500;
            Call("/api/online/auction/create", now,
                 [&] { return auction.CreateOnlineAuctionListingAsync(weapon, 50, 90, 6); });
        } else if (what == 2 && own != player->AuctionListings.end()) {
            Call("/api/online/auction/cancel", now,
                 [&, id = own->LotId] { return auction.CancelOnlineAuctionListingAsync(id); });
        } else if (what == 3 && mail != player->Mails.end()) {
            Call("/api/online/mails/claim", now, [&] { return cloud->Mail().ClaimOnlineMailAsync(&*mail); });
        } else if (what == 4) {
            Call("/api/online/auction/bid", now,
                 [&] { return auction.BidOnlineAuctionListingAsync(offeredId, 70, std::nullopt); });
        }
    }

    eng::Random _chance;
    std::array<std::unique_ptr<eng::Preferences>, 2> _devices;
    std::unique_ptr<ScriptedClient> _seller;
    int _device = 0, _account = 0, _names = 0;
    std::map<int, std::vector<Belongings>> _possible;
};

/// For a longer run: BELONGINGS_SEEDS=100 BELONGINGS_SEED=7.
TEST(Belongings, SurviveEverythingThatHappensToAPlayer) {
    const auto number = [](const char* name, int missing) {
        const char* const text = std::getenv(name);
        return text ? std::atoi(text) : missing;
    };
    const int first = number("BELONGINGS_SEED", 1);
    for (int seed = first; seed < first + number("BELONGINGS_SEEDS", 3) && !testing::Test::HasFailure();
         ++seed)
        Belonging::Play(static_cast<std::uint64_t>(seed), 120);
}

} // namespace
} // namespace lumivex
