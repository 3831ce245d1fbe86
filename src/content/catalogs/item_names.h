#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Names of items from their resources alone: normalized keys, and the built-in Vietnamese names.
namespace lumivex {

bool ContainsCjk(std::string_view text);

/// "wing07" from any id, name or mesh path of that wing.
std::string ExtractWingToken(std::string_view wingIdOrName);
/// "ring05_indie" from any resource, key or mesh path of that ring, of either hand.
std::string NormalizeCanonicalRingKey(std::string_view raw);

std::optional<std::string> TryResolveSpecialWeaponVietnameseName(std::string_view resOrPath);
/// The content store's `RingDisplayOverrides` take precedence over the built-in names.
std::optional<std::string> TryResolveCanonicalRingVietnameseName(std::string_view resOrToken);
std::optional<std::string> TryResolveCanonicalWingVietnameseName(std::string_view resOrToken);
/// Always a name; an absent short name is not the same as an empty one.
std::string TryResolveCanonicalPetVietnameseName(std::optional<std::string_view> petId,
                                                 std::optional<std::string_view> shortName);

/// The name of a shop or bag item from its resource and its configured display text.
std::string FriendlyItemTitle(std::string_view res, std::string_view disp);

} // namespace lumivex
