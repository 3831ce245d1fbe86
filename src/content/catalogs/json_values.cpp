/*
 * Typed lookups on parsed JSON, where a value of the wrong kind usually gives the caller's
 * default. FloatOf is the one place that narrows double to float, and the number readers build on
 * it. Vector components are stricter: they pass through RequireNumber, which can throw.
 */
#include "content/catalogs/json_values.h"

#include "engine/space.h"

#include <cmath>
#include <stdexcept>

namespace lumivex {

namespace {

// An absent component counts as 0, but one that is present and unusable, such as text or 1e39,
// throws.
float RequireNumber(const JsonValue& value) {
    if (value.Absent()) return 0;
    const std::optional<float> number = FloatOf(value);
    if (!number) throw std::runtime_error("a coordinate is not a number");
    return *number;
}

// Indexes without a bounds check, so callers must first make sure there are at least three items.
glm::vec3 Vec3Of(const std::vector<JsonValue>& items) {
    return {RequireNumber(items[0]), RequireNumber(items[1]), RequireNumber(items[2])};
}

} // namespace

std::optional<float> FloatOf(const JsonValue& value) {
    const std::optional<double> number = value.Number();
    // The range is tested before the cast because converting a double outside float's range is
    // undefined.
    if (!number || std::abs(*number) > std::numeric_limits<float>::max()) return std::nullopt;
    return static_cast<float>(*number);
}

float GetFlt(const JsonValue& d, std::string_view key, float def) { return FloatOf(d[key]).value_or(def); }

std::string GetStr(const JsonValue& d, std::string_view key, std::string_view def) {
    return d[key].TextForm().value_or(std::string(def));
}

glm::vec3 GetVec3(const JsonValue& d, std::string_view key, const glm::vec3& def) {
    const std::vector<JsonValue>& items = d[key].Items();
    return items.size() >= 3 ? Vec3Of(items) : def;
}

std::vector<glm::vec3> GetVec3Array(const JsonValue& d, std::string_view key) {
    std::vector<glm::vec3> points;
    // Short elements still add a point, so point i belongs to element i.
    for (const JsonValue& item : d[key].Items())
        points.push_back(item.Items().size() >= 3 ? Vec3Of(item.Items()) : glm::vec3(0));
    return points;
}

float GetTipFirstNumber(const JsonValue& tip, std::string_view key, float def) {
    const JsonValue& value = tip[key];
    if (!value.IsList()) return FloatOf(value).value_or(def);
    for (const JsonValue& item : value.Items()) {
        // Elements that are not numbers are skipped: ["a", 5, 7] gives 5.
        if (const auto number = FloatOf(item)) return *number;
    }
    return def;
}

int RoundedOr(float value, int def) { return eng::toInt(std::nearbyint(value)).value_or(def); }

} // namespace lumivex
