/*
 * Assembles Lua 5.1 bytecode without a compiler. Call and Method append the instructions for one
 * statement, using Load to fill argument registers and Constant to share constants; Nested
 * attaches inner functions. Chunk writes the file header and then the main function through Write,
 * which recurses into the nested ones.
 */
#include "tools/sample_content/formats/lua_script_file.h"

#include <algorithm>
#include <cmath>

namespace sample {

namespace {

constexpr int kLoadK = 1, kLoadBool = 2, kGetGlobal = 5, kSelf = 11, kUnaryMinus = 18, kCall = 28,
              kReturn = 30;
// In an operand that may be a register or a constant, adding 256 selects the constant. The operand
// has nine bits, so only the first 256 constants can be reached this way.
constexpr int kConstantOperand = 256;

void WriteText(eng::ByteWriter& out, std::string_view text) {
    // The length counts the terminating zero: "map" is written with length 4.
    out.add(static_cast<std::uint32_t>(text.size() + 1)).add(text).zeros(1);
}

} // namespace

// Returns the index of an equal constant or appends a new one. A number and a text never compare
// equal, so 1 and "1" stay separate.
int LuaScript::Constant(const std::variant<double, std::string>& value) {
    const auto known = std::find(_constants.begin(), _constants.end(), value);
    const auto index = static_cast<int>(known - _constants.begin());
    if (known == _constants.end()) _constants.push_back(value);
    return index;
}

// Packs the operation into bits 0 to 5, a into 6 to 13, c into 14 to 22 and b into 23 to 31. The
// operands aren't masked, so a value too large would spill into its neighbour.
LuaScript& LuaScript::Code(int operation, int a, int b, int c) {
    _code.push_back(static_cast<std::uint32_t>(operation) | static_cast<std::uint32_t>(a) << 6 |
                    static_cast<std::uint32_t>(c) << 14 | static_cast<std::uint32_t>(b) << 23);
    return *this;
}

void LuaScript::LongCode(int operation, int a, int constant) {
    _code.push_back(static_cast<std::uint32_t>(operation) | static_cast<std::uint32_t>(a) << 6 |
                    static_cast<std::uint32_t>(constant + 1) << 14);
}

void LuaScript::Load(int reg, const Argument& argument) {
    if (const double* number = std::get_if<double>(&argument)) {
        LongCode(kLoadK, reg, Constant(std::abs(*number)));
        // Negative numbers load their absolute value and negate it in place, so 2 and -2 share a
        // constant.
        if (*number < 0) Code(kUnaryMinus, reg, reg, 0);
    } else if (const bool* flag = std::get_if<bool>(&argument)) {
        Code(kLoadBool, reg, *flag ? 1 : 0, 0);
    } else if (const std::string_view* text = std::get_if<std::string_view>(&argument)) {
        LongCode(kLoadK, reg, Constant(std::string(*text)));
    } else {
        const glm::vec3& point = std::get<glm::vec3>(argument);
        LongCode(kGetGlobal, reg, Constant(std::string("Vector3")));
        // A point is built at run time by calling Vector3, with the function in `reg` and the
        // coordinates in the three registers above. The call takes 4 - 1 arguments and leaves 2 -
        // 1 result in `reg`. Arguments load in rising order, so the borrowed registers hold
        // nothing needed yet.
        for (int axis = 0; axis < 3; ++axis) Load(reg + 1 + axis, double{point[axis]});
        Code(kCall, reg, 4, 2);
    }
}

LuaScript& LuaScript::Call(std::string_view function, const std::vector<Argument>& arguments) {
    LongCode(kGetGlobal, 0, Constant(std::string(function)));
    for (std::size_t i = 0; i < arguments.size(); ++i) Load(static_cast<int>(i) + 1, arguments[i]);
    // The operands are the argument count plus 1, and 1 for no results. Every statement starts
    // again at register 0.
    return Code(kCall, 0, static_cast<int>(arguments.size()) + 1, 1);
}

LuaScript& LuaScript::Method(std::string_view function, const std::vector<Argument>& arguments) {
    LongCode(kGetGlobal, 0, Constant(std::string("map")));
    // Puts the method into register 0 and the object into register 1, so arguments start at 2 and
    // the call counts one more.
    Code(kSelf, 0, 0, kConstantOperand + Constant(std::string(function)));
    for (std::size_t i = 0; i < arguments.size(); ++i) Load(static_cast<int>(i) + 2, arguments[i]);
    return Code(kCall, 0, static_cast<int>(arguments.size()) + 2, 1);
}

LuaScript& LuaScript::Nested(const LuaScript& inner) {
    _nested.push_back(inner);
    return *this;
}

eng::Bytes LuaScript::Chunk() const {
    eng::ByteWriter out;
    // Version 5.1, little-endian, ints, sizes and instructions of 4 bytes, numbers of 8.
    for (const int byte : {0x1B, int{'L'}, int{'u'}, int{'a'}, 0x51, 0, 1, 4, 4, 4, 8, 0})
        out.add(static_cast<std::uint8_t>(byte));
    Write(out);
    return out.take();
}

void LuaScript::Write(eng::ByteWriter& out) const {
    WriteText(out, "@script");
    // The stack size is fixed at 16 registers. Statements must fit, including the three extra
    // registers of a point argument.
    out.zeros(11).add(std::uint8_t{16}); // lines, upvalues, parameters; stack size
    out.add(static_cast<std::uint32_t>(_code.size() + 1));
    for (const std::uint32_t instruction : _code) out.add(instruction);
    // A return without values ends each function, hence the extra instruction in the count above.
    out.add(static_cast<std::uint32_t>(kReturn | 1 << 23));
    out.add(static_cast<std::uint32_t>(_constants.size()));
    for (const auto& constant : _constants) {
        if (const double* number = std::get_if<double>(&constant)) {
            out.add(std::uint8_t{3}).add(*number);
        } else {
            out.add(std::uint8_t{4});
            WriteText(out, std::get<std::string>(constant));
        }
    }
    out.add(static_cast<std::uint32_t>(_nested.size()));
    // Functions are written in the order they were added, which sets the index that bytecode uses
    // for them.
    for (const LuaScript& inner : _nested) inner.Write(out);
    out.zeros(12); // no lines, locals and upvalue names
}

} // namespace sample
