#pragma once

#include "engine/object.h"
#include "engine/texture.h"

#include <cstddef>
#include <functional>
#include <vector>

namespace lumivex {

struct BattleState;

/// Reads and uploads what a match may show later: effects, props, clips, and the weapons and projectiles of
/// everybody in it. Call it once the hero and the actors stand; a second match finds most of it cached.
void PreloadMatchContent(const BattleState& state);

/// Does most of that before the match is built, in pieces that each fit into a frame, and dresses the bots
/// that will take part. Everything goes into the caches, so a match that is left while it loads leaves
/// nothing behind.
class MatchLoader {
public:
    explicit MatchLoader(const BattleState& state);
    ~MatchLoader();
    MatchLoader(const MatchLoader&) = delete;
    MatchLoader& operator=(const MatchLoader&) = delete;

    /// One frame's worth. False once there is nothing left to load.
    bool Step();
    float Progress() const;

private:
    void DressBot(int cardOffset);

    std::vector<std::function<void()>> _pieces;
    std::size_t _next = 0;
    eng::Ref<eng::Texture> _nextBody; ///< of the bot to be dressed next
    eng::Ref<eng::Object> _samples;   ///< of heroes: the caches keep only what somebody wears
};

} // namespace lumivex
