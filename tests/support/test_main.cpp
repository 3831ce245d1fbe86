#include "engine/log.h"
#include "engine/store.h"
#include "tests/support/address_sanitizer.h"
#include "tests/support/expected_failures.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>
#include <optional>

#ifdef LUMIVEX_ADDRESS_SANITIZER
/// What the graphics driver keeps in its own variables would count as lost once they are unloaded.
extern "C" int dlclose(void*) { return 0; }
/// D-Bus loses a buffer when SDL probes for a display that isn't there.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus-1.so\n"; }
#endif

namespace {

/// Tests that say nothing about folders must not open the player's own data, nor that of other tests which
/// run at the same time.
class OwnDataFolder : public testing::Environment {
public:
    void SetUp() override { eng::files::setFolders(_folder.emplace().path(), {}); }
    void TearDown() override { _folder.reset(); }

private:
    std::optional<TempFolder> _folder;
};

/// Fails a test during which the engine swallowed an error.
class SwallowedErrorWatch : public testing::EmptyTestEventListener {
public:
    void OnTestStart(const testing::TestInfo&) override { _log.emplace(); }

    void OnTestEnd(const testing::TestInfo&) override {
        constexpr std::size_t kMaxReported = 5;
        const std::vector<std::string> failures = UnexpectedEngineFailures(_log->text());
        _log.reset();
        ForgetExpectedEngineFailures();
        for (std::size_t i = 0; i < std::min(failures.size(), kMaxReported); ++i)
            ADD_FAILURE() << "Unexpected in the log: " << failures[i];
    }

private:
    std::optional<eng::LogCapture> _log;
};

} // namespace

int main(int argc, char** argv) {
    // Otherwise SDL turns SIGTERM into an event, which only the game's own loop obeys.
    setenv("SDL_NO_SIGNAL_HANDLERS", "1", 1);
    testing::InitGoogleTest(&argc, argv);
    // GoogleTest owns both from here on.
    testing::AddGlobalTestEnvironment(std::make_unique<OwnDataFolder>().release());
    testing::UnitTest::GetInstance()->listeners().Append(std::make_unique<SwallowedErrorWatch>().release());
    return RUN_ALL_TESTS();
}
