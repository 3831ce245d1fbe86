/*
 * Recovers map facts from compiled Lua 5.1 scripts without running them. TryParseLua51MapScript
 * finds the bytecode signature and starts MapFactsReader behind the header. ParseLua51Proto reads
 * a function's code and constants, has Trace follow them, then recurses into the nested functions.
 * Trace keeps a rough picture of the registers, and Call uses it to match a function's name with
 * its arguments and write the facts to the record. Instructions are taken once in file order,
 * ignoring jumps. The input position is shared by all depths, so a function must be consumed
 * exactly for the next one to be read correctly.
 */
#include "content/maps/lua_chunk.h"
#include "content/maps/map_script.h"
#include "engine/text.h"

#include <cmath>
#include <limits>

namespace lumivex {

namespace {

using lua::Instruction;

constexpr int kDepthLimit = 200;
// Together with the depth limit, these bound recursion, loops and memory when damaged data yields
// absurd counts.
constexpr std::uint32_t kCodeLimit = 200'000, kConstantLimit = 100'000, kNestedLimit = 4'096,
                        kLineLimit = 200'000, kLocalLimit = 50'000, kUpvalueLimit = 10'000;
constexpr std::string_view kMethod = "SELF:";

/// The function name that a register holds, if known.
struct Name {
    // Points into the script's bytes, so it is valid only while the input is.
    std::string_view text;
    // Set when the object itself takes the first argument slot, which moves the real arguments up
    // by one.
    bool method = false;
};

/// What one register may hold, all at the same time.
struct Register {
    std::optional<double> number;
    Name name;
    std::optional<glm::vec3> point;
};

struct Constant {
    // Empty for types other than numbers, and for numbers that don't fit a float.
    std::optional<double> number;
    std::string_view text;
};

glm::vec3 Mirrored(const glm::vec3& p) { return {-p.x, p.y, p.z}; }

/// Traces all functions of a script and records the arguments of the well-known calls.
class MapFactsReader {
public:
    MapFactsReader(eng::ByteView bytes, std::size_t position, MapLevelRecord& record)
        : _in(bytes), _record(record) {
        _in.seek(position);
    }

    /// False when the data ends early or a count is implausible; nothing that follows can be trusted then.
    bool ParseLua51Proto(int depth = 0) {
        // The smallest start of a function is 20 bytes: 4 for the length of the source name, 12
        // for the fixed fields and 4 for the instruction count.
        if (depth > kDepthLimit || _in.remaining() < 20) return false;
        SkipText();
        // Two line numbers of 4 bytes, then four single bytes: upvalues, parameters, the vararg
        // flag and the stack size.
        _in.skip(12);
        std::vector<Instruction> code;
        std::vector<Constant> constants;
        if (!ReadCode(code) || !ReadConstants(constants)) return false;
        // Facts are recorded at once, so they survive if the data after this point turns out to be
        // broken.
        Trace(code, constants);

        const std::uint32_t nested = _in.u32();
        if (nested > kNestedLimit) return false;
        for (std::uint32_t i = 0; i < nested && _in.remaining() > 0; ++i) {
            if (!ParseLua51Proto(depth + 1)) return false;
        }
        return SkipDebugInfo();
    }

private:
    std::string_view Text() {
        const std::uint32_t size = _in.u32();
        // The stored length includes a closing zero byte, which the view leaves out: a size of 6
        // gives 5 characters. Size 0 means no string. A size beyond the data gives an empty text
        // without moving past it.
        if (size == 0 || size > _in.remaining()) return {};
        const eng::ByteView bytes = _in.bytes(size);
        return {reinterpret_cast<const char*>(bytes.data()), size - 1};
    }
    void SkipText() { Text(); }

    bool ReadCode(std::vector<Instruction>& code) {
        const std::uint32_t count = _in.u32();
        // An instruction takes 4 bytes, so a count that the remaining data can't hold is refused
        // before memory is reserved.
        if (_in.failed() || count > kCodeLimit || std::uint64_t{count} * 4 > _in.remaining()) return false;
        code.reserve(count);
        for (std::uint32_t i = 0; i < count; ++i) code.push_back({_in.u32()});
        return true;
    }

    bool ReadConstants(std::vector<Constant>& constants) {
        const std::uint32_t count = _in.u32();
        if (_in.failed() || count > kConstantLimit) return false;
        for (std::uint32_t i = 0; i < count && _in.remaining() > 0; ++i) {
            Constant constant;
            const std::uint8_t type = _in.u8();
            if (type == lua::kString) {
                constant.text = Text();
            } else if (type == lua::kNumber && _in.remaining() >= 8) {
                const double number = _in.f64();
                // The comparison also fails for NaN and infinity, so a number that gets through
                // can later be cast to float.
                if (std::abs(number) <= std::numeric_limits<float>::max()) constant.number = number;
            } else if (type == lua::kBoolean) {
                _in.skip(1);
            }
            // Entries without a usable value are added too, because instructions refer to
            // constants by position.
            constants.push_back(constant);
        }
        return true;
    }

    // Nothing here is used, but it must be read past: the next nested function starts right behind
    // it.
    bool SkipDebugInfo() {
        const std::uint32_t lines = _in.u32();
        if (lines > kLineLimit) return false;
        _in.skip(std::uint64_t{lines} * 4);
        const std::uint32_t locals = _in.u32();
        if (locals > kLocalLimit) return false;
        for (std::uint32_t i = 0; i < locals && !_in.failed(); ++i) {
            SkipText();
            // The two 4-byte instruction positions between which the local variable is alive.
            _in.skip(8);
        }
        const std::uint32_t upvalues = _in.u32();
        if (upvalues > kUpvalueLimit) return false;
        for (std::uint32_t i = 0; i < upvalues && !_in.failed(); ++i) SkipText();
        return !_in.failed();
    }

    void Trace(const std::vector<Instruction>& code, const std::vector<Constant>& constants) {
        // A is an 8-bit operand, so 256 registers make indexing by it valid without a check. B and
        // C have 9 bits and need one. Starting afresh keeps names from leaking from one function
        // into another.
        _registers.assign(256, {});
        for (const Instruction instruction : code) {
            Register& a = _registers[instruction.A()];
            const std::uint32_t b = instruction.B(), c = instruction.C();
            const auto at = instruction.LongConstant();
            // An index outside the table yields an empty constant, which makes the register
            // unknown instead of reading out of bounds.
            const Constant constant = at && *at < constants.size() ? constants[*at] : Constant{};
            switch (instruction.Op()) {
            case lua::kMove:
                if (b < 256) a = Register(_registers[b]);
                break;
            case lua::kLoadK:
                a = {constant.number, {constant.text}, {}};
                // String constants land in the name as well, which is how AddParticle later finds
                // its effect's name.
                break;
            case lua::kGetGlobal:
                a = {{}, {constant.text}, {}};
                break;
            case lua::kSelf: {
                // A C operand of 259 means constant 3. Values below 256 are registers, whose
                // content isn't used as a method name.
                const bool named = c >= 256 && c - 256 < constants.size() && !constants[c - 256].text.empty();
                a = {{}, named ? Name{constants[c - 256].text, true} : Name{}, {}};
                break;
            }
            case lua::kUnaryMinus:
            case lua::kNot:
                if (b < 256 && _registers[b].number) a = {-*_registers[b].number, {}, {}};
                break;
            case lua::kLoadNil:
            case lua::kGetUpvalue:
            case lua::kGetTable:
            case lua::kAdd:
            case lua::kLength:
                // The result can't be followed. Forgetting the name keeps a later call through
                // this register from being taken for a known function.
                a.name = {};
                break;
            case lua::kCall:
            case lua::kTailCall:
                Call(instruction.A());
                break;
            default:
                break;
            }
        }
    }

    std::optional<double> NumberAt(std::size_t i) const {
        // Arguments are counted up from the called register, so the index can run past 255.
        return i < _registers.size() ? _registers[i].number : std::nullopt;
    }
    std::optional<glm::vec3> PointAt(std::size_t i) const {
        return i < _registers.size() ? _registers[i].point : std::nullopt;
    }

    void Call(std::size_t a) {
        Name function = _registers[a].name;
        // A name may carry the method mark as a prefix: "SELF:AddParticle" is treated as a method
        // call of "AddParticle".
        if (function.text.starts_with(kMethod)) function = {function.text.substr(kMethod.size()), true};
        if (function.text == "Vector3" && !function.method) {
            const auto x = NumberAt(a + 1), y = NumberAt(a + 2), z = NumberAt(a + 3);
            // Lua puts a call's first result in the register that held the function. With A = 5,
            // the coordinates come from 6 to 8 and the point replaces register 5, where an
            // enclosing call can find it as an argument.
            if (x && y && z)
                _registers[a] = {
                    {},
                    {},
                    glm::vec3(static_cast<float>(*x), static_cast<float>(*y), static_cast<float>(*z))};
            return;
        }
        // For A = 3 the arguments start at register 4, or at 5 for a method call.
        const std::size_t first = a + (function.method ? 2 : 1);
        if (function.text == "SetMapInfo") SetMapInfo(first);
        if (function.text == "AddDeadAABB") AddDeadZone(first);
        if (function.text == "AddParticle") AddParticle(first);
        if (function.text == "AddFlagStickMesh") {
            if (const auto height = NumberAt(first + 1))
                _record.LuaFlagStickHeight = eng::clampLow(static_cast<float>(*height), 2.8f, 6.0f);
        }
    }

    void SetMapInfo(std::size_t m) {
        const auto x = NumberAt(m), z = NumberAt(m + 1), width = NumberAt(m + 2), height = NumberAt(m + 3);
        // All four numbers must be known and both sizes above 5. Otherwise the call is ignored and
        // earlier values stay.
        if (!x || !z || !width || !height || *width <= 5 || *height <= 5) return;
        _record.HasLuaMapInfo = true;
        _record.WorldMapCenterX = -static_cast<float>(*x);
        _record.WorldMapCenterZ = static_cast<float>(*z);
        _record.MapWorldWidth = static_cast<float>(*width);
        _record.MapWorldHeight = static_cast<float>(*height);
    }

    void AddDeadZone(std::size_t m) {
        const auto one = PointAt(m), other = PointAt(m + 1);
        if (!one || !other) return;
        // Mirroring swaps the order along x, so the corners are sorted afterwards.
        glm::vec3 low = glm::min(Mirrored(*one), Mirrored(*other));
        glm::vec3 high = glm::max(Mirrored(*one), Mirrored(*other));
        // The zone is shrunk slightly, so that players next to it don't die.
        for (int axis = 0; axis < 3; ++axis) {
            // Shrinking takes 0.24 off an axis. A width of 1.0 becomes 0.76, while one of 0.4 or
            // less is left alone so that thin zones don't vanish or turn inside out.
            if (high[axis] - low[axis] <= 0.4f) continue;
            low[axis] += 0.12f;
            high[axis] -= 0.12f;
        }
        _record.DeadZones.push_back(eng::Bounds::between(low, high));
    }

    void AddParticle(std::size_t m) {
        const auto point = PointAt(m + 1);
        // The effect name is the first argument and the position the second. Lowercasing makes the
        // comparisons below independent of case.
        const std::string effect = m < _registers.size() ? eng::lower(_registers[m].name.text) : "";
        if (!point || effect.empty()) return;
        const glm::vec3 where = Mirrored(*point);
        // Flags accumulate over the script, whereas for the positions below the last call wins.
        if (effect == "s_flag_normal") _record.LuaFlagPositions.push_back(where);
        if (effect == "s_win_normal") {
            _record.HasLuaDominationPos = true;
            _record.LuaDominationPos = where;
        }
        if (effect == "s_bao_circleb" || effect == "s_lv17_circle_b") {
            _record.HasLuaBlueVaultPos = true;
            _record.LuaBlueVaultPos = where;
        }
        if (effect == "s_bao_circler" || effect == "s_lv17_circle_r") {
            _record.HasLuaRedVaultPos = true;
            _record.LuaRedVaultPos = where;
        }
    }

    eng::ByteReader _in;
    MapLevelRecord& _record;
    std::vector<Register> _registers; ///< of the function being traced
};

} // namespace

bool TryParseLua51MapScript(eng::ByteView bytes, MapLevelRecord& record) {
    if (bytes.size() < 16) return false;
    // The search starts no later than offset 16 and leaves at least 13 bytes from the signature
    // on, the header and one more. The size check above keeps the subtraction from wrapping: 16
    // bytes give a limit of 3.
    const auto signature = lua::FindSignature(bytes, std::min<std::size_t>(16, bytes.size() - 13));
    if (!signature) return false;
    // The result isn't used: facts recorded before the data broke off stay in the record and count
    // below.
    MapFactsReader(bytes, *signature + lua::kHeaderSize, record).ParseLua51Proto();
    // Must follow the parse, because it tests the width that the script supplied.
    if (eng::equalCaseless(record.Code, "LEVEL46") && record.MapWorldWidth > 500) {
        // This map's script gives the size of the whole backdrop.
        record.HasLuaMapInfo = true;
        record.WorldMapCenterX = 0;
        record.WorldMapCenterZ = 15.5f;
        record.MapWorldWidth = 114;
        record.MapWorldHeight = 124;
    }
    // Judges the record as a whole, so facts that it held before this call count as well.
    return record.HasLuaMapInfo || !record.DeadZones.empty() || record.HasLuaDominationPos ||
           record.HasLuaBlueVaultPos || !record.LuaFlagPositions.empty();
}

} // namespace lumivex
