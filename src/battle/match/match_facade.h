/*
 * Gives access to the features of a match through one object, while the headers that define them
 * stay out of its users' includes. The caller supplies the state and the lower folders, and the
 * accessors return references into one privately owned block.
 */
#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class BotsFacade;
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

class ClassDefaults; // class_defaults.h
class HeroSpawn;     // hero_spawn.h
class LobbyEntry;    // lobby_entry.h
class MatchFrame;    // match_frame.h
class MatchStart;    // match_start.h

/// Starting, stepping and leaving a match.
class MatchFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        // These are references, so copying a Lower, as the features do, copies no folder. Each
        // folder must outlive the match facade.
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
        BotsFacade& Bots;
    };

    MatchFacade(BattleState& state, const Lower& lower);
    // Declared without a body, since Features is incomplete in this header.
    ~MatchFacade();

    ClassDefaults& Classes();
    LobbyEntry& Lobby();
    HeroSpawn& Hero();
    MatchFrame& Frame();
    MatchStart& Start();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
