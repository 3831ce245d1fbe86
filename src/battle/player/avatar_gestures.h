#pragma once

#include <string_view>

namespace lumivex {

struct BattleState;
class Scope;
class Showroom;

/// The clip key of the gesture that a chat message asks for, or an empty one.
std::string_view ResolveGestureClipFromChatText(std::string_view chatText);

/// Plays salutes, taunts and dances on the battle's hero, or on the showroom's outside battle.
class AvatarGestures {
public:
    AvatarGestures(const BattleState& state, Scope& scope, Showroom& showroom)
        : _state(state), _scope(scope), _showroom(showroom) {}

    /// False when the hero is busy or dead, or the clip is missing. Aiming ends first.
    bool TriggerOriginalAvatarGesture(std::string_view gestureClipKey);

private:
    const BattleState& _state;
    Scope& _scope;
    Showroom& _showroom;
};

} // namespace lumivex
