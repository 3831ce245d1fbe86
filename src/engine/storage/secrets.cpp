/*
 * Keeps named strings in one file, encrypted with AES-256-GCM under a random key from a second
 * file in the same folder. Nothing stays in memory between calls: each one loads and decrypts the
 * whole store, and a change encrypts and writes all of it again. An unreadable store is treated
 * differently by each operation: setting moves it aside and starts anew, getting throws, and
 * erasing fails and leaves it alone.
 */
#include "engine/log.h"
#include "engine/store.h"

#include <openssl/evp.h>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <map>
#include <stdexcept>

namespace eng::secrets {
namespace {

// The file: kMagic, 12 random bytes, the encrypted entries, a 16-byte authentication tag.
constexpr std::string_view kMagic = "LXS1";
// 12 bytes is the default nonce size of GCM in OpenSSL, so the size isn't set anywhere; 16 bytes
// is the full tag.
constexpr std::size_t kNonceSize = 12, kTagSize = 16;
using Key = std::array<std::uint8_t, 32>;
using Entries = std::map<std::string, std::string, std::less<>>;

std::string storeFile() { return files::path(files::dataFolder(), "secrets.bin"); }
std::string keyFile() { return files::path(files::dataFolder(), "secrets.key"); }

// A key file of the wrong length counts as no key.
std::optional<Key> readKey() {
    const auto bytes = files::read(keyFile());
    Key key{};
    if (!bytes || bytes->size() != key.size()) return std::nullopt;
    std::copy(bytes->begin(), bytes->end(), key.begin());
    return key;
}

/// Only its owner may ever read it, so it is created with restricted permissions and renamed once complete.
std::optional<Key> makeKey() {
    Key key{};
    secureRandom(key);
    // In the same folder, so that the rename replaces the key in one step. A file left by an
    // interrupted run is removed first, because O_EXCL would fail on it.
    const std::string beside = keyFile() + ".tmp";
    ::unlink(beside.c_str());
    const int handle = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (handle < 0) return std::nullopt;
    // A short write counts as a failure. The data is synced before the rename, so that a crash
    // can't leave an incomplete key under the final name.
    bool ok =
        ::write(handle, key.data(), key.size()) == static_cast<ssize_t>(key.size()) && ::fsync(handle) == 0;
    // The close comes first in the expression, so the handle is closed even after a failed write.
    ok = ::close(handle) == 0 && ok;
    if (ok && ::rename(beside.c_str(), keyFile().c_str()) == 0) return key;
    ::unlink(beside.c_str());
    return std::nullopt;
}

/// Encrypts or decrypts in place.
struct Cipher {
    EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
    // Frees the context on every way out, including the exception in encrypted().
    ~Cipher() { EVP_CIPHER_CTX_free(context); }
};

// Builds the whole file in one buffer: 100 plain bytes give 4 + 12 + 100 + 16 = 132. Throws if
// OpenSSL reports an error.
Bytes encrypted(const Key& key, ByteView plain) {
    Bytes out(kMagic.begin(), kMagic.end());
    out.resize(kMagic.size() + kNonceSize + plain.size() + kTagSize);
    std::uint8_t* const nonce = out.data() + kMagic.size();
    std::uint8_t* const body = nonce + kNonceSize;
    // GCM breaks down if a nonce repeats under the same key, so each save draws a new one.
    secureRandom({nonce, kNonceSize});
    const Cipher cipher;
    int size = 0;
    if (EVP_EncryptInit_ex(cipher.context, EVP_aes_256_gcm(), nullptr, key.data(), nonce) != 1 ||
        EVP_EncryptUpdate(cipher.context, body, &size, plain.data(), static_cast<int>(plain.size())) != 1 ||
        EVP_EncryptFinal_ex(cipher.context, body + size, &size) != 1 ||
        EVP_CIPHER_CTX_ctrl(cipher.context, EVP_CTRL_GCM_GET_TAG, kTagSize, body + plain.size()) != 1)
        throw std::runtime_error("encryption failed");
    return out;
}

std::optional<Bytes> decrypted(const Key& key, ByteView file) {
    // An empty store is exactly 32 bytes long. Anything shorter is refused here, which also keeps
    // the subtraction below from wrapping.
    if (file.size() < kMagic.size() + kNonceSize + kTagSize || textOf(file.first(kMagic.size())) != kMagic)
        return std::nullopt;
    const ByteView nonce = file.subspan(kMagic.size(), kNonceSize);
    const ByteView body =
        file.subspan(kMagic.size() + kNonceSize, file.size() - kMagic.size() - kNonceSize - kTagSize);
    Bytes tag(file.end() - kTagSize, file.end());
    // The spare byte gives OpenSSL a real buffer even when the store is empty; it is cut off at
    // the end.
    Bytes plain(body.size() + 1);
    const Cipher cipher;
    int size = 0, rest = 0;
    // The tag has to be set before the final call, which compares it. A wrong key or a changed
    // byte fails there, and the decrypted bytes are discarded.
    if (EVP_DecryptInit_ex(cipher.context, EVP_aes_256_gcm(), nullptr, key.data(), nonce.data()) != 1 ||
        EVP_DecryptUpdate(cipher.context, plain.data(), &size, body.data(), static_cast<int>(body.size())) !=
            1 ||
        EVP_CIPHER_CTX_ctrl(cipher.context, EVP_CTRL_GCM_SET_TAG, kTagSize, tag.data()) != 1 ||
        EVP_DecryptFinal_ex(cipher.context, plain.data() + size, &rest) != 1)
        return std::nullopt;
    plain.resize(body.size());
    return plain;
}

/// Empty if the file exists but can't be read.
std::optional<Entries> load() {
    // No file is a normal first start and gives an empty store; null is kept for a file that can't
    // be decrypted.
    if (!files::exists(storeFile())) return Entries();
    const auto file = files::read(storeFile());
    const auto key = readKey();
    const auto plain = file && key ? decrypted(*key, *file) : std::nullopt;
    if (!plain) return std::nullopt;
    Entries entries;
    for (ByteReader reader(*plain); reader.remaining() > 0 && !reader.failed();) {
        // An entry is a length and a name, then a length and a value: "a" with "xy" takes 4 + 1 +
        // 4 + 2 = 11 bytes.
        std::string name = reader.text(reader.u32());
        entries[std::move(name)] = reader.text(reader.u32());
    }
    return entries;
}

bool save(const Entries& entries) {
    auto key = readKey();
    // A new key can't decrypt an older store, so set() moves an unreadable one aside before it
    // comes here.
    if (!key) key = makeKey();
    if (!key) {
        logError("[Secrets] {} can't be written; nothing was stored", keyFile());
        return false;
    }
    ByteWriter plain;
    for (const auto& [name, value] : entries) {
        plain.add(static_cast<std::uint32_t>(name.size())).add(std::string_view(name));
        plain.add(static_cast<std::uint32_t>(value.size())).add(std::string_view(value));
    }
    return files::write(storeFile(), encrypted(*key, plain.bytes()));
}

} // namespace

bool set(std::string_view name, std::string_view value) {
    try {
        auto entries = load();
        if (!entries) {
            // Without its key the old store is lost permanently; the player must still be able to log in.
            const std::string backup = storeFile() + ".unreadable";
            // If the old store can't be moved, stopping here keeps save() from overwriting it.
            if (!files::moveOver(storeFile(), backup)) return false;
            logError("[Secrets] the store can't be read and was renamed to {}; starting with an empty one",
                     backup);
            entries.emplace();
        }
        entries->insert_or_assign(std::string(name), std::string(value));
        return save(*entries);
    } catch (const std::exception& error) {
        logError("[Secrets] nothing was stored: {}", error.what());
        return false;
    }
}

std::optional<std::string> get(std::string_view name) {
    const auto entries = load();
    // Thrown so that callers can tell an unreadable store from a name that isn't there.
    if (!entries) throw std::runtime_error("the store of secrets can't be read");
    const auto found = entries->find(name);
    return found == entries->end() ? std::nullopt : std::optional(found->second);
}

bool erase(std::string_view name) {
    try {
        auto entries = load();
        if (!entries) return false;
        const auto found = entries->find(name);
        // An absent name counts as erased, and the file isn't rewritten.
        if (found == entries->end()) return true;
        entries->erase(found);
        return save(*entries);
    } catch (const std::exception& error) {
        logError("[Secrets] nothing was erased: {}", error.what());
        return false;
    }
}

} // namespace eng::secrets
