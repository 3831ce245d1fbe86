#include "engine/store.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

#include <optional>

namespace {

/// Checks that say nothing about folders must not open the player's own data, nor that of other checks which
/// run at the same time.
class OwnDataFolder : public testing::Environment {
public:
    void SetUp() override { eng::files::setFolders(_folder.emplace().path(), {}); }
    void TearDown() override { _folder.reset(); }

private:
    std::optional<TempFolder> _folder;
};
[[maybe_unused]] const testing::Environment* const kOwnDataFolder =
    testing::AddGlobalTestEnvironment(new OwnDataFolder);

} // namespace
