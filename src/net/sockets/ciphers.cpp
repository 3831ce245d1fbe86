#include "net/sockets/ciphers.h"

#include "engine/store.h"

#include <algorithm>
#include <cstddef>

namespace lumivex {
namespace {

constexpr std::array<std::uint32_t, 256> BuildTable() {
    constexpr std::uint32_t kReflectedPolynomial = 0xEDB88320;
    std::array<std::uint32_t, 256> table{};
    for (std::uint32_t i = 0; i < table.size(); ++i) {
        std::uint32_t value = i;
        for (int bit = 0; bit < 8; ++bit)
            value = (value >> 1) ^ ((value & 1) != 0 ? kReflectedPolynomial : 0);
        table[i] = value;
    }
    return table;
}
constexpr std::array<std::uint32_t, 256> Crc32Table = BuildTable();

std::uint64_t MultiplyMod(std::uint64_t a, std::uint64_t b, std::uint64_t modulus) {
    __extension__ using Wide = unsigned __int128;
    return modulus == 0 ? a * b : static_cast<std::uint64_t>(Wide{a} * b % modulus);
}

} // namespace

std::uint32_t XorCodec::SeedState(std::uint8_t seed) { return Crc32Table[seed]; }

void XorCodec::EncodeInPlace(std::span<std::uint8_t> bytes, std::uint32_t& state) {
    for (std::uint8_t& byte : bytes) {
        const std::uint8_t plain = byte;
        byte ^= static_cast<std::uint8_t>(state);
        state = Crc32Table[plain] ^ (state >> 8);
    }
}

void XorCodec::DecodeInPlace(std::span<std::uint8_t> bytes, std::uint32_t& state) {
    for (std::uint8_t& byte : bytes) {
        byte ^= static_cast<std::uint8_t>(state);
        state = Crc32Table[byte] ^ (state >> 8);
    }
}

void DesCfb64::Process(std::span<std::uint8_t> bytes, bool encrypt) {
    while (!bytes.empty()) {
        const Block keystream = eng::desEncryptBlock(_key, _iv);
        const std::size_t size = std::min(bytes.size(), keystream.size());
        for (std::size_t i = 0; i < size; ++i) {
            const std::uint8_t input = bytes[i];
            bytes[i] ^= keystream[i];
            if (size == keystream.size()) _iv[i] = encrypt ? bytes[i] : input;
        }
        bytes = bytes.subspan(size);
    }
}

std::uint64_t Dh64Helper::GeneratePrivateExponent() {
    std::array<std::uint8_t, 8> bytes{};
    eng::secureRandom(bytes);
    std::uint64_t exponent = 0;
    for (const std::uint8_t byte : bytes) exponent = exponent << 8 | (byte == 255 ? 1u : byte + 1u);
    return exponent;
}

std::uint64_t Dh64Helper::ModPow(std::uint64_t base, std::uint64_t exponent, std::uint64_t modulus) {
    std::uint64_t result = 1;
    for (; exponent != 0; exponent >>= 1) {
        if ((exponent & 1) != 0) result = MultiplyMod(result, base, modulus);
        base = MultiplyMod(base, base, modulus);
    }
    return result;
}

} // namespace lumivex
