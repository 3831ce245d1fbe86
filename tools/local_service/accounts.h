#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace local_service {

class Database;

struct Account {
    int id = 0;
    std::string name;
};

/// A password as it is stored: PBKDF2-HMAC-SHA256. Both functions are slow on purpose and may run on any
/// thread.
struct PasswordHash {
    static PasswordHash Of(std::string_view password, int rounds);
    bool Matches(std::string_view password) const;

    std::string salt;
    int rounds = 1;
    std::string hash;
};

class Accounts {
public:
    explicit Accounts(Database& database) : _database(database) {}

    /// Throws a `Refusal` that names the broken rule.
    static void CheckRules(std::string_view name, std::string_view password);
    /// Throws a `Refusal` when the name is taken.
    Account Create(const std::string& name, const PasswordHash& password);
    /// Ends the account's earlier token. Only a digest of the new one is stored.
    std::string IssueToken(const Account& account);

    /// Ignores case.
    std::optional<Account> ByName(std::string_view name) const;
    std::optional<Account> ByToken(std::string_view token) const;
    PasswordHash PasswordOf(const Account& account) const;

private:
    std::optional<Account> Find(const char* sql, const std::string& key) const;

    Database& _database;
};

/// Takes the same time wherever the two differ.
bool EqualSecrets(std::string_view a, std::string_view b);

} // namespace local_service
