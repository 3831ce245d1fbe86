#pragma once

#include <array>
#include <string_view>

namespace lumivex {

/// The player's position, size and opacity overrides for one HUD control.
struct HudControlLayout {
    float OffsetX = 0, OffsetY = 0; ///< from its default position, in HUD layout units
    float Scale = 1;
    float Alpha = 1;

    bool operator==(const HudControlLayout&) const = default;
};

/// Every control that can be arranged.
inline constexpr std::array<std::string_view, 32> kHudControlKeys{
    "fire",      "leftfire",  "jump",     "ads",    "reload",   "roll",     "swap",     "fly",
    "detonate",  "mic",       "spk",      "cfg",    "pause",    "preview",  "tabkd",    "report",
    "emote",     "radar",     "topscore", "vital",  "wpnslot0", "wpnslot1", "wpnslot2", "itemslot0",
    "itemslot1", "itemslot2", "skill0",   "skill1", "skill2",   "skill3",   "boss",     "joy"};

/// Returns the id itself for an unknown control.
std::string_view GetHudControlDisplayName(std::string_view id);

} // namespace lumivex
