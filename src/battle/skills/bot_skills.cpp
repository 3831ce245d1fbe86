/*
 * Casts the class skills of bots. The entry point picks a skill from the bot's occupation, the
 * slot and the distance to the target, and a helper or the shared action player carries it out.
 * Area skills walk the actor list for teammates or enemies, and treat the hero apart from it,
 * through his own vitals, body and motion. What an area skill does to a listed actor is also
 * handed to the room helpers.
 */
#include "battle/skills/bot_skills.h"

#include "battle/actors/actor_factory.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/visible_actions.h"
#include "battle/ordnance/deployables.h"
#include "battle/skills/skill_steps.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "content/game_mode.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <limits>

namespace lumivex {

namespace {

constexpr float kShockwavePush = 11.5f;
/// An assassin lays a trap for a target nearer than this, and dashes at one farther away.
constexpr float kTrapDistance = 4.2f;

// The presence test comes first, and the roots are read only for an actor that passes it. An actor
// exactly on the radius counts as within.
bool IsTeammateWithin(const BotActor& caster, const BotActor& actor, float radius) {
    return actor.IsPresent() && actor.Team == caster.Team &&
           glm::distance(actor.Root->position(), caster.Root->position()) <= radius;
}

DeployablePlacement PlacementAhead(BotActor& bot, float distance) {
    return {.Owner = DeployableOwner::Bot,
            .OwnerTeam = bot.Team,
            .Position = bot.Root->position() + bot.Root->forward() * distance,
            .Credit = {.Name = bot.Name, .Bot = bot.Ref(), .WeaponRes = "grenade"}};
}

} // namespace

void BotSkills::CastBotClassSkill(BotActor& bot, int slotIdx, const eng::Object* target) {
    // Each skill below reads the bot's position or facing from its root, so a bot without one
    // casts nothing.
    if (!bot.Root) return;
    const bool first = slotIdx == 0;
    // No target counts as infinitely far. A guardian then places his bottle instead of a
    // shockwave, and an assassin dashes instead of laying a trap.
    const float distance = target ? glm::distance(target->position(), bot.Root->position())
                                  : std::numeric_limits<float>::infinity();
    switch (bot.Occupation) {
    case Occupation::Guardian:
        if (first) return CastGroupHeal(bot);
        return distance <= kShockwaveRadius ? CastShockwave(bot) : CastHealingBottle(bot);
    case Occupation::Gunner:
        return _effects.Actions().Perform(bot, first ? kSkillShield : kSkillGallop);
    case Occupation::Assassin:
        if (first) return CastStealth(bot);
        return distance < kTrapDistance ? CastTrap(bot) : CastDash(bot, target);
    case Occupation::Chemist:
        if (first) return CastConduction(bot);
        return _effects.Actions().Perform(bot, kSkillOverreaction);
    default:
        return;
    }
}

/// The caster stands in his own circle, so he is healed twice.
void BotSkills::CastGroupHeal(BotActor& bot) {
    constexpr float kRadius = 8.5f, kHeal = 420, kTeamHeal = 336;
    _effects.Actions().Perform(bot, kSkillCure);
    // The caster gets 420 here. The loop below then gives a caster who is a bot 336 more as a
    // member of his own team, so 756 is asked for in all.
    HealActor(bot, kHeal);
    if (CanHealHero(bot, kRadius)) _state.Vitals->Heal(kHeal);
    for (BotActor& actor : *_state.Actors) {
        if (!IsTeammateWithin(bot, actor, kRadius)) continue;
        // Every player gets as much as the hero.
        HealActor(actor, actor.IsRemoteOnlinePlayer ? kHeal : kTeamHeal);
        SendBuffToAlly(_state, actor, kSkillCure, kHeal, 0);
    }
}

void BotSkills::CastShockwave(BotActor& bot) {
    const glm::vec3 origin = bot.Root->position();
    _effects.Actions().Perform(bot, kSkillShockwave);
    // In a free-for-all being an ally protects nobody: the hero can be pushed by any bot. In other
    // modes only bots that aren't his allies push him.
    if (!bot.IsAlly() || _state.Setup->SelectedGameMode == GameMode::FreeForAll) PushHero(bot);

    for (BotActor& actor : *_state.Actors) {
        // Comparing teams also leaves out the caster himself. Bosses stand firm whatever their
        // team.
        if (!actor.IsPresent() || actor.IsBoss || actor.Team == bot.Team) continue;
        const glm::vec3 position = actor.Root->position();
        if (!ShockwaveReaches(_state, origin, position, actor.Root)) continue;
        const glm::vec3 direction = ShockwaveDirection(*bot.Root, position);
        // The weapon of the one who is hit scales both push and lift. A fraction of 0.5 would give
        // a push of 5.75 and a lift of 1.325.
        const float fraction = ShockwaveFraction(actor.WeaponModelId);
        ThrowBack(actor, direction * (kShockwavePush * fraction), 2.65f * fraction);
        ShowShockwaveHit(_effects, *actor.Root);
        // The room gets its own strengths, 15 and 2.6 instead of 11.5 and 2.65, scaled by the same
        // fraction.
        SendShockwaveToRoom(_state, actor, direction, 15 * fraction, 2.6f * fraction);
    }
}

// The hero isn't thrown with `ThrowBack` as the actors are: his push goes into the blast knockback
// of his motion, and his lift into his vertical speed.
void BotSkills::PushHero(const BotActor& bot) {
    eng::Object* hero = _state.Body->PlayerGo;
    if (!hero || !_state.Vitals->PlayerAlive || _state.Vitals->PlayerSpawnProtection > 0) return;
    if (!ShockwaveReaches(_state, bot.Root->position(), hero->position(), hero)) return;
    HeroMotion& motion = *_state.Motion;
    const float fraction = ShockwaveFraction(_state.Loadout->ActiveWeapon().ModelId);
    AddKnockback(motion.BlastKnockbackVel,
                 ShockwaveDirection(*bot.Root, hero->position()) * (kShockwavePush * fraction));
    // The lift is a floor, not an addition. At a full fraction a hero falling at -6 is set to
    // 2.55, while one already rising at 4 keeps his 4.
    motion.VerticalVel = std::max(motion.VerticalVel, 2.55f * fraction);
    ShowShockwaveHit(_effects, *hero);
}

void BotSkills::CastHealingBottle(BotActor& bot) {
    _effects.Actions().Perform(bot, kSkillHealingBeacon);
    _placed.PlaceHealingBeacon(PlacementAhead(bot, 1));
}

void BotSkills::CastStealth(BotActor& bot) {
    _effects.Stealth().BeginBotStealth(bot, 5);
    _effects.Actions().Perform(bot, kSkillStealth);
}

void BotSkills::CastTrap(BotActor& bot) {
    _effects.Stealth().BreakBotStealth(bot, true);
    _effects.Actions().Perform(bot, kSkillTrap);
    _placed.PlaceTrap(PlacementAhead(bot, 1.1f));
}

// Only prepares the dash: weapon, timers and direction are stored on the bot, and nothing moves it
// here.
void BotSkills::CastDash(BotActor& bot, const eng::Object* target) {
    _effects.Stealth().BreakBotStealth(bot, true);
    _factory.SwitchBotActiveWeapon(bot, bot.MeleeWeaponModelId);
    bot.SpeedTimer = 3;
    bot.SpurtWindupTimer = 0.34f;
    bot.SpurtDashTimer = 0;
    const glm::vec3 towards =
        target ? eng::normalizeSafe(eng::flat(target->position() - bot.Root->position())) : eng::kZero;
    // A normalized direction has a length of 1, so the threshold only catches the zero vector of a
    // missing target or one straight above or below. The bot then dashes where it faces.
    bot.SpurtDashDir = eng::lengthSquared(towards) < 0.04f ? bot.Root->forward() : towards;
    bot.SmoothedHorizVel = eng::kZero;
    _effects.Actions().Perform(bot, kSkillDash);
}

void BotSkills::CastConduction(BotActor& bot) {
    // Unlike the group heal, this has one amount for everybody, and the caster gets it only
    // through the loop over his team.
    constexpr float kRadius = 10, kHeal = 320, kEffectScale = 0.85f;
    _effects.Actions().Perform(bot, kSkillConduction);
    if (CanHealHero(bot, kRadius)) {
        _state.Vitals->Heal(kHeal);
        ShowEffectOn(_effects, *_state.Body->PlayerGo, kConductionHealVfx, kEffectScale);
    }
    for (BotActor& actor : *_state.Actors) {
        if (!IsTeammateWithin(bot, actor, kRadius)) continue;
        HealActor(actor, kHeal);
        ShowEffectOn(_effects, *actor.Root, kConductionHealVfx, kEffectScale);
        SendBuffToAlly(_state, actor, kSkillConduction, kHeal, 0);
    }
}

// The body is tested before its position is read. The mode plays no part here, so even in a
// free-for-all an ally's heal reaches the hero.
bool BotSkills::CanHealHero(const BotActor& bot, float radius) const {
    return bot.IsAlly() && _state.Vitals->PlayerAlive && _state.Body->PlayerGo &&
           glm::distance(bot.Root->position(), _state.Body->Position()) <= radius;
}

} // namespace lumivex
