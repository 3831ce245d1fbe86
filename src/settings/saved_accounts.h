#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Accounts that signed in on this device, newest first, at most ten. The list is stored in the preferences,
/// the passwords in the secure store and nowhere else. No operation reports an error.
namespace lumivex {

struct SavedLoginAccountEntry {
    std::string username;
    std::string password; ///< empty when the secure store doesn't have it
    std::int64_t savedAtUnix = 0;
};

std::vector<SavedLoginAccountEntry> LoadSavedAccounts();
/// Call after a successful sign-in.
void SaveOrUpdateLoggedAccount(std::string_view username, std::string_view password);
void RemoveSavedAccount(std::string_view username);
void ClearAllSavedAccounts();

} // namespace lumivex
