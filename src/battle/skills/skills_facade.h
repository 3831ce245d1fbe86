#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class CombatFacade;
class EffectsFacade;
class OrdnanceFacade;
class ViewFacade;
class WeaponsFacade;

class AreaSkills;
class BossSkills;
class BotSkills;
class ItemUse;
class SkillCasting;
class SkillSlots;

/// Skills and items of the hero, the bots and the bosses.
class SkillsFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        EffectsFacade& Effects;
        ViewFacade& View;
        ActorsFacade& Actors;
        CombatFacade& Combat;
        OrdnanceFacade& Ordnance;
        WeaponsFacade& Weapons;
    };

    SkillsFacade(BattleState& state, const Lower& lower);
    ~SkillsFacade();

    SkillSlots& Slots();     ///< skill_slots.h
    AreaSkills& Area();      ///< area_skills.h
    SkillCasting& Casting(); ///< skill_casting.h
    ItemUse& Items();        ///< item_use.h
    BotSkills& OfBots();     ///< bot_skills.h
    BossSkills& OfBosses();  ///< boss_skills.h

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
