#pragma once

namespace lumivex {

struct BattleState;

/// Reads and uploads what a match may show later: effects, props, clips, and the weapons and projectiles of
/// everybody in it. Call it once the hero and the actors stand; a second match finds most of it cached.
void PreloadMatchContent(const BattleState& state);

} // namespace lumivex
