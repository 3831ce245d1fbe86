/*
 * Runs a whole game client against a local service and checks how an account's data moves between
 * them: signing in, loading, saving, pulling, mail, pings and quitting. The fixture starts a game;
 * a typical test then signs in, changes the player, lets game time pass and compares the requests
 * the service recorded with the player's state. A change marks the profile dirty, a debounced save
 * clears the mark and sends the data, and a failed save leaves it dirty for a later try. Tests
 * that hold, delay or disturb a path depend on doing so before the client call that uses it.
 */
#include "net/cloud/cloud_session.h"
#include "net/cloud/lobby_socket.h"

#include "net/account/character_operations.h"
#include "net/cloud/cloud_ping.h"
#include "net/cloud/online_mail.h"
#include "net/cloud/profile_upload.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slots.h"
#include "progression/rewards/mail_entry.h"
#include "progression/social/online_world.h"
#include "progression/weapons/arsenal.h"
#include "tests/net/cloud_client.h"

#include <filesystem>

using namespace lumivex;
using testing::ElementsAre;
using testing::FieldsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

// The game is already running but signed out when a test body starts. Tests that need a later
// launch call EndGame and StartGame themselves, which replaces the player and the cloud session.
class CloudSessionTest : public CloudClientTest {
protected:
    CloudSessionTest() { StartGame(); }
    // Writing the field is not enough: NotifyChanged is what tells the session that there is
    // something to save. Fields set directly before this call go out with the same save.
    void SetGold(int gold) {
        player->LocalGold = gold;
        player->NotifyChanged();
    }
    // Needs at least one recorded save, since back() on an empty list is undefined. Signing in
    // with a new account produces one.
    int LastSavedGold() const { return JsonText{Requests(kSavePath).back().body}.Int("gold"); }
    // The service records a request before the client has handled its reply, so the gold alone
    // would let a test go on too early. Waiting for the save to end as well leaves the client
    // settled.
    bool WaitForSavedGold(int gold) const {
        return RunUntil([&] { return LastSavedGold() == gold && !cloud->Profile().IsSaveInFlight(); });
    }
};

TEST_F(CloudSessionTest, TheProfileFollowsTheAccountToAnotherDevice) {
    SignIn("an");
    // The quotes and accented letters in the name have to survive being written as JSON, stored
    // and read back.
    player->Slots().SaveCharacterToClassSlot(Occupation::Assassin, "Bóng \"Đêm\"", 1, 2, 9);
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Assassin);
    EXPECT_TRUE(Await(network->Characters().CreateCharacterAsync("Bóng", Occupation::Assassin)).Success);
    // The task is not awaited on purpose: it must already be finished when the call returns, or
    // entering the lobby would hang on a socket that never opens.
    EXPECT_TRUE(network->Characters().SelectAndEnterLobbyAsync(network->State().ActiveCharacter).done())
        << "nothing waits for the closed game socket";

    player->Weapons().AddWeaponInstance(
        {.Resource = "knives_05", .DisplayName = "Dao", .Grade = 4, .RefitLevel = 7});
    player->LocalStars = 11;
    player->VipLevel = 3;
    player->VipDaysRemaining = 45;
    player->SteelCount = 77;
    player->OwnedChestCounts[4] = 6;
    player->MilitaryRankTier = 5;
    player->HonorPoints = 900;
    // The game ends before the debounced save is due.
    SetGold(4321);
    // Taken before EndGame, because the comparison below needs the old player's complete state and
    // that player does not outlive the game.
    const CloudProfileSaveRequestDto before = BuildProfileSaveRequest(*player, "an");
    EndGame();

    StartGame();
    // Shows that the new start did not already hold the value, so the gold checked below must have
    // come from the service.
    ASSERT_NE(player->LocalGold, 4321);
    // With false the helper logs in to the existing account instead of registering it.
    SignIn("an", false);
    EXPECT_EQ(eng::toJson(BuildProfileSaveRequest(*player, "an")), eng::toJson(before));
    EXPECT_EQ(ActiveCharacterName(), "Bóng \"Đêm\"");
    EXPECT_EQ(network->State().Gold, 4321);
    EXPECT_EQ(player->Online->Username, "an");
}

TEST_F(CloudSessionTest, SecretsStayOutOfLogsAndFiles) {
    preferences.reset();
    SignIn("an");
    const std::string token = cloud->State().AuthToken;
    service->Drop("an", Channel::Lobby);
    SetGold(1);
    EndGame();
    // The preferences are written in the background, so the frame has to end and the writing has
    // to finish before the folder is read.
    eng::preferences().endFrame();
    eng::preferences().wait();

    std::string everything = log.text();
    for (const auto& file : std::filesystem::recursive_directory_iterator(dataFolder->path()))
        everything += eng::files::readText(file.path()).value_or("");
    // These two finds prove that the log and the saved preferences really are in the text. Without
    // them the searches for secrets would also succeed on an empty string.
    EXPECT_THAT(everything, HasSubstr("Xác thực tài khoản Online thành công!"));
    EXPECT_THAT(everything, HasSubstr("LX_SavedClassSlots"));
    EXPECT_EQ(everything.find(token), std::string::npos);
    EXPECT_EQ(everything.find("mật\""), std::string::npos);
}

TEST_F(CloudSessionTest, RequestsCarryTheClientsIdentity) {
    SignIn("an");
    const auto login = Requests("/api/register").at(0);
    // The password holds quotes, a tab and a backslash, and each must arrive escaped for the body
    // to stay valid JSON.
    EXPECT_EQ(
        login.body,
        R"({"username":"an","password":"bí \"mật\"\t\\ 4321","clientVersion":"5.4.9","clientBuild":94})");
    EXPECT_EQ(login.headers.at("content-type"), "application/json");
    const auto bootstrap = Requests(kBootstrapPath).at(0);
    EXPECT_EQ(bootstrap.headers.at("x-client-version") + "/" + bootstrap.headers.at("x-client-build"),
              "5.4.9/94");
    EXPECT_FALSE(bootstrap.headers.contains("content-type"));
    EXPECT_FALSE(Requests("/api/online/ping").at(0).headers.contains("authorization"));
    EXPECT_THAT(statusLines,
                testing::Contains("Đã kết nối máy chủ Lumivex VN Online (1 chiến binh đang online)!"));
}

TEST_F(CloudSessionTest, ALoginSaysWhyItFailed) {
    std::vector<std::pair<std::string, int>> locks;
    OutsideOfNet().TriggerMandatoryClientUpdateLock = [&](const std::string& version, int build, bool) {
        locks.emplace_back(version, build);
    };
    // Returns the message of a login that has to fail, so that every case below checks both the
    // failure and its wording.
    const auto attempt = [&] {
        const Outcome login = Await(network->Login().AccountLoginOrRegisterAsync("an", kPassword, false));
        EXPECT_FALSE(login.Success);
        return login.Message;
    };
    const std::string newVersion = "Đã có phiên bản mới! Vui lòng cập nhật phiên bản mới nhất.";
    // An error status fails the login even if a token came along, and the service's own text is
    // shown. A success without a token gets the general text. Status 426 and the forceUpdate flag
    // both ask for an update, the flag despite its token.
    const std::tuple<int, std::string, std::string> cases[]{
        {401, R"({"token":"t","error":"Sai rồi"})", "Sai rồi"},
        {200, "{}", "Đăng nhập thất bại."},
        {426, "", newVersion},
        {200, R"({"token":"t","forceUpdate":true,"clientVersion":"6.0.0","buildNumber":120})", newVersion}};
    for (const auto& [status, body, message] : cases) {
        Answer("/api/login", status, body);
        EXPECT_EQ(attempt(), message);
    }
    eng::runFrame();
    // The empty 426 reply names no version, so the lock falls back to the client's own 5.4.9 and
    // the build after its own, 94 + 1 = 95. The other reply supplies 6.0.0 and 120 itself.
    EXPECT_THAT(locks, ElementsAre(FieldsAre("5.4.9", 95), FieldsAre("6.0.0", 120)));
    EXPECT_EQ(network->State().AuthToken, "");

    // The service stays down from here on, which shows the order of the checks: the connection
    // error gives way to the failed version check, and that in turn to an existing lock. Both are
    // therefore looked at before the login request.
    service.reset();
    EXPECT_THAT(attempt(), StartsWith("Không kết nối được máy chủ Online ("));
    OutsideOfNet().VerifyClientIsLatestAsync = []() -> eng::Task<bool> { co_return false; };
    EXPECT_EQ(attempt(), "Phiên bản game đã cũ! Bắt buộc cập nhật APK/IPA mới nhất.");
    OutsideOfNet().IsForceUpdateLocked = [] { return true; };
    EXPECT_EQ(attempt(), "Phiên bản game đã cũ! Vui lòng cập nhật APK/IPA mới nhất.");
}

TEST_F(CloudSessionTest, AFailedBootstrapChangesNothing) {
    // Fetched before anything is disturbed, so that only the bootstrap can fail.
    const std::string token = Token("an", true);
    player->LocalGold = 17;
    // A refusal shows the service's text, and a bare 503 shows its status. A body that is not an
    // object is reported like a reply cut after 200 bytes. A 426 counts as an update demand even
    // when its body is HTML.
    const std::pair<local_service::Disturbance, const char*> cases[]{
        {{.status = 403, .body = R"({"ok":false,"error":"Bị khóa"})"}, "Bị khóa"},
        {{.status = 503}, "Không thể tải dữ liệu nhân vật từ máy chủ (HTTP 503)."},
        {{.status = 200, .body = "[]"}, "Mất kết nối tới máy chủ Lumivex VN Online ("},
        {{.cutAfterBytes = 200}, "Mất kết nối tới máy chủ Lumivex VN Online ("},
        {{.status = 426, .body = "<html>"}, "Đã có phiên bản mới!"}};
    int lockedAtBuild = 0;
    OutsideOfNet().TriggerMandatoryClientUpdateLock = [&](const std::string&, int build, bool) {
        lockedAtBuild = build;
    };
    for (const auto& [disturbance, message] : cases) {
        service->Disturb(kBootstrapPath, disturbance);
        const Outcome started = Await(network->Login().ConnectAndLoginGameServerAsync(token, "an"));
        // The message is shown to the player, so it must not contain the token that was sent with
        // the request.
        EXPECT_THAT(started, FieldsAre(false, testing::AllOf(StartsWith(message), Not(HasSubstr(token)))));
        EXPECT_FALSE(network->IsConnectedToGame());
    }
    EXPECT_EQ(lockedAtBuild, 95);
    EXPECT_EQ(player->LocalGold, 17);
}

TEST_F(CloudSessionTest, NothingOfOneAccountReachesTheNext) {
    // The second account's token is fetched first, so the switch below consists of the bootstrap
    // alone and can be stopped there.
    const std::string second = Token("binh", true);
    SignIn("an");
    service->Hold("/api/online/giftcode/redeem");
    service->Hold(kBootstrapPath);
    eng::Task<Outcome> lateGift = cloud->Mail().RedeemGiftcodeAsync("TET2024");
    SetGold(1111);

    eng::Task<Outcome> switched = network->Login().ConnectAndLoginGameServerAsync(second, "binh");
    // At this point the first account is being left and the second is not loaded. A save now could
    // file one player's gold under the other's name, so it must be refused at once; result() is
    // read without waiting.
    SetGold(2222);
    EXPECT_FALSE(cloud->Profile().SaveProfileToCloudAsync().result());
    // Longer than the save delay, so a debounced save left over from either change would have gone
    // out by now.
    PassSeconds(2, 0.5f);
    service->Release(kBootstrapPath);
    EXPECT_TRUE(Await(std::move(switched)).Success);
    service->Release("/api/online/giftcode/redeem");
    // The service does answer, but the answer belongs to the account that was left, so the task
    // has to report failure.
    EXPECT_FALSE(Await(std::move(lateGift)).Success);

    ASSERT_TRUE(RunUntil(
        [&] { return Requests(kSavePath).back().username == "binh" && cloud->IsLobbyWsConnected(); }));
    EXPECT_EQ(player->LocalGold, 250000);
    // Neither 1111 nor 2222 may show up under either name; 250000 is what a new account starts
    // with.
    for (const auto& save : Requests(kSavePath))
        EXPECT_EQ(JsonText{save.body}.Int("gold"), 250000) << save.username;
    EXPECT_EQ(Requests("/api/ws/lobby").back().username, "binh");
}

TEST_F(CloudSessionTest, ABurstOfChangesIsSavedOnce) {
    SignIn("an");
    // Every change restarts the delay. Four rounds of 1.1 seconds pass without a save, yet 0.1
    // seconds more are enough after the last one, so the delay lies between 1.1 and 1.2 seconds.
    for (int gold = 1; gold <= 4; ++gold) {
        SetGold(gold);
        PassSeconds(1.1f);
        EXPECT_TRUE(cloud->Profile().IsDirty());
    }
    PassSeconds(0.1f);
    EXPECT_FALSE(cloud->Profile().IsDirty());
    ASSERT_TRUE(WaitForSavedGold(4));
    // One request comes from signing in with a new account, the other carries the whole burst.
    EXPECT_EQ(Requests(kSavePath).size(), 2u);
    EXPECT_TRUE(
        WaitForSent("an", Channel::Lobby,
                    R"({"type":"presence_update","charName":"an","occ":0,"rankTier":1,"vipLevel":1})"));

    SetGold(5);
    // Pausing must not wait for the delay, as the system may end a paused app. The save may still
    // be running or may already have arrived, and either is fine.
    cloud->pauseChanged(true);
    EXPECT_TRUE(cloud->Profile().IsSaveInFlight() || LastSavedGold() == 5);
}

TEST_F(CloudSessionTest, APendingSaveArrivesOnceTheServiceIsBack) {
    const TempFolder folder;
    // The database file carries the account over the restart, and reusing the port below keeps the
    // client's address valid.
    local_service::Options options{.databaseFile = folder / "service.db", .keepReceived = true};
    service.emplace(options);
    options.port = service->Port();
    CurrentNetSettings().SetServiceUrl(service->Url());
    SignIn("an");

    service.reset();
    SetGold(99);
    PassSeconds(1.2f);
    ASSERT_TRUE(RunUntil([&] { return cloud->Profile().IsDirty() && !cloud->IsLobbyWsConnected(); }));
    service.emplace(options);
    Await(cloud->Lobby().ConnectLobbyWebSocketAsync());
    // The reconnected lobby brings the save forward: 1.3 seconds are enough here, while a refused
    // save takes more than 20 seconds to be repeated.
    PassSeconds(1.3f);
    EXPECT_FALSE(cloud->Profile().IsDirty());
    // The restarted service may not have recorded a save yet, and LastSavedGold needs one.
    ASSERT_TRUE(RunUntil([&] { return !Requests(kSavePath).empty(); }));
    EXPECT_EQ(LastSavedGold(), 99);
}

TEST_F(CloudSessionTest, ARefusedSaveIsRepeatedLaterAndBeforeTheNextLogin) {
    SignIn("an");
    // Leaves the profile dirty with the given gold and the service working again, so whatever
    // happens next is the client's own retry.
    const auto failToSave = [&](int gold) {
        Answer(kSavePath, 503, "");
        SetGold(gold);
        EXPECT_FALSE(Await(cloud->Profile().SaveProfileToCloudAsync()));
        service->Disturb(kSavePath, std::nullopt);
    };
    failToSave(98);
    // Still waiting after 20 seconds and sent by 31, so the retry falls between the two.
    PassSeconds(20, 1);
    EXPECT_TRUE(cloud->Profile().IsDirty());
    PassSeconds(11, 1);
    EXPECT_FALSE(cloud->Profile().IsDirty());
    ASSERT_TRUE(WaitForSavedGold(98));

    failToSave(99);
    // The unsaved 99 has to be sent before the account is loaded again, otherwise the stored 98
    // would replace it.
    SignIn("an", false);
    EXPECT_EQ(player->LocalGold, 99);
}

TEST_F(CloudSessionTest, ARichAccountIsSavedAndOneThatIsTooRichIsTold) {
    SignIn("an");
    const auto save = [&](std::size_t megabytes) {
        // The shift turns megabytes into bytes: 6 << 20 is 6291456 characters in one weapon name.
        player->WeaponInventory.front()->DisplayName.assign(megabytes << 20, 'x');
        player->NotifyChanged();
        return Await(cloud->Profile().SaveProfileToCloudAsync());
    };
    EXPECT_TRUE(save(6));
    EXPECT_THAT(toasts, testing::IsEmpty());
    EXPECT_FALSE(save(33));
    Answer(kSavePath, 413, "");
    EXPECT_FALSE(save(0));
    // Two saves failed, for the 33 megabyte name and for the 413 reply, but the player is told
    // once.
    EXPECT_THAT(toasts, ElementsAre(StartsWith("Dữ liệu nhân vật quá lớn")));
    service->Disturb(kSavePath, std::nullopt);
    EXPECT_TRUE(save(0));
}

TEST_F(CloudSessionTest, SavesGoOneAtATimeAndThoseThatWaitedShareOne) {
    SignIn("an");
    service->Hold(kSavePath);
    std::vector<eng::Task<bool>> saves;
    // The first save is held with gold 1. The other three cannot start until it ends, and they
    // then share one request with the newest state, gold 4.
    for (int gold = 1; gold <= 4; ++gold) {
        SetGold(gold);
        saves.push_back(cloud->Profile().SaveProfileToCloudAsync());
    }
    service->Release(kSavePath);
    for (eng::Task<bool>& save : saves) EXPECT_TRUE(Await(std::move(save)));
    EXPECT_EQ(Requests(kSavePath).size(), 3u) << "the new account's, the first, and one for the other three";
    EXPECT_EQ(LastSavedGold(), 4);
}

TEST_F(CloudSessionTest, QuittingWaitsForTheLastSave) {
    SignIn("an");
    Delay(kSavePath, 200);
    SetGold(1);
    cloud->Profile().SaveProfileToCloudAsync();
    // The service has the first save but delays its reply, so the second change falls into a
    // running save. EndGame must wait for that one and still send gold 2.
    ASSERT_TRUE(RunUntil([&] { return LastSavedGold() == 1; }));
    SetGold(2);
    EndGame();
    EXPECT_EQ(LastSavedGold(), 2);
}

TEST_F(CloudSessionTest, ASaveReplyMayRefuseOrCarryChanges) {
    SignIn("an");
    // Status 200 alone is not success; the body's ok decides.
    Answer(kSavePath, 200, R"({"ok":false})");
    EXPECT_FALSE(Await(cloud->Profile().SaveProfileToCloudAsync()));

    int refreshes = 0;
    Listen(cloud->Events().LobbyHeaderRefreshRequested, [&] { ++refreshes; });
    const std::size_t weapons = player->WeaponInventory.size();
    Answer(
        kSavePath, 200,
        R"({"ok":true,"gmDeltaApplied":true,"gold":8,"vipLevel":7,"gmDeltas":[{"kind":"grant_item","weaponRes":"smg_05"}]})");
    EXPECT_TRUE(Await(cloud->Profile().SaveProfileToCloudAsync()));
    service->Disturb(kSavePath, std::nullopt);
    // The reply's gold is taken over, VIP level 7 is limited to 5, one weapon is added and the
    // lobby header is refreshed once.
    EXPECT_EQ(std::tuple(player->LocalGold, player->VipLevel, player->WeaponInventory.size(), refreshes),
              std::tuple(8, 5, weapons + 1, 1));
    EXPECT_TRUE(WaitForSavedGold(8));
}

TEST_F(CloudSessionTest, APullKeepsUnsavedEarnings) {
    SignIn("an");
    // This gold is not saved when the sync arrives, so the service's older amount must not
    // overwrite it, while the mail from the same pull is still added.
    SetGold(777);
    service->SendMail("an", R"({"title":"Quà"})");
    service->Push("an", Channel::Lobby, R"({"type":"gm_sync","message":"Đã đồng bộ"})");
    ASSERT_TRUE(WaitForToast("Đã đồng bộ"));
    EXPECT_EQ(player->LocalGold, 777);
    EXPECT_EQ(player->Mails.at(0).Title, "Quà");

    // Once this save has settled, the change made during the pull is the only unsaved one.
    ASSERT_TRUE(WaitForSavedGold(777));
    eng::Task<> pull = cloud->Profile().PullGmSyncNowAsync();
    SetGold(888);
    Await(std::move(pull));
    EXPECT_EQ(player->LocalGold, 888) << "earned while the pull ran";

    Answer("/api/online/profile/pull", 200, R"({"ok":true,"profile":{"gold":5}})");
    // No change comes in while this pull runs, so the service's value is accepted.
    Await(cloud->Profile().PullGmSyncNowAsync());
    EXPECT_EQ(player->LocalGold, 5);
}

TEST_F(CloudSessionTest, MailsThatArriveTogetherAreFetchedTogether) {
    constexpr const char* kPullPath = "/api/online/profile/pull";
    constexpr int kMails = 50;
    SignIn("an");
    const std::size_t before = Requests(kPullPath).size();
    // The first mail's pull hangs here, so the other 49 notices arrive while it is running.
    service->Hold(kPullPath);
    for (int i = 0; i < kMails; ++i) {
        service->SendMail("an", R"({"title":"Quà"})");
        service->Push("an", Channel::Lobby, R"({"type":"gm_mail","message":"Thư mới"})");
    }
    // It comes behind all the mails.
    service->Push("an", Channel::Lobby, R"({"type":"system_toast","text":"Hết thư"})");
    ASSERT_TRUE(WaitForToast("Hết thư"));
    service->Release(kPullPath);
    ASSERT_TRUE(RunUntil([&] { return std::ranges::count(toasts, "Thư mới") == kMails; }));
    // The account may have other mail as well, so the count is a lower bound.
    EXPECT_GE(std::ssize(player->Mails), kMails);
    EXPECT_LE(Requests(kPullPath).size(), before + 2) << "the first one's, and one for all others";
}

TEST_F(CloudSessionTest, ThePingRefreshesTheConfigurationBeforeSignIn) {
    WaitForStartPings();
    EXPECT_EQ(Requests("/api/online/edge-rtt").size(), 2u);

    Answer("/api/online/ping", 200,
           R"({"ok":true,"maintenanceMode":true,"expMultiplier":2,"christmasTheme":false,"onlineUsers":-3})");
    EXPECT_TRUE(Await(cloud->Ping().PingOnlineServerAsync()).value().maintenanceMode);
    const CloudServerConfigDto& config = cloud->State().LiveServerConfig;
    // The reply has no goldMultiplier, which leaves it at 1. The negative number of users is
    // raised to 0.
    EXPECT_EQ(std::tuple(config.maintenanceMode, config.goldMultiplier, config.expMultiplier),
              std::tuple(true, 1.0f, 2.0f));
    EXPECT_EQ(cloud->State().OnlineUsersCount, 0);
    // The default of 1 differs from the expected 0, so a value that was not stored would fail
    // here.
    EXPECT_EQ(eng::preferences().getInt("lx_cfg_christmas_theme", 1), 0);

    Answer("/api/online/ping", 200, "garbage");
    EXPECT_FALSE(Await(cloud->Ping().PingOnlineServerAsync()));
    Answer("/api/online/edge-rtt", 404, "");
    Await(cloud->Ping().ProbeHttpPingLightweightAsync());
    // Two pings at the start, two asked for above and one in place of the probe make 5.
    EXPECT_EQ(Requests("/api/online/ping").size(), 5u) << "the probe falls back to the ping";
}

TEST_F(CloudSessionTest, TasksMayOutliveTheClient) {
    SignIn("an");
    service->Hold("/api/online/giftcode/redeem");
    eng::Task<Outcome> gift = cloud->Mail().RedeemGiftcodeAsync("TET2024");
    EndGame();
    StartGame();
    // The reply comes when the client that asked is gone and a new one runs. The old task must end
    // as a failure and leave the new player's gold alone.
    service->Release("/api/online/giftcode/redeem");
    EXPECT_FALSE(Await(std::move(gift)).Success);
    EXPECT_EQ(player->LocalGold, 250000);
}

} // namespace
