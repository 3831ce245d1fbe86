#pragma once
#include "engine/store.h"

#include <string>

namespace lumivex {

/// The password with which the player locks an expedition squad. A stored preference replaces the default.
inline std::string RoomLockPassword() { return eng::preferences().getText("LX_ROOM_LOCK_PASS", "7316"); }

} // namespace lumivex
