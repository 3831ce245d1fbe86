#pragma once

#include <string>
#include <string_view>

namespace lumivex {

/// The shop's name for the model, else its special name, else its class and folder.
std::string ShortWeaponTitle(std::string_view modelId);

} // namespace lumivex
