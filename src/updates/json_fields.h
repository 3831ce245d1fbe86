#pragma once

#include "content/pde_mini_json.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// Values of hotfix rules and manifests. Each reader gives none for an absent or null value, and throws
/// std::runtime_error for one that cannot be converted.
namespace lumivex {

/// True also for a key whose value is null.
bool HasKey(const JsonValue& object, std::string_view key);

std::optional<int> ReadInteger(const JsonValue& value);
std::optional<float> ReadNumber(const JsonValue& value);
/// A size in bytes. Negative ones read as 0, and all are small enough to be summed without overflow.
std::optional<std::int64_t> ReadByteCount(const JsonValue& value);
/// Empty when absent.
std::string ReadTrimmedText(const JsonValue& value);

/// Leaves the field alone when there is no value.
template <class T> void AssignIfGiven(T& field, std::optional<T> value) {
    if (value) field = std::move(*value);
}

} // namespace lumivex
