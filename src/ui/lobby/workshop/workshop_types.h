/*
 * Names the shared pointers and lists that the workshops pass around; forward declarations spare
 * them the full headers.
 */
#pragma once

#include <memory>
#include <vector>

namespace eng {
class Object;
}

namespace lumivex {

class MobileUIManager;
struct AvatarCardDefinition;
struct LobbyServices;
struct OwnedWeaponInstance;

using WeaponRef = std::shared_ptr<OwnedWeaponInstance>;
using WeaponList = std::vector<WeaponRef>;
using CardList = std::vector<std::shared_ptr<AvatarCardDefinition>>;

} // namespace lumivex
