/*
 * Remembers login accounts on the device, newest first. The list of names and times is JSON in the
 * preferences, while passwords go to `eng::secrets` under a digest of the name. Loading joins the
 * two again and moves any password still found in the list to the secret store. Saving and
 * removing both load the full list, change it through `Drop`, and write it back without passwords.
 */
#include "settings/saved_accounts.h"

#include "engine/clock.h"
#include "engine/log.h"
#include "engine/record.h"
#include "engine/store.h"
#include "engine/text.h"

#include <algorithm>
#include <exception>

namespace lumivex {

// The password stays part of the record so that lists which still contain one can be read.
// `PersistSavedAccountList` blanks it before writing.
ENG_RECORD(SavedLoginAccountEntry, username, password, savedAtUnix)

struct SavedLoginAccountBook {
    std::vector<SavedLoginAccountEntry> accounts;
};
ENG_RECORD(SavedLoginAccountBook, accounts)

namespace {

constexpr const char* kBookKey = "LX_SAVED_ACCOUNTS_V532";
constexpr const char* kLastOnlineUserKey = "LX_LastOnlineUser";
constexpr std::size_t kMaxAccounts = 10;

/// Names may contain any characters, so the store sees only their digest.
std::string SecretName(std::string_view username) {
    // Lowercasing gives "Player" and "player" the same secret, in line with the caseless
    // comparison in `Drop`. Changing the prefix or digest would lose track of passwords already
    // stored.
    return "account." + eng::sha256(eng::bytesOf(eng::lower(username)));
}

/// Stores a password, or erases it if there is none. A password that the store rejects isn't kept anywhere.
void KeepPassword(const SavedLoginAccountEntry& entry) {
    const std::string name = SecretName(entry.username);
    // Erasing after a failed `set` also removes an older password, which would no longer be the
    // right one.
    if (entry.password.empty() || !eng::secrets::set(name, entry.password)) eng::secrets::erase(name);
}

std::string ReadPassword(std::string_view username) {
    try {
        return eng::secrets::get(SecretName(username)).value_or("");
    } catch (const std::exception& error) {
        eng::logWarning("[Settings] A saved password can't be read: {}", error.what());
        return {};
    }
}

// Takes the book by value, so the caller's copy keeps its passwords; `LoadSavedAccounts` still
// returns them afterwards.
void PersistSavedAccountList(SavedLoginAccountBook book) {
    for (SavedLoginAccountEntry& entry : book.accounts) entry.password.clear();
    eng::preferences().setText(kBookKey, eng::toJson(book));
    eng::preferences().flush();
}

SavedLoginAccountBook StoredBook() {
    SavedLoginAccountBook book;
    try {
        // If parsing throws, the book stays empty, and the next save replaces the unreadable list.
        book = eng::fromJson<SavedLoginAccountBook>(eng::preferences().getText(kBookKey)).value_or(book);
    } catch (const eng::JsonError& error) {
        eng::logWarning("[Settings] The list of saved accounts can't be read: {}", error.what());
    }
    for (SavedLoginAccountEntry& entry : book.accounts) entry.username = eng::trim(entry.username);
    std::erase_if(book.accounts, [](const auto& entry) { return entry.username.empty(); });
    return book;
}

/// Removes an account from the list, its password included.
void Drop(SavedLoginAccountBook& book, std::string_view username) {
    // `username` must not refer to an entry of this book, because entries move during the erasure.
    // That is why the trimming loop in `SaveOrUpdateLoggedAccount` passes a copy.
    std::erase_if(book.accounts, [&](const SavedLoginAccountEntry& entry) {
        const bool same = eng::equalCaseless(entry.username, username);
        if (same) eng::secrets::erase(SecretName(entry.username));
        return same;
    });
}

} // namespace

std::vector<SavedLoginAccountEntry> LoadSavedAccounts() {
    SavedLoginAccountBook book = StoredBook();
    bool hadPlaintext = false;
    for (SavedLoginAccountEntry& entry : book.accounts) {
        if (entry.password.empty()) {
            entry.password = ReadPassword(entry.username);
        } else {
            // Earlier versions of the game kept passwords in the list.
            KeepPassword(entry);
            hadPlaintext = true;
        }
    }
    // Runs after the loop, so passwords leave the list only once they have been handed to the
    // secret store.
    if (hadPlaintext) PersistSavedAccountList(book);
    return std::move(book.accounts);
}

void SaveOrUpdateLoggedAccount(std::string_view username, std::string_view password) {
    const std::string name = eng::trim(username);
    if (name.empty()) return;
    SavedLoginAccountBook book{LoadSavedAccounts()};
    // Removes an earlier entry under this name, so a repeated login moves to the front instead of
    // appearing twice.
    Drop(book, name);
    book.accounts.insert(book.accounts.begin(), {name, std::string(password), eng::unixMillis() / 1000});
    // Must follow `Drop`, which erases the secret under the same name.
    KeepPassword(book.accounts.front());
    while (book.accounts.size() > kMaxAccounts) Drop(book, std::string(book.accounts.back().username));
    PersistSavedAccountList(std::move(book));
}

void RemoveSavedAccount(std::string_view username) {
    const std::string name = eng::trim(username);
    if (name.empty()) return;
    SavedLoginAccountBook book{LoadSavedAccounts()};
    Drop(book, name);
    PersistSavedAccountList(std::move(book));
}

void ClearAllSavedAccounts() {
    // The names are known only from the list, so the secrets go first. `StoredBook` is enough
    // here, as no password has to be read.
    for (const SavedLoginAccountEntry& entry : StoredBook().accounts)
        eng::secrets::erase(SecretName(entry.username));
    eng::preferences().erase(kBookKey);
    eng::preferences().erase(kLastOnlineUserKey);
    eng::preferences().flush();
}

} // namespace lumivex
