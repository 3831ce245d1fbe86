/*
 * Connects a test to an account service that runs beside the game. The constructor starts the
 * service and points the net settings at its address, so a derived fixture or the test starts the
 * game afterwards, and SignIn then logs in and waits for the traffic that follows. Answer and
 * Delay change how the service treats one path, while Requests and Sent read back what it has
 * recorded. The waiting helpers run frames until a condition holds.
 */
#pragma once

#include "net/account/account_login.h"
#include "net/cloud/profile_sync.h"
#include "tests/net/net_client.h"
#include "tests/support/scripted_client.h"
#include "tools/local_service/service.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

namespace lumivex {

/// The client and the local service, over real sockets.
class CloudClientTest : public NetClientTest {
protected:
    using Channel = local_service::Channel;
    using Received = std::vector<local_service::ReceivedItem>;
    // Holds accented letters, quotes, a tab and a backslash, so every login also tests the
    // escaping and encoding of the password.
    static constexpr const char* kPassword = "bí \"mật\"\t\\ 4321";
    static constexpr const char* kSavePath = "/api/online/profile/save";
    static constexpr const char* kBootstrapPath = "/api/online/bootstrap";

    // The settings must hold the address before a game starts. Derived constructors run after this
    // one, so they can call StartGame at once.
    CloudClientTest() {
        service.emplace(local_service::Options{.keepReceived = true});
        CurrentNetSettings().SetServiceUrl(service->Url());
    }
    // Ends the game while the service member still exists, since members are destroyed only after
    // this body.
    ~CloudClientTest() override { EndGame(); }

    // On success the outcome's message is the token itself, which SignIn hands to the game server
    // login.
    std::string Token(const std::string& name, bool isRegister) {
        const Outcome login =
            Await(network->Login().AccountLoginOrRegisterAsync(name, kPassword, isRegister));
        EXPECT_TRUE(login.Success) << login.Message;
        return login.Message;
    }
    /// Returns once the lobby has greeted the client and a new account's first save has arrived.
    void SignIn(const std::string& name, bool isRegister = true) {
        // Both counts are taken before the login, so requests left from an earlier sign-in of the
        // same test cannot end the wait below too soon.
        const std::size_t saves = Requests(kSavePath).size();
        const std::size_t boards = Requests("/api/online/leaderboard").size();
        const Outcome started =
            Await(network->Login().ConnectAndLoginGameServerAsync(Token(name, isRegister), name));
        ASSERT_TRUE(started.Success) << started.Message;
        ASSERT_TRUE(RunUntil([&] {
            return Requests("/api/online/leaderboard").size() > boards &&
                   (!isRegister || Requests(kSavePath).size() > saves) && !cloud->Profile().IsSaveInFlight();
        }));
    }
    /// The start makes two pings, whose replies overwrite parts of the live configuration. Call it before any
    /// frame has run.
    void WaitForStartPings() {
        int replies = 0;
        // Each reply raises this event once. The subscription must not outlive the counter that
        // its lambda refers to, and both end with this function.
        const eng::Subscription counting =
            cloud->Events().ChristmasThemeReceived.subscribe([&](bool) { ++replies; });
        ASSERT_TRUE(RunUntil([&] { return replies == 2; }));
    }
    // The answer stays in force for later requests to the path until another disturbance replaces
    // it or Disturb gets nullopt.
    void Answer(const std::string& path, int status, const std::string& body) {
        service->Disturb(path, local_service::Disturbance{.status = status, .body = body});
    }
    void Delay(const std::string& path, int milliseconds) {
        service->Disturb(path, local_service::Disturbance{.delayMilliseconds = milliseconds});
    }
    // Filters a copy of the service's record in the order received. It is empty when nothing was
    // sent, so check that before calling back().
    Received Requests(std::string_view path) const {
        Received found = service->Received();
        std::erase_if(found, [&](const auto& item) { return item.path != path; });
        return found;
    }
    /// The text messages that this account's socket has sent.
    std::vector<std::string> Sent(std::string_view username, Channel socket) const {
        std::vector<std::string> texts;
        for (const local_service::ReceivedItem& item : service->Received()) {
            if (item.channel == socket && item.username == username && !item.binary)
                texts.push_back(item.body);
        }
        return texts;
    }
    // A text sent before the call counts too, because the whole record is searched.
    bool WaitForSent(std::string_view username, Channel socket, const std::string& text) const {
        return RunUntil([&] { return std::ranges::count(Sent(username, socket), text) > 0; });
    }
    bool WaitForToast(const std::string& text) const {
        return RunUntil([&] { return std::ranges::count(toasts, text) > 0; });
    }
    /// Runs frames until the other player's socket has a message of that type.
    static JsonText Take(ScriptedSocket& socket, std::string_view type) {
        RunUntil([&] { return socket.Has(type); });
        return socket.Take(type);
    }

    std::optional<local_service::Service> service;
};

} // namespace lumivex
