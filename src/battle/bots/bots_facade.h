#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class CombatFacade;
class EffectsFacade;
class OrdnanceFacade;
class SkillsFacade;
class SyncFacade;

class BotFrame;   // bot_frame.h
class BotTargets; // bot_targets.h

/// What the bots see, decide and do.
class BotsFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        EffectsFacade& Effects;
        ActorsFacade& Actors;
        CombatFacade& Combat;
        OrdnanceFacade& Ordnance;
        SkillsFacade& Skills;
        SyncFacade& Sync;
    };

    BotsFacade(BattleState& state, const Lower& lower);
    ~BotsFacade();

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

    BotTargets& Targets();
    BotFrame& Frame();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
