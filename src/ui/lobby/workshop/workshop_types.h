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

/// The cards chosen in the inherit workshop and in the gem inlay panel: a choice in one holds in the other.
struct CardChoice {
    int TargetSid = -1, SourceSid = -1;
    int TargetPage = 0;
};

} // namespace lumivex
