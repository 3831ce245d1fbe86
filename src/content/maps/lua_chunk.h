#pragma once

#include "engine/store.h"

#include <algorithm>
#include <optional>

/// The parts of the Lua 5.1 bytecode format shared by both map script readers.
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
    /// The constant table index in a long operand, or nullopt for 0. Our compiler numbers these from 1;
    /// constants in B and C are offset by 256 and numbered from 0.
    std::optional<std::size_t> LongConstant() const {
        const std::uint32_t bx = bits >> 14;
        return bx == 0 ? std::nullopt : std::optional<std::size_t>(bx - 1);
    }
};

/// The offset of "\x1bLua", no later than `last`; a cache header may precede it.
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
