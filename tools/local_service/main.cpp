/*
 * Reads the command line into options, runs the service and waits for a signal to end. The service
 * lives inside the try block, so it is destroyed as soon as the wait returns, before the process
 * exits. The exit code is 2 for bad arguments, 1 for a failure and 0 after a signal.
 */
#include "engine/store.h"
#include "engine/text.h"
#include "tools/local_service/service.h"

#include <csignal>
#include <cstdio>
#include <optional>

namespace {

constexpr const char* kHelp =
    "The stand-in for the cloud service. Options:\n"
    "  --port N          8090; 0 takes a free one\n"
    "  --address IP      127.0.0.1; the game speaks plain text to loopback only\n"
    "  --data DIR        where accounts and profiles are kept\n"
    "  --content DIR     base/, patches/, bundles/, configs/, packs/ and release.json\n";

std::optional<local_service::Options> ReadOptions(const std::vector<std::string>& arguments) {
    local_service::Options options{.port = 8090, .hashRounds = 600'000};
    std::string dataFolder;
    // Options come in pairs of name and value, so an odd count means that one is incomplete. This
    // also keeps the access to i + 1 in range.
    if (arguments.size() % 2 != 0) return std::nullopt;
    for (std::size_t i = 0; i < arguments.size(); i += 2) {
        const std::string &name = arguments[i], &value = arguments[i + 1];
        // Text that is no number becomes -1, which the range check after the loop refuses along
        // with 65536 and above.
        if (name == "--port")
            options.port = eng::parseInt(value).value_or(-1);
        else if (name == "--address")
            options.address = value;
        else if (name == "--data")
            dataFolder = value;
        else if (name == "--content")
            options.contentFolder = value;
        else
            return std::nullopt;
    }
    if (options.port < 0 || options.port > 65535) return std::nullopt;
    // The suffix gives the service a folder of its own beside the game's.
    if (dataFolder.empty()) dataFolder = eng::files::dataFolder() + "-service";
    eng::files::createFolders(dataFolder);
    options.databaseFile = eng::files::path(dataFolder, "service.sqlite");
    return options;
}

} // namespace

int main(int count, char** arguments) {
    const std::optional<local_service::Options> options = ReadOptions({arguments + 1, arguments + count});
    if (!options) {
        std::fputs(kHelp, stderr);
        return 2;
    }

    // Blocked before the threads start, so that only the wait below receives them.
    sigset_t endSignals;
    sigemptyset(&endSignals);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaddset(&endSignals, signal);
    pthread_sigmask(SIG_BLOCK, &endSignals, nullptr);
    try {
        const local_service::Service service(*options);
        std::printf("[Service] Listening on %s\n", service.Url().c_str());
        // Output to a pipe is buffered in full, so without this a waiting parent process would not
        // see the address yet.
        std::fflush(stdout);
        int signal = 0;
        sigwait(&endSignals, &signal);
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "[Service] Can't start on port %d: %s\n", options->port, failure.what());
        return 1;
    }
    return 0;
}
