/*
 * Starts this test program a second time as a child process that plays its own game, and steers it
 * over a socket pair. The parent sends a command as one line and runs frames until the answer line
 * comes; the child executes the command on its `GameDriver` and answers "ok" with a result or
 * "failed" with a reason. An environment variable tells the child what it is. Closing the socket
 * ends the child's loop, and its exit code reports unexpected engine failures.
 */
#include "tests/support/second_client.h"

#include "engine/log.h"
#include "engine/text.h"
#include "tests/support/expected_failures.h"
#include "tests/support/game_driver.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <thread>

namespace {

constexpr const char* kServiceVariable = "LUMIVEX_SECOND_CLIENT_SERVICE";
constexpr const char* kDataVariable = "LUMIVEX_SECOND_CLIENT_DATA";
constexpr int kChildSocket = 3;
constexpr double kAnswerSeconds = 90;

/// One line of percent-encoded fields.
void SendLine(int socket, std::vector<std::string> fields) {
    // Encoding keeps spaces and line breaks inside a field from splitting it: "Start game" travels
    // as "Start%20game".
    for (std::string& field : fields) field = eng::percentEncoded(field);
    const std::string line = eng::join(fields, " ") + "\n";
    // Without the flag, writing to an end that is gone would raise SIGPIPE and kill this process.
    send(socket, line.data(), line.size(), MSG_NOSIGNAL);
}

/// Runs frames until a line has come. None when the other end is gone or stays silent.
std::optional<std::vector<std::string>> ReceiveLine(int socket, double limitSeconds) {
    pollfd waiting{.fd = socket, .events = POLLIN, .revents = 0};
    // Polls with a zero timeout so that frames go on. A closed socket also counts as ready, and
    // `recv` then returns 0.
    if (!ScreenDriver::runUntil([&] { return poll(&waiting, 1, 0) > 0; }, limitSeconds)) return std::nullopt;
    std::string line;
    // Reads single bytes so that nothing of a following line is consumed. The line break is
    // appended too, then popped below.
    for (char letter = 0; letter != '\n'; line += letter) {
        if (recv(socket, &letter, 1, 0) != 1) return std::nullopt;
    }
    line.pop_back();
    std::vector<std::string> fields = eng::split(line, ' ');
    for (std::string& field : fields) field = eng::percentDecoded(field);
    return fields;
}

// A local static exists from its first use, so scripts can be offered during static
// initialization. The child has just those offered before its tests would start.
std::map<std::string, SecondClient::Script>& OfferedScripts() {
    static std::map<std::string, SecondClient::Script> scripts;
    return scripts;
}

// Queries return their result at once, actions fall through to the empty string. Missing arguments
// make `at` throw, which `Serve` reports as "failed".
std::string Execute(GameDriver& game, const std::vector<std::string>& command) {
    const std::string& verb = command.at(0);
    if (verb == "call") return OfferedScripts().at(command.at(1))({command.begin() + 2, command.end()});
    if (verb == "text") return GameDriver::text(command.at(1));
    if (verb == "toast") return GameDriver::toast();
    if (verb == "shown") return GameDriver::shown(command.at(1)) ? "1" : "0";
    if (verb == "showsText") return GameDriver::showsText(command.at(1)) ? "1" : "0";
    if (verb == "screen") return std::to_string(static_cast<int>(GameDriver::screen()));
    if (verb == "enterLobby")
        GameDriver::enterLobby(command.at(1), lumivex::Occupation{std::stoi(command.at(2))});
    else if (verb == "tap")
        GameDriver::tap(command.at(1));
    else if (verb == "tapText")
        GameDriver::tapText(command.at(1));
    else if (verb == "type")
        GameDriver::type(command.at(1), command.at(2));
    else if (verb == "picture")
        game.drawPicture(command.at(1));
    else
        throw std::invalid_argument("unknown command " + verb);
    return "";
}

/// The child's whole life. Returns its exit code.
int Serve(const std::string& serviceUrl) {
    constexpr double kIdleSeconds = 300;
    const eng::LogCapture log;
    const char* const dataFolder = std::getenv(kDataVariable);
    GameDriver game(serviceUrl, dataFolder ? dataFolder : "");
    while (const auto command = ReceiveLine(kChildSocket, kIdleSeconds)) {
        try {
            SendLine(kChildSocket, {"ok", Execute(game, *command)});
        } catch (const std::exception& failure) {
            SendLine(kChildSocket, {"failed", failure.what()});
        }
    }
    const std::vector<std::string> failures = UnexpectedEngineFailures(log.text());
    for (const std::string& failure : failures) std::fprintf(stderr, "second client: %s\n", failure.c_str());
    return failures.empty() ? EXIT_SUCCESS : EXIT_FAILURE;
}

/// Takes the child over before its first test would run.
class ChildEntry : public testing::Environment {
public:
    void SetUp() override {
        // `_Exit` ends the child here, so it runs no tests of its own. Without the variable
        // nothing happens.
        if (const char* serviceUrl = std::getenv(kServiceVariable)) std::_Exit(Serve(serviceUrl));
    }
};
// GoogleTest owns and deletes registered environments, hence the `release`.
[[maybe_unused]] const testing::Environment* const kChildEntry =
    testing::AddGlobalTestEnvironment(std::make_unique<ChildEntry>().release());

} // namespace

SecondClient::SecondClient(const std::string& serviceUrl, const std::string& dataFolder) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        throw std::runtime_error("no socket pair");
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // These actions run in order: the socket must be on its number before everything above that is
    // closed.
    posix_spawn_file_actions_adddup2(&files, ends[1], kChildSocket);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    // The service's sockets must close when the service closes them.
    posix_spawn_file_actions_addclosefrom_np(&files, kChildSocket + 1);

    std::string program = "/proc/self/exe", service = std::string(kServiceVariable) + "=" + serviceUrl;
    std::string data = std::string(kDataVariable) + "=" + dataFolder;
    std::vector<char*> environment{service.data(), data.data()};
    for (char** entry = environ; *entry; ++entry) {
        // Filters or report files meant for the parent's run must not reach the child.
        if (!std::string_view(*entry).starts_with("GTEST_")) environment.push_back(*entry);
    }
    environment.push_back(nullptr);
    char* const arguments[] = {program.data(), nullptr};
    const int error = posix_spawn(&_process, program.c_str(), &files, nullptr, arguments, environment.data());
    posix_spawn_file_actions_destroy(&files);
    // While the parent held this end, it would not notice the child's death as a closed
    // connection.
    close(ends[1]);
    _socket = ends[0];
    if (error == 0) return;
    // The destructor doesn't run when a constructor throws.
    close(_socket);
    throw std::runtime_error("the second client did not start");
}

SecondClient::~SecondClient() {
    close(_socket);
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::duration<double>(kAnswerSeconds);
    int status = 0;
    while (waitpid(_process, &status, WNOHANG) == 0) {
        if (std::chrono::steady_clock::now() > deadline) ::kill(_process, SIGKILL);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    // This is the raw wait status: a clean exit gives 0, exit code 1 gives 256, and death by
    // SIGKILL gives the signal's number. A child killed above for exceeding the deadline therefore
    // fails the test.
    EXPECT_EQ(status, _killed ? SIGKILL : 0) << "the second client ended badly";
}

void SecondClient::kill() {
    _killed = true;
    ::kill(_process, SIGKILL);
}

bool SecondClient::offer(const std::string& name, Script script) {
    return OfferedScripts().emplace(name, script).second;
}

std::string SecondClient::call(const std::string& name, std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), {"call", name});
    return Ask(arguments);
}

std::string SecondClient::callHere(const std::string& name, const std::vector<std::string>& arguments) {
    return OfferedScripts().at(name)(arguments);
}

std::string SecondClient::Ask(const std::vector<std::string>& command) {
    SendLine(_socket, command);
    const auto answer = ReceiveLine(_socket, kAnswerSeconds);
    if (answer && answer->at(0) == "ok") return answer->at(1);
    throw std::runtime_error("second client, \"" + eng::join(command, " ") +
                             "\": " + (answer ? answer->at(1) : "it did not answer"));
}
