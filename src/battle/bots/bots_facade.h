#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class CombatFacade;
class EffectsFacade;
class ModesFacade;
class OrdnanceFacade;
class PlayerFacade;
class ShowroomFacade;
class SkillsFacade;
class SyncFacade;
class ViewFacade;
class WeaponsFacade;

class BotFrame;   // bot_frame.h
class BotTargets; // bot_targets.h

/// What the bots see, decide and do.
class BotsFacade {
public:
    /// The folders before this one.
    struct Lower {
        EffectsFacade& Effects;
        ViewFacade& View;
        ShowroomFacade& Showroom;
        ActorsFacade& Actors;
        CombatFacade& Combat;
        OrdnanceFacade& Ordnance;
        WeaponsFacade& Weapons;
        SkillsFacade& Skills;
        ModesFacade& Modes;
        PlayerFacade& Player;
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
