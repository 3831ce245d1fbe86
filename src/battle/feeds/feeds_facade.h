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
class ViewFacade;
class WeaponsFacade;

class MinimapFeed;
class PlateFeed;
class ScoreboardFeed;
class StatusFeed;

/// What the HUD lists.
class FeedsFacade {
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
        BotsFacade& Bots;
    };

    FeedsFacade(const BattleState& state, const Lower& lower);
    ~FeedsFacade();

    MinimapFeed& Map();       ///< minimap_feed.h
    PlateFeed& Plates();      ///< plate_feed.h
    ScoreboardFeed& Scores(); ///< scoreboard_feed.h
    StatusFeed& Status();     ///< status_feed.h

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
