#pragma once

#include "content/pde_mini_json.h"

#include <glm/glm.hpp>

/// Values of configuration objects with their defaults.
namespace lumivex {

/// None for what is no number or too large for a float.
std::optional<float> FloatOf(const JsonValue& value);
/// The default where there is none.
float GetFlt(const JsonValue& d, std::string_view key, float def);
/// The value's text form.
std::string GetStr(const JsonValue& d, std::string_view key, std::string_view def);
/// The first three of a list; the default for anything but a list of three. Throws std::runtime_error when
/// one of them is no number.
glm::vec3 GetVec3(const JsonValue& d, std::string_view key, const glm::vec3& def);
/// As long as the list; what is no list of three in it becomes zero. Throws like `GetVec3`.
std::vector<glm::vec3> GetVec3Array(const JsonValue& d, std::string_view key);
/// The value, or the first of a list that is a number.
float GetTipFirstNumber(const JsonValue& tip, std::string_view key, float def);

/// To the nearest integer, halves to even; the default for one that no int holds.
int RoundedOr(float value, int def);

} // namespace lumivex
