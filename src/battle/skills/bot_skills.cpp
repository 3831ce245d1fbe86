#include "battle/skills/bot_skills.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/actor_factory.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/skill_clips.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/ordnance/deployables.h"
#include "battle/skills/skill_steps.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "content/game_mode.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/room_actions.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <limits>

namespace lumivex {

namespace {

constexpr float kShockwavePush = 11.5f;
/// An assassin lays a trap for a target nearer than this, and dashes at one farther away.
constexpr float kTrapDistance = 4.2f;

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
    if (!bot.Root) return;
    const bool first = slotIdx == 0;
    const float distance = target ? glm::distance(target->position(), bot.Root->position())
                                  : std::numeric_limits<float>::infinity();
    switch (bot.Occupation) {
    case Occupation::Guardian:
        if (first) return CastGroupHeal(bot);
        return distance <= kShockwaveRadius ? CastShockwave(bot) : CastHealingBottle(bot);
    case Occupation::Gunner:
        ShowToOthers(bot, first ? kSkillShield : kSkillGallop);
        return first ? CastShield(bot) : CastSpeedBoost(bot);
    case Occupation::Assassin:
        if (first) return CastStealth(bot);
        return distance < kTrapDistance ? CastTrap(bot) : CastDash(bot, target);
    case Occupation::Chemist:
        if (first) return CastConduction(bot);
        ShowToOthers(bot, kSkillOverreaction);
        return CastOverreaction(bot);
    default:
        return;
    }
}

/// The others hear of its stealth in snapshots, of what it places, and of what it does to them.
void BotSkills::ShowToOthers(const BotActor& bot, int skillId) const {
    if (!IsSharedRoom(_state)) return;
    _state.Outside->Room->SendRoomWorldActionVfx(BotBuffAction{skillId, bot.SyncedNpcId});
}

void BotSkills::RepeatBuff(BotActor& copy, int skillId) {
    if (!copy.IsPresent()) return;
    if (skillId == kSkillShield) CastShield(copy);
    if (skillId == kSkillGallop) CastSpeedBoost(copy);
    if (skillId == kSkillOverreaction) CastOverreaction(copy);
}

/// The caster stands in his own circle, so he is healed twice.
void BotSkills::CastGroupHeal(BotActor& bot) {
    constexpr float kRadius = 8.5f, kHeal = 420, kTeamHeal = 336;
    PlayClip(bot, "skill_outcry");
    HealActor(bot, kHeal);
    ShowEffectOn(_effects, *bot.Root, kHealVfx);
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
    PlayClip(bot, "shock_pulse");
    auto* sound = MobileSoundSynthesizer::Instance();
    if (sound && _state.Body->PlayerGo && glm::distance(origin, _state.Body->Position()) <= 24)
        sound->PlaySkillById(kSkillShockwave);
    ShowEffectOn(_effects, *bot.Root, kShockwaveVfx, 1, 0.35f);
    if (!bot.IsAlly() || _state.Setup->SelectedGameMode == GameMode::FreeForAll) PushHero(bot);

    for (BotActor& actor : *_state.Actors) {
        if (!actor.IsPresent() || actor.IsBoss || actor.Team == bot.Team) continue;
        const glm::vec3 position = actor.Root->position();
        if (!ShockwaveReaches(_state, origin, position, actor.Root)) continue;
        const glm::vec3 direction = ShockwaveDirection(*bot.Root, position);
        const float fraction = ShockwaveFraction(actor.WeaponModelId);
        ThrowBack(actor, direction * (kShockwavePush * fraction), 2.65f * fraction);
        ShowShockwaveHit(_effects, *actor.Root);
        SendShockwaveToRoom(_state, actor, direction, 15 * fraction, 2.6f * fraction);
    }
}

void BotSkills::PushHero(const BotActor& bot) {
    eng::Object* hero = _state.Body->PlayerGo;
    if (!hero || !_state.Vitals->PlayerAlive || _state.Vitals->PlayerSpawnProtection > 0) return;
    if (!ShockwaveReaches(_state, bot.Root->position(), hero->position(), hero)) return;
    HeroMotion& motion = *_state.Motion;
    const float fraction = ShockwaveFraction(_state.Loadout->ActiveWeapon().ModelId);
    AddKnockback(motion.BlastKnockbackVel,
                 ShockwaveDirection(*bot.Root, hero->position()) * (kShockwavePush * fraction));
    motion.VerticalVel = std::max(motion.VerticalVel, 2.55f * fraction);
    ShowShockwaveHit(_effects, *hero);
}

void BotSkills::CastHealingBottle(BotActor& bot) {
    PlayClip(bot, "throw_item");
    _placed.PlaceHealingBeacon(PlacementAhead(bot, 1));
}

void BotSkills::CastShield(BotActor& bot) {
    PlayClip(bot, "skill_blast");
    bot.BeginShield(bot.MaxHp * 0.28f, 8.5f);
    _effects.Fx().AttachTimedPcBuffVfx(bot.Root, kShieldVfx, bot.ShieldTimer, 1, kShieldVfxOffset);
}

void BotSkills::CastSpeedBoost(BotActor& bot) {
    PlayClip(bot, "skill_outcry");
    bot.SpeedTimer = 4.5f;
    _effects.Fx().AttachTimedPcBuffVfx(bot.Root, kSpeedBoostVfx, bot.SpeedTimer);
}

void BotSkills::CastStealth(BotActor& bot) {
    PlayClip(bot, "skill_outcry");
    _effects.Stealth().BeginBotStealth(bot, 5);
    _effects.Fx().SpawnAuthenticPcVfx(kStealthVfx, bot.Root->position());
}

void BotSkills::CastTrap(BotActor& bot) {
    _effects.Stealth().BreakBotStealth(bot, true);
    PlayClip(bot, "throw_item");
    _placed.PlaceTrap(PlacementAhead(bot, 1.1f));
}

void BotSkills::CastDash(BotActor& bot, const eng::Object* target) {
    _effects.Stealth().BreakBotStealth(bot, true);
    _factory.SwitchBotActiveWeapon(bot, bot.MeleeWeaponModelId);
    bot.SpeedTimer = 3;
    bot.SpurtWindupTimer = 0.34f;
    bot.SpurtDashTimer = 0;
    const glm::vec3 towards =
        target ? eng::normalizeSafe(eng::flat(target->position() - bot.Root->position())) : eng::kZero;
    bot.SpurtDashDir = eng::lengthSquared(towards) < 0.04f ? bot.Root->forward() : towards;
    bot.SmoothedHorizVel = eng::kZero;
    PlayClip(bot, "assassin_spurt");
    ShowEffectOn(_effects, *bot.Root, kDashCastVfx, 1, 0.65f);
}

void BotSkills::CastConduction(BotActor& bot) {
    constexpr float kRadius = 10, kHeal = 320, kEffectScale = 0.85f;
    PlayClip(bot, "skill_eat");
    _effects.Fx().AttachTimedPcBuffVfx(bot.Root, kConductionVfx, 8, 0.95f);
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

void BotSkills::CastOverreaction(BotActor& bot) {
    PlayClip(bot, "bio_overreaction");
    bot.OverdriveTimer = 5.5f;
    _effects.Fx().AttachTimedPcBuffVfx(bot.Root, kOverreactionVfx, bot.OverdriveTimer, 0.95f);
}

void BotSkills::PlayClip(const BotActor& bot, const char* mode) {
    _effects.Clips().PlayHumanPcSkillAnimation(bot.Animator, mode, false);
}

bool BotSkills::CanHealHero(const BotActor& bot, float radius) const {
    return bot.IsAlly() && _state.Vitals->PlayerAlive && _state.Body->PlayerGo &&
           glm::distance(bot.Root->position(), _state.Body->Position()) <= radius;
}

} // namespace lumivex
