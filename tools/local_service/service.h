#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A stand-in for the cloud service, for development, tests and playing on one machine. It speaks no TLS.
namespace local_service {

/// The defaults suit a test; the command line sets its own.
struct Options {
    int port = 0; ///< 0 takes a free one.
    std::string address = "127.0.0.1";
    std::string databaseFile;  ///< Empty keeps everything in memory.
    std::string contentFolder; ///< Patches, bundles and packs to serve; may be empty.
    int hashRounds = 10;
    bool keepReceived = false; ///< For `Service::Received`.
};

enum class Channel { Http, Lobby, Room };

/// How the responses to one path go wrong.
struct Disturbance {
    /// Answers with this status and `body` without handling the request. Also refuses a socket's handshake.
    int status = 0;
    std::string body;
    /// The request is handled at once; its response, or a socket's handshake, is held back this long.
    int delayMilliseconds = 0;
    /// Ends the connection after this many bytes of the body.
    std::optional<std::int64_t> cutAfterBytes;
    bool ignoreRange = false;
    std::int64_t bytesPerSecond = 0;
};

/// One request or socket message. A socket's handshake is an HTTP request.
struct ReceivedItem {
    Channel channel = Channel::Http;
    std::string username; ///< Empty without a valid token.
    std::string path;     ///< Of a request.
    std::map<std::string, std::string> query;
    std::map<std::string, std::string> headers; ///< Names in lower case.
    std::string body;
    bool binary = false;
};

/// Runs on a thread of its own from construction to destruction. Each call waits until that thread has done
/// it; none of them can be reached over the network.
class Service {
public:
    /// Throws `std::runtime_error` when the port or the database can't be had.
    explicit Service(const Options& options = {});
    /// Closes every socket and joins the thread.
    ~Service();

    std::string Url() const;
    int Port() const;

    /// Moves the clock of countdowns, matches, lots and empty rooms.
    void Advance(double seconds);
    /// Moves the date that every answer carries, by which clients count days.
    void AdvanceCalendar(double seconds);
    /// Holds for a path without its query until it is taken back with `std::nullopt`.
    void Disturb(const std::string& path, std::optional<Disturbance> how);
    /// Requests to this path are still handled at once, but their responses and handshakes wait for
    /// `Release`. Unlike a delay, this lasts long enough on any machine.
    void Hold(const std::string& path);
    void Release(const std::string& path);
    /// Holds back everything that rooms send, keeping its order.
    void DelayRoomMessages(int milliseconds);
    /// Sends any message. False when the account has no such socket.
    bool Push(std::string_view username, Channel socket, std::string_view message, bool binary = false);
    /// Cuts the socket without a handshake, as a lost connection. False when the account has none.
    bool Drop(std::string_view username, Channel socket);
    /// `mailJson` has the keys of a mail in the bootstrap reply. False for an unknown account.
    bool SendMail(std::string_view username, std::string_view mailJson);
    /// Everything so far, in order; empty unless `Options::keepReceived` is set.
    std::vector<ReceivedItem> Received() const;

private:
    class Core;
    std::unique_ptr<Core> _core;
};

} // namespace local_service
