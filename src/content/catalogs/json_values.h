#pragma once

#include "content/pde_mini_json.h"

#include <glm/glm.hpp>

/// Reads values from configuration objects, with defaults.
namespace lumivex {

/// Returns nullopt if the value is not a number or overflows a float.
std::optional<float> FloatOf(const JsonValue& value);
/// Returns the default if there is no such value.
float GetFlt(const JsonValue& d, std::string_view key, float def);
/// The value's text form.
std::string GetStr(const JsonValue& d, std::string_view key, std::string_view def);
/// Reads the first three elements of an array, or returns the default for anything but an array of three.
/// Throws std::runtime_error when one of them is not a number.
glm::vec3 GetVec3(const JsonValue& d, std::string_view key, const glm::vec3& def);
/// One vector per element; an element that is not an array of three becomes zero. Throws like `GetVec3`.
std::vector<glm::vec3> GetVec3Array(const JsonValue& d, std::string_view key);
/// The value, or the first of a list that is a number.
float GetTipFirstNumber(const JsonValue& tip, std::string_view key, float def);

/// Rounds to the nearest integer, ties to even; returns the default if out of range.
int RoundedOr(float value, int def);

} // namespace lumivex
