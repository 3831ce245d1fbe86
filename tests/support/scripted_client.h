#pragma once

#include "engine/network.h"
#include "engine/record.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A JSON text that a test looks into by path: `reply.Int("meta.scoreBlue")`,
/// `reply.Text("members.0.charName")`.
struct JsonText {
    bool Has(std::string_view path) const;
    int Int(std::string_view path) const;
    double Number(std::string_view path) const;
    bool Flag(std::string_view path) const;
    std::string Text(std::string_view path) const;
    int Size(std::string_view path) const;

    std::string text;
    int status = 0; ///< Of an HTTP response.
};

/// A WebSocket that collects what it receives, and pings like a client that runs. Its waits block without
/// running frames and throw after 20 s; for a message that the game in this process has to cause first, run
/// frames until `Has` is true.
class ScriptedSocket {
public:
    explicit ScriptedSocket(const std::string& url);
    ~ScriptedSocket();

    bool IsOpen() const;
    int RefusalStatus() const;

    void Send(std::string text);
    void SendBinary(eng::ByteView bytes);
    bool Has(std::string_view type) const;
    /// Waits for the oldest message of this type and removes it.
    JsonText Take(std::string_view type);
    std::string TakeBinary();
    /// Waits until the service has handled everything sent so far and its replies are here.
    void Sync();
    /// Removes and returns the binary messages so far.
    std::vector<std::string> DrainBinary();
    /// Forgets everything up to now.
    void Clear();
    void WaitUntilClosed() const;
    /// It stays open without a sign of life, like that of a client in the background.
    void FallSilent();

private:
    struct Inbox;
    std::shared_ptr<Inbox> _inbox;
};

/// Another player, on bare sockets. It registers, or signs in where the account exists.
class ScriptedClient {
public:
    static constexpr const char* kPassword = "mật-khẩu";

    ScriptedClient(std::string serviceUrl, std::string accountName);

    /// Paths are below "/api/online".
    JsonText Get(std::string_view path) const;
    JsonText Post(std::string_view path, std::string body) const;

    /// `query` goes behind the token and the character name, as in "&occ=2".
    ScriptedSocket& OpenLobby(std::string_view query = {});
    ScriptedSocket& OpenRoom(std::string_view roomId, std::string_view query = {});

    std::string url, name, token;
    std::unique_ptr<ScriptedSocket> lobby, room;

private:
    std::unique_ptr<ScriptedSocket> Open(const std::string& path, std::string_view query) const;
};

/// Blocks until the request is done.
void WaitFor(const eng::HttpRequest& request);
JsonText Fetch(eng::HttpOptions options);
JsonText PostJson(std::string url, std::string body);
