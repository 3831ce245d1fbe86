#pragma once

#include <array>
#include <cstdint>
#include <span>

/// The ciphers that the two TCP servers speak. They give no real secrecy: use them for nothing else.
namespace lumivex {

/// The channel socket's stream cipher. Its state is a CRC-32 register that is fed with every byte.
struct XorCodec {
    static std::uint32_t SeedState(std::uint8_t seed);
    static void EncodeInPlace(std::span<std::uint8_t> bytes, std::uint32_t& state);
    static void DecodeInPlace(std::span<std::uint8_t> bytes, std::uint32_t& state);
};

/// The game socket's cipher: DES in 64-bit cipher feedback mode. One object serves one direction.
class DesCfb64 {
public:
    using Block = std::array<std::uint8_t, 8>;

    explicit DesCfb64(const Block& key) : _key(key) {}
    /// Keeps the feedback register.
    void SetKey(const Block& key) { _key = key; }
    void ResetIv() { _iv = {}; }
    /// A last partial block does not advance the register.
    void EncryptInPlace(std::span<std::uint8_t> bytes) { Process(bytes, true); }
    void DecryptInPlace(std::span<std::uint8_t> bytes) { Process(bytes, false); }

private:
    void Process(std::span<std::uint8_t> bytes, bool encrypt);

    Block _key;
    Block _iv{};
};

/// Diffie-Hellman on 64-bit numbers.
struct Dh64Helper {
    static constexpr std::uint64_t GeneratorG = 5;
    /// The largest 64-bit prime.
    static constexpr std::uint64_t ModulusP = 0xFFFFFFFFFFFFFFC5;

    /// None of its bytes is 0.
    static std::uint64_t GeneratePrivateExponent();
    /// A modulus of 0 stands for 2 to the 64th.
    static std::uint64_t ModPow(std::uint64_t base, std::uint64_t exponent, std::uint64_t modulus);
    static std::uint64_t ComputePublic(std::uint64_t priv) { return ModPow(GeneratorG, priv, ModulusP); }
    static std::uint64_t ComputeShared(std::uint64_t otherPublic, std::uint64_t priv) {
        return ModPow(otherPublic < ModulusP ? otherPublic : otherPublic - ModulusP, priv, ModulusP);
    }
};

} // namespace lumivex
