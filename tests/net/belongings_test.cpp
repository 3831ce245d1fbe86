/*
 * Plays random sessions against a local service and checks that nothing a player owns gets lost or
 * doubled on the way. Play rolls the dice for each step: local actions, trades, changes of
 * session, a broken connection or trades by others. Beside the real client runs a model, which
 * keeps for each account what the service has saved and what a device still holds unsent. Present
 * measures what the client has, and Check compares it with the outcomes the model allows. Leave
 * must store the state of a session before Quit ends it, because SignInAgain decides from it what
 * has to be there next time.
 */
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
    // Gifts in unclaimed online mails and the player's own leading bids count here as well, so
    // value that only moves between these places leaves the sums as they are.
    std::int64_t Gold = 0, Tem = 0, Stars = 0;
    // Entries have the form name/grade/refit, such as v7/4/3. A multiset keeps equal entries
    // apart, so a doubled weapon shows up.
    std::multiset<std::string> Weapons; ///< names
    std::string Rest;

    friend bool operator==(const Belongings&, const Belongings&) = default;
};

std::string Difference(const std::string& was, const std::string& is) {
    // Mismatch ends at the shorter text at the latest, so the position lies within both and substr
    // can't throw. A first difference at 400 shows the characters from 250 to 499 of both.
    const auto at = static_cast<std::size_t>(std::ranges::mismatch(was, is).in1 - was.begin());
    const std::size_t from = at < 150 ? 0 : at - 150;
    return "\nwas " + was.substr(from, 250) + "\nis  " + is.substr(from, 250);
}

// GoogleTest finds this function by its name and uses it in PrintToString. Rest is left out,
// because it is long and Check prints only the part that differs.
void PrintTo(const Belongings& all, std::ostream* out) {
    *out << all.Gold << " gold, " << all.Tem << " tem, " << all.Stars << " stars, weapons:";
    for (const std::string& name : all.Weapons) *out << ' ' << name;
}

/// Two accounts on two devices, and a seller who always has something on offer. The player acts at random,
/// quits, is killed, loses replies and the connection, and changes the device and the account at any time.
/// The model of an account is what it owned at the last save that reached the service, and for each device
/// the changes that didn't. They count as long as no other device has saved since. While a trade was cut off
/// there are two possibilities.
class Belonging : public CloudClientTest {
protected:
    // The index is the number of the account, as in _account and _accounts.
    static constexpr std::array kNames{"an", "binh"};

    // The preferences of both devices must exist before Enter, which puts one of them in place. As
    // no account is registered yet, Enter also creates the first one with its characters.
    explicit Belonging(std::uint64_t seed) : _chance(seed) {
        for (auto& device : _devices) device = std::make_unique<eng::Preferences>("");
        eng::files::setFolders(dataFolder.emplace().path(), LUMIVEX_PACKAGE);
        eng::resources::refresh();
        _seller = std::make_unique<ScriptedClient>(service->Url(), "seller");
        Enter();
    }
    // The game ends while the preferences of its device still exist. The pointer to them is then
    // taken back, because _devices is destroyed right after this body.
    ~Belonging() override {
        EndGame();
        eng::replacePreferences(nullptr);
    }
    // Needed only to make the class concrete. Play creates the object itself, so GoogleTest
    // doesn't call SetUp or TearDown for it.
    void TestBody() override {}

public:
    // Stops at the first step that fails, since the model no longer fits after that. The two
    // traces name the seed and the step with which to repeat it.
    static void Play(std::uint64_t seed, int steps) {
        SCOPED_TRACE(seed);
        Belonging test(seed);
        for (int i = 0; i < steps && !HasFailure(); ++i) {
            SCOPED_TRACE(i);
            // Of 21 equally likely numbers, 13 lead to a local action, 4 to a trade, 2 to a change
            // of session and 1 each to the last two.
            const int what = test.Dice(21);
            if (what < 13)
                test.Act();
            else if (what < 17)
                test.Trade();
            else if (what < 19)
                test.ChangeSession();
            else if (what < 20)
                test.LoseOrRegainTheConnection();
            else
                test.OthersTrade();
        }
    }

protected:
    /// What becomes of saves.
    enum class Link { Works, SavesFail, SaveRepliesAreLost };
    // Leave writes this when a session ends, and SignInAgain reads it when the account is back on
    // the device. The changes count as long as Base equals the saved envelope of the account.
    struct Unsent {
        std::vector<Belongings> Owned;
        std::string Base;             ///< the saved envelope on which the changes were made
        std::set<std::string> Passed; ///< the envelopes since then, some of which were sent in vain
        bool HoldsReply = false;      ///< of a call whose effect no save has carried
    };
    struct Account {
        // Holds several entries while it is open whether a trade took effect. The next save or
        // sign-in brings it back to one.
        std::vector<Belongings> Saved; ///< empty until it is registered
        std::string Envelope;          ///< the saved one
        std::map<int, Unsent> ByDevice;
    };

    // Gives 0 to sides - 1, so the result can serve as an index into an array of that size.
    int Dice(int sides) { return _chance.range(0, sides); }
    // The count goes on across accounts and devices, so a name belongs to one weapon or card and
    // can be searched for.
    std::string NewName() { return "v" + std::to_string(++_names); }
    Account& Current() { return _accounts.at(_account); }

    // What is owned

    Belongings Present() const {
        // A parsed copy of the export, so what is cleared below stays untouched in the player.
        auto envelope =
            *eng::fromJson<AllCharacterProfilesEnvelope>(player->Profiles().ExportCloudEnvelopeJson());
        Belongings all{.Gold = player->LocalGold, .Tem = player->LocalTem, .Stars = player->LocalStars};
        const auto addWeapon = [&](const std::string& name, int grade, int refit) {
            all.Weapons.insert(name + "/" + std::to_string(grade) + "/" + std::to_string(refit));
        };
        for (CharacterSlotIsolatedProfile& profile : envelope.Profiles) {
            for (const WeaponRef& weapon : profile.Weapons)
                addWeapon(weapon->DisplayName, weapon->Grade, weapon->RefitLevel);
            // The weapons are counted by name now. Left in the envelope, they would be compared a
            // second time as part of Rest.
            profile.Weapons.clear();
        }
        for (const MailEntry& mail : player->Mails) {
            // The gift of a claimed mail is already in the purse or the bag and would count twice.
            if (mail.Claimed || !mail.IsOnlineServerMail) continue;
            all.Gold += mail.GiftGold;
            all.Tem += mail.GiftTem;
            if (!mail.GiftWeaponName.empty())
                addWeapon(mail.GiftWeaponName, mail.GiftWeaponGrade, mail.GiftWeaponRefit);
        }
        // A weapon on offer still belongs to its seller. A leading bid of 70 has left LocalTem but
        // is added again here, so bidding doesn't change the sum.
        for (const PcAuctionListing& lot : player->AuctionListings) {
            if (lot.IsOwnListing) addWeapon(lot.DisplayName, lot.Grade, lot.RefitLevel);
            if (lot.LocalIsHighestBidder) all.Tem += lot.CurrentBidTem;
        }
        // The three amounts are counted above, and the next instance number may differ between
        // states that are otherwise equal. None of them may show up as a difference in Rest.
        envelope.SharedGold = envelope.SharedTem = envelope.SharedStars = envelope.NextInstanceSeq = 0;
        all.Rest = eng::toJson(envelope) + player->Slots().ExportCloudSlotsString();
        return all;
    }
    /// Each account has two characters.
    Occupation Hero(int number) const { return kOccupations.at(_account + 2 * number); }
    // Passes if the present state equals one of the possible ones. Afterwards the present state is
    // the only possibility, so an open question is settled once and for all.
    void Check(const char* when) {
        const Belongings present = Present();
        if (std::ranges::count(_possible, present) == 0) {
            for (const Belongings& owned : _possible)
                ADD_FAILURE() << when << " there are " << testing::PrintToString(present) << "\ninstead of "
                              << testing::PrintToString(owned) << Difference(owned.Rest, present.Rest);
        }
        _possible = {present};
    }

    // Saves

    void SetLink(Link link) {
        // With status 503 the save is refused. With the reply cut off after 0 bytes the service
        // does save, but the client can't know it.
        _link = link;
        service->Disturb(kSavePath, link == Link::Works ? std::nullopt
                                    : link == Link::SavesFail
                                        ? std::optional(local_service::Disturbance{.status = 503})
                                        : local_service::Disturbance{.cutAfterBytes = 0});
    }
    std::string Envelope() const {
        auto envelope =
            *eng::fromJson<AllCharacterProfilesEnvelope>(player->Profiles().ExportCloudEnvelopeJson());
        // Envelopes are compared as text to tell whether two states are the same, so this counter
        // must not make them differ. Weapons and amounts stay in, unlike in Present.
        envelope.NextInstanceSeq = 0;
        return eng::toJson(envelope);
    }
    /// The service now has what is here.
    void Saved() {
        // The account has one certain state again, and this device has nothing unsent. The entries
        // of the other device stay, but their Base no longer fits once the envelope has changed.
        Account& account = Current();
        account.Envelope = Envelope();
        account.Saved = {Present()};
        account.ByDevice.erase(_device);
        _passed.clear();
        _holdsReply = false;
    }
    /// The service may have done this, wherever the account goes on.
    void MayBeDone(const Belongings& before, const Belongings& whenDone) {
        // Adds to each possibility a second one in which the trade has happened, by applying the
        // difference between before and whenDone. If a purchase takes 500 tem to 400, a state with
        // 300 gets a companion with 200 and the new weapon.
        const auto addTo = [&](std::vector<Belongings>& possible) {
            // The count is taken first, because the list grows in the loop. The entry is copied
            // for the same reason: push_back may move the elements.
            for (std::size_t i = 0, count = possible.size(); i < count; ++i) {
                Belongings done = possible[i];
                done.Gold += whenDone.Gold - before.Gold;
                done.Tem += whenDone.Tem - before.Tem;
                std::ranges::set_difference(whenDone.Weapons, before.Weapons,
                                            std::inserter(done.Weapons, done.Weapons.end()));
                possible.push_back(std::move(done));
            }
        };
        // The account may go on from the saved state or from what a device holds, so the open
        // trade has to be added to both.
        addTo(Current().Saved);
        for (auto& [device, unsent] : Current().ByDevice) addTo(unsent.Owned);
    }
    void Save() {
        ASSERT_NE(_link, Link::SavesFail);
        // When replies are lost, the client reports a failure although the service has saved. The
        // model therefore takes the state as saved in both cases.
        EXPECT_EQ(Await(cloud->Profile().SaveProfileToCloudAsync()), _link == Link::Works);
        Saved();
    }

    // Sessions

    void Enter() {
        // The stored data of the chosen device must be in place before the managers start.
        eng::replacePreferences(_devices[_device].get());
        StartManagers(true);
        SignInAgain();
    }
    void SignInAgain() {
        Account& account = Current();
        const std::string name = kNames[_account];
        const bool isNew = account.Saved.empty();
        // An account can only begin with a first save that succeeds, so the connection is repaired
        // for it.
        if (isNew) SetLink(Link::Works);
        SignIn(name, isNew);
        ASSERT_TRUE(cloud->IsOnlineAuthenticated());
        if (isNew) {
            for (const int number : {0, 1})
                player->Slots().SaveCharacterToClassSlot(Hero(number), name, 0, 0, 30);
            player->Profiles().SwitchActiveCharacterSlot(Hero(0));
            // One of the two welcome mails holds medicine.
            for (std::size_t i = 0; i < player->Mails.size(); ++i)
                Await(cloud->Mail().ClaimOnlineMailAsync(&player->Mails[i]));
            // This save fills Saved and Envelope for the first time. From now on the account
            // counts as registered.
            return Save();
        }
        // What a reply gave to another device, which hasn't saved it, was given anew.
        std::erase_if(account.ByDevice,
                      [&](const auto& entry) { return entry.first != _device && entry.second.HoldsReply; });
        // A copy, because Save removes the entry further down. A device without an entry gets an
        // empty one, whose Base doesn't match, so the saved state applies.
        const Unsent left = account.ByDevice[_device];
        const bool isAhead = left.Base == account.Envelope;
        // If no one has saved since this device left, its own changes must still be there.
        // Otherwise the service wins and they are dropped.
        _possible = isAhead ? left.Owned : account.Saved;
        _passed = isAhead ? left.Passed : std::set<std::string>();
        _holdsReply = isAhead && left.HoldsReply;
        if (!isAhead && left.Passed.contains(account.Envelope)) {
            // The other device has done the same, so these changes follow on its own, too.
            _possible.insert(_possible.end(), left.Owned.begin(), left.Owned.end());
            SetLink(Link::Works);
        }
        Check(isAhead ? "after signing in where changes were left" : "after signing in");
        // Check has just settled which of the possible states the service really had.
        if (!isAhead) account.Saved = _possible;
        if (_link == Link::Works) Save();
    }
    /// Remembers what this device has; call it before the session ends.
    void Leave() {
        // A save still arrives when only the replies are lost, so the state belongs to the service
        // and not to the unsent changes. Present needs the running player, so this can't wait
        // until the game has ended.
        if (_link == Link::SaveRepliesAreLost) return Save();
        Current().ByDevice[_device] = {{Present()}, Current().Envelope, _passed, _holdsReply};
    }
    void Quit() {
        // Half of the sessions end regularly. In the others the hooks and the pending save go
        // first, so that EndGame finds nothing to send.
        if (Dice(2)) {
            // Killed: nothing is sent any more.
            cloud->Profile().UnhookSystemsChangeEvents();
            cloud->Profile().DropPendingSave();
        }
        EndGame();
    }
    void GoAnywhere() {
        // The same device and account may come up again. In two of three cases a broken connection
        // stays broken into the next session.
        _device = Dice(2);
        _account = Dice(2);
        if (Dice(3) == 0) SetLink(Link::Works);
        Enter();
    }
    void ChangeSession() {
        // Half of the cases save if possible and go anywhere. The others stay with the account, or
        // return to the login, and need a working connection except for the restart on the same
        // device.
        switch (Dice(6)) {
        case 0:
            if (_link != Link::Works) return;
            PlayOnAfterASignInElsewhere();
            return SignInAgain();
        case 1:
            if (_link == Link::Works) ReturnToLogin();
            return;
        case 2:
            // Some of the changes may be saved or not, so that only this device knows.
            Leave();
            Quit();
            return Enter();
        default:
            if (_link == Link::Works) Save();
            Leave();
            Quit();
            return GoAnywhere();
        }
    }
    void LoseOrRegainTheConnection() {
        if (_link == Link::Works) {
            // Everything is saved before the connection breaks, so the model knows exactly from
            // which state the unsent changes start.
            Save();
            return SetLink(Dice(2) ? Link::SavesFail : Link::SaveRepliesAreLost);
        }
        SetLink(Link::Works);
        Save();
    }
    void PlayOnAfterASignInElsewhere() {
        bool told = false;
        // Must be kept in a variable until the message has come, as the subscription ends with it.
        const eng::Subscription telling =
            cloud->Events().OnForcedDisconnect.subscribe([&](const std::string& reason) {
                told = true;
                EXPECT_EQ(reason, "Phiên đăng nhập đã hết hạn.");
            });
        // A second login under the same name, outside this client, ends the session here.
        PostJson(service->Url() + "/api/login",
                 JsonMessage().Text("username", kNames[_account]).Text("password", kPassword).Json());
        // The player goes on for a while without knowing. These changes can't be saved any more,
        // so Leave keeps them as unsent for the sign-in that follows.
        for (int i = 0; i < 3; ++i) Act();
        eng::clocks::fixFrameTime(0.05f);
        EXPECT_TRUE(RunUntil([&] { return told; }));
        eng::clocks::fixFrameTime(0);
        Leave();
    }
    /// As before maintenance. What was not saved yet is sent first.
    void ReturnToLogin() {
        Act();
        // Nothing is saved by the test here. The model claims that the client will send the last
        // action by itself before it leaves, and the next sign-in shows whether it did.
        Saved();
        ASSERT_TRUE(service->Push(kNames[_account], Channel::Lobby, R"({"type":"gm_maintenance"})"));
        ASSERT_TRUE(RunUntil([&] { return !cloud->IsOnlineAuthenticated(); }));
        // Ending the game earlier could break off the very save that is expected.
        ASSERT_TRUE(RunUntil([&] { return !cloud->Profile().IsSaveInFlight(); }));
        EndGame();
        GoAnywhere();
    }

    // Actions

    /// What only concerns this device, so that its result is simply taken over.
    void Act() {
        // Three cards and five sockets are few enough for drilling, embedding and removing to meet
        // at the same place now and then.
        const int sid = 100'001 + Dice(3);
        const Occupation occ = player->ActiveProfileOccupation();
        // One entry is drawn and called. Its result is not looked at, because a refusal is as good
        // as a success here; the later checks start from whatever Present gives.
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
            [&] { player->Profiles().SwitchActiveCharacterSlot(Hero(Dice(2))); },
            [&] {
                player->MilitaryRankTier = 1 + Dice(14);
                // The rank was set directly, so the change has to be announced by hand.
                player->NotifyChanged();
            },
            [&] {
                player->Weapons().GiveWonWeapon({.Resource = "smg_05", .Name = NewName(), .Grade = 5}, occ);
            },
            [&] { player->Refit().TryQuickRefitToMilestone(AnyWeapon()->InstanceId, 1 + Dice(4)); },
            [&] { player->BattleItems().TryBuyBattleMedicinePack("bengdai"); },
        };
        actions[Dice(static_cast<int>(std::size(actions)))]();
        // If the other device arrives at the same envelope and saves it, SignInAgain recognises by
        // this that the changes made here can follow on it.
        if (_link == Link::SavesFail) _passed.insert(Envelope());
    }
    WeaponRef AnyWeapon() {
        // Requires at least one weapon in the inventory, as there is no valid index otherwise.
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
        // Gives -1 up to the last index of the catalog.
        player->Profiles().SetEquippedAvatarCardIndexForActiveSlot(Dice(static_cast<int>(cards) + 1) - 1);
        player->OwnedPets.add("pet01");
        player->EquippedPetId = Dice(2) ? "pet01" : "";
        // The pet fields were set directly on the player. This carries them over into the profile
        // of the active character.
        player->SyncActiveCharacterProfile(true);
    }

    // Calls that take effect at the service

    /// The reply may get lost, for good if the game ends before the repetition.
    void Call(const std::string& path, const Belongings& whenDone,
              const std::function<eng::Task<Outcome>()>& start) {
        const Belongings before = Present();
        // With 0 the reply is lost and the game ends, with 1 the reply is lost but a repetition
        // gets through, and with 2 or 3 nothing is disturbed.
        const int fate = Dice(4);
        if (fate < 2) service->Disturb(path, local_service::Disturbance{.cutAfterBytes = 0});
        // Counted before the start, because the request may go out at once and would be missed
        // otherwise.
        const std::size_t requests = Requests(path).size();
        eng::Task<Outcome> call = start();
        if (fate < 2) {
            // The call may also end without having sent anything. Then the trade can't have
            // happened, which CutOff learns from its last argument.
            EXPECT_TRUE(RunUntil([&] { return Requests(path).size() > requests || call.done(); }));
            if (fate == 0) return CutOff(path, before, whenDone, Requests(path).size() > requests);
            service->Disturb(path, std::nullopt);
        }
        const bool isDone = Await(std::move(call)).Success;
        // The service has done its part, but the result can't be saved here. The account may go on
        // from a state with or without it, and the flag remembers that another device may get the
        // reply anew.
        if (isDone && _link == Link::SavesFail) {
            _holdsReply = true;
            MayBeDone(before, whenDone);
        }
        // Brings in what the service has changed, such as new mails, before the result is
        // compared.
        Await(cloud->Profile().PullGmSyncNowAsync());
        // The reply has come, so just one outcome is allowed: the full trade or no change at all.
        _possible = {isDone ? whenDone : before};
        Check(path.c_str());
        if (_link != Link::SavesFail) Save();
    }
    void CutOff(const std::string& path, const Belongings& before, const Belongings& whenDone, bool wasSent) {
        // Otherwise all changes were saved before the request.
        if (_link == Link::SavesFail)
            Leave();
        else
            Saved();
        // Comes after Leave or Saved, because it extends the entries these have just written.
        if (wasSent) MayBeDone(before, whenDone);
        // The game ends before the service answers again, so no repetition can slip through in
        // between.
        Quit();
        service->Disturb(path, std::nullopt);
        GoAnywhere();
    }
    void Trade() {
        OnlineAuction& auction = cloud->Auction();
        // Becomes the state expected after the trade. It stays as it is where value only moves,
        // for example from a mail into the purse.
        Belongings now = Present();
        const std::string name = NewName();
        // A fresh offer with a new name comes first, so there is a lot to buy or bid on in each
        // trade.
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
            // The price of 100 goes and the weapon comes, wherever it arrives: Present counts
            // mails as well as the bag.
            now.Tem -= 100;
            now.Weapons.insert(name + "/4/3");
            Call("/api/online/auction/buyout", now,
                 [&] { return auction.BuyoutOnlineAuctionListingAsync(offeredId); });
        } else if (what == 1) {
            const WeaponRef weapon = AnyWeapon();
            // An equipped weapon isn't put on offer, so this step ends without a trade.
            if (player->Weapons().IsWeaponEquippedAnywhere(weapon->InstanceId)) return;
            // Only the fee of 500 gold is lost. The weapon moves from the bag to the own listings,
            // where Present still finds it.
            now.Gold -= 500;
            Call("/api/online/auction/create", now,
                 [&] { return auction.CreateOnlineAuctionListingAsync(weapon, 50, 90, 6); });
        } else if (what == 2 && own != player->AuctionListings.end()) {
            // The number is copied when the function is made, so it doesn't depend on the listing
            // staying in place.
            Call("/api/online/auction/cancel", now,
                 [&, id = own->LotId] { return auction.CancelOnlineAuctionListingAsync(id); });
        } else if (what == 3 && mail != player->Mails.end()) {
            Call("/api/online/mails/claim", now, [&] { return cloud->Mail().ClaimOnlineMailAsync(&*mail); });
        } else if (what == 4) {
            // A bid of 70 beats the starting price of 60 and stays below the buyout of 100. As the
            // leading bid counts in Present, the expected state doesn't change.
            Call("/api/online/auction/bid", now,
                 [&] { return auction.BidOnlineAuctionListingAsync(offeredId, 70, std::nullopt); });
        }
    }

    /// The seller buys what the accounts have on offer, or time passes and the highest bids win. Whatever
    /// they get comes by mail.
    void OthersTrade() {
        ASSERT_TRUE(Await(cloud->Auction().FetchOnlineAuctionListingsAsync()));
        // The current state with up-to-date listings is the starting point, to which the trades
        // below are applied.
        _possible = {Present()};
        const bool timePasses = Dice(2) == 0;
        const JsonText lots = _seller->Get("/auction/list");
        for (int i = 0; i < lots.Size("listings"); ++i) {
            const std::string lot = "listings." + std::to_string(i) + '.';
            const std::string weapon = lots.Text(lot + "displayName") + '/' +
                                       std::to_string(lots.Int(lot + "grade")) + '/' +
                                       std::to_string(lots.Int(lot + "refitLevel"));
            // When time passes, the highest bidder gains something, otherwise the one who sells.
            // Lots where this is neither of the two accounts are skipped.
            const auto account =
                std::ranges::find(kNames,
                                  lots.Text(lot + (timePasses ? "highestBidder" : "sellerUsername"))) -
                kNames.begin();
            if (account == std::ssize(kNames)) continue;
            const auto change = [&](std::vector<Belongings>& all) {
                for (Belongings& owned : all) {
                    // The winner's bid was still counted as his own and is gone now. A seller gets
                    // 95 percent of the price, rounded down: 90 * 95 / 100 gives 85.
                    owned.Tem += timePasses ? -lots.Int(lot + "currentBidTem")
                                            : lots.Int(lot + "buyoutTem") * 95 / 100;
                    if (timePasses)
                        owned.Weapons.insert(weapon);
                    else if (const auto sold = owned.Weapons.find(weapon); sold != owned.Weapons.end())
                        owned.Weapons.erase(sold);
                }
            };
            if (!timePasses) {
                const std::string body = "{\"lotId\":" + std::to_string(lots.Int(lot + "lotId")) + '}';
                ASSERT_TRUE(_seller->Post("/auction/buyout", body).Flag("ok"));
            }
            // The mail reaches the account whatever state it goes on from, so the saved state, the
            // unsent ones and the running session all change alike.
            change(_accounts.at(account).Saved);
            for (auto& [device, unsent] : _accounts.at(account).ByDevice) change(unsent.Owned);
            if (account == _account) change(_possible);
        }
        // The seller's lots run for 48 hours, so 49 are enough to end them.
        if (timePasses) service->Advance(49 * 3600);
        // Present reads both mails and listings, so both must be fetched again before the check.
        Await(cloud->Profile().PullGmSyncNowAsync());
        ASSERT_TRUE(Await(cloud->Auction().FetchOnlineAuctionListingsAsync()));
        Check("after others have traded");
    }

    // All dice are rolled with this one generator, so that a seed can be played again.
    eng::Random _chance;
    // These outlive the sessions, as the storage of a real device does.
    std::array<std::unique_ptr<eng::Preferences>, 2> _devices;
    std::unique_ptr<ScriptedClient> _seller;
    int _device = 0, _account = 0, _names = 0;
    std::array<Account, 2> _accounts;
    std::vector<Belongings> _possible; ///< what there may be at the next check
    Link _link = Link::Works;
    // The envelopes this session has gone through since the last save. Leave hands them over to
    // Unsent::Passed.
    std::set<std::string> _passed;
    bool _holdsReply = false;
};

/// For a longer run: BELONGINGS_SEEDS=100 BELONGINGS_SEED=7.
TEST(Belongings, SurviveEverythingThatHappensToAPlayer) {
    const auto number = [](const char* name, int missing) {
        const char* const text = std::getenv(name);
        // A text that isn't a number counts as 0.
        return text ? std::atoi(text) : missing;
    };
    const int first = number("BELONGINGS_SEED", 1);
    // Without the variables the seeds are 1, 2 and 3. With the values above they are 7 to 106,
    // unless one fails earlier.
    for (int seed = first; seed < first + number("BELONGINGS_SEEDS", 3) && !testing::Test::HasFailure();
         ++seed)
        Belonging::Play(static_cast<std::uint64_t>(seed), 120);
}

} // namespace
} // namespace lumivex
