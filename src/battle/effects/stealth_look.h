#pragma once

#include "battle/state/bot_actor.h"

#include <vector>

namespace lumivex {

struct BattleState;
class Vfx;

/// How the hero and the actors look in stealth: translucent, or not drawn at all.
class StealthLook {
public:
    StealthLook(BattleState& state, Vfx& vfx) : _state(state), _vfx(vfx) {}

    /// Applying it again covers the renderers created since, such as a new weapon's.
    void SetPlayerStealthVisual(bool stealthed, bool spawnEndVfx);
    /// Ends the hero's stealth, which `HeroBuffs::BeginStealth` begins; nothing happens without it.
    void BreakPlayerStealth(bool playSound, bool spawnEndVfx);

    /// Starts the timer and the look.
    void BeginBotStealth(BotActor& bot, float seconds);
    /// Ends the timer and the look; nothing happens when neither is on.
    void BreakBotStealth(BotActor& bot, bool spawnEndVfx);
    void SetBotStealthVisual(BotActor& bot, bool stealthed, bool spawnEndVfx);
    /// Call it when a bot gets another weapon or model: a bot in stealth hides that too.
    void CoverNewParts(BotActor& bot);
    /// Switches between hidden and translucent as the hero crosses the bot's reveal distance.
    void RefreshEnemyStealthProximityVisual(BotActor& bot);

    eng::Material* GetOrCreateStealthGhostMaterial();
    /// A translucent copy that keeps the source's texture; the ghost material for a source without one.
    eng::Material* GetOrCreateTexturedStealthMaterial(eng::Material* source);

    void ResetForMatch();

private:
    struct StealthCopy {
        eng::Ref<eng::Material> Source, Copy;
    };

    bool IsPlayerLookOn() const;
    void ApplyGhostMaterials(eng::Renderer& renderer, std::vector<SavedMaterials>& saved);
    void SpawnEndEffect(const eng::Object& root);
    void ForgetUnusedCopies();

    BattleState& _state;
    Vfx& _vfx;
    std::vector<SavedMaterials> _stealthSavedMats;
    std::vector<eng::Ref<eng::Renderer>> _stealthHiddenRends;
    eng::Ref<eng::Material> _stealthCloakMat;
    std::vector<StealthCopy> _stealthTexturedMatCache;
};

} // namespace lumivex
