/*
 * Converts JSON values into plain numbers, sizes and text, testing for absence before conversion
 * so that a field left out passes quietly while a broken one stops the caller.
 */
#include "updates/json_fields.h"

#include "content/catalogs/json_values.h"
#include "content/catalogs/shop_rules.h"
#include "engine/text.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace lumivex {

bool HasKey(const JsonValue& object, std::string_view key) {
    // Case is ignored, so "DMG" answers for "dmg".
    return std::any_of(object.Members().begin(), object.Members().end(),
                       [&](const JsonValue::Member& member) { return eng::equalCaseless(member.Key, key); });
}

std::optional<int> ReadInteger(const JsonValue& value) {
    if (value.Absent()) return std::nullopt;
    return RequireInteger(value);
}

std::optional<float> ReadNumber(const JsonValue& value) {
    if (value.Absent()) return std::nullopt;
    const std::optional<float> number = FloatOf(value);
    // Infinity or NaN would spread through later arithmetic, so both are refused like text.
    if (!number || !std::isfinite(*number)) throw std::runtime_error("a value is not a number");
    return number;
}

std::optional<std::int64_t> ReadByteCount(const JsonValue& value) {
    // This is 2^40, so it takes 2^23 such sizes, over eight million, to overflow a signed 64-bit
    // sum.
    constexpr std::int64_t kMaxBytes = std::int64_t{1} << 40;
    if (value.Absent()) return std::nullopt;
    const std::optional<std::int64_t> number = value.Integer64();
    if (!number) throw std::runtime_error("a size is not an integer");
    return std::clamp<std::int64_t>(*number, 0, kMaxBytes);
}

std::string ReadTrimmedText(const JsonValue& value) { return eng::trim(value.TextForm().value_or("")); }

} // namespace lumivex
