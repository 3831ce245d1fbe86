#pragma once

#include "engine/store.h"

#include <glm/glm.hpp>

#include <string>
#include <string_view>
#include <variant>
#include <vector>

/// Compiled map scripts that do nothing but call functions, which is all that the game looks for in them.
///
/// A stock compiler's output is not compatible: in these chunks a long operand counts constants from 1, and
/// sizes have four bytes.
namespace sample {

class LuaScript {
public:
    using Argument = std::variant<double, bool, std::string_view, glm::vec3>;

    /// A point is written as `Vector3(1, 2, 3)`.
    LuaScript& Call(std::string_view function, const std::vector<Argument>& arguments);
    /// The same as a method: `map:SetMapInfo(0, 0, 60, 80)`.
    LuaScript& Method(std::string_view function, const std::vector<Argument>& arguments);
    /// A function defined inside this one.
    LuaScript& Nested(const LuaScript& inner);
    /// Emits one raw instruction; for scripts that no compiler would produce.
    LuaScript& Code(int operation, int a, int b, int c);
    /// Returns the index of a constant, adding it on first use.
    int Constant(const std::variant<double, std::string>& value);

    eng::Bytes Chunk() const;

private:
    void Load(int reg, const Argument& argument);
    void LongCode(int operation, int a, int constant);
    void Write(eng::ByteWriter& out) const;

    std::vector<std::uint32_t> _code;
    std::vector<std::variant<double, std::string>> _constants;
    std::vector<LuaScript> _nested;
};

} // namespace sample
