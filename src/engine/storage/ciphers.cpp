/*
 * Wraps OpenSSL for SHA-256 digests, random bytes and the encryption of a single DES block. A
 * `Sha256` owns one digest context from construction to destruction: data goes in through `add` in
 * as many pieces as needed, and `finish` takes the result. Failures of the random source and of
 * the block cipher are thrown as exceptions.
 */
#include "engine/store.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <stdexcept>

namespace eng {
namespace {
EVP_MD_CTX* of(void* context) { return static_cast<EVP_MD_CTX*>(context); }
} // namespace

Sha256::Sha256() : _context(EVP_MD_CTX_new()) { EVP_DigestInit_ex(of(_context), EVP_sha256(), nullptr); }
Sha256::~Sha256() { EVP_MD_CTX_free(of(_context)); }
void Sha256::add(ByteView bytes) { EVP_DigestUpdate(of(_context), bytes.data(), bytes.size()); }

std::array<std::uint8_t, 32> Sha256::finish() {
    std::array<std::uint8_t, 32> digest{};
    EVP_DigestFinal_ex(of(_context), digest.data(), nullptr);
    // Finalizing ends the context's use, so it is started afresh here and the same object can hash
    // another message.
    EVP_DigestInit_ex(of(_context), EVP_sha256(), nullptr);
    return digest;
}

std::string sha256(ByteView bytes) {
    Sha256 digest;
    digest.add(bytes);
    return hex(digest.finish());
}

void secureRandom(std::span<std::uint8_t> into) {
    if (RAND_bytes(into.data(), static_cast<int>(into.size())) != 1)
        throw std::runtime_error("the system gives no random bytes");
}

std::array<std::uint8_t, 8> desEncryptBlock(const std::array<std::uint8_t, 8>& key,
                                            const std::array<std::uint8_t, 8>& block) {
    // The triple cipher with one repeated key equals the single cipher, which the library no longer provides
    // by default.
    static EVP_CIPHER* const cipher = EVP_CIPHER_fetch(nullptr, "DES-EDE3-ECB", nullptr);
    std::array<std::uint8_t, 24> keys{};
    // With three equal keys the middle, decrypting step undoes the first, leaving one encryption.
    for (std::size_t i = 0; i < keys.size(); ++i) keys[i] = key[i % 8];
    std::array<std::uint8_t, 8> out{};
    EVP_CIPHER_CTX* const context = EVP_CIPHER_CTX_new();
    int size = 0;
    // Without padding, eight bytes in give eight bytes out at once, so no finalizing call is
    // needed. The context is freed before the throw, so failure doesn't leak it.
    const bool ok = cipher && EVP_EncryptInit_ex2(context, cipher, keys.data(), nullptr, nullptr) == 1 &&
                    EVP_CIPHER_CTX_set_padding(context, 0) == 1 &&
                    EVP_EncryptUpdate(context, out.data(), &size, block.data(), 8) == 1 && size == 8;
    EVP_CIPHER_CTX_free(context);
    if (!ok) throw std::runtime_error("the block cipher is missing");
    return out;
}

} // namespace eng
