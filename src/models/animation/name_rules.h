#pragma once

#include <algorithm>
#include <initializer_list>
#include <string_view>

/// Much behaviour depends on substrings of weapon, clip and model names. Names and substrings are lower case.
namespace lumivex {

inline bool Has(std::string_view name, std::string_view part) {
    return name.find(part) != std::string_view::npos;
}
inline bool HasAny(std::string_view name, std::initializer_list<std::string_view> parts) {
    return std::any_of(parts.begin(), parts.end(), [&](std::string_view part) { return Has(name, part); });
}

/// A substring of a name and the result it maps to.
struct NameRule {
    std::string_view part, result;
};
inline std::string_view FirstMatch(std::string_view name, std::initializer_list<NameRule> rules,
                                   std::string_view otherwise) {
    const auto rule =
        std::find_if(rules.begin(), rules.end(), [&](const NameRule& r) { return Has(name, r.part); });
    return rule == rules.end() ? otherwise : rule->result;
}

} // namespace lumivex
