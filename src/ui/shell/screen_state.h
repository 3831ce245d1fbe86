/*
 * Lists the screens, whose values index per-screen tables, and describes a switch.
 */
#pragma once

namespace lumivex {

enum class ScreenState { Login, CharSelect, Lobby, Battle };

struct ScreenChange {
    ScreenState From, To;
};

} // namespace lumivex
