#pragma once

#include "engine/store.h"

#include <algorithm>
#include <optional>

/// Compiled Lua 5.1, as far as both readers of map scripts agree on it.
namespace lumivex::lua {

inline constexpr std::size_t kHeaderSize = 12;

enum Opcode : std::uint32_t {
    kMove = 0,
    kLoadK = 1,
    kLoadBool = 2,
    kLoadNil = 3,
    kGetUpvalue = 4,
    kGetGlobal = 5,
    kGetTable = 6,
    kSelf = 11,
    kAdd = 12,
    kUnaryMinus = 18,
    kNot = 19,
    kLength = 20,
    kCall = 28,
    kTailCall = 29,
};

enum ConstantType : std::uint8_t { kNil = 0, kBoolean = 1, kNumber = 3, kString = 4 };

struct Instruction {
    std::uint32_t bits;
    std::uint32_t Op() const { return bits & 0x3F; }
    std::uint32_t A() const { return bits >> 6 & 0xFF; }
    std::uint32_t B() const { return bits >> 23; }
    std::uint32_t C() const { return bits >> 14 & 0x1FF; }
    /// The place in the table of constants that a long operand names, none for 0. Our compiler counts them
    /// from 1; those in B and C begin at 256 and count from 0.
    std::optional<std::size_t> LongConstant() const {
        const std::uint32_t bx = bits >> 14;
        return bx == 0 ? std::nullopt : std::optional<std::size_t>(bx - 1);
    }
};

/// Where "\x1bLua" begins, not later than `last`: a cache header may stand before it.
inline std::optional<std::size_t> FindSignature(eng::ByteView bytes, std::size_t last) {
    constexpr std::uint8_t kSignature[] = {0x1B, 'L', 'u', 'a'};
    for (std::size_t at = 0; at <= last && at + sizeof kSignature <= bytes.size(); ++at) {
        if (std::equal(std::begin(kSignature), std::end(kSignature),
                       bytes.begin() + static_cast<std::ptrdiff_t>(at)))
            return at;
    }
    return std::nullopt;
}

} // namespace lumivex::lua
