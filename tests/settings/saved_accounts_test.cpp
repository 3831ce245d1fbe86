/*
 * Checks the list of remembered accounts, whose names lie in a preference as JSON while the
 * passwords are kept apart from it. Tests save, load and remove accounts through the public
 * functions and look into the raw preference where the stored form matters. Some write that
 * preference themselves, to play an older, altered or broken list.
 */
#include "settings/saved_accounts.h"

#include "engine/store.h"
#include "tests/support/game_folders.h"
#include "tests/support/preferences_in_memory.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace lumivex;

namespace {

class SavedAccounts : public testing::Test {
protected:
    // The raw text of the list, to prove what it doesn't contain.
    std::string Book() { return stored->getText("LX_SAVED_ACCOUNTS_V532"); }

    GameFolders folders;
    PreferencesInMemory stored;
};

// Names are compared without outer spaces and without regard to case, so "  Minh " and "MINH"
// share an entry. The later spelling and password win, and the entry moves to the front. The name
// with path parts must still get back its own password.
TEST_F(SavedAccounts, KeepOneEntryPerNameAndNoPasswordInThePreferences) {
    SaveOrUpdateLoggedAccount("  Minh ", "first-secret");
    SaveOrUpdateLoggedAccount("lan/../x", "other-secret");
    SaveOrUpdateLoggedAccount("MINH", "second-secret");
    const auto accounts = LoadSavedAccounts();
    ASSERT_EQ(accounts.size(), 2u);
    EXPECT_EQ(accounts[0].username, "MINH");
    EXPECT_EQ(accounts[0].password, "second-secret");
    EXPECT_GT(accounts[0].savedAtUnix, 0);
    EXPECT_EQ(accounts[1].password, "other-secret");
    // Each of the three passwords contains "secret", so one search covers them all.
    EXPECT_EQ(Book().find("secret"), std::string::npos);
}

TEST_F(SavedAccounts, TheEleventhEvictsTheOldestWithItsPassword) {
    for (int i = 0; i < 11; ++i) SaveOrUpdateLoggedAccount(fmt::format("player{}", i), "secret");
    auto accounts = LoadSavedAccounts();
    ASSERT_EQ(accounts.size(), 10u);
    // The newest comes first: `player10` leads, and `player1` is last once `player0` has gone.
    EXPECT_EQ(accounts.back().username, "player1");
    // Somebody who writes the name back into the list must not find the password again.
    stored->setText("LX_SAVED_ACCOUNTS_V532",
                    R"({"accounts":[{"username":"player0"},{"username":"player1"}]})");
    accounts = LoadSavedAccounts();
    EXPECT_EQ(accounts[0].password, "");
    EXPECT_EQ(accounts[1].password, "secret");
}

TEST_F(SavedAccounts, PasswordsOfOldListsMoveAtOnce) {
    stored->setText("LX_SAVED_ACCOUNTS_V532",
                    R"({"accounts":[{"username":" "},{"username":"Hoa","password":"old-secret"}]})");
    // The entry with a blank name is dropped, which makes Hoa the first. This one load returns the
    // password and also takes it out of the list, and the loads below must find it in its new
    // place.
    EXPECT_EQ(LoadSavedAccounts().at(0).password, "old-secret");
    EXPECT_EQ(Book().find("old-secret"), std::string::npos);
    ASSERT_EQ(LoadSavedAccounts().size(), 1u);
    EXPECT_EQ(LoadSavedAccounts()[0].password, "old-secret");
}

TEST_F(SavedAccounts, AreForgottenOneByOneOrAllTogether) {
    for (const char* name : {"a", "b", "c"}) SaveOrUpdateLoggedAccount(name, "secret");
    RemoveSavedAccount(" B ");
    EXPECT_EQ(LoadSavedAccounts().size(), 2u);
    stored->setText("LX_LastOnlineUser", "a");
    ClearAllSavedAccounts();
    EXPECT_TRUE(LoadSavedAccounts().empty());
    // Clearing also forgets who was online last, and removes the list's key instead of leaving an
    // empty list.
    EXPECT_FALSE(stored->has("LX_LastOnlineUser"));
    EXPECT_FALSE(stored->has("LX_SAVED_ACCOUNTS_V532"));
}

TEST_F(SavedAccounts, ABrokenListIsReplaced) {
    stored->setText("LX_SAVED_ACCOUNTS_V532", "not a list");
    EXPECT_TRUE(LoadSavedAccounts().empty());
    SaveOrUpdateLoggedAccount("Minh", "");
    EXPECT_EQ(LoadSavedAccounts().size(), 1u);
}

TEST_F(SavedAccounts, AnUnreadableSecretStoreCostsOnlyThePasswords) {
    SaveOrUpdateLoggedAccount("Minh", "secret");
    // Damages the files that hold the passwords. The next save must still go through and keep both
    // names, without putting a password into the list as a way out.
    for (const std::string& file : eng::files::list(eng::files::dataFolder(), "*secret*"))
        eng::files::write(file, eng::bytesOf("damaged beyond reading, and long enough for any header"));
    SaveOrUpdateLoggedAccount("Lan", "secret");
    EXPECT_EQ(LoadSavedAccounts().size(), 2u);
    EXPECT_EQ(Book().find("secret"), std::string::npos);
}

} // namespace
