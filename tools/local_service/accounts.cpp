/*
 * Keeps accounts in one database table, with passwords as salted, slow hashes and login tokens as
 * SHA-256 digests. A caller runs the name and password rules, hashes the password, then creates
 * the account; creation does not run those rules itself. Lookups turn a name or token into the
 * stored key form first and share one query helper, so writing and reading must derive keys the
 * same way.
 */
#include "tools/local_service/accounts.h"

#include "engine/store.h"
#include "engine/text.h"
#include "tools/local_service/database.h"
#include "tools/local_service/messages.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include <algorithm>
#include <array>

namespace local_service {
namespace {

eng::Bytes RandomBytes(std::size_t count) {
    eng::Bytes bytes(count);
    eng::secureRandom(bytes);
    return bytes;
}

std::string Derive(std::string_view password, const std::string& saltBase64, int rounds) {
    const eng::Bytes salt = eng::fromBase64(saltBase64).value_or(eng::Bytes());
    std::array<std::uint8_t, 32> key{};
    if (!PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()), salt.data(),
                           static_cast<int>(salt.size()), rounds, EVP_sha256(), static_cast<int>(key.size()),
                           key.data()))
        throw std::runtime_error("a password could not be hashed");
    return eng::hex(key);
}

// Composing before lowering gives one key to names that differ only in case or in how their
// accents are encoded.
std::string NameKey(std::string_view name) { return eng::lower(eng::composed(name)); }

} // namespace

PasswordHash PasswordHash::Of(std::string_view password, int rounds) {
    const std::string salt = eng::base64(RandomBytes(16));
    return {salt, rounds, Derive(password, salt, rounds)};
}

// Uses the stored salt and round count, so hashes made with a different count still verify.
bool PasswordHash::Matches(std::string_view password) const {
    return EqualSecrets(Derive(password, salt, rounds), hash);
}

// Hashing both sides first yields digests of equal length, which CRYPTO_memcmp needs because it
// takes a single length for both buffers.
bool EqualSecrets(std::string_view a, std::string_view b) {
    const std::string first = eng::sha256(eng::bytesOf(a)), second = eng::sha256(eng::bytesOf(b));
    return CRYPTO_memcmp(first.data(), second.data(), first.size()) == 0;
}

void Accounts::CheckRules(std::string_view name, std::string_view password) {
    // Covers 0x00 to 0x1f and 0x7f to 0x9f; 0xa0 is the first character allowed again.
    const auto isControl = [](char32_t c) { return c < 0x20 || (c >= 0x7f && c < 0xa0); };
    if (const int length = eng::length16(name); length < 2 || length > 24)
        throw Refusal("Tên tài khoản phải có từ 2 đến 24 ký tự.");
    if (std::ranges::any_of(eng::toUtf32(name), isControl))
        throw Refusal("Tên tài khoản chứa ký tự không hợp lệ.");
    if (const int length = eng::length16(password); length < 4 || length > 128)
        throw Refusal("Mật khẩu phải có từ 4 đến 128 ký tự.");
}

Account Accounts::Create(const std::string& name, const PasswordHash& password) {
    if (ByName(name)) throw Refusal("Tên tài khoản này đã có người sử dụng.", kConflict);
    const auto rows = _database.Run(
        "INSERT INTO accounts (name, name_key, salt, rounds, hash) VALUES (?, ?, ?, ?, ?) RETURNING id",
        {name, NameKey(name), password.salt, password.rounds, password.hash});
    return {rows.at(0).Int(0), name};
}

// The caller receives the plain token, which cannot be read back later. The digest covers the hex
// text, not the raw bytes, and ByToken must hash the same form.
std::string Accounts::IssueToken(const Account& account) {
    std::string token = eng::hex(RandomBytes(32));
    _database.Run("UPDATE accounts SET token_hash = ? WHERE id = ?",
                  {eng::sha256(eng::bytesOf(token)), account.id});
    return token;
}

std::optional<Account> Accounts::ByName(std::string_view name) const {
    return Find("SELECT id, name FROM accounts WHERE name_key = ?", NameKey(name));
}

std::optional<Account> Accounts::ByToken(std::string_view token) const {
    return Find("SELECT id, name FROM accounts WHERE token_hash = ?", eng::sha256(eng::bytesOf(token)));
}

PasswordHash Accounts::PasswordOf(const Account& account) const {
    const Database::Row row =
        _database.Run("SELECT salt, rounds, hash FROM accounts WHERE id = ?", {account.id}).at(0);
    return {row.Text(0), row.Int(1), row.Text(2)};
}

// The query must take one text parameter and select id, then name; no match gives nullopt.
std::optional<Account> Accounts::Find(const char* sql, const std::string& key) const {
    const auto rows = _database.Run(sql, {key});
    if (rows.empty()) return std::nullopt;
    return Account{rows[0].Int(0), rows[0].Text(1)};
}

} // namespace local_service
