/*
 * Builds the skill features once, wires them to each other and to the lower folders, and hands out
 * references to them. The guardian and class skills have no accessor, as they are reached through
 * SkillCasting. The features hold references, so the battle state and the lower facades must
 * outlive this object.
 */
#include "battle/skills/skills_facade.h"

#include "battle/actors/actors_facade.h"
#include "battle/combat/combat_facade.h"
#include "battle/effects/effects_facade.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/skills/area_skills.h"
#include "battle/skills/boss_skills.h"
#include "battle/skills/bot_skills.h"
#include "battle/skills/class_skills.h"
#include "battle/skills/guardian_skills.h"
#include "battle/skills/item_use.h"
#include "battle/skills/skill_casting.h"
#include "battle/skills/skill_slots.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/weapons_facade.h"

namespace lumivex {

/// Each feature may use those before it.
struct SkillsFacade::Features {
    // The braced lists fill each Dependencies struct by position, so their order must match the
    // member order in its header.
    Features(BattleState& state, const Lower& lower)
        : slots(state), area(state, lower.Effects),
          guardian(state,
                   {lower.Effects, lower.View.Targeting(), lower.Actors.Hands(), lower.Ordnance, area}),
          otherClasses(state, {lower.Effects, lower.View.Sights(), lower.Actors.Buffs(),
                               lower.Ordnance.Placed(), lower.Weapons.Spurt(), area}),
          casting(state, {lower.Weapons.Slots(), slots, guardian, otherClasses, area}),
          items(state, {lower.Effects, lower.View.Targeting(), lower.Actors, lower.Combat.HeroConditions(),
                        lower.Ordnance.Flying()}),
          bots(state, lower.Effects, lower.Actors.Factory(), lower.Ordnance.Placed()),
          bosses(state, lower.Effects.Fx(), lower.Effects.Actions(), lower.Combat.ToHero(),
                 lower.Ordnance.Flying()) {}

    // Members are built in this order, whatever the initializer list says. Slots, area, guardian
    // and otherClasses must stay above casting, which receives references to them.
    SkillSlots slots;
    AreaSkills area;
    GuardianSkills guardian;
    ClassSkills otherClasses;
    SkillCasting casting;
    ItemUse items;
    BotSkills bots;
    BossSkills bosses;
};

SkillsFacade::SkillsFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// Defined here because unique_ptr needs the complete Features type to delete it, and the header
// only declares that type.
SkillsFacade::~SkillsFacade() = default;

SkillSlots& SkillsFacade::Slots() { return _features->slots; }
AreaSkills& SkillsFacade::Area() { return _features->area; }
SkillCasting& SkillsFacade::Casting() { return _features->casting; }
ItemUse& SkillsFacade::Items() { return _features->items; }
BotSkills& SkillsFacade::OfBots() { return _features->bots; }
BossSkills& SkillsFacade::OfBosses() { return _features->bosses; }

} // namespace lumivex
