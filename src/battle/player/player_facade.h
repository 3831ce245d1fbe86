#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class CombatFacade;
class EffectsFacade;
class ModesFacade;
class OrdnanceFacade;
class ShowroomFacade;
class SkillsFacade;
class ViewFacade;
class WeaponsFacade;
class AvatarGestures;
class PlayerFrame;

/// The local hero's frame.
class PlayerFacade {
public:
    /// The folders before this one that it uses.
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
    };

    PlayerFacade(BattleState& state, const Lower& lower);
    ~PlayerFacade();

    /// One frame of the local hero, alive or dead, also during the countdown.
    void UpdatePlayer(float dt);

    PlayerFrame& Frame();       ///< player_frame.h
    AvatarGestures& Gestures(); ///< avatar_gestures.h

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
