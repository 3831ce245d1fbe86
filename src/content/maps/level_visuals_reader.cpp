/*
 * Extracts a map's sun, fog, light and particle settings from a compiled Lua script without
 * running it. `Read` loads the instructions and constants of the main function, then `Trace`
 * passes over them once in stored order, keeping the known values in a simulated register file.
 * Jumps are not followed, so calls in either branch of a condition are recorded. `Call` recognizes
 * functions by the name left in the called register and writes the checked arguments into the
 * config.
 */
#include "content/maps/lua_chunk.h"
#include "content/maps/map_script.h"
#include "engine/text.h"

#include <cmath>
#include <limits>
#include <variant>

namespace lumivex {

namespace {

using lua::Instruction;
using Value = std::variant<std::monostate, bool, float, std::string_view, glm::vec3>;

constexpr std::uint32_t kCodeLimit = 32'768, kConstantLimit = 32'768;
constexpr std::size_t kParticleLimit = 6;

/// Traces the main function of a script and records the map's visual settings.
class LevelVisualsReader {
public:
    LevelVisualsReader(eng::ByteView bytes, std::size_t signature, PcLevelVisualConfig& visuals,
                       const std::function<bool(std::string_view)>& hasEntry)
        : _in(bytes), _visuals(visuals), _hasEntry(hasEntry) {
        // The header tells how wide sizes and numbers are in this chunk; `Text` and `ReadConstant`
        // depend on both.
        _wideSizes = _in.at<std::uint8_t>(signature + 8) == 8;
        _numberWidth = _in.at<std::uint8_t>(signature + 10);
        _in.seek(signature + lua::kHeaderSize);
    }

    bool Read() {
        // The text is dropped, but its length varies, so it must be read to find what follows.
        Text();
        _in.skip(12);
        const std::uint32_t codeSize = _in.u32();
        if (codeSize < 1 || codeSize > kCodeLimit || std::uint64_t{codeSize} * 4 > _in.remaining())
            return false;
        std::vector<Instruction> code;
        code.reserve(codeSize);
        for (std::uint32_t i = 0; i < codeSize; ++i) code.push_back({_in.u32()});

        const std::uint32_t constants = _in.u32();
        if (constants > kConstantLimit || _in.remaining() == 0) return false;
        for (std::uint32_t i = 0; i < constants && _in.remaining() > 0; ++i)
            _constants.push_back(ReadConstant());
        // `Trace` indexes with operand A directly, so the size has to cover that operand's whole
        // range; B and C go through `RegisterAt`.
        _registers.resize(256);
        for (const Instruction instruction : code) Trace(instruction);
        return true;
    }

private:
    std::string_view Text() {
        const std::uint64_t size = _wideSizes ? _in.u64() : _in.u32();
        if (size < 1 || size > _in.remaining()) return {};
        const eng::ByteView bytes = _in.bytes(size);
        // The stored size includes a terminating zero: "abc" has size 4 and yields three
        // characters. The view points into the file's bytes, which must outlive the values.
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size() - 1};
    }

    Value ReadConstant() {
        switch (_in.u8()) {
        case lua::kBoolean:
            return _in.u8() != 0;
        case lua::kNumber: {
            const bool readable = _numberWidth == 8 && _in.remaining() >= 8;
            const auto number = readable ? _in.at<double>(_in.position()) : std::nan("");
            // Skips the number even if it could not be read, so that the next constant starts at
            // the right byte.
            _in.skip(_numberWidth);
            // NaN fails this comparison and, like a number too large for a float, becomes an empty
            // value.
            if (std::abs(number) <= std::numeric_limits<float>::max()) return static_cast<float>(number);
            return {};
        }
        case lua::kString:
            return Text();
        default:
            return {};
        }
    }

    /// Operands can exceed the last register; such registers are empty.
    Value RegisterAt(std::size_t i) const { return i < _registers.size() ? _registers[i] : Value(); }
    Value ConstantAt(std::size_t i) const { return i < _constants.size() ? _constants[i] : Value(); }
    float Number(std::size_t i, float missing) const {
        const Value value = RegisterAt(i);
        const float* number = std::get_if<float>(&value);
        return number ? *number : missing;
    }

    void Trace(Instruction instruction) {
        const std::size_t a = instruction.A(), b = instruction.B(), c = instruction.C();
        switch (instruction.Op()) {
        case lua::kMove:
            _registers[a] = RegisterAt(b);
            break;
        case lua::kLoadK:
        case lua::kGetGlobal: {
            const auto at = instruction.LongConstant();
            _registers[a] = at ? ConstantAt(*at) : Value();
            break;
        }
        case lua::kLoadBool:
            _registers[a] = b != 0;
            break;
        case lua::kLoadNil:
            for (std::size_t i = a; i <= b && i < _registers.size(); ++i) _registers[i] = {};
            break;
        case lua::kSelf:
            // The object is copied before the fallthrough overwrites register A, which may be the
            // same register as B. It becomes the first argument of the method call.
            if (a != 255) _registers[a + 1] = RegisterAt(b);
            [[fallthrough]];
        case lua::kGetTable:
            // Keeps the key in place of the looked-up value, so that a later call finds the
            // method's name in its register. Operands from 256 up refer to constants.
            _registers[a] = c < 256 ? RegisterAt(c) : ConstantAt(c - 256);
            break;
        case lua::kUnaryMinus: {
            const Value value = RegisterAt(b);
            if (const float* number = std::get_if<float>(&value)) _registers[a] = -*number;
            break;
        }
        case lua::kCall:
            // B is the number of arguments plus one. Zero stands for an open number and is passed
            // on as no arguments, which no setter accepts.
            Call(a, b == 0 ? 0 : b - 1);
            break;
        default:
            break;
        }
    }

    // In method calls the object counts as an argument and sits at a + 1, so the real ones start
    // at a + 2. `Vector3` is a plain function, and its arguments start at a + 1.
    void Call(std::size_t a, std::size_t arguments) {
        const std::string_view* name = std::get_if<std::string_view>(&_registers[a]);
        if (!name || name->empty()) return;
        // The result replaces the name in the register, for use by a later `AddParticle`. `name`
        // points into that register and must not be read afterwards.
        if (*name == "Vector3" && arguments >= 3)
            _registers[a] = glm::vec3(-Number(a + 1, 0), Number(a + 2, 0), Number(a + 3, 0));
        else if (*name == "SetSunDirection" && arguments >= 4)
            SetSun({-Number(a + 2, 0), Number(a + 3, 0), Number(a + 4, 0)});
        else if (*name == "SetFog" && arguments >= 6)
            SetFog(a, arguments);
        else if (*name == "SetLightmapIntensity" && arguments >= 2)
            SetLightmap(Number(a + 2, 2));
        else if (*name == "SetCharacterLightIntensity" && arguments >= 2)
            _visuals.CharacterLightIntensity = eng::clampLow(Number(a + 2, 1.4f), 0.9f, 2.1f);
        else if (*name == "AddParticle" && arguments >= 3)
            AddParticle(RegisterAt(a + 2), RegisterAt(a + 3));
    }

    void SetSun(const glm::vec3& direction) {
        const float square = glm::dot(direction, direction);
        // Rejects a direction that is almost zero, NaN or infinite before it is normalized.
        if (!(square > 0.001f) || !std::isfinite(square)) return;
        _visuals.HasSunDirection = true;
        _visuals.SunDirection = direction / std::sqrt(square);
    }

    void SetFog(std::size_t a, std::size_t arguments) {
        // Six arguments are the object, start, end and three colour parts. With more, a switch
        // comes first and moves the others up by one register.
        const bool always = arguments == 6;
        const std::size_t v = a + (always ? 2 : 3);
        const float on = always ? 1 : Number(a + 2, 1);
        const float start = Number(v, 45), end = Number(v + 1, 360);
        if (!(on > 0.5f && end > start + 20)) return;
        _visuals.HasFog = true;
        _visuals.FogColor = {eng::clamp01(Number(v + 2, 0.7f)), eng::clamp01(Number(v + 3, 0.85f)),
                             eng::clamp01(Number(v + 4, 0.96f))};
        // A start of 10 and an end of 60 pass the test above, then become 42 and 182.
        _visuals.FogStart = std::max(start, 42.0f);
        _visuals.FogEnd = std::max(end, _visuals.FogStart + 140);
    }

    void SetLightmap(float intensity) {
        if (intensity > 0.4f && intensity < 4.5f)
            _visuals.LightmapIntensity = eng::clampLow(intensity, 1.35f, 2.25f);
    }

    void AddParticle(const Value& effect, const Value& where) {
        const std::string_view* text = std::get_if<std::string_view>(&effect);
        const glm::vec3* point = std::get_if<glm::vec3>(&where);
        if (!text || !point || _visuals.AmbientParticles.size() >= kParticleLimit) return;
        // Objective effects are spawned and removed with their objectives.
        if (eng::startsWithCaseless(*text, "s_win_") || eng::startsWithCaseless(*text, "s_flag_")) return;
        // Drops points within about 0.7 of the origin.
        if (!(glm::dot(*point, *point) > 0.5f)) return;
        // For example, " Fire " becomes "vfx/vfx_fire.vfx.cache". The effect is recorded only if
        // `_hasEntry` knows that path.
        std::string path = "vfx/vfx_" + eng::lower(eng::trim(*text)) + ".vfx.cache";
        if (_hasEntry(path)) _visuals.AmbientParticles.push_back({std::move(path), *point});
    }

    eng::ByteReader _in;
    PcLevelVisualConfig& _visuals;
    const std::function<bool(std::string_view)>& _hasEntry;
    bool _wideSizes = false;
    std::uint8_t _numberWidth = 0;
    std::vector<Value> _constants, _registers;
};

} // namespace

LevelVisualRef ParseLevelVisuals(eng::ByteView bytes, std::string_view levelCode,
                                 const std::function<bool(std::string_view path)>& hasEntry) {
    if (bytes.size() < 32) return nullptr;
    // The limit leaves room for a whole header, from which the constructor reads at fixed offsets.
    const auto signature =
        lua::FindSignature(bytes, std::min<std::size_t>(32, bytes.size() - lua::kHeaderSize));
    if (!signature) return nullptr;
    auto visuals = std::make_shared<PcLevelVisualConfig>();
    visuals->LevelCode = eng::upper(levelCode);
    // If `Read` fails, the config is discarded. If it succeeds, settings the script never makes
    // keep their defaults.
    return LevelVisualsReader(bytes, *signature, *visuals, hasEntry).Read() ? visuals : nullptr;
}

} // namespace lumivex
